import type { ItemRecebido, ValorSql } from './modelo';

const MARCAS_REMOCAO = ['removido', 'excluido', 'apagado', 'deletado', 'tombstone'];
const MARCAS_REMOCAO_DATA = ['removidoEm', 'excluidoEm', 'apagadoEm', 'deletadoEm'];

/** Undefined leaves the column as it is. */
export function paraValorSql(valor: unknown): ValorSql | undefined {
  if (valor === null || typeof valor === 'string') return valor;
  if (typeof valor === 'boolean') return valor ? 1 : 0;
  if (typeof valor === 'number') return Number.isFinite(valor) ? valor : undefined;
  return typeof valor === 'object' ? JSON.stringify(valor) : undefined;
}

/** The driver passes every number on as a real one, which a text column would keep as "7.0". */
export function paraLigar<Valor>(valor: Valor): Valor | bigint {
  return typeof valor === 'number' && Number.isSafeInteger(valor) ? BigInt(valor) : valor;
}

/** Back offices of several ages say in several ways that an item is gone. */
export function marcadoComoRemovido(item: ItemRecebido): boolean {
  return (
    MARCAS_REMOCAO.some(marca => [true, 1, 'true'].includes(item[marca] as never)) ||
    MARCAS_REMOCAO_DATA.some(marca => textoNaoVazio(item[marca]) !== null)
  );
}

/** Trimmed, or null when there is nothing that could name something. */
export function textoNaoVazio(valor: unknown): string | null {
  return (typeof valor === 'string' && valor.trim()) || null;
}
