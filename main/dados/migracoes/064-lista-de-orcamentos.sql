-- All that the quotes list filters by: the contents of years of quotes stay unread.
CREATE INDEX idx_pedido_salvo_orcamentos ON pedido_salvo (
  criado_em, numero, status, situacao_remota, em_uso_por_terminal_id, lock_expira_em, encerrado_em,
  entrega_situacao, terminal_origem_id, cliente_id, cliente_nome, cliente_documento, apelido, id
) WHERE origem = 'BALCAO';
CREATE INDEX idx_pedido_salvo_encerrado ON pedido_salvo (encerrado_em, criado_em) WHERE origem = 'BALCAO';
