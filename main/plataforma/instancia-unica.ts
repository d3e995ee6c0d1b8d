import { createHash } from 'node:crypto';
import { existsSync, mkdirSync, rmSync } from 'node:fs';
import { connect, createServer, type Server } from 'node:net';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { setTimeout } from 'node:timers/promises';
import Database from 'better-sqlite3';
import type { InstanciaUnica } from './contrato';

/** Longest name of a Unix socket on every system, in bytes: a longer one is cut short without a word. */
const LIMITE_DO_CAMINHO = 100;
const ABRIR = 'abrir';
const FECHAR = 'fechar';
const OUVIDO = 'ouvido';
const ESPERA_RESPOSTA_MS = 2000;
/** A first one that hears nobody is about to end, or is still getting ready and shows its window by itself. */
const ESPERA_PELA_PASTA_MS = 5000;
/** More than the program's own ceilings on its way out. */
const ESPERA_PELO_FIM_MS = 30_000;

/**
 * One process per data folder. A locked database file decides, since the system lets go of it however the
 * process ends; a socket in the folder carries the news of a second start to the first.
 */
export function criarInstanciaUnica(pasta: string): InstanciaUnica {
  let trava: Database.Database | null = null;
  let servidor: Server | null = null;
  return {
    async obter(aoSegundoInicio, aoPedirFim) {
      // It will hold customers, PINs and keys: nobody else on this computer reads them.
      mkdirSync(pasta, { recursive: true, mode: 0o700 });
      const endereco = enderecoDoAviso(pasta);
      const limite = performance.now() + ESPERA_PELA_PASTA_MS;
      while (!trava) {
        trava = travar(path.join(pasta, 'instancia.trava'));
        if (trava) break;
        if ((await avisarPrimeira(endereco, ABRIR)) || performance.now() > limite) return false;
        await setTimeout(50);
      }
      // Left by a process that was killed: the lock above shows that nobody listens there.
      if (process.platform !== 'win32') rmSync(endereco, { force: true });
      servidor = createServer(conexao => {
        conexao.on('error', () => {});
        conexao.once('data', pedido => {
          conexao.end(OUVIDO);
          if (pedido.toString() === FECHAR) aoPedirFim();
          else aoSegundoInicio();
        });
      });
      servidor.on('error', erro => console.error('O aviso de um segundo início não funciona:', erro));
      // It also keeps the process alive: with its window gone, nothing else would.
      servidor.listen(endereco);
      return true;
    },
    async fecharOutra() {
      const limite = performance.now() + ESPERA_PELO_FIM_MS;
      let ouvido = false;
      while (existsSync(pasta)) {
        const livre = travar(path.join(pasta, 'instancia.trava'));
        if (livre) {
          livre.close();
          break;
        }
        if (performance.now() > limite) return false;
        if (!ouvido) ouvido = await avisarPrimeira(enderecoDoAviso(pasta), FECHAR);
        await setTimeout(100);
      }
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

/** True when the first one heard it: a process that is ending still lets others connect. */
function avisarPrimeira(endereco: string, pedido: string): Promise<boolean> {
  return new Promise(resolver => {
    let ouvido = false;
    const conexao = connect(endereco, () => conexao.write(pedido));
    conexao.setTimeout(ESPERA_RESPOSTA_MS, () => conexao.destroy());
    conexao.on('error', () => {});
    conexao.on('data', () => {
      ouvido = true;
    });
    conexao.on('close', () => resolver(ouvido));
  });
}
