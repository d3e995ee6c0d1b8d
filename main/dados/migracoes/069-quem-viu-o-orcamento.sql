-- By terminal, a digest of the items as it last took or left them at the store server: none writes over what it never saw.
ALTER TABLE pedido_salvo ADD COLUMN vistos TEXT;
