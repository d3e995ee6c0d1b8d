CREATE TABLE reserva_numero_dav (
  numero INTEGER PRIMARY KEY,
  terminal_id TEXT NOT NULL,
  renovado_em TEXT NOT NULL
);
CREATE UNIQUE INDEX idx_reserva_numero_dav_terminal ON reserva_numero_dav (terminal_id);

CREATE INDEX idx_pedido_salvo_numero ON pedido_salvo (numero);

DELETE FROM configuracao WHERE chave = 'reservaNumerosDav';
