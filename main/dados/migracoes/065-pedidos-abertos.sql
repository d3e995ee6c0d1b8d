-- All that the registers ask for every few seconds, with the number of items already counted.
CREATE INDEX idx_pedido_salvo_abertos ON pedido_salvo (
  status, criado_em, id, numero, apelido, operador_id, operador_nome, terminal_origem_id, terminal_origem_nome,
  CASE WHEN json_valid(itens_json) THEN coalesce(json_array_length(itens_json, '$.itens'), 0) ELSE 0 END,
  total_centavos, lock_expira_em, em_uso_por_terminal_id, origem
) WHERE status IN ('SALVO', 'EM_USO');
