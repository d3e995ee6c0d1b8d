CREATE TABLE produto_busca (
  ord TEXT NOT NULL,
  produto_id TEXT NOT NULL,
  texto TEXT NOT NULL,
  extra TEXT NOT NULL DEFAULT '',
  PRIMARY KEY (ord, produto_id)
) WITHOUT ROWID;
CREATE UNIQUE INDEX idx_produto_busca_produto ON produto_busca (produto_id);

CREATE TABLE produto_busca_pendente (
  produto_id TEXT PRIMARY KEY
) WITHOUT ROWID;

CREATE TABLE balcao_hash_catalogo (
  tabela TEXT NOT NULL,
  id TEXT NOT NULL,
  hash TEXT NOT NULL,
  PRIMARY KEY (tabela, id)
) WITHOUT ROWID;

-- The writers' own conflict clause would override one inside a trigger, so these test for existence.
CREATE TRIGGER produto_busca_inserido AFTER INSERT ON produto BEGIN
  INSERT INTO produto_busca_pendente (produto_id)
  SELECT NEW.id WHERE NOT EXISTS (SELECT 1 FROM produto_busca_pendente WHERE produto_id = NEW.id);
END;

CREATE TRIGGER produto_busca_alterado AFTER UPDATE OF
  id, codigo, descricao, descricao_reduzida, marca_produto, situacao, preco_venda_centavos, fiscal_snapshot_json
ON produto BEGIN
  INSERT INTO produto_busca_pendente (produto_id)
  SELECT OLD.id WHERE NOT EXISTS (SELECT 1 FROM produto_busca_pendente WHERE produto_id = OLD.id);
  INSERT INTO produto_busca_pendente (produto_id)
  SELECT NEW.id WHERE NOT EXISTS (SELECT 1 FROM produto_busca_pendente WHERE produto_id = NEW.id);
END;

CREATE TRIGGER produto_busca_apagado AFTER DELETE ON produto BEGIN
  INSERT INTO produto_busca_pendente (produto_id)
  SELECT OLD.id WHERE NOT EXISTS (SELECT 1 FROM produto_busca_pendente WHERE produto_id = OLD.id);
END;

CREATE TRIGGER produto_busca_barras_inserido AFTER INSERT ON codigo_barras_produto BEGIN
  INSERT INTO produto_busca_pendente (produto_id)
  SELECT NEW.produto_id WHERE NOT EXISTS (SELECT 1 FROM produto_busca_pendente WHERE produto_id = NEW.produto_id);
END;

CREATE TRIGGER produto_busca_barras_alterado AFTER UPDATE ON codigo_barras_produto BEGIN
  INSERT INTO produto_busca_pendente (produto_id)
  SELECT OLD.produto_id WHERE NOT EXISTS (SELECT 1 FROM produto_busca_pendente WHERE produto_id = OLD.produto_id);
  INSERT INTO produto_busca_pendente (produto_id)
  SELECT NEW.produto_id WHERE NOT EXISTS (SELECT 1 FROM produto_busca_pendente WHERE produto_id = NEW.produto_id);
END;

CREATE TRIGGER produto_busca_barras_apagado AFTER DELETE ON codigo_barras_produto BEGIN
  INSERT INTO produto_busca_pendente (produto_id)
  SELECT OLD.produto_id WHERE NOT EXISTS (SELECT 1 FROM produto_busca_pendente WHERE produto_id = OLD.produto_id);
END;

-- Asks the next opening to index every product.
INSERT INTO produto_busca_pendente (produto_id) VALUES ('*');
