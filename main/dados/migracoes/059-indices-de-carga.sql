-- Lookups that a year of sales would otherwise turn into scans of whole tables.
CREATE INDEX idx_venda_cliente_pendente ON venda (cliente_id) WHERE sincronizada_em IS NULL;
CREATE INDEX idx_movimento_caixa_documento ON movimento_caixa (numero_documento) WHERE numero_documento IS NOT NULL;
CREATE INDEX idx_fila_envio_pendente ON fila_envio (sequencia_local, tipo, status) WHERE status NOT IN ('ENVIADO', 'QUARENTENA');
CREATE INDEX idx_fila_impressao_criado ON fila_impressao (criado_em);
