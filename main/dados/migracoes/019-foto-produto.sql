CREATE TABLE foto_cache (
  chave TEXT PRIMARY KEY,
  mime_type TEXT NOT NULL,
  conteudo BLOB NOT NULL,
  tamanho INTEGER NOT NULL,
  baixada_em TEXT NOT NULL
);

ALTER TABLE produto ADD COLUMN foto_chave TEXT;
