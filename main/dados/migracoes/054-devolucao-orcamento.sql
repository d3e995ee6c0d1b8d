ALTER TABLE pedido_salvo ADD COLUMN devolucao TEXT CHECK (devolucao IN ('TOTAL', 'PARCIAL'));
