/*
 * Runs the raw delivery to a Windows printer on other systems, with a shell script in place of
 * PowerShell. The script records the environment, the bytes and its last argument in a temporary
 * folder, and the tests read them back from there.
 */
import { existsSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { enviarBrutoParaImpressora } from './impressao-windows';

/**
 * Quotes of both kinds and a command: pasted into the script text, this name would break it.
 */
const NOME = `Epson "2" 'da frente'; exit`;
let pasta: string;

/** Stands in for PowerShell: writes down what it was started with, then does this. */
function powershell(fim: string): void {
  // The empty loop leaves the last argument in its variable, which is the encoded script.
  const programa = `#!/bin/sh
printf '%s' "$PDV_IMPRESSORA" > "${pasta}/impressora"
printf '%s' "$PDV_ARQUIVO" > "${pasta}/arquivo"
cat "$PDV_ARQUIVO" > "${pasta}/bytes"
for ultimo; do :; done
printf '%s' "$ultimo" > "${pasta}/roteiro"
${fim}
`;
  writeFileSync(path.join(pasta, 'powershell.exe'), programa, { mode: 0o755 });
}
/**
 * Latin-1 maps each byte to one character, so 0xff survives the comparison.
 */
const recebido = (nome: string) => readFileSync(path.join(pasta, nome), 'latin1');

beforeEach(() => {
  pasta = mkdtempSync(path.join(tmpdir(), 'pdv-powershell-'));
  vi.stubEnv('PATH', `${pasta}:${process.env.PATH}`);
});
afterEach(() => {
  vi.unstubAllEnvs();
  rmSync(pasta, { recursive: true });
});

test.skipIf(process.platform === 'win32')(
  'hands the bytes to the spooler by name, and cleans up',
  async () => {
    powershell('exit 0');
    await enviarBrutoParaImpressora(NOME, Buffer.from([0x1b, 0x40, 0xff]), 'win32');
    expect([recebido('impressora'), recebido('bytes')]).toEqual([NOME, '\x1b@\xff']);
    const roteiro = Buffer.from(recebido('roteiro'), 'base64').toString('utf16le');
    expect(roteiro).toContain("pDocName = 'PDV DAV'");
    // Name and path travel in environment variables, never in the script text.
    expect(roteiro).not.toMatch(/da frente|pdv-bruto/);
    expect(existsSync(path.dirname(recebido('arquivo')))).toBe(false);

    powershell('echo " Nao abriu a impressora (erro 1801). " >&2; echo linha 2 >&2; exit 1');
    await expect(enviarBrutoParaImpressora(NOME, Buffer.from('a'), 'win32')).rejects.toThrow(
      /^Nao abriu a impressora \(erro 1801\)\.$/,
    );
    expect(existsSync(path.dirname(recebido('arquivo')))).toBe(false);
  },
);

test('refuses before it starts anything', async () => {
  await expect(enviarBrutoParaImpressora('Epson', Buffer.from('a'), 'linux')).rejects.toThrow(
    'só existe no Windows',
  );
  await expect(enviarBrutoParaImpressora(' ', Buffer.from('a'), 'win32')).rejects.toThrow(
    'Escolha a impressora',
  );
});
