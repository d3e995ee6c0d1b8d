import type { Banco } from '../../dados/conexao';
import { paraLigar } from './catalogo/valores';

/** A row as it travels, by column name. */
export type Registro = Record<string, unknown>;

type Tabela =
  | 'venda'
  | 'venda_item'
  | 'venda_pagamento'
  | 'nota_fiscal_consumidor'
  | 'evento_nfce'
  | 'sessao_caixa'
  | 'movimento_caixa'
  | 'conferencia_caixa'
  | 'conferencia_item';

/** Inserts rows that keep the form of the tables. Only this database's own column names ever become SQL. */
export class RegistrosRestaurados {
  private readonly tabelas = new Map<Tabela, ReturnType<typeof this.abrirTabela>>();

  constructor(private readonly banco: Banco) {}

  /** Answers false for a row that is here already, which stays as it is. */
  inserir(tabela: Tabela, registro: Registro): boolean {
    if (!registro.id) throw new Error('Registro histórico sem identificador.');
    let aberta = this.tabelas.get(tabela);
    if (!aberta) {
      aberta = this.abrirTabela(tabela);
      this.tabelas.set(tabela, aberta);
    }
    if (aberta.existe.get(registro.id)) return false;
    const colunas = aberta.colunas.filter(coluna => Object.hasOwn(registro, coluna));
    const forma = colunas.join();
    const inserir =
      aberta.insercoes.get(forma) ??
      this.banco.prepare(`INSERT INTO ${tabela} (${forma}) VALUES (${colunas.map(() => '?')})`);
    aberta.insercoes.set(forma, inserir);
    inserir.run(...colunas.map(coluna => paraLigar(registro[coluna])));
    return true;
  }

  private abrirTabela(tabela: Tabela) {
    return {
      colunas: this.banco.prepare('SELECT name FROM pragma_table_info(?)').pluck().all(tabela) as string[],
      existe: this.banco.prepare(`SELECT 1 FROM ${tabela} WHERE id = ?`),
      insercoes: new Map<string, ReturnType<Banco['prepare']>>(),
    };
  }
}
