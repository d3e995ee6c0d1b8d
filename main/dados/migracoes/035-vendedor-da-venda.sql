ALTER TABLE venda ADD COLUMN vendedor_id TEXT;
