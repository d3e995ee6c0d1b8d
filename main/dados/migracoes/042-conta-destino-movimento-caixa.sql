ALTER TABLE movimento_caixa ADD COLUMN conta_destino TEXT;
