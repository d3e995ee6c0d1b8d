-- The state of the notes is asked for after every item of a sale: each count reads this index alone.
DROP INDEX idx_nfce_status;
CREATE INDEX idx_nfce_status ON nota_fiscal_consumidor (status, criada_em, historico_restaurado);
