// The store's catalogue as it travels from the store server to its counters.

/** In the order in which a counter writes them. */
export const TABELAS_DO_BALCAO = [
  'grupo_produto',
  'unidade_medida',
  'produto',
  'produto_ingrediente',
  'codigo_barras_produto',
  'cliente',
  'usuario_operador',
  'perfil_permissao',
  'fiscal_liberador',
  'mascara_balanca',
  'finalizadora',
] as const;
export type TabelaDoBalcao = (typeof TABELAS_DO_BALCAO)[number];

export const CONFIGS_DO_BALCAO = [
  'davValidadeDias',
  'toleranciaEtiquetaMil',
  'corRetaguarda',
  'lojaDoDav',
  'bloqueioInatividadeMinutos',
];

/** The one hash of a table whose rows have no key of their own. */
export const CHAVE_HASH_TABELA = '*';

export type LinhaDoCatalogo = Record<string, unknown>;

interface CatalogoComum {
  versao: string;
  organizacaoId: string;
  terminalServidorId: string;
  servidor: string;
  config: Record<string, string>;
}

export interface CatalogoDaLoja extends CatalogoComum {
  tabelas: Partial<Record<TabelaDoBalcao, LinhaDoCatalogo[]>>;
}

/** For each table, the hash of every row by its id. */
export type HashesDoCatalogo = Partial<Record<TabelaDoBalcao, Record<string, string>>>;

export type MudancaDaTabela =
  { completa: LinhaDoCatalogo[] } | { alteradas: LinhaDoCatalogo[]; removidas: string[] };

export interface DeltaDaLoja extends CatalogoComum {
  hashes: HashesDoCatalogo;
  /** Only the tables that changed. */
  tabelas: Partial<Record<TabelaDoBalcao, MudancaDaTabela>>;
}
