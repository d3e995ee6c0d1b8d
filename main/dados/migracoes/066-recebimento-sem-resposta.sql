-- Payments of store credit on their way to the back office, until it has settled or refused them.
CREATE TABLE recebimento_enviado (
  chave TEXT PRIMARY KEY,
  organizacao_id TEXT NOT NULL,
  cliente_id TEXT NOT NULL,
  cliente_nome TEXT NOT NULL,
  -- The drawer that holds the money; null when none was open.
  sessao_id TEXT,
  corpo TEXT NOT NULL,
  criado_em TEXT NOT NULL
);
