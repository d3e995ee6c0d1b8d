/*
 * Turns a document into a signed note in steps that feed one another: the inner element gives the
 * key and the identifier, its signature gives the digest, and the QR code needs both key and
 * digest.
 */
import type { DocumentoNfce } from '../../compartilhado/fiscal/documento-nfce';
import { montarInfNfe, montarNfeCompleta } from '../../compartilhado/fiscal/nfce';
import { enderecosDaUf } from '../../compartilhado/fiscal/webservices-nfce';
import { assinarElemento, type MaterialAssinatura } from '../../main/servicos/fiscal/certificado/assinatura';
import { montarQrCode } from '../../main/servicos/fiscal/certificado/qr-code';

/** The note as it goes to the tax authority, of a store whose CSC is a known one. */
export function assinarNota(
  documento: DocumentoNfce,
  material: MaterialAssinatura,
): { chaveAcesso: string; xml: string } {
  const { ambiente, emitente, tipoEmissao, emitidaEm, totais } = documento;
  const { chaveAcesso, identificador, xmlInfNfe } = montarInfNfe(documento);
  const { assinatura, digestValue } = assinarElemento(xmlInfNfe, identificador, material);
  const { consultaQr, urlChave } = enderecosDaUf(emitente.uf, ambiente);
  const qrCode = montarQrCode({
    chaveAcesso,
    ambiente,
    urlConsultaQr: consultaQr,
    idCsc: '000001',
    tokenCsc: 'CSC-DE-TESTE',
    tipoEmissao,
    emitidaEm,
    valorTotal: totais.valorTotal,
    digestValue,
  });
  // The element goes in as the same string that was signed; a change to its content after that
  // would no longer match the digest.
  return { chaveAcesso, xml: montarNfeCompleta(xmlInfNfe, qrCode, urlChave, assinatura) };
}
