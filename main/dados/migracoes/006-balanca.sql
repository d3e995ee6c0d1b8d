CREATE TABLE mascara_balanca (
  id TEXT PRIMARY KEY,
  nome TEXT NOT NULL,
  prefixo TEXT NOT NULL,
  formato TEXT NOT NULL DEFAULT 'PESO',
  digitos_codigo INTEGER NOT NULL DEFAULT 6,
  digitos_valor INTEGER NOT NULL DEFAULT 5,
  casas_decimais INTEGER NOT NULL DEFAULT 3,
  ativa INTEGER NOT NULL DEFAULT 1,
  atualizado_em TEXT NOT NULL
);
CREATE INDEX idx_mascara_ativa ON mascara_balanca (ativa);

ALTER TABLE produto ADD COLUMN codigo_balanca INTEGER;
ALTER TABLE produto ADD COLUMN tara_gramas INTEGER NOT NULL DEFAULT 0;

CREATE INDEX idx_produto_codigo_balanca ON produto (codigo_balanca);
