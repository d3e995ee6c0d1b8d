/*
 * Checks how a stored format is read and where a document is sent, with the matching refusal.
 */
import { expect, test } from 'vitest';
import { decidirSaida, formatoValido, validarDestino } from './impressao-documentos';

test('reads an unknown format as thermal', () => {
  // Only an exact match counts: a lower-case letter or a leading blank already makes the format
  // unknown.
  expect(['A4', 'MATRICIAL_FX890', 'a4', ' A4', '', null].map(formatoValido)).toEqual([
    'A4',
    'MATRICIAL_FX890',
    'TERMICA',
    'TERMICA',
    'TERMICA',
    'TERMICA',
  ]);
});

// Each row holds the choice, the expected way out and the expected refusal. A printer name is
// trimmed, and one made only of blanks counts as none.
test.each([
  [{ documento: 'CUPOM', formato: 'TERMICA', impressora: 'HP' }, { via: 'TERMICA' }, null],
  [
    { documento: 'DAV', formato: 'MATRICIAL', impressora: '  \\\\BALCAO\\FX 890 ' },
    { via: 'WINDOWS', impressora: '\\\\BALCAO\\FX 890', formato: 'MATRICIAL' },
    null,
  ],
  [
    { documento: 'DAV', formato: 'A4', impressora: '  ' },
    {
      via: 'SEM_IMPRESSORA',
      aviso:
        'Nenhuma impressora configurada para dav / orçamento. Abra Impressoras (Ctrl+I) e escolha a impressora do Windows.',
    },
    'Escolha a impressora do Windows onde dav / orçamento vai sair.',
  ],
] as const)('sends %o where the store chose', (destino, saida, recusa) => {
  expect(decidirSaida(destino)).toEqual(saida);
  expect(validarDestino(destino)).toBe(recusa);
});
