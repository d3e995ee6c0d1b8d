/*
 * Tries the local backup on a real database and real folders, while the clock, the free space and
 * the log come from variables that a test can change. Each test gets a new database, folder and
 * service. The service reads the variables through closures, so a new value counts from its next
 * call on.
 */
import { mkdirSync, mkdtempSync, readdirSync, rmSync, utimesSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';
import Database from 'better-sqlite3';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { abrirBancoDeTeste, type BancoDeTeste } from '../../../testes/apoio/banco';
import type { Banco } from '../../dados/conexao';
import { gravarConfiguracao } from '../../dados/configuracao';
import { ServicoBackupLocal } from './backup-local';

const HORA = 3_600_000;
/**
 * 200 × 1024 × 1024. The service asks for more only when the database itself is larger than 100
 * MB.
 */
const MINIMO_LIVRE = 209_715_200;

let t: BancoDeTeste;
let documentos: string;
let agora: Date;
let livre: number;
/** By each file in the folder. */
let ocupado: number;
let log: string[];
let backup: ServicoBackupLocal;

beforeEach(() => {
  t = abrirBancoDeTeste();
  documentos = mkdtempSync(path.join(tmpdir(), 'pdv-documentos-'));
  // Months count from zero: this is 3 March, 09:05, hence the name `pdv-2025-03-03-0905.sqlite`.
  agora = new Date(2025, 2, 3, 9, 5);
  livre = MINIMO_LIVRE;
  ocupado = 0;
  log = [];
  backup = new ServicoBackupLocal(t.banco, documentos, 'Caixa: 1/2. ', {
    agora: () => agora,
    // Each file in the folder takes `ocupado` bytes, so deleting one frees room; at 0 the free
    // space doesn't depend on the files.
    espacoLivre: async () => livre - ocupado * arquivos().length,
    log: linha => void log.push(linha),
  });
});
afterEach(async () => {
  // Waits for a copy under way before its database is closed and its folder removed.
  await backup.parar();
  vi.useRealTimers();
  t.fechar();
  rmSync(documentos, { recursive: true, force: true });
});

const arquivos = () => readdirSync(backup.pasta).sort();
const dia = (numero: number) => `pdv-2025-02-${String(numero).padStart(2, '0')}-1200.sqlite`;
/**
 * Empty files will do: the service orders and deletes copies by name, without opening them.
 */
function comCopias(...nomes: string[]) {
  mkdirSync(backup.pasta, { recursive: true });
  for (const nome of nomes) writeFileSync(path.join(backup.pasta, nome), '');
}

test('keeps a whole copy under the minute in which it began', async () => {
  expect(await backup.estado()).toMatchObject({ ultimaCopiaEm: null, erro: null, emAndamento: false });
  gravarConfiguracao(t.banco, 'loja', 'antes');
  await backup.fazerAgora();
  gravarConfiguracao(t.banco, 'loja', 'depois');
  const [primeira, segunda] = [backup.fazerAgora(), backup.fazerAgora()];
  expect(backup.retrato().emAndamento).toBe(true);
  // The same object, not just an equal one: `retrato` builds a new one at each call, so two
  // separate copies would not pass.
  expect(await primeira).toBe(await segunda);
  expect(await primeira).toMatchObject({ ultimaCopiaEm: expect.any(String), erro: null, emAndamento: false });

  expect(backup.pasta).toBe(path.join(documentos, 'PDV-Backups', 'Caixa_ 1_2'));
  // The second copy fell in the same minute and took the place of the first.
  expect(arquivos()).toEqual(['pdv-2025-03-03-0905.sqlite']);
  const copia = new Database(path.join(backup.pasta, arquivos()[0]!), { readonly: true });
  expect(copia.pragma('integrity_check', { simple: true })).toBe('ok');
  // By this the program knows it again when it stands in the place of the database.
  expect(copia.pragma('journal_mode', { simple: true })).toBe('delete');
  expect(copia.prepare("SELECT valor FROM configuracao WHERE chave = 'loja'").pluck().get()).toBe('depois');
  copia.close();
});

test.each([
  ['the oldest', new Date(2025, 2, 3, 9, 5), 'pdv-2025-03-03-0905.sqlite', dia(1)],
  // The copy just made is the newest one whatever the clock says, and the latest date is the oldest.
  ['none of the new ones with a clock set back', new Date(2001, 0, 1), 'pdv-2001-01-01-0000.sqlite', dia(1)],
])('keeps fourteen copies and deletes %s', async (_, quando, nova, apagada) => {
  // Fourteen and the new one make fifteen, so one has to go. With the clock in 2001, the February
  // names are later than the new one and count as older, so the first of them goes and the new
  // copy stays.
  const antigas = Array.from({ length: 14 }, (_, indice) => dia(indice + 1));
  // Neither name has the form of a copy, so neither is counted or deleted.
  const alheios = ['.x.parcial', 'pdv-2025-02-01-1200.sqlite.txt'];
  comCopias(...antigas, ...alheios);
  agora = quando;
  expect((await backup.fazerAgora()).erro).toBeNull();
  expect(arquivos()).toEqual([...antigas, ...alheios, nova].filter(nome => nome !== apagada).sort());
});

test('leaves the last room on the disk to the sales, and says so until a copy succeeds', async () => {
  // One byte short; exactly the minimum, further down, is enough.
  livre = MINIMO_LIVRE - 1;
  const erro = 'Espaço livre insuficiente para backup (mínimo de 200 MB).';
  expect(await backup.fazerAgora()).toMatchObject({ erro, ultimaCopiaEm: null });
  expect([await backup.estado(), arquivos()]).toMatchObject([{ erro }, []]);
  expect(log).toEqual([`Backup local: ${erro}`]);
  livre = MINIMO_LIVRE;
  expect(await backup.fazerAgora()).toMatchObject({ erro: null });
});

// Four files lie there at one byte each. With room for 2, deleting the half copy and day 1 leaves
// two files and exactly the minimum. With room for 0, day 2 goes too and one byte is still
// lacking, but day 3 is the newest and stays.
test.each([
  [2, null, [dia(2), dia(3), 'pdv-2025-03-03-0905.sqlite']],
  [0, 'Espaço livre insuficiente para backup (mínimo de 200 MB).', [dia(3)]],
])('makes room with the oldest copies, never with the newest: room for %i', async (vagas, erro, ficam) => {
  comCopias('.0193c0de-0000-4000-8000-000000000000.parcial-journal', dia(1), dia(2), dia(3));
  [livre, ocupado] = [MINIMO_LIVRE + vagas, 1];
  expect((await backup.fazerAgora()).erro).toBe(erro);
  expect(arquivos()).toEqual(ficam);
});

test('tells why a copy failed, and what to do', async () => {
  // The service takes nothing but `name` from the database, so this much of one is enough.
  const danificado = { name: path.join(documentos, 'pdv.sqlite') } as Banco;
  writeFileSync(danificado.name, 'isto não é um banco de dados, nem de longe');
  const outro = new ServicoBackupLocal(danificado, documentos, 'Caixa 1', { log: () => {} });
  expect((await outro.fazerAgora()).erro).toBe(
    'O banco de dados está danificado e não se deixa copiar. Chame o suporte.',
  );
  expect(readdirSync(outro.pasta)).toEqual([]);
});

// This folder exists, and answers to whoever creates one in it that it doesn't.
test.skipIf(process.platform !== 'linux')(
  'says why where the system guards the folder of the documents',
  async () => {
    const guardado = new ServicoBackupLocal(t.banco, '/proc', 'Caixa 1', {
      agora: () => agora,
      log: () => {},
    });
    expect((await guardado.fazerAgora()).erro).toMatch('não deixa o programa gravar em /proc.');
  },
);

test('leaves no half copy where the name is taken', async () => {
  // A folder with something in it can't be replaced by a file. The error code depends on the
  // system.
  mkdirSync(path.join(backup.pasta, 'pdv-2025-03-03-0905.sqlite', 'ocupada'), { recursive: true });
  expect((await backup.fazerAgora()).erro).toMatch(/EISDIR|ENOTEMPTY|EPERM/);
  expect(arquivos()).toEqual(['pdv-2025-03-03-0905.sqlite']);
});

test('copies once more after closings that came during a copy', async () => {
  const copia = backup.fazerAgora();
  // The first of these closings starts the next copy when the current one ends, and the other two
  // join it: two files, not four.
  for (let vez = 0; vez < 3; vez++) backup.aposFechamento();
  // The name is worked out only after the service has waited for the disk, so the first copy is
  // named 0906 and the one that follows 0907.
  agora = new Date(2025, 2, 3, 9, 6);
  await copia;
  expect(backup.retrato().emAndamento).toBe(true);
  agora = new Date(2025, 2, 3, 9, 7);
  await backup.fazerAgora();
  expect([backup.retrato().emAndamento, arquivos().length]).toEqual([false, 2]);
});

test.each([
  ['none', null, 1],
  ['one of 11 h ago', 11, 0],
  ['one of 13 h ago', 13, 1],
  ['one of tomorrow', -24, 1],
])('looks half a minute after the start whether a copy is due: with %s', async (_, horas, novas) => {
  agora = new Date();
  if (horas !== null) {
    comCopias(dia(1));
    const quando = new Date(agora.getTime() - horas * HORA);
    // The age comes from the time of the file, not from its name, which here stays at 1 February.
    utimesSync(path.join(backup.pasta, dia(1)), quando, quando);
  }
  // Only the timers are false; the disk still takes real time. That is why the test waits for the
  // very `estado` call that the service made, and then one turn more for what follows it.
  vi.useFakeTimers({ toFake: ['setTimeout', 'setInterval', 'clearTimeout', 'clearInterval'] });
  const fazerAgora = vi.spyOn(backup, 'fazerAgora');
  const estado = vi.spyOn(backup, 'estado');
  backup.iniciar();
  backup.iniciar();
  vi.advanceTimersByTime(30_000);
  await estado.mock.results[0]!.value;
  await Promise.resolve();
  // A single call to `estado` shows that the second `iniciar` set no other timer.
  expect([estado.mock.calls.length, fazerAgora.mock.calls.length]).toEqual([1, novas]);
  // The regular copy comes six hours after the start, whatever the first look decided.
  vi.advanceTimersByTime(6 * HORA - 30_000);
  expect(fazerAgora).toHaveBeenCalledTimes(novas + 1);
});

test('finishes a copy before it stops, and begins no other', async () => {
  const copia = backup.fazerAgora();
  backup.aposFechamento();
  // From here on the copy is being written.
  await expect.poll(() => readdirSync(backup.pasta).length).toBe(1);
  // The service looks at whether it was stopped just before it copies, so stopping earlier would
  // leave no file. The copy asked for by the closing finds the service stopped and isn't made.
  await backup.parar();
  expect(arquivos()).toEqual(['pdv-2025-03-03-0905.sqlite']);
  await copia;
  expect(await backup.fazerAgora()).toMatchObject({ emAndamento: false, erro: null });
});

test('gives up a copy that would outlast the end of the program', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  let parada: Promise<void> | undefined;
  const lento = new ServicoBackupLocal(t.banco, documentos, 'lento', {
    log: () => {},
    // Asked for right before the copy begins.
    agora() {
      // Put off until the current step is over, so that the copy has been called when the stop
      // comes. The six seconds then pass at once, and the limit set by `parar` aborts the copy.
      queueMicrotask(() => {
        parada = lento.parar();
        vi.advanceTimersByTime(6000);
      });
      return agora;
    },
  });
  expect((await lento.fazerAgora()).erro).toBe('A cópia parou antes do fim.');
  await parada;
  expect(readdirSync(lento.pasta)).toEqual([]);
});
