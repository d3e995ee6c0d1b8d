CREATE TABLE produto_ingrediente (
  produto_id TEXT NOT NULL,
  componente_id TEXT NOT NULL,
  ordem INTEGER NOT NULL DEFAULT 0,
  descricao TEXT NOT NULL DEFAULT '',
  modo TEXT NOT NULL DEFAULT 'UNIDADE',
  quantidade_decimilesimos INTEGER NOT NULL DEFAULT 0,
  custo_decimilesimos INTEGER NOT NULL DEFAULT 0,
  peso_base_milesimos INTEGER,
  PRIMARY KEY (produto_id, componente_id)
);
CREATE INDEX idx_produto_ingrediente_produto ON produto_ingrediente (produto_id, ordem);

ALTER TABLE produto ADD COLUMN vender_pelos_ingredientes INTEGER NOT NULL DEFAULT 0;

-- Everything comes down again, now with the new columns filled.
DELETE FROM cursor_sync WHERE entidade = 'produto';
