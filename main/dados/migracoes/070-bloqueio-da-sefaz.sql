-- The answers by which the tax authority shut the store out: a handful among millions of events.
CREATE INDEX idx_evento_nfce_bloqueio ON evento_nfce (criado_em) WHERE codigo_sefaz = 656;
