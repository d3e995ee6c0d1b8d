ALTER TABLE finalizadora ADD COLUMN exige_nsu INTEGER NOT NULL DEFAULT 0;
ALTER TABLE finalizadora ADD COLUMN exige_autorizacao INTEGER NOT NULL DEFAULT 0;
ALTER TABLE finalizadora ADD COLUMN maximo_parcelas INTEGER;
ALTER TABLE venda_pagamento ADD COLUMN bandeira TEXT;
ALTER TABLE venda_pagamento ADD COLUMN nsu TEXT;
ALTER TABLE venda_pagamento ADD COLUMN autorizacao TEXT;
