/*
 * Holds the rules that name, match, filter, count and page quotes, as functions that keep no state
 * and leave their input unchanged. One matching function decides whether a quote belongs to an
 * option; the option filter and the counters both go through it, so they agree. The filter then
 * adds period, note and search text. Period and page order take their instant from the same
 * helper, which picks either the creation or the billing of a quote.
 */
import type {
  ContagensOrcamentos,
  FiltroOrcamentos,
  Orcamento,
  PaginaOrcamentos,
  SituacaoOrcamento,
} from './api/pedidos';
import { apenasDigitos } from './fiscal/documento';
import { diaLocal as diaLocalDaData } from './prazo-fixo';
import { semAcento } from './texto';

export type { SituacaoOrcamento };
/**
 * Raw status of a stored order; `situacaoDoOrcamento` turns two of these into the one situation of
 * a quote.
 */
export type StatusPedido = 'SALVO' | 'EM_USO' | 'FINALIZADO' | 'DESCARTADO';

/** The way out of the payment of an order that others have had since. */
export const LARGAR_O_PAGAMENTO = 'Devolva o que foi pago, exclua os pagamentos (F6) e saia com Esc.';

/**
 * The `Record` over the whole union makes the compiler ask for a label when a situation is added.
 */
export const ROTULO_SITUACAO_ORCAMENTO: Record<SituacaoOrcamento, string> = {
  ABERTO: 'Aberto',
  NO_CAIXA: 'No caixa',
  FATURADO: 'Faturado',
  CANCELADO: 'Cancelado',
};

/**
 * Options within a group are alternatives, while the groups restrict each other; see
 * `casaSituacoes`.
 */
export type GrupoSituacao = 'situacao' | 'entrega' | 'nota';

export interface OpcaoSituacao {
  /**
   * Serves both as the name of the counter and as the key that `orcamentoCasaSituacao` tests.
   */
  chave: keyof ContagensOrcamentos;
  rotulo: string;
  grupo: GrupoSituacao;
}

/**
 * NO_CAIXA has no entry, so a quote at the register raises none of the three situation counters.
 */
export const OPCOES_SITUACAO: readonly OpcaoSituacao[] = [
  { chave: 'ABERTO', rotulo: 'Em orçamento', grupo: 'situacao' },
  { chave: 'FATURADO', rotulo: 'Faturados', grupo: 'situacao' },
  { chave: 'CANCELADO', rotulo: 'Cancelados', grupo: 'situacao' },
  { chave: 'PENDENTE', rotulo: 'Aguardando entrega', grupo: 'entrega' },
  { chave: 'EM_ROTA', rotulo: 'Em entrega', grupo: 'entrega' },
  { chave: 'ENTREGUE', rotulo: 'Entregues', grupo: 'entrega' },
  { chave: 'NFCE', rotulo: 'NFC-e', grupo: 'nota' },
  { chave: 'NFE', rotulo: 'NF-e', grupo: 'nota' },
];

export const OPCOES_FILTRO_SITUACAO: readonly { valor: FiltroOrcamentos['situacao']; rotulo: string }[] = [
  { valor: 'TODAS', rotulo: 'Todas as situações' },
  { valor: 'ABERTO', rotulo: 'Só os em aberto' },
  { valor: 'NO_CAIXA', rotulo: 'Só os que estão no caixa' },
  { valor: 'FATURADO', rotulo: 'Só os faturados' },
  { valor: 'CANCELADO', rotulo: 'Só os cancelados' },
];

/**
 * The two narrower choices are not opposites: an open quote fits neither.
 */
export const OPCOES_FILTRO_NOTA: readonly { valor: 'TODAS' | 'COM' | 'SEM'; rotulo: string }[] = [
  { valor: 'TODAS', rotulo: 'Todas' },
  { valor: 'COM', rotulo: 'Só com NFC-e' },
  { valor: 'SEM', rotulo: 'Só sem NFC-e' },
];

/**
 * Also stands in for a page size that is zero, negative or fractional.
 */
export const POR_PAGINA_PADRAO = 12;

/**
 * A final situation never goes back: once one side knows the sale, the quote is billed. The rule in words: on
 * screen the SQL of the list decides.
 */
export function situacaoDoOrcamento(
  local: StatusPedido,
  remoto: string | null | undefined,
): SituacaoOrcamento {
  // The sale is looked for on both sides before any discard, so DESCARTADO here with FINALIZADO
  // there gives FATURADO.
  if (local === 'FINALIZADO' || remoto === 'FINALIZADO') return 'FATURADO';
  if (local === 'DESCARTADO' || remoto === 'DESCARTADO') return 'CANCELADO';
  // Only the remote side can put a quote at the register; EM_USO on the local side alone still
  // counts as open.
  return remoto === 'EM_USO' ? 'NO_CAIXA' : 'ABERTO';
}

/**
 * The order is the rule: `combinarSituacoes` takes the first status here that anyone reported.
 */
const DO_MAIS_AO_MENOS_DEFINITIVO: readonly StatusPedido[] = ['FINALIZADO', 'DESCARTADO', 'EM_USO', 'SALVO'];

/** Merges what the store server and the back office say; null when neither knows the quote. */
export function combinarSituacoes(...respostas: (string | null | undefined)[]): StatusPedido | null {
  // Searching the known statuses rather than the answers makes empty, null and unknown texts drop
  // out by themselves.
  return DO_MAIS_AO_MENOS_DEFINITIVO.find(status => respostas.includes(status)) ?? null;
}

/**
 * An expired quote can still be cancelled, but neither edited nor sent to the register. Any
 * situation other than ABERTO allows nothing.
 */
export function acoesDoOrcamento(orcamento: Pick<Orcamento, 'situacao' | 'vencido'>) {
  const aberto = orcamento.situacao === 'ABERTO';
  const valendo = aberto && !orcamento.vencido;
  return { editar: valendo, cancelar: aberto, enviarAoCaixa: valendo };
}

export function orcamentoCasaSituacao(orcamento: Orcamento, chave: string): boolean {
  switch (chave) {
    case 'ABERTO':
    case 'FATURADO':
    case 'CANCELADO':
      return orcamento.situacao === chave;
    case 'NFCE':
      // The receipt key alone is not enough; the quote must be billed as well. The NF-e flag below
      // counts in any situation.
      return orcamento.situacao === 'FATURADO' && Boolean(orcamento.cupomChave);
    case 'NFE':
      return orcamento.nfeEmitida;
    default:
      // Every other key is compared with the delivery status, so a new situation or note key needs
      // a case of its own above.
      return orcamento.entrega.situacao === chave;
  }
}

/** Whether the period goes by the billing day, so that yesterday's quote sold today shows today. */
export function filtroPorFaturamento(situacoes: readonly string[] | null | undefined): boolean {
  // One open or cancelled choice is enough to return the whole period to the creation day, even
  // with FATURADO beside it.
  if (!situacoes || situacoes.includes('ABERTO') || situacoes.includes('CANCELADO')) return false;
  // Delivery choices alone, or an empty list, also leave the period on the creation day.
  return ['FATURADO', 'NFCE', 'NFE'].some(chave => situacoes.includes(chave));
}

/**
 * The counters overlap: a billed quote with a receipt key that awaits delivery raises FATURADO,
 * NFCE and PENDENTE.
 */
export function contarSituacoes(orcamentos: readonly Orcamento[]): ContagensOrcamentos {
  // Starts empty despite the cast; the loop fills just the keys listed in `OPCOES_SITUACAO`.
  const contagens = {} as ContagensOrcamentos;
  for (const { chave } of OPCOES_SITUACAO) {
    contagens[chave] = orcamentos.filter(orcamento => orcamentoCasaSituacao(orcamento, chave)).length;
  }
  return contagens;
}

/**
 * Goes through a `Date` because the date part of a UTC text can differ from the local day near
 * midnight.
 */
export function diaLocal(iso: string): string {
  return diaLocalDaData(new Date(iso));
}

export function instanteDoFiltroDeOrcamento(
  orcamento: Pick<Orcamento, 'criadoEm' | 'faturadoEm'>,
  situacao: FiltroOrcamentos['situacao'],
): string {
  // A billed quote without a billing instant falls back to its creation, so there is always a date
  // to compare.
  return (situacao === 'FATURADO' && orcamento.faturadoEm) || orcamento.criadoEm;
}

export function orcamentoCasaBusca(orcamento: Orcamento, busca: string): boolean {
  const texto = busca.trim();
  if (texto === '') return true;
  const digitos = apenasDigitos(texto);
  const documento = apenasDigitos(orcamento.clienteDocumento ?? '');
  if (digitos === texto) {
    // Comparing as numbers ignores leading zeros, so "0012" finds quote 12. Documents are searched
    // from three digits on, or short numbers would match too many.
    return Number(texto) === orcamento.numero || (texto.length >= 3 && documento.includes(texto));
  }
  // Digits with punctuation look like a document, so quote numbers are left out. The check for
  // empty matters: every text includes '', and ".-/" would otherwise find all quotes.
  if (/^[0-9.\-/\s]+$/.test(texto)) return digitos !== '' && documento.includes(digitos);
  // Both sides pass through `semAcento`, so "joao" finds "JOÃO Sá".
  const procurado = semAcento(texto);
  return [orcamento.clienteNome, orcamento.apelido].some(nome => semAcento(nome ?? '').includes(procurado));
}

/** Up to ten digits name one quote; more are a customer's document. Null: something else is looked for. */
export function numeroProcurado(busca: string): number | null {
  const digitos = apenasDigitos(busca);
  // The pattern is tested on the raw text, so that "12a" is not read as 12 once its letter is
  // stripped.
  const ehNumero = digitos !== '' && digitos.length <= 10 && /^[0-9.\-/\s]+$/.test(busca);
  return ehNumero ? Number(digitos) : null;
}

/** Older history may have brought several of one number: the open one is meant, when there is just one. */
export function orcamentoDoNumero(orcamentos: readonly Orcamento[], numero: number): Orcamento | undefined {
  const doNumero = orcamentos.filter(orcamento => orcamento.numero === numero);
  const abertos = doNumero.filter(({ situacao }) => situacao === 'ABERTO');
  // Two or more open quotes give undefined instead of a guess. With none open, the first in the
  // caller's order is taken.
  return abertos.length > 1 ? undefined : (abertos[0] ?? doNumero[0]);
}

/**
 * `casaSituacoes` walks this list, so a group missing here would not restrict anything.
 */
const GRUPOS: readonly GrupoSituacao[] = ['situacao', 'entrega', 'nota'];

function casaSituacoes(orcamento: Orcamento, situacoes: readonly string[]): boolean {
  return GRUPOS.every(grupo => {
    const escolhidas = OPCOES_SITUACAO.filter(
      opcao => opcao.grupo === grupo && situacoes.includes(opcao.chave),
    );
    // A group without a choice lets every quote through. With FATURADO and PENDENTE chosen, a
    // quote must be both billed and awaiting delivery.
    return escolhidas.length === 0 || escolhidas.some(({ chave }) => orcamentoCasaSituacao(orcamento, chave));
  });
}

function casaNota(orcamento: Orcamento, nota: FiltroOrcamentos['nota']): boolean {
  if (nota === 'COM') return orcamentoCasaSituacao(orcamento, 'NFCE');
  if (nota !== 'SEM') return true;
  // A quote sold at another register has its note there, out of this computer's sight.
  return orcamento.situacao === 'FATURADO' && orcamento.vendaLocal === true && !orcamento.cupomChave;
}

/** The rule in words, which the tests hold the list to: on screen its SQL decides. */
export function filtrarOrcamentos(
  orcamentos: readonly Orcamento[],
  filtro: Omit<FiltroOrcamentos, 'pagina' | 'porPagina'>,
): Orcamento[] {
  const { situacao, entrega, dataInicial, dataFinal } = filtro;
  const situacoes = filtro.situacoes ?? [];
  // The multiple choice can switch the period to billing; otherwise the single choice decides, and
  // only FATURADO does so there.
  const situacaoDoPeriodo = filtroPorFaturamento(situacoes) ? 'FATURADO' : situacao;
  const noPeriodo = (orcamento: Orcamento) => {
    if (!dataInicial && !dataFinal) return true;
    const dia = diaLocal(instanteDoFiltroDeOrcamento(orcamento, situacaoDoPeriodo));
    // The days compare as text, which works because they are written year first with padded parts.
    // Both ends are included.
    return (!dataInicial || dia >= dataInicial) && (!dataFinal || dia <= dataFinal);
  };
  return orcamentos.filter(
    orcamento =>
      casaSituacoes(orcamento, situacoes) &&
      (situacao === 'TODAS' || orcamento.situacao === situacao) &&
      (!entrega || entrega === 'TODAS' || orcamento.entrega.situacao === entrega) &&
      casaNota(orcamento, filtro.nota) &&
      noPeriodo(orcamento) &&
      orcamentoCasaBusca(orcamento, filtro.busca),
  );
}

/** Like `filtrarOrcamentos` a rule for tests: on screen the SQL of the list decides. */
export function paginarOrcamentos(
  orcamentos: readonly Orcamento[],
  pagina: number,
  porPagina: number | undefined,
  porFaturamento = false,
): PaginaOrcamentos {
  // `isInteger` turns away undefined, NaN and 2.5 alike.
  const tamanho = Number.isInteger(porPagina) && porPagina! > 0 ? porPagina! : POR_PAGINA_PADRAO;
  const instante = (orcamento: Orcamento) =>
    instanteDoFiltroDeOrcamento(orcamento, porFaturamento ? 'FATURADO' : 'TODAS');
  // `toSorted` copies, so the caller's array keeps its order. Instants compare as text and must
  // share one ISO format; equal ones put the higher number first.
  const ordenados = orcamentos.toSorted((a, b) => {
    const [deA, deB] = [instante(a), instante(b)];
    if (deA === deB) return b.numero - a.numero;
    return deA < deB ? 1 : -1;
  });
  // An empty list still has one page, which keeps the current page at 1 or more.
  const paginas = Math.max(1, Math.ceil(ordenados.length / tamanho));
  // NaN becomes 1, then the page is held within range: with three pages, 9 gives 3 and -2 gives 1.
  const atual = Math.min(Math.max(1, Math.floor(pagina) || 1), paginas);
  return {
    contagens: contarSituacoes(orcamentos),
    itens: ordenados.slice((atual - 1) * tamanho, atual * tamanho),
    total: ordenados.length,
    pagina: atual,
    paginas,
    porPagina: tamanho,
  };
}

/** Page numbers around the current one, with null where some are skipped. */
export function paginasVisiveis(atual: number, paginas: number): (number | null)[] {
  const visiveis: (number | null)[] = [];
  // Zero stands just before page 1, so no gap is marked at the start.
  let anterior = 0;
  for (let pagina = 1; pagina <= paginas; pagina++) {
    // Keeps the first, the last and two on each side: page 5 of 10 keeps 1, 3 to 7 and 10.
    if (pagina !== 1 && pagina !== paginas && Math.abs(pagina - atual) > 2) continue;
    // A jump of more than one since the last kept page leaves a single null, however many pages it
    // hides.
    if (pagina - anterior > 1) visiveis.push(null);
    visiveis.push(pagina);
    anterior = pagina;
  }
  return visiveis;
}
