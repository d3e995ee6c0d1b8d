CREATE TABLE devolucao_caixa (
  id TEXT PRIMARY KEY,
  sessao_id TEXT NOT NULL,
  pedido_id TEXT,
  venda_id TEXT,
  numero_devolucao INTEGER,
  valor_centavos INTEGER NOT NULL,
  criado_em TEXT NOT NULL
);
CREATE INDEX idx_devolucao_caixa_sessao ON devolucao_caixa (sessao_id);

CREATE TABLE devolucao_caixa_forma (
  devolucao_id TEXT NOT NULL,
  finalizadora_id TEXT NOT NULL,
  finalizadora_nome TEXT NOT NULL,
  tipo TEXT NOT NULL,
  valor_centavos INTEGER NOT NULL,
  PRIMARY KEY (devolucao_id, finalizadora_id, tipo)
);
