-- A counter that moves to another store server meets its numbers again, so a number may repeat.
CREATE TABLE pedido_salvo_novo (
  id TEXT PRIMARY KEY,
  numero INTEGER NOT NULL,
  terminal_origem_id TEXT NOT NULL,
  apelido TEXT,
  operador_id TEXT NOT NULL,
  cliente_id TEXT,
  itens_json TEXT NOT NULL,
  total_centavos INTEGER NOT NULL,
  status TEXT NOT NULL DEFAULT 'SALVO',
  em_uso_por_terminal_id TEXT,
  lock_expira_em TEXT,
  criado_em TEXT NOT NULL,
  origem TEXT NOT NULL DEFAULT 'CAIXA',
  terminal_origem_nome TEXT,
  operador_nome TEXT,
  servidor_remoto INTEGER NOT NULL DEFAULT 0,
  servidor_avisado INTEGER NOT NULL DEFAULT 0,
  situacao_remota TEXT,
  situacao_conferida_em TEXT,
  observacao TEXT,
  encerrado_em TEXT,
  retaguarda_pendente INTEGER NOT NULL DEFAULT 1,
  alterado_em TEXT,
  entrega_situacao TEXT NOT NULL DEFAULT 'SEM_ENTREGA',
  entrega_entregador TEXT,
  entrega_observacao TEXT,
  entrega_alterada_em TEXT,
  entrega_endereco TEXT,
  devolucao TEXT CHECK (devolucao IN ('TOTAL', 'PARCIAL')),
  cliente_nome TEXT,
  cliente_documento TEXT
);
-- By name: a database may hold its columns in another order.
INSERT INTO pedido_salvo_novo (
  id, numero, terminal_origem_id, apelido, operador_id, cliente_id, itens_json, total_centavos, status,
  em_uso_por_terminal_id, lock_expira_em, criado_em, origem, terminal_origem_nome, operador_nome,
  servidor_remoto, servidor_avisado, situacao_remota, situacao_conferida_em, observacao, encerrado_em,
  retaguarda_pendente, alterado_em, entrega_situacao, entrega_entregador, entrega_observacao,
  entrega_alterada_em, entrega_endereco, devolucao, cliente_nome, cliente_documento
)
SELECT
  id, numero, terminal_origem_id, apelido, operador_id, cliente_id, itens_json, total_centavos, status,
  em_uso_por_terminal_id, lock_expira_em, criado_em, origem, terminal_origem_nome, operador_nome,
  servidor_remoto, servidor_avisado, situacao_remota, situacao_conferida_em, observacao, encerrado_em,
  retaguarda_pendente, alterado_em, entrega_situacao, entrega_entregador, entrega_observacao,
  entrega_alterada_em, entrega_endereco, devolucao, cliente_nome, cliente_documento
FROM pedido_salvo;
DROP TABLE pedido_salvo;
ALTER TABLE pedido_salvo_novo RENAME TO pedido_salvo;

CREATE INDEX idx_pedido_salvo_status ON pedido_salvo (status);
CREATE INDEX idx_pedido_salvo_numero ON pedido_salvo (numero);
CREATE INDEX idx_pedido_salvo_retaguarda ON pedido_salvo (retaguarda_pendente, origem);
-- Asked every few seconds, about a handful of rows among years of orders.
CREATE INDEX idx_pedido_salvo_por_avisar ON pedido_salvo (status) WHERE servidor_remoto = 1 AND servidor_avisado = 0;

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

CREATE TRIGGER pedido_salvo_entrega_retaguarda AFTER UPDATE OF
  entrega_situacao, entrega_entregador, entrega_observacao, entrega_endereco ON pedido_salvo
WHEN OLD.entrega_situacao IS NOT NEW.entrega_situacao
  OR OLD.entrega_entregador IS NOT NEW.entrega_entregador
  OR OLD.entrega_observacao IS NOT NEW.entrega_observacao
  OR OLD.entrega_endereco IS NOT NEW.entrega_endereco
BEGIN
  UPDATE pedido_salvo SET retaguarda_pendente = 1, alterado_em = strftime('%Y-%m-%dT%H:%M:%fZ', 'now')
  WHERE id = NEW.id;
END;
