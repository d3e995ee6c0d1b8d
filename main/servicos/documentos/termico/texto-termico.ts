import { formatarQuantidade, formatarReais } from '../../../../compartilhado/dinheiro';
import {
  type MovimentoAposFechamento,
  TITULO_MOVIMENTOS_APOS_FECHAMENTO,
} from '../../../../compartilhado/movimentos-apos-fechamento';
import { LARGURA } from '../../../hardware/larguras';

export {
  definirLarguraCondensada,
  definirLarguras,
  LARGURA,
  LARGURA_CONDENSADA,
} from '../../../hardware/larguras';

export function linha(caractere = '-', largura = LARGURA): string {
  return caractere.repeat(largura);
}

export function centralizar(texto: string, largura = LARGURA): string {
  return ' '.repeat(Math.max(0, Math.floor((largura - texto.length) / 2))) + texto;
}

/** Nothing is cut: an amount that does not fit makes the line longer. */
export function esquerdaDireita(esquerda: string, direita: string, largura = LARGURA): string {
  return esquerda + ' '.repeat(Math.max(1, largura - esquerda.length - direita.length)) + direita;
}

export function quebrarEmLinhas(texto: string, largura: number): string[] {
  const maximo = Math.max(1, largura);
  const linhas: string[] = [];
  let atual = '';
  for (let palavra of texto.split(/\s+/).filter(Boolean)) {
    if (palavra.length > maximo) {
      if (atual) linhas.push(atual);
      atual = '';
      for (; palavra.length > maximo; palavra = palavra.slice(maximo)) linhas.push(palavra.slice(0, maximo));
    }
    if (atual && atual.length + 1 + palavra.length > maximo) {
      linhas.push(atual);
      atual = palavra;
    } else {
      atual = atual ? `${atual} ${palavra}` : palavra;
    }
  }
  if (atual) linhas.push(atual);
  return linhas;
}

/** The label, then the text; what follows on further lines stands under the text. */
export function quebrarComRotulo(rotulo: string, texto: string, largura: number): string[] {
  const [primeira = '', ...demais] = quebrarEmLinhas(texto, largura - rotulo.length);
  return [rotulo + primeira, ...demais.map(resto => ' '.repeat(rotulo.length) + resto)];
}

export function semSimbolo(valor: string): string {
  return valor.replace(/^R\$\s*/, '');
}

export interface ItemImpresso {
  sequencia: number;
  codigoProduto?: number | null;
  descricao: string;
  unidadeSigla?: string | null;
  quantidadeMilesimos: number;
  precoUnitarioCentavos: number;
  totalCentavos: number;
}

const codigoDe = (item: Pick<ItemImpresso, 'codigoProduto'>) => String(item.codigoProduto ?? '');

/** Wide enough for the longest code, up to a whole EAN-13. */
export function larguraCodigoItem(itens: readonly Pick<ItemImpresso, 'codigoProduto'>[]): number {
  return Math.min(13, Math.max(3, ...itens.map(item => codigoDe(item).length)));
}

export interface LargurasDaTabela {
  /** Of the whole row; the description takes what the other cells leave. */
  linha: number;
  codigo: number;
  quantidade: number;
  valor: number;
  total: number;
}

type Celulas = [
  item: string,
  codigo: string,
  descricao: string,
  quantidade: string,
  unidade: string,
  valor: string,
  total: string,
];

function linhaDaTabela(celulas: Celulas, larguras: LargurasDaTabela): string {
  const [item, codigo, descricao, quantidade, unidade, valor, total] = celulas;
  const { linha, quantidade: qtd } = larguras;
  const livre = linha - (3 + larguras.codigo + qtd + 2 + larguras.valor + larguras.total + 6);
  const cabe =
    descricao.length <= livre ? descricao : `${descricao.slice(0, Math.max(0, livre - 3)).trimEnd()}...`;
  return [
    item.padEnd(3),
    codigo.slice(0, larguras.codigo).padEnd(larguras.codigo),
    cabe.padEnd(livre),
    quantidade.padStart(qtd),
    unidade.slice(0, 2).padEnd(2),
    valor.padStart(larguras.valor),
    total.padStart(larguras.total),
  ].join(' ');
}

export function cabecalhoDosItens(larguras: LargurasDaTabela): string {
  return linhaDaTabela(['It', 'Cód', 'Descrição', 'Qtd', 'UN', 'Valor', 'Total'], larguras);
}

export function linhaDoItem(item: ItemImpresso, larguras: LargurasDaTabela): string {
  return linhaDaTabela(
    [
      String(item.sequencia).padStart(3, '0'),
      codigoDe(item),
      item.descricao,
      formatarQuantidade(item.quantidadeMilesimos),
      item.unidadeSigla ?? '',
      semSimbolo(formatarReais(item.precoUnitarioCentavos)),
      semSimbolo(formatarReais(item.totalCentavos)),
    ],
    larguras,
  );
}

function textoDoMovimento(movimento: MovimentoAposFechamento): string {
  return [
    new Date(movimento.dataHora).toLocaleString('pt-BR', { timeZone: 'America/Sao_Paulo' }),
    movimento.descricao,
    `${movimento.contaOrigem} > ${movimento.contaDestino}`,
    movimento.sentido === 'ENTRADA' ? 'Entrou no caixa' : 'Saiu do caixa',
    movimento.situacao === 'PENDENTE' ? 'Pendente' : 'Confirmada',
    formatarReais(movimento.valorCentavos),
  ].join(' | ');
}

/** Informs only: the closing and its totals stay as the operator signed them. */
export function anexarMovimentosAposFechamento(
  texto: string,
  movimentos: readonly MovimentoAposFechamento[],
  largura = 48,
): string {
  if (movimentos.length === 0) return texto;
  const soma = movimentos.reduce((total, movimento) => total + movimento.valorCentavos, 0);
  const anexo = [
    TITULO_MOVIMENTOS_APOS_FECHAMENTO,
    'Informativo. Não altera os valores contados.',
    ...movimentos.map(textoDoMovimento),
    `Total dos movimentos: ${formatarReais(soma)}`,
  ].flatMap(paragrafo => quebrarEmLinhas(paragrafo, largura));
  return [texto, ...anexo, linha('-', largura)].join('\n');
}

export function semMovimentosAposFechamento(texto: string): string {
  const inicio = texto.indexOf(`\n${TITULO_MOVIMENTOS_APOS_FECHAMENTO}\n`);
  return inicio < 0 ? texto : texto.slice(0, inicio);
}

const ROTULO_SESSAO = 'Sessão: ';

/** The cash session that a stored closing text speaks of; null for any other document. */
export function sessaoDoTextoFechamento(texto: string): string | null {
  const linhas = texto.split('\n');
  if (!linhas.some(l => ['FECHAMENTO DE CAIXA', 'RESUMO DE CAIXA'].includes(l.trim()))) return null;
  const inicio = linhas.findIndex(l => l.startsWith(ROTULO_SESSAO));
  if (inicio < 0) return null;
  // On narrow paper the id goes on under itself.
  const recuo = ' '.repeat(ROTULO_SESSAO.length);
  let fim = inicio + 1;
  while (linhas[fim]?.startsWith(recuo)) fim++;
  const sessao = linhas
    .slice(inicio, fim)
    .map(l => l.slice(ROTULO_SESSAO.length))
    .join('');
  return sessao.replace(/\s/g, '') || null;
}
