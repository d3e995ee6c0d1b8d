INSERT INTO contador_local (chave, valor) VALUES ('sequencia_envio', 0), ('numero_pedido', 0), ('numero_venda', 0);
