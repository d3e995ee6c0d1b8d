ALTER TABLE produto ADD COLUMN permite_fracao_produto INTEGER NOT NULL DEFAULT 0;

-- Everything comes down again, now with the new columns filled.
DELETE FROM cursor_sync WHERE entidade = 'produto';
