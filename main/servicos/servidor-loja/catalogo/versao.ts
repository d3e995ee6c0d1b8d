// Tells in one small text whether a counter's copy of the catalogue is current. Triggers move it on, within the
// transaction of whoever writes.

import { type Banco, emTransacao, preparar } from '../../../dados/conexao';
import { CONFIGS_DO_BALCAO, TABELAS_DO_BALCAO } from '../../loja-rede/balcao/catalogo';

const CHAVES = CONFIGS_DO_BALCAO.map(chave => `'${chave}'`).join(', ');

/**
 * Besides the tables that travel, those that other parts of the catalogue are made from. A condition speaks of
 * `LINHA`, the written row: most sales change nothing that a counter sees of its customers.
 */
const VIGIADAS: Record<string, string> = {
  ...Object.fromEntries(TABELAS_DO_BALCAO.map(tabela => [tabela, 'true'])),
  configuracao: `LINHA.chave IN (${CHAVES})`,
  pacote_fiscal: 'true',
  identidade_terminal: 'true',
  venda: 'LINHA.cliente_id IS NOT NULL',
  venda_pagamento: `LINHA.tipo = 'PRAZO'`,
};

const LINHAS = { INSERT: ['NEW'], UPDATE: ['OLD', 'NEW'], DELETE: ['OLD'] };

/** Brings tables and triggers up to date. A register that never serves has none of them, and pays nothing. */
export function prepararVersaoCatalogo(banco: Banco): void {
  emTransacao(banco, () => {
    banco.exec(`
      CREATE TABLE IF NOT EXISTS catalogo_revisao (
        id INTEGER PRIMARY KEY CHECK (id = 1), origem TEXT NOT NULL, revisao INTEGER NOT NULL
      );
      CREATE TABLE IF NOT EXISTS catalogo_revisao_tabela (tabela TEXT PRIMARY KEY, revisao INTEGER NOT NULL);
      INSERT OR IGNORE INTO catalogo_revisao (id, origem, revisao) VALUES (1, lower(hex(randomblob(16))), 0);`);
    for (const [tabela, condicao] of Object.entries(VIGIADAS)) {
      if (!banco.prepare(`SELECT 1 FROM sqlite_master WHERE type = 'table' AND name = ?`).get(tabela))
        continue;
      banco.prepare('INSERT OR IGNORE INTO catalogo_revisao_tabela VALUES (?, 0)').run(tabela);
      for (const [acao, linhas] of Object.entries(LINHAS)) {
        const quando = linhas.map(linha => condicao.replaceAll('LINHA', linha)).join(' OR ');
        const gatilho = `catalogo_revisao_${tabela}_${acao}`;
        // One small write for each row: this runs inside every sale.
        banco.exec(`
          DROP TRIGGER IF EXISTS ${gatilho};
          CREATE TRIGGER ${gatilho} AFTER ${acao} ON ${tabela} WHEN ${quando} BEGIN
            UPDATE catalogo_revisao_tabela SET revisao = revisao + 1 WHERE tabela = '${tabela}';
          END;`);
      }
    }
  });
}

/** The origin keeps a restored database from passing for the one that it was copied from. */
export function lerVersaoCatalogo(banco: Banco): string {
  return preparar<{ versao: string }>(
    banco,
    `SELECT origem || ':' || (revisao + (SELECT coalesce(sum(revisao), 0) FROM catalogo_revisao_tabela)) AS versao
     FROM catalogo_revisao`,
  ).get()!.versao;
}

export function lerRevisoesTabelasCatalogo(banco: Banco): Record<string, number> {
  const linhas = preparar<{ tabela: string; revisao: number }>(
    banco,
    'SELECT tabela, revisao FROM catalogo_revisao_tabela',
  ).all();
  return Object.fromEntries(linhas.map(({ tabela, revisao }) => [tabela, revisao]));
}
