/*
 * Reads customers by id, by numbered page or by search, and works out the credit each one has
 * left. The three queries extend one shared SELECT, whose debt is the stored balance plus the
 * PRAZO payments of finished sales that have no sync time, and every row passes through the same
 * mapper. The list and the search keep to active customers, while the lookup by id also answers
 * inactive ones.
 */
import type { Cliente, PaginaClientes } from '../../../compartilhado/api';
import { semAcento } from '../../../compartilhado/texto';
import { type Banco, preparar } from '../conexao';
import { paginaDaLista } from './paginacao';

type LinhaCliente = Omit<Cliente, 'crediarioBloqueado' | 'limiteDisponivelCentavos'> & { bloqueado: number };

/** Credit sales that the back office does not know yet count here, or the limit could be passed. */
const SELECIONAR_CLIENTE = `
  SELECT c.id, c.codigo, c.nome, c.apelido, c.cpf_cnpj AS cpfCnpj, c.endereco_texto AS enderecoTexto,
    c.limite_credito_centavos AS limiteCreditoCentavos, c.crediario_bloqueado AS bloqueado,
    c.saldo_devedor_centavos + (
      SELECT coalesce(sum(g.valor_centavos), 0) FROM venda v JOIN venda_pagamento g ON g.venda_id = v.id
      WHERE v.cliente_id = c.id AND v.status = 'FINALIZADA' AND v.sincronizada_em IS NULL AND g.tipo = 'PRAZO'
    ) AS saldoDevedorCentavos
  FROM cliente c`;

export function clientePorId(banco: Banco, id: string): Cliente | null {
  const linha = preparar<LinhaCliente>(banco, `${SELECIONAR_CLIENTE} WHERE c.id = ?`).get(id);
  return linha ? montarCliente(linha) : null;
}

export function listarClientes(banco: Banco, pagina: number, tamanho: number): PaginaClientes {
  const { inicio, limite } = paginaDaLista(pagina, tamanho);
  // The id breaks ties between equal names; without it a customer could appear on two pages or on
  // none.
  const linhas = preparar<LinhaCliente>(
    banco,
    `${SELECIONAR_CLIENTE} WHERE c.ativo = 1 ORDER BY c.nome COLLATE NOCASE, c.id LIMIT ? OFFSET ?`,
  ).all(limite, inicio);
  const { total } = preparar<{ total: number }>(
    banco,
    'SELECT count(*) AS total FROM cliente WHERE ativo = 1',
  ).get()!;
  return { clientes: linhas.map(montarCliente), total };
}

/** With "%" the term is a pattern as typed ("A%" begins with A); without it, the text may be anywhere. */
export function buscarClientes(banco: Banco, termo: string, limite = 30): Cliente[] {
  const texto = termo.trim();
  const curinga = texto.includes('%');
  // A lone "%" would match everybody, so it finds nothing, and neither does a single letter such
  // as "a"; "A%" goes through.
  if (curinga ? texto.replaceAll('%', '').trim() === '' : texto.length < 2) return [];
  const padrao = curinga ? texto : `%${texto}%`;
  // Only the name is compared without accents. The code must match whole: "50" does not find
  // customer 501.
  return preparar<LinhaCliente>(
    banco,
    `${SELECIONAR_CLIENTE} WHERE c.ativo = 1
       AND (sem_acento(c.nome) LIKE ? OR c.cpf_cnpj LIKE ? OR cast(c.codigo AS text) = ?)
     ORDER BY c.nome LIMIT ?`,
  )
    .all(semAcento(padrao), padrao, texto, limite)
    .map(montarCliente);
}

/**
 * The difference is not clamped, so it turns negative once the debt passes the limit.
 */
function montarCliente({ bloqueado, ...cliente }: LinhaCliente): Cliente {
  return {
    ...cliente,
    crediarioBloqueado: bloqueado === 1,
    limiteDisponivelCentavos: cliente.limiteCreditoCentavos - cliente.saldoDevedorCentavos,
  };
}
