/*
 * Brings a product's stored composition in line with the list that came with the item. The
 * received list is first boiled down to one clean row per component, then compared as JSON text
 * with what the table holds, and only a difference leads to deleting and inserting everything
 * again. The comparison works because both sides list the same columns in the same order and whole
 * numbers are bound as integers.
 */
import { comoRegistro } from '../../../util/leitura';
import type { ItemRecebido } from './modelo';
import type { Preparados } from './preparados';
import { paraLigar, textoNaoVazio } from './valores';

type Linha = (string | number | null)[];

/**
 * This order is also the order of the values in each `Linha`: the comparison and the insert both
 * rely on it, so a new column goes into both at the same place.
 */
const COLUNAS =
  'componente_id, ordem, descricao, modo, quantidade_decimilesimos, custo_decimilesimos, peso_base_milesimos';

/** Replaces the whole composition of a product when it came with another one. Without a list it stays. */
export function gravarIngredientesDoProduto(
  preparados: Preparados,
  produtoId: string,
  item: ItemRecebido,
): void {
  // An empty list does not stop here: it removes whatever composition is stored.
  if (!Array.isArray(item.ingredientesVenda)) return;
  const novas = [...linhasRecebidas(item.ingredientesVenda).values()];
  const guardadas = preparados
    .obter(`SELECT json_array(${COLUNAS}) AS linha FROM produto_ingrediente WHERE produto_id = ?`)
    .all(produtoId) as { linha: string }[];
  const iguais = new Set(guardadas.map(({ linha }) => linha));
  // The count is needed too: a component that was dropped leaves every new line among the old
  // ones.
  if (novas.length === iguais.size && novas.every(linha => iguais.has(JSON.stringify(linha)))) return;

  preparados.obter('DELETE FROM produto_ingrediente WHERE produto_id = ?').run(produtoId);
  const inserir = preparados.obter(
    `INSERT INTO produto_ingrediente (produto_id, ${COLUNAS}) VALUES (?, ?, ?, ?, ?, ?, ?, ?)`,
  );
  for (const linha of novas) inserir.run(produtoId, ...linha.map(paraLigar));
}

/** By component: of two lines with the same one the later counts, at its own position. */
function linhasRecebidas(ingredientes: unknown[]): Map<string, Linha> {
  const linhas = new Map<string, Linha>();
  // `ordem` is the position in the received list, so skipped lines leave gaps. For components A,
  // B, A the result is B at 1 and A at 2.
  for (const [ordem, recebido] of ingredientes.entries()) {
    const ingrediente = comoRegistro(recebido);
    const componenteId = textoNaoVazio(ingrediente.componenteId);
    if (!componenteId) continue;
    const { descricao, modo, quantidadeDecimilesimos, custoDecimilesimos, pesoBaseMilesimos } = ingrediente;
    linhas.set(componenteId, [
      componenteId,
      ordem,
      typeof descricao === 'string' ? descricao : '',
      modo === 'KG' || modo === 'PERCENTUAL' ? modo : 'UNIDADE',
      arredondado(quantidadeDecimilesimos) ?? 0,
      arredondado(custoDecimilesimos) ?? 0,
      arredondado(pesoBaseMilesimos),
    ]);
  }
  return linhas;
}

/**
 * Null for what is no finite number. Quantity and cost then fall to 0, while the base weight stays
 * unknown.
 */
function arredondado(valor: unknown): number | null {
  return typeof valor === 'number' && Number.isFinite(valor) ? Math.round(valor) : null;
}
