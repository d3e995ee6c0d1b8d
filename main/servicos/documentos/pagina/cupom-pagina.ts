// The receipt of a sale without a fiscal note: what it says, and its page for A4 and half a sheet.

import { formatarQuantidade, formatarReais } from '../../../../compartilhado/dinheiro';
import type { FormatoImpressao } from '../../../../compartilhado/impressao-documentos';
import { emUmaLinha } from '../../../../compartilhado/texto';
import type { DadosDaLoja } from '../loja-impressa';
import {
  AVISO_CUPOM,
  clienteDoDocumento,
  type DocumentoDav,
  dataHoraCurta,
  type ItemDoDav,
  totaisDoDocumento,
  totalDoItem,
} from './documento-dav';
import { escapar, montarPagina } from './pagina-html';

/**
 * The positions matter: the style sheet singles out columns 3 to 5, and the last three are set as
 * amounts. Adding or moving a column also means changing celulasDoCupom, the nth-child rules and
 * the count passed to tabela.
 */
export const COLUNAS_DO_CUPOM = [
  'Cod',
  'Alternativo',
  'Descrição',
  'Marca',
  'Rua Bl Pr',
  'UN',
  'Quantidade',
  'Vlr.Unit.',
  'R$ Valor Total',
];

/** In the order of the columns. */
export function celulasDoCupom(item: ItemDoDav, formatarValor: (centavos: number) => string): string[] {
  // A missing value becomes an empty text and not a missing cell, or the cells after it would
  // slide under the wrong heading. The caller chooses how amounts are written.
  return [
    String(item.codigo ?? ''),
    item.alternativo ?? '',
    emUmaLinha(item.descricao),
    item.marca ?? '',
    item.local ?? '',
    item.unidade.trim(),
    formatarQuantidade(item.quantidadeMilesimos),
    formatarValor(item.precoUnitarioCentavos),
    formatarValor(totalDoItem(item)),
  ];
}

/**
 * Accepts a null store and then gives four empty texts, so the layout needs no check of its own.
 */
export function lojaDoCupom(loja: DadosDaLoja | null) {
  // An unknown number leaves a falsy entry that the filter below drops, so no bare label is
  // printed. With both known, the line reads 'CNPJ 11.222.333/0001-81   Insc. Est.: 123'.
  const ids = [
    loja?.cnpj && `CNPJ ${loja.cnpj}`,
    loja?.inscricaoEstadual && `Insc. Est.: ${loja.inscricaoEstadual}`,
  ];
  return {
    nome: loja?.nome ?? '',
    ids: ids.filter(Boolean).join('   '),
    endereco: loja?.endereco ?? '',
    contato: loja?.telefone ? `Fone: ${loja.telefone}` : '',
  };
}

/**
 * Number 42 gives 'CUPOM DE VENDA Nº 000042'. Padding only fills up, so a number of seven digits
 * is printed whole.
 */
export function tituloDoCupom({ titulo, numero }: DocumentoDav): string {
  return `${titulo || 'CUPOM DE VENDA'} Nº ${String(numero).padStart(6, '0')}`;
}

/** A day is no instant: read as one, it would fall on the day before. */
export function dataDoCupom(texto: string): string {
  // Only a bare day matches, and it is rearranged as text: '2026-03-05' becomes 05/03/2026
  // whatever the time zone. An instant goes through Date and gets its local day.
  const dia = /^(\d{4})-(\d\d)-(\d\d)$/.exec(texto);
  return dia ? `${dia[3]}/${dia[2]}/${dia[1]}` : new Date(texto).toLocaleDateString('pt-BR');
}

const A4 = {
  margens: '12mm',
  letra: '10pt Arial, sans-serif',
  loja: '15pt',
  titulo: '12pt',
  cabecas: '9pt',
  total: '13pt',
  assinaturas: '14mm',
  rodape: '8.5pt',
};
/**
 * Typed after A4, so a measure added to one must be added to the other before the code compiles.
 */
const MEIA_FOLHA: typeof A4 = {
  margens: '6mm 8mm',
  letra: '8.5pt "Courier New", monospace',
  loja: '11pt',
  titulo: '10pt',
  cabecas: '8pt',
  total: '10.5pt',
  assinaturas: '8mm',
  rodape: '7.5pt',
};

export function htmlDoCupom(documento: DocumentoDav, formato: FormatoImpressao): string {
  // Everything but A4 gets the half-sheet measures; htmlDoDav sends the continuous form elsewhere
  // before it could come here.
  const medidas = formato === 'A4' ? A4 : MEIA_FOLHA;
  // In the style sheet, '.lados > :last-child' is more specific than '.metades > *' and
  // '.assinaturas > *', hence their !important. The signature row carries both classes, so the
  // rule for .assinaturas has to stay after the one for .metades to centre its texts. The pre-wrap
  // rule keeps the runs of spaces that separate the totals.
  return montarPagina({
    titulo: tituloDoCupom(documento),
    estilo: `@page { margin: ${medidas.margens} }
body { margin: 0; color: #000; font: ${medidas.letra} }
section { padding: 1mm 0; border-bottom: 1px solid; overflow-wrap: anywhere }
section span, section div:not([class]) { white-space: pre-wrap }
section.solta { border: 0 }
.lados { display: flex; justify-content: space-between; gap: 4mm }
.lados > :last-child { flex-shrink: 0; text-align: right }
.metades > * { flex: 1; text-align: left !important }
.loja { font-size: ${medidas.loja}; font-weight: bold }
.titulo { font-size: ${medidas.titulo}; font-weight: bold }
table { width: 100%; border-collapse: collapse }
th { border-bottom: 1px solid; font-size: ${medidas.cabecas}; text-align: left; white-space: nowrap }
th, td { padding: 0.4mm 1.5mm 0.4mm 0; vertical-align: top }
tr { break-inside: avoid }
/* Room for a name beside long codes and amounts: the browser makes a page smaller whose table is too wide. */
.itens td:nth-child(3) { width: 100%; min-width: 40mm; overflow-wrap: anywhere }
/* Brand and place give way: wrapped, they would make every row two lines high. */
.itens :is(td:nth-child(4), td:nth-child(5)) { max-width: 16mm; overflow: hidden; text-overflow: ellipsis; white-space: nowrap }
:is(th, td).valor { padding-right: 0; padding-left: 2mm; text-align: right; white-space: nowrap }
.total { font-size: ${medidas.total}; font-weight: bold }
.fecho, .assinaturas { break-inside: avoid }
.assinaturas { margin-top: ${medidas.assinaturas}; gap: 10mm }
.assinaturas > * { border-top: 1px solid; text-align: center !important }
footer { margin-top: 2mm; font-size: ${medidas.rodape}; font-weight: bold; text-align: center }`,
    corpo: [
      blocoDaLoja(documento),
      blocoDoCliente(documento),
      `<div class="itens">${tabela(
        COLUNAS_DO_CUPOM,
        documento.itens.map(item => celulasDoCupom(item, formatarReais)),
        3,
      )}</div>`,
      // On one sheet, as far as it fits: who signs acknowledges the amount above the signature.
      `<div class="fecho">${blocoDosTotais(documento)}`,
      `<div class="lados metades assinaturas">${trecho(`Vendedor: ${documento.vendedor}`)}${trecho('Cliente')}</div>`,
      `<footer>${escapar(documento.rodape || AVISO_CUPOM)}</footer></div>`,
    ].join('\n'),
  });
}

/**
 * Escapes its text, so callers pass plain words; markup passed in would be printed as characters.
 */
function trecho(texto: string): string {
  return `<span>${escapar(texto)}</span>`;
}

/**
 * Both spans are written even when a text is empty. With one missing, the left text would become
 * the last child and take on the right-hand style.
 */
function lados(esquerda: string, direita: string, classe = ''): string {
  return `<div class="lados ${classe}">${trecho(esquerda)}${trecho(direita)}</div>`;
}

function linha(texto: string): string {
  // An empty text comes back as it is, so an unknown address or phone takes up no line.
  return texto && `<div>${escapar(texto)}</div>`;
}

/** The last columns hold amounts. */
function tabela(cabecas: string[], linhas: string[][], valores: number): string {
  // Cells and rows are left without end tags; HTML closes them where the next one begins.
  const celulas = (marca: 'th' | 'td', textos: string[]) =>
    textos
      .map((texto, i) => {
        // Counts from the end: nine columns with three amounts mark the indexes 6, 7 and 8, and
        // the four payment columns with one amount mark only index 3.
        const classe = i >= textos.length - valores ? ' class="valor"' : '';
        return `<${marca}${classe}>${escapar(texto)}`;
      })
      .join('');
  return `<table><thead><tr>${celulas('th', cabecas)}</thead>
<tbody>${linhas.map(textos => `<tr>${celulas('td', textos)}`).join('\n')}</tbody></table>`;
}

function blocoDaLoja(documento: DocumentoDav): string {
  const { nome, ids, endereco, contato } = lojaDoCupom(documento.loja);
  const { terminal } = documento;
  // The name needs a class of its own and so does not go through trecho, which is why it is
  // escaped here.
  return `<section><div class="lados"><span class="loja">${escapar(nome)}</span><span>Pág: 001</span></div>
${lados(ids, `Emissão: ${dataDoCupom(documento.criadoEm)}`)}${linha(endereco)}${linha(contato)}</section>
<section class="solta">${lados(tituloDoCupom(documento), terminal && `Terminal: ${terminal}`, 'titulo')}</section>`;
}

/** The register keeps the customer's address as one text, so the labels of its parts stand for handwriting. */
function blocoDoCliente(documento: DocumentoDav): string {
  // The defaults keep the word 'undefined' off the paper; the label is then followed by nothing.
  const { clienteEndereco = '', clienteDocumento = '', observacao = '' } = documento;
  return `<section>${lados(`Cliente....: ${clienteDoDocumento(documento)}`, dataHoraCurta(documento.criadoEm))}
${lados('CGC/Insc.Est.: ', `Endereço...: ${clienteEndereco}`, 'metades')}
${lados('Número....: ', 'Bairro.....: ', 'metades')}
${lados('Cidade.....: ', `CPF/CNPJ...: ${clienteDocumento}`, 'metades')}
${linha(`Obs: ${observacao}`)}</section>`;
}

function blocoDosTotais(documento: DocumentoDav): string {
  const { itens, formaPagamento = '', totalCentavos, cupom } = documento;
  const { bruto, desconto, acrescimo, somaQuantidades } = totaisDoDocumento(documento);
  const somas = [`Bruto: ${formatarReais(bruto)}`, `Desc: ${formatarReais(desconto)}`];
  // A null code prints as an empty cell. The due date may be a bare day or the instant of the
  // sale, and dataDoCupom takes both.
  const pagamentos = (cupom?.pagamentos ?? []).map(({ codigo, forma, vencimento, valorCentavos }) => [
    String(codigo ?? ''),
    forma,
    dataDoCupom(vencimento),
    formatarReais(valorCentavos),
  ]);
  // The net amount leaves the surcharge out. With items of 100,00, a total of 105,00 and no
  // discount told, it shows 100,00, the surcharge 5,00 and the amount to pay 105,00. With a total
  // of 95,00 the discount is 5,00 and both amounts are 95,00. The confession comes last, so that
  // it stands right above the signatures.
  return `<section class="solta" style="border-top: 1px solid">
${lados([...somas, `Acréscimo: ${formatarReais(acrescimo)}`].join('  '), `Vlr.Liq.Bruto: ${formatarReais(bruto - desconto)}`)}
${lados(`Itens: ${itens.length}  Plano Pagamento: ${formaPagamento}`, `TOTAL A PAGAR: ${formatarReais(totalCentavos)}`, 'total')}
${tabela(['Código', 'Forma', 'Vencimento', 'Valor R$'], pagamentos, 1)}
${linha(`Total quant: ${formatarQuantidade(somaQuantidades)}`)}${linha(cupom?.mensagem ?? '')}</section>
${linha(cupom?.confissao ?? '')}`;
}
