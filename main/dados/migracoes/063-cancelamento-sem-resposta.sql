-- Authorised notes whose cancellation may stand at the tax authority: a handful among hundreds of thousands.
CREATE INDEX idx_nfce_cancelamento_sem_resposta ON nota_fiscal_consumidor (criada_em)
  WHERE status = 'AUTORIZADA' AND proxima_tentativa_em IS NOT NULL;
