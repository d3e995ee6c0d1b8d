/*
 * Checks XML texts with two command-line tools, xmllint and xmlsec1, which must be installed. Both
 * checks write the texts to a temporary folder, run the tool on the files and answer one string
 * for each document, empty when it passed.
 */
import { spawnSync } from 'node:child_process';
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';

const ESQUEMAS = path.join(import.meta.dirname, '../esquemas');

/** Holds documents against an official schema, by its file's name; answers what is wrong with each, in order. */
export function errosNoEsquema(esquema: string, xmls: string[]): string[] {
  return comArquivos(xmls, arquivos => {
    const argumentos = ['--noout', '--nonet', '--schema', path.join(ESQUEMAS, esquema), ...arquivos];
    const { stderr } = executar('xmllint', argumentos);
    const linhas = stderr.split('\n');
    // One run covers the whole list, so each verdict is found by the file's path. A failure with
    // no line of its own answers the whole output.
    return arquivos.map(arquivo => {
      if (linhas.includes(`${arquivo} validates`)) return '';
      return linhas.filter(linha => linha.startsWith(arquivo)).join('\n') || stderr;
    });
  });
}

/** Verifies each document's signature over the element of that name, by a tool that knows nothing of this system. */
export function errosNaAssinatura(elemento: string, raizPem: string, xmls: string[]): string[] {
  return comArquivos([raizPem, ...xmls], ([raiz, ...arquivos]) =>
    arquivos.map(arquivo => {
      // One run for each document, so that the exit status speaks of that one alone.
      const argumentos = ['--verify', '--id-attr:Id', elemento, '--trusted-pem', raiz!, arquivo];
      const { status, stdout, stderr } = executar('xmlsec1', argumentos);
      return status === 0 ? '' : `${stdout}${stderr}` || 'sem resposta';
    }),
  );
}

function executar(programa: string, argumentos: string[]) {
  const feito = spawnSync(programa, argumentos, { encoding: 'utf8', maxBuffer: 64 * 1024 * 1024 });
  // `spawnSync` does not throw when the program is missing; it reports that here.
  if (feito.error) throw feito.error;
  return feito;
}

function comArquivos<T>(textos: string[], usar: (arquivos: string[]) => T): T {
  const pasta = mkdtempSync(path.join(tmpdir(), 'pdv-xml-'));
  try {
    const arquivos = textos.map((texto, i) => {
      const arquivo = path.join(pasta, `${i}.xml`);
      writeFileSync(arquivo, texto);
      return arquivo;
    });
    // `usar` must finish before it returns, since the folder is removed right after.
    return usar(arquivos);
  } finally {
    rmSync(pasta, { recursive: true, force: true });
  }
}
