/*
 * Checks which tax rules a refused note carries when it is sent again, by reading the NCMs out of
 * the XML. Each test sells through a fresh set-up with a simulated SEFAZ, then changes the
 * products' registration and the simulated answer before the note is processed once more.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { type EmissaoDeTeste, montarEmissao } from '../../../../testes/fiscal/emissao';
import { pacoteDeTeste, snapshotDeTeste } from '../../../../testes/fiscal/loja';
import { SEM_RESPOSTA } from '../../../../testes/sefaz/simulado';

let e: EmissaoDeTeste;
beforeEach(() => {
  e = montarEmissao();
});
afterEach(() => e.fechar());

// Code 778 calls for a mended registration, so product 2 brings its new NCM; 237 doesn't, and both
// items keep the one they were sold with.
test.each([
  { codigo: 778, ncms: ['22222222', '10063021'] },
  { codigo: 237, ncms: ['10063021', '10063021'] },
])('sends a note refused with $codigo again with the NCMs $ncms', async ({ codigo, ncms }) => {
  e.produto(2, 500, { fiscal_snapshot_json: snapshotDeTeste() });
  e.venda.lancarEntrada('2');
  e.sefaz.definirComportamento({ tipo: 'REJEITA', codigo });
  const { notaId } = await e.vender();
  const corrigir = e.banco.prepare('update produto set fiscal_snapshot_json = ? where codigo = ?');
  corrigir.run(snapshotDeTeste({}, { ncm: '22222222' }), 2);
  // This newer rule carries an error, so it is not valid and the item keeps its old NCM even under
  // 778.
  corrigir.run(snapshotDeTeste({}, { ncm: '33333333', erro: 'Falta o CEST.' }), 1);
  e.sefaz.definirComportamento({ tipo: 'AUTORIZA' });
  await e.fiscal.processarNota(notaId);
  expect([...e.notas.porId(notaId)!.xmlAssinado!.matchAll(/<NCM>(\d+)/g)].map(([, ncm]) => ncm)).toEqual(
    ncms,
  );
  expect(e.notas.porId(notaId)!.status).toBe('AUTORIZADA');
});

test('takes the corrected registration too when the note had been sent again before, and never arrived', async () => {
  e.sefaz.definirComportamento({ tipo: 'REJEITA', codigo: 778 });
  const { notaId } = await e.vender();
  const { transmitir } = e.sefaz;
  // Leaves the resend without an answer, so the refusal code of the first attempt must still count
  // when the queue runs.
  e.sefaz.transmitir = async () => SEM_RESPOSTA;
  await e.fiscal.processarNota(notaId);
  e.sefaz.transmitir = transmitir;
  e.sefaz.definirComportamento({ tipo: 'AUTORIZA' });
  const corrigida = snapshotDeTeste({}, { ncm: '22222222' });
  e.banco.prepare('update produto set fiscal_snapshot_json = ?').run(corrigida);
  e.avancar(10 * 60_000);
  await e.fiscal.processarFila();
  // A single entry also shows that the unanswered attempt left no note at the simulated SEFAZ.
  expect([...e.sefaz.notas.values()].map(({ xml }) => /<NCM>(\d+)/.exec(xml)![1])).toEqual(['22222222']);
});

test('reprints a note of a tax regime that had no classes to check', async () => {
  const { emitente } = pacoteDeTeste();
  // The sale is made under regime 1, which doesn't check the class; the default package returns
  // before the reprint, which must still work.
  e.repositorio.gravarPacote(pacoteDeTeste({ emitente: { ...emitente, codigoRegime: 1 } }));
  const soParaNfe = snapshotDeTeste({ csosn: '102', cstIbsCbs: '200', cClassTrib: '200005' });
  e.produto(2, 500, { fiscal_snapshot_json: soParaNfe });
  const { notaId } = await e.vender('2');
  e.repositorio.gravarPacote(pacoteDeTeste());
  expect(e.fiscal.reimprimir(notaId, 'op')).toContain(e.notas.porId(notaId)!.protocolo);
});
