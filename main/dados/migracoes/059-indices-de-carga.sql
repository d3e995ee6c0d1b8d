-- Lookups that a year of sales would otherwise turn into scans of whole tables.
CREATE INDEX idx_venda_cliente_pendente ON venda (cliente_id) WHERE sincronizada_em IS NULL;
CREATE INDEX idx_movimento_caixa_documento ON movimento_caixa (numero_documento) WHERE numero_documento IS NOT NULL;
CREATE INDEX idx_fila_envio_pendente ON fila_envio (sequencia_local, tipo, status) WHERE status NOT IN ('ENVIADO', 'QUARENTENA');
CREATE INDEX idx_fila_impressao_criado ON fila_impressao (criado_em);
CREATE INDEX idx_liberacao_criado ON liberacao_pedido (criado_em);
CREATE INDEX idx_liberacao_na_tela ON liberacao_pedido (criado_em) WHERE consumido_em IS NULL AND dispensado_em IS NULL;
CREATE INDEX idx_liberacao_por_usar ON liberacao_pedido (acao, alvo_item_id) WHERE consumido_em IS NULL;
