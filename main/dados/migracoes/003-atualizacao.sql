CREATE TABLE log_atualizacao (
  id TEXT PRIMARY KEY,
  versao_instalada TEXT NOT NULL,
  versao_encontrada TEXT,
  resultado TEXT NOT NULL,
  detalhe TEXT,
  registrado_em TEXT NOT NULL
);
CREATE INDEX idx_log_atualizacao_data ON log_atualizacao (registrado_em DESC);
