// The payment agreed in a counter quote: chosen at the counter, kept in step with the total, charged at
// the cash register.

import type {
  EstadoVenda,
  Finalizadora,
  FormaPagamentoOrcamento,
  Recusa,
  Resposta,
} from '../../../compartilhado/api';
import { ehCartao } from '../../../compartilhado/cartoes';
import {
  calcularParcelasPrazoFixo,
  diaLocal,
  INTERVALO_PADRAO_DIAS,
} from '../../../compartilhado/prazo-fixo';
import { finalizadoraPorId } from '../../dados/consultas';
import {
  clienteComCredito,
  formaExigeCliente,
  liberarLimite,
  limiteLiberado,
  recusarLimite,
} from './credito';
import { comEstado, lerEstado } from './estado';
import { somar } from './modelo';
import type { NucleoVenda } from './nucleo';
import { adicionarPagamento } from './pagamentos';
import { MAXIMO_PARCELAS, temPrazoFixo } from './prazo';
import { recusar } from './recusas';

/** One form that pays the whole quote, whatever its total becomes. */
export function escolherFormaOrcamento(
  nucleo: NucleoVenda,
  finalizadoraId: string,
  liberacaoId?: string | null,
  parcelas?: number,
): Resposta<EstadoVenda> {
  // The form is written at the very end, by trocarFormaOrcamento; a refusal on the way there
  // leaves the earlier agreement as it was.
  const { itens, totalCentavos } = lerEstado(nucleo);
  if (itens.length === 0) return recusar('Nenhum item no orçamento');
  const forma = finalizadoraPorId(nucleo.banco, finalizadoraId);
  if (!forma) return recusar('Forma de pagamento não encontrada. Sincronize e tente de novo.');
  const condicoes = combinarForma(nucleo, forma, totalCentavos, parcelas);
  if (!condicoes.ok) return condicoes;
  let nova = condicoes.dados;

  // A customer is required even when the amount fits the limit; the limit matters only after that.
  if (formaExigeCliente(forma)) {
    const achado = clienteComCredito(
      nucleo,
      `${forma.nome} exige cliente: escolha o cliente (F8) antes de gravar.`,
    );
    if (!achado.ok) return achado;
    const cliente = achado.dados;
    if (totalCentavos > cliente.limiteDisponivelCentavos) {
      const atual = nucleo.venda.formaPagamento;
      // An earlier release holds for the same form, the same customer and a total no higher than
      // the one released. With 120_000 released, going from 3 to 2 instalments passes, while a
      // total of 160_000 asks again.
      const jaLiberada =
        atual?.finalizadoraId === forma.id &&
        atual.limiteLiberadoClienteId === cliente.id &&
        totalCentavos <= (atual.limiteLiberadoCentavos ?? 0);
      if (jaLiberada) {
        // The new terms go last so that they win; the release fields survive because combinarForma
        // does not set them.
        nova = { ...atual, ...nova };
      } else {
        const aprovacao = liberarLimite(nucleo, cliente, totalCentavos, liberacaoId);
        if (!aprovacao) {
          const titulo = 'Orçamento a prazo acima do limite';
          return recusarLimite(nucleo, cliente, totalCentavos, { titulo, comEstouro: true, comTotal: false });
        }
        nova = { ...nova, ...limiteLiberado(nucleo, cliente, totalCentavos, aprovacao) };
      }
    }
  }
  trocarFormaOrcamento(nucleo, nova);
  return comEstado(nucleo);
}

/**
 * Works out the terms without touching the sale, so its caller can still refuse.
 */
function combinarForma(
  { agora }: NucleoVenda,
  forma: Finalizadora,
  totalCentavos: number,
  pedidas: number | undefined,
): Resposta<FormaPagamentoOrcamento> {
  const dados: FormaPagamentoOrcamento = { finalizadoraId: forma.id, nome: forma.nome, tipo: forma.tipo };
  const fixo = temPrazoFixo(forma);
  if (forma.tipo === 'PRAZO' || forma.tipo === 'CARTAO_CREDITO') {
    // The number asked for wins, even over the one a fixed-term form brings: 28 dias gives 3 by
    // default and 2 when 2 is asked for. Other form types get no instalment count.
    const parcelas = pedidas ?? (fixo ? forma.parcelas : 1) ?? 1;
    if (!Number.isInteger(parcelas) || parcelas < 1 || parcelas > MAXIMO_PARCELAS) {
      return recusar('Digite quantas vezes, de 1 a 99.');
    }
    const recusa = acimaDoMaximo(forma, parcelas);
    if (recusa) return recusa;
    dados.parcelas = parcelas;
  }
  if (fixo) {
    dados.intervaloDias = forma.intervaloDias ?? INTERVALO_PADRAO_DIAS;
    // Just the first due date is kept; the interval and the instalment count stored beside it
    // describe the rest.
    dados.primeiroVencimento = calcularParcelasPrazoFixo({
      totalCentavos,
      dataVenda: diaLocal(agora()),
      prazoDias: forma.prazoDias,
      parcelas: dados.parcelas,
      intervaloDias: dados.intervaloDias,
    })[0]!.vencimento;
  }
  return { ok: true, dados };
}

/**
 * Null means that the form sets no maximum. The maximum itself is allowed: with 6, six instalments
 * pass and seven are refused.
 */
export function acimaDoMaximo({ nome, maximoParcelas }: Finalizadora, parcelas: number) {
  return maximoParcelas !== null && parcelas > maximoParcelas
    ? recusar(`${nome} parcela em até ${maximoParcelas} vezes.`)
    : null;
}

/**
 * Replacing the form also takes out payments that came from the old one; payments in unrelated
 * forms stay.
 */
export function trocarFormaOrcamento(nucleo: NucleoVenda, nova: FormaPagamentoOrcamento): void {
  const { venda } = nucleo;
  const atual = venda.formaPagamento;
  // Without a grid the set is empty, and the first condition of the filter removes nothing.
  const previstas = new Set(atual?.pagamentos?.map(linha => linha.finalizadoraId));
  // A missing count equals one instalment, so a form without instalments does not look changed
  // when chosen again.
  const mudou =
    atual !== null &&
    (atual.finalizadoraId !== nova.finalizadoraId || (atual.parcelas ?? 1) !== (nova.parcelas ?? 1));
  venda.pagamentos = venda.pagamentos.filter(
    ({ finalizadoraId, tipo }) =>
      !previstas.has(finalizadoraId) &&
      !(mudou && tipo === 'PRAZO' && finalizadoraId === atual.finalizadoraId),
  );
  venda.formaPagamento = nova;
  nucleo.desfeitoNoPedido = null;
  // The notice spoke of the agreement that has just been replaced.
  venda.avisoFormaPagamento = null;
}

/** At the register: what was agreed becomes payments, except what only the customer's card or phone can confirm. */
export function aplicarPagamentosOrcamento(nucleo: NucleoVenda): Resposta<EstadoVenda> {
  const estado = lerEstado(nucleo);
  const { venda } = nucleo;
  // A form chosen for the whole quote has no lines, so nothing is entered on its behalf here.
  const linhas = venda.formaPagamento?.pagamentos ?? [];
  // Entered again, they would pay for whoever has chosen otherwise.
  if (linhas.length === 0 || estado.combinadoDesfeito) return { ok: true, dados: estado };
  // Checked before the first payment: lines that add up to another total would leave a remainder
  // or an excess.
  if (somar(linhas.map(linha => linha.valorCentavos)) !== estado.totalCentavos) {
    return recusar('O total do DAV mudou. Confira as formas de pagamento no balcão.');
  }
  // This very array goes back on failure, so whatever runs in the loop must replace the list and
  // not change it in place.
  const antes = venda.pagamentos;
  let aplicados = false;
  try {
    for (const linha of linhas) {
      const forma = finalizadoraPorId(nucleo.banco, linha.finalizadoraId);
      // A form that is no longer found is not skipped: it goes on to adicionarPagamento, whose
      // refusal undoes the lines before it.
      if (forma && precisaDoOperador(forma)) continue;
      const { finalizadoraId, valorCentavos, parcelas } = linha;
      // A quote may wait for weeks: nobody's debt begins overdue.
      const venceu = (linha.primeiroVencimento ?? '') < diaLocal(nucleo.agora());
      // ISO dates compare correctly as text. A line without a date compares as empty, counts as
      // past and passes null, as cash does.
      const primeiroVencimento = venceu ? null : linha.primeiroVencimento;
      const entrada = { finalizadoraId, valorCentavos, parcelas, primeiroVencimento };
      const resposta = adicionarPagamento(nucleo, entrada, linha);
      if (!resposta.ok) return comSaida(resposta);
    }
    // Reached only after the last line, so an early return and an exception both find it false and
    // restore the list.
    aplicados = true;
  } finally {
    if (!aplicados) venda.pagamentos = antes;
  }
  return comEstado(nucleo);
}

/** Form or customer have changed since the quote was saved. A supervisor can only release the limit. */
function comSaida(recusa: Recusa): Recusa {
  // Must pass unchanged, since rebuilding the refusal would lose the request that the supervisor
  // answers.
  if (recusa.liberacao) return recusa;
  // Drops the final period because the next line adds one.
  const motivo = recusa.erro.replace(/\.$/, '');
  return recusar(`${motivo}. Altere o orçamento, troque a forma de pagamento e grave de novo.`);
}

/**
 * A card that requires neither NSU nor authorization can become a payment by itself; dynamic PIX
 * always waits.
 */
function precisaDoOperador(forma: Finalizadora): boolean {
  return forma.pixDinamico || (ehCartao(forma.tipo) && (forma.exigeNsu || forma.exigeAutorizacao));
}
