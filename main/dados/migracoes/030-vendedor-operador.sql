ALTER TABLE usuario_operador ADD COLUMN vendedor INTEGER NOT NULL DEFAULT 0;

-- Everything comes down again, now with the new columns filled.
DELETE FROM cursor_sync WHERE entidade = 'operador';
