// Customer, document on the note and payments of the sale in memory.

import type {
  EntradaPagamento,
  EstadoVenda,
  Finalizadora,
  LinhaFormaOrcamento,
  PagamentoVenda,
  Resposta,
} from '../../../compartilhado/api';
import { ehCartao } from '../../../compartilhado/cartoes';
import { formatarReais } from '../../../compartilhado/dinheiro';
import { clientePorId, finalizadoraPorId } from '../../dados/consultas';
import { documentoValido, formatarDocumento } from '../../util/documento';
import { uuidV7 } from '../../util/identificadores';
import { anotarDebitoConferido, formaExigeCliente, recusaDoDebito } from './credito';
import { comEstado, lerEstado } from './estado';
import type { NucleoVenda } from './nucleo';
import { combinarPrazo } from './prazo';
import { recusar } from './recusas';

/**
 * Links the customer, or unlinks with null or an empty id. An unknown id is refused before
 * anything changes. Payments stay untouched, so a debt accepted for the former customer must be
 * tested again before the sale is finalised.
 */
export function vincularCliente(nucleo: NucleoVenda, clienteId: string | null): Resposta<EstadoVenda> {
  if (clienteId && !clientePorId(nucleo.banco, clienteId)) return recusar('Cliente não encontrado');
  nucleo.venda.clienteId = clienteId || null;
  return comEstado(nucleo);
}

export function definirCpfNaNota(nucleo: NucleoVenda, cpf: string | null): Resposta<EstadoVenda> {
  // Null and blank text both end up falsy here, which skips the validation and clears the field. A
  // refused document leaves the earlier one standing.
  const documento = cpf?.trim();
  if (documento && !documentoValido(documento)) return recusar('CPF ou CNPJ inválido');
  nucleo.venda.cpfNaNota = documento ? formatarDocumento(documento) : null;
  return comEstado(nucleo);
}

/** `condicaoDav` is the agreed line of a counter quote that is being charged. */
export function adicionarPagamento(
  nucleo: NucleoVenda,
  entrada: EntradaPagamento,
  condicaoDav?: LinhaFormaOrcamento,
): Resposta<EstadoVenda> {
  const { venda } = nucleo;
  // Read before the new payment exists, so this is the balance that the payment may cover.
  const { itens, restanteCentavos } = lerEstado(nucleo);
  if (itens.length === 0) return recusar('Nenhum item na venda');
  const forma = finalizadoraPorId(nucleo.banco, entrada.finalizadoraId);
  if (!forma) return recusar('Finalizadora não encontrada');
  if (restanteCentavos <= 0) return recusar('A venda já está totalmente paga');

  // The amount is settled first because the debt check and the instalments need what is really
  // applied to the sale, not what was typed.
  const valores = aplicarValor(forma, entrada, restanteCentavos);
  if (!valores.ok) return valores;
  const { valorCentavos } = valores.dados;
  const debito = formaExigeCliente(forma);
  if (debito) {
    const pagamento = { finalizadoraId: forma.id, finalizadoraNome: forma.nome, valorCentavos };
    // A quote's debt is tested whole at its first line: a release for part of it would be lost at the next.
    const linhas = venda.formaPagamento?.pagamentos ?? [];
    // `indexOf` compares by identity, so the line must be the very object held in
    // `venda.formaPagamento`. With lines A, B and C, charging A adds B and C to the debt tested;
    // charging B adds only C, as A is already among the payments. A copy would give -1 and count
    // every line.
    const seguintes = condicaoDav ? linhas.slice(linhas.indexOf(condicaoDav) + 1) : [];
    const outros = [...venda.pagamentos, ...seguintes];
    const recusa = recusaDoDebito(nucleo, pagamento, outros, entrada.liberacaoId);
    if (recusa) return recusa;
  }
  const cartao = lerCartao(forma, entrada);
  if (!cartao.ok) return cartao;
  const prazo = combinarPrazo(nucleo, forma, valorCentavos, entrada, condicaoDav);
  if (!prazo.ok) return prazo;

  // Built only after every check has passed, so a refusal on the way leaves the list of payments
  // unchanged.
  const pagamento: PagamentoVenda = {
    id: uuidV7(),
    finalizadoraId: forma.id,
    finalizadoraNome: forma.nome,
    tipo: forma.tipo,
    ...valores.dados,
    ...prazo.dados,
    ...cartao.dados,
    cobrancaPixId: entrada.cobrancaPixId || null,
  };
  // Replaces the array instead of pushing, so whoever holds the earlier list doesn't see it
  // change.
  venda.pagamentos = [...venda.pagamentos, pagamento];
  // Needs the id of the payment, so it can't move up to the debt check.
  if (debito) anotarDebitoConferido(nucleo, pagamento.id);
  return comEstado(nucleo);
}

/**
 * Also turns away NaN, fractions of a centavo and numbers too large to be exact.
 */
const positivo = (centavos: number) => Number.isSafeInteger(centavos) && centavos > 0;

/**
 * Splits what was entered into the part that pays the sale and the change. With 3750 owed, 10 000
 * in a form that gives change becomes 3750 paid and 6250 back; in other forms the same amount is
 * refused.
 */
function aplicarValor(
  forma: Finalizadora,
  entrada: EntradaPagamento,
  restanteCentavos: number,
): Resposta<Pick<PagamentoVenda, 'valorCentavos' | 'valorRecebidoCentavos' | 'trocoCentavos'>> {
  if (forma.permiteTroco) {
    // The amount received wins when both are sent; without it, `valorCentavos` is taken as the
    // money handed over.
    const recebido = entrada.valorRecebidoCentavos ?? entrada.valorCentavos;
    if (!positivo(recebido)) return recusar('Informe o valor recebido');
    const valorCentavos = Math.min(recebido, restanteCentavos);
    const trocoCentavos = recebido - valorCentavos;
    return { ok: true, dados: { valorCentavos, valorRecebidoCentavos: recebido, trocoCentavos } };
  }
  const { valorCentavos } = entrada;
  if (!positivo(valorCentavos)) return recusar('Informe um valor maior que zero');
  if (valorCentavos > restanteCentavos) {
    return recusar(`${forma.nome} não aceita valor acima do restante (${formatarReais(restanteCentavos)})`);
  }
  // Null tells a form without change apart from cash that was paid exactly.
  return { ok: true, dados: { valorCentavos, valorRecebidoCentavos: null, trocoCentavos: 0 } };
}

/** What the customer's slip of the card machine says; other forms never carry any of it. */
function lerCartao(
  forma: Finalizadora,
  entrada: EntradaPagamento,
): Resposta<Pick<PagamentoVenda, 'bandeira' | 'nsu' | 'autorizacao'>> {
  // An empty object for other forms turns all three fields into null below, even when the entry
  // carries them.
  const { bandeira, nsu, autorizacao } = ehCartao(forma.tipo) ? entrada : {};
  // Trimming comes before the fallback, so a field of spaces counts as missing and fails the
  // requirements that follow.
  const dados = {
    bandeira: bandeira?.trim().toUpperCase() || null,
    nsu: nsu?.trim() || null,
    autorizacao: autorizacao?.trim() || null,
  };
  if (ehCartao(forma.tipo)) {
    if (forma.exigeNsu && !dados.nsu) return recusar(`${forma.nome} exige o NSU impresso no comprovante`);
    if (forma.exigeAutorizacao && !dados.autorizacao) {
      return recusar(`${forma.nome} exige o código de autorização do comprovante`);
    }
  }
  return { ok: true, dados };
}

/**
 * Takes out one payment by its id. With null nothing is filtered out and nothing is refused, yet
 * the order of origin is still noted.
 */
export function removerPagamento(nucleo: NucleoVenda, pagamentoId: string | null): Resposta<EstadoVenda> {
  const { venda } = nucleo;
  const restantes = venda.pagamentos.filter(pagamento => pagamento.id !== pagamentoId);
  // An unchanged length means that no payment had this id.
  if (pagamentoId !== null && restantes.length === venda.pagamentos.length) {
    return recusar('Pagamento não encontrado');
  }
  venda.pagamentos = restantes;
  nucleo.desfeitoNoPedido = venda.origemPedidoId;
  return comEstado(nucleo);
}
