// The note's signed XML, from the stored sale.

import type { DocumentoNfce } from '../../../compartilhado/fiscal/documento-nfce';
import { montarInfNfe, montarNfeCompleta } from '../../../compartilhado/fiscal/nfce';
import { abrirMaterial, assinarElemento, type MaterialAssinatura } from './certificado/assinatura';
import { montarQrCode } from './certificado/qr-code';
import { montarDocumentoDaVendaLocal } from './documento/venda-local';
import type { NucleoFiscal } from './nucleo';
import { reservarNumero } from './numeracao';
import type { CredenciaisFiscais, PacoteFiscal } from './pacote';
import type { MudancaDaNota, NotaNfce } from './repositorio-notas';
import type { ProvedorSefaz } from './sefaz';

const NUMERO_DE_ENSAIO = 1;
const DIGEST_DE_ENSAIO = 'AAAAAAAAAAAAAAAAAAAAAAAAAAA=';

/** What one pass over a note works with: read once, so that a download in between mixes nothing. */
export interface Passe {
  readonly pacote: PacoteFiscal;
  readonly credenciais: CredenciaisFiscais;
  readonly provedor: ProvedorSefaz;
  /** Opening the certificate takes a while: once per pass, and only if something is signed. */
  material(): MaterialAssinatura;
}

export function abrirPasse(nucleo: NucleoFiscal): Passe | null {
  const pacote = nucleo.repositorio.pacote();
  const credenciais = pacote && nucleo.repositorio.credenciais();
  if (!pacote || !credenciais) return null;
  let material: MaterialAssinatura | undefined;
  return {
    pacote,
    credenciais,
    provedor: nucleo.criarProvedor(pacote, credenciais),
    material: () => (material ??= abrirMaterial(credenciais.pfx, credenciais.senha)),
  };
}

export interface Emissao {
  tipoEmissao: 1 | 9;
  /** Absent in contingency: the document was born with the sale. */
  emitidaEm?: Date;
  entrouEmContingenciaEm: string | null;
  justificativaContingencia: string | null;
  /** Keeps the key that the customer already has on paper. */
  codigoNumerico?: number;
}

/** Answers the fields that change with a new XML; the caller stores them together with the note's new state. */
export function construir(
  nucleo: NucleoFiscal,
  passe: Passe,
  nota: NotaNfce,
  emissao: Emissao,
): MudancaDaNota & { serie: number; numero: number; chaveAcesso: string; xmlAssinado: string } {
  const serie = nota.serie ?? passe.pacote.serie;
  const documentoCom = (numero: number) =>
    montarDocumentoDaVendaLocal(nucleo.banco, nota.vendaId, passe.pacote, {
      ...emissao,
      serie,
      numero,
      entrouEmContingenciaEm: emissao.entrouEmContingenciaEm
        ? new Date(emissao.entrouEmContingenciaEm)
        : null,
      cpfCnpjConsumidor: nota.cpfCnpjConsumidor,
    });
  let { numero } = nota;
  if (numero === null) {
    // Whatever is missing shows here: each failed try would otherwise take a number for good.
    ensaiar(passe, documentoCom(NUMERO_DE_ENSAIO));
    numero = reservarNumero(nucleo, passe.pacote.ambiente, serie, reservado =>
      nucleo.notas.atualizar(nota.id, { serie, numero: reservado }),
    );
  }
  const documento = documentoCom(numero);
  return {
    serie,
    numero,
    tpEmis: emissao.tipoEmissao,
    dhEmissao: documento.emitidaEm.toISOString(),
    // What kept it from being built is over.
    ultimoErro: null,
    sincronizadaEm: null,
    ...assinar(passe, documento),
  };
}

function ensaiar(passe: Passe, documento: DocumentoNfce): void {
  const { chaveAcesso } = montarInfNfe(documento);
  qrCode(passe, documento, chaveAcesso, DIGEST_DE_ENSAIO);
  passe.material();
}

/** The QR code of a contingency note holds the digest, so that it can only be made after the signature. */
function assinar(passe: Passe, documento: DocumentoNfce): { chaveAcesso: string; xmlAssinado: string } {
  const { xmlInfNfe, chaveAcesso, identificador } = montarInfNfe(documento);
  const { assinatura, digestValue } = assinarElemento(xmlInfNfe, identificador, passe.material());
  const qr = qrCode(passe, documento, chaveAcesso, digestValue);
  return {
    chaveAcesso,
    xmlAssinado: montarNfeCompleta(xmlInfNfe, qr, passe.pacote.enderecos.urlChave, assinatura),
  };
}

function qrCode(
  { pacote, credenciais }: Passe,
  documento: DocumentoNfce,
  chaveAcesso: string,
  digestValue: string,
): string {
  return montarQrCode({
    chaveAcesso,
    ambiente: documento.ambiente,
    urlConsultaQr: pacote.enderecos.consultaQr,
    idCsc: credenciais.idCsc,
    tokenCsc: credenciais.tokenCsc,
    tipoEmissao: documento.tipoEmissao,
    emitidaEm: documento.emitidaEm,
    valorTotal: documento.totais.valorTotal,
    digestValue,
  });
}
