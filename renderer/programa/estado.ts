import type {
  CobrancaPix,
  ConfigRede,
  ConfiguracaoDav,
  DispositivoNaTela,
  EntradaPagamento,
  EstadoAtualizacao,
  EstadoBalcaoLoja,
  EstadoFiscal,
  EstadoIdentidade,
  EstadoLiberacao,
  EstadoVenda,
  Finalizadora,
  FiscalLiberacao,
  InfoPrograma,
  ItemVenda,
  ParametrosVenda,
  PedidoListado,
  SessaoCaixa,
  SessaoOperador,
  StatusSincronizacao,
} from '../../compartilhado/api';
import type { AcaoAtalho } from '../../compartilhado/atalhos';
import { COR_FAIXA_PADRAO } from '../../compartilhado/cores-faixa';
import { COR_TEMA_PADRAO } from '../../compartilhado/cores-tema';
import type { AvisoNaTela } from '../kit';
import type { EstadoOverlay } from './overlays';

/** Repeats the refused operation with the release that a supervisor granted. */
export type Repetir = (liberacaoId: string) => Promise<unknown>;

/** A refused operation that the open prompt asks a supervisor about. */
interface LiberacaoPendente {
  /** Null once the request was denied or expired. */
  repetir: Repetir | null;
  /** The request that the prompt has raised. */
  pedidoId: string | null;
}

export interface AvisoAteVer extends AvisoNaTela {
  /** Keeps the back end from telling it again. Null for what is told again anyway: once is enough then. */
  aoVer: (() => Promise<unknown>) | null;
}

/** A dynamic charge that the customer paid, and the payment that it is to the sale. */
export interface PixPago {
  cobranca: Pick<CobrancaPix, 'id' | 'valorCentavos' | 'pagadorNome'>;
  entrada: EntradaPagamento;
}

export interface ListaDeOrcamentos {
  executar(acao: AcaoAtalho): void;
  digitarNaBusca(caractere: string): void;
  /** The answered function has the same quote chosen again, whatever was typed since. */
  guardarEscolha(): () => void;
  escolher(orcamentoId: string | null): void;
}

/** Everything the screens show. What the back end answered is replaced whole, never merged. */
export interface EstadoDaTela {
  identidadeAtual: EstadoIdentidade | null;
  infoDoApp: InfoPrograma | null;
  /** Sessions were read: before that, "nobody logged in" is not known yet. */
  sessoesLidas: boolean;
  sessaoDoOperador: SessaoOperador | null;
  sessaoDeCaixa: SessaoCaixa | null;
  estadoDaVenda: EstadoVenda;
  /** The sale as its order was pulled: while nothing is changed, leaving the payment gives the order back. */
  vendaPuxada: EstadoVenda | null;
  /** Paid for this sale, which doesn't hold them: the payment offers them until the sale ends. */
  pixPagos: PixPago[];
  finalizadoras: Finalizadora[];
  entrada: string;
  quantidade: string;
  itemSelecionadoId: string | null;
  /** The item that was selected when a code was refused: the scale's key after it was meant for other goods. */
  itemAntesDaRecusa: string | null;
  aviso: AvisoNaTela | null;
  /** In the order in which they are told; the first one has its turn. */
  avisosAteVer: AvisoAteVer[];
  overlayAberto: EstadoOverlay;
  /** The customer search lies over the payment form of a quote. */
  buscaClienteAberta: boolean;
  emFinalizacao: boolean;
  /** The sale is being stored: every key that could change it waits. */
  finalizando: boolean;
  statusSync: StatusSincronizacao | null;
  sincronizando: boolean;
  atualizacao: EstadoAtualizacao | null;
  fotoUltimoItem: string | null;
  corFaixaTotal: string;
  corTema: string;
  corRetaguarda: string | null;
  parametrosVenda: ParametrosVenda;
  bloqueadoPorInatividade: boolean;
  /** As of the login, the last PIN, or the window before this one; each touch since then is the watch's to know. */
  ultimoUso: number;
  estadoLiberacao: EstadoLiberacao | null;
  fiscais: FiscalLiberacao[];
  estadoFiscal: EstadoFiscal | null;
  dispositivos: DispositivoNaTela[];
  configRede: ConfigRede | null;
  estadoLoja: EstadoBalcaoLoja | null;
  configDav: ConfiguracaoDav | null;
  subtelaCaixaBalcao: 'orcamentos' | 'venda' | 'orcamento';
  numeroDav: number | null;
  vendedorDav: { id: string; nome: string } | null;
  vendedorOrcamento: string | null;
  produtoPendente: { id: string; codigo: string; exigeQuantidade: boolean } | null;
  /** Each increment moves the counter screen's focus there once. */
  focoQuantidade: number;
  focoPesquisa: number;
  focoVendedor: number;
  codigoAntesDoVendedor: string;
  /** Asked for by a blocked terminal, or by one that the back office no longer accepts. */
  mostrarPareamentoNoBloqueio: boolean;
  /** Nobody leaves the panel of the change until it was refused, or the program opens again. */
  trocandoDeLoja: boolean;
  entregaAberta: boolean;
  /** The quotes list puts itself here while it is drawn, to get its keys. */
  listaDeOrcamentos: ListaDeOrcamentos | null;
  /** The copy of the last document opens when the printer has it. */
  reimprimindo: boolean;
  /** Each increment reloads the list of quotes. */
  versaoOrcamentos: number;
  /** The quote that came back unsold, or changed: the list opens on it, and not on another customer's. */
  orcamentoDeVolta: string | null;
  davsEsperando: PedidoListado[];
  liberacaoPendente: LiberacaoPendente | null;
}

export const ESTADO_VENDA_VAZIO: EstadoVenda = {
  ativa: false,
  itens: [],
  pagamentos: [],
  clienteId: null,
  clienteNome: null,
  clienteLimiteDisponivelCentavos: null,
  cpfNaNota: null,
  descontoVendaPctMil: 0,
  descontoVendaCentavos: 0,
  subtotalCentavos: 0,
  descontoTotalCentavos: 0,
  totalCentavos: 0,
  totalPagoCentavos: 0,
  restanteCentavos: 0,
  trocoCentavos: 0,
  ultimoItemId: null,
  origemPedidoId: null,
  origemPedidoNumero: null,
  formaPagamento: null,
  avisoFormaPagamento: null,
  combinadoDesfeito: false,
};

export const ESTADO_FISCAL_VAZIO: EstadoFiscal = {
  configurado: false,
  ambiente: null,
  serie: null,
  emContingencia: false,
  pendentes: 0,
  rejeitadas: 0,
  emitidasHoje: 0,
  contingenciaMaisAntiga: null,
  certificadoDiasParaVencer: null,
  numerosDisponiveis: 0,
  motivoIndisponivel: null,
};

/** All that belongs to the quote being written: the next one, or the next customer's, begins without any of it. */
export const SEM_ORCAMENTO = {
  numeroDav: null,
  vendedorDav: null,
  vendedorOrcamento: null,
  produtoPendente: null,
  codigoAntesDoVendedor: '',
} satisfies Partial<EstadoDaTela>;

export const ESTADO_INICIAL: EstadoDaTela = {
  identidadeAtual: null,
  infoDoApp: null,
  sessoesLidas: false,
  sessaoDoOperador: null,
  sessaoDeCaixa: null,
  estadoDaVenda: ESTADO_VENDA_VAZIO,
  vendaPuxada: null,
  pixPagos: [],
  finalizadoras: [],
  entrada: '',
  quantidade: '',
  itemSelecionadoId: null,
  itemAntesDaRecusa: null,
  aviso: null,
  avisosAteVer: [],
  overlayAberto: null,
  buscaClienteAberta: false,
  emFinalizacao: false,
  finalizando: false,
  statusSync: null,
  sincronizando: false,
  atualizacao: null,
  fotoUltimoItem: null,
  corFaixaTotal: COR_FAIXA_PADRAO,
  corTema: COR_TEMA_PADRAO,
  corRetaguarda: null,
  parametrosVenda: {
    prazoPrimeiroVencimentoDias: 30,
    prazoIntervaloDias: 30,
    bloqueioInatividadeMinutos: 5,
  },
  bloqueadoPorInatividade: false,
  ultimoUso: 0,
  estadoLiberacao: null,
  fiscais: [],
  estadoFiscal: null,
  dispositivos: [],
  configRede: null,
  estadoLoja: null,
  configDav: null,
  subtelaCaixaBalcao: 'orcamentos',
  ...SEM_ORCAMENTO,
  focoQuantidade: 0,
  focoPesquisa: 0,
  focoVendedor: 0,
  mostrarPareamentoNoBloqueio: false,
  trocandoDeLoja: false,
  entregaAberta: false,
  listaDeOrcamentos: null,
  reimprimindo: false,
  versaoOrcamentos: 0,
  orcamentoDeVolta: null,
  davsEsperando: [],
  liberacaoPendente: null,
};

export type FaseTela =
  'carregando' | 'pareamento' | 'ligar-balcao' | 'bloqueado' | 'login' | 'abertura' | 'venda' | 'finalizacao';

/** The store's counter cash register, whose first screen is the list of quotes. */
export const caixaBalcao = (e: EstadoDaTela): boolean => e.configRede?.servidorFixo === true;

/** A counter, or the counter cash register while it edits a quote. */
export const modoBalcao = (e: EstadoDaTela): boolean =>
  e.configRede?.modo === 'BALCAO' || (caixaBalcao(e) && e.subtelaCaixaBalcao === 'orcamento');

export const listaOrcamentosVisivel = (e: EstadoDaTela): boolean =>
  caixaBalcao(e) && e.subtelaCaixaBalcao === 'orcamentos';

export const identidadePronta = (e: EstadoDaTela): boolean =>
  e.identidadeAtual?.fase === 'PRONTO' || e.identidadeAtual?.fase === 'BLOQUEADO';

/** Only another pairing brings this terminal back to its back office. */
export const precisaParear = (e: EstadoDaTela): boolean =>
  e.identidadeAtual?.identidade?.origem === 'PAREAMENTO' &&
  ['SEM_TOKEN', 'TOKEN_RECUSADO'].includes(e.statusSync?.situacaoIdentidade ?? '');

/** It restarts the program: never over a sale. */
export const podeParearDeNovo = (e: EstadoDaTela): boolean =>
  precisaParear(e) && e.estadoDaVenda.itens.length === 0;

export function telaAtual(e: EstadoDaTela): FaseTela {
  if (e.mostrarPareamentoNoBloqueio) return 'pareamento';
  switch (e.identidadeAtual?.fase) {
    case undefined:
      return 'carregando';
    case 'PAREAMENTO':
      return 'pareamento';
    case 'LIGAR_BALCAO':
      return 'ligar-balcao';
    case 'BLOQUEADO':
      return 'bloqueado';
  }
  if (!e.infoDoApp || !e.sessoesLidas) return 'carregando';
  if (!e.sessaoDoOperador) return 'login';
  if (!e.sessaoDeCaixa && !modoBalcao(e)) return 'abertura';
  return e.emFinalizacao ? 'finalizacao' : 'venda';
}

/** Something lies over the screen and has the keys: an overlay, or the news after an update. */
export const estaCoberta = (e: EstadoDaTela): boolean =>
  e.overlayAberto !== null || Boolean(e.atualizacao?.versaoAnterior);

export const itemSelecionado = (e: EstadoDaTela): ItemVenda | undefined =>
  e.estadoDaVenda.itens.find(item => item.id === e.itemSelecionadoId);
