ALTER TABLE liberacao_pedido ADD COLUMN origem_terminal_id TEXT;
ALTER TABLE liberacao_pedido ADD COLUMN operador_codigo INTEGER;
