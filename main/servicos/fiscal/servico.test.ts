/*
 * Runs the issuing of notes from the sale to the answer of a simulated SEFAZ, on a database that
 * the test can reach. `montarEmissao` builds both, and each test starts with a new pair in `e`. A
 * test says how SEFAZ behaves, sells, moves the clock, and lets the queue or a single note be
 * processed. It then compares the status, number and key that the terminal keeps with what SEFAZ
 * holds. `religar` plays the restart after a power cut.
 */
import { afterEach, beforeEach, describe, expect, test } from 'vitest';
import { type EmissaoDeTeste, montarEmissao } from '../../../testes/fiscal/emissao';
import { pacoteDeTeste, snapshotDeTeste } from '../../../testes/fiscal/loja';
import type { NotaNfce } from './repositorio-notas';

const MINUTO = 60_000;

/**
 * Tests that need other options close this one and put another in its place, so the helpers below
 * read `e` anew at each call.
 */
let e: EmissaoDeTeste;
beforeEach(() => {
  e = montarEmissao();
});
afterEach(() => e.fechar());

const nota = (id: string): NotaNfce => e.notas.porId(id)!;
const tipos = (id: string) => e.notas.eventos(id).map(({ tipo }) => tipo);
/**
 * Other papers of the sale land in the same list, so only those named DANFE are counted.
 */
const danfes = () => e.papeis.filter(({ documento }) => documento.startsWith('DANFE'));
/** What the terminal believes is authorised must be what the authority holds. */
const naSefaz = () => [...e.sefaz.notas.values()].map(({ numero, chaveAcesso }) => [numero, chaveAcesso]);

test('authorises the note while the sale waits, and prints its DANFE once', async () => {
  const { fiscal, notaId } = await e.vender();

  expect(fiscal).toEqual({ emitido: true, motivo: 'Autorizada nº 1 série 1.', serie: 1, numero: 1 });
  expect(nota(notaId)).toMatchObject({ status: 'AUTORIZADA', numero: 1, tpEmis: 1 });
  expect(tipos(notaId)).toEqual(['EMISSAO', 'TENTATIVA_ENVIO', 'AUTORIZACAO']);
  expect(danfes().map(({ documento }) => documento)).toEqual(['DANFE NFC-e 1']);
  expect(danfes()[0]!.texto).toContain(nota(notaId).protocolo);
  expect(naSefaz()).toEqual([[1, nota(notaId).chaveAcesso]]);
  expect(e.fiscal.estado().emitidasHoje).toBe(1);
});

test('goes on behind a sale that has waited long enough', async () => {
  // The one from `beforeEach` has to be closed here, because `afterEach` will only see the new
  // one.
  e.fechar();
  e = montarEmissao({ janelaSincronaMs: 1 });
  let responder = () => {};
  // Holds every transmission until the test calls `responder`. The function inside the promise
  // runs at once, so the empty one above is replaced before anyone can call it.
  const demora = new Promise<void>(pronto => {
    responder = pronto;
  });
  // The real method is kept and called with `apply`, since taken off its object it would lose its
  // `this`.
  const { transmitir } = e.sefaz;
  e.sefaz.transmitir = async (...argumentos) => {
    await demora;
    return transmitir.apply(e.sefaz, argumentos);
  };

  const { fiscal, notaId } = await e.vender();
  expect(fiscal).toMatchObject({
    emitido: false,
    motivo: 'Emitindo em segundo plano. O cupom sai assim que a SEFAZ responder.',
  });
  // The monitor asks for the same note meanwhile: it waits for the running pass.
  const reenvio = e.fiscal.processarNota(notaId);
  responder();
  expect((await reenvio).status).toBe('AUTORIZADA');
  // Two callers wanted the note processed, the sale and the monitor, and SEFAZ still got it once.
  expect(e.sefaz.chamadas.transmitir).toBe(1);
});

describe('without a link to SEFAZ', () => {
  beforeEach(() => e.sefaz.definirComportamento({ tipo: 'SEM_CONEXAO' }));

  test('sells on in contingency, and sends the very paper that the customers have when it is back', async () => {
    const primeira = await e.vender();
    expect(primeira.fiscal).toMatchObject({
      emitido: true,
      motivo: 'Emitida em CONTINGÊNCIA. Siga vendendo. O envio acontece sozinho quando a SEFAZ voltar.',
    });
    expect(tipos(primeira.notaId)).toEqual([
      'EMISSAO',
      'TENTATIVA_ENVIO',
      'TENTATIVA_ENVIO',
      'ENTRADA_CONTINGENCIA',
    ]);
    const segunda = await e.vender();
    // Both transmissions belong to the first sale, as its two TENTATIVA_ENVIO events show. The
    // second sale went into contingency without trying again.
    expect(e.sefaz.chamadas.transmitir).toBe(2);
    // Number, key and time of contingency as they stand on the paper that the customers took away.
    // Everything below is measured against this.
    const noPapel = [primeira, segunda].map(({ notaId }) => nota(notaId));
    expect(danfes()).toHaveLength(2);
    // Neither three hours nor a failed pass may change the key or the time of contingency. A note
    // signed anew would no longer match its paper.
    e.avancar(3 * 60 * MINUTO);
    await e.fiscal.processarFila();
    expect(nota(primeira.notaId)).toMatchObject({
      status: 'CONTINGENCIA_PENDENTE',
      chaveAcesso: noPapel[0]!.chaveAcesso,
      dhContingencia: noPapel[0]!.dhContingencia,
    });

    e.sefaz.definirComportamento({ tipo: 'AUTORIZA' });
    expect(await e.fiscal.processarFila()).toEqual({ processadas: 2, resolvidas: 2 });
    expect(naSefaz()).toEqual(noPapel.map(({ numero, chaveAcesso }) => [numero, chaveAcesso]));
    // The customers already have their DANFE, so the late authorisation prints nothing.
    expect(danfes()).toHaveLength(2);
    expect(e.fiscal.estado()).toMatchObject({ emContingencia: false, pendentes: 0 });

    // The first paper came out before there was a protocol. The reprint carries the one that has
    // come since.
    e.fiscal.reimprimir(primeira.notaId, null);
    expect(danfes().at(-1)!.texto).toContain('REIMPRESSAO');
    expect(danfes().at(-1)!.texto).toContain(nota(primeira.notaId).protocolo);
  });

  test('tries only a few of the waiting notes as long as SEFAZ is away', async () => {
    for (let venda = 0; venda < 7; venda++) await e.vender();
    // Seven notes wait, and the pass gives up after five without success. Once SEFAZ answers, one
    // pass takes all seven.
    expect(await e.fiscal.processarFila()).toEqual({ processadas: 5, resolvidas: 0 });
    e.sefaz.definirComportamento({ tipo: 'AUTORIZA' });
    expect(await e.fiscal.processarFila()).toEqual({ processadas: 7, resolvidas: 7 });
  });

  test('lets the checkout work between two notes that have waited until notes could be issued', async () => {
    // The blocked certificate leaves both notes in the queue. The package written next lifts the
    // block, so that the pass finds two notes to work on.
    e.repositorio.gravarPacote(pacoteDeTeste({ certificado: { bloqueiaEmissao: true } }));
    const esperando = [(await e.vender()).notaId, (await e.vender()).notaId];
    e.repositorio.gravarPacote(pacoteDeTeste());
    e.repositorio.entrarEmContingencia('Falha');
    const estados = () => esperando.map(id => nota(id).status);
    const passada = e.fiscal.processarFila();
    // One turn of the event loop after the pass has begun, at least one note must still be
    // waiting. A pass that did both in one go would hold up the checkout meanwhile.
    await new Promise(setImmediate);
    expect(estados()).toContain('EM_FILA');
    await passada;
    expect(estados()).toEqual(['CONTINGENCIA_PENDENTE', 'CONTINGENCIA_PENDENTE']);
  });

  test('believes no refusal of a note that SEFAZ accepted just before a power cut', async () => {
    const { notaId } = await e.vender();
    e.sefaz.definirComportamento({ tipo: 'AUTORIZA' });
    const { transmitir } = e.sefaz;
    // SEFAZ takes the note, then the promise never settles: to the terminal this is a power cut
    // between the acceptance and its answer.
    e.sefaz.transmitir = async (...nota) => {
      await transmitir.apply(e.sefaz, nota);
      return new Promise(() => {});
    };
    // Not awaited, because it will never end.
    void e.fiscal.processarNota(notaId);
    await expect.poll(() => e.sefaz.notas.size).toBe(1);
    e.religar();
    e.sefaz.transmitir = transmitir;
    // Whoever believed the answer to a new sending would mark the note as refused, though SEFAZ
    // has held it as authorised since before the cut.
    e.sefaz.definirComportamento({ tipo: 'REJEITA', codigo: 281 });
    await e.fiscal.processarNota(notaId);
    expect(nota(notaId).status).toBe('AUTORIZADA');
  });

  test('keeps the deadline of an offline note in sight when the answer to its sending is lost', async () => {
    const { notaId } = await e.vender();
    const { contingenciaMaisAntiga } = e.fiscal.estado();
    expect(contingenciaMaisAntiga).toBe(nota(notaId).dhContingencia);
    e.sefaz.atrasoDaConsultaMs = 60_000;
    e.sefaz.definirComportamento({ tipo: 'ENVIA_E_SOME' });
    await e.fiscal.processarNota(notaId);
    expect(nota(notaId).status).toBe('ENVIADA_SEM_RESPOSTA');
    // The status has changed from CONTINGENCIA_PENDENTE to one of doubt, but the time at which the
    // note went offline must go on counting.
    expect(e.fiscal.estado()).toMatchObject({ contingenciaMaisAntiga });
  });

  test('gives the DANFE as soon as a note can be built whose first try failed', async () => {
    // This sale takes number 1 and prints the one DANFE that is counted below.
    await e.vender();
    const { fiscal_snapshot_json: regra } = e.banco.prepare('select * from produto').get() as Record<
      string,
      string
    >;
    e.banco.prepare(`update produto set fiscal_snapshot_json = null`).run();
    const { fiscal, notaId } = await e.vender();
    expect(fiscal.emitido).toBe(false);
    expect(danfes()).toHaveLength(1);
    await e.fiscal.processarFila();
    expect(nota(notaId).ultimoErro).toContain('está sem regra fiscal');

    e.banco.prepare(`update produto set fiscal_snapshot_json = ?`).run(regra);
    e.banco.prepare(`update venda_item set fiscal_snapshot_json = ?`).run(regra);
    await e.fiscal.processarNota(notaId);
    expect(danfes()).toHaveLength(2);
    // The tries that failed used up no number: the first sale has 1, and this note gets 2 once it
    // can be built.
    expect(nota(notaId)).toMatchObject({ status: 'CONTINGENCIA_PENDENTE', numero: 2, ultimoErro: null });
  });
});

describe('when an answer is lost', () => {
  // SEFAZ takes the note and its answer never arrives, so it holds an authorisation of which the
  // terminal knows nothing.
  beforeEach(() => e.sefaz.definirComportamento({ tipo: 'ENVIA_E_SOME' }));

  test('adopts the authorisation that SEFAZ holds, without sending again', async () => {
    const { consultarProtocolo } = e.sefaz;
    // The query fails as well, so that the sale ends in doubt instead of being settled at once.
    e.sefaz.consultarProtocolo = async () => ({ ok: false, fase: 'RESPOSTA', erro: 'Silêncio' });
    const { notaId, fiscal } = await e.vender();
    expect(fiscal.motivo).toBe(
      'A SEFAZ não respondeu e a nota pode já estar autorizada. O caixa consulta sozinho. Nada a fazer aqui.',
    );
    // A query that fails proves nothing, not even when the link is down for new notes.
    e.sefaz.definirComportamento({ tipo: 'SEM_CONEXAO' });
    await e.vender();
    await e.fiscal.processarNota(notaId);
    // A `tpEmis` still at 1 shows that the note was not rebuilt for contingency. With a new key
    // the same sale could end up with two notes.
    expect(nota(notaId)).toMatchObject({ status: 'ENVIADA_SEM_RESPOSTA', tpEmis: 1 });

    e.sefaz.consultarProtocolo = consultarProtocolo;
    e.sefaz.definirComportamento({ tipo: 'AUTORIZA' });
    await e.fiscal.processarFila();
    expect(nota(notaId).status).toBe('AUTORIZADA');
    expect(e.notas.eventos(notaId).at(-1)!.mensagem_sefaz).toBe(
      'Autorização recuperada pela consulta de protocolo.',
    );
    // One note for each of the two sales. A third would mean that the one in doubt had been sent
    // again.
    expect(naSefaz()).toHaveLength(2);
  });

  // After 1 minute the note goes out with the key it had, after 11 with a new one. The third row
  // waits only 4 minutes, but the clock of SEFAZ is 2 ahead and no trace of a sending is left, and
  // there too the key must change.
  test.each([
    { minutos: 1, outraChave: false },
    { minutos: 11, outraChave: true },
    { minutos: 4, sefazAdiantadaMs: 2 * MINUTO, outraChave: true, antesDeSair: true },
  ])('sends a note that SEFAZ never got after $minutos min, anew only if too old', async caso => {
    e.fechar();
    // The row itself serves as options, which is how `sefazAdiantadaMs` of the third one takes
    // effect.
    e = montarEmissao(caso);
    const { transmitir } = e.sefaz;
    // The real method is not called, so SEFAZ holds nothing. The terminal can't tell this from an
    // answer that was lost.
    e.sefaz.transmitir = async () => ({ ok: false, fase: 'RESPOSTA', erro: 'Silêncio' });
    const { notaId } = await e.vender();
    const { chaveAcesso, numero } = nota(notaId);
    e.sefaz.transmitir = transmitir;
    e.sefaz.definirComportamento({ tipo: 'AUTORIZA' });
    // As if the power had gone between its signature and its sending.
    if (caso.antesDeSair) e.banco.prepare("delete from evento_nfce where tipo = 'TENTATIVA_ENVIO'").run();
    e.avancar(caso.minutos * MINUTO);
    await e.fiscal.processarFila();
    expect(nota(notaId)).toMatchObject({ status: 'AUTORIZADA', numero });
    // The number stays in each case. Only the key tells whether the note was signed anew.
    expect(nota(notaId).chaveAcesso !== chaveAcesso).toBe(caso.outraChave);
  });

  test('goes into contingency with it only when SEFAZ can no longer be working on it', async () => {
    const perder = async () => ({ ok: false as const, fase: 'RESPOSTA' as const, erro: 'Silêncio' });
    const { transmitir } = e.sefaz;
    // Lost without reaching SEFAZ, which the terminal learns only by asking.
    e.sefaz.transmitir = perder;
    const { notaId } = await e.vender();
    const { chaveAcesso, numero } = nota(notaId);
    e.sefaz.transmitir = transmitir;
    // It answers queries, and refuses to work on new notes.
    e.sefaz.definirComportamento({ tipo: 'PARALISADO' });
    await e.fiscal.processarNota(notaId);
    // SEFAZ doesn't know the note, yet the sending is recent and might still be worked on. The old
    // key has to stay.
    expect(nota(notaId)).toMatchObject({ status: 'ENVIADA_SEM_RESPOSTA', chaveAcesso });
    e.avancar(11 * MINUTO);
    await e.fiscal.processarNota(notaId);
    // `tpEmis` goes from 1 to 9, the value for offline contingency, and the number is kept.
    expect(nota(notaId)).toMatchObject({ status: 'CONTINGENCIA_PENDENTE', tpEmis: 9, numero });
  });

  test('asks first after a power cut in the middle of a transmission', async () => {
    // Without an end to the query the sale hangs just after its transmission, where the power is
    // to fail.
    e.sefaz.consultarProtocolo = () => new Promise(() => {});
    // It may still end after the test, without a database.
    e.vender().catch(() => {});
    await expect.poll(() => e.sefaz.notas.size).toBe(1);
    const { id } = e.notas.listar()[0]!;
    // The database still says EM_FILA although SEFAZ already has the note, so after a restart the
    // status alone can't tell whether it was sent.
    expect(nota(id).status).toBe('EM_FILA');
    e.religar();
    // Deleting the replacement brings back the method of the class beneath it.
    delete (e.sefaz as Partial<typeof e.sefaz>).consultarProtocolo;
    // In contingency it would get a new key, and the customer a second note.
    e.repositorio.entrarEmContingencia('Falha');
    e.sefaz.definirComportamento({ tipo: 'AUTORIZA' });
    await e.fiscal.processarNota(id);
    // Still a single note, under the key that it was first sent with.
    expect(naSefaz()).toEqual([[1, nota(id).chaveAcesso]]);
    expect(nota(id).status).toBe('AUTORIZADA');
  });
});

test('keeps a refused note out of the queue until a person sends it again, with the same number', async () => {
  e.sefaz.definirComportamento({ tipo: 'REJEITA', codigo: 778 });
  const { fiscal, notaId } = await e.vender();
  const { chaveAcesso, numero } = nota(notaId);
  expect(fiscal.emitido).toBe(false);
  expect(nota(notaId)).toMatchObject({ status: 'REJEITADA', codigoRejeicao: 778 });
  e.sefaz.definirComportamento({ tipo: 'AUTORIZA' });
  // With SEFAZ accepting again, the pass still leaves the refused note alone: nothing about it has
  // changed since.
  expect(await e.fiscal.processarFila()).toEqual({ processadas: 0, resolvidas: 0 });

  expect((await e.fiscal.processarNota(notaId)).status).toBe('AUTORIZADA');
  expect(nota(notaId)).toMatchObject({ numero, codigoRejeicao: null });
  // The number is used again, but the note is built and signed anew, which gives it another key.
  expect(nota(notaId).chaveAcesso).not.toBe(chaveAcesso);
});

test('tells the back office of a refused note that was sent again, whatever SEFAZ answers', async () => {
  e.sefaz.definirComportamento({ tipo: 'REJEITA', codigo: 778 });
  const { notaId } = await e.vender();
  // Marks the note as already told to the back office, which has therefore last heard of a
  // refusal. Any text would do.
  e.notas.atualizar(notaId, { sincronizadaEm: 'antes' });
  e.sefaz.atrasoDaConsultaMs = MINUTO;
  e.sefaz.definirComportamento({ tipo: 'ENVIA_E_SOME' });
  expect((await e.fiscal.processarNota(notaId)).status).toBe('ENVIADA_SEM_RESPOSTA');
  // The mark must be gone even though the new sending ended in doubt. Otherwise the office would
  // go on believing in the refusal.
  expect(e.notas.aSincronizar()).toEqual([{ id: notaId }]);
});

// With AUTORIZA the sale itself meets the refusal. With SEM_CONEXAO the note first goes into
// contingency, and the queue meets it later.
test.each(['AUTORIZA', 'SEM_CONEXAO'] as const)(
  'sends a refused note under a new number when its own is taken (%s)',
  async tipo => {
    // Takes number 1 at SEFAZ, where it stays when the terminal is made to forget it below.
    const { notaId: esquecida } = await e.vender();
    // A database from an old copy knows neither the note nor that its number is used.
    e.banco.prepare('delete from nota_fiscal_consumidor where id = ?').run(esquecida);
    e.banco.prepare('update faixa_numeracao set proximo_numero = 1').run();
    e.avancar(10 * MINUTO);
    // Yesterday's cash would sell nothing, and it may be past midnight by now.
    e.banco
      .prepare('update sessao_caixa set aberto_em = ?')
      .run(new Date(Date.now() + 10 * MINUTO).toISOString());
    e.sefaz.definirComportamento({ tipo });
    const { notaId } = await e.vender();
    e.sefaz.definirComportamento({ tipo: 'AUTORIZA' });
    await e.fiscal.processarFila();
    expect(nota(notaId)).toMatchObject({ status: 'REJEITADA', codigoRejeicao: 539, numero: 1 });
    await e.fiscal.processarNota(notaId);
    // Elsewhere a refused note keeps its number when it is sent again. Here that would bring the
    // same refusal each time, so it takes the next one.
    expect(nota(notaId)).toMatchObject({ status: 'AUTORIZADA', numero: 2 });
  },
);

test('sends a note whose series SEFAZ refuses under a number of the series that the office has given since', async () => {
  e.sefaz.definirComportamento({ tipo: 'SEM_CONEXAO' });
  // One note is refused after it was issued in contingency, the other below straight from the
  // sale. Both have to find their way into the new series.
  const { notaId: noPapel } = await e.vender();
  e.sefaz.definirComportamento({ tipo: 'REJEITA', codigo: 266 });
  await e.fiscal.processarFila();
  const { notaId } = await e.vender();
  const reenviar = async () => {
    for (const id of [noPapel, notaId]) await e.fiscal.processarNota(id);
    return [noPapel, notaId].map(nota).map(({ status, serie, numero }) => [status, serie, numero]);
  };
  // As long as the terminal knows no other series, sending again changes nothing: the notes are
  // refused once more and keep 1 and 2.
  expect(await reenviar()).toEqual([
    ['REJEITADA', 1, 1],
    ['REJEITADA', 1, 2],
  ]);
  e.repositorio.gravarPacote(pacoteDeTeste({ serie: 7 }));
  // The new range starts at 301, so the two notes get 301 and 302 in the order in which they are
  // sent.
  e.repositorio.gravarFaixa({ ambiente: 'PRODUCAO', serie: 7, numeroInicial: 301, numeroFinal: 400 });
  e.sefaz.definirComportamento({ tipo: 'AUTORIZA' });
  expect(await reenviar()).toEqual([
    ['AUTORIZADA', 7, 301],
    ['AUTORIZADA', 7, 302],
  ]);
});

test('takes no number for a note that cannot be built, and skips numbers that are voided or in use', async () => {
  e.repositorio.gravarCredenciais({
    ambiente: 'PRODUCAO',
    pfxBase64: e.repositorio.credenciais()!.pfx.toString('base64'),
    senha: e.repositorio.credenciais()!.senha,
    idCsc: '1',
    tokenCsc: '',
    validoAte: '',
  });
  const { notaId, fiscal } = await e.vender();
  expect(fiscal.motivo).toBe('CSC ausente: sem ele o QR Code nasce inconsultável.');
  // The whole range is still free: the try that failed to build the note took nothing from it.
  expect(e.repositorio.numerosDisponiveis('PRODUCAO', 1)).toBe(1000);

  e.repositorio.gravarCredenciais({
    ambiente: 'PRODUCAO',
    pfxBase64: e.repositorio.credenciais()!.pfx.toString('base64'),
    senha: e.repositorio.credenciais()!.senha,
    idCsc: '1',
    tokenCsc: 'CSC',
    validoAte: '',
  });
  e.repositorio.gravarPacote(
    pacoteDeTeste({ faixasInutilizadas: [{ serie: 1, numeroInicial: 1, numeroFinal: 3 }] }),
  );
  // Puts in a note that holds number 4 without the range having given it out, as may happen when
  // the two disagree.
  const outra = e.notas.criarEmFila({
    vendaId: 'antiga',
    terminalId: 'terminal',
    operadorId: null,
    ambiente: 'PRODUCAO',
    valorTotalCentavos: 1,
    cpfCnpjConsumidor: null,
  });
  e.notas.atualizar(outra, { serie: 1, numero: 4, status: 'AUTORIZADA' });
  await e.fiscal.processarNota(notaId);
  // 1 to 3 are voided and 4 is in use, so the first free number is 5.
  expect(nota(notaId)).toMatchObject({ status: 'AUTORIZADA', numero: 5 });
  // All five count as used, the four skipped ones too: 1000 less 5 leaves 995.
  expect(e.repositorio.numerosDisponiveis('PRODUCAO', 1)).toBe(995);

  // What was passed over in vain counts as used, or no new numbers would be asked for.
  e.repositorio.gravarPacote(
    pacoteDeTeste({ faixasInutilizadas: [{ serie: 1, numeroInicial: 6, numeroFinal: 1000 }] }),
  );
  expect((await e.vender()).fiscal.motivo).toBe(
    'Sem numeração disponível para NFC-e. Conecte à rede para receber numeração nova.',
  );
  expect(e.repositorio.numerosDisponiveis('PRODUCAO', 1)).toBe(0);
});

test('rejects a sale without tax rule with the reason, and uploads it all the same', async () => {
  e.produto(2, 500, { fiscal_snapshot_json: snapshotDeTeste({}, { erro: 'Falta o NCM do Produto 2.' }) });
  const { fiscal, notaId } = await e.vender('2');
  expect(fiscal.motivo).toBe('Falta o NCM do Produto 2.');
  await e.fiscal.processarFila();
  // No number was taken, so none has to be voided for this sale.
  expect(nota(notaId)).toMatchObject({ status: 'REJEITADA', numero: null });
  expect(e.notas.aSincronizar().map(({ id }) => id)).toEqual([notaId]);
});

describe('cancelling', () => {
  const justificativa = 'Cliente desistiu da compra';

  test('refuses what SEFAZ would, and ends a note as cancelled only when SEFAZ has it so', async () => {
    const { notaId } = await e.vender();
    // "curta" has 5 characters, and 15 less 5 gives the 10 that the message names.
    expect(await e.fiscal.cancelar(notaId, 'curta', 'op')).toMatchObject({
      ok: false,
      mensagem: 'A justificativa precisa de pelo menos 15 caracteres. Faltam 10.',
    });
    e.sefaz.definirComportamento({ tipo: 'SEM_CONEXAO' });
    expect((await e.fiscal.cancelar(notaId, justificativa, 'op')).ok).toBe(false);
    // The event never left, so the note is still valid at SEFAZ and must be so here.
    expect(nota(notaId).status).toBe('AUTORIZADA');

    // The event arrives and its answer is lost: the protocol query tells.
    e.sefaz.definirComportamento({ tipo: 'ENVIA_E_SOME' });
    expect(await e.fiscal.cancelar(notaId, justificativa, 'op')).toMatchObject({
      ok: true,
      mensagem: 'Nota 1 cancelada.',
    });
    // The empty `sincronizadaEm` puts the note up for upload again, so that the back office hears
    // of the cancellation.
    expect(nota(notaId)).toMatchObject({ status: 'CANCELADA', sincronizadaEm: null });
  });

  test('asks again after a power cut, and knows who cancelled, when SEFAZ took the event and nobody heard of it', async () => {
    const { notaId } = await e.vender();
    const { enviarEvento } = e.sefaz;
    // The event takes effect at SEFAZ, but the call never returns, so the terminal goes down
    // without an answer.
    e.sefaz.enviarEvento = async (...evento) => {
      await enviarEvento.apply(e.sefaz, evento);
      return new Promise(() => {});
    };
    void e.fiscal.cancelar(notaId, justificativa, 'op');
    await expect.poll(() => [...e.sefaz.notas.values()][0]!.cancelamento).not.toBeNull();
    e.religar();
    await e.fiscal.processarFila();
    expect(nota(notaId)).toMatchObject({ status: 'CANCELADA', sincronizadaEm: null });
    const pedido = "select operador_id, justificativa from evento_nfce where tipo = 'CANCELAMENTO'";
    // The queue is given neither operator nor reason. Both can only come from what the interrupted
    // call had stored before the cut. A single row also shows that the request was not recorded
    // twice.
    expect(e.banco.prepare(pedido).all()).toEqual([{ operador_id: 'op', justificativa }]);
  });

  test('works at once on a computer whose clock is behind that of SEFAZ', async () => {
    e.fechar();
    // A time of authorisation given by SEFAZ lies up to 4 minutes in the future of this computer,
    // which must not hold up the cancellation.
    e = montarEmissao({ sefazAdiantadaMs: 4 * MINUTO });
    const { notaId } = await e.vender();
    expect((await e.fiscal.cancelar(notaId, justificativa, 'op')).mensagem).toBe('Nota 1 cancelada.');
  });

  test('forgets no event that SEFAZ may still be working on, whatever a later try meets', async () => {
    const { notaId } = await e.vender();
    const { enviarEvento } = e.sefaz;
    // Keeps the event back, so that the test can let it reach SEFAZ long after the terminal has
    // stopped waiting.
    let chegar = () => {};
    e.sefaz.enviarEvento = async (...evento) => {
      chegar = () => void enviarEvento.apply(e.sefaz, evento);
      return { ok: false, fase: 'RESPOSTA', erro: 'Silêncio' };
    };
    await e.fiscal.cancelar(notaId, justificativa, 'op');
    await e.fiscal.processarFila();
    // A failure to connect proves only that this second event never left. It says nothing of the
    // first, which is still on its way, so the note must go on being asked about.
    e.sefaz.enviarEvento = async () => ({ ok: false, fase: 'CONEXAO', erro: 'Sem rede' });
    await e.fiscal.cancelar(notaId, justificativa, 'op');
    chegar();
    await e.fiscal.processarFila();
    expect(nota(notaId).status).toBe('CANCELADA');
  });

  test('is no longer possible once the time that the law gives has run out', async () => {
    const { notaId } = await e.vender();
    // Refusal begins short of the full 30 minutes: at 29.5 the note can no longer be cancelled. A
    // longer wait here would not notice if that margin were lost.
    e.avancar(29.5 * MINUTO);
    expect((await e.fiscal.cancelar(notaId, justificativa, 'op')).mensagem).toBe(
      'O prazo de 30 minutos para cancelar esta nota já passou. O acerto precisa ser feito com o contador.',
    );
  });
});

test('lets notes of production wait while the terminal tests, and ends the test notes when it sells again', async () => {
  e.sefaz.definirComportamento({ tipo: 'SEM_CONEXAO' });
  const { notaId: deProducao } = await e.vender();
  e.repositorio.gravarPacote(pacoteDeTeste({ ambiente: 'HOMOLOGACAO' }));
  // Each environment has numbers of its own, so series 1 may start at 1 in both.
  e.repositorio.gravarFaixa({ ambiente: 'HOMOLOGACAO', serie: 1, numeroInicial: 1, numeroFinal: 9 });
  const { notaId: deTeste } = await e.vender();
  e.sefaz.definirComportamento({ tipo: 'PARALISADO' });
  await e.fiscal.processarFila();
  // The pass ran while the terminal was set to testing, and must not have touched the note of
  // production.
  expect(nota(deProducao).status).toBe('CONTINGENCIA_PENDENTE');

  e.sefaz.definirComportamento({ tipo: 'AUTORIZA' });
  e.repositorio.gravarPacote(pacoteDeTeste());
  await e.fiscal.processarFila();
  // The real note goes out at last. The test note will never be sent from a terminal in
  // production, and as REJEITADA it no longer waits in the queue.
  expect([nota(deProducao).status, nota(deTeste).status]).toEqual(['AUTORIZADA', 'REJEITADA']);
});

test('tells why no note can be issued, and sells all the same', async () => {
  // The cases run one after the other on the same terminal. Each of the first three writes a whole
  // package, which undoes the one before. The last leaves series 2 without numbers in place, so
  // the missing certificate must be told ahead of the missing numbers. The clock is off by 301
  // seconds, just over the 5 minutes that the message gives.
  const casos: [() => void, string][] = [
    [
      () =>
        e.repositorio.gravarPacote(
          pacoteDeTeste({ horaDoServidor: new Date(Date.now() - 301_000).toISOString() }),
        ),
      'O relógio deste computador está 5 minutos fora do horário do servidor. Acerte a hora antes de emitir.',
    ],
    [
      () =>
        e.repositorio.gravarPacote(
          pacoteDeTeste({ configuracao: { ...pacoteDeTeste().configuracao, testeHomologacaoOk: false } }),
        ),
      'A emissão em produção exige um teste em homologação antes. Abra Fiscal > NFC-e na retaguarda.',
    ],
    [
      () => {
        // No range was ever given for series 2, while that of series 1 still has numbers.
        e.repositorio.gravarPacote(pacoteDeTeste({ serie: 2 }));
      },
      'Sem numeração disponível para NFC-e. Conecte à rede: o caixa pede numeração nova sozinho.',
    ],
    [
      () => e.banco.prepare('delete from credencial_fiscal').run(),
      'Este caixa está sem o certificado digital. Sincronize com Ctrl+F9 ou chame o administrador.',
    ],
  ];
  for (const [preparar, motivo] of casos) {
    preparar();
    const { fiscal, notaId } = await e.vender();
    expect(fiscal).toEqual({ emitido: false, motivo, serie: null, numero: null });
    // The sale is closed all the same, and its note waits for the obstacle to go.
    expect(nota(notaId).status).toBe('EM_FILA');
  }
});

test('reprints a test note as one without value, also once the terminal issues real ones', async () => {
  e.fechar();
  e = montarEmissao({ ambiente: 'HOMOLOGACAO' });
  const { notaId } = await e.vender();
  e.repositorio.gravarPacote(pacoteDeTeste());
  // The environment of the note decides, not the one that the terminal is in now. A test note
  // reprinted as a real one would pass for a valid document.
  expect(e.fiscal.reimprimir(notaId, 'op')).toContain('SEM VALOR FISCAL');
});
