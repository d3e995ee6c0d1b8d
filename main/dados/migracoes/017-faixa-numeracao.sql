CREATE TABLE faixa_numeracao (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  ambiente TEXT NOT NULL,
  serie INTEGER NOT NULL,
  numero_inicial INTEGER NOT NULL,
  numero_final INTEGER NOT NULL,
  proximo_numero INTEGER NOT NULL,
  recebida_em TEXT NOT NULL,
  UNIQUE (ambiente, serie, numero_inicial)
);
CREATE INDEX idx_faixa_numeracao_uso ON faixa_numeracao (ambiente, serie, numero_inicial);
