/*
 * Runs the emission queue against a simulated SEFAZ and counts what each pass did. Every test
 * first sells, so that notes or a cancellation are left pending, then changes how SEFAZ answers
 * and calls `processarFila` by hand. The tests rely on the clock of `e`, which `avancar` moves to
 * make postponed notes due.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { type EmissaoDeTeste, montarEmissao } from '../../../testes/fiscal/emissao';
import { recusa, SEM_RESPOSTA } from '../../../testes/sefaz/simulado';

let e: EmissaoDeTeste;
beforeEach(() => {
  e = montarEmissao();
});
// Real timers come back even after a failed test, so the fake ones never reach the next.
afterEach(() => {
  vi.useRealTimers();
  e.fechar();
});

test.each([
  ['does not work on', recusa(108, null)],
  ['does not answer for', SEM_RESPOSTA],
])('lets the other notes go out when SEFAZ %s the five oldest', async (_, resposta) => {
  e.sefaz.definirComportamento({ tipo: 'SEM_CONEXAO' });
  const chaves: string[] = [];
  // Sold without a connection, the notes are already built and no longer `EM_FILA`; only such
  // notes are held back after five misses.
  for (let venda = 0; venda < 7; venda++) chaves.push(e.notas.porId((await e.vender()).notaId)!.chaveAcesso!);
  e.sefaz.definirComportamento({ tipo: 'AUTORIZA' });
  const { transmitir } = e.sefaz;
  e.sefaz.transmitir = async (xml, lote) =>
    chaves.slice(0, 5).some(chave => xml.includes(chave)) ? resposta : transmitir.call(e.sefaz, xml, lote);

  e.avancar(1000);
  expect(await e.fiscal.processarFila()).toEqual({ processadas: 5, resolvidas: 0 });
  e.avancar(1000);
  // Seven are possible only if the two untouched notes come before the fifth miss; behind it they
  // would be skipped again.
  expect(await e.fiscal.processarFila()).toEqual({ processadas: 7, resolvidas: 2 });
  expect([...e.sefaz.notas.keys()]).toEqual(chaves.slice(5));
});

test('troubles SEFAZ no further in a pass in which it refuses so many requests', async () => {
  const { transmitir } = e.sefaz;
  e.sefaz.transmitir = async () => SEM_RESPOSTA;
  for (let venda = 0; venda < 3; venda++) await e.vender();
  e.sefaz.transmitir = transmitir;
  e.sefaz.definirComportamento({ tipo: 'REJEITA', codigo: 656 });
  e.avancar(1000);
  // The refusal sets the count of misses to its limit at once, so the other two notes are skipped.
  expect(await e.fiscal.processarFila()).toEqual({ processadas: 1, resolvidas: 0 });
  e.sefaz.definirComportamento({ tipo: 'AUTORIZA' });
  // The refused note was put off and isn't due yet, which leaves two.
  expect(await e.fiscal.processarFila()).toEqual({ processadas: 2, resolvidas: 2 });
});

test('waits a minute at most for what became of the cancellations, and asks only once meanwhile', async () => {
  const { notaId } = await e.vender();
  e.sefaz.enviarEvento = async () => SEM_RESPOSTA;
  await e.fiscal.cancelar(notaId, 'Cliente desistiu da compra', null);
  const consultar = vi.fn(() => new Promise<never>(() => {}));
  e.sefaz.consultarProtocolo = consultar;
  // `setImmediate` stays real, because the queue yields with it between notes.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  // The first pass gives up while the question is still open; the second waits for that same
  // promise.
  for (let passada = 0; passada < 2; passada++) {
    const fim = e.fiscal.processarFila();
    await vi.waitFor(() => expect(vi.getTimerCount()).toBeGreaterThan(0));
    await vi.advanceTimersByTimeAsync(60_000);
    expect(await fim).toEqual({ processadas: 0, resolvidas: 0 });
  }
  expect(consultar).toHaveBeenCalledTimes(1);
});
