/*
 * Checks which program entregarAoSpooler runs, and with which arguments and environment. Shell
 * scripts stand in for both programs and append what they were given to one file, which is
 * compared at the end; Windows is skipped because they need /bin/sh.
 */
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { expect, test } from 'vitest';
import { entregarAoSpooler } from './spooler';

test.skipIf(process.platform === 'win32')(
  'prints through the program that the set-up brings, or through PowerShell without it',
  async () => {
    const pasta = mkdtempSync(path.join(tmpdir(), 'pdv-spooler-'));
    const visto = path.join(pasta, 'visto');
    const programa = (nome: string) => {
      const caminho = path.join(pasta, nome);
      writeFileSync(caminho, `#!/bin/sh\necho ${nome} "$@" "$PDV_IMPRESSORA" "$PDV_ARQUIVO" >> ${visto}`, {
        mode: 0o755,
      });
      return caminho;
    };
    const documento = { impressora: 'Térmica "1"', arquivo: 'a.prn' };
    const powershell: [string, string[]] = [programa('powershell'), ['-Command']];
    // Only a path so far: the first delivery finds no file there and goes to PowerShell.
    const ajudante = path.join(pasta, 'impressora.exe');
    await entregarAoSpooler('PDV DAV', documento, powershell, undefined, ajudante);
    // The script is created while the arguments are evaluated, so this call finds it.
    await entregarAoSpooler('PDV DAV', documento, powershell, undefined, programa('impressora.exe'));
    expect(readFileSync(visto, 'utf8').split('\n')).toEqual([
      'powershell -Command Térmica "1" a.prn',
      'impressora.exe PDV DAV Térmica "1" a.prn',
      '',
    ]);
    rmSync(pasta, { recursive: true });
  },
);
