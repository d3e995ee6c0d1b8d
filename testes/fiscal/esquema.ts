import { spawnSync } from 'node:child_process';
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { fileURLToPath } from 'node:url';

const ESQUEMAS = fileURLToPath(new URL('./esquemas/', import.meta.url));

/** What an independent tool finds wrong in the documents against an official schema; empty when all are valid. */
export function errosNoEsquema(xmls: readonly string[], esquema = 'nfe_v4.00.xsd'): string {
  const pasta = mkdtempSync(path.join(tmpdir(), 'pdv-esquema-'));
  try {
    const arquivos = xmls.map((xml, i) => {
      const arquivo = path.join(pasta, `${i}.xml`);
      writeFileSync(arquivo, xml);
      return arquivo;
    });
    const argumentos = ['--noout', '--nonet', '--schema', path.join(ESQUEMAS, esquema), ...arquivos];
    const { status, stderr, error } = spawnSync('xmllint', argumentos, { encoding: 'utf8' });
    if (error) throw error;
    return status === 0 ? '' : stderr.replace(/^.* validates\n/gm, '');
  } finally {
    rmSync(pasta, { recursive: true, force: true });
  }
}
