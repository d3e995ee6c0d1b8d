-- In the order of the list: otherwise each page would work out the credit of all the customers before it.
CREATE INDEX idx_cliente_lista ON cliente (nome COLLATE NOCASE, id) WHERE ativo = 1;
