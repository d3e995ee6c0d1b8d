// The quote on A4 and on half a sheet.

import { formatarQuantidade, formatarReais } from '../../../../compartilhado/dinheiro';
import type { FormatoImpressao } from '../../../../compartilhado/impressao-documentos';
import {
  clienteDoDocumento,
  type DocumentoDav,
  sequenciaDoItem,
  totaisDoDocumento,
  totalDoItem,
  validadeDoDocumento,
} from './documento-dav';
import { escapar, montarPagina } from './pagina-html';

/**
 * CSS values that go into the style sheet as they are, so each must be valid for the property it
 * is used in.
 */
const A4 = {
  margens: '12mm',
  letra: '11pt Arial, sans-serif',
  titulo: '16pt',
  cabecas: '10pt',
  total: '14pt',
  rodape: '9pt',
};
const MEIA_FOLHA: typeof A4 = {
  margens: '6mm 8mm',
  letra: '9.5pt "Courier New", monospace',
  titulo: '12pt',
  cabecas: '9pt',
  total: '11pt',
  rodape: '8.5pt',
};

/**
 * Optional parts give an empty text and leave no paragraph behind. Discount and surcharge come
 * from totaisDoDocumento: items of 50,00 with a total of 45,00 and no discount told print a
 * discount of 5,00 and no surcharge.
 */
export function htmlDoDavEmPagina(documento: DocumentoDav, formato: FormatoImpressao): string {
  const medidas = formato === 'A4' ? A4 : MEIA_FOLHA;
  const { numero, vendedor, terminal, formaPagamento, observacao } = documento;
  // Without them the rows would not add up to the total.
  const { desconto, acrescimo } = totaisDoDocumento(documento);
  // Serves as the name of the page and as its heading. Unlike on the receipt, the number is not
  // padded.
  const titulo = `${documento.titulo || 'DAV - PRÉ-VENDA'} Nº ${numero}`;
  // An empty terminal makes this an empty text, so no bare label follows the seller. The two
  // spaces in front survive because paragraphs are set to pre-wrap.
  const balcao = terminal && `  Balcão: ${terminal}`;
  // Empty when the days are 0 or fewer. A quote made at noon on 01/03/2026 with 7 days reads
  // 'Válido até 08/03/2026'.
  const validade = validadeDoDocumento(documento);
  // The table is styled by position: the third column may break anywhere, and 'n + 4' sets every
  // column from the fourth on to the right without wrapping. A column put in before these would
  // shift both rules.
  return montarPagina({
    titulo,
    estilo: `@page { margin: ${medidas.margens} }
body { margin: 0; color: #000; font: ${medidas.letra} }
header { display: flex; justify-content: space-between; gap: 6mm; padding-bottom: 2mm; border-bottom: 1px solid }
header div + div { flex-shrink: 0; text-align: right }
h1 { margin: 0; font-size: ${medidas.titulo} }
p { margin: 1mm 0; white-space: pre-wrap; overflow-wrap: anywhere }
table { width: 100%; margin: 2mm 0; border-collapse: collapse }
th { border-bottom: 1px solid; font-size: ${medidas.cabecas}; text-align: left }
th, td { padding: 0.4mm 2mm 0.4mm 0; vertical-align: top }
td:nth-child(3) { overflow-wrap: anywhere }
tr { break-inside: avoid }
:is(th, td):nth-child(n + 4) { padding-right: 0; padding-left: 2mm; text-align: right; white-space: nowrap }
.total { display: flex; justify-content: space-between; padding-top: 1mm; border-top: 1px solid;
  font-size: ${medidas.total}; font-weight: bold }
footer { margin-top: 4mm; font-size: ${medidas.rodape}; text-align: center }`,
    corpo: `<header>
<div><h1>${escapar(titulo)}</h1>
${paragrafo(`Vendedor: ${vendedor}${balcao}`)}
${paragrafo(`Cliente: ${clienteDoDocumento(documento)}`)}</div>
<div>${paragrafo(new Date(documento.criadoEm).toLocaleString('pt-BR'))}${validade && paragrafo(validade)}</div>
</header>
<table><thead><tr><th>Item<th>Cód.<th>Descrição<th>Qtd.<th>Unit.<th>Total</thead>
<tbody>${documento.itens.map(linhaDoItem).join('\n')}</tbody></table>
${desconto ? paragrafo(`Desconto: ${formatarReais(desconto)}`) : ''}
${acrescimo ? paragrafo(`Acréscimo: ${formatarReais(acrescimo)}`) : ''}
<div class="total"><span>TOTAL</span><span>${formatarReais(documento.totalCentavos)}</span></div>
${formaPagamento ? paragrafo(`Forma de pagamento: ${formaPagamento}`) : ''}
${observacao ? paragrafo(`Obs.: ${observacao}`) : ''}
<footer>${escapar(documento.rodape || 'Apresente este documento no caixa. Documento sem valor fiscal.')}</footer>`,
  });
}

/**
 * Escapes its text, so that names and notes cannot break the markup; pass it plain text only.
 */
function paragrafo(texto: string): string {
  return `<p>${escapar(texto)}</p>`;
}

function linhaDoItem(item: DocumentoDav['itens'][number]): string {
  // These six follow the order of the headings in the page. The sequence is padded to three
  // digits, as 7 to 007, a null code gives an empty cell, and the quantity carries its unit.
  const celulas = [
    sequenciaDoItem(item),
    String(item.codigo ?? ''),
    item.descricao,
    `${formatarQuantidade(item.quantidadeMilesimos)} ${item.unidade}`,
    formatarReais(item.precoUnitarioCentavos),
    formatarReais(totalDoItem(item)),
  ];
  // Cells are escaped here, so the list above has to stay plain text.
  return `<tr>${celulas.map(celula => `<td>${escapar(celula)}`).join('')}`;
}
