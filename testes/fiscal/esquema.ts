import { spawnSync } from 'node:child_process';
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { fileURLToPath } from 'node:url';

const ESQUEMAS = fileURLToPath(new URL('./esquemas/', import.meta.url));

/** What an independent tool finds wrong in the documents against an official schema; empty when all are valid. */
export function errosNoEsquema(xmls: readonly string[], esquema = 'nfe_v4.00.xsd'): string {
  const erros = conferir('xmllint', ['--noout', '--nonet', '--schema', path.join(ESQUEMAS, esquema)], xmls);
  return erros.replace(/^.* validates\n/gm, '');
}

/** What another one finds wrong in the signatures over the elements of that name, each under that root. */
export function errosNaAssinatura(xmls: readonly string[], elemento: string, raizPem: string): string {
  return comArquivos([raizPem], ([raiz]) =>
    conferir('xmlsec1', ['--verify', '--id-attr:Id', elemento, '--trusted-pem', raiz!], xmls),
  );
}

function conferir(programa: string, argumentos: string[], xmls: readonly string[]): string {
  return comArquivos(xmls, arquivos => {
    const { status, stderr, error } = spawnSync(programa, [...argumentos, ...arquivos], {
      encoding: 'utf8',
      maxBuffer: 64 * 1024 * 1024,
    });
    if (error) throw error;
    return status === 0 ? '' : stderr || `${programa}: ${status}`;
  });
}

function comArquivos<T>(textos: readonly string[], usar: (arquivos: string[]) => T): T {
  const pasta = mkdtempSync(path.join(tmpdir(), 'pdv-esquema-'));
  try {
    const arquivos = textos.map((texto, i) => {
      const arquivo = path.join(pasta, `${i}.xml`);
      writeFileSync(arquivo, texto);
      return arquivo;
    });
    return usar(arquivos);
  } finally {
    rmSync(pasta, { recursive: true, force: true });
  }
}
