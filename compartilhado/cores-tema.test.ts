import { expect, it } from 'vitest';
import { paletaPorNome } from './cores-faixa';
import { temaDaCor, temaPorNome } from './cores-tema';

it('tira da cor da retaguarda um tema em que o texto branco se lê', () => {
  expect(temaDaCor('#FFFFFF')).toEqual({
    nome: 'RETAGUARDA',
    rotulo: 'Cor da retaguarda',
    forte: '#767676',
    escuro: '#535353',
    tinta: '#f1f1f1',
    borda: '#dddddd',
    realce: '#ffffff',
  });
  expect(temaDaCor('#C8102E')?.forte).toBe('#c8102e');
  for (const invalida of ['#fff', 'c8102e', '#c8102g', '#c8102e ', '', null]) {
    expect(temaDaCor(invalida)).toBeNull();
  }
});

it('troca um nome desconhecido pela cor padrão', () => {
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
