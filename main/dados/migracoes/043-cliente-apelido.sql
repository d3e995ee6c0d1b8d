ALTER TABLE cliente ADD COLUMN apelido TEXT;

-- Everything comes down again, now with the new columns filled.
DELETE FROM cursor_sync WHERE entidade = 'cliente';
