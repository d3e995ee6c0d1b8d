import { createHash } from 'node:crypto';
import { apenasDigitos } from '../../../../compartilhado/fiscal/documento';
import { dataHoraFiscal, decimal } from '../../../../compartilhado/fiscal/xml';

export const VERSAO_QRCODE = 2;

export interface DadosQrCode {
  chaveAcesso: string;
  ambiente: string;
  /** The state's consultation address for that environment. */
  urlConsultaQr: string;
  idCsc: string;
  /** The store's secret: it enters the hash alone. */
  tokenCsc: string;
  /** 1 normal, 9 offline contingency, which needs the three below. */
  tipoEmissao: number;
  emitidaEm?: Date | null;
  /** In reais. */
  valorTotal?: number | null;
  digestValue?: string | null;
}

/** The text of the symbol by which the consumer consults the note. */
export function montarQrCode(dados: DadosQrCode): string {
  const chave = apenasDigitos(dados.chaveAcesso);
  if (chave.length !== 44) throw new Error('A chave de acesso tem 44 dígitos.');
  const token = dados.tokenCsc.trim();
  if (!token) throw new Error('CSC ausente: sem ele o QR Code nasce inconsultável.');
  const idCsc = dados.idCsc.trim();
  if (!/^[0-9]+$/.test(idCsc)) {
    throw new Error('O identificador do CSC precisa ser um número: confira o CSC nas configurações fiscais.');
  }
  const parametros = [
    chave,
    VERSAO_QRCODE,
    dados.ambiente === 'PRODUCAO' ? 1 : 2,
    ...(dados.tipoEmissao === 9 ? daContingencia(dados) : []),
    Number(idCsc),
  ].join('|');
  const hash = createHash('sha1').update(`${parametros}${token}`, 'utf8').digest('hex').toUpperCase();
  return `${comSeparadorDeParametro(dados.urlConsultaQr)}${parametros}|${hash}`;
}

/** Lets the consumer see an offline note's day and total before the tax authority has it. */
function daContingencia({ emitidaEm, valorTotal, digestValue }: DadosQrCode): string[] {
  if (!emitidaEm || valorTotal == null || !digestValue) {
    throw new Error('QR Code de contingência exige data de emissão, valor total e DigestValue.');
  }
  // The day that the note itself writes, not the computer's: they differ late at night in the western states.
  const dia = dataHoraFiscal(emitidaEm).slice(8, 10);
  return [dia, decimal(valorTotal), textoParaHexadecimal(digestValue)];
}

export function textoParaHexadecimal(texto: string): string {
  return Array.from(texto, letra => letra.charCodeAt(0).toString(16).padStart(2, '0')).join('');
}

export function montarUrlChave(urlChave: string): string {
  return urlChave.trim();
}

function comSeparadorDeParametro(url: string): string {
  const endereco = url.trim();
  return endereco.includes('?p=') ? endereco : `${endereco}?p=`;
}
