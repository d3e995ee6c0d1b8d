/*
 * Runs abrirBandeja against a small Node script written to a temporary folder, in place of the
 * real icon program. The script speaks the same JSON lines over its standard streams, so the menu
 * sent, the choice brought back and the end of the process go through real pipes. Each test gets a
 * fresh folder, removed afterwards.
 */
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { abrirBandeja } from './bandeja';

let pasta: string;
beforeEach(() => {
  pasta = mkdtempSync(path.join(tmpdir(), 'pdv-bandeja-'));
});
afterEach(() => rmSync(pasta, { recursive: true, force: true }));

/** Stands in for the icon's program, which comes without the right to run. */
function programa(codigo: string): string {
  const arquivo = path.join(pasta, 'programa.cjs');
  // The first line names this very Node, so the system can start the file directly as a program.
  writeFileSync(arquivo, `#!${process.execPath}\n${codigo}`, { mode: 0o644 });
  return arquivo;
}

function opcoes() {
  const icone = path.join(pasta, 'icone.ico');
  writeFileSync(icone, 'desenho');
  const menu = ['Abrir', 'Sair'].map(texto => ({ texto, aoEscolher: vi.fn() }));
  return { icone, dica: 'Caixa ligado', menu, aoSumir: vi.fn() };
}

test.skipIf(process.platform === 'win32')(
  'shows the icon with its menu, brings back the choice, and tells when the icon vanishes',
  async () => {
    // The script reports a click only when icon, tooltip and second title arrived as sent; a wrong
    // menu shows up as a missing choice.
    const arquivo = programa(`
    console.log('{"type": "ready"}');
    require('node:readline').createInterface(process.stdin).on('line', linha => {
      const { icon, tooltip, items } = JSON.parse(linha);
      const certo = icon === '${btoa('desenho')}' && tooltip === 'Caixa ligado' && items[1].title === 'Sair';
      if (certo) console.log(JSON.stringify({ type: 'clicked', item: items[1], __id: items[1].__id }));
      process.exit();
    });`);
    const pedida = opcoes();
    await abrirBandeja(arquivo, pedida);
    await expect.poll(() => pedida.aoSumir).toHaveBeenCalledTimes(1);
    expect(pedida.menu.map(({ aoEscolher }) => aoEscolher.mock.calls.length)).toEqual([0, 1]);
  },
);

test.skipIf(process.platform === 'win32')('fails when the program ends without an icon', async () => {
  await expect(abrirBandeja(programa('process.exit(1)'), opcoes())).rejects.toThrow('código 1');
});
