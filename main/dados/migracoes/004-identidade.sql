CREATE TABLE identidade_terminal (
  id INTEGER PRIMARY KEY CHECK (id = 1),
  terminal_id TEXT NOT NULL,
  numero_caixa INTEGER NOT NULL,
  nome_terminal TEXT NOT NULL,
  serie_nfce INTEGER NOT NULL DEFAULT 1,
  loja_id TEXT,
  nome_loja TEXT,
  organizacao_id TEXT NOT NULL,
  nome_organizacao TEXT,
  dispositivo_id TEXT NOT NULL,
  token TEXT NOT NULL,
  url_retaguarda TEXT NOT NULL,
  origem TEXT NOT NULL DEFAULT 'PAREAMENTO',
  pareado_em TEXT NOT NULL,
  revogado_em TEXT,
  ultima_conferencia_em TEXT
);
