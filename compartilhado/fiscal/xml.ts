/*
 * The notes are written straight as canonical text: no blank between elements, no empty element.
 * The signature takes that text as its own canonical form, so a fault here shows only at the tax authority.
 */

/** Namespace of every document that the tax authority takes. */
export const NS_NFE = 'http://www.portalfiscal.inf.br/nfe';

const ESCAPES: Record<string, string> = { '&': '&amp;', '<': '&lt;', '>': '&gt;', '\r': '&#xD;' };

const escapar = (texto: string) => texto.replace(/[&<>\r]/g, caractere => ESCAPES[caractere]!);

/** One element; without a value it is left out, never written empty. */
export function tag(nome: string, valor: string | number | null | undefined): string {
  return valor == null || valor === '' ? '' : `<${nome}>${escapar(String(valor))}</${nome}>`;
}

/** A group around text that is already built; without content it is left out. */
export function bloco(nome: string, conteudo: string): string {
  return conteudo === '' ? '' : `<${nome}>${conteudo}</${nome}>`;
}

/** Without the sign: no value of the layout is negative. */
export function decimal(valor: number | null | undefined, casas = 2): string {
  return Math.abs(Number.isFinite(valor) ? valor! : 0).toFixed(casas);
}

/**
 * Free text as the tax authority takes it: a control character, or one beyond Latin-1, refuses the whole note.
 * The cut may leave a blank at the end.
 */
export function textoFiscal(texto: string, limite: number): string {
  return texto
    .normalize('NFD')
    .replace(/[\u0300-\u036f]/g, '')
    .replace(/[^\x20-\x7e\xa0-\xff]/g, ' ')
    .replace(/\s+/g, ' ')
    .trim()
    .slice(0, limite);
}

/** One element of free text. A cut right after a blank would be refused, so the end is trimmed too. */
export function tagTexto(nome: string, texto: string | null | undefined, limite: number): string {
  return tag(nome, textoFiscal(texto ?? '', limite).trimEnd());
}

export const FUSO_FISCAL = -180;

/** Milliseconds are dropped, not rounded. */
export function dataHoraFiscal(instante: Date, minutosDeFuso = FUSO_FISCAL): string {
  const deslocado = new Date(instante.getTime() + minutosDeFuso * 60_000).toISOString();
  const fuso = Math.abs(minutosDeFuso);
  const [horas, minutos] = [Math.floor(fuso / 60), fuso % 60].map(parte => String(parte).padStart(2, '0'));
  return `${deslocado.slice(0, 19)}${minutosDeFuso > 0 ? '+' : '-'}${horas}:${minutos}`;
}
