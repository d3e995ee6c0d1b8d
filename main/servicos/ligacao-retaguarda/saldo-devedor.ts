// What a customer owes is the office's balance and the credit sales that this balance doesn't hold yet. A sale counts
// here until a balance has come that was asked for after the office had it. The balances come with the catalogue, and
// that of one customer with what he still has to pay: whichever was asked for before another was written may be older,
// and is asked for again.

import { type Banco, emTransacao, preparar } from '../../dados/conexao';
import { proximoContador } from '../../dados/configuracao';
import { agoraIso } from '../../util/identificadores';

const CONTADOR = 'saldos_gravados';

/** Read before a balance is asked for. */
export function saldosGravados(banco: Banco): number {
  const linha = preparar<{ valor: number }>(banco, 'SELECT valor FROM contador_local WHERE chave = ?').get(
    CONTADOR,
  );
  return linha?.valor ?? 0;
}

/** In the transaction that writes them. */
export function contarSaldosGravados(banco: Banco): void {
  proximoContador(banco, CONTADOR);
}

/**
 * Read before a balance is asked for, of one customer or of all, and from the database: no restart forgets one. What
 * this terminal sold for another company looks like history, and waits for that one.
 */
export function vendasAPrazoNaRetaguarda(banco: Banco, clienteId: string | null = null): string[] {
  return preparar<{ id: string }>(
    banco,
    `SELECT id FROM venda WHERE sincronizada_em IS NULL AND cliente_id = coalesce(?, cliente_id)
       AND status = 'FINALIZADA' AND historico_restaurado = 0 AND id NOT IN (
         SELECT coalesce(json_extract(payload, '$.id'), '') FROM fila_envio
         WHERE status NOT IN ('ENVIADO', 'QUARENTENA') AND tipo = 'VENDA_FINALIZADA'
       )`,
  )
    .all(clienteId)
    .map(({ id }) => id);
}

/** The balances that hold them are here. */
export function contarNoSaldo(banco: Banco, ids: string[]): void {
  const carimbar = preparar(banco, 'UPDATE venda SET sincronizada_em = ? WHERE id = ?');
  const agora = agoraIso();
  emTransacao(banco, () => {
    for (const id of ids) carimbar.run(agora, id);
  });
}

/** False when it has to be asked for again. */
export function gravarSaldo(
  banco: Banco,
  clienteId: string,
  saldoCentavos: number,
  antes: { gravados: number; vendas: string[] },
): boolean {
  return emTransacao(banco, () => {
    if (saldosGravados(banco) !== antes.gravados) return false;
    preparar(banco, 'UPDATE cliente SET saldo_devedor_centavos = ? WHERE id = ?').run(
      saldoCentavos,
      clienteId,
    );
    contarNoSaldo(banco, antes.vendas);
    contarSaldosGravados(banco);
    return true;
  });
}
