ALTER TABLE usuario_operador ADD COLUMN terminais_permitidos TEXT NOT NULL DEFAULT '';
ALTER TABLE usuario_operador ADD COLUMN horarios_permitidos TEXT NOT NULL DEFAULT '';
