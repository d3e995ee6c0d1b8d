/*
 * Checks the PIX code from both ends: what montarBrCode writes, character by character, and what
 * brCodeValido accepts back. The key functions are tested apart, first with the type given and
 * then with the type guessed from the text. The cases share one valid set of data and override
 * only what each needs.
 */
import { describe, expect, test } from 'vitest';
import {
  brCodeValido,
  type DadosBrCode,
  montarBrCode,
  normalizarChavePix,
  sugerirTipoChavePix,
  validarBrCode,
} from './pix';

const UUID = '123e4567-e12b-12d1-a456-426655440000';
/**
 * The key is in capitals and the city has an accent, so the expected text also proves that both
 * are normalized.
 */
const dados: DadosBrCode = {
  chave: UUID.toUpperCase(),
  tipoChave: 'ALEATORIA',
  nome: 'Fulano de Tal',
  cidade: 'Brasília',
};

describe('PIX code', () => {
  test('matches the published example of the standard', () => {
    const conta = '00020126580014br.gov.bcb.pix0136123e4567-e12b-12d1-a456-426655440000';
    const resto = '5204000053039865802BR5913Fulano de Tal6008BRASILIA62070503***6304';
    expect(brCodeValido(`${conta}${resto}1D3D`)).toBe(true);
    // The checksum is left out of the comparison: the name is written in capitals here, which
    // changes the last four characters.
    expect(montarBrCode(dados).slice(0, -4)).toBe(
      `${conta}${resto}`.replace('Fulano de Tal', 'FULANO DE TAL'),
    );
  });

  test('makes a code with an amount good for one payment only', () => {
    const codigo = montarBrCode({
      ...dados,
      nome: 'Açougue Irmãos Araújo e Filhos',
      cidade: 'Campina Grande do Sul',
      valor: 10.5,
      txid: 'Pedido 77/B',
    });
    expect(codigo).toContain('000201010212');
    // Each field is id, two-digit length and value: 54, 05, "10.50". The name stops at 25
    // characters and the city at 15, which leaves a space at its end.
    expect(codigo).toContain(
      '540510.505802BR5925ACOUGUE IRMAOS ARAUJO E F6015CAMPINA GRANDE 62130509Pedido77B',
    );
    expect(brCodeValido(` ${codigo.slice(0, -4)}${codigo.slice(-4).toLowerCase()}\n`)).toBe(true);
    expect(brCodeValido(codigo.replace('10.50', '10.51'))).toBe(false);
    expect(brCodeValido('6304')).toBe(false);
  });

  test('lists every problem, and builds no code while there is one', () => {
    // The CPF has a wrong check digit, and "ß" has no plain letter to fall back on, so the name
    // ends up empty.
    const ruim = { chave: '111.444.777-36', tipoChave: 'CPF', nome: ' ß ', cidade: '', valor: 0 };
    expect(validarBrCode(ruim)).toEqual([
      { campo: 'chave', mensagem: 'Chave PIX inválida para o tipo CPF.' },
      { campo: 'nome', mensagem: 'Informe o nome de quem recebe.' },
      { campo: 'cidade', mensagem: 'Informe a cidade de quem recebe.' },
      { campo: 'valor', mensagem: 'O valor do PIX precisa ser maior que zero.' },
    ]);
    expect(() => montarBrCode(ruim)).toThrow('Chave PIX inválida para o tipo CPF.');
  });

  // Each case breaks one rule only: 0.004 rounds to zero centavos, the long e-mail has 79
  // characters where 77 fit, "ã" isn't ASCII, and "toString" must not be found as an inherited
  // property.
  test.each([
    { valor: 0.004 },
    { valor: Number.POSITIVE_INFINITY },
    { tipoChave: 'EMAIL', chave: `${'a'.repeat(70)}@loja.com` },
    { tipoChave: 'EMAIL', chave: 'joão@loja.com' },
    { tipoChave: 'toString' },
  ])('refuses to write a code that no bank can read: %o', erro => {
    expect(validarBrCode({ ...dados, ...erro })).toHaveLength(1);
  });
});

describe('PIX key', () => {
  // 55 is dropped as the country only from numbers above 11 digits, so "55999991234" keeps it as
  // area code.
  test.each([
    ['(11) 98765-4321', 'TELEFONE', '+5511987654321'],
    ['+55 (11) 98765-4321', 'TELEFONE', '+5511987654321'],
    ['5511987654321', 'TELEFONE', '+5511987654321'],
    ['(55) 3221-1234', 'TELEFONE', '+555532211234'],
    ['55999991234', 'TELEFONE', '+5555999991234'],
    ['(01) 98765-4321', 'TELEFONE', null],
    ['987654321', 'TELEFONE', null],
    ['119876543210', 'TELEFONE', null],
    ['111.444.777-35', 'CPF', '11144477735'],
    ['11.222.333/0001-81', 'CNPJ', '11222333000181'],
    [' Loja@Exemplo.COM ', 'EMAIL', 'loja@exemplo.com'],
    ['loja@exemplo', 'EMAIL', null],
    ['', 'EMAIL', null],
  ])('reads %s as %s', (chave, tipo, valor) => {
    expect(normalizarChavePix(chave, tipo)?.valor ?? null).toBe(valor);
  });

  // Eleven digits count as a CPF only if the check digits agree. Thirteen without "+" get no
  // suggestion, though they are read well once the type is chosen.
  test.each([
    ['11144477735', 'CPF'],
    ['11987654321', 'TELEFONE'],
    ['1132211234', 'TELEFONE'],
    ['+5511987654321', 'TELEFONE'],
    ['5511987654321', null],
    ['11222333000181', 'CNPJ'],
    ['a@b.com', 'EMAIL'],
    [UUID, 'ALEATORIA'],
    [' ', null],
  ])('recognises %s as %s', (chave, tipo) => {
    expect(sugerirTipoChavePix(chave)).toBe(tipo);
  });
});
