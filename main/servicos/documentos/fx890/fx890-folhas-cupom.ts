/*
 * Lays out the receipt of a sale as lines of fixed-width text and has montarFolhas split them into
 * sheets. Header, items, totals, payments and signatures are built apart, then put together in one
 * of two ways: with the payments in the closing block, or running on after the items when that
 * block is too tall for a sheet. `largura` is handed down to the blocks, except for the payment
 * table, whose columns are fixed. Amounts stay in cents until they are formatted.
 */
import { formatarCentavos, formatarQuantidade, formatarReais } from '../../../../compartilhado/dinheiro';
import {
  COLUNAS_DO_CUPOM,
  celulasDoCupom,
  dataDoCupom,
  lojaDoCupom,
  tituloDoCupom,
} from '../pagina/cupom-pagina';
import {
  AVISO_CUPOM,
  clienteDoDocumento,
  type DadosDoCupom,
  type DocumentoDav,
  dataHoraCurta,
  totaisDoDocumento,
} from '../pagina/documento-dav';
import {
  assinaturaFx,
  COLUNAS_FX890,
  centralizadoFx,
  colunaFx,
  cortarFx,
  esquerdaDireitaFx,
  type FolhaFx890,
  LINHAS_POR_FOLHA_FX890,
  type LinhaFx890,
  ladosInteirosFx,
  linhaFx,
  montarFolhas,
  negritoFx,
  paginaFx,
  quebrarFx,
  quebrarNoTraco,
} from './fx890-folhas';

/** Of the columns in their order; the description takes what the others leave. */
const LARGURAS = [6, 13, 0, 8, 9, 3, 10, 9, 14];
/**
 * The column with width 0 above; linhaDoItem works out its real width for each row.
 */
const DESCRICAO = 2;
/**
 * From this index on the cells are amounts, set to the right and widened when they need it.
 */
const PRIMEIRO_VALOR = 6;
/** Barcode, brand and place: what the customer misses least where not everything fits. */
const DISPENSAVEIS = [1, 3, 4];

/** The receipt of a sale on the continuous form. */
export function folhasDoCupomFx890(
  documento: DocumentoDav,
  cupom: DadosDoCupom,
  largura = COLUNAS_FX890,
): FolhaFx890[] {
  // A function, since the page number stands in its first line and changes from sheet to sheet.
  const cabecalho = (pagina: number) => linhasDoCabecalho(documento, pagina, largura);
  const itens = documento.itens.map(item =>
    linhaFx(linhaDoItem(celulasDoCupom(item, formatarCentavos), largura)),
  );
  const totais = linhasDosTotais(documento, largura);
  const pagamentos = linhasDosPagamentos(cupom);
  const assinaturas = linhasDasAssinaturas(documento, cupom, largura);
  const fecho = [...totais, ...pagamentos, ...assinaturas];
  // The 1 keeps a line free for the body beside the header and the closing block. Each payment
  // adds a line to that block, so it is measured and not assumed to fit.
  if (cabecalho(1).length + 1 + fecho.length <= LINHAS_POR_FOLHA_FX890) {
    return montarFolhas({ largura, cabecalho, corpo: itens, fecho });
  }
  // Many payments fill a form by themselves, and run on like the items. The total stays with the signature:
  // who signs acknowledges the amount above it.
  const regua = linhaFx('-'.repeat(largura));
  // The rule parts the last item from the payment heads, as the totals no longer stand between
  // them.
  return montarFolhas({
    largura,
    cabecalho,
    corpo: [...itens, regua, ...pagamentos],
    fecho: [...totais, ...assinaturas],
  });
}

/**
 * Sets heads and items alike. Below the full width the columns in DISPENSAVEIS drop out and the
 * description gets their room.
 */
function linhaDoItem(celulas: string[], largura: number): string {
  const colunas = LARGURAS.map((_, i) => i).filter(
    i => largura >= COLUNAS_FX890 || !DISPENSAVEIS.includes(i),
  );
  // An amount is never cut: a large one takes its room from the description.
  const tamanho = (i: number) =>
    i >= PRIMEIRO_VALOR ? Math.max(LARGURAS[i]!, celulas[i]!.length) : LARGURAS[i]!;
  // Starts from the spaces between the columns and adds each width, the description counting 0.
  // All nine columns take 8 + 72 = 80, which leaves it largura - 80; without the dispensable three
  // it is 5 + 42 = 47. An amount of 12 characters in the first amount column, 10 wide, takes 2
  // more.
  const ocupada = colunas.reduce((soma, i) => soma + tamanho(i), colunas.length - 1);
  return colunas
    .map(i => {
      if (i >= PRIMEIRO_VALOR) return celulas[i]!.padStart(tamanho(i));
      return colunaFx(celulas[i]!, i === DESCRICAO ? largura - ocupada : tamanho(i));
    })
    .join(' ');
}

/**
 * The contact line is there only when the store has one, so the height varies and
 * folhasDoCupomFx890 has to measure it.
 */
function linhasDoCabecalho(documento: DocumentoDav, pagina: number, largura: number): LinhaFx890[] {
  const { nome, ids, endereco, contato } = lojaDoCupom(documento.loja);
  // Without these defaults an undefined field would print as the word "undefined" in the templates
  // below.
  const { criadoEm, terminal, clienteEndereco = '', clienteDocumento = '', observacao = '' } = documento;
  const lados = (esquerda: string, direita: string) => esquerdaDireitaFx(esquerda, direita, largura);
  // 42 columns, a space and largura - 43 add up to the full width.
  const duas = (esquerda: string, direita: string) =>
    `${colunaFx(esquerda, 42)} ${cortarFx(direita, largura - 43)}`;
  return [
    negritoFx(lados(nome, `Pág: ${paginaFx(pagina)}`)),
    linhaFx(lados(ids, `Emissão: ${dataDoCupom(criadoEm)}`)),
    ...quebrarFx(endereco, largura, 2).map(linhaFx),
    ...(contato ? [linhaFx(cortarFx(contato, largura))] : []),
    linhaFx('='.repeat(largura)),
    negritoFx(lados(tituloDoCupom(documento), terminal && `Terminal: ${terminal}`)),
    linhaFx(lados(`Cliente....: ${clienteDoDocumento(documento)}`, dataHoraCurta(criadoEm))),
    linhaFx(duas('CGC/Insc.Est.: ', `Endereço...: ${clienteEndereco}`)),
    linhaFx(duas('Número....: ', 'Bairro.....: ')),
    linhaFx(duas('Cidade.....: ', `CPF/CNPJ...: ${clienteDocumento}`)),
    linhaFx(cortarFx(`Obs: ${observacao}`, largura)),
    linhaFx('-'.repeat(largura)),
    negritoFx(linhaDoItem(COLUNAS_DO_CUPOM, largura)),
    linhaFx('-'.repeat(largura)),
  ];
}

/**
 * Vlr.Liq.Bruto is the gross less the discount, without the surcharge: 10000 and 500 cents give
 * 9500. The total to pay is taken from the document and not summed here.
 */
function linhasDosTotais(documento: DocumentoDav, largura: number): LinhaFx890[] {
  const { itens, formaPagamento = '', totalCentavos } = documento;
  const { bruto, desconto, acrescimo } = totaisDoDocumento(documento);
  const lados = (esquerda: string, direita: string) => esquerdaDireitaFx(esquerda, direita, largura);
  const somas = [
    `Bruto: ${formatarCentavos(bruto)}`,
    `Desc: ${formatarCentavos(desconto)}`,
    `Acréscimo: ${formatarCentavos(acrescimo)}`,
  ];
  return [
    linhaFx('-'.repeat(largura)),
    ...ladosInteirosFx(
      somas.join('   '),
      `Vlr.Liq.Bruto: ${formatarCentavos(bruto - desconto)}`,
      largura,
    ).map(linhaFx),
    negritoFx(
      lados(
        `Itens: ${itens.length}   Plano Pagamento: ${formaPagamento}`,
        `TOTAL A PAGAR: ${formatarReais(totalCentavos)}`,
      ),
    ),
  ];
}

/**
 * One closure sets heads and rows, so they stay aligned. The widths 6, 30, 10 and 12 with three
 * spaces make 61 columns, whatever the width of the form. A payment without a code leaves that
 * column blank.
 */
function linhasDosPagamentos({ pagamentos }: DadosDoCupom): LinhaFx890[] {
  const pagamento = (codigo: string, forma: string, vencimento: string, valor: string) =>
    [colunaFx(codigo, 6), colunaFx(forma, 30), vencimento.padEnd(10), valor.padStart(12)].join(' ');
  return [
    negritoFx(pagamento('Código', 'Forma', 'Vencimento', 'Valor R$')),
    ...pagamentos.map(({ codigo, forma, vencimento, valorCentavos }) =>
      linhaFx(
        pagamento(String(codigo ?? ''), forma, dataDoCupom(vencimento), formatarCentavos(valorCentavos)),
      ),
    ),
  ];
}

/** From the sum of the quantities down to the notice: what closes the receipt below its payments. */
function linhasDasAssinaturas(
  documento: DocumentoDav,
  { mensagem, confissao }: DadosDoCupom,
  largura: number,
): LinhaFx890[] {
  const { vendedor, rodape } = documento;
  // Two blocks with four spaces between them: a width of 100 gives 48 + 4 + 48, and an odd width
  // leaves one column over.
  const metade = Math.floor((largura - 4) / 2);
  const assinatura = assinaturaFx(metade);
  // Built as plain texts and turned into lines at the end, so none of them is bold. An empty
  // footer counts as none and gives way to AVISO_CUPOM.
  return [
    `Total quant: ${formatarQuantidade(totaisDoDocumento(documento).somaQuantidades)}`,
    ...quebrarFx(mensagem, largura, 2),
    ...quebrarFx(confissao, largura, 2),
    `${assinatura}    ${assinatura}`,
    `${colunaFx(`Vendedor: ${vendedor}`, metade)}    ${centralizadoFx('Cliente', metade)}`,
    ...quebrarNoTraco(rodape || AVISO_CUPOM, largura).map(parte => centralizadoFx(parte, largura)),
  ].map(linhaFx);
}
