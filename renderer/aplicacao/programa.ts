import { createContext, useCallback, useContext, useRef, useSyncExternalStore } from 'react';
import type {
  ApiPdv,
  DetalheProduto,
  EntradaPagamento,
  EstadoVenda,
  OpcoesFinalizacao,
  Orcamento,
  PedidoLiberacao,
  Recusa,
  ValorContado,
  Vendedor,
} from '../../compartilhado/api';
import type { AcaoAtalho } from '../../compartilhado/atalhos';
import type { TipoAviso } from '../kit';
import type { EstadoDaTela, Repetir } from './estado';
import type { AvisoDiaAnterior, EstadoOverlay } from './overlays';

/** Null when done, else the text that the asking screen shows. */
export type Resultado = Promise<string | null>;

/** The page's one owner of state, with the operations that screens and keys call. */
export interface Programa {
  pdv: ApiPdv;
  /** Always the current state: an operation that waited reads it again. */
  ler(): EstadoDaTela;
  mudar(parte: Partial<EstadoDaTela>): void;
  assinar(ouvinte: () => void): () => void;

  avisarNaTela(texto: string, tipo?: TipoAviso): void;
  abrirOverlay(overlay: EstadoOverlay): void;
  fecharOverlay(): void;
  /** Runs work whose end nobody checks: what it throws becomes a notice. The answer only tells the end. */
  executar(trabalho: () => Promise<unknown>): Promise<void>;

  /** Shows the sale that an operation answered. */
  receberVenda(venda: EstadoVenda): void;
  recarregarVenda(): Promise<void>;
  recarregarCaixa(): Promise<void>;
  tratarLiberacao(recusa: Recusa, repetir: Repetir): void;
  avisarCaixaDiaAnterior(aviso: AvisoDiaAnterior): void;
  dispensarLiberacaoNaTela(pedidoId: string): Promise<void>;
  abrirPedidoLiberacao(pedido: PedidoLiberacao): void;

  entrarNaSessao(codigo: number, pin: string): Resultado;
  encerrarSessaoNaTela(): Promise<void>;
  destravarTela(pin: string): Resultado;
  abrirCaixaNaTela(fundoCentavos: number, observacao: string): Resultado;
  sincronizarNaTela(): Promise<void>;
  abrirRedeLojaDoLogin(): Promise<void>;
  iniciarFechamento(): Promise<void>;
  fecharCaixaNaTela(contados: ValorContado[], justificativa: string): Resultado;

  adicionarPagamentoNaTela(entrada: EntradaPagamento): Resultado;
  removerPagamentoNaTela(pagamentoId: string): Promise<void>;
  concluirVenda(): Promise<void>;
  finalizarVenda(opcoes?: OpcoesFinalizacao): Promise<void>;
  voltarDaFinalizacao(): Promise<void>;
  puxarPedido(pedidoId: string): Promise<void>;
  aplicarDescontoBalcao(
    desconto: { alvo: 'VENDA' | 'ITEM'; tipo: 'VALOR' | 'PERCENTUAL'; valor: number },
    itemId: string | null,
  ): Promise<void>;

  novoOrcamentoNaTela(): void;
  converterOrcamento(orcamento: Orcamento): Promise<void>;
  pedirCancelamentoOrcamento(orcamento: Orcamento): void;
  editarOrcamentoNaTela(orcamento: Orcamento): Promise<void>;
  visualizarOrcamentoA4(orcamento: Orcamento): Promise<void>;
  abrirNfeReferenciada(orcamento: Orcamento): Promise<void>;
  imprimirOrcamentoNaTela(orcamento: Pick<Orcamento, 'id' | 'numero'>): Promise<void>;
  reimprimirDavNaTela(orcamento: Pick<Orcamento, 'id' | 'numero'>): Promise<void>;
  devolverOrcamentoNaTela(): Promise<void>;
  voltarAosOrcamentos(): Promise<void>;
  descartarEVoltarAosOrcamentos(): Promise<void>;

  /** Text that is still being composed opens no search yet. */
  mudarEntrada(texto: string, incompleto?: boolean): void;
  mudarQuantidade(texto: string): void;
  enviarEntrada(): Promise<void>;
  confirmarEntrada(texto: string): Promise<void>;
  /** For a code scanned beside the entry line: it enters in its turn, as soon as the sale takes products. */
  lancarCodigoLido(codigo: string): Promise<void>;
  /** Resolves when nothing that was confirmed so far is still on its way into the sale. */
  tudoLancado(): Promise<void>;
  lancarEntradaNaTela(texto: string, precoBalcaoId?: string | null): Promise<void>;
  lancarProdutoNaTela(
    produtoId: string,
    quantidadeMilesimos: number,
    precoBalcaoId?: string | null,
  ): Promise<void>;
  escolherProdutoDaLista(produto: Pick<DetalheProduto, 'id' | 'codigo' | 'pesavel' | 'permiteFracao'>): void;
  iniciarDavNaTela(texto: string): Promise<'pesquisa' | 'vendedor' | null>;
  confirmarVendedor(codigo: string): Promise<'pesquisa' | 'lista' | null>;
  escolherVendedorNaTela(vendedor: Vendedor): Promise<boolean>;
  desistirDoVendedor(): Promise<void>;
  recuperarOrcamentoPorNumero(numero: number): Promise<boolean>;

  executarAcao(acao: AcaoAtalho, evento?: KeyboardEvent): Promise<void>;
}

export const ContextoPrograma = createContext<Programa | null>(null);

export function usePrograma(): Programa {
  const programa = useContext(ContextoPrograma);
  if (!programa) throw new Error('Fora do programa');
  return programa;
}

/** Redraws the component only when one of these values changes. */
export function useEstado<C extends keyof EstadoDaTela>(...campos: C[]): Pick<EstadoDaTela, C> {
  return useDerivado(estado => {
    const parte = {} as Pick<EstadoDaTela, C>;
    for (const campo of campos) parte[campo] = estado[campo];
    return parte;
  });
}

/** The same for values computed from the state: a redraw when one member of the answer changed. */
export function useDerivado<T extends object>(calcular: (estado: EstadoDaTela) => T): T {
  const programa = usePrograma();
  const anterior = useRef<T | null>(null);
  const instantaneo = () => {
    const novo = calcular(programa.ler());
    if (!anterior.current || !iguais(anterior.current, novo)) anterior.current = novo;
    return anterior.current;
  };
  return useSyncExternalStore(
    useCallback(ouvinte => programa.assinar(ouvinte), [programa]),
    instantaneo,
  );
}

function iguais<T extends object>(a: T, b: T): boolean {
  return (Object.keys(b) as (keyof T)[]).every(chave => Object.is(a[chave], b[chave]));
}
