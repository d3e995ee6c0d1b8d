// From the sale in memory to the fact: one transaction, then drawer, emission and printing.

import type {
  OpcoesFinalizacao,
  PagamentoVenda,
  Resposta,
  ResultadoEmissao,
  ResultadoFinalizacao,
} from '../../../compartilhado/api';
import { formatarReais } from '../../../compartilhado/dinheiro';
import { LARGAR_O_PAGAMENTO } from '../../../compartilhado/orcamentos';
import { emTransacao, esperarAVez } from '../../dados/conexao';
import { proximoContador } from '../../dados/configuracao';
import { uuidV7 } from '../../util/identificadores';
import { esperarComTeto } from '../../util/tempo-limite';
import { nomeLivreDoPedido } from './comprovantes';
import { recusaDosDebitosPendentes } from './credito';
import { montarCupom } from './cupom-tela';
import type { DadosEmissao } from './emissor';
import { lerEstado } from './estado';
import { gravarVenda, type VendaFinalizada } from './gravacao';
import { guardarCupom, imprimirVenda, type VendaAImprimir } from './impressao';
import { pagaNoBanco, somar, vendaVazia } from './modelo';
import type { NucleoVenda } from './nucleo';
import { lerPedidoDeOrigem, recusaDePedidoPerdido } from './pedido-de-origem';
import { recusar } from './recusas';

/** What is left of the printing after this goes on behind the answer: the next customer is waiting. */
const ESPERA_PELO_PAPEL_MS = 500;

interface VendaGravada extends VendaAImprimir {
  id: string;
  /** Null when the operator chose to sell without a note. */
  emissao: DadosEmissao | null;
  notaNaFila: boolean;
}

/** One at a time: whoever asks again gets the answer of the one that runs. */
export async function finalizar(
  nucleo: NucleoVenda,
  opcoes: OpcoesFinalizacao,
): Promise<Resposta<ResultadoFinalizacao>> {
  if (nucleo.finalizacaoEmCurso) return nucleo.finalizacaoEmCurso;
  const gravada = fecharVenda(nucleo, opcoes.emitirFiscal !== false);
  if (!gravada.ok) return gravada;
  const { venda } = nucleo;
  nucleo.finalizacaoEmCurso = acompanhar(nucleo, concluir(nucleo, gravada.dados)).finally(() => {
    nucleo.finalizacaoEmCurso = null;
    if (nucleo.venda === venda) nucleo.venda = vendaVazia();
  });
  return nucleo.finalizacaoEmCurso;
}

/** The program must not end under it. */
function acompanhar<T>({ emConclusao }: NucleoVenda, trabalho: Promise<T>): Promise<T> {
  emConclusao.add(trabalho);
  const terminou = () => emConclusao.delete(trabalho);
  trabalho.then(terminou, terminou);
  return trabalho;
}

/** Every check and the transaction in one turn of the event loop: nothing can change in between. */
function fecharVenda(nucleo: NucleoVenda, comNota: boolean): Resposta<VendaGravada> {
  const { caixa, venda, terminalId, terminalNome } = nucleo;
  if (nucleo.modoBalcao()) {
    return recusar('Balcão não recebe pagamento: grave o DAV e o cliente paga no caixa');
  }
  const sessao = caixa.sessaoAberta();
  if (!sessao) return recusar('Nenhum caixa aberto neste terminal');
  // Money that the bank has goes nowhere else: past midnight such a sale can be neither set aside nor charged again.
  const trava = pagaNoBanco(venda) ? null : caixa.travaDiaAnterior();
  if (trava) return trava;
  const operador = nucleo.sessao.atual()?.operador;
  if (!operador) return recusar('Nenhum operador autenticado');
  const perdido = recusaDePedidoPerdido(nucleo);
  if (perdido) return recusar(`${perdido.erro} ${LARGAR_O_PAGAMENTO}`);
  const estado = lerEstado(nucleo);
  const { itens, pagamentos, restanteCentavos, totalCentavos, trocoCentavos } = estado;
  if (itens.length === 0) return recusar('Nenhum item na venda');
  if (restanteCentavos > 0) return recusar(`Falta receber ${formatarReais(restanteCentavos)}`);
  if (somar(pagamentos.map(valorEntregue)) - trocoCentavos !== totalCentavos) {
    return recusar('Divergência entre pagamentos e total da venda. Refaça o pagamento.');
  }
  const debito = recusaDosDebitosPendentes(nucleo);
  if (debito) return debito;

  const id = uuidV7();
  const criadaEm = nucleo.agora().toISOString();
  const { clienteId, cpfNaNota, origemPedidoId } = venda;
  const pedido = lerPedidoDeOrigem(nucleo);
  const clienteNome = estado.clienteNome || nomeLivreDoPedido(nucleo, origemPedidoId);
  const emissao: DadosEmissao | null = comNota
    ? {
        vendaId: id,
        totalCentavos,
        operadorId: operador.id,
        itens: itens.map(({ descricao, quantidadeMilesimos, precoUnitarioCentavos }) => ({
          descricao,
          quantidadeMilesimos,
          precoUnitarioCentavos,
        })),
        cpfNaNota,
      }
    : null;
  const numeroLocal = proximoNumero(nucleo);
  const finalizada: VendaFinalizada = {
    id,
    numeroLocal,
    sessaoId: sessao.id,
    terminalId,
    operadorId: operador.id,
    // Who saved an order at a register is no salesperson.
    vendedorId: pedido?.origem === 'BALCAO' ? pedido.operadorId : null,
    numeroDav: pedido?.numero ?? null,
    clienteId,
    cpfNaNota,
    subtotalCentavos: estado.subtotalCentavos,
    descontoTotalCentavos: estado.descontoTotalCentavos,
    totalCentavos,
    trocoCentavos,
    criadaEm,
    itens,
    pagamentos,
  };
  const impressa = {
    numeroLocal,
    criadaEm,
    itens,
    pagamentos,
    resumo: { ...estado, clienteNome },
    operador: operador.nome,
    terminal: terminalNome,
  };
  const papeis = emTransacao(nucleo.banco, () => {
    const notaNaFila = gravarVenda(nucleo, finalizada, venda, emissao);
    return { notaNaFila, cupomGuardado: !notaNaFila && guardarCupom(nucleo, impressa) };
  });
  return { ok: true, dados: { ...impressa, ...papeis, id, emissao } };
}

const valorEntregue = (pagamento: PagamentoVenda) =>
  pagamento.valorRecebidoCentavos ?? pagamento.valorCentavos;

/**
 * Taken for good, even by a sale that then fails to be written. It needs no flush of its own: the log is
 * written in order, so that no sale can reach the disk without the number before it.
 */
function proximoNumero({ banco }: NucleoVenda): number {
  esperarAVez(banco);
  const antes = banco.pragma('synchronous', { simple: true });
  banco.pragma('synchronous = NORMAL');
  try {
    return proximoContador(banco, 'numero_venda');
  } finally {
    banco.pragma(`synchronous = ${antes}`);
  }
}

/** The sale is a fact by now: whatever fails here costs its own part of the answer, never the answer. */
async function concluir(nucleo: NucleoVenda, venda: VendaGravada): Promise<Resposta<ResultadoFinalizacao>> {
  // Before anything that takes time, and awaited by nobody.
  void nucleo.caixa.abrirGaveta(
    'venda',
    venda.pagamentos.map(({ finalizadoraId }) => finalizadoraId),
  );
  const fiscal = await emitir(nucleo, venda.emissao);
  const temNota = venda.notaNaFila && fiscal.emitido;
  let impressao = '';
  try {
    impressao = montarCupom(nucleo, venda, temNota);
  } catch (erro) {
    console.error(`A venda ${venda.numeroLocal} ficou sem a cópia na tela:`, erro);
  }
  const papel = acompanhar(nucleo, imprimirVenda(nucleo, venda, temNota));
  await esperarComTeto(papel, ESPERA_PELO_PAPEL_MS);
  const { id: vendaId, numeroLocal, resumo } = venda;
  const { totalCentavos, trocoCentavos } = resumo;
  return { ok: true, dados: { vendaId, numeroLocal, totalCentavos, trocoCentavos, fiscal, impressao } };
}

async function emitir(
  { emissorFiscal }: NucleoVenda,
  emissao: DadosEmissao | null,
): Promise<ResultadoEmissao> {
  const semNota = (motivo: string) => ({ emitido: false, motivo, serie: null, numero: null });
  if (!emissao) return semNota('Venda sem cupom fiscal, como escolhido ao faturar.');
  try {
    return await emissorFiscal.emitir(emissao);
  } catch (erro) {
    console.error('O emissor falhou:', erro);
    return semNota('A nota não saiu agora. A venda foi gravada.');
  }
}
