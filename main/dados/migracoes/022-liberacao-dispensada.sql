ALTER TABLE liberacao_pedido ADD COLUMN dispensado_em TEXT;

UPDATE liberacao_pedido SET dispensado_em = COALESCE(decidido_em, criado_em)
WHERE dispensado_em IS NULL AND status IN ('NEGADO', 'EXPIRADO', 'CANCELADO');
