-- 1 once nothing is left to find out about a charge: it has its sale, was given up, or somebody was told of it.
ALTER TABLE cobranca_pix ADD COLUMN conferida INTEGER NOT NULL DEFAULT 0;
UPDATE cobranca_pix SET conferida = 1 WHERE status <> 'PENDENTE';
CREATE INDEX idx_cobranca_pix_por_conferir ON cobranca_pix (criada_em) WHERE conferida = 0;
