// The locks on what a customer will owe: at the register, in a counter quote, and once more at the end.

import type {
  Cliente,
  FormaPagamentoOrcamento,
  PagamentoVenda,
  Recusa,
  Resposta,
} from '../../../compartilhado/api';
import { formatarReais } from '../../../compartilhado/dinheiro';
import { clientePorId, finalizadoraPorId } from '../../dados/consultas';
import { somar } from './modelo';
import type { NucleoVenda } from './nucleo';
import { emReais, recusar, recusarComLiberacao, totalCupom } from './recusas';

export function formaExigeCliente(forma: { tipo: string; exigeCliente: boolean }): boolean {
  return forma.exigeCliente || forma.tipo === 'PRAZO';
}

/** A payment, or the line of a quote that is about to become one. */
type ParteDaVenda = Pick<PagamentoVenda, 'finalizadoraId' | 'tipo' | 'valorCentavos'>;

/** Also tells for a payment whose form has been switched off since. */
function pagamentoExigeCliente({ banco }: NucleoVenda, pagamento: ParteDaVenda): boolean {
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

/** What a quote keeps of a release, so that no supervisor is asked again for the same debt. */
export function limiteLiberado(
  { liberacao }: NucleoVenda,
  cliente: Cliente,
  creditoCentavos: number,
  aprovacaoId: string,
): Partial<FormaPagamentoOrcamento> {
  return {
    limiteLiberadoPor: liberacao?.decididoPor(aprovacaoId) ?? null,
    limiteLiberadoClienteId: cliente.id,
    limiteLiberadoCentavos: creditoCentavos,
  };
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
  outros: ParteDaVenda[],
  liberacaoId?: string | null,
): Recusa | null {
  const achado = clienteComCredito(nucleo, `${debito.finalizadoraNome} exige cliente vinculado (F2)`);
  if (!achado.ok) return achado;
  const cliente = achado.dados;
  const somados = outros.filter(pagamento => pagamentoExigeCliente(nucleo, pagamento));
  const total = debito.valorCentavos + somar(somados.map(pagamento => pagamento.valorCentavos));
  // Only a quote's lines are agreed as one debt; payments entered one by one are tested one by one.
  const { formaPagamento } = nucleo.venda;
  const combinado = formaPagamento?.pagamentos?.length ? formaPagamento : null;
  const credito = combinado ? total : debito.valorCentavos;
  // What was released once for the quote must not serve again for each of its payments.
  const livre =
    credito <= cliente.limiteDisponivelCentavos ||
    liberadoNoOrcamento(nucleo, debito.finalizadoraId, cliente, total);
  if (livre) return null;
  const aprovacaoId = liberarLimite(nucleo, cliente, credito, liberacaoId);
  if (!aprovacaoId) {
    return recusarLimite(nucleo, cliente, credito, {
      titulo: 'Venda a prazo acima do limite',
      comEstouro: true,
      comTotal: true,
    });
  }
  if (combinado) {
    nucleo.venda.formaPagamento = {
      ...combinado,
      ...limiteLiberado(nucleo, cliente, credito, aprovacaoId),
    };
  }
  return null;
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
  for (const pagamento of venda.pagamentos) {
    if (!pagamentoExigeCliente(nucleo, pagamento)) continue;
    if (venda.clienteId && venda.debitosConferidos?.[pagamento.id] === venda.clienteId) continue;
    const outros = venda.pagamentos.filter(outro => outro !== pagamento);
    const recusa = recusaDoDebito(nucleo, pagamento, outros);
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
