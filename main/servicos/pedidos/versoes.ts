// A quote is written by several terminals in turn. Each knows which versions it has put a later one in the place of.

import { createHash } from 'node:crypto';
import { type Banco, preparar } from '../../dados/conexao';

/** The items as somebody wrote or took them, to know them again by. */
export const resumoDosItens = (itensJson: string) => createHash('sha1').update(itensJson).digest('base64');

/** On the transaction that writes the later one. */
export function anotarTrocada(banco: Banco, id: string, itensJson: string): void {
  preparar(
    banco,
    `UPDATE pedido_salvo SET vistos = json_patch(coalesce(vistos, '{}'), json_object(?, 1)) WHERE id = ?`,
  ).run(resumoDosItens(itensJson), id);
}

/** Whoever still has it came back from a copy. */
export function foiTrocadaAqui(banco: Banco, id: string, resumo: string): boolean {
  const linha = preparar<{ itensJson: string; vistos: string }>(
    banco,
    'SELECT itens_json AS itensJson, vistos FROM pedido_salvo WHERE id = ? AND vistos IS NOT NULL',
  ).get(id);
  return (
    linha !== undefined && resumo in JSON.parse(linha.vistos) && resumo !== resumoDosItens(linha.itensJson)
  );
}

/** Another terminal wrote them anew, as the store server says: no copy brought them back. */
export function esquecerTrocadas(banco: Banco, id: string): void {
  preparar(banco, 'UPDATE pedido_salvo SET vistos = NULL WHERE id = ?').run(id);
}
