/*
 * Checks when a note must keep its access key or number and when it may get another, against a
 * simulated SEFAZ. A test sets how SEFAZ behaves, sells or processes a note, moves the clock and
 * then compares the stored note with the keys that SEFAZ holds. Behaviour has to be set before the
 * call that should meet it, and it stays in force until it is changed.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { type EmissaoDeTeste, montarEmissao } from '../../../testes/fiscal/emissao';
import { recusa, SEM_RESPOSTA } from '../../../testes/sefaz/simulado';
import { gravarConfiguracao } from '../../dados/configuracao';
import { marcarCopiaRestaurada } from '../identidade/copia-restaurada';

const MINUTO = 60_000;

/**
 * Replaced before each test. The helpers below read it when they are called, so a test may also
 * put another one in its place.
 */
let e: EmissaoDeTeste;
beforeEach(() => {
  e = montarEmissao();
});
afterEach(() => {
  // One test fakes `Date`; without this the next `montarEmissao` would start on the faked time.
  vi.useRealTimers();
  e.fechar();
});

const nota = (id: string) => e.notas.porId(id)!;
/**
 * A second key here for a single sale would mean a duplicated note.
 */
const naSefaz = () => [...e.sefaz.notas.keys()];

describe('a note whose answer was lost, and that the query of SEFAZ does not show yet', () => {
  let notaId: string;
  let chaveAcesso: string | null;
  // SEFAZ gets the note but its answer is lost, and for 60 minutes the query doesn't show it. The
  // first key is remembered for the tests to compare with.
  const perder = async () => {
    e.sefaz.atrasoDaConsultaMs = 60 * MINUTO;
    e.sefaz.definirComportamento({ tipo: 'ENVIA_E_SOME' });
    ({ notaId } = await e.vender());
    ({ chaveAcesso } = nota(notaId));
  };

  // 204 confirms that SEFAZ holds the key and is stored while the note goes on waiting. 778
  // refuses only the second sending; the first is still open, so the note isn't marked as refused.
  test.each([
    { codigo: 204, comportamento: { tipo: 'AUTORIZA' }, guardado: 204 },
    { codigo: 778, comportamento: { tipo: 'REJEITA', codigo: 778 }, guardado: null },
  ] as const)('keeps its key when it is sent again and gets $codigo, also after a restart', async caso => {
    await perder();
    e.sefaz.definirComportamento(caso.comportamento);
    const esperando = { status: 'ENVIADA_SEM_RESPOSTA', chaveAcesso, codigoRejeicao: caso.guardado };
    await e.fiscal.processarNota(notaId);
    expect(nota(notaId)).toMatchObject(esperando);
    // The times remembered in `EnviosDasNotas` are gone after this; the stored sending events
    // alone must hold the key.
    e.religar();
    await e.fiscal.processarNota(notaId);
    expect(nota(notaId)).toMatchObject(esperando);

    // Now the query shows the note: it is adopted under its first key, and `autorizar` clears the
    // stored code.
    e.sefaz.atrasoDaConsultaMs = 0;
    e.avancar(2 * MINUTO);
    await e.fiscal.processarFila();
    expect(nota(notaId)).toMatchObject({ status: 'AUTORIZADA', chaveAcesso, codigoRejeicao: null });
    expect(naSefaz()).toEqual([chaveAcesso]);
  });

  test('is never built anew once SEFAZ said that it has it, however long the query knows nothing', async () => {
    await perder();
    e.sefaz.definirComportamento({ tipo: 'AUTORIZA' });
    // The steps add up to 0, 2 and 22 minutes, past `PROCESSAMENTO_MAXIMO_MS`. The unanswered
    // sending may be struck off by then, but the one answered with 204 still makes
    // `podeTrocarChave` false.
    for (const minutos of [0, 2, 20]) {
      e.avancar(minutos * MINUTO);
      await e.fiscal.processarNota(notaId);
    }
    // Sent again once: after that answer it is only asked about.
    expect(e.sefaz.chamadas.transmitir).toBe(2);
    expect(nota(notaId)).toMatchObject({ status: 'ENVIADA_SEM_RESPOSTA', chaveAcesso });
    expect(naSefaz()).toEqual([chaveAcesso]);
  });

  test('keeps its key when the computer sleeps between a question and its answer', async () => {
    await perder();
    const { consultarProtocolo } = e.sefaz;
    // The ten minutes pass after SEFAZ has replied and before the caller sees it.
    // `consultarExistencia` took its moment before asking, so they don't count towards the age of
    // the sending.
    e.sefaz.consultarProtocolo = async chave => {
      const resposta = await consultarProtocolo.call(e.sefaz, chave);
      e.avancar(10 * MINUTO);
      return resposta;
    };
    e.sefaz.definirComportamento({ tipo: 'AUTORIZA' });
    await e.fiscal.processarNota(notaId);
    expect(nota(notaId)).toMatchObject({ status: 'ENVIADA_SEM_RESPOSTA', chaveAcesso });
  });

  test('is found again when an earlier version of the program had given it up as refused', async () => {
    await perder();
    // A refusal on record although SEFAZ holds the note: processing must find the old key instead
    // of issuing another.
    e.notas.atualizar(notaId, { status: 'REJEITADA', codigoRejeicao: 204 });
    e.sefaz.atrasoDaConsultaMs = 0;
    e.sefaz.definirComportamento({ tipo: 'AUTORIZA' });
    await e.fiscal.processarNota(notaId);
    expect(nota(notaId)).toMatchObject({ status: 'AUTORIZADA', chaveAcesso });
    expect(naSefaz()).toEqual([chaveAcesso]);
  });

  test('brings its sale no second one when an earlier version had given its key up too soon', async () => {
    await perder();
    e.banco.prepare("update evento_nfce set codigo_sefaz = 217 where tipo = 'TENTATIVA_ENVIO'").run();
    e.notas.atualizar(notaId, { status: 'REJEITADA', codigoRejeicao: 778 });
    e.sefaz.definirComportamento({ tipo: 'AUTORIZA' });
    // Two rounds with a query that knows nothing and one that sees the note; none may bring the
    // sale a second key.
    for (const atraso of [60 * MINUTO, 60 * MINUTO, 0]) {
      e.sefaz.atrasoDaConsultaMs = atraso;
      await e.fiscal.processarNota(notaId);
      expect(nota(notaId)).toMatchObject({ status: 'REJEITADA', codigoRejeicao: 539 });
    }
    expect(naSefaz()).toEqual([chaveAcesso]);
  });

  test('does not grow old by a clock that is set meanwhile, nor does a cancellation', async () => {
    e.fechar();
    // Without a fixed time, so that faking `Date` below reaches the program.
    e = montarEmissao({ agora: undefined });
    const { notaId: cancelada } = await e.vender();
    await perder();
    // The behaviour set by `perder` still applies, so the answer to the cancellation is lost too.
    const { mensagem } = await e.fiscal.cancelar(cancelada, 'Cliente desistiu da compra', null);
    expect(mensagem).toContain('a nota pode já estar cancelada');
    e.sefaz.definirComportamento({ tipo: 'AUTORIZA' });
    // Only the time of day jumps. The age of a sending is measured by `cronometro`, so the note
    // must not count as ten minutes older.
    vi.useFakeTimers({ now: Date.now() + 10 * MINUTO, toFake: ['Date'] });
    await e.fiscal.processarFila();
    expect(nota(notaId)).toMatchObject({ status: 'ENVIADA_SEM_RESPOSTA', chaveAcesso });
    e.sefaz.atrasoDaConsultaMs = 0;
    await e.fiscal.processarFila();
    expect([cancelada, notaId].map(id => nota(id).status)).toEqual(['CANCELADA', 'AUTORIZADA']);
    expect(naSefaz()).toHaveLength(2);
  });
});

// `recusa` is the answer to the first sending, and `consulta` replaces the query's answer about
// the other key. A first 999 leaves doubt, as does a restored copy. Query answers 108 and 999
// settle nothing, while 301 is a denial and frees the sale to take a new number.
test.each([
  { recusa: 778, consulta: null, novoNumero: true },
  { recusa: 778, consulta: null, deCopia: true, novoNumero: false },
  { recusa: 999, consulta: null, novoNumero: false },
  { recusa: 778, consulta: recusa(108, null), novoNumero: false },
  { recusa: 778, consulta: recusa(999, null), novoNumero: false },
  { recusa: 778, consulta: recusa(301, null), novoNumero: true },
])(
  'gives up a number that another register took since only if it can be no note of the sale ($recusa, $consulta.codigo)',
  async caso => {
    e.sefaz.definirComportamento({ tipo: 'REJEITA', codigo: caso.recusa });
    const { notaId } = await e.vender();
    // The first 35 characters cover all that `numeroDaChave` compares, positions 6 to 33. With
    // nine other digits it is a different key of 44 under the same number.
    const deOutroCaixa = `${nota(notaId).chaveAcesso!.slice(0, 35)}123456789`;
    const autorizadoEm = new Date().toISOString();
    const protocolo = '135000000000001';
    const outra = { chaveAcesso: deOutroCaixa, serie: 1, numero: 1, protocolo, autorizadoEm, xml: '' };
    e.sefaz.lembrar({ ...outra, cancelamento: null });
    e.avancar(MINUTO);
    e.sefaz.definirComportamento({ tipo: 'AUTORIZA' });
    await e.fiscal.processarNota(notaId);
    expect(nota(notaId)).toMatchObject({ status: 'REJEITADA', codigoRejeicao: 539 });

    if (caso.deCopia) {
      // The year lies after the note's creation, so the note counts as one from the copy and its
      // recorded refusals no longer prove enough.
      marcarCopiaRestaurada(e.banco, '2999');
      gravarConfiguracao(e.banco, 'historicoRestauradoEm', '2999');
    }
    const { consulta } = caso;
    if (consulta) e.sefaz.consultarProtocolo = async () => consulta;
    await e.fiscal.processarNota(notaId);
    expect(nota(notaId)).toMatchObject(
      caso.novoNumero ? { status: 'AUTORIZADA', numero: 2 } : { status: 'REJEITADA', codigoRejeicao: 539 },
    );
  },
);

test('lets a note end as refused once SEFAZ can have nothing of it', async () => {
  const { transmitir } = e.sefaz;
  // Unlike in `perder`, nothing reaches the simulated SEFAZ, yet the program can't tell the
  // difference.
  e.sefaz.transmitir = async () => SEM_RESPOSTA;
  const { notaId } = await e.vender();
  e.sefaz.transmitir = transmitir;
  e.sefaz.definirComportamento({ tipo: 'REJEITA', codigo: 778 });
  await e.fiscal.processarNota(notaId);
  expect(nota(notaId).status).toBe('ENVIADA_SEM_RESPOSTA');
  // One millisecond past the limit, because `consultarExistencia` compares with `>`: at exactly
  // ten minutes the open sending wouldn't be struck off.
  e.avancar(10 * MINUTO + 1);
  await e.fiscal.processarNota(notaId);
  expect(nota(notaId)).toMatchObject({ status: 'REJEITADA', codigoRejeicao: 778 });
});

test('sends a note again though SEFAZ refuses its many queries', async () => {
  const { transmitir } = e.sefaz;
  e.sefaz.transmitir = async () => SEM_RESPOSTA;
  const { notaId } = await e.vender();
  const { chaveAcesso } = nota(notaId);
  // After a 656 `proximaPergunta` holds further queries back, so the next run has to send the note
  // without asking first, under the same key.
  e.sefaz.consultarProtocolo = async () => recusa(656, null);
  await e.fiscal.processarFila();
  e.sefaz.transmitir = transmitir;
  expect(await e.fiscal.processarFila()).toEqual({ processadas: 1, resolvidas: 1 });
  expect(naSefaz()).toEqual([chaveAcesso]);
});

test.each([228, 703])(
  'issues an offline note whose time SEFAZ refuses with %i as a normal one, when a person sends it again',
  async codigo => {
    e.sefaz.definirComportamento({ tipo: 'SEM_CONEXAO' });
    const { notaId } = await e.vender();
    const { numero } = nota(notaId);
    // The sale was made without a connection; this refusal comes when the queue sends the offline
    // note.
    e.sefaz.definirComportamento({ tipo: 'REJEITA', codigo });
    await e.fiscal.processarFila();
    expect(nota(notaId)).toMatchObject({ status: 'REJEITADA', codigoRejeicao: codigo, tpEmis: 9 });
    e.avancar(60 * MINUTO);
    e.sefaz.definirComportamento({ tipo: 'AUTORIZA' });
    await e.fiscal.processarNota(notaId);
    // The note is built again as type 1 but keeps its number, since the refused sending left
    // nothing at SEFAZ.
    expect(nota(notaId)).toMatchObject({ status: 'AUTORIZADA', tpEmis: 1, numero });
  },
);
