import { formatarReais } from '../../../../compartilhado/dinheiro';
import {
  type MovimentoAposFechamento,
  TITULO_MOVIMENTOS_APOS_FECHAMENTO,
} from '../../../../compartilhado/movimentos-apos-fechamento';
import { emUmaLinha } from '../../../../compartilhado/texto';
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

/** Of a sale or an order. On one line where the paper takes it. */
export function dataEHora(instante: string, largura: number): string[] {
  const data = new Date(instante);
  const partes = [`DATA: ${data.toLocaleDateString('pt-BR')}`, `HORA: ${data.toLocaleTimeString('pt-BR')}`];
  const linha = partes.join('    ');
  return linha.length <= largura ? [linha] : partes;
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

/** The amount stays whole: a name that leaves it no room goes on before it. */
export function nomeEValor(nome: string, valor: string, largura = LARGURA): string[] {
  // Character by character: a label may be indented.
  const rotulo = nome.replace(/\s/g, ' ');
  if (rotulo.length + 1 + valor.length <= largura) return [esquerdaDireita(rotulo, valor, largura)];
  const linhas = quebrarEmLinhas(nome, largura);
  const ultima = linhas.at(-1) ?? '';
  const junto = ultima.length + 1 + valor.length <= largura;
  return [...(junto ? linhas.slice(0, -1) : linhas), esquerdaDireita(junto ? ultima : '', valor, largura)];
}

/** At both sides of the paper, or as a paragraph when the text is long. */
export function rotuloETexto(rotulo: string, texto: string, largura = LARGURA): string[] {
  const limpo = emUmaLinha(texto);
  return rotulo.length + 1 + limpo.length <= largura
    ? [esquerdaDireita(rotulo, limpo, largura)]
    : quebrarComRotulo(`${rotulo}: `, limpo, largura);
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
