ALTER TABLE pedido_salvo ADD COLUMN situacao_remota TEXT;
ALTER TABLE pedido_salvo ADD COLUMN situacao_conferida_em TEXT;
ALTER TABLE pedido_salvo ADD COLUMN observacao TEXT;
ALTER TABLE pedido_salvo ADD COLUMN encerrado_em TEXT;
