ALTER TABLE produto ADD COLUMN endereco_produto TEXT;

-- Everything comes down again, now with the new columns filled.
DELETE FROM cursor_sync WHERE entidade = 'produto';
