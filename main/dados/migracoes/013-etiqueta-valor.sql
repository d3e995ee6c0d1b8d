ALTER TABLE venda_item ADD COLUMN preco_tabela_centavos INTEGER;

CREATE INDEX idx_venda_item_preco_tabela ON venda_item (preco_tabela_centavos) WHERE preco_tabela_centavos IS NOT NULL;
