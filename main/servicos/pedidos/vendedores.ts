import type { Vendedor } from '../../../compartilhado/api';
import { type Banco, preparar } from '../../dados/conexao';

/** Stores that mark nobody as a salesperson let every operator be one. */
export function vendedores(banco: Banco): Vendedor[] {
  return preparar<Vendedor>(
    banco,
    `SELECT id, codigo_operador AS codigo, nome FROM usuario_operador
     WHERE ativo = 1 AND vendedor = (SELECT max(vendedor) FROM usuario_operador WHERE ativo = 1)
     ORDER BY codigo_operador`,
  ).all();
}
