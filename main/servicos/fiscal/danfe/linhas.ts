import { apenasDigitos, documentoFormatado } from '../../../../compartilhado/fiscal/documento';
import { quebrarEmLinhas } from '../../documentos/termico/texto-termico';

// Unlike the other receipts, the coupon cuts what is centred, keeps a line for an empty text and shows
// grams always.

const numero = (casas: number) =>
  new Intl.NumberFormat('pt-BR', { minimumFractionDigits: casas, maximumFractionDigits: casas });
const COM_CENTAVOS = numero(2);
const COM_GRAMAS = numero(3);

export const moeda = (reais: number) => COM_CENTAVOS.format(reais);
export const quantidade = (valor: number) => COM_GRAMAS.format(valor);

export function centralizar(texto: string, largura: number): string {
  return texto.length >= largura
    ? texto.slice(0, largura)
    : ' '.repeat(Math.floor((largura - texto.length) / 2)) + texto;
}

export function regua(largura: number, caractere = '-'): string {
  return caractere.repeat(largura);
}

/** Always at least one line, also of a text without a word. */
export function quebrar(texto: string, largura: number): string[] {
  const linhas = quebrarEmLinhas(texto, largura);
  return linhas.length > 0 ? linhas : [''];
}

export function formatarCnpj(texto: string): string {
  const digitos = apenasDigitos(texto);
  return digitos.length === 14 ? documentoFormatado(digitos) : texto;
}

export function formatarDocumento(texto: string): string {
  return documentoFormatado(apenasDigitos(texto));
}

/** In the terminal's time zone; nothing for what is no instant. */
export function formatarDataHora(instante: Date): string {
  if (Number.isNaN(instante.getTime())) return '';
  const dois = (parte: number) => String(parte).padStart(2, '0');
  const data = [dois(instante.getDate()), dois(instante.getMonth() + 1), instante.getFullYear()];
  const hora = [instante.getHours(), instante.getMinutes(), instante.getSeconds()].map(dois);
  return `${data.join('/')} ${hora.join(':')}`;
}
