ALTER TABLE usuario_operador ADD COLUMN pode_peso_manual INTEGER NOT NULL DEFAULT 0;
