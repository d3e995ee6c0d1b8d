/*
 * Pins down what is handed to the programs that print and register the start at login, and how the
 * page's address is compared. Argument lists are compared whole, so order and quoting count. The
 * form test puts shell scripts in place of both outside programs and reads back what the printing
 * one received, while the refusal test goes through the packaged program.
 */
import { existsSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { expect, test, vi } from 'vitest';
import { documentoDoEndereco } from './pagina';
import { argumentosDaImpressao, argumentosDoInicio, imprimirNoWindows, programaDaImpressao } from './windows';

test('prints on Windows without asking, on the chosen printer and in the size of the document', () => {
  expect(existsSync(programaDaImpressao())).toBe(true);
  const inicio = ['-print-to', 'Laser do "balcão"', '-silent', '-print-settings'];
  const argumentos = (papel: Parameters<typeof argumentosDaImpressao>[2]) =>
    argumentosDaImpressao('C:\\a b.pdf', 'Laser do "balcão"', papel);
  expect(argumentos('A4')).toEqual([...inicio, 'noscale,paper=A4', 'C:\\a b.pdf']);
  // 240 mm wide by 140 mm high: wider than high, hence landscape. With no form number passed, no
  // paperkind is added.
  const formulario = { larguraMicrometros: 240_000, alturaMicrometros: 140_000 };
  expect(argumentos(formulario)).toEqual([...inicio, 'noscale,landscape', 'C:\\a b.pdf']);
  // 80 mm by 297 mm is already upright, so only noscale remains.
  const bobina = { larguraMicrometros: 80_000, alturaMicrometros: 297_000 };
  expect(argumentos(bobina)).toEqual([...inicio, 'noscale', 'C:\\a b.pdf']);
});

const A4 = '9 2100 2970';
test.skipIf(process.platform === 'win32').each([
  { caso: 'of its size', formularios: [A4, '119 2413 1397', '266 2400 1400', '267 2402 1400'], usado: 266 },
  { caso: 'rounded', formularios: [A4, '266 2380 1420'], usado: 266 },
  { caso: 'of other sizes', formularios: ['266 2379 1400', '267 2400 1421', '268 1400 2400'], usado: null },
  { caso: 'unknown', formularios: null, usado: null },
])('prints the sheet of the FX-890 on the form that the printer has: $caso', async caso => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const pasta = mkdtempSync(path.join(tmpdir(), 'pdv-formularios-'));
  const programa = (nome: string, roteiro: string) => {
    writeFileSync(path.join(pasta, nome), `#!/bin/sh\n${roteiro}`, { mode: 0o755 });
    return path.join(pasta, nome);
  };
  // The doubled backslashes leave \r\n as text for the script's printf to turn into line ends. A
  // null list gives undefined, and the helper then exits with 1.
  const lista = caso.formularios?.map(linha => `${linha}\\r\\n`).join('');
  const programas = {
    ajudante: programa(
      'ajudante',
      lista ? `[ "$1 $PDV_IMPRESSORA" = 'FORMULARIOS Epson "2"' ] && printf '${lista}'` : 'exit 1',
    ),
    impressor: programa('impressor', `printf '%s\\n' "$@" > ${pasta}/visto`),
  };
  const formulario = { larguraMicrometros: 240_000, alturaMicrometros: 140_000 };
  await imprimirNoWindows('a.pdf', 'Epson "2"', formulario, 20_000, programas);
  // The script writes one argument per line, so the line breaks around the settings make the whole
  // argument match: an unexpected paperkind fails the test.
  const ajustes = `noscale,landscape${caso.usado ? `,paperkind=${caso.usado}` : ''}`;
  expect(readFileSync(path.join(pasta, 'visto'), 'utf8')).toContain(`\n${ajustes}\n`);
  rmSync(pasta, { recursive: true });
});

test('tells in words that Windows refused a printer, without the path of the program', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  // A4 skips the form lookup, so the failure comes from the printing step. The anchors reject any
  // message with more in it.
  await expect(imprimirNoWindows('falta.pdf', 'Laser que não há', 'A4', 20_000)).rejects.toThrow(
    /^A impressora recusou o documento$/,
  );
});

test('starts with Windows by a quoted command under the key of the user alone', () => {
  const chave = 'HKCU\\Software\\Microsoft\\Windows\\CurrentVersion\\Run';
  const comando = ['C:\\Program Files\\nodejs\\node.exe', 'C:\\PDV\\index.js', '--segundo-plano'];
  // Each part has its own quotes, or the space in "Program Files" would split the command.
  const linha = '"C:\\Program Files\\nodejs\\node.exe" "C:\\PDV\\index.js" "--segundo-plano"';
  const ligar = ['add', chave, '/v', 'Trelvo Balcao', '/t', 'REG_SZ', '/d', linha, '/f'];
  expect(argumentosDoInicio('Trelvo Balcao', comando)).toEqual(ligar);
  expect(argumentosDoInicio('Trelvo Balcao', false)).toEqual(['delete', chave, '/v', 'Trelvo Balcao', '/f']);
});

// Only the drive letter's case and the fragment after # are ignored; another drive is another
// page.
test('recognises its own page also when it was opened through "c:", in lower case', () => {
  const pedida = documentoDoEndereco('file:///c:/PDV/dist/renderer/index.html');
  expect(documentoDoEndereco('file:///C:/PDV/dist/renderer/index.html#inicio')).toBe(pedida);
  expect(documentoDoEndereco('file:///D:/PDV/dist/renderer/index.html')).not.toBe(pedida);
});
