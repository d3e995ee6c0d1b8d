-- Given up as refused, though the refusal (204) said that the tax authority has them: the queue asks for them again.
UPDATE nota_fiscal_consumidor SET status = 'ENVIADA_SEM_RESPOSTA', proxima_tentativa_em = NULL
  WHERE status = 'REJEITADA' AND codigo_rejeicao = 204 AND historico_restaurado = 0;
