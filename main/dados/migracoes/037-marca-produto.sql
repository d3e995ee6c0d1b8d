ALTER TABLE produto ADD COLUMN marca_produto TEXT;

-- Everything comes down again, now with the new columns filled.
DELETE FROM cursor_sync WHERE entidade = 'produto';
