// The sheets in the FX-890's own letter: Epson's ESC/P, which lands every line between the perforations.

import type { LetraFx890 } from '../../../../compartilhado/api';
import { tirarAcentos } from '../../../hardware/escpos';
import { comoRegistro } from '../../../util/leitura';
import { lerPortador } from '../pagina/pagina-html';
import { type FolhaFx890, META_FOLHAS_FX890 } from './fx890-folhas';

/** Null when the page carries no sheets, or none that can be read. */
export function extrairFolhasDoHtml(html: string): FolhaFx890[] | null {
  try {
    const folhas: unknown = JSON.parse(lerPortador(html, META_FOLHAS_FX890) ?? 'null');
    if (!Array.isArray(folhas) || folhas.length === 0) return null;
    return folhas.map(folha => (Array.isArray(folha) ? folha.map(lerLinha) : []));
  } catch {
    return null;
  }
}

function lerLinha(valor: unknown): FolhaFx890[number] {
  if (valor === null) throw new Error('Linha vazia na folha.');
  const { texto, negrito } = comoRegistro(valor);
  return { texto: String(texto ?? ''), ...(negrito === true && { negrito }) };
}

const ESC = 0x1b;
const LETRAS: Record<LetraFx890, number[]> = {
  roman: [ESC, 0x78, 1, ESC, 0x6b, 0],
  sans: [ESC, 0x78, 1, ESC, 0x6b, 1],
  rascunho: [ESC, 0x78, 0],
  // Whatever is set on the printer's own panel.
  painel: [],
};
const ENFATIZADO = [ESC, 0x45];
/** In both directions the two passes of a letter miss each other, and it comes out doubled. */
const UMA_DIRECAO = [ESC, 0x55, 1];
/** The panel's own pitch would print the sheets reduced. */
const DEZ_POR_POLEGADA = [ESC, 0x50, 0x12];
const SEIS_LINHAS_POR_POLEGADA = [ESC, 0x32];
const FORMULARIO_DE_33_LINHAS = [ESC, 0x43, 33];
const FIM_DA_LINHA = '\r\n';
const PROXIMO_FORMULARIO = '\f';

export function montarEscpFx890(
  folhas: readonly FolhaFx890[],
  margemSuperiorMm: number,
  { letra = 'roman', negrito = false }: { letra?: LetraFx890; negrito?: boolean } = {},
): Buffer {
  const avanco = milimetrosParaEscJ(margemSuperiorMm);
  return Buffer.concat([
    Buffer.from([
      ...[ESC, 0x40],
      ...LETRAS[letra],
      ...(negrito ? ENFATIZADO : []),
      ...UMA_DIRECAO,
      ...(letra === 'painel' ? [] : DEZ_POR_POLEGADA),
      ...SEIS_LINHAS_POR_POLEGADA,
      ...FORMULARIO_DE_33_LINHAS,
    ]),
    ...folhas.flatMap(folha => [
      Buffer.from(avanco > 0 ? [ESC, 0x4a, avanco] : []),
      Buffer.from(
        folha.map(({ texto }) => paraAscii(texto) + FIM_DA_LINHA).join('') + PROXIMO_FORMULARIO,
        'latin1',
      ),
    ]),
  ]);
}

/** ESC J feeds in 1/216 of an inch. */
export function milimetrosParaEscJ(milimetros: number): number {
  return Math.min(255, Math.max(0, Math.round((milimetros / 25.4) * 216)));
}

/** What an accented letter prints depends on a table of the printer, and a control character is a command. */
function paraAscii(texto: string): string {
  return tirarAcentos(texto.replace(/[º°]/g, 'o').replaceAll('ª', 'a'))
    .replace(/[^\x20-\x7e]/gu, '?')
    .trimEnd();
}
