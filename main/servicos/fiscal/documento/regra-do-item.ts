import type { SnapshotFiscal } from '../../../../compartilhado/fiscal/regra-fiscal';
import { type Banco, preparar } from '../../../dados/conexao';
import { regraFiscalDoProduto } from '../../../dados/consultas';
import { defeitoDaRegra } from './defeito-da-regra';

/** Registration that lacks tax data: the message is for the operator, and trying again alone mends nothing. */
export class ErroFiscalDeCadastro extends Error {
  override name = 'ErroFiscalDeCadastro';
}

export interface ItemComRegra {
  id: string;
  produto_id: string;
  descricao_snapshot: string;
  fiscal_snapshot_json: string | null;
}

/**
 * An item sold with a faulty registration takes the product's rule once that is in order, and keeps it.
 * A valid rule stays: the note follows the day of the sale.
 */
export function comRegraVigente<Item extends ItemComRegra>(
  banco: Banco,
  item: Item,
  codigoRegime: number,
): Item {
  if (regraValida(item.fiscal_snapshot_json, codigoRegime)) return item;
  const regra = regraFiscalDoProduto(banco, item.produto_id);
  if (!regraValida(regra, codigoRegime)) return item;
  guardarRegra(banco, item.id, regra);
  return { ...item, fiscal_snapshot_json: regra };
}

export function guardarRegra(banco: Banco, itemId: string, regra: string | null): void {
  preparar(banco, 'UPDATE venda_item SET fiscal_snapshot_json = ? WHERE id = ?').run(regra, itemId);
}

export function lerRegra(
  { descricao_snapshot, fiscal_snapshot_json }: ItemComRegra,
  codigoRegime: number,
): SnapshotFiscal {
  const snapshot = interpretar(fiscal_snapshot_json);
  if (snapshot?.erro) throw new ErroFiscalDeCadastro(snapshot.erro);
  if (!snapshot?.regra) {
    throw new ErroFiscalDeCadastro(
      `${descricao_snapshot} está sem regra fiscal no caixa. Sincronize o catálogo (Ctrl+F9) e tente de novo.`,
    );
  }
  const defeito = defeitoDaRegra(snapshot, codigoRegime);
  if (defeito) throw new ErroFiscalDeCadastro(`${descricao_snapshot}: ${defeito}`);
  return snapshot;
}

export function regraValida(json: string | null, codigoRegime: number): boolean {
  const snapshot = interpretar(json);
  return Boolean(snapshot?.regra && !snapshot.erro && !defeitoDaRegra(snapshot, codigoRegime));
}

function interpretar(json: string | null): SnapshotFiscal | null {
  try {
    return JSON.parse(json || 'null');
  } catch {
    return null;
  }
}
