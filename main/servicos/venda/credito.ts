// The locks on what a customer will owe: at the register, in a counter quote, and once more at the end.

import type { Cliente, PagamentoVenda, Recusa, Resposta } from '../../../compartilhado/api';
import { formatarReais } from '../../../compartilhado/dinheiro';
import { clientePorId, finalizadoraPorId } from '../../dados/consultas';
import { somar } from './estado';
import { emReais, recusar, recusarComLiberacao, totalCupom } from './liberacoes';
import type { NucleoVenda } from './nucleo';

export function formaExigeCliente(forma: { tipo: string; exigeCliente: boolean }): boolean {
  return forma.exigeCliente || forma.tipo === 'PRAZO';
}

/** Also tells for a payment whose form has been switched off since. */
function pagamentoExigeCliente({ banco }: NucleoVenda, pagamento: PagamentoVenda): boolean {
  const exigeCliente = finalizadoraPorId(banco, pagamento.finalizadoraId)?.exigeCliente ?? false;
  return formaExigeCliente({ tipo: pagamento.tipo, exigeCliente });
}

export function clienteComCredito({ banco, venda }: NucleoVenda, erroSemCliente: string): Resposta<Cliente> {
  if (!venda.clienteId) return recusar(erroSemCliente);
  const cliente = clientePorId(banco, venda.clienteId);
  if (!cliente) return recusar('Cliente não encontrado');
  if (cliente.crediarioBloqueado) return recusar(`${cliente.nome} está bloqueado para crediário`);
  return { ok: true, dados: cliente };
}

/** Uses up the supervisor's approval for this debt and answers its id, or null when there is none. */
export function liberarLimite(
  { liberacao }: NucleoVenda,
  cliente: Cliente,
  creditoCentavos: number,
  liberacaoId: string | null | undefined,
): string | null {
  const operacao = { clienteId: cliente.id, valorCentavos: creditoCentavos };
  return liberacao?.usarAprovacao('LIMITE_CREDITO_EXCEDIDO', null, liberacaoId, operacao) ?? null;
}

export function recusarLimite(
  nucleo: NucleoVenda,
  cliente: Cliente,
  creditoCentavos: number,
  { titulo, comEstouro, comTotal }: { titulo: string; comEstouro: boolean; comTotal: boolean },
): Recusa {
  const disponivel = cliente.limiteDisponivelCentavos;
  const estouro = comEstouro ? ` Estouro de ${formatarReais(creditoCentavos - disponivel)}.` : '';
  return recusarComLiberacao(
    nucleo,
    `Limite disponível de ${formatarReais(disponivel)} insuficiente.${estouro}`,
    {
      acao: 'LIMITE_CREDITO_EXCEDIDO',
      titulo,
      alvoItemId: null,
      valorCentavos: creditoCentavos,
      contexto: {
        cliente: cliente.nome,
        limiteCredito: emReais(cliente.limiteCreditoCentavos),
        saldoDevedor: emReais(cliente.saldoDevedorCentavos),
        valorVenda: emReais(creditoCentavos),
        ...(comTotal && { totalCupom: totalCupom(nucleo) }),
      },
    },
  );
}

interface Debito {
  finalizadoraId: string;
  finalizadoraNome: string;
  valorCentavos: number;
}

/** Null when the linked customer may owe this payment beside the others. */
export function recusaDoDebito(
  nucleo: NucleoVenda,
  debito: Debito,
  outros: PagamentoVenda[],
  liberacaoId?: string | null,
): Recusa | null {
  const achado = clienteComCredito(nucleo, `${debito.finalizadoraNome} exige cliente vinculado (F4)`);
  if (!achado.ok) return achado;
  const cliente = achado.dados;
  const somados = outros.filter(pagamento => pagamentoExigeCliente(nucleo, pagamento));
  const total = debito.valorCentavos + somar(somados.map(pagamento => pagamento.valorCentavos));
  // Only a quote's lines are agreed as one debt; payments entered one by one are tested one by one.
  const credito = nucleo.venda.formaPagamento?.pagamentos?.length ? total : debito.valorCentavos;
  const passa =
    credito <= cliente.limiteDisponivelCentavos ||
    // What was released once for the quote must not serve again for each of its payments.
    liberadoNoOrcamento(nucleo, debito.finalizadoraId, cliente, total) ||
    liberarLimite(nucleo, cliente, credito, liberacaoId) !== null;
  if (passa) return null;
  return recusarLimite(nucleo, cliente, credito, {
    titulo: 'Venda a prazo acima do limite',
    comEstouro: true,
    comTotal: true,
  });
}

function liberadoNoOrcamento(
  { venda: { formaPagamento: forma } }: NucleoVenda,
  finalizadoraId: string,
  cliente: Cliente,
  credito: number,
): boolean {
  if (!forma) return false;
  const nomeada = [forma, ...(forma.pagamentos ?? [])].some(linha => linha.finalizadoraId === finalizadoraId);
  return (
    nomeada && forma.limiteLiberadoClienteId === cliente.id && credito <= (forma.limiteLiberadoCentavos ?? 0)
  );
}

/** A customer unlinked or changed after paying on credit would leave the debt with nobody, or untested. */
export function recusaDosDebitosPendentes(nucleo: NucleoVenda): Recusa | null {
  const { venda } = nucleo;
  for (const [i, pagamento] of venda.pagamentos.entries()) {
    if (!pagamentoExigeCliente(nucleo, pagamento)) continue;
    if (venda.clienteId && venda.debitosConferidos?.[pagamento.id] === venda.clienteId) continue;
    // As when they were entered: counting the later ones too would ask a supervisor twice for one debt.
    const recusa = recusaDoDebito(nucleo, pagamento, venda.pagamentos.slice(0, i));
    if (recusa) return recusa;
    anotarDebitoConferido(nucleo, pagamento.id);
  }
  return null;
}

export function anotarDebitoConferido({ venda }: NucleoVenda, pagamentoId: string): void {
  if (venda.clienteId) {
    venda.debitosConferidos = { ...venda.debitosConferidos, [pagamentoId]: venda.clienteId };
  }
}
