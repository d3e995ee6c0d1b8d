ALTER TABLE usuario_operador ADD COLUMN pode_alterar_preco INTEGER NOT NULL DEFAULT 0;
ALTER TABLE venda_item ADD COLUMN preco_original_centavos INTEGER;
ALTER TABLE venda_item ADD COLUMN preco_alterado_liberacao_id TEXT;
