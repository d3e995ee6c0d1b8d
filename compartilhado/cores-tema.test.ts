/*
 * Pins the palette computed from a free colour, the inputs that computation refuses, and the
 * default that both name lookups fall back to.
 */
import { expect, test } from 'vitest';
import { paletaPorNome } from './cores-faixa';
import { temaDaCor, temaPorNome } from './cores-tema';

test('makes a theme with readable white text from the colour of the back office', () => {
  // White needs six darkening steps, with channels going 255, 224, 197, 173, 152, 134, 118, and
  // 118 is `76` in hex.
  expect(temaDaCor('#FFFFFF')).toEqual({
    nome: 'RETAGUARDA',
    rotulo: 'Cor da retaguarda',
    forte: '#767676',
    escuro: '#535353',
    tinta: '#f1f1f1',
    borda: '#dddddd',
    realce: '#ffffff',
  });
  // Already dark enough for white text, so only its case changes.
  expect(temaDaCor('#C8102E')?.forte).toBe('#c8102e');
  for (const invalida of ['#fff', 'c8102e', '#c8102g', '#c8102e ', '', null]) {
    expect(temaDaCor(invalida)).toBeNull();
  }
});

test('replaces an unknown name with the default colour', () => {
  expect([paletaPorNome('AZUL').nome, paletaPorNome('azul').nome, paletaPorNome().nome]).toEqual([
    'AZUL',
    'NEUTRA',
    'NEUTRA',
  ]);
  expect([temaPorNome('ROXA').nome, temaPorNome('roxa').nome, temaPorNome(null).nome]).toEqual([
    'ROXA',
    'VERMELHA',
    'VERMELHA',
  ]);
});
