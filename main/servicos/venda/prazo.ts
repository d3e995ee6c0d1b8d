// Instalments and due dates of a payment.

import type {
  EntradaPagamento,
  Finalizadora,
  LinhaFormaOrcamento,
  PagamentoVenda,
  Resposta,
} from '../../../compartilhado/api';
import {
  calcularParcelasPrazoFixo,
  diaLocal,
  INTERVALO_PADRAO_DIAS,
} from '../../../compartilhado/prazo-fixo';
import { lerNumero } from '../../dados/configuracao';
import type { NucleoVenda } from './nucleo';
import { recusar } from './recusas';

export const MAXIMO_PARCELAS = 99;

/** The back office set the term of this form: neither operator nor customer chooses it. */
export function temPrazoFixo<F extends Pick<Finalizadora, 'tipo' | 'prazoDias'>>(
  forma: F,
): forma is F & { prazoDias: number } {
  return forma.tipo === 'PRAZO' && forma.prazoDias !== null;
}

export function combinarPrazo(
  nucleo: NucleoVenda,
  forma: Finalizadora,
  valorCentavos: number,
  entrada: EntradaPagamento,
  condicaoDav?: LinhaFormaOrcamento,
): Resposta<Pick<PagamentoVenda, 'parcelas' | 'primeiroVencimento' | 'intervaloDias'>> {
  const fixo = temPrazoFixo(forma);
  const pedidas = entrada.parcelas ?? (fixo ? forma.parcelas : 1) ?? 1;
  let parcelas = Math.max(1, pedidas);
  if (!Number.isInteger(parcelas) || parcelas > MAXIMO_PARCELAS) {
    return recusar('Digite quantas vezes, de 1 a 99.');
  }
  let intervaloDias = condicaoDav?.intervaloDias ?? null;
  let primeiroVencimento = entrada.primeiroVencimento || null;
  if (fixo) {
    const { formaPagamento } = nucleo.venda;
    const combinado = formaPagamento?.finalizadoraId === forma.id ? formaPagamento.intervaloDias : null;
    // The agreed line counts alone: the quote's own interval belongs to its first line.
    intervaloDias ??= (condicaoDav ? null : combinado) ?? forma.intervaloDias ?? INTERVALO_PADRAO_DIAS;
    primeiroVencimento = calcularParcelasPrazoFixo({
      totalCentavos: valorCentavos,
      dataVenda: diaLocal(nucleo.agora()),
      prazoDias: forma.prazoDias,
      parcelas,
      intervaloDias,
      primeiroVencimento,
    })[0]!.vencimento;
  }
  if (forma.tipo === 'CARTAO_DEBITO') parcelas = 1;
  if (forma.tipo === 'CARTAO_CREDITO' && forma.maximoParcelas && parcelas > forma.maximoParcelas) {
    return recusar(`${forma.nome} aceita no máximo ${forma.maximoParcelas}x`);
  }
  primeiroVencimento ??= vencimentoPadrao(nucleo, forma.tipo);
  return { ok: true, dados: { parcelas, primeiroVencimento, intervaloDias } };
}

/** Counted on the shop's calendar: in the evening the UTC date is already the next one. */
function vencimentoPadrao({ banco, agora }: NucleoVenda, tipo: string): string | null {
  if (tipo !== 'PRAZO') return null;
  const hoje = agora();
  const dias = lerNumero(banco, 'prazoPrimeiroVencimentoDias', 30);
  return diaLocal(new Date(hoje.getFullYear(), hoje.getMonth(), hoje.getDate() + dias));
}
