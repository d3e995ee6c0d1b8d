CREATE TABLE dav_envio_pendente (
  pedido_id TEXT PRIMARY KEY,
  criado_em TEXT NOT NULL,
  tentativas INTEGER NOT NULL DEFAULT 0,
  ultimo_erro TEXT
);

ALTER TABLE pedido_salvo ADD COLUMN origem TEXT NOT NULL DEFAULT 'CAIXA';
ALTER TABLE pedido_salvo ADD COLUMN terminal_origem_nome TEXT;
ALTER TABLE pedido_salvo ADD COLUMN operador_nome TEXT;
ALTER TABLE pedido_salvo ADD COLUMN servidor_remoto INTEGER NOT NULL DEFAULT 0;
ALTER TABLE pedido_salvo ADD COLUMN servidor_avisado INTEGER NOT NULL DEFAULT 0;
