ALTER TABLE usuario_operador ADD COLUMN pode_cancelar_nfce INTEGER NOT NULL DEFAULT 0;
ALTER TABLE usuario_operador ADD COLUMN pode_reimprimir_nfce INTEGER NOT NULL DEFAULT 0;
