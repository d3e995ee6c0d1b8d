ALTER TABLE cliente ADD COLUMN endereco_texto TEXT;
