// What the files of this folder share: the services around the orders, and what this terminal holds between
// two requests. Each operation is a function over this record; `ServicoPedidos` is its owner.

import type { Recusa, Resposta, SessaoOperador, Vendedor } from '../../../compartilhado/api';
import type { Banco } from '../../dados/conexao';
import type { ServicoCaixa } from '../caixa';
import type { ServicoImpressao } from '../documentos/impressao';
import type { ImpressaoWindows } from '../documentos/saida';
import type { AcessoRetaguarda } from '../ligacao-retaguarda/acesso';
import type { ServicoFilaEnvio } from '../ligacao-retaguarda/fila-envio';
import type { ClienteLoja } from '../loja-rede';
import type { ServicoVenda } from '../venda';
import type { DavGravado } from './modelo';

export interface DependenciasPedidos {
  banco: Banco;
  terminalId: string;
  terminalNome: string;
  sessao: { atual(): SessaoOperador | null };
  venda: ServicoVenda;
  /** Writes the event on the caller's transaction. */
  fila: Pick<ServicoFilaEnvio, 'enfileirar'>;
  /** Keeps the job until it printed, so it never fails because of the printer. */
  impressao: Pick<ServicoImpressao, 'guardar'>;
  /** Without it every order comes out on the thermal printer. */
  impressaoWindows?: ImpressaoWindows | null;
  loja?: ClienteLoja;
  retaguarda: AcessoRetaguarda;
  /** The refusal while the open cash session is from an earlier day. */
  travaDiaAnterior?: () => Recusa | null;
  abrirGaveta?: ServicoCaixa['abrirGaveta'];
  agora?: () => Date;
}

export interface NucleoPedidos extends Required<Omit<DependenciasPedidos, 'loja'>> {
  loja: ClienteLoja | null;
  /** The number held for the quote that is being written. */
  numeroDavIniciado: number | null;
  /** The id of the quote that is being sent: a try whose answer was lost is repeated under the same one. */
  idDavPendente: string | null;
  vendedorDav: Vendedor | null;
  /** The quotes that are just being taken back from the store server. */
  desistindo: Set<string>;
  /** An edited quote that was sent and may have arrived, though nobody said so. */
  envioSemResposta: string | null;
  /** The quotes given back while the store server didn't answer. */
  porSoltar: Set<string>;
  gravacaoEmAndamento: Promise<Resposta<DavGravado>> | null;
  atualizandoSituacoes: boolean;
  /** The id down to which all open quotes were asked about; null begins anew. */
  conferidasAte: string | null;
  cicloEmAndamento: Promise<void> | null;
  numeracaoInicializada: boolean;
  inicializacaoEmAndamento: Promise<void> | null;
  inicioEmAndamento: Promise<unknown> | null;
  // What is being given back to the store server, one call after the other. Neither chain ever rejects.
  liberacaoNumero: Promise<void>;
  liberacaoPedido: Promise<void>;
}

export function criarNucleo({ loja, ...dependencias }: DependenciasPedidos): NucleoPedidos {
  return {
    impressaoWindows: null,
    travaDiaAnterior: () => null,
    abrirGaveta: async () => {},
    agora: () => new Date(),
    ...dependencias,
    loja: loja ?? null,
    numeroDavIniciado: null,
    idDavPendente: null,
    vendedorDav: null,
    desistindo: new Set(),
    envioSemResposta: null,
    porSoltar: new Set(),
    gravacaoEmAndamento: null,
    atualizandoSituacoes: false,
    conferidasAte: null,
    cicloEmAndamento: null,
    numeracaoInicializada: false,
    inicializacaoEmAndamento: null,
    inicioEmAndamento: null,
    liberacaoNumero: Promise.resolve(),
    liberacaoPedido: Promise.resolve(),
  };
}

/** The store server that this terminal points to, or null. Settings may change at any time. */
export function lojaConfigurada({ loja }: NucleoPedidos): ClienteLoja | null {
  return loja?.configurado() ? loja : null;
}

export function recusar(erro: string): Recusa {
  return { ok: false, erro };
}
