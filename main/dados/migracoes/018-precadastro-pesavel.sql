ALTER TABLE usuario_operador ADD COLUMN pode_precadastrar_pesavel INTEGER NOT NULL DEFAULT 0;
ALTER TABLE produto ADD COLUMN precadastrado INTEGER NOT NULL DEFAULT 0;
