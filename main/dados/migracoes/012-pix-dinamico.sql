CREATE TABLE cobranca_pix (
  id TEXT PRIMARY KEY,
  venda_local_id TEXT,
  valor_centavos INTEGER NOT NULL,
  status TEXT NOT NULL DEFAULT 'PENDENTE',
  txid TEXT,
  brcode TEXT,
  criada_em TEXT NOT NULL,
  expira_em TEXT NOT NULL,
  paga_em TEXT,
  e2e_id TEXT,
  pagador_nome TEXT,
  ultimo_erro TEXT
);
CREATE INDEX idx_cobranca_pix_status ON cobranca_pix (status);
CREATE INDEX idx_cobranca_pix_venda ON cobranca_pix (venda_local_id);

ALTER TABLE finalizadora ADD COLUMN pix_dinamico INTEGER NOT NULL DEFAULT 0;
ALTER TABLE venda_pagamento ADD COLUMN cobranca_pix_id TEXT;
