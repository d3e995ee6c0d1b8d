import type { AcaoAtalho } from '../../../compartilhado/atalhos';
import { acoesDoBalcao } from '../../balcao/acoes-balcao';
import { acaoDoCaixaBalcao } from '../../orcamentos/acoes-caixa-balcao';
import { acoesDaVenda } from '../../venda/operacoes/acoes-venda';
import type { FilaDeLancamentos } from '../../venda/operacoes/fila-lancamentos';
import { caixaBalcao, listaOrcamentosVisivel, modoBalcao } from '../estado';
import type { Programa } from '../programa';
import { acoesGerais } from './acoes-gerais';

interface Despachante {
  executarAcao(acao: AcaoAtalho, evento?: KeyboardEvent): Promise<void>;
}

declare module '../programa' {
  interface Programa extends Despachante {}
}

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

/** The one way from a key or a clicked button to its effect. */
export function despachante(p: Programa, fila: FilaDeLancamentos): Programa['executarAcao'] {
  const doBalcao = acoesDoBalcao(p);
  const comuns = { ...acoesDaVenda(p, fila), ...acoesGerais(p, fila) };

  return async (acao, evento) => {
    const estado = p.ler();
    const balcao = modoBalcao(estado);
    const campo = evento?.target instanceof HTMLElement ? evento.target.id : null;
    if (balcao && evento?.key === 'Escape' && campo === 'entrada-venda' && estado.entrada !== '') {
      return p.mudarEntrada('');
    }
    if (balcao && evento?.key === 'Escape' && campo === 'vendedor-balcao') return p.desistirDoVendedor();
    if (listaOrcamentosVisivel(estado)) {
      if (ACOES_TELA_ORCAMENTOS.has(acao)) return estado.listaDeOrcamentos?.executar(acao);
    } else if (caixaBalcao(estado) && (await acaoDoCaixaBalcao(p, acao))) {
      return;
    }
    await ((balcao && doBalcao[acao]) || comuns[acao])?.();
  };
}
