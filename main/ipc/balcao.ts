/*
 * Passes the counter's requests on orders, quotes, deliveries and returns to the order service,
 * and the choice of payment to the sale service. Several arguments are checked or converted here,
 * because the declared types do not hold at run time for what the screen sends; others go on as
 * they came, for the service to judge.
 */
import type { ServicoPedidos } from '../servicos/pedidos';
import { ehQuantidade } from '../servicos/pedidos/devolucao/devolvidos';
import type { ServicoSincronizacao } from '../servicos/retaguarda/sincronizacao';
import type { ServicoVenda } from '../servicos/venda';
import { texto } from '../util/leitura';
import type { Tratadores } from './contrato';

/**
 * In characters; a longer reason for a return is cut, not refused.
 */
const MAXIMO_MOTIVO = 300;

export interface ContextoDoBalcao {
  pedidos: ServicoPedidos;
  venda: ServicoVenda;
  sync: Pick<ServicoSincronizacao, 'sincronizarParaLoja'>;
}

export function tratadoresDoBalcao({
  pedidos,
  venda,
  sync,
}: ContextoDoBalcao): Partial<Tratadores<'balcao'>> {
  return {
    // A list stays a list and anything else becomes text, with a missing value as the empty
    // string. An instalment count sent as "3" is not a number and is left out.
    formaPagamento: (_, finalizadora, liberacaoId, parcelas) =>
      venda.escolherFormaOrcamento(
        Array.isArray(finalizadora) ? finalizadora : String(finalizadora ?? ''),
        typeof liberacaoId === 'string' ? liberacaoId : undefined,
        typeof parcelas === 'number' ? parcelas : undefined,
      ),
    gravarDav: (_, apelido, observacao, entrega) =>
      pedidos.gravarDav({
        apelido,
        observacao: typeof observacao === 'string' ? observacao : '',
        entrega: typeof entrega === 'boolean' ? entrega : undefined,
      }),
    // Pending orders go out first, so that the refresh can cover them too. A failed refresh is
    // ignored and leaves the situations as they were, but a failed sending reaches the caller.
    atualizarSituacoes: async () => {
      await pedidos.enviarPendentes();
      await pedidos.atualizarSituacoes().catch(() => {});
    },
    orcamentos: (_, filtro) => pedidos.listarOrcamentos(filtro),
    orcamento: (_, id) => pedidos.detalheOrcamento(id),
    editar: (_, id) => pedidos.editarOrcamento(id),
    recuperarNumero: (_, numero) => pedidos.recuperarPorNumero(numero),
    cancelar: (_, id) => pedidos.cancelarOrcamento(id),
    enviarAoCaixa: (_, id) => pedidos.enviarAoCaixa(id),
    converter: (_, id) => pedidos.converterEmVenda(id),
    entrega: (_, id, entrada) => pedidos.registrarEntrega(id, entrada),
    entregadores: () => pedidos.entregadoresSugeridos(),
    emitirNfe: (_, id) => pedidos.emitirNfe(id),
    dadosNfeReferenciada: (_, id) => pedidos.dadosNfeReferenciada(id),
    emitirNfeReferenciada: (_, id, clienteId) => pedidos.emitirNfeReferenciada(id, texto(clienteId)),
    devolvidos: (_, id) => pedidos.devolvidos(id),
    devolverVenda: (_, orcamentoId, itens, motivo, finalizadoraId, opcoes) => {
      // Anything but a list counts as empty, and entries that ehQuantidade rejects are dropped:
      // two good ones and a malformed one give two. Below, only their two known fields are copied.
      const devolvidos = (Array.isArray(itens) ? itens : []).filter(ehQuantidade);
      return pedidos.devolverVenda(
        {
          orcamentoId,
          itens: devolvidos.map(({ sequencia, quantidadeMilesimos }) => ({ sequencia, quantidadeMilesimos })),
          motivo: texto(motivo).slice(0, MAXIMO_MOTIVO),
          finalizadoraId: texto(finalizadoraId),
          opcoes,
        },
        // The sale itself may still wait for the next cycle.
        () => sync.sincronizarParaLoja(),
      );
    },
    devolver: () => pedidos.devolverOrcamento(),
    proximoNumeroDav: () => pedidos.proximoNumeroDav(),
    davAberto: () => pedidos.davAberto(),
    // An empty text means no seller, the same as a missing one.
    iniciarDav: (_, vendedorId) =>
      pedidos.iniciarDav(typeof vendedorId === 'string' && vendedorId ? vendedorId : null),
    vendedores: () => pedidos.vendedores(),
    descartarEdicao: () => pedidos.descartarEdicao(),
    visualizar: (_, pedidoId) => pedidos.visualizar(pedidoId),
  };
}
