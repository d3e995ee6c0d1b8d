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
const SO_DE_LEITURA = ['ajuda', 'sync', 'pedidos'];
const DO_FECHAMENTO = ['resumo-fechamento', 'fechamento'];

/** When a scanned code enters; null when there is no sale that it could go to. */
function vezDoCodigo(estado: EstadoDaTela): string | null {
  const { overlayAberto, finalizando } = estado;
  const tela = telaAtual(estado);
  if (estado.bloqueadoPorInatividade || listaOrcamentosVisivel(estado)) return null;
  if (tela === 'finalizacao' && caixaBalcao(estado)) return 'Ele entra quando você voltar à venda.';
  if (finalizando) return 'Ele entra na próxima venda.';
  if (tela === 'finalizacao') return 'Ele entra quando você voltar à venda, ou na próxima.';
  if (tela !== 'venda') return null;
  if (!overlayAberto || SO_DE_LEITURA.includes(overlayAberto.tipo)) return '';
  return overlayAberto.tipo === 'salvar-pedido'
    ? 'Ele vai no pedido.'
    : 'Ele entra na venda quando esta janela fechar.';
}

/** What goes on and ends the sale's screen: a product that waited for it would be lost. */
function oQueTermina({ overlayAberto, atualizacao }: EstadoDaTela): string | null {
  if (atualizacao?.situacao === 'APLICANDO') return 'O PDV está sendo atualizado';
  return overlayAberto && DO_FECHAMENTO.includes(overlayAberto.tipo) ? 'O caixa está sendo fechado' : null;
}

export function operacoesDoCodigoLido(p: Programa): OperacoesDoCodigoLido {
  return {
    receberCodigoLido(codigo, noVendedor) {
      const estado = p.ler();
      const { overlayAberto } = estado;
      const fim = oQueTermina(estado);
      const vez = fim ? null : vezDoCodigo(estado);
      if (vez === null) {
        p.avisarNaTela(fim ? `${fim}: o código ${codigo} não entrou.` : codigoDeFora(codigo), 'alerta');
        return;
      }
      if (vez !== '') p.avisarNaTela(`Código ${codigo} lido. ${vez}`);
      else if (overlayAberto) p.fecharOverlay();
      p.executar(() => p.lancarCodigoLido(codigo, noVendedor));
    },
  };
}
