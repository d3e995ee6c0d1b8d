-- The product search stops reading the whole index for each key:
-- texts are found by any stretch of three or more characters, and shorter ones are counted beforehand.
ALTER TABLE produto_busca ADD COLUMN numero INTEGER;
CREATE UNIQUE INDEX idx_produto_busca_numero ON produto_busca (numero);

-- One document for each row of produto_busca, under its numero. Its texts end in two blanks,
-- so that the last characters begin a stretch too.
CREATE VIRTUAL TABLE produto_busca_trecho USING fts5(
  texto, extra, tokenize = 'trigram case_sensitive 1', content = '', contentless_delete = 1
);
CREATE VIRTUAL TABLE produto_busca_vocabulario USING fts5vocab(produto_busca_trecho, row);

-- How many products hold each character and each pair; the row of the empty text counts them all.
CREATE TABLE produto_busca_curto (
  trecho TEXT PRIMARY KEY,
  no_texto INTEGER NOT NULL,
  em_tudo INTEGER NOT NULL
) WITHOUT ROWID;

INSERT INTO produto_busca_pendente (produto_id)
SELECT '*' WHERE NOT EXISTS (SELECT 1 FROM produto_busca_pendente WHERE produto_id = '*');
