import { expect, test } from 'vitest';
import { cepFormatado, cnpjValido, cpfValido, documentoFormatado, documentoValido } from './documento';

test.each([
  ['52998224725', { cpf: true, cnpj: false, documento: true, formatado: '529.982.247-25' }],
  [' 529.982.247-25x', { cpf: true, cnpj: false, documento: true, formatado: '529.982.247-25' }],
  ['529.982.247-26', { cpf: false, cnpj: false, documento: false, formatado: '529.982.247-26' }],
  // The first check digit computes to 10, so a 0 stands there.
  ['10000000108', { cpf: true, cnpj: false, documento: true, formatado: '100.000.001-08' }],
  ['11222333000181', { cpf: false, cnpj: true, documento: true, formatado: '11.222.333/0001-81' }],
  ['11222333000180', { cpf: false, cnpj: false, documento: false, formatado: '11.222.333/0001-80' }],
  ['00000000000', { cpf: false, cnpj: false, documento: false, formatado: '000.000.000-00' }],
  ['00000000000000', { cpf: false, cnpj: false, documento: false, formatado: '00.000.000/0000-00' }],
  ['98765-x', { cpf: false, cnpj: false, documento: false, formatado: '98765-x' }],
  ['', { cpf: false, cnpj: false, documento: false, formatado: '' }],
])('checks and formats "%s"', (texto, esperado) => {
  expect({
    cpf: cpfValido(texto),
    cnpj: cnpjValido(texto),
    documento: documentoValido(texto),
    formatado: documentoFormatado(texto),
  }).toEqual(esperado);
});

test.each([
  ['8801-5600', '88015-600'],
  ['8801560', '8801560'],
  [null, ''],
])('shows the postal code %s as "%s"', (texto, esperado) => {
  expect(cepFormatado(texto)).toBe(esperado);
});
