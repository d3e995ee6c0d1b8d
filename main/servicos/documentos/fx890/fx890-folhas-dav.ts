/*
 * Lays out a quote as lines of fixed-width text for the continuous form. The item table comes
 * first, because its column widths follow the longest value in each. montarFolhas then splits
 * header, items and closing block into sheets, and the last sheet is filled up with blank lines so
 * that the signatures land at its foot. Where room is short, descriptions and names are cut before
 * amounts or the quote's number.
 */
import { formatarCentavos, formatarQuantidade, formatarReais } from '../../../../compartilhado/dinheiro';
import { emUmaLinha } from '../../../../compartilhado/texto';
import type { DadosDaLoja } from '../loja-impressa';
import {
  clienteDoDocumento,
  type DocumentoDav,
  dataHoraCurta,
  sequenciaDoItem,
  totaisDoDocumento,
  totalDoItem,
  validadeDoDocumento,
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
} from './fx890-folhas';

/**
 * The most columns a signature takes; a narrow form gives it fewer.
 */
const LARGURA_DA_ASSINATURA = 32;

/** The quote on the continuous form. Signatures always stand on its last lines. */
export function folhasDoDavFx890(documento: DocumentoDav, largura = COLUNAS_FX890): FolhaFx890[] {
  // The first row holds the heads. It is kept out of the body because the header repeats it on
  // each sheet.
  const [cabecas, ...itens] = linhasDosItens(documento, largura);
  const assinaturas = linhasDasAssinaturas(largura);
  const folhas = montarFolhas({
    largura,
    // The number of sheets depends on the split, which montarFolhas makes, so it arrives here as
    // an argument.
    cabecalho: (pagina, paginas) => [
      ...linhasDoCabecalho(documento, `Pág ${paginaFx(pagina)}/${paginaFx(paginas)}`, largura),
      linhaFx('-'.repeat(largura)),
      negritoFx(cabecas!),
      linhaFx('-'.repeat(largura)),
    ],
    corpo: itens.map(linhaFx),
    fecho: [...linhasDosTotais(documento, largura), ...assinaturas],
  });
  const ultima = folhas.at(-1)!;
  // Array throws on a negative length, so the last sheet must not be taller than
  // LINHAS_POR_FOLHA_FX890. The slots share one blank line object, which must not be changed in
  // place.
  const brancas = Array(LINHAS_POR_FOLHA_FX890 - ultima.length).fill(linhaFx(''));
  // Goes in before the signatures, counted back from the end, and changes the sheet inside
  // `folhas`. On a sheet of 20 lines that is 10 short, the blanks enter at index 16: the totals
  // stay under the items and the four signature lines come last. This relies on the closing block
  // ending the last sheet.
  ultima.splice(-assinaturas.length, 0, ...brancas);
  return folhas;
}

/** The heads, then one line for each item: a long description is cut, never wrapped. */
function linhasDosItens({ itens }: DocumentoDav, largura: number): string[] {
  const linhas = [
    ['ITEM', 'CÓDIGO', 'DESCRIÇÃO', 'UN', 'QTDE', 'VLR UNIT', 'TOTAL'],
    ...itens.map(item => [
      sequenciaDoItem(item),
      String(item.codigo ?? ''),
      emUmaLinha(item.descricao),
      item.unidade.trim().slice(0, 4),
      formatarQuantidade(item.quantidadeMilesimos),
      formatarCentavos(item.precoUnitarioCentavos),
      formatarCentavos(totalDoItem(item)),
    ]),
  ] as [string, string, string, string, string, string, string][];
  // The heads are measured too, so a column is at least as wide as its title: quantities take 4 or
  // more because of 'QTDE'.
  const maior = (coluna: number) => Math.max(...linhas.map(linha => linha[coluna]!.length));
  const [codigo, unidade, quantidade, preco, total] = [maior(1), maior(3), maior(4), maior(5), maior(6)];
  // What the other columns and the six spaces between the seven leave over. With measured widths
  // of 6, 2, 5, 8 and 9 that is 4 + 30 + 6 = 40 taken, so a form of 100 columns leaves 60.
  const descricao = largura - (4 + codigo + unidade + quantidade + preco + total) - 6;
  return linhas.map(celulas =>
    [
      celulas[0].padEnd(4),
      celulas[1].padEnd(codigo),
      colunaFx(celulas[2], descricao),
      celulas[3].padEnd(unidade),
      celulas[4].padStart(quantidade),
      celulas[5].padStart(preco),
      celulas[6].padStart(total),
    ].join(' '),
  );
}

function linhasDoCabecalho(documento: DocumentoDav, pagina: string, largura: number): LinhaFx890[] {
  const { loja, clienteDocumento, clienteEndereco, vendedor, terminal, numero } = documento;
  // A reprint's own title stays; every wording of a quote's title reads "DAV".
  const titulo = !documento.titulo || /^dav\b/i.test(documento.titulo) ? 'DAV' : documento.titulo;
  // Padded to at least six digits: 42 prints as 000042, and a longer number stays whole.
  const identificacao = `${titulo} ${String(numero).padStart(6, '0')}`;
  // Without its number nobody could open the quote: a long name gives way.
  const aoLado = [identificacao, terminal && `Balcão: ${terminal}`].filter(Boolean).join('   ');
  // The 3 stands for the spaces joined in below. Beside "DAV 000042   Balcão: 2", 22 characters, a
  // width of 100 leaves the seller 75.
  const quemVendeu = cortarFx(`Vendedor: ${vendedor}`, largura - aoLado.length - 3);
  // The customer's document and address take lines only when filled in, so the height of the
  // header varies from quote to quote.
  return [
    negritoFx(esquerdaDireitaFx(loja?.nome ?? '', pagina, largura)),
    ...linhasDaLoja(loja, largura),
    linhaFx('='.repeat(largura)),
    linhaFx(
      esquerdaDireitaFx(
        `Cliente: ${clienteDoDocumento(documento)}`,
        `Data: ${dataHoraCurta(documento.criadoEm)}`,
        largura,
      ),
    ),
    ...(clienteDocumento ? [linhaFx(cortarFx(`CPF/CNPJ: ${clienteDocumento}`, largura))] : []),
    ...(clienteEndereco ? quebrarFx(`Endereço: ${clienteEndereco}`, largura, 2).map(linhaFx) : []),
    negritoFx(cortarFx(`${quemVendeu}   ${aoLado}`, largura)),
  ];
}

/**
 * Unknown fields are filtered out before the join, so they leave neither a label nor a gap.
 * Without a store there are no lines at all.
 */
function linhasDaLoja(loja: DadosDaLoja | null, largura: number): LinhaFx890[] {
  if (!loja) return [];
  const { cnpj, inscricaoEstadual, telefone, endereco } = loja;
  const ids = [cnpj && `CNPJ ${cnpj}`, inscricaoEstadual && `IE ${inscricaoEstadual}`];
  const linha = [...ids, telefone && `Fone ${telefone}`].filter(Boolean).join('   ');
  return [...(linha ? [cortarFx(linha, largura)] : []), ...quebrarFx(endereco, largura, 2)].map(linhaFx);
}

function linhasDosTotais(documento: DocumentoDav, largura: number): LinhaFx890[] {
  const { formaPagamento = '', totalCentavos, observacao } = documento;
  const { bruto, desconto, acrescimo } = totaisDoDocumento(documento);
  const somas = [
    `Total bruto: ${formatarCentavos(bruto)}`,
    `Desconto: ${formatarCentavos(desconto)}`,
    `Acréscimo: ${formatarCentavos(acrescimo)}`,
  ];
  const forma = `Forma de pagamento: ${formaPagamento}`;
  const total = `TOTAL A PAGAR: ${formatarReais(totalCentavos)}`;
  // An observation makes this block taller; the last sheet then gets fewer blank lines above the
  // signatures.
  return [
    linhaFx('-'.repeat(largura)),
    ...ladosInteirosFx(validadeDoDocumento(documento), somas.join('   '), largura).map(linhaFx),
    negritoFx(esquerdaDireitaFx(forma, total, largura)),
    ...(observacao ? quebrarFx(`Obs.: ${observacao}`, largura, 2).map(linhaFx) : []),
  ];
}

/**
 * folhasDoDavFx890 counts these lines back from the end of the last sheet, so they must stay the
 * last part of the closing block.
 */
function linhasDasAssinaturas(largura: number): LinhaFx890[] {
  // Keeps at least 8 columns between the two signatures: a width of 80 would allow 36 and is held
  // to 32, while 60 gives 26.
  const tamanho = Math.min(LARGURA_DA_ASSINATURA, Math.floor((largura - 8) / 2));
  const assinatura = assinaturaFx(tamanho);
  // The right-hand caption is padded to the whole block; otherwise, set against the right edge, it
  // could slide out of the centre of its signature.
  return [
    esquerdaDireitaFx(assinatura, assinatura, largura),
    esquerdaDireitaFx(
      centralizadoFx('Cliente', tamanho),
      centralizadoFx('Vendedor', tamanho).padEnd(tamanho),
      largura,
    ),
    centralizadoFx('Documento sem valor fiscal. Não substitui a NFC-e.', largura),
    centralizadoFx('ERP TRELVO', largura),
  ].map(linhaFx);
}
