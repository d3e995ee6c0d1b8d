// The way of a quote to the register and back: sent by a counter, turned into a sale, or given back unsold.

import type { EstadoVenda, PagamentoVenda, Resposta } from '../../../../compartilhado/api';
import { acoesDoOrcamento } from '../../../../compartilhado/orcamentos';
import type { ClienteLoja } from '../../loja-rede';
import { reciboConfirmado } from '../../venda/conciliacao-orcamento';
import { enviar, estaNaFila, porNaFila } from '../envio';
import { lojaConfigurada, type NucleoPedidos, recusar } from '../nucleo';
import { recuperarComLoja } from '../recuperacao';
import { naVezDaLoja } from '../reservas';
import { aplicarSituacao } from '../situacao';
import { naoEditandoAqui, orcamentoDescricao, orcamentoParaAcao } from './comum';

/**
 * Reads the quote twice: first to refuse cheaply, then after the exchange with the store, which
 * may have changed its state here. No contact still answers ok with enviado false, because the
 * quote is queued by then.
 */
export async function enviarAoCaixa(
  nucleo: NucleoPedidos,
  id: string,
): Promise<Resposta<{ enviado: boolean; mensagem: string }>> {
  const lido = orcamentoParaAcao(nucleo, id);
  if (!lido.ok) return lido;
  const aberto = naoEditandoAqui(nucleo, id);
  if (aberto) return aberto;
  const { numero, situacao, vencido } = lido.dados;
  if (vencido) return recusar(`DAV ${numero} vencido: o caixa não puxa mais. Monte um novo (F2).`);
  if (!acoesDoOrcamento(lido.dados).enviarAoCaixa) {
    return recusar(`DAV ${numero} está ${orcamentoDescricao(situacao)}.`);
  }
  const loja = lojaConfigurada(nucleo);
  if (!loja) {
    return recusar(
      'Este balcão não tem o caixa servidor configurado. Configure a Rede da loja na tela de entrada.',
    );
  }
  const envio = await naVezDaLoja(nucleo, async () => {
    // What is there already may be newer than this copy: another counter may have changed it.
    if (!estaNaFila(nucleo.banco, id) && (await estaNaLoja(nucleo, loja, id))) return 'ACEITO';
    // Reached when the quote is queued already or the store did not report it. A failed lookup
    // also lands here, so the quote is queued before anything is sent and a lost connection costs
    // nothing.
    porNaFila(nucleo, id);
    return enviar(nucleo, loja, id);
  });
  if (envio === 'SEM_CONTATO') {
    const mensagem = `O caixa servidor não respondeu. O DAV ${numero} segue sozinho quando a rede voltar.`;
    return { ok: true, dados: { enviado: false, mensagem } };
  }
  // ACEITO from the lookup only says that the store knows the quote. If another register has it
  // open, estaNaLoja has just applied that, and this second read refuses instead of announcing it
  // as sent.
  const depois = orcamentoParaAcao(nucleo, id);
  if (depois.ok && depois.dados.situacao !== 'ABERTO') {
    return recusar(`DAV ${numero} está ${orcamentoDescricao(depois.dados.situacao)}.`);
  }
  if (envio !== 'ACEITO') return envio;
  const mensagem = `DAV ${numero} está no caixa. O cliente paga lá e o caixa emite a nota.`;
  return { ok: true, dados: { enviado: true, mensagem } };
}

/**
 * No answer and an unknown id both give false. For a quote that is found, the store's status is
 * applied here first, which the second read in enviarAoCaixa relies on.
 */
async function estaNaLoja(nucleo: NucleoPedidos, loja: ClienteLoja, id: string): Promise<boolean> {
  const [achado] = await loja.situacoes([id]).catch(() => []);
  if (achado) aplicarSituacao(nucleo, id, achado.status, achado.faturadoEm);
  return achado !== undefined;
}

export async function converterEmVenda(nucleo: NucleoPedidos, id: string): Promise<Resposta<EstadoVenda>> {
  const trava = nucleo.travaDiaAnterior();
  if (trava) return trava;
  const lido = orcamentoParaAcao(nucleo, id);
  if (!lido.ok) return lido;
  if (nucleo.venda.estadoInterno().itens.length > 0) {
    return recusar('Finalize, salve ou cancele a venda aberta antes de converter um orçamento.');
  }
  const { numero, situacao, vencido } = lido.dados;
  if (vencido) return recusar(`Orçamento ${numero} vencido: o balcão monta um novo.`);
  // The same permission as for sending: what may go to the register may be turned into a sale on
  // it.
  if (!acoesDoOrcamento(lido.dados).enviarAoCaixa) {
    return recusar(`Orçamento ${numero} está ${orcamentoDescricao(situacao)}.`);
  }
  return recuperarComLoja(nucleo, id);
}

/** Back to the list unsold. Money that changed hands must not vanish with the sale. */
export async function devolverOrcamento({ venda }: NucleoPedidos): Promise<Resposta> {
  if (venda.finalizando) return recusar('A venda está sendo finalizada. Aguarde a conclusão.');
  const { pagamentos, formaPagamento, origemPedidoId } = venda.estado();
  // A copy, since splice below takes lines out and the sale's own agreement must stay whole.
  const previstas = [...(formaPagamento?.pagamentos ?? [])];
  // Agreed are 500 in cash and 500 by card. Two cash payments of 500 fail: the first uses up the
  // cash line, the second finds none. Without payments the test holds, and the quote goes back.
  const soPrevistos = pagamentos.every(pagamento => {
    const lugar = previstas.findIndex(
      ({ finalizadoraId, valorCentavos }) =>
        finalizadoraId === pagamento.finalizadoraId && valorCentavos === pagamento.valorCentavos,
    );
    // Each line answers for one payment only.
    return !recebido(pagamento) && lugar >= 0 && previstas.splice(lugar, 1).length > 0;
  });
  if (!soPrevistos) return recusar('Remova os pagamentos lançados antes de voltar aos orçamentos.');
  // Asked for twice, a new sale may have begun in between. The next customer doesn't wait for the store server.
  if (origemPedidoId) void venda.descartarVenda();
  return { ok: true, dados: null };
}

/**
 * Change above zero means that more than the amount was handed over, so the payment is no longer a
 * mere plan.
 */
const recebido = (pagamento: PagamentoVenda) => reciboConfirmado(pagamento) || pagamento.trocoCentavos > 0;
