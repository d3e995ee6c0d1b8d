ALTER TABLE usuario_operador ADD COLUMN pode_abrir_gaveta INTEGER NOT NULL DEFAULT 0;
ALTER TABLE finalizadora ADD COLUMN abre_gaveta INTEGER NOT NULL DEFAULT 0;

UPDATE finalizadora SET abre_gaveta = 1 WHERE tipo = 'DINHEIRO';
