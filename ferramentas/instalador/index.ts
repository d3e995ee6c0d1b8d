// Builds one set-up for Windows per edition, each in the folder that its update feed has:
// npm run instalador [trelvo-balcao ...]

import { execFileSync } from 'node:child_process';
import { statSync } from 'node:fs';
import path from 'node:path';
import { metadadosDoPrograma } from '../../main/edicao';
import { RAIZ } from '../preparar.mjs';
import { variantes } from './edicoes';
import { empacotar } from './empacotar';
import { montarPrograma } from './montar';
import { lerParteDoDono, oQueFalta, type ParteDoDono } from './parte-do-dono';

const SAIDA = path.join(RAIZ, 'instaladores');
const PROGRAMA = path.join(SAIDA, 'programa');

const manifesto = metadadosDoPrograma();
const doDono = parteDoDono();
const todas = variantes(String(manifesto.name));
const pedidas = process.argv.slice(2);
/**
 * Arguments are compared with the beginning of the set-up's file name, such as "trelvo-balcao".
 * Without arguments all variants are built, so the stop below is reached only when no given name
 * matches.
 */
const escolhidas = todas.filter(({ arquivo }) => pedidas.length === 0 || pedidas.includes(arquivo));
if (escolhidas.length === 0) {
  desistir(`Não existe: ${pedidas.join(', ')}. Há ${todas.map(({ arquivo }) => arquivo).join(', ')}.`);
}

// Signing and packing both take files from this folder, so it has to be complete first.
await montarPrograma(PROGRAMA);
// Signed before packing, because the set-ups carry copies of these two programs.
if (doDono.assinador) {
  for (const arquivo of ['pdv.exe', 'recursos/impressora.exe'])
    execFileSync(doDono.assinador, [path.join(PROGRAMA, arquivo)], { stdio: 'inherit' });
}
const opcoes = {
  ...doDono,
  versao: String(manifesto.version),
  programa: PROGRAMA,
  saida: SAIDA,
  compressao: 'lzma',
};
// The variants share the program folder but write under their own names, which lets them be packed
// together. Sizes are in millions of bytes: 48,600,000 shows as 49 MB.
for (const instalador of await Promise.all(escolhidas.map(variante => empacotar(variante, opcoes))))
  console.log(`${path.relative(RAIZ, instalador)} (${Math.round(statSync(instalador).size / 1e6)} MB)`);
for (const aviso of oQueFalta(doDono)) console.warn(aviso);

/**
 * Turns a thrown error into its bare message and exit code 1, before anything is built.
 */
function parteDoDono(): ParteDoDono {
  try {
    return lerParteDoDono(process.env, manifesto);
  } catch (erro) {
    return desistir((erro as Error).message);
  }
}

function desistir(motivo: string): never {
  console.error(motivo);
  process.exit(1);
}
