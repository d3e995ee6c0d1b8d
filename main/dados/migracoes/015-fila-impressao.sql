ALTER TABLE fila_impressao ADD COLUMN proxima_tentativa_em TEXT;

CREATE INDEX idx_fila_impressao_pendente ON fila_impressao (status, proxima_tentativa_em);

UPDATE fila_impressao SET proxima_tentativa_em = criado_em WHERE proxima_tentativa_em IS NULL;
UPDATE fila_impressao SET status = 'PENDENTE' WHERE status = 'ERRO' AND tentativas < 20;
