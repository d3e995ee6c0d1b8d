// The long run: VENDAS=2000 npx vitest run --project regras testes/queda/notas.test.ts
// SEMENTE repeats the draws of an earlier one.
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { writeFileSync } from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import path from 'node:path';
import { setTimeout as esperar } from 'node:timers/promises';
import { expect, test } from 'vitest';
import { aplicarSeed } from '../../main/dados/seed';
import { abrirBancoDeTeste } from '../apoio/banco';
import { criarSorteio } from '../apoio/sorteio';
import { type FalhaDeRede, iniciarSefaz } from '../sefaz';
import { criarCertificados } from '../sefaz/certificados';
import { CNPJ_DA_LOJA, prepararTerminal } from '../sefaz/terminal';
import { RelogioComum } from './relogio';

/**
 * A short run by default; more than 100 sales switches to the long run, with children that may
 * live longer before the kill.
 */
const VENDAS = Number(process.env.VENDAS ?? 50);
/**
 * Twice this bounds the sales that are awaited before a kill: 1 to 24 in a short run, 1 to 40 in
 * three rounds out of four of a long one.
 */
const VENDAS_ATE_CAIR = VENDAS > 100 ? 20 : 12;
const SEMENTE = Number(process.env.SEMENTE ?? Date.now() % 1_000_000);

/**
 * One sequence feeds the faults, the lost answers, the seeds of the children and the moments of
 * the kills, so a draw added anywhere shifts those after it.
 */
const sortear = criarSorteio(SEMENTE);

/** What meets a connection, in a thousand; the others find everything in order. */
const FALHAS: [vezes: number, falha: FalhaDeRede][] = [
  [100, { tipo: 'SEM_CONEXAO' }],
  [80, { tipo: 'ENVIA_E_SOME' }],
  [80, { tipo: 'PERDE_PEDIDO' }],
  [5, { tipo: 'ENVIA_E_SOME', calado: true }],
  [5, { tipo: 'PERDE_PEDIDO', calado: true }],
  [20, { tipo: 'REJEITA', codigo: 778 }],
  [10, { tipo: 'REJEITA', codigo: 228 }],
  [1, { tipo: 'REJEITA', codigo: 656 }],
  [20, { tipo: 'PARALISADO' }],
];
const ATRASO_DA_CONSULTA_MS = 5 * 60_000;

const falhas: Record<string, number> = {};
let semRede = 0;
function sortearFalha(): FalhaDeRede | null {
  // Besides single faults there are outages: one draw in 150 starts one, and then this connection
  // and up to 24 more in a row find no network.
  if (semRede === 0 && sortear(150) === 0) semRede = 1 + sortear(25);
  // An outage takes its fault by position, so SEM_CONEXAO has to stay first in the list.
  const falha = semRede > 0 ? FALHAS[0]![1] : umaFalha(sortear(1000));
  if (semRede > 0) semRede--;
  // The key of the tally reads like 'REJEITA 778' or 'PERDE_PEDIDO calado'; a part that the fault
  // lacks is falsy and gets filtered out.
  const nome = falha
    ? [falha.tipo, 'codigo' in falha && falha.codigo, falha.calado && 'calado'].filter(Boolean).join(' ')
    : 'nenhuma';
  falhas[nome] = (falhas[nome] ?? 0) + 1;
  return falha;
}

function umaFalha(vez: number): FalhaDeRede | null {
  // Each weight takes its slice off the draw: 150 is past the first 100, becomes 50 and falls
  // within the next 80, which gives ENVIA_E_SOME. The weights add up to 321, so draws from 321 to
  // 999 bring no fault.
  for (const [vezes, falha] of FALHAS) {
    if (vez < vezes) return falha;
    vez -= vezes;
  }
  return null;
}

/** Keeps the last state of every note that came up; loses one answer in ten. */
async function abrirRetaguarda() {
  const notas = new Map<string, { status: string; chaveAcesso: string | null }>();
  const servidor = createServer(async (pedido, resposta) => {
    const partes: Buffer[] = [];
    for await (const parte of pedido) partes.push(parte);
    const nota = JSON.parse(Buffer.concat(partes).toString());
    // Stored before the answer may be dropped: the sender cannot tell that the note arrived, and
    // sending it again just replaces the entry of that sale.
    notas.set(nota.vendaId, nota);
    if (sortear(10) === 0) resposta.destroy();
    else resposta.end('{}');
  });
  // Port 0 lets the system pick a free one, which address() can tell only once the server is
  // listening.
  await once(servidor.listen(0, '127.0.0.1'), 'listening');
  return { notas, url: `http://127.0.0.1:${(servidor.address() as AddressInfo).port}`, servidor };
}

test(
  'ends every note as the tax authority has it, whatever fails on the way',
  async () => {
    console.log(`${VENDAS} vendas, semente ${SEMENTE}`);
    const { banco, caminho, fechar } = abrirBancoDeTeste();
    const arquivoDoRelogio = `${caminho}.relogio`;
    // The lead of the clock is the size of this file, so it must exist before the first reading;
    // empty means no lead.
    writeFileSync(arquivoDoRelogio, '');
    const relogio = new RelogioComum(arquivoDoRelogio);
    const agora = () => new Date(Date.now() + relogio.adiantadoMs);
    // From tomorrow's early morning on, so that no run meets the end of a day.
    relogio.avancar(Math.round((new Date().setHours(24 + 5, 0, 0, 0) - Date.now()) / 1000));
    const sefaz = await iniciarSefaz({ certificados: criarCertificados(CNPJ_DA_LOJA), relogio: agora });
    const retaguarda = await abrirRetaguarda();
    aplicarSeed(banco);
    prepararTerminal(banco, sefaz, agora());
    banco.prepare('UPDATE identidade_terminal SET url_retaguarda = ?').run(retaguarda.url);

    // Starts a child on the shared database and clock file. The caller gets the very array that
    // the stdout listener fills, so its length grows while the caller waits; the errors come
    // through a function because that string is replaced with each chunk.
    const ligar = (modo = 'vender') => {
      const programa = path.join(import.meta.dirname, 'emitir.ts');
      const argumentos = [caminho, sortear(1_000_000), arquivoDoRelogio, modo].map(String);
      const processo = spawn(process.execPath, ['--import', 'tsx', programa, ...argumentos], {
        stdio: ['ignore', 'pipe', 'pipe'],
      });
      const vendas: number[] = [];
      let erros = '';
      processo.stdout.on('data', dados => vendas.push(...String(dados).trim().split('\n').map(Number)));
      processo.stderr.on('data', dados => (erros += dados));
      return { processo, vendas, fim: once(processo, 'close'), erros: () => erros };
    };

    try {
      sefaz.roteiro = sortearFalha;
      sefaz.autoridade.atrasoDaConsultaMs = ATRASO_DA_CONSULTA_MS;
      const confirmadas: number[] = [];
      let quedas = 0;
      while (confirmadas.length < VENDAS) {
        const { processo, vendas, fim, erros } = ligar();
        // In a long run some live for an hour and more: only then can a note be given up that never arrived.
        const ate = 1 + sortear(VENDAS > 100 && sortear(4) === 0 ? 400 : 2 * VENDAS_ATE_CAIR);
        // The race with the end keeps a child that dies by itself from leaving this loop waiting
        // for output that will not come.
        while (vendas.length < ate && processo.exitCode === null)
          await Promise.race([once(processo.stdout, 'data'), fim]);
        // A random pause of less than 300 ms lets the kill fall at any step of the work that
        // follows a confirmed sale.
        await esperar(sortear(300));
        processo.kill('SIGKILL');
        // 'close' comes after the pipes have drained, so the numbers printed just before the kill
        // are in the array by now. A child that exited by itself shows no signal here.
        const [, sinal] = await fim;
        if (sinal !== 'SIGKILL') throw new Error(`Parou de vender sozinho: ${erros()}`);
        confirmadas.push(...vendas);
        quedas++;
        // Nothing here prints: what waits for paper would only be tried again and again.
        banco.prepare(`UPDATE fila_impressao SET status = 'IMPRESSO'`).run();
        // One round in three moves the clock by 0 to 11 minutes, so some jumps pass the five
        // minutes of the query delay and others stay within it.
        if (sortear(3) === 0) relogio.avancar(sortear(12) * 60);
      }
      // The last child meets no scripted fault and has to settle what the killed ones left behind,
      // though the back office still drops one answer in ten.
      sefaz.roteiro = null;
      const { fim, erros } = ligar('acertar');
      expect([await fim, erros()]).toEqual([[0, null], '']);

      const vendidas = banco.prepare('SELECT numero_local FROM venda').pluck().all();
      // There may be more sales than confirmed ones: a kill can fall between the commit and the
      // printing of the number.
      expect(vendidas).toEqual(expect.arrayContaining(confirmadas));
      // The left join keeps a sale without a note, with nulls in its place, so that it fails the
      // comparisons below instead of dropping out of sight.
      const notas = banco
        .prepare(
          `SELECT v.id AS vendaId, n.numero, n.status, n.chave_acesso AS chave, n.protocolo,
             (SELECT count(*) FROM fila_impressao f WHERE f.documento = 'DANFE NFC-e ' || n.numero) AS danfes
           FROM venda v LEFT JOIN nota_fiscal_consumidor n ON n.venda_id = v.id`,
        )
        .all() as Record<'vendaId' | 'numero' | 'status' | 'chave' | 'protocolo' | 'danfes', unknown>[];

      const porChave = (a: unknown[], b: unknown[]) => String(a[0]).localeCompare(String(b[0]));
      // Equality works both ways: it catches a note that the authority holds and the register does
      // not know, as well as one that only the register believes in.
      expect(
        notas.map(nota => [nota.chave, nota.numero, nota.protocolo, nota.status]).sort(porChave),
      ).toEqual(
        [...sefaz.autoridade.notas.values()]
          .map(nota => [
            nota.chaveAcesso,
            nota.numero,
            nota.protocolo,
            nota.cancelamento ? 'CANCELADA' : 'AUTORIZADA',
          ])
          .sort(porChave),
      );
      // Zero would be a note whose paper was lost, two a note printed again after a fall.
      expect(notas.filter(({ danfes }) => danfes !== 1)).toEqual([]);
      expect(sefaz.autoridade.consumo.bloqueios).toBe(0);
      // A number that came with a second key.
      expect(sefaz.chamadas.filter(({ resposta }) => resposta?.includes('<cStat>539<'))).toEqual([]);
      expect(notas.map(({ vendaId, status, chave }) => [vendaId, status, chave])).toEqual(
        notas.map(({ vendaId }) => {
          const subida = retaguarda.notas.get(String(vendaId));
          return [vendaId, subida?.status, subida?.chaveAcesso];
        }),
      );
      console.log({ vendas: notas.length, quedas, falhas });
    } finally {
      // close() alone waits for the connections still open; the next call ends them.
      retaguarda.servidor.close();
      retaguarda.servidor.closeAllConnections();
      await sefaz.fechar();
      fechar();
    }
  },
  180_000 + VENDAS * 2000,
);
