import { Readable } from 'node:stream';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { iniciarRetaguarda, type Retaguarda } from '../../../../testes/retaguarda';
import { ServicoComandosAgente } from '.';
import { lerBlocos } from './blocos';

const impressos: string[][] = [];
let imprimirTeste = async () => 'Página de teste enviada.';
/**
 * The arrow around `imprimirTeste` looks the variable up at each call, so a test may replace it
 * after the agent was built.
 */
const estacao = {
  impressao: {
    async imprimir(documento: string, conteudo: string) {
      impressos.push([documento, conteudo]);
      return conteudo;
    },
  },
  dispositivos: { imprimirTeste: () => imprimirTeste(), impressoraEhReal: () => true },
};
let agente: ServicoComandosAgente;
let retaguarda: Retaguarda;

beforeEach(async () => {
  impressos.length = 0;
  retaguarda = await iniciarRetaguarda();
  agente = new ServicoComandosAgente({
    ...estacao,
    urlRetaguarda: () => retaguarda.url,
    token: () => retaguarda.token,
  });
});
afterEach(async () => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
  // Ended before the back office closes, or the broken channel would have the agent schedule
  // another attempt.
  agente.encerrar();
  await retaguarda.fechar();
});

const buscas = () => retaguarda.chamadas.filter(({ rota }) => rota === 'GET /api/pdv/comandos').length;

test('does at once what the channel announces, one after the other, and answers each', async () => {
  const { comandosAgente } = retaguarda;
  agente.iniciar();
  // A second start must change nothing: the last expectation of this test finds a single request
  // for the channel.
  agente.iniciar();
  await expect.poll(() => agente.estado()).toEqual({ canalDePe: true });
  imprimirTeste = async () => {
    throw new Error('Impressora sem papel');
  };
  // 7 copies are cut to 3, and `x` is no number and gives 1. Blank content fails, and so does the
  // printer test, without holding up what follows. `constructor` is a name that plain objects
  // inherit, and must still count as unknown.
  comandosAgente.fila = [
    { id: 'a', tipo: 'IMPRIMIR_DOCUMENTO', carga: { conteudo: ' Acerto\n', vias: 7 } },
    { id: 'b', tipo: 'IMPRIMIR_DOCUMENTO', carga: { conteudo: 'Recado', documento: 'Aviso', vias: 'x' } },
    { id: 'c', tipo: 'IMPRIMIR_DOCUMENTO', carga: { conteudo: ' \n' } },
    { id: 'd', tipo: 'IMPRIMIR_TESTE' },
    { id: 'e', tipo: 'DETECTAR_IMPRESSORAS' },
    { id: 'f', tipo: 'constructor' },
  ];
  comandosAgente.canal.enviar('event:comando\n\nevent: comando\n\n', 4, 18);
  await expect.poll(() => comandosAgente.resultados).toHaveLength(6);
  const falha = (comandoId: string, erro: string) => ({ comandoId, ok: false, resultado: null, erro });
  const feito = (comandoId: string, resultado: object) => ({ comandoId, ok: true, resultado, erro: null });
  expect(comandosAgente.resultados).toEqual([
    feito('a', { enfileirado: true, vias: 3 }),
    feito('b', { enfileirado: true, vias: 1 }),
    falha('c', 'Comando sem conteúdo para imprimir.'),
    falha('d', 'Impressora sem papel'),
    feito('e', { portasSeriais: expect.any(Array), impressoraReal: true }),
    falha('f', 'Este caixa não sabe executar "constructor". Atualize o PDV.'),
  ]);
  // The content arrives with its blanks: trimming only decides whether there is anything to print.
  const acerto = ['Documento da retaguarda', ' Acerto\n'];
  expect(impressos).toEqual([acerto, acerto, acerto, ['Aviso', 'Recado']]);
  expect(retaguarda.chamadas.filter(({ rota }) => rota === 'GET /api/pdv/canal')).toHaveLength(1);
});

test('reads the events of the channel wherever the network cuts it', async () => {
  // The letters of `ação` that take two bytes get cut in half at some point, which only a decoder
  // that keeps state survives. The last event lacks its blank line and must never come out.
  const blocos = [': olá', 'event: comando\ndata: ação', 'event: pronto\r'];
  const bytes = Buffer.from(`${blocos.join('\n\n')}\n\nevent: comando\n`);
  for (let corte = 0; corte <= bytes.length; corte++) {
    const lidos: string[] = [];
    const partes = Readable.from([bytes.subarray(0, corte), bytes.subarray(corte)]);
    for await (const bloco of lerBlocos(partes)) lidos.push(bloco);
    expect(lidos).toEqual(blocos);
  }
});

test('asks every 5 s while there is no channel, and tries to open one ever less often', async () => {
  // Starting at 0 makes every recorded time the seconds since the start.
  vi.useFakeTimers({ now: 0 });
  const pedidos: Record<string, number[]> = { canal: [], comandos: [] };
  let canal: ReadableStreamDefaultController | undefined;
  vi.stubGlobal('fetch', async (url: URL, { signal }: { signal: AbortSignal }) => {
    pedidos[url.pathname.split('/').at(-1)!]!.push(Date.now() / 1000);
    const abre = url.pathname.endsWith('/canal') && Date.now() >= 100_000;
    if (!abre) return new Response(null, { status: 503 });
    return new Response(
      new ReadableStream({
        start(controle) {
          canal = controle;
          // A real `fetch` breaks the body off when its signal aborts. Without this the reading of
          // a silent channel would never end.
          signal.addEventListener('abort', () => controle.error(signal.reason));
        },
      }),
    );
  });
  agente.iniciar();
  await vi.advanceTimersByTimeAsync(122_000);
  // The waits are 2, 4, 8, 16 and 32 s, then 60 instead of 64.
  expect(pedidos.canal).toEqual([0, 2, 6, 14, 30, 62, 122]);
  expect(agente.estado()).toEqual({ canalDePe: true });
  // Fewer than the 24 that fit into 122 s, since each failed attempt starts the 5 s anew: the one
  // at 6 s puts off the pull due at 7 s until 11 s.
  expect(pedidos.comandos!.length).toBeGreaterThan(18);

  // From now on the channel tells; a minute later somebody asks all the same.
  pedidos.comandos = [];
  await vi.advanceTimersByTimeAsync(60_000);
  expect(pedidos.comandos).toEqual([182]);
  canal!.close();
  await vi.advanceTimersByTimeAsync(5000);
  // The channel that opened had set the wait back to 2 s, hence 184. It replaces the 5 s pull due
  // at 187 with one a minute away.
  expect([pedidos.canal!.at(-1), pedidos.comandos]).toEqual([184, [182]]);

  // A connection that died without a word is given up.
  await vi.advanceTimersByTimeAsync(92_000);
  // Opened at 184, given up after 90 s of silence at 274, tried again 2 s later.
  expect(pedidos.canal!.slice(-2)).toEqual([184, 276]);
  agente.encerrar();
  const total = pedidos.canal!.length + pedidos.comandos!.length;
  await vi.advanceTimersByTimeAsync(300_000);
  expect(pedidos.canal!.length + pedidos.comandos!.length).toBe(total);
});

test('leaves what it was not asked to finish in the back office when it ends', async () => {
  const { comandosAgente } = retaguarda;
  let terminar = (_: string) => {};
  // Stays pending until the test calls `terminar`, which keeps the first command under way while
  // the agent is stopped.
  imprimirTeste = () => new Promise(resolver => (terminar = resolver));
  agente.iniciar();
  await expect.poll(() => agente.estado()).toEqual({ canalDePe: true });
  comandosAgente.pedir('IMPRIMIR_TESTE');
  comandosAgente.pedir('IMPRIMIR_TESTE');
  await expect.poll(buscas).toBe(1);
  agente.encerrar();
  terminar('Impresso.');
  await expect
    .poll(() => comandosAgente.resultados)
    .toMatchObject([{ resultado: { mensagem: 'Impresso.' } }]);
  // The loop looks at `ligado` before each command, so the first is answered and the second stays
  // in the queue.
  expect(comandosAgente.fila).toHaveLength(1);
});
