ALTER TABLE finalizadora ADD COLUMN prazo_dias INTEGER;
ALTER TABLE finalizadora ADD COLUMN parcelas INTEGER;
ALTER TABLE finalizadora ADD COLUMN intervalo_dias INTEGER;
ALTER TABLE venda_pagamento ADD COLUMN intervalo_dias INTEGER;

-- Everything comes down again, now with the new columns filled.
DELETE FROM cursor_sync WHERE entidade = 'finalizadora';
