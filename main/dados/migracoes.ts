import { existsSync, readdirSync, readFileSync } from 'node:fs';
import path from 'node:path';
import { fileURLToPath } from 'node:url';
import { agoraIso } from '../util/identificadores';
import type { Banco } from './banco';

/** The build copies the folder beside the program, so that it stands beside this module there too. */
export function pastaMigracoes(): string {
  const pasta = path.join(path.dirname(fileURLToPath(import.meta.url)), 'migracoes');
  if (!existsSync(pasta)) throw new Error('Pasta de migrações não encontrada');
  return pasta;
}

/** Applies the files not yet recorded, each whole or not at all, and answers their names. */
export function aplicarMigracoes(banco: Banco, pasta = pastaMigracoes()): string[] {
  banco.exec(
    'CREATE TABLE IF NOT EXISTS migracao (versao INTEGER PRIMARY KEY, nome TEXT NOT NULL, aplicada_em TEXT NOT NULL)',
  );
  const aplicadas = new Set(banco.prepare('SELECT versao FROM migracao').pluck().all());
  const registrar = banco.prepare('INSERT INTO migracao (versao, nome, aplicada_em) VALUES (?, ?, ?)');
  const novas: string[] = [];
  for (const nome of readdirSync(pasta).sort()) {
    if (!nome.endsWith('.sql')) continue;
    if (!/^\d{3}/.test(nome)) throw new Error(`Migracao com nome invalido: ${nome}`);
    const versao = Number(nome.slice(0, 3));
    if (aplicadas.has(versao)) continue;
    const script = readFileSync(path.join(pasta, nome), 'utf8');
    banco
      .transaction(() => {
        banco.exec(script);
        registrar.run(versao, nome, agoraIso());
      })
      .immediate();
    novas.push(nome);
  }
  return novas;
}
