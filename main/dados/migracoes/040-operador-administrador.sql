ALTER TABLE usuario_operador ADD COLUMN administrador INTEGER NOT NULL DEFAULT 0;
