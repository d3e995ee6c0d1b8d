ALTER TABLE pedido_salvo ADD COLUMN entrega_situacao TEXT NOT NULL DEFAULT 'SEM_ENTREGA';
ALTER TABLE pedido_salvo ADD COLUMN entrega_entregador TEXT;
ALTER TABLE pedido_salvo ADD COLUMN entrega_observacao TEXT;
ALTER TABLE pedido_salvo ADD COLUMN entrega_alterada_em TEXT;

CREATE TRIGGER pedido_salvo_entrega_retaguarda AFTER UPDATE OF
  entrega_situacao, entrega_entregador, entrega_observacao ON pedido_salvo
WHEN OLD.entrega_situacao IS NOT NEW.entrega_situacao
  OR OLD.entrega_entregador IS NOT NEW.entrega_entregador
  OR OLD.entrega_observacao IS NOT NEW.entrega_observacao
BEGIN
  UPDATE pedido_salvo SET retaguarda_pendente = 1, alterado_em = strftime('%Y-%m-%dT%H:%M:%fZ', 'now')
  WHERE id = NEW.id;
END;
