-- What the back office said to a payment that was sent again, until an operator has read it.
ALTER TABLE recebimento_enviado ADD COLUMN resultado TEXT;
-- Tax rules of products that left the catalogue: an order or quote may still hold them, also at another register.
CREATE TABLE regra_sem_produto (
  produto_id TEXT PRIMARY KEY,
  fiscal_snapshot_json TEXT
);
