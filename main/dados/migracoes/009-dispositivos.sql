CREATE TABLE dispositivo_local (
  id TEXT PRIMARY KEY,
  tipo TEXT NOT NULL,
  ativo INTEGER NOT NULL DEFAULT 0,
  conexao TEXT NOT NULL DEFAULT 'SIMULADO',
  config_json TEXT NOT NULL DEFAULT '{}',
  atualizado_em TEXT NOT NULL
);

CREATE TABLE evento_hardware (
  id TEXT PRIMARY KEY,
  dispositivo TEXT NOT NULL,
  evento TEXT NOT NULL,
  operador_id TEXT,
  motivo TEXT,
  detalhe TEXT,
  criado_em TEXT NOT NULL
);
CREATE INDEX idx_evento_hardware_data ON evento_hardware (criado_em);
