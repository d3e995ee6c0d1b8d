import type { ServicoPedidos } from '../servicos/pedidos';
import type { ServicoVenda } from '../servicos/venda';
import { texto } from '../util/leitura';
import type { Tratadores } from './contrato';

export interface ContextoDoBalcao {
  pedidos: ServicoPedidos;
  venda: ServicoVenda;
}

export function tratadoresDoBalcao({ pedidos, venda }: ContextoDoBalcao): Partial<Tratadores<'balcao'>> {
  return {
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
    devolver: () => pedidos.devolverOrcamento(),
    proximoNumeroDav: () => pedidos.proximoNumeroDav(),
    iniciarDav: (_, vendedorId) =>
      pedidos.iniciarDav(typeof vendedorId === 'string' && vendedorId ? vendedorId : null),
    vendedores: () => pedidos.vendedores(),
    descartarEdicao: () => pedidos.descartarEdicao(),
    visualizar: (_, pedidoId) => pedidos.visualizar(pedidoId),
  };
}
