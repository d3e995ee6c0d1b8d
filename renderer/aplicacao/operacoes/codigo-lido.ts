import { numeroDoCodigoDoPedido } from '../../../compartilhado/pedido-codigo';
import { caixaBalcao, type EstadoDaTela, listaOrcamentosVisivel, telaAtual } from '../../programa/estado';
import type { Programa } from '../../programa/programa';
import { codigoDeFora } from '../../venda/operacoes/entrada';

interface OperacoesDoCodigoLido {
  /** A product scanned where none belongs enters the sale in its turn, and the operator reads when. */
  receberCodigoLido(codigo: string, noVendedor?: boolean): void;
}

declare module '../../programa/programa' {
  interface Programa extends OperacoesDoCodigoLido {}
}

/** Panels that hold nothing typed: the next product puts them away. */
const SO_DE_LEITURA = ['ajuda', 'sync', 'pedidos', 'orcamento-a4', 'documento'];
const DO_FECHAMENTO = ['resumo-fechamento', 'fechamento'];

/** The quote of a scanned receipt, on the list that opens its payment or in a payment. */
function orcamentoLido(estado: EstadoDaTela, codigo: string): number | null {
  const noLugar = listaOrcamentosVisivel(estado) || telaAtual(estado) === 'finalizacao';
  return caixaBalcao(estado) && noLugar ? numeroDoCodigoDoPedido(codigo) : null;
}

/** On the list, unless something open there would be lost. */
export function abreOrcamentoLido(estado: EstadoDaTela, codigo: string): boolean {
  const { overlayAberto, atualizacao, entregaAberta, bloqueadoPorInatividade } = estado;
  if (telaAtual(estado) !== 'venda' || orcamentoLido(estado, codigo) === null) return false;
  if (entregaAberta || bloqueadoPorInatividade) return false;
  if (atualizacao?.situacao === 'APLICANDO' || atualizacao?.versaoAnterior) return false;
  return !overlayAberto || SO_DE_LEITURA.includes(overlayAberto.tipo);
}

/** Why a scanned code has no sale that it could wait for. */
function recusaDoCodigo(estado: EstadoDaTela, codigo: string): string | null {
  const { overlayAberto, atualizacao } = estado;
  const tela = telaAtual(estado);
  // What goes on and ends the sale's screen would lose it.
  if (atualizacao?.situacao === 'APLICANDO') {
    return `O PDV está sendo atualizado: o código ${codigo} não entrou.`;
  }
  if (overlayAberto && DO_FECHAMENTO.includes(overlayAberto.tipo)) {
    return `O caixa está sendo fechado: o código ${codigo} não entrou.`;
  }
  const orcamento = orcamentoLido(estado, codigo);
  if (orcamento !== null) {
    return `Orçamento ${orcamento} não abriu: termine ou feche o que está na tela e passe o código de novo.`;
  }
  // Leaving its payment gives a quote back to the list.
  const doOrcamento = caixaBalcao(estado) && estado.estadoDaVenda.origemPedidoId !== null;
  if (tela === 'finalizacao' && doOrcamento && !estado.finalizando) {
    return `O código ${codigo} não entrou: Esc volta à lista, e F7 no orçamento inclui o produto.`;
  }
  const foraDaVenda = listaOrcamentosVisivel(estado) || (tela !== 'venda' && tela !== 'finalizacao');
  return estado.bloqueadoPorInatividade || foraDaVenda ? codigoDeFora(codigo) : null;
}

/** When it enters; empty: at once. */
function vezDoCodigo(estado: EstadoDaTela): string {
  const { overlayAberto } = estado;
  const noPagamento = telaAtual(estado) === 'finalizacao';
  if (noPagamento && caixaBalcao(estado)) return 'Ele entra quando você voltar à venda.';
  if (noPagamento) return 'Ele entra quando você voltar à venda, ou na próxima.';
  if (!overlayAberto || SO_DE_LEITURA.includes(overlayAberto.tipo)) return '';
  return overlayAberto.tipo === 'salvar-pedido'
    ? 'Ele vai no pedido.'
    : 'Ele entra na venda quando esta janela fechar.';
}

export function operacoesDoCodigoLido(p: Programa): OperacoesDoCodigoLido {
  return {
    receberCodigoLido(codigo, noVendedor) {
      const orcamento = orcamentoLido(p.ler(), codigo);
      if (orcamento !== null && abreOrcamentoLido(p.ler(), codigo)) {
        p.fecharOverlay();
        return void p.executar(() => p.converterOrcamentoLido(orcamento));
      }
      // Scanned twice.
      if (orcamento !== null && p.ler().estadoDaVenda.origemPedidoNumero === orcamento) return;
      const recusa = recusaDoCodigo(p.ler(), codigo);
      if (recusa !== null) return p.avisarNaTela(recusa, 'alerta');
      // As at the seller's field: only one product waits for the choice, and the next one is told so now.
      if (p.ler().overlayAberto?.tipo === 'vendedor') {
        return void p.executar(() => p.receberCodigoNoBalcao(codigo, true));
      }
      const vez = vezDoCodigo(p.ler());
      if (vez !== '') p.avisarNaTela(`Código ${codigo} lido. ${vez}`);
      else if (p.ler().overlayAberto) p.fecharOverlay();
      p.executar(() => p.lancarCodigoLido(codigo, noVendedor));
    },
  };
}
