ALTER TABLE produto ADD COLUMN estoque_minimo_milesimos INTEGER NOT NULL DEFAULT 0;

-- Everything comes down again, now with the new columns filled.
DELETE FROM cursor_sync WHERE entidade = 'produto';
