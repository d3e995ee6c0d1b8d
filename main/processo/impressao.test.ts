/*
 * Checks which way each document takes to the printer, when the printing browser is warmed up,
 * what happens to the queue on closing, and the channels for the print settings. Each test starts
 * a whole process on a database of its own, with an in-memory platform that records pages, notices
 * and exit codes. Raw bytes are caught by a sender that the test passes in, so no printer is
 * needed.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { gravarConfiguracao } from '../dados/configuracao';
import { CANAIS } from '../ipc';
import { PlataformaEmMemoria } from '../plataforma/em-memoria';
import { htmlDoDav } from '../servicos/documentos/pagina/documento-dav-html';
import { htmlDeTexto } from '../servicos/documentos/pagina/pagina-texto';
import { lerAmbiente } from './ambiente';
import { criarProcesso, type Processo } from './estado';
import { imprimirDocumentoDoPdv } from './impressao';
import { iniciar } from './partida';

let pasta: string;
let plataforma: PlataformaEmMemoria;
let processo: Processo;

beforeEach(async () => {
  vi.spyOn(console, 'log').mockReturnValue();
  pasta = mkdtempSync(path.join(tmpdir(), 'pdv-impressao-'));
  plataforma = new PlataformaEmMemoria();
  processo = criarProcesso(
    { ...lerAmbiente({}, []), caminhoBanco: path.join(pasta, 'pdv.sqlite') },
    plataforma,
  );
  // Has to come before iniciar, so that the warm-up timer is set on the fake clock. Only these two
  // functions are faked; other timing stays real.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  await iniciar(processo);
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
  // The closing test has already closed the database. Elsewhere it must be closed before its
  // folder is removed.
  if (processo.ctx?.banco.open) processo.ctx.banco.close();
  rmSync(pasta, { recursive: true, force: true });
});

/**
 * Writes straight to the database. This works after the start because printing and warm-up read
 * the settings only when they run.
 */
const configurar = (chave: string, valor: string) => gravarConfiguracao(processo.ctx!.banco, chave, valor);
const pedir = (canal: string | undefined, ...argumentos: unknown[]) =>
  plataforma.janela!.opcoes.pedir.atender([canal, argumentos.map(valor => [valor])]);
/**
 * Drops the first element of each notice and keeps the channel and its values.
 */
const avisos = () => plataforma.janela!.avisos.map(aviso => aviso.slice(1));

/**
 * Carries the FX-890's sheets inside the page, so it can go out either as raw bytes or through the
 * browser.
 */
const dav = htmlDoDav(
  {
    numero: 7,
    vendedor: 'Rita',
    terminal: '',
    cliente: 'Ana',
    criadoEm: '2026-03-02T12:00:00.000Z',
    itens: [],
    totalCentavos: 0,
    validadeDias: 0,
    loja: null,
  },
  'MATRICIAL_FX890',
  10,
);
const termica = htmlDeTexto('', 'Olá', 'TERMICA_WINDOWS');
const a4 = htmlDeTexto('', 'Olá', 'A4');

// "bruto" holds the first four bytes of each raw job and "paginas" counts the pages printed by the
// browser. The thermal text goes raw whatever the setting says, the FX-890 only with its native
// letter on. A refused letter gives no raw job, one page and one notice.
test.each([
  { caso: 'thermal on Windows', html: termica, nativa: '1', bruto: ['\x1b@\x1bt'], paginas: 0, avisos: [] },
  { caso: 'FX-890 in its own letter', html: dav, nativa: '1', bruto: ['\x1b@\x1bx'], paginas: 0, avisos: [] },
  { caso: 'FX-890 through its driver', html: dav, nativa: '0', bruto: [], paginas: 1, avisos: [] },
  { caso: 'A4', html: a4, nativa: '1', bruto: [], paginas: 1, avisos: [] },
  {
    caso: 'FX-890 that refuses its letter',
    html: dav,
    nativa: '1',
    recusa: true,
    bruto: [],
    paginas: 1,
    avisos: ['A letra nativa da FX-890 não saiu (sem papel). Saiu pelo modo comum.'],
  },
])('prints each document its own way: $caso', async ({ html, nativa, recusa, ...esperado }) => {
  configurar('davLetraNativaFx890', nativa);
  const bruto: string[] = [];
  await imprimirDocumentoDoPdv(processo, html, { impressora: 'Epson', papel: 'A4' }, async (_, bytes) => {
    if (recusa) throw new Error('sem papel');
    // Latin-1 turns each byte into one character, so the control bytes can be compared as text.
    bruto.push(Buffer.from(bytes).toString('latin1', 0, 4));
  });
  expect(bruto).toEqual(esperado.bruto);
  expect(plataforma.paginas).toHaveLength(esperado.paginas);
  expect(avisos()).toEqual(esperado.avisos.map(aviso => [CANAIS.impressaoDocumentosAviso, aviso]));
});

// The thermal text has no page to fall back on, so the error must reach the caller instead of
// becoming a notice.
test('makes no page of a thermal text that Windows refuses', async () => {
  const recusar = () => Promise.reject(new Error('sem papel'));
  const impressao = imprimirDocumentoDoPdv(processo, termica, { impressora: 'Epson', papel: 'A4' }, recusar);
  await expect(impressao).rejects.toThrow('sem papel');
  expect([plataforma.paginas, avisos()]).toEqual([[], []]);
});

// Warm-up needs a destination that isn't thermal and the native letter off. In the last case the
// letter alone settles it, although the destination is A4.
test.each([
  { davImpressao: 'TERMICA', letra: '0', aquece: false },
  { davImpressao: 'A4', letra: '0', aquece: true },
  { davImpressao: 'A4', letra: '1', aquece: false },
])('warms up printing only for those who use it (%o)', async ({ davImpressao, letra, aquece }) => {
  configurar('davImpressao', davImpressao);
  configurar('davLetraNativaFx890', letra);
  // One millisecond short of the 4000 ms wait; the next step completes it.
  await vi.advanceTimersByTimeAsync(3999);
  expect(plataforma.impressaoPronta).toBe(false);
  await vi.advanceTimersByTimeAsync(1);
  expect(plataforma.impressaoPronta).toBe(aquece);
});

test('prints the queued document on closing, and only then ends the printing browser', async () => {
  let soltar = () => {};
  const papel = new Promise<void>(resolver => {
    soltar = resolver;
  });
  // Set by hand, so that the test can see when the exit ends the browser.
  plataforma.impressaoPronta = true;
  // This job stays unfinished until soltar() runs, like a document still on its way to the
  // printer.
  processo.filaDeImpressao.enfileirar(
    () => papel,
    () => {},
  );
  // Not awaited, because the test has to look at the exit while the document is still pending.
  void plataforma.janela!.fechar();
  await vi.advanceTimersByTimeAsync(4000);
  // Four seconds into the exit, neither the browser nor the database may be gone, since the queued
  // document may need both.
  expect([plataforma.impressaoPronta, processo.ctx!.banco.open]).toEqual([true, true]);
  soltar();
  await vi.waitFor(() => expect(plataforma.codigos).toEqual([0]));
  expect([plataforma.impressaoPronta, processo.ctx!.banco.open]).toEqual([false, false]);
});

test('lets the window read, store and test where each document goes', async () => {
  // The spaces around the name are deliberate: it has to come back trimmed, both when stored and
  // when tested.
  const destino = { documento: 'CUPOM', formato: 'A4', impressora: ' Laser ' };
  const gravado = { ...destino, impressora: 'Laser' };
  expect(await pedir(CANAIS.impressaoDocumentosGravar, [destino])).toMatchObject({
    dados: { ok: true, dados: expect.arrayContaining([gravado]) },
  });
  // The receipt's destination is also visible through the quotation settings, so both channels
  // must agree.
  expect(await pedir(CANAIS.davLer)).toMatchObject({
    dados: { cupomImpressao: 'A4', cupomImpressora: 'Laser' },
  });
  // A4 needs a named printer, and storing and testing refuse its absence with the same message.
  const semImpressora = { ...destino, impressora: '' };
  const recusa = { dados: { ok: false, erro: expect.stringContaining('Escolha a impressora') } };
  expect(await pedir(CANAIS.impressaoDocumentosGravar, [semImpressora])).toEqual(recusa);
  expect(await pedir(CANAIS.impressaoDocumentosTestar, semImpressora)).toEqual(recusa);
  expect(await pedir(CANAIS.impressaoDocumentosTestar, destino)).toEqual({
    dados: { ok: true, dados: { mensagem: 'Teste enviado para Laser.' } },
  });
  // One page in all: the refused test must not have printed anything.
  expect(plataforma.paginas).toEqual([
    { impressora: 'Laser', html: expect.stringContaining('Documento: Cupom da venda\nSaida: Laser (A4)') },
  ]);
  // 400 days exceeds the limit of 365 and is refused; the same settings with 4 days pass. They
  // don't mention the receipt's printer, which must survive the write.
  const nova = { mostrarNaVenda: true, validadeDias: 400, impressao: 'TERMICA', impressora: '' };
  expect(await pedir(CANAIS.davGravar, nova)).toMatchObject({
    dados: { ok: false, erro: expect.stringContaining('365 dias') },
  });
  expect(await pedir(CANAIS.davGravar, { ...nova, validadeDias: 4 })).toMatchObject({
    dados: { ok: true, dados: { validadeDias: 4, cupomImpressora: 'Laser' } },
  });
  expect(await pedir(CANAIS.davImpressoras)).toEqual({ dados: [] });
});
