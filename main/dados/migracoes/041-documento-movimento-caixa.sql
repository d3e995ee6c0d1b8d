ALTER TABLE movimento_caixa ADD COLUMN numero_documento INTEGER;
