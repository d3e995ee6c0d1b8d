/*
 * Runs a small store for `SEGUNDOS`, each computer a process with its own database, and keeps
 * breaking cables and killing processes. Each terminal but the server reaches the store through a
 * `Cabo`, which the test damages and mends, while `Terminal` starts, kills and questions the
 * process. Once all of them rest and the held words are delivered, the databases are read
 * directly: no quote may be sold twice, and the copies must come to agree with the server. Every
 * draw made here, the seeds of the processes included, comes from one `sortear`.
 */
import { type ChildProcess, spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { setTimeout as esperar } from 'node:timers/promises';
import { expect, test, vi } from 'vitest';
import { abrirConexao } from '../../main/dados/conexao';
import { sortearNoTeste } from '../apoio/semente';
import { Cabo, portaLivre } from './cabo';
import type { OrdemDoTerminal } from './terminal';

/** LOJA_SEGUNDOS=600 for a long day. */
const SEGUNDOS = Number(process.env.LOJA_SEGUNDOS) || 20;
const LONGO = SEGUNDOS > 60;
const PRAZO_PARA_CONCORDAR_MS = 40_000;
const CHAVE = 'A1B2C3';

/**
 * The server has to be first, as the test takes it from the head of the list. The names of the
 * counters matter too: `SITUACOES` knows their quotes by `balcao-`.
 */
const PAPEIS: [string, OrdemDoTerminal['papel']][] = [
  ['servidor', 'SERVIDOR'],
  ['balcao-1', 'BALCAO'],
  ['balcao-2', 'BALCAO'],
  ['balcao-3', 'BALCAO'],
  ['caixa-1', 'CAIXA'],
  ['caixa-2', 'CAIXA'],
];

/**
 * One computer across all its starts. The process changes with each `ligar`, while the database
 * file and the cable stay, as after a power cut.
 */
class Terminal {
  private processo: ChildProcess | null = null;
  private erros = '';

  constructor(
    private readonly ordem: Omit<OrdemDoTerminal, 'semente'>,
    readonly cabo: Cabo | null,
  ) {}

  async ligar(semente: number): Promise<void> {
    const programa = path.join(import.meta.dirname, 'terminal.ts');
    const ordem = JSON.stringify({ ...this.ordem, semente });
    this.processo = spawn(process.execPath, ['--import', 'tsx', programa, ordem], { stdio: 'pipe' });
    this.processo.stderr!.on('data', dados => (this.erros += dados));
    await this.ouvir('pronto');
  }

  async cair(): Promise<void> {
    // Listens before the kill, so that the end can't be missed.
    const fim = once(this.processo!, 'close');
    this.processo!.kill('SIGKILL');
    const [, sinal] = await fim;
    // Another ending means that the process had stopped before the kill reached it, which is a
    // failure of the program and not of the test's making.
    if (sinal !== 'SIGKILL') this.reclamar();
  }

  /** No new task, while what runs by itself goes on. */
  async descansar(): Promise<void> {
    // Listens before asking, so a quick answer isn't lost. The word comes when the running task is
    // over.
    const parado = this.ouvir('parado');
    this.processo!.stdin!.write('descansar\n');
    await parado;
  }

  /**
   * Waits for a word on the output, or throws with the collected errors if the process ends first.
   * Once the word is heard, `fim` stays pending until a later `cair` ends the process, and its
   * rejection then means nothing.
   */
  private async ouvir(palavra: string): Promise<void> {
    const { stdout } = this.processo!;
    const fim = once(this.processo!, 'close').then(() => this.reclamar());
    const dita = new Promise<void>(resolver =>
      stdout!.on('data', dados => String(dados).includes(palavra) && resolver()),
    );
    await Promise.race([dita, fim]);
    fim.catch(() => {});
  }

  private reclamar(): never {
    throw new Error(`${this.ordem.nome} parou sozinho: ${this.erros}`);
  }

  ler<Linha>(sql: string): Linha[] {
    const banco = abrirConexao(this.ordem.caminho);
    try {
      return banco.prepare<[], Linha>(sql).all();
    } finally {
      banco.close();
    }
  }
}

interface Copia {
  id: string;
  situacao: string;
  deBalcao: 0 | 1;
}

/** What the terminals make of each quote, by their own tables: a lock is a register's business while it lives. */
const SITUACOES = `SELECT id, terminal_origem_id LIKE 'balcao-%' AS deBalcao,
    iif(status IN ('FINALIZADO', 'DESCARTADO'), status, 'ABERTO') AS situacao
  FROM pedido_salvo WHERE origem = 'BALCAO' ORDER BY id`;

/**
 * Same columns and order as the `vendas` of the test, so the two lists can be compared as they
 * are.
 */
const VENDIDOS = `SELECT id, total_centavos AS total FROM pedido_salvo
  WHERE origem = 'BALCAO' AND status = 'FINALIZADO' ORDER BY id`;

/** At the terminal itself. */
const GRAVADOS = `SELECT payload ->> 'id' AS id FROM fila_envio WHERE tipo = 'PEDIDO_SALVO'`;

test(
  'loses no quote and sells none twice, whatever breaks, and agrees on all of them once the network is back',
  async () => {
    const sortear = sortearNoTeste();
    const pasta = mkdtempSync(path.join(tmpdir(), 'pdv-loja-'));
    const porta = await portaLivre();
    const terminais: Terminal[] = [];
    try {
      for (const [nome, papel] of PAPEIS) {
        const cabo = papel === 'SERVIDOR' ? null : new Cabo(porta);
        const ordem = {
          ...{ nome, papel, porta, chave: CHAVE },
          caminho: path.join(pasta, `${nome}.sqlite`),
          servidor: (await cabo?.esticar()) ?? '',
          pausaMs: SEGUNDOS * 2,
          cicloMs: LONGO ? 20_000 : 1000,
        };
        terminais.push(new Terminal(ordem, cabo));
      }
      const [servidor, ...outros] = terminais as [Terminal, ...Terminal[]];
      // The server must be up before the others: a counter links itself to it at its first start,
      // and ends with an error if that fails.
      await servidor.ligar(sortear(1_000_000));
      await Promise.all(outros.map(terminal => terminal.ligar(sortear(1_000_000))));

      const fim = Date.now() + SEGUNDOS * 1000;
      while (Date.now() < fim) {
        await esperar(sortear(SEGUNDOS * 50));
        const terminal = terminais[sortear(terminais.length)]!;
        // Two rounds in three damage the network, and so does every round that picks the server,
        // which has no cable. With 20 seconds the rest before is under 1 second and the damage
        // lasts under 2.
        if (sortear(3) || !terminal.cabo) {
          for (const { cabo } of outros) if (!sortear(2)) cabo!.estragar(sortear);
          await esperar(sortear(SEGUNDOS * 100));
          for (const { cabo } of outros) {
            cabo!.consertar();
            // What was held comes after newer words, or only once the day is over.
            if (sortear(2)) setTimeout(() => void cabo!.entregar(), sortear(SEGUNDOS * 100));
          }
        }
        // Comes after the cables are mended, but words held by a slow one may still be on their
        // way while the terminal is down.
        if (!sortear(2)) {
          await terminal.cair();
          await terminal.ligar(sortear(1_000_000));
        }
      }
      await Promise.all(terminais.map(terminal => terminal.descansar()));
      // After the rest, so nothing new is written while the server hears the last old words.
      await Promise.all(outros.map(({ cabo }) => cabo!.entregar()));

      const vendas = terminais
        .flatMap(terminal =>
          terminal.ler<{ id: string; total: number }>(
            `SELECT origem_pedido_id AS id, total_centavos AS total FROM venda
             WHERE status = 'FINALIZADA' AND origem_pedido_id IS NOT NULL`,
          ),
        )
        .sort((a, b) => (a.id < b.id ? -1 : 1));
      const vendidos = vendas.map(({ id }) => id);
      // A quote sold at two registers, or twice at one, would be in the list twice.
      expect(vendidos).toEqual([...new Set(vendidos)]);
      // Without a single sale the comparisons below would prove little.
      expect(vendidos.length).toBeGreaterThan(0);
      // The cycles of the terminals go on while they rest and bring the agreement about, so the
      // check is repeated until it holds. `vendas` is read just once, as no new sale can come.
      await vi.waitFor(
        () => {
          const naLoja = servidor.ler<Copia>(SITUACOES);
          expect(servidor.ler(VENDIDOS)).toEqual(vendas);
          const copias = outros.flatMap(terminal => terminal.ler<Copia>(SITUACOES));
          // A quote that the server doesn't have gives `undefined` here and fails the comparison.
          expect(copias).toEqual(copias.map(({ id }) => naLoja.find(dav => dav.id === id)));
          // What a counter gave up, or lost with its power, must not wait for a customer, unless somebody went on with it.
          const gravados = new Set(
            [...copias, ...servidor.ler<{ id: string }>(GRAVADOS)].map(({ id }) => id),
          );
          const esquecidos = naLoja.filter(
            ({ id, situacao, deBalcao }) => situacao === 'ABERTO' && deBalcao && !gravados.has(id),
          );
          expect(esquecidos).toEqual([]);
        },
        { timeout: PRAZO_PARA_CONCORDAR_MS, interval: 500 },
      );
    } finally {
      for (const terminal of terminais) {
        terminal.cabo?.recolher();
        // A terminal that never started or stopped by itself must not keep the others running, nor
        // hide the failure that led here.
        await terminal.cair().catch(() => {});
      }
      rmSync(pasta, { recursive: true, force: true });
    }
  },
  (SEGUNDOS + 180) * 1000,
);
