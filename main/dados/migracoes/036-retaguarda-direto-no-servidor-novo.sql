-- The two slashes keep an address that already moved from being changed twice.
UPDATE identidade_terminal SET url_retaguarda = replace(url_retaguarda, '//retaguarda-2.invalid', '//retaguarda-3.invalid')
WHERE instr(url_retaguarda, '//retaguarda-2.invalid') > 0;
UPDATE configuracao
SET valor = replace(valor, '//retaguarda-2.invalid', '//retaguarda-3.invalid'),
  atualizado_em = strftime('%Y-%m-%dT%H:%M:%fZ', 'now')
WHERE instr(valor, '//retaguarda-2.invalid') > 0;
