import { preparar } from '../../../dados/conexao';
import { centavos, comoRegistro, texto } from '../../../util/leitura';
import { temRetaguarda } from '../../ligacao-retaguarda/acesso';
import { pedirRetaguarda } from '../../ligacao-retaguarda/transporte';
import type { NucleoPedidos } from '../nucleo';
import { resolverFormaDaDevolucao } from './formas';
import { marcarDevolucao, registrarDevolucaoNoCaixa, sessaoCaixaAberta } from './registro';

const TEMPO_LIMITE_DEVOLUCOES_TURNO_MS = 5_000;
const SEGUE = 'O resumo segue com o que já está neste caixa.';

/**
 * Brings the returns that the back office made on this shift's money, so that the count of the drawer includes
 * them. It never fails: without an answer the cash work goes on with what is here.
 */
export async function trazerDevolucoesDoTurno(nucleo: NucleoPedidos): Promise<void> {
  const sessao = sessaoCaixaAberta(nucleo);
  if (!sessao) return;
  for (const devolucao of await buscarDevolucoesDoTurno(nucleo, sessao.aberto_em)) {
    try {
      gravarDevolucaoVindaDoTurno(nucleo, devolucao, sessao.id);
    } catch (erro) {
      const detalhe = (erro as Error).message || 'falha ao gravar';
      console.warn(`Uma devolução do turno não entrou no caixa (${detalhe}). As outras seguem.`);
    }
  }
}

async function buscarDevolucoesDoTurno({ retaguarda }: NucleoPedidos, desde: string): Promise<unknown[]> {
  try {
    if (!temRetaguarda(retaguarda)) return [];
    const { ok, status, dados } = await pedirRetaguarda({
      urlBase: retaguarda.urlRetaguarda(),
      token: retaguarda.token(),
      rota: '/api/pdv/pedidos/situacao',
      corpo: { acao: 'devolucoesDoTurno', desde },
      tempoLimiteMs: TEMPO_LIMITE_DEVOLUCOES_TURNO_MS,
    });
    const { devolucoes } = comoRegistro(dados);
    if (ok && Array.isArray(devolucoes)) return devolucoes;
    const motivo = ok ? 'não devolveu a lista' : `respondeu ${status}`;
    console.warn(`Devoluções do turno: a retaguarda ${motivo}. ${SEGUE}`);
  } catch (erro) {
    const detalhe = (erro as Error).message || 'falha ao consultar';
    console.warn(`Devoluções do turno não vieram da retaguarda (${detalhe}). ${SEGUE}`);
  }
  return [];
}

function gravarDevolucaoVindaDoTurno(nucleo: NucleoPedidos, devolucao: unknown, sessaoId: string): void {
  const { banco } = nucleo;
  const { numero, total, criadoEm, ...campos } = comoRegistro(devolucao);
  if (!Number.isInteger(numero)) return;
  const pedidoId = texto(campos.pedidoId);
  if (pedidoId && typeof total === 'boolean') marcarDevolucao(banco, pedidoId, total);
  // Another store, or an office set up anew, counts from one again: of earlier sessions only the same order's
  // return is the same. It comes again where this clock is behind the office's.
  const conhecida = preparar(
    banco,
    `SELECT 1 FROM devolucao_caixa WHERE numero_devolucao = ? AND (sessao_id = ? OR pedido_id = nullif(?, ''))`,
  ).get(numero, sessaoId, pedidoId);
  if (conhecida) return;

  const valor = centavos(campos.valor);
  if (valor <= 0) return;
  const abatido = Math.min(Math.max(0, centavos(campos.valorAbatido)), valor);
  const forma = resolverFormaDaDevolucao(banco, pedidoId, '');
  if (!forma.ok) {
    console.warn(`Devolução ${numero} da retaguarda não entrou no caixa: ${forma.erro}`);
    return;
  }
  const registro = { numero, valor: valor / 100, abatido: abatido / 100, devolver: (valor - abatido) / 100 };
  const em = typeof criadoEm === 'string' && !Number.isNaN(Date.parse(criadoEm)) ? criadoEm : undefined;
  // The office owes this money already: an event of the drawer would count it twice.
  registrarDevolucaoNoCaixa(nucleo, pedidoId, registro, forma.dados, em, false);
}
