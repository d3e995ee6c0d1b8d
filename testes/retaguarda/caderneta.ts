/*
 * Plays the back office's ledger of customer debts in memory. One route lists the open titles of a
 * customer and the other settles the chosen ones; both go through the same stored list, so a
 * settled title is gone from the next listing. The answer to each settlement is kept under its
 * idempotency key.
 */
import { randomUUID } from 'node:crypto';
import type { Familia, Pedido } from './servidor';

interface Titulo {
  id: string;
  numero: unknown;
  descricao: string;
  vencimento: string;
  saldo: unknown;
  encargos: unknown;
  diasAtraso?: unknown;
}

/** What customers owe. One key settles once, however often it arrives. */
export class Caderneta implements Familia {
  /** By customer; whoever was never put here owes two purchases. */
  readonly titulos = new Map<string, Titulo[]>();
  readonly baixas = new Map<string, { baixaId: string; troco: number }>();

  readonly rotas = {
    'GET /api/pdv/receber': ({ parametros: { clienteId = '' } }: Pedido) => {
      const titulos = this.doCliente(clienteId);
      // With the two default purchases: 50 plus 1 of charges, plus 32.9, makes 83.9.
      const saldoDevedor = titulos.reduce((soma, titulo) => soma + devido(titulo), 0);
      return { cliente: { id: clienteId, nome: 'Cliente da caderneta', saldoDevedor }, titulos };
    },
    'POST /api/pdv/receber': ({ corpo }: Pedido) => {
      const chave = String(corpo.chaveIdempotencia);
      // Has to come before the titles are touched: on a repeat they are already gone, the total
      // would be 0 and all the money would come back as change.
      const feita = this.baixas.get(chave);
      if (feita) return feita;
      const clienteId = String(corpo.clienteId);
      const escolhidos = new Set(corpo.titulosIds as string[]);
      const titulos = this.doCliente(clienteId);
      const total = titulos
        .filter(({ id }) => escolhidos.has(id))
        .reduce((soma, titulo) => soma + devido(titulo), 0);
      this.titulos.set(
        clienteId,
        titulos.filter(({ id }) => !escolhidos.has(id)),
      );
      const baixa = { baixaId: randomUUID(), troco: Math.max(0, Number(corpo.valorRecebido) - total) };
      this.baixas.set(chave, baixa);
      return baixa;
    },
  };

  private doCliente(clienteId: string): Titulo[] {
    // Only a customer without an entry gets the defaults; an empty list, left after settling
    // everything, stays empty.
    const titulos = this.titulos.get(clienteId) ?? [compra(1, 50, 40), compra(2, 32.9, 10)];
    this.titulos.set(clienteId, titulos);
    return titulos;
  }
}

/**
 * The fields may hold anything, and what is no number counts as zero.
 */
const devido = ({ saldo, encargos }: Titulo) => (Number(saldo) || 0) + (Number(encargos) || 0);

function compra(numero: number, saldo: number, diasAtras: number): Titulo {
  // Payment is due 30 days after the purchase: one made 40 days ago is 10 days late and carries
  // charges of 1, one made 10 days ago is due in 20 days.
  const vencimento = new Date(Date.now() - (diasAtras - 30) * 86_400_000).toISOString().slice(0, 10);
  const diasAtraso = Math.max(0, diasAtras - 30);
  return {
    id: `titulo-${numero}`,
    numero,
    descricao: 'Compra no caixa',
    vencimento,
    saldo,
    encargos: diasAtraso / 10,
    diasAtraso,
  };
}
