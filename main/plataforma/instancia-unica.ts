import { createHash } from 'node:crypto';
import { mkdirSync, rmSync } from 'node:fs';
import { connect, createServer, type Server } from 'node:net';
import { tmpdir } from 'node:os';
import path from 'node:path';
import Database from 'better-sqlite3';
import type { InstanciaUnica } from './contrato';

/** Longest name of a Unix socket on every system, in bytes: a longer one is cut short without a word. */
const LIMITE_DO_CAMINHO = 100;
const ESPERA_RESPOSTA_MS = 2000;

/**
 * One process per data folder. A locked database file decides, since the system lets go of it however the
 * process ends; a socket in the folder carries the news of a second start to the first.
 */
export function criarInstanciaUnica(pasta: string): InstanciaUnica {
  let trava: Database.Database | null = null;
  let servidor: Server | null = null;
  return {
    async obter(aoSegundoInicio) {
      // It will hold customers, PINs and keys: nobody else on this computer reads them.
      mkdirSync(pasta, { recursive: true, mode: 0o700 });
      trava = travar(path.join(pasta, 'instancia.trava'));
      if (!trava) {
        await avisarPrimeira(enderecoDoAviso(pasta));
        return false;
      }
      const endereco = enderecoDoAviso(pasta);
      // Left by a process that was killed: the lock above shows that nobody listens there.
      if (process.platform !== 'win32') rmSync(endereco, { force: true });
      servidor = createServer(conexao => {
        conexao.on('error', () => {});
        conexao.end();
        aoSegundoInicio();
      });
      servidor.on('error', erro => console.error('O aviso de um segundo início não funciona:', erro));
      // It also keeps the process alive: with its window gone, nothing else would.
      servidor.listen(endereco);
      return true;
    },
    soltar() {
      servidor?.close();
      trava?.close();
      servidor = null;
      trava = null;
    },
  };
}

function travar(arquivo: string): Database.Database | null {
  const banco = new Database(arquivo, { timeout: 0 });
  try {
    banco.exec('BEGIN EXCLUSIVE');
    return banco;
  } catch (erro) {
    banco.close();
    if (erro instanceof Database.SqliteError && erro.code.startsWith('SQLITE_BUSY')) return null;
    throw erro;
  }
}

function enderecoDoAviso(pasta: string): string {
  const resumo = createHash('sha256').update(path.resolve(pasta)).digest('hex').slice(0, 24);
  if (process.platform === 'win32') return `\\\\.\\pipe\\pdv-${resumo}`;
  const naPasta = path.join(path.resolve(pasta), 'instancia.sock');
  return Buffer.byteLength(naPasta) <= LIMITE_DO_CAMINHO
    ? naPasta
    : path.join(tmpdir(), `pdv-${resumo}.sock`);
}

/** Nobody answers while the first one is still getting ready; it shows its window by itself then. */
function avisarPrimeira(endereco: string): Promise<void> {
  return new Promise(resolver => {
    const conexao = connect(endereco);
    conexao.setTimeout(ESPERA_RESPOSTA_MS, () => conexao.destroy());
    conexao.on('error', () => {});
    conexao.on('close', () => resolver());
    conexao.resume();
  });
}
