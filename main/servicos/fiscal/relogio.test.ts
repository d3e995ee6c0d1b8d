/*
 * Checks that a wrong local clock neither lets notes out nor changes which note counts as the last
 * one. The tests move the clock of `e` or rewrite rows directly, then look at the stored notes.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { type EmissaoDeTeste, montarEmissao } from '../../../testes/fiscal/emissao';
import { pacoteDeTeste } from '../../../testes/fiscal/loja';

const MINUTO = 60_000;

let e: EmissaoDeTeste;
beforeEach(() => {
  e = montarEmissao();
});
afterEach(() => e.fechar());

test('lets notes wait while the clock is back before the download of the settings', async () => {
  e.avancar(10 * MINUTO);
  // The server agrees with the clock as just moved, so the stored drift is about 0. Going back 10
  // minutes afterwards makes it about -600 seconds.
  const horaDoServidor = new Date(Date.now() + 10 * MINUTO).toISOString();
  e.repositorio.gravarPacote(pacoteDeTeste({ horaDoServidor }));
  e.avancar(-10 * MINUTO);
  const { fiscal, notaId } = await e.vender();
  expect(fiscal.motivo).toBe(
    'O relógio deste computador está 10 minutos fora do horário do servidor. Acerte a hora antes de emitir.',
  );
  // The queue passes over the obstacle in silence, while the two requests made by hand are
  // rejected with the reason.
  await e.fiscal.processarFila();
  for (const pedido of [e.fiscal.reenviar(notaId), e.fiscal.transmitirPendentes()])
    await expect(pedido).rejects.toThrow('Acerte a hora antes de emitir.');
  expect(e.notas.porId(notaId)?.status).toBe('EM_FILA');
  e.avancar(10 * MINUTO);
  await e.fiscal.processarFila();
  expect(e.notas.porId(notaId)?.status).toBe('AUTORIZADA');
});

test('takes the note issued last for the latest, whatever the clock said and the history brings back', async () => {
  const { notaId: adiantada } = await e.vender();
  // Only one note exists yet, so the update without a condition touches just that one.
  e.banco.prepare("update nota_fiscal_consumidor set criada_em = '2099-01-01T00:00:00.000Z'").run();
  const { notaId: ultima } = await e.vender();
  expect(e.notas.ultimaEmitida()?.id).toBe(ultima);
  const restaurar = e.banco.prepare(
    'update nota_fiscal_consumidor set historico_restaurado = 1 where id = ?',
  );
  restaurar.run(ultima);
  expect(e.notas.ultimaEmitida()?.id).toBe(adiantada);
  restaurar.run(adiantada);
  // With both restored, the note with the later `criada_em` is returned, although it was issued
  // first.
  expect(e.notas.ultimaEmitida()?.id).toBe(adiantada);
});
