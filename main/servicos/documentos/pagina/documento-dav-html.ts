// Which layout a quote or a receipt gets, and the page of the continuous form.

import type { FormatoImpressao } from '../../../../compartilhado/impressao-documentos';
import { COLUNAS_FX890, COLUNAS_NATIVAS_FX890, META_FOLHAS_FX890 } from '../fx890/fx890-folhas';
import { folhasDoCupomFx890 } from '../fx890/fx890-folhas-cupom';
import { folhasDoDavFx890 } from '../fx890/fx890-folhas-dav';
import { htmlDoCupom } from './cupom-pagina';
import type { DocumentoDav } from './documento-dav';
import { htmlDoDavEmPagina } from './documento-dav-pagina';
import { escapar, montarPagina, portador } from './pagina-html';

export function htmlDoDav(
  documento: DocumentoDav,
  formato: FormatoImpressao,
  margemSuperiorFx890Mm: number,
): string {
  if (formato === 'MATRICIAL_FX890') return htmlDoDavFx890(documento, margemSuperiorFx890Mm);
  return documento.cupom ? htmlDoCupom(documento, formato) : htmlDoDavEmPagina(documento, formato);
}

/** Carries the sheets a second time, laid out for the printer's own, wider letter. */
export function htmlDoDavFx890(documento: DocumentoDav, margemSuperiorMm: number): string {
  const folhas = (largura: number) =>
    documento.cupom
      ? folhasDoCupomFx890(documento, documento.cupom, largura)
      : folhasDoDavFx890(documento, largura);
  return montarPagina({
    titulo: `${documento.titulo || 'DAV'} ${documento.numero}`,
    portador: portador(META_FOLHAS_FX890, JSON.stringify(folhas(COLUNAS_NATIVAS_FX890))),
    // 30 lines of 1/6 inch: the next sheet begins behind the perforation.
    estilo: `@page { size: 240mm 140mm; margin: ${margemSuperiorMm}mm 6mm 0 }
body { margin: 0 }
pre { height: 127mm; margin: 0; overflow: hidden; color: #000; font: 10pt/12pt "Courier New", monospace; break-after: page }
pre:last-child { break-after: auto }`,
    corpo: folhas(COLUNAS_FX890)
      .map(folha => `<pre>${folha.map(linhaDaPagina).join('\n')}</pre>`)
      .join(''),
  });
}

function linhaDaPagina({ texto, negrito }: { texto: string; negrito?: true }): string {
  return negrito ? `<b>${escapar(texto)}</b>` : escapar(texto);
}
