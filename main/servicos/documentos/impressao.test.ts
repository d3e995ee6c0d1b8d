/*
 * Drives the print queue against a test database and a printer whose behaviour a test can swap
 * midway. A document is stored as a row, attempted, and then noted as printed or put off; the
 * tests read the rows, the events for the back office and what reached the paper. A fake clock
 * moves the retries and the timestamps together, except in the last test, which talks to a
 * simulated network printer in real time.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { abrirBancoDeTeste, type BancoDeTeste } from '../../../testes/apoio/banco';
import { ImpressoraDeTeste } from '../../../testes/impressora/impressora-de-teste';
import { emTransacao } from '../../dados/conexao';
import { gravarConfiguracao } from '../../hardware/configuracao';
import { type ComandoImpressora, ID_IMPRESSORA, ImpressoraTermicaStub } from '../../hardware/dispositivos';
import { RegistroDispositivos } from '../../hardware/registro';
import { ServicoFilaEnvio } from '../ligacao-retaguarda/fila-envio';
import { ServicoImpressao } from './impressao';

let teste: BancoDeTeste;
let fila: ServicoFilaEnvio;
let servico: ServicoImpressao;
const saiu: string[] = [];
/**
 * Looked up at every attempt, so a new value counts from the next attempt on, even for a document
 * already waiting.
 */
let imprimirNoPapel: (documento: string) => Promise<void>;

class ImpressoraDobravel extends ImpressoraTermicaStub {
  override async executar(comando: ComandoImpressora) {
    // A rejection here leaves executar before the stub is reached, which the queue sees as a
    // failed print.
    if (comando.tipo === 'imprimir') await imprimirNoPapel(comando.documento);
    return super.executar(comando);
  }
}

const semPapel = async () => {
  throw new Error('Acabou o papel');
};
const comPapel = async (documento: string) => {
  saiu.push(documento);
};

beforeEach(async () => {
  vi.useFakeTimers({ now: new Date('2026-03-01T12:00:00.000Z') });
  teste = abrirBancoDeTeste();
  fila = new ServicoFilaEnvio(teste.banco, 'org', 'disp');
  const impressora = new ImpressoraDobravel();
  await impressora.abrir();
  servico = new ServicoImpressao(teste.banco, { impressora }, fila);
  saiu.length = 0;
  imprimirNoPapel = comPapel;
});
afterEach(() => {
  // Needs no await: the service sets its stop flag and clears its timer before it first waits, so
  // no retry starts on the closed database.
  servico.encerrar();
  teste.fechar();
  vi.useRealTimers();
  vi.restoreAllMocks();
});

const trabalhos = () =>
  teste.banco
    .prepare('SELECT documento, status, tentativas, erro FROM fila_impressao ORDER BY rowid')
    .raw()
    .all();
const avisos = () =>
  fila.proximoLote().map(({ payload }) => {
    const { status, tentativas, impressoEm } = payload as Record<string, unknown>;
    return [status, tentativas, impressoEm !== null];
  });

test('tells nobody of a document that printed at once', async () => {
  expect(await servico.imprimir('Cupom', 'texto')).toBe('texto');
  expect(trabalhos()).toEqual([['Cupom', 'IMPRESSO', 0, null]]);
  expect(avisos()).toEqual([]);
});

test('tries a document again until it prints, and tells the back office', async () => {
  imprimirNoPapel = semPapel;
  await servico.imprimir('Cupom', 'texto');
  await vi.advanceTimersByTimeAsync(5_000);
  imprimirNoPapel = comPapel;
  // The first retry fails at 5 s and the next wait is 15 s, so the document is due at 20 s. At 19
  // s nothing may have come out. The successful attempt doesn't raise the count, which stays at 2.
  await vi.advanceTimersByTimeAsync(14_000);
  expect(saiu).toEqual([]);
  await vi.advanceTimersByTimeAsync(1_000);
  expect(trabalhos()).toEqual([['Cupom', 'IMPRESSO', 2, 'Acabou o papel']]);
  expect(avisos()).toEqual([
    ['PENDENTE', 1, false],
    ['PENDENTE', 2, false],
    ['IMPRESSO', 2, true],
  ]);
});

test('gives up on a document after twenty attempts, until somebody asks for it', async () => {
  const horas: number[] = [];
  imprimirNoPapel = async () => {
    horas.push(Date.now());
    await semPapel();
  };
  await servico.imprimir('Cupom', 'texto');
  // Twenty attempts have 19 waits between them: 5 + 15 + 30 + 60 + 15 × 120 = 1910 s, well within
  // the hour. The rest of the hour shows that no further attempt follows.
  await vi.advanceTimersByTimeAsync(3_600_000);
  const esperas = horas.slice(1).map((hora, i) => (hora - horas[i]!) / 1000);
  expect(esperas).toEqual([5, 15, 30, 60, ...Array(15).fill(120)]);
  expect(trabalhos()).toEqual([['Cupom', 'ERRO', 20, 'Acabou o papel']]);
  expect(avisos().at(-1)).toEqual(['ERRO', 20, false]);

  imprimirNoPapel = comPapel;
  // The reprint is a new row of its own. The row in ERRO stays as it is, since the queue picks up
  // PENDENTE alone.
  expect(await servico.reimprimirUltimo()).toBe('texto\n*** REIMPRESSÃO ***');
  expect(saiu).toEqual(['Cupom (reimpressão)']);
});

test('prints what a power cut left in the order of the sales, one at a time', async () => {
  // A stopped service still stores documents but prints none, which leaves the rows as a power cut
  // would.
  servico.encerrar();
  for (const documento of ['1', '2', '3']) await servico.imprimir(documento, '');
  expect(saiu).toEqual([]);

  let aoMesmoTempo = 0;
  imprimirNoPapel = async documento => {
    expect(++aoMesmoTempo).toBe(1);
    await vi.advanceTimersByTimeAsync(10);
    // Stored while a pass is running: this call starts no second pass, and the running one finds
    // the row after 2 and 3, which are older.
    if (documento === '1') void servico.imprimir('4', '');
    aoMesmoTempo--;
    saiu.push(documento);
  };
  servico.iniciar();
  await vi.waitFor(() => expect(saiu).toEqual(['1', '2', '3', '4']));
});

test('stores a document on the transaction of the caller, and prints it once that is written', async () => {
  const vender = (documento: string, falha?: Error) =>
    emTransacao(teste.banco, () => {
      servico.guardar(documento, '');
      if (falha) throw falha;
    });
  vender('1');
  // The pass starts in a microtask, so straight after the commit the row is still untouched.
  expect(trabalhos()).toEqual([['1', 'PENDENTE', 0, null]]);
  // The rollback takes the row along. The microtask queued for it still runs, but finds no second
  // document.
  expect(() => vender('2', new Error('disco cheio'))).toThrow('disco cheio');
  vender('3');
  await vi.waitFor(() => expect(saiu).toEqual(['1', '3']));
  expect(trabalhos()).toHaveLength(2);
});

test('holds nobody for more than three seconds when a printer hangs', async () => {
  let soltar = () => {};
  imprimirNoPapel = () => new Promise(pronto => (soltar = pronto));
  const impresso = servico.imprimir('Cupom', 'texto');
  await vi.advanceTimersByTimeAsync(3_000);
  expect(await impresso).toBe('texto');
  expect(trabalhos()).toEqual([['Cupom', 'PENDENTE', 0, null]]);
  // The caller has long had its answer, but the pass is still waiting at the printer and notes the
  // result by itself.
  soltar();
  await vi.advanceTimersByTimeAsync(0);
  expect(trabalhos()).toEqual([['Cupom', 'IMPRESSO', 0, null]]);
});

test('prints a document only once, even if the database fails to note it', async () => {
  const erro = vi.spyOn(console, 'error').mockImplementation(() => {});
  // Storing is an INSERT and still works; noting the result is an UPDATE and fails. The document
  // is then on paper while its row says PENDENTE.
  teste.banco.exec(`CREATE TEMP TRIGGER falha BEFORE UPDATE ON main.fila_impressao
    BEGIN SELECT RAISE(ABORT, 'disco cheio'); END`);
  await servico.imprimir('Cupom', 'texto');
  expect(erro).toHaveBeenCalledOnce();
  teste.banco.exec('DROP TRIGGER falha');
  // The pass after the error first writes down what is already on paper, before it looks for the
  // next row. In the opposite order the cupom would come out twice.
  await vi.advanceTimersByTimeAsync(5_000);
  expect(trabalhos()).toEqual([['Cupom', 'IMPRESSO', 0, null]]);
  expect(saiu).toEqual(['Cupom']);
});

test('writes a state and its event together or not at all', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  // The event is queued inside the transaction that updates the row, so this error also undoes the
  // new count, and the row still shows 0 attempts.
  vi.spyOn(fila, 'enfileirar').mockImplementation(() => {
    throw new Error('disco cheio');
  });
  imprimirNoPapel = semPapel;
  await servico.imprimir('Cupom', 'texto');
  expect(trabalhos()).toEqual([['Cupom', 'PENDENTE', 0, null]]);
});

test('prints what waits on time, even if the clock is set back', async () => {
  imprimirNoPapel = semPapel;
  await servico.imprimir('Cupom', 'texto');
  // The retry is stored for 12:00:05 on 1 March, now three months ahead. The queue takes an
  // instant more than 120 s away as due, because it never puts anything off for longer.
  vi.setSystemTime(new Date('2025-12-01T12:00:00.000Z'));
  imprimirNoPapel = comPapel;
  await vi.advanceTimersByTimeAsync(5_000);
  expect(saiu).toEqual(['Cupom']);
});

test('reprints what came last, also after the clock was set back', async () => {
  await servico.imprimir('Ontem', 'ontem');
  vi.setSystemTime(new Date('2025-12-01T12:00:00.000Z'));
  // This row has the earlier timestamp but the higher rowid, and the rowid decides what came last.
  await servico.imprimir('Cupom', 'texto');
  expect(await servico.reimprimirUltimo()).toBe('texto\n*** REIMPRESSÃO ***');
});

test('notes the document at the printer before the program ends, and hangs for none', async () => {
  let soltar = () => {};
  imprimirNoPapel = () => new Promise(pronto => (soltar = pronto));
  void servico.imprimir('Cupom', 'texto');
  const fim = servico.encerrar();
  // The printer was already reached when imprimir returned its promise, so this releases the real
  // attempt, and the shutdown waits until it is noted.
  soltar();
  await fim;
  expect(trabalhos()).toEqual([['Cupom', 'IMPRESSO', 0, null]]);

  servico.iniciar();
  void servico.imprimir('Segundo', 'texto');
  const outroFim = servico.encerrar();
  // This document is never released, so the shutdown gives up at its limit of 3 s.
  await vi.advanceTimersByTimeAsync(3_000);
  await outroFim;
});

test('marks a reprinted closing once, and leaves out the movements of its first print', async () => {
  const fechamento = 'FECHAMENTO DE CAIXA\nSessão: abc';
  const anexo = '\nMovimentos depois do fechamento\nantigo\n------';
  // The stored text already ends in a mark, and the second reprint starts from the first one. Both
  // must drop the old mark and the old movements, or they would pile up with each copy.
  await servico.imprimir('Fechamento', `${fechamento}${anexo}\n*** REIMPRESSÃO ***`);
  expect(await servico.reimprimirUltimo()).toBe(`${fechamento}\n*** REIMPRESSÃO ***`);
  expect(await servico.reimprimirUltimo()).toBe(`${fechamento}\n*** REIMPRESSÃO ***`);
});

test('reprints nothing when nothing was printed, and stops quietly with a closed database', async () => {
  const erro = vi.spyOn(console, 'error');
  expect(await servico.reimprimirUltimo()).toBeNull();
  imprimirNoPapel = semPapel;
  await servico.imprimir('Cupom', 'texto');
  teste.banco.close();
  // The retry falls due after 5 s, finds the database closed and ends without a query, hence
  // without an error.
  await vi.advanceTimersByTimeAsync(60_000);
  expect(erro).not.toHaveBeenCalled();
});

test('sends the queue to the printer configured last', async () => {
  // The simulated printer listens on a real socket, which a fake clock would not move along.
  vi.useRealTimers();
  const papel = await ImpressoraDeTeste.ligar();
  const dispositivos = new RegistroDispositivos(teste.banco);
  const impressao = new ServicoImpressao(teste.banco, dispositivos, fila);
  // Nobody opened the simulated printer: the document waits.
  await impressao.imprimir('Cupom', '<<GRANDE>>TOTAL R$ 1,00');
  expect(papel.documentos()).toEqual([]);
  const rede = { host: '127.0.0.1', porta: papel.porta };
  gravarConfiguracao(teste.banco, ID_IMPRESSORA, 'IMPRESSORA_TERMICA', 'REDE', rede, true);
  await dispositivos.reconfigurar();
  // Makes the waiting document due at once, not 5 s after its failure. The next pass then prints
  // it first, because it is the older one.
  teste.banco.exec(`UPDATE fila_impressao SET proxima_tentativa_em = criado_em`);
  await impressao.imprimir('Segundo', 'b');
  await dispositivos.impressora.status();
  expect(papel.documentos()).toEqual(['TOTAL R$ 1,00', 'b']);
  impressao.encerrar();
  await dispositivos.fecharTodos();
  await papel.desligar();
});
