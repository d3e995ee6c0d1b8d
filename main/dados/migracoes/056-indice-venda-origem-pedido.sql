CREATE INDEX idx_venda_origem_pedido_status_criada ON venda (origem_pedido_id, status, criada_em);
