ALTER TABLE produto ADD COLUMN deposito_produto TEXT;
ALTER TABLE produto ADD COLUMN posicao_produto TEXT;
ALTER TABLE produto ADD COLUMN aplicacao_produto TEXT;

-- Everything comes down again, now with the new columns filled.
DELETE FROM cursor_sync WHERE entidade = 'produto';
