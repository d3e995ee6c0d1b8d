/*
 * Describes what can lie over the screen as one union, told apart by `tipo`, where each member
 * carries the data its panel needs. Whoever opens a panel builds such an object and puts it in the
 * state, replacing the one before. The object is also the panel's identity: waiting code compares
 * it by reference, so the same `tipo` opened again counts as another panel.
 */
import type {
  ConfigRedeComPendencias,
  ConfiguracaoDav,
  DadosNfeReferenciada,
  DetalheOrcamento,
  DetalheProduto,
  EstadoAtualizacao,
  Finalizadora,
  Orcamento,
  PedidoLiberacao,
  PedidoListado,
  PreparoFechamento,
  Produto,
  ResumoComMovimentos,
  SugestaoLiberacao,
  TipoMovimentoManual,
  Vendedor,
} from '../../compartilhado/api';

export interface AvisoDiaAnterior {
  dataAbertura: string;
  mensagem: string;
}

/** What a quote under change brings into the panels that store it. */
export interface DadosDoDav {
  /**
   * All optional, so `forma-dav` and `gravar-dav` can also open without any of it.
   */
  apelido?: string;
  observacao?: string;
  entrega?: boolean;
}

/** The one overlay open in the window. */
export type OverlayAberto =
  | {
      /**
       * Kinds that carry no data share this member; one that comes to need some has to move to a
       * member of its own.
       */
      tipo:
        | 'senha-rede-loja'
        | 'resumo-diario'
        | 'ajuda'
        | 'sync'
        | 'cliente'
        | 'quantidade'
        | 'desconto-item'
        | 'desconto-venda'
        | 'salvar-pedido'
        | 'hardware'
        | 'conexao'
        | 'impressoras'
        | 'notas-fiscais';
    }
  | { tipo: 'rede-loja'; config: ConfigRedeComPendencias; dav: ConfiguracaoDav }
  /** `escolher` closes the question, tells the back end and repeats the launch. */
  | {
      tipo: 'produto-repetido';
      descricao: string;
      escolher: (decisao: 'SOMAR' | 'NOVA') => Promise<void>;
    }
  | ({ tipo: 'forma-dav'; finalizadoras: Finalizadora[] } & DadosDoDav)
  | ({ tipo: 'gravar-dav' } & DadosDoDav)
  | { tipo: 'orcamento-a4'; orcamento: DetalheOrcamento }
  | { tipo: 'nfe-referenciada'; dados: DadosNfeReferenciada }
  | { tipo: 'cancelar-orcamento'; orcamento: Orcamento }
  | { tipo: 'entrega-orcamento'; orcamento: Orcamento }
  | { tipo: 'vendedor'; vendedores: Vendedor[] }
  | { tipo: 'pesquisa'; termo: string }
  | { tipo: 'peso-produto'; produto: Produto; codigo: string }
  | { tipo: 'crediario'; clienteId: string; clienteNome: string }
  | { tipo: 'faturar'; padraoSim: boolean }
  | { tipo: 'desconto-balcao'; alvo: 'VENDA' | 'ITEM' }
  /** Without a product it is the price of the selected item. */
  | { tipo: 'alterar-preco'; produto?: DetalheProduto; termo?: string }
  | { tipo: 'pedidos'; lista: PedidoListado[] }
  | { tipo: 'movimento'; movimento: TipoMovimentoManual; saldo: number }
  | { tipo: 'caixa-dia-anterior'; aviso: AvisoDiaAnterior }
  | { tipo: 'resumo-fechamento'; resumo: ResumoComMovimentos; fechamento: PreparoFechamento }
  | { tipo: 'fechamento'; resumo: PreparoFechamento }
  | { tipo: 'sobre'; estado: EstadoAtualizacao; confirmando: boolean }
  | { tipo: 'documento'; titulo: string; conteudo: string }
  | { tipo: 'precadastro-pesavel'; codigoBalanca: number }
  | { tipo: 'pedir-liberacao'; sugestao: SugestaoLiberacao; pedidoId?: string }
  | { tipo: 'liberar-pin'; pedido: PedidoLiberacao };

export type EstadoOverlay = OverlayAberto | null;
/**
 * Derived from the union, so a new member adds its name here by itself.
 */
export type TipoOverlay = OverlayAberto['tipo'];
/**
 * Picks whole members: for `'pesquisa'` it gives the one with `termo`. A single kind from the
 * shared first member, such as `'ajuda'`, gives `never`, because that member's `tipo` is wider
 * than the name asked for.
 */
export type OverlayDoTipo<T extends TipoOverlay> = Extract<OverlayAberto, { tipo: T }>;
