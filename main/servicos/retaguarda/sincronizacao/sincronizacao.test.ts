/*
 * Drives the whole sync service against a test back office that answers real requests, with a
 * fresh database for each case. The cases make that server refuse, hang or answer late through
 * `falhar`, run a cycle by hand or by the timer, and then read the outbox, the log, the status and
 * the list of requests received. The server is shared by all cases, so its faults, catalogue and
 * request list are reset before each one. Time limits are wide by default, and cases about time
 * narrow them through `montar`.
 */
import { afterAll, afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import type { StatusSincronizacao } from '../../../../compartilhado/api';
import { abrirBancoDeTeste, type BancoDeTeste } from '../../../../testes/apoio/banco';
import { iniciarRetaguarda, type Retaguarda } from '../../../../testes/retaguarda';
import type { Falha } from '../../../../testes/retaguarda/servidor';
import { clientePorId } from '../../../dados/consultas';
import { ServicoFilaEnvio } from '../../ligacao-retaguarda/fila-envio';
import { gravarSaldo, saldosGravados } from '../../ligacao-retaguarda/saldo-devedor';
import { temMais } from '../catalogo/tem-mais';
import { type OpcoesSincronizacao, ServicoSincronizacao } from '.';

const SUBIDA = 'POST /api/pdv/sync/subida';
const DESCIDA = 'POST /api/pdv/sync/descida';

let retaguarda: Retaguarda;
let teste: BancoDeTeste;
let fila: ServicoFilaEnvio;
let sync: ServicoSincronizacao;
let token: string;
const marcarRevogado = vi.fn();

beforeAll(async () => {
  retaguarda = await iniciarRetaguarda();
});
afterAll(() => retaguarda.fechar());
beforeEach(() => {
  teste = abrirBancoDeTeste();
  fila = new ServicoFilaEnvio(teste.banco, 'org-1', 'dispositivo-1');
  // Has to be set before `montar`, because the service's constructor already reads the token.
  token = retaguarda.token;
  marcarRevogado.mockClear();
  retaguarda.semFalhas();
  retaguarda.sincronizacao.catalogo('org-1').esvaziar();
  retaguarda.chamadas.length = 0;
  retaguarda.sincronizacao.recusar = () => null;
  retaguarda.sincronizacao.calar = () => false;
  montar();
});
afterEach(async () => {
  // Stopping the timer does not end a cycle that already runs. The database may close only after
  // that cycle has let go of the lock.
  sync.parar();
  await vi.waitFor(() => expect(sync.status().emAndamento).toBe(false));
  teste.fechar();
});

/**
 * Builds a new service over the same database and outbox, as a restart of the program would.
 * Inside a case it replaces `sync` without stopping the one before. The token is read at each
 * call, so a case can change it.
 */
function montar(opcoes: OpcoesSincronizacao = {}): void {
  const identidade = { token: () => token, urlRetaguarda: () => retaguarda.url, marcarRevogado };
  // Far above what a busy computer needs; the cases about time set their own.
  const limites = { tempoLimiteMs: 60_000, atrasoPrimeiroCicloMs: 3_600_000, intervaloBaseMs: 3_600_000 };
  sync = new ServicoSincronizacao(teste.banco, 'org-1', 'dispositivo-1', fila, identidade, {
    ...limites,
    ...opcoes,
  });
}

/**
 * Answers what `enfileirar` returned for each sale, in order; the back office's results refer to
 * the events by these values.
 */
const vender = (...ids: string[]) => ids.map(id => fila.enfileirar('VENDA_FINALIZADA', { id }));
const situacoes = () =>
  teste.banco.prepare('SELECT status, erro FROM fila_envio ORDER BY sequencia_local').raw().all();
/**
 * Newest line first, so `at(-1)` is the oldest.
 */
const log = () =>
  sync.status().log.map(linha => [linha.entidade, linha.quantidade, linha.sucesso, linha.detalheErro]);
const chamadas = (rota: string) => retaguarda.chamadas.filter(chamada => chamada.rota === rota).length;

/** Holds the answer back until it is called. `chegou` tells that the request is there. */
function segurar(rota: string) {
  let soltar = () => {};
  const solta = new Promise<void>(pronto => {
    soltar = pronto;
  });
  // A promise runs its function at once, so the fault is in place before `segurar` returns. Call
  // it before starting the cycle, or the request may slip past.
  const chegou = new Promise<void>(pronto => {
    const antesDeResponder = () => {
      pronto();
      return solta;
    };
    retaguarda.falhar({ rota, antesDeResponder, vezes: 1 });
  });
  return { chegou, soltar };
}

test('takes only what the back office names as accepted for delivered', async () => {
  // The sales below name a session, a terminal and an operator that have no rows here.
  teste.banco.pragma('foreign_keys = OFF');
  teste.banco.exec(`INSERT INTO venda (id, numero_local, sessao_id, terminal_id, operador_id, status,
      subtotal_centavos, total_centavos, criada_em)
    VALUES ('v1', 1, 's', 't', 'o', 'FINALIZADA', 1, 1, ''), ('v2', 2, 's', 't', 'o', 'FINALIZADA', 1, 1, '')`);
  // The third event, v3, is left out of the results on purpose: an event that the answer does not
  // mention must stay PENDENTE. The results also come in another order than the events, so they
  // have to be matched by `idEvento`.
  const [aceita, recusada, , outra] = vender('v1', 'v2', 'v3', 'v4');
  const resultados = [
    { idEvento: outra, situacao: 'REJEITADO', motivo: 'Outro motivo' },
    { idEvento: aceita, situacao: 'DUPLICADO' },
    { idEvento: recusada, situacao: 'REJEITADO', motivo: 'Caixa fechado' },
  ];
  retaguarda.falhar({ rota: SUBIDA, recusar: { status: 200, corpo: { resultados } } });

  // Only v1 counts, as DUPLICADO means that the back office already has it. The cycle as a whole
  // still succeeds, although the upload's log line is marked as failed.
  expect(await sync.sincronizarAgora()).toMatchObject({ ok: true, dados: { enviados: 1 } });
  expect(situacoes()).toEqual([
    ['ENVIADO', null],
    ['ERRO', 'Caixa fechado'],
    ['PENDENTE', null],
    ['ERRO', 'Caixa fechado'],
  ]);
  expect(log().at(-1)).toEqual([
    'eventos',
    1,
    false,
    expect.stringMatching(/^Caixa fechado Servidor não confirmou 1 de 4 evento\(s\) \(.{36}\)\. Sem ACEITO/),
  ]);
  // Only the delivered sale gets its stamp; the refused v2 stays without one.
  const carimbos = teste.banco.prepare('SELECT sincronizada_em IS NOT NULL FROM venda ORDER BY id').pluck();
  expect(carimbos.all()).toEqual([1, 0]);
});

test('counts a credit sale here until the balance that holds it has come', async () => {
  const catalogo = retaguarda.sincronizacao.catalogo('org-1');
  const ana = { id: 'ana', codigo: 1, nome: 'Ana', limiteCreditoCentavos: 50_000, ativo: true };
  const deve = () => clientePorId(teste.banco, 'ana')?.saldoDevedorCentavos;
  catalogo.mudar('cliente', { ...ana, saldoDevedorCentavos: 10_000 });
  await sync.sincronizarAgora();
  teste.banco.exec(`
    INSERT INTO venda (id, numero_local, sessao_id, terminal_id, operador_id, cliente_id, status,
      subtotal_centavos, total_centavos, criada_em)
    VALUES ('v1', 1, 's', 't', 'o', 'ana', 'FINALIZADA', 30000, 30000, '');
    INSERT INTO venda_pagamento (id, venda_id, finalizadora_id, finalizadora_nome, tipo, valor_centavos)
    VALUES ('p1', 'v1', 'f', 'Prazo', 'PRAZO', 30000)`);
  vender('v1');

  // The upload works and the catalogue fails, so the sale is delivered while the known balance is
  // still the old one: 10,000 plus 30,000 gives 40,000.
  retaguarda.falhar({ rota: DESCIDA, recusar: { status: 503 }, vezes: 1 });
  await sync.sincronizarAgora();
  expect([fila.totalPendentes(), deve()]).toEqual([0, 40_000]);
  // A new service, so whatever keeps the sale counted must come from the database and not from
  // memory.
  montar();
  catalogo.mudar('cliente', { ...ana, saldoDevedorCentavos: 40_000 });
  await sync.sincronizarAgora();
  // The new balance already holds the sale. Adding it again would give 70,000.
  expect(deve()).toBe(40_000);

  // Paid while a catalogue with the old balance was on its way.
  catalogo.mudar('cliente', { ...ana, saldoDevedorCentavos: 40_000, nome: 'Ana Lima' });
  const { chegou, soltar } = segurar(DESCIDA);
  const ciclo = sync.sincronizarAgora();
  await chegou;
  catalogo.mudar('cliente', { ...ana, saldoDevedorCentavos: 0, nome: 'Ana Lima' });
  // Saved while the cycle's request is still held back. The name from that answer must be applied,
  // but its balance must not replace this newer 0.
  gravarSaldo(teste.banco, 'ana', 0, { gravados: saldosGravados(teste.banco), vendas: [] });
  soltar();
  expect(await ciclo).toMatchObject({ ok: true, dados: { recebidos: 1 } });
  expect(clientePorId(teste.banco, 'ana')).toMatchObject({ nome: 'Ana Lima', saldoDevedorCentavos: 0 });

  // Sold for another company, which doesn't have it yet.
  teste.banco.exec('UPDATE venda SET sincronizada_em = NULL, historico_restaurado = 1');
  await sync.sincronizarAgora();
  expect(teste.banco.prepare('SELECT sincronizada_em FROM venda').pluck().get()).toBeNull();
});

test('sends new events past hundreds that are never taken, and asks again for all of those in turn', async () => {
  const { sincronizacao } = retaguarda;
  sincronizacao.calar = ({ payload }) => 'calada' in payload;
  sincronizacao.recusar = ({ payload }) => ('recusada' in payload ? 'Não aceita' : null);
  for (let i = 0; i < 200; i++) fila.enfileirar('TRABALHO_IMPRESSAO', { calada: true });
  for (let i = 0; i < 200; i++) fila.enfileirar('TRABALHO_IMPRESSAO', { recusada: true });
  vender('nova');
  // With batches of 200, the 400 events in front fill the first two, and none of them is
  // delivered. The upload ends within its limit, so `encerrando` stays false and the same service
  // can go on below.
  expect(await sync.encerrar(60_000)).toBe(0);
  const enviados = async () => {
    const resposta = await sync.sincronizarAgora();
    return resposta.ok && resposta.dados.enviados;
  };
  // The second cycle gets past both groups and delivers `nova`, the 401st event.
  expect([await enviados(), await enviados()]).toEqual([0, 1]);
  sincronizacao.recusar = () => null;
  // The 200 once refused are asked for again and now go through; the 200 silent ones stay in the
  // outbox.
  expect([await enviados(), fila.totalPendentes()]).toEqual([200, 200]);
  // Counts the exit upload and the three cycles together, so events that are never taken cannot
  // cause endless requests.
  expect(chamadas(SUBIDA)).toBe(7);
});

test('sends fewer events at once over a line too slow for all, and as many as before when it is not', async () => {
  montar({ tempoLimiteMs: 500 });
  const lotes = () =>
    retaguarda.chamadas.map(({ corpo }) => (corpo as { eventos?: [] }).eventos?.length ?? 0);
  // The request being answered is the last in the list. With more than 60 events it never gets an
  // answer and runs into the 500 ms limit; with 60 or fewer the result is `false` and the answer
  // goes out.
  const antesDeResponder = () => lotes().at(-1)! > 60 && new Promise(() => {});
  retaguarda.falhar({ rota: SUBIDA, antesDeResponder });
  for (let i = 0; i < 200; i++) vender(`v${i}`);
  // Ends only if the batch shrinks to 60 or fewer; a batch that stayed at 200 would keep the case
  // running until it times out.
  while (fila.totalPendentes() > 0) await sync.sincronizarAgora();

  retaguarda.semFalhas();
  retaguarda.chamadas.length = 0;
  // Each round adds 200 events, so there is enough to fill a whole batch. The loop ends once a
  // single request carries 200 again.
  while (Math.max(0, ...lotes()) < 200) {
    for (let i = 0; i < 200; i++) vender(`v${i}`);
    await sync.sincronizarAgora();
  }
});

// Each row gives the answer, the identity state, a part of the message and whether the terminal
// gets blocked. A 403 blocks only with `revogado: true`; a bare one counts as a refused token.
// Server errors and foreign pages leave the identity at 'OK'.
test.each<[Falha['recusar'], string, string, revogou: boolean]>([
  [
    { status: 401 },
    'TOKEN_RECUSADO',
    'A retaguarda não aceitou a identidade deste caixa (A retaguarda não reconheceu o token deste caixa.). A venda continua liberada e a fila está guardada: pareie o terminal outra vez.',
    false,
  ],
  [{ status: 403 }, 'TOKEN_RECUSADO', 'Este caixa foi revogado na retaguarda.', false],
  [
    { status: 403, corpo: { revogado: true, erro: ' Loja fechada. ' } },
    'REVOGADO',
    'Este caixa foi revogado na retaguarda. Loja fechada.',
    true,
  ],
  [{ status: 500, corpo: { erro: ' Sem espaço ' } }, 'OK', 'Retaguarda indisponível (Sem espaço).', false],
  [{ status: 502, corpo: '<html>' }, 'OK', 'Retaguarda indisponível (Retaguarda respondeu 502).', false],
  [{ status: 200, corpo: '<html>' }, 'OK', 'Retaguarda indisponível (A resposta não veio', false],
])(
  'tells an unwanted terminal from an unreachable back office: %j',
  async (recusar, situacao, erro, revogou) => {
    // One event waits, so the check of `totalPendentes` shows that no kind of refusal loses it.
    vender('v1');
    retaguarda.falhar({ recusar });
    expect(await sync.sincronizarAgora()).toEqual({ ok: false, erro: expect.stringContaining(erro) });
    expect(sync.status()).toMatchObject({ online: false, situacaoIdentidade: situacao, totalPendentes: 1 });
    expect(marcarRevogado).toHaveBeenCalledTimes(revogou ? 1 : 0);
  },
);

test('tells before the first cycle that the terminal has to be paired', () => {
  token = '';
  // The service from `beforeEach` was built with a token, and the check under test happens in the
  // constructor.
  montar();
  expect(sync.status().situacaoIdentidade).toBe('SEM_TOKEN');
});

test('blames no item for a catalogue that arrives in part', async () => {
  // Starts like a proper answer but breaks off inside an item. It has to read as a connection
  // problem, not as an item that could not be saved.
  retaguarda.falhar({ rota: DESCIDA, recusar: { status: 200, corpo: '{"lotes":{"produto":[{"id":"1"' } });
  const erro = expect.stringContaining(
    'Retaguarda indisponível (A resposta da retaguarda não chegou inteira.)',
  );
  expect(await sync.sincronizarAgora()).toEqual({ ok: false, erro });
});

test('gives up a cycle that hangs, and lets its late answer write nothing', async () => {
  montar({ tempoLimiteCicloMs: 100 });
  vender('v1');
  const presa = segurar(SUBIDA);
  const perdido = sync.sincronizarAgora();
  await presa.chegou;
  // The limit here is 100 ms, yet the text names 1 minute, the smallest figure it is expected to
  // show.
  expect(await perdido).toMatchObject({ ok: false, erro: expect.stringContaining('passou de 1 minuto(s)') });
  presa.soltar();
  // Asked later, so answered later.
  expect(await sync.contasTesouraria()).toEqual(['Cofre da loja', 'Banco']);
  // The late answer has been released, yet v1 is still pending and the log holds nothing but the
  // line about the stuck cycle. v1 will go up again in a later cycle.
  expect(situacoes()).toEqual([['PENDENTE', null]]);
  expect(log()).toEqual([['ciclo-preso', 0, false, expect.any(String)]]);
});

test('runs one cycle at a time, and one more for all events that came during it', async () => {
  // The 20 ms gather events queued together: v1 and v2 share one upload. The first automatic cycle
  // is an hour away and cannot interfere.
  montar({ atrasoAposEventoMs: 20 });
  const estados: StatusSincronizacao[] = [];
  sync.iniciar(estado => estados.push(estado));
  const presa = segurar(SUBIDA);
  vender('v1', 'v2');
  await presa.chegou;
  expect(await sync.sincronizarAgora()).toEqual({ ok: false, erro: 'Sincronização já em andamento' });
  vender('v3', 'v4');
  // The push of the run that found the lock taken.
  await vi.waitFor(() => expect(estados.some(estado => estado.emAndamento)).toBe(true));
  presa.soltar();
  await vi.waitFor(() => expect(fila.totalPendentes()).toBe(0));
  // One upload for v1 and v2, and one for v3 and v4, which came while the lock was taken.
  expect(chamadas(SUBIDA)).toBe(2);
});

test('leaves the catalogue for later while a sale is open, unless the operator asks', async () => {
  montar({ vendaEmAndamento: () => true, atrasoPrimeiroCicloMs: 0 });
  // A promise keeps its first value only, so `mudou` is the first status pushed, and later pushes
  // change nothing.
  const mudou = new Promise<StatusSincronizacao>(pronto => sync.iniciar(pronto));
  expect(await mudou).toMatchObject({ online: true, catalogoAdiado: true });
  expect(chamadas(DESCIDA)).toBe(0);
  expect(await sync.sincronizarAgora()).toMatchObject({
    dados: {
      mensagem: 'Sincronização concluída: 0 evento(s) enviado(s), 0 item(ns) de catálogo aplicado(s).',
    },
  });
  expect(chamadas(DESCIDA)).toBe(1);
});

test('asks less and less often while nobody answers, and as before after one success', async () => {
  montar({ atrasoPrimeiroCicloMs: 0, intervaloBaseMs: 10, intervaloMaximoMs: 40 });
  retaguarda.falhar({ recusar: { status: 503 } });
  const esperas: number[] = [];
  await new Promise<void>(pronto => {
    sync.iniciar(({ intervaloAtualMs }) => {
      if (esperas.push(intervaloAtualMs) === 5) pronto();
    });
  });
  sync.parar();
  // The wait doubles from 10 to 20 to 40 and then stays at the maximum, where 80 would have come
  // next.
  expect(esperas).toEqual([10, 20, 40, 40, 40]);
  retaguarda.semFalhas();
  await sync.sincronizarAgora();
  expect(sync.status()).toMatchObject({ falhasSeguidas: 0, intervaloAtualMs: 10 });
  // Newest first. Only the second and third failures, at which the wait grew, left a line; the
  // fourth and fifth stayed at 40 and added none.
  expect(log().filter(([entidade]) => entidade === 'agendamento')).toEqual([
    ['agendamento', 0, true, expect.stringMatching(/^Retaguarda respondeu depois de 5 falha/)],
    ['agendamento', 0, false, expect.stringMatching(/^Retaguarda fora do ar \(3 falha/)],
    ['agendamento', 0, false, expect.stringMatching(/^Retaguarda fora do ar \(2 falha/)],
  ]);
});

test('uploads once more at the exit, and waits neither for a cycle nor for a back office that hangs', async () => {
  // With an empty outbox the exit sends no request at all.
  expect(await sync.encerrar()).toBe(0);
  expect(retaguarda.chamadas).toEqual([]);
  vender('v1');
  expect(await sync.encerrar(60_000)).toBe(1);

  vender('v2');
  const presa = segurar(SUBIDA);
  const ciclo = sync.sincronizarAgora();
  await presa.chegou;
  // A cycle holds the lock, so the exit returns at once and sets `encerrando`. The answer released
  // afterwards is no longer written, which leaves v2 pending for the next start.
  expect(await sync.encerrar()).toBe(0);
  presa.soltar();
  await ciclo;
  expect(fila.totalPendentes()).toBe(1);

  // The service before is marked as closing, so the next part needs a new one.
  montar();
  const outra = segurar(SUBIDA);
  // Waits 520 ms at most: the 20 given here plus the 500 that `encerrar` adds.
  expect(await sync.encerrar(20)).toBe(0);
  outra.soltar();
  expect(fila.totalPendentes()).toBe(1);
});

test.each([
  [6, 'O relógio deste computador está 6 min adiantado em relação ao servidor.'],
  [-5.4, 'O relógio deste computador está 5 min atrasado em relação ao servidor.'],
  [4.9, null],
])('compares the clock with the back office: %d minutes', async (minutos, aviso) => {
  // A server time 6 minutes back makes this computer 6 minutes fast. The tolerance is 300,000 ms:
  // 6 minutes (360,000) and 5.4 (324,000) are beyond it, while 4.9 (294,000) counts as no
  // difference.
  const data = new Date(Date.now() - minutos * 60_000);
  // Even a failed answer serves, since `postarSemTeto` compares the clock before it looks at the
  // status.
  retaguarda.falhar({ rota: SUBIDA, recusar: { status: 500 }, data });
  vender('v1');
  await sync.sincronizarAgora();
  const { avisoRelogio } = sync.status();
  expect(avisoRelogio).toEqual(aviso && expect.stringContaining(aviso));
});

test('checks the sales once an hour, also after the clock was set back', async () => {
  // Only `Date` is faked. Real timers must go on, or the requests and their time limits would
  // stand still.
  vi.useFakeTimers({ toFake: ['Date'] });
  for (const data of ['2030-01-02T12:00', '2030-01-02T12:59', '2030-01-01T12:00']) {
    vi.setSystemTime(data);
    await sync.sincronizarAgora();
  }
  vi.useRealTimers();
  // The first cycle checks, the one 59 minutes later does not, and the one a day earlier does. A
  // plain "an hour has passed" would wait until the clock had caught up.
  expect(log().filter(([entidade]) => entidade === 'conferencia-vendas')).toHaveLength(2);
});

test('skips a stage that hangs, in this round and the next, and runs the others', async () => {
  const feitas: string[] = [];
  let soltar = () => {};
  const presa = new Promise<void>(pronto => {
    soltar = pronto;
  });
  // The first stage hangs until `soltar`, the second fails, the third notes each run. The third
  // has to run in every round despite the other two.
  const etapas = [
    { nome: 'da balança', rodar: () => presa },
    { nome: 'que quebra', rodar: () => Promise.reject(new Error('quebrou')) },
    { nome: 'da etiquetadora', rodar: async () => void feitas.push('etiquetas') },
  ];
  montar({ etapasAposCiclo: etapas, tempoLimiteEtapaMs: 50, tempoLimiteAposCicloMs: 60_000 });
  const rodada = async () => {
    const mudou = new Promise<StatusSincronizacao>(pronto => sync.iniciar(pronto));
    await sync.sincronizarAgora();
    return (await mudou).avisosEtapas;
  };
  // The stage that fails is not among these warnings, which tell only of stages that were skipped.
  expect(await rodada()).toEqual(['Etapa da balança demorou demais e foi pulada.']);
  expect(await rodada()).toEqual(['Etapa da balança continua presa desde a rodada anterior e foi pulada.']);
  soltar();
  await presa;
  expect(await rodada()).toEqual([]);
  expect(feitas).toEqual(['etiquetas', 'etiquetas', 'etiquetas']);
});

test('checks the sales and goes on to the notes when nothing but the catalogue failed', async () => {
  const numerar = vi.fn(async () => {});
  montar({ aposCiclo: numerar });
  // `ativo: null` makes the customer impossible to save, so the download itself succeeds and only
  // applying it fails.
  const cliente = [{ id: 'c1', codigo: 1, nome: 'Ana', ativo: null }];
  retaguarda.falhar({ rota: DESCIDA, recusar: { status: 200, corpo: { lotes: { cliente } } } });
  const erro = expect.stringContaining('um item de catálogo que o caixa não conseguiu gravar');
  expect(await sync.sincronizarAgora()).toEqual({ ok: false, erro });
  expect(numerar).toHaveBeenCalledOnce();
  expect(sync.status().online).toBe(false);
  expect(log()).toContainEqual(['conferencia-vendas', 0, true, null]);

  retaguarda.falhar({ rota: SUBIDA, recusar: { status: 503 } });
  vender('v1');
  await sync.sincronizarAgora();
  // Still the one call from before: a failed upload ends the cycle ahead of the later stages.
  expect(numerar).toHaveBeenCalledOnce();
});

test('serves the counters only with a cycle that succeeded', async () => {
  expect(await sync.sincronizarParaLoja(60_000)).toBe(true);
  const presa = segurar(DESCIDA);
  const ciclo = sync.sincronizarAgora();
  await presa.chegou;
  // With no time to wait, the lock is still taken, so it answers false without starting a second
  // cycle.
  expect(await sync.sincronizarParaLoja(0)).toBe(false);
  presa.soltar();
  await ciclo;
  retaguarda.falhar({ recusar: { status: 503 } });
  expect(await sync.sincronizarParaLoja(60_000)).toBe(false);
});

test('keeps the newest 50 lines of its log, whatever the clock says', async () => {
  teste.banco.exec(`WITH RECURSIVE n (i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM n WHERE i < 50)
    INSERT INTO log_sincronizacao (id, direcao, entidade, executada_em) SELECT i, 'SUBIDA', i, '2999-01-01' FROM n`);
  await sync.sincronizarAgora();
  const linhas = log().map(([entidade]) => entidade);
  // The cycle adds three lines to the 50, so 1 to 3 drop out and '4' is the oldest left. The rows
  // dated 2999 would win if the date decided; the order of writing does.
  expect([linhas.length, linhas.at(0), linhas.at(-1)]).toEqual([50, 'orcamentos', '4']);
});

// Only a real `true` counts, not 'true' or 1, and in `hasMore` one kind is enough. Without a flag,
// a list as long as `limiteLote` means more. The limit holds for each kind: one product and one
// customer make two items, but neither list is full.
test.each([
  [{ temMais: true }, true],
  [{ hasMore: { produto: false, cliente: true } }, true],
  [{ maisPendentes: 'true', temMais: 1 }, false],
  [{ limiteLote: 2, lotes: { produto: [1, 2] } }, true],
  [{ limiteLote: 2, lotes: { produto: [1], cliente: [1] } }, false],
])('knows whether more of the catalogue waits: %j', (resposta, esperado) => {
  expect(temMais(resposta)).toBe(esperado);
});
