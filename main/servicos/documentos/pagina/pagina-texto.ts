// The cash register's texts, and thermal texts for a thermal printer that is installed in the system.

import type { FormatoImpressao } from '../../../../compartilhado/impressao-documentos';
import { MARCADOR_FONTE_B, PERFIL_PADRAO, renderizar } from '../../../hardware/escpos';
import { escapar, lerPortador, montarPagina, portador } from './pagina-html';

const TERMICA_WINDOWS = 'termica-windows-escpos';
/** Of 80 mm paper in the condensed font, whatever this station's own printer has. */
export const COLUNAS_TERMICA_WINDOWS = 64;

export function htmlDeTexto(titulo: string, texto: string, formato: FormatoImpressao): string {
  if (formato === 'TERMICA_WINDOWS') return htmlTermicaWindows(texto);
  // Set solid, so that both copies of a voucher with its note fit on one form.
  const [margens, letra] = formato === 'A4' ? ['12mm', '11pt'] : ['6mm 8mm', '9.5pt/1'];
  return montarPagina({
    titulo,
    estilo: `@page { margin: ${margens} }
body { margin: 0 }
pre { margin: 0; color: #000; font: ${letra} "Courier New", monospace; white-space: pre-wrap; overflow-wrap: anywhere }`,
    corpo: `<pre>${escapar(texto)}</pre>`,
  });
}

export function htmlTermicaWindows(texto: string): string {
  const condensado = texto.startsWith(MARCADOR_FONTE_B) ? texto : `${MARCADOR_FONTE_B}\n${texto}`;
  return montarPagina({ titulo: '', estilo: '', corpo: '', portador: portador(TERMICA_WINDOWS, condensado) });
}

/** Null when the page holds no thermal text. */
export function bytesTermicaWindows(html: string): Buffer | null {
  const texto = lerPortador(html, TERMICA_WINDOWS);
  if (texto === null) return null;
  return renderizar(texto, {
    ...PERFIL_PADRAO,
    colunasCondensada: COLUNAS_TERMICA_WINDOWS,
    semAcentos: true,
    possuiGaveta: false,
  });
}
