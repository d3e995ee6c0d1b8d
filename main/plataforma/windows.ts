// What only Windows runs, kept as data so that tests elsewhere can read it.

import { readdirSync } from 'node:fs';
import { createRequire } from 'node:module';
import path from 'node:path';
import { executar } from '../hardware/executar';
import { acharFormulario } from '../hardware/formularios';
import type { PapelImpressao } from './contrato';

const responder = (comando: string) => [
  '-NoProfile',
  '-NonInteractive',
  '-Command',
  `[Console]::OutputEncoding = [Text.Encoding]::UTF8; ${comando}`,
];

export const LISTAR_IMPRESSORAS = responder('Get-Printer | ForEach-Object { $_.Name }');
/** Often moved to another disk, or into a folder that goes to the cloud. */
export const PASTA_DE_DOCUMENTOS = responder("[Environment]::GetFolderPath('MyDocuments')");

/** Over every other window. The text comes in the environment, where nothing in it can become a command. */
export const MOSTRAR_AVISO = [
  '-NoProfile',
  '-Command',
  'Add-Type -AssemblyName System.Windows.Forms; ' +
    "[void][Windows.Forms.MessageBox]::Show($env:PDV_AVISO, $env:PDV_TITULO, 'OK', 'Warning', 'Button1', 'DefaultDesktopOnly')",
];

const CHAVE_DE_INICIO = 'HKCU\\Software\\Microsoft\\Windows\\CurrentVersion\\Run';

/** Arguments of `reg` that write the command run at every login, or take it away. */
export function argumentosDoInicio(nome: string, comando: string[] | false): string[] {
  if (!comando) return ['delete', CHAVE_DE_INICIO, '/v', nome, '/f'];
  const linha = comando.map(parte => `"${parte}"`).join(' ');
  return ['add', CHAVE_DE_INICIO, '/v', nome, '/t', 'REG_SZ', '/d', linha, '/f'];
}

/** The silent PDF printer that comes with its package. */
export function programaDaImpressao(): string {
  const pasta = path.dirname(createRequire(import.meta.url).resolve('pdf-to-printer'));
  const programa = readdirSync(pasta).find(nome => nome.endsWith('.exe'));
  if (!programa) throw new Error(`Falta o programa de impressão em ${pasta}.`);
  return path.join(pasta, programa);
}

/**
 * This program knows no sizes of its own but A4: any other goes by the number of the printer's form, and without
 * one comes out on the form that the printer is set to. It would turn a wide page to fit an upright one; told not
 * to, it no longer looks for the form by itself.
 */
export function argumentosDaImpressao(
  arquivo: string,
  impressora: string,
  papel: PapelImpressao,
  formulario: number | 'FALTA' | null = null,
): string[] {
  const ajustes = ['noscale'];
  if (papel === 'A4') ajustes.push('paper=A4');
  else if (papel.larguraMicrometros > papel.alturaMicrometros) ajustes.push('landscape');
  if (typeof formulario === 'number') ajustes.push(`paperkind=${formulario}`);
  return ['-print-to', impressora, '-silent', '-print-settings', ajustes.join(), arquivo];
}

export async function imprimirNoWindows(
  arquivo: string,
  impressora: string,
  papel: PapelImpressao,
  limiteMs: number,
  programas: { impressor?: string; ajudante?: string } = {},
): Promise<void> {
  const formulario = papel === 'A4' ? null : await acharFormulario(impressora, papel, programas.ajudante);
  try {
    const argumentos = argumentosDaImpressao(arquivo, impressora, papel, formulario);
    await executar(programas.impressor ?? programaDaImpressao(), argumentos, {}, limiteMs);
  } catch (erro) {
    // Of a printer that was renamed or taken away it tells no more than the code it ends with.
    console.error(`A impressão em ${impressora} falhou:`, erro);
    throw new Error('A impressora recusou o documento');
  }
}
