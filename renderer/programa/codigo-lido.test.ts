/*
 * Checks how a scanner's keys are told from typed ones by their timing. The helper builds bare key
 * events with chosen times, and the tests pass them to the reader. lerCodigo remembers keys from
 * call to call, so several tests first feed it the start of a code and then ask about the rest.
 */
import { expect, test } from 'vitest';
import { enterNoMeioDoCodigo, lerCodigo, soCodigosLidos } from './codigo-lido';

/** Keys of one group follow one another at a scanner's pace; the last one is `haMs` old. */
function teclas(haMs: number, ...grupos: string[][]): KeyboardEvent[] {
  const agora = new Event('agora').timeStamp;
  // Groups start a second apart, keys within one a millisecond: the second key of the third group
  // falls at 2001.
  const todas = grupos.flatMap((grupo, g) => grupo.map((key, t) => ({ key, em: g * 1000 + t })));
  const fim = todas.at(-1)!.em;
  // With haMs 900 the last key is 900 ms old and the others older still. Only key and timeStamp
  // exist on these objects.
  return todas.map(({ key, em }) => ({ key, timeStamp: agora - haMs + em - fim }) as KeyboardEvent);
}

const CODIGO = [...'7891000600108', 'Enter'];

test.each<[string, number, string[][], string[]]>([
  ['a product, and nothing typed around it', 0, [['F5'], ['2'], CODIGO, ['Enter']], CODIGO],
  ['the half that has arrived', 900, [['F5'], CODIGO, ['7', '8', '9']], [...CODIGO, '7', '8', '9']],
  [
    'all of one in which other keys were pressed',
    0,
    [[...CODIGO.slice(0, 3), 'Enter', ...CODIGO.slice(3, 7), 'F6', ...CODIGO.slice(7)]],
    CODIGO,
  ],
  ['the first digit, just sent', 5, [['F5'], ['7']], ['7']],
  ['no digit typed before', 900, [['F5'], ['7']], []],
  ['no number typed by hand', 900, [['1'], ['2']], []],
])('leaves of the keys that nobody waits for any more: %s', (_, haMs, grupos, ficam) => {
  expect(soCodigosLidos(teclas(haMs, ...grupos)).map(({ key }) => key)).toEqual(ficam);
});

test('keeps the end of a code that began before the wait', () => {
  const todas = teclas(0, CODIGO);
  // Nine digits go in beforehand; the four left and the Enter must all stay.
  todas.slice(0, 9).forEach(lerCodigo);
  expect(soCodigosLidos(todas.slice(9))).toEqual(todas.slice(9));
});

test('knows a code whose scanner waits before its Enter, also when the other hand presses a key in between', () => {
  const digitos = teclas(900, ['a'], CODIGO.slice(0, -1));
  digitos.forEach(lerCodigo);
  // F6 comes 100 ms after the last digit and Enter 200 ms after it, yet both must yield the whole
  // code.
  const depois = ['F6', 'Enter'].map((key, i) => ({
    key,
    timeStamp: digitos.at(-1)!.timeStamp + 100 * (i + 1),
  }));
  expect(depois.map(tecla => lerCodigo(tecla as KeyboardEvent))).toEqual(Array(2).fill('7891000600108'));
});

test.each([
  ['789/1000600108/', true],
  ['7//891000600108/', true],
  // As far as that it is a whole code of another product.
  ['78910003/00105/', true],
  ['7891000600108/7891000600108/', false],
  ['78910003/789100012341/', false],
  ['12/7891000600108/', false],
  ['2/50/', false],
])('tells whether the first Enter of %s cuts a code', (digitadas, corta) => {
  const todas = teclas(
    900,
    ['a'],
    [...digitadas].map(key => (key === '/' ? 'Enter' : key)),
  );
  // A slash stands for Enter. For 789/1000600108/ the reader gets a, 7, 8 and 9, then the Enter is
  // judged by the eleven keys after it.
  const enter = todas.findIndex(({ key }) => key === 'Enter');
  todas.slice(0, enter).forEach(lerCodigo);
  expect(enterNoMeioDoCodigo(todas[enter]!, todas.slice(enter + 1))).toBe(corta);
});
