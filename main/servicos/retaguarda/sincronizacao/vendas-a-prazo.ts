// What a customer owes is the office's balance and the credit sales that this balance doesn't hold yet. A sale counts
// here until a balance has come that was asked for after the office had it.

import { type Banco, emTransacao, preparar } from '../../../dados/conexao';
import { agoraIso } from '../../../util/identificadores';

/**
 * Read before a catalogue is asked for, and from the database: no restart forgets one. What this terminal sold for
 * another company looks like history, and waits for that one.
 */
export function vendasAPrazoNaRetaguarda(banco: Banco): string[] {
  return preparar<{ id: string }>(
    banco,
    `SELECT id FROM venda WHERE sincronizada_em IS NULL AND cliente_id IS NOT NULL AND status = 'FINALIZADA'
       AND historico_restaurado = 0 AND id NOT IN (
         SELECT coalesce(json_extract(payload, '$.id'), '') FROM fila_envio
         WHERE status NOT IN ('ENVIADO', 'QUARENTENA') AND tipo = 'VENDA_FINALIZADA'
       )`,
  )
    .all()
    .map(({ id }) => id);
}

/** Its catalogue is here, with the new balances. */
export function contarNoSaldo(banco: Banco, ids: string[]): void {
  const carimbar = preparar(banco, 'UPDATE venda SET sincronizada_em = ? WHERE id = ?');
  const agora = agoraIso();
  emTransacao(banco, () => {
    for (const id of ids) carimbar.run(agora, id);
  });
}
