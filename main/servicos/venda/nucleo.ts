// What the files of this folder share: the one sale in memory, the services around it, and the fields
// that other services fill in. Each operation is a function over this record; `ServicoVenda` is its owner.

import type {
  Recusa,
  Resposta,
  ResultadoFinalizacao,
  SessaoCaixa,
  SessaoOperador,
} from '../../../compartilhado/api';
import type { Banco } from '../../dados/conexao';
import type { ServicoImpressao } from '../documentos/impressao';
import type { ImpressaoWindows } from '../documentos/saida';
import type { ServicoLiberacao } from '../liberacao';
import type { ServicoFilaEnvio } from '../ligacao-retaguarda/fila-envio';
import type { EmissorNfce } from './emissor';
import { type ItemLancado, type VendaEmAndamento, vendaVazia } from './modelo';

export interface CaixaDaVenda {
  sessaoAberta(): SessaoCaixa | null;
  /** The refusal while the open cash session is from an earlier day. */
  travaDiaAnterior(): Recusa | null;
  /** Writes on the caller's transaction. */
  gravarMovimento(
    sessaoId: string,
    tipo: 'VENDA' | 'TROCO',
    direcao: 'ENTRADA' | 'SAIDA',
    valorCentavos: number,
    motivo: string,
    vendaId: string,
    finalizadoraId: string,
  ): string;
  /** Where one of these payment forms is kept there. Never fails. */
  abrirGaveta(motivo: string, finalizadoraIds: readonly string[]): Promise<unknown>;
}

export type LiberacoesDaVenda = Pick<
  ServicoLiberacao,
  'aprovacaoValida' | 'usarAprovacao' | 'consumir' | 'decididoPor'
>;

export interface DependenciasVenda {
  banco: Banco;
  terminalId: string;
  terminalNome: string;
  sessao: { atual(): SessaoOperador | null };
  caixa: CaixaDaVenda;
  /** Writes the event on the caller's transaction. */
  fila: Pick<ServicoFilaEnvio, 'enfileirar'>;
  /** Keeps the job until it printed, so it never fails because of the printer. */
  impressao: Pick<ServicoImpressao, 'guardar'>;
  emissorFiscal: EmissorNfce;
  /** Without it, whatever needs a supervisor stays refused. */
  liberacao?: LiberacoesDaVenda;
  /** Asked at every operation: the terminal may become a counter while it runs. */
  modoBalcao?: () => boolean;
  nomeDaLoja?: () => string | null;
  agora?: () => Date;
}

/** Set by other services once they exist. */
export interface GanchosVenda {
  /** Null while no receipt can go to a printer of Windows. */
  imprimirDocumento: ImpressaoWindows['imprimirDocumento'] | null;
  /** Shows a notice in the window; never throws. */
  avisarImpressao: (texto: string) => void;
  aoDescartarVenda: ((origemPedidoId: string | null) => Promise<void>) | null;
  imprimirDavDoPedido: ((pedidoId: string) => Promise<void>) | null;
}

export interface NucleoVenda extends Required<Omit<DependenciasVenda, 'liberacao'>>, GanchosVenda {
  liberacao: LiberacoesDaVenda | null;
  venda: VendaEmAndamento;
  /** The order whose customer pays otherwise than agreed, also once it was given back, until another comes. */
  desfeitoNoPedido: string | null;
  /** The counter's answer to the repeated-product question, for the next entry only. */
  decisaoProdutoRepetido: 'SOMAR' | 'NOVA' | null;
  /** The entry that the repeated-product question interrupted: its release for a typed weight is spent already. */
  pesoLiberado: { produtoId: string; quantidadeMilesimos: number; sessao: SessaoOperador | null } | null;
  /** Keeps the target's id while a supervisor decides, so that the repeat finds the approval. */
  alvoPrecoBalcao: { id: string; produtoId: string; sessao: SessaoOperador } | null;
  /** An authorised price that waits for the entry of its product. */
  precoPendenteBalcao: { item: ItemLancado; sessao: SessaoOperador } | null;
  /** From the commit until the answer: drawer, emission and printing are awaited meanwhile. */
  finalizacaoEmCurso: Promise<Resposta<ResultadoFinalizacao>> | null;
  /** Finalisations, exchanges included, and receipts that still come out behind the answer. */
  readonly emConclusao: Set<Promise<unknown>>;
}

export function criarNucleo(dependencias: DependenciasVenda): NucleoVenda {
  return {
    modoBalcao: () => false,
    nomeDaLoja: () => null,
    agora: () => new Date(),
    ...dependencias,
    liberacao: dependencias.liberacao ?? null,
    imprimirDocumento: null,
    avisarImpressao: () => {},
    aoDescartarVenda: null,
    imprimirDavDoPedido: null,
    venda: vendaVazia(),
    desfeitoNoPedido: null,
    decisaoProdutoRepetido: null,
    pesoLiberado: null,
    alvoPrecoBalcao: null,
    precoPendenteBalcao: null,
    finalizacaoEmCurso: null,
    emConclusao: new Set(),
  };
}
