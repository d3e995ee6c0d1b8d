import type { AcaoAtalho } from '../../compartilhado/atalhos';
import { modoBalcao } from '../programa/estado';
import type { Programa } from '../programa/programa';

/** What the quotes list does by itself; the others are common to all screens. */
export const ACOES_TELA_ORCAMENTOS: ReadonlySet<AcaoAtalho> = new Set([
  'novo-orcamento',
  'imprimir-orcamento',
  'converter-orcamento',
  'cancelar-orcamento',
  'editar-orcamento',
  'buscar-orcamento',
  'item-anterior',
  'item-proximo',
  'pagina-anterior',
  'pagina-proxima',
]);

/**
 * What leaving a sale or a quote means on the store's counter cash register. True when the action ended
 * here.
 */
export async function acaoDoCaixaBalcao(p: Programa, acao: AcaoAtalho): Promise<boolean> {
  const { entrada, estadoDaVenda } = p.ler();
  if (acao === 'cancelar-venda' || acao === 'cancelar-dav') {
    if (!estadoDaVenda.origemPedidoId) return false;
    await p.devolverOrcamentoNaTela();
    return true;
  }
  if (acao !== 'voltar-orcamentos') return false;
  if (entrada !== '') {
    p.mudarEntrada('');
  } else if (estadoDaVenda.origemPedidoId) {
    await p.devolverOrcamentoNaTela();
  } else if (estadoDaVenda.itens.length > 0) {
    p.avisarNaTela(
      modoBalcao(p.ler())
        ? 'Grave (F2) ou cancele (F4) o orçamento antes de voltar aos orçamentos.'
        : 'Finalize (F5), salve (F9) ou cancele (F4) a venda antes de voltar aos orçamentos.',
      'alerta',
    );
  } else {
    await p.descartarEVoltarAosOrcamentos();
  }
  return true;
}
