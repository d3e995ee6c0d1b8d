CREATE TABLE fiscal_liberador (
  id TEXT PRIMARY KEY,
  organizacao_id TEXT NOT NULL,
  nome TEXT NOT NULL,
  email TEXT,
  codigo_operador INTEGER,
  pin_hash TEXT,
  alcada_centavos INTEGER,
  ativo INTEGER NOT NULL DEFAULT 1,
  atualizado_em TEXT NOT NULL
);
CREATE INDEX idx_fiscal_ativo ON fiscal_liberador (ativo);

CREATE TABLE liberacao_pedido (
  id TEXT PRIMARY KEY,
  acao TEXT NOT NULL,
  alvo_item_id TEXT,
  venda_local_id TEXT,
  cliente_id TEXT,
  valor_centavos INTEGER NOT NULL DEFAULT 0,
  motivo TEXT NOT NULL,
  contexto_json TEXT NOT NULL DEFAULT '{}',
  status TEXT NOT NULL DEFAULT 'PENDENTE',
  criado_em TEXT NOT NULL,
  expira_em TEXT,
  decidido_em TEXT,
  decidido_por TEXT,
  decidido_por_id TEXT,
  justificativa TEXT,
  canal TEXT,
  consumido_em TEXT,
  enviado INTEGER NOT NULL DEFAULT 0,
  decisao_enviada INTEGER NOT NULL DEFAULT 1
);
CREATE INDEX idx_liberacao_status ON liberacao_pedido (status, criado_em);
CREATE INDEX idx_liberacao_envio ON liberacao_pedido (enviado, decisao_enviada);

CREATE TABLE liberacao_tentativa_pin (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  usuario_informado TEXT NOT NULL,
  ocorrido_em TEXT NOT NULL
);
CREATE INDEX idx_tentativa_pin_data ON liberacao_tentativa_pin (ocorrido_em);

ALTER TABLE usuario_operador ADD COLUMN pode_cancelar_item INTEGER NOT NULL DEFAULT 1;
