/*
 * Checks how the manifest is read, which edition it yields, and from which update feed each
 * edition is served.
 */
import { expect, test } from 'vitest';
import { edicaoDosMetadados, feedDaEdicao, metadadosDoPrograma } from './edicao';

test('finds its own manifest, and does without a broken one', () => {
  expect(metadadosDoPrograma()).toMatchObject({ name: 'trelvo-mercado' });
  // One path does not exist and the other is this test's own source, which is no JSON; reading and
  // parsing both have to end in an empty object.
  expect([metadadosDoPrograma('/nao/existe.json'), metadadosDoPrograma(import.meta.filename)]).toEqual([
    {},
    {},
  ]);
});

// The match is exact: lower case or a missing value falls back to CAIXA.
test.each([
  ['BALCAO', 'BALCAO'],
  ['CAIXA_BALCAO', 'CAIXA_BALCAO'],
  ['balcao', 'CAIXA'],
  [undefined, 'CAIXA'],
])('reads a manifest that says %s as edition %s', (edicao, esperada) => {
  expect(edicaoDosMetadados({ edicao })).toBe(esperada);
});

// The channel is replaced only where the address ends in "canal/", a name and a slash. Without the
// last slash, or without the name, the feed comes back unchanged.
test.each([
  ['CAIXA', 'https://a.example/canal/estavel/', 'https://a.example/canal/estavel/'],
  ['BALCAO', 'https://a.example/canal/estavel/', 'https://a.example/canal/balcao/'],
  ['CAIXA_BALCAO', 'https://a.example/canal/estavel/', 'https://a.example/canal/caixa-balcao/'],
  ['BALCAO', 'https://a.example/canal/estavel', 'https://a.example/canal/estavel'],
  ['BALCAO', 'https://a.example/canal/', 'https://a.example/canal/'],
] as const)('gives edition %s with the feed %s its updates from %s', (edicao, feed, esperado) => {
  expect(feedDaEdicao(feed, edicao)).toBe(esperado);
});
