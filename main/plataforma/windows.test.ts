import { existsSync } from 'node:fs';
import { expect, test } from 'vitest';
import { argumentosDaImpressao, programaDaImpressao } from './windows';

test('a impressão no Windows vai calada para a impressora escolhida, no tamanho do documento', () => {
  expect(existsSync(programaDaImpressao())).toBe(true);
  const inicio = ['-print-to', 'Laser do "balcão"', '-silent', '-print-settings'];
  const argumentos = (papel: Parameters<typeof argumentosDaImpressao>[2]) =>
    argumentosDaImpressao('C:\\a b.pdf', 'Laser do "balcão"', papel);
  expect(argumentos('A4')).toEqual([...inicio, 'noscale,paper=A4', 'C:\\a b.pdf']);
  const formulario = { larguraMicrometros: 240_000, alturaMicrometros: 140_000 };
  expect(argumentos(formulario)).toEqual([...inicio, 'noscale', 'C:\\a b.pdf']);
});
