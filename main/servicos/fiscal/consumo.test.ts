/*
 * Drives sales through a simulated SEFAZ, with a clock that the tests move by hand, to check two
 * demands that pull against each other: the store must not query so often that it gets shut out,
 * yet a note whose answer was lost must still be settled in time. Each test starts from a fresh
 * setup in `e`. Failures come either from the simulator's behaviour or from methods swapped on it
 * for a while. The loops play the passes of the queue, with restarts and requests from people
 * mixed in.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { type EmissaoDeTeste, montarEmissao } from '../../../testes/fiscal/emissao';
import { SEM_RESPOSTA } from '../../../testes/sefaz/simulado';
import type { FalhaSefaz } from './sefaz';

const MINUTO = 60_000;
const SEM_CONEXAO: FalhaSefaz = { ok: false, fase: 'CONEXAO', erro: 'Sem rede' };
const JUSTIFICATIVA = 'Cliente desistiu da compra';

let e: EmissaoDeTeste;
beforeEach(() => {
  e = montarEmissao();
});
afterEach(() => e.fechar());

const status = (...ids: string[]) => ids.map(id => e.notas.porId(id)!.status);

test('never asks so often that SEFAZ shuts the store out, over restarts and impatient people too', async () => {
  // Longer than the 200 minutes that the loop covers (400 passes of half a minute), so that its
  // queries can't settle either note.
  e.sefaz.atrasoDaConsultaMs = 600 * MINUTO;
  const { notaId: cancelada } = await e.vender();
  e.sefaz.definirComportamento({ tipo: 'ENVIA_E_SOME' });
  await e.fiscal.cancelar(cancelada, JUSTIFICATIVA, null);
  const { notaId: perdida } = await e.vender();
  e.sefaz.definirComportamento({ tipo: 'AUTORIZA' });
  for (let passada = 0; passada < 400; passada++) {
    e.avancar(MINUTO / 2);
    await e.fiscal.processarFila();
    if (passada % 3 === 0) e.religar();
    // A refusal is a normal outcome here, since a person may ask before the next query is allowed;
    // the loop has to go on.
    if (passada % 7 === 0) await e.fiscal.reenviar(perdida).catch(() => {});
    if (passada % 50 === 0) await e.fiscal.cancelar(cancelada, JUSTIFICATIVA, null);
  }
  expect(e.sefaz.consumo.bloqueios).toBe(0);
  // Both being still open shows that the zero above didn't come from notes settled early.
  expect(status(cancelada, perdida)).toEqual(['AUTORIZADA', 'ENVIADA_SEM_RESPOSTA']);

  // After 200 + 61 minutes a delay of 600 would still hide both notes.
  e.sefaz.atrasoDaConsultaMs = 0;
  e.avancar(61 * MINUTO);
  await e.fiscal.processarFila();
  expect(status(cancelada, perdida)).toEqual(['CANCELADA', 'AUTORIZADA']);
  expect(e.sefaz.notas.size).toBe(2);
});

test.each([
  { minutos: 10, falhas: [SEM_CONEXAO, SEM_CONEXAO, SEM_RESPOSTA] },
  { minutos: 30, falhas: [SEM_RESPOSTA] },
])('has a note authorised soon after SEFAZ is back from $minutos minutes of failures', async caso => {
  const { transmitir, consultarProtocolo, consultarStatus } = e.sefaz;
  let chamada = 0;
  // The three swapped methods share one counter, so the failures rotate over the calls in whatever
  // order they come: the third, sixth and ninth lose the answer in the first case.
  const falhar = async () => caso.falhas[chamada++ % caso.falhas.length]!;
  const enviar: typeof transmitir = async (...nota) => {
    const falha = await falhar();
    // A lost answer still leaves the note at SEFAZ, so it is really sent and just the result
    // dropped. `apply` gives back the `this` that taking the method out of its object lost.
    if (falha === SEM_RESPOSTA) await transmitir.apply(e.sefaz, nota);
    return falha;
  };
  Object.assign(e.sefaz, { transmitir: enviar, consultarProtocolo: falhar, consultarStatus: falhar });
  const { notaId } = await e.vender();
  const passar = async (minutos: number) => {
    for (let passada = 0; passada < 2 * minutos; passada++) {
      await e.fiscal.processarFila();
      e.avancar(MINUTO / 2);
    }
  };
  await passar(caso.minutos);
  Object.assign(e.sefaz, { transmitir, consultarProtocolo, consultarStatus });
  await passar(12);
  expect(status(notaId)).toEqual(['AUTORIZADA']);
});

test('has a note authorised within half an hour of SEFAZ being back, however often people asked for it', async () => {
  const { transmitir } = e.sefaz;
  // Unlike the test above, nothing reaches the simulator, so the note has to be sent again once
  // SEFAZ is back.
  e.sefaz.transmitir = async () => SEM_RESPOSTA;
  const { notaId } = await e.vender();
  for (let minuto = 0; minuto < 20; minuto++) {
    e.avancar(MINUTO);
    await e.fiscal.reenviar(notaId).catch(() => {});
    await e.fiscal.transmitirPendentes();
  }
  e.sefaz.transmitir = transmitir;
  for (let minuto = 0; minuto < 30; minuto++) {
    e.avancar(MINUTO);
    await e.fiscal.processarFila();
  }
  expect(status(notaId)).toEqual(['AUTORIZADA']);
  expect(e.sefaz.consumo.bloqueios).toBe(0);
});

test('asks nothing for an hour after SEFAZ shut the store out, and tells a person until when', async () => {
  e.sefaz.atrasoDaConsultaMs = 5 * MINUTO;
  e.sefaz.definirComportamento({ tipo: 'ENVIA_E_SOME' });
  const { notaId } = await e.vender();
  e.sefaz.definirComportamento({ tipo: 'AUTORIZA' });
  await e.fiscal.processarFila();
  e.sefaz.definirComportamento({ tipo: 'REJEITA', codigo: 656 });
  await e.vender();
  e.sefaz.definirComportamento({ tipo: 'AUTORIZA' });
  // Counted after the refusal with 656: the restart, the queue and the person's request must leave
  // this number as it is.
  const { consulta } = e.sefaz.chamadas;
  e.religar();
  e.avancar(30 * MINUTO);
  await e.fiscal.processarFila();
  await expect(e.fiscal.reenviar(notaId)).rejects.toThrow(
    /^A nota pode já estar autorizada, mas a SEFAZ só pode ser consultada de novo às \d\d:\d\d\. O caixa consulta sozinho/,
  );
  expect(e.sefaz.chamadas.consulta).toBe(consulta);
  // 30 + 31 minutes: just past the hour.
  e.avancar(31 * MINUTO);
  expect((await e.fiscal.reenviar(notaId)).status).toBe('AUTORIZADA');
});

test('takes the notes that were put off too when a person transmits them all, and never twice at once', async () => {
  e.sefaz.atrasoDaConsultaMs = MINUTO;
  e.sefaz.definirComportamento({ tipo: 'ENVIA_E_SOME' });
  await e.vender();
  e.sefaz.definirComportamento({ tipo: 'AUTORIZA' });
  for (let passada = 0; passada < 4; passada++) await e.fiscal.processarFila();
  e.avancar(MINUTO);
  expect(await e.fiscal.processarFila()).toEqual({ processadas: 0, resolvidas: 0 });
  // Not awaited, so that the second request arrives while the first is still running.
  const pedido = e.fiscal.transmitirPendentes();
  await expect(e.fiscal.transmitirPendentes()).rejects.toThrow('O caixa já está transmitindo as notas.');
  expect(await pedido).toEqual({ processadas: 1, resolvidas: 1 });
});

test('finds a cancellation whose answer was lost, though the query of SEFAZ runs minutes behind', async () => {
  const { notaId } = await e.vender();
  // The sale is now older than the four minutes of delay, while the cancellation will be too fresh
  // for a query to show.
  e.avancar(5 * MINUTO);
  e.sefaz.atrasoDaConsultaMs = 4 * MINUTO;
  e.sefaz.definirComportamento({ tipo: 'ENVIA_E_SOME' });
  expect((await e.fiscal.cancelar(notaId, JUSTIFICATIVA, null)).mensagem).toBe(
    'A SEFAZ ainda não confirmou o cancelamento, e a nota pode já estar cancelada. O caixa consulta sozinho: confira a nota antes de tentar de novo.',
  );
  for (let minuto = 0; minuto < 12; minuto++) {
    await e.fiscal.processarFila();
    e.avancar(MINUTO);
  }
  expect(status(notaId)).toEqual(['CANCELADA']);
});
