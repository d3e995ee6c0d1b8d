ALTER TABLE pedido_salvo ADD COLUMN retaguarda_pendente INTEGER NOT NULL DEFAULT 1;
ALTER TABLE pedido_salvo ADD COLUMN alterado_em TEXT;

CREATE INDEX idx_pedido_salvo_retaguarda ON pedido_salvo (retaguarda_pendente, origem);

UPDATE pedido_salvo SET alterado_em = COALESCE(encerrado_em, criado_em);

CREATE TRIGGER pedido_salvo_novo_retaguarda AFTER INSERT ON pedido_salvo BEGIN
  UPDATE pedido_salvo SET retaguarda_pendente = 1, alterado_em = strftime('%Y-%m-%dT%H:%M:%fZ', 'now')
  WHERE id = NEW.id;
END;

-- Of the situation, only open, finalised and discarded matter to the back office.
CREATE TRIGGER pedido_salvo_alterado_retaguarda AFTER UPDATE OF
  status, itens_json, total_centavos, cliente_id, operador_id, operador_nome, apelido, observacao ON pedido_salvo
WHEN CASE WHEN OLD.status IN ('FINALIZADO', 'DESCARTADO') THEN OLD.status ELSE 'ABERTO' END
    IS NOT CASE WHEN NEW.status IN ('FINALIZADO', 'DESCARTADO') THEN NEW.status ELSE 'ABERTO' END
  OR OLD.itens_json IS NOT NEW.itens_json
  OR OLD.total_centavos IS NOT NEW.total_centavos
  OR OLD.cliente_id IS NOT NEW.cliente_id
  OR OLD.operador_id IS NOT NEW.operador_id
  OR OLD.operador_nome IS NOT NEW.operador_nome
  OR OLD.apelido IS NOT NEW.apelido
  OR OLD.observacao IS NOT NEW.observacao
BEGIN
  UPDATE pedido_salvo SET retaguarda_pendente = 1, alterado_em = strftime('%Y-%m-%dT%H:%M:%fZ', 'now')
  WHERE id = NEW.id;
END;
