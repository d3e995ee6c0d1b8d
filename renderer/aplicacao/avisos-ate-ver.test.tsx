// @vitest-environment jsdom
import { act, screen } from '@testing-library/react';
import { beforeEach, expect, test } from 'vitest';
import type { AvisoDeRecebimento } from '../../compartilhado/api';
import { abrirPagina, digitar, pararRelogio, passar, tecla } from '../../testes/apoio/pagina-aberta';
import { criarPdvFalso, type Roteiro } from '../apoio/pdv-falso';

// The tests below count seconds on screen, so time must move only when `passar` moves it.
beforeEach(() => void pararRelogio());

const PIX = /^2 PIX pendentes foram confirmados pelo banco/;
const INTERROMPIDA = /foi guardada como pedido 1042/;

/**
 * Adds `receber` to the page: it emits all its notices inside one `act`, so they arrive together,
 * before any of them has had its time.
 */
async function abrir(roteiro: Roteiro = {}) {
  const pagina = await abrirPagina(criarPdvFalso(roteiro));
  const receber = (...avisos: AvisoDeRecebimento[]) =>
    act(async () => {
      for (const aviso of avisos) pagina.emitir('crediario.aoAvisar', aviso);
    });
  return { ...pagina, receber };
}

/**
 * The first Enter moves from the code to the password, the second sends the login.
 */
async function entrar() {
  await digitar('98');
  await tecla('Enter');
  await digitar('1234');
  await tecla('Enter');
}

/** The notice on the screen, second by second, without repetitions. */
async function lerPor(segundos: number): Promise<string[]> {
  const lidos: string[] = [];
  for (let i = 0; i < segundos; i++) {
    const texto = document.querySelector('[role=status]')?.textContent ?? '';
    // An empty screen is recorded too, so a notice that goes and returns counts twice: A, A,
    // empty, A gives A, empty, A, and the filter at the end leaves A, A. The reading is once a
    // second, so a shorter showing can be missed.
    if (texto !== (lidos.at(-1) ?? '')) lidos.push(texto);
    await passar(1000);
  }
  return lidos.filter(Boolean);
}

test('tells whoever comes of what happened while the program was closed, until it could be read', async () => {
  const info = { ...(await criarPdvFalso().pdv.app.info()), vendaInterrompida: 1042 };
  const { feitas } = await abrir({
    app: { info: async () => info },
    sessao: { ...criarPdvFalso().pdv.sessao, atual: async () => null },
    pixDinamico: {
      disponivel: async () => false,
      // Two entries, which give the number in the text that `PIX` looks for.
      pendencias: async () => [{ id: 'a' }, { id: 'b' }] as never,
    },
  });
  // Read anew at each step: the arguments of the PIX confirmations, then how often the interrupted
  // sale was confirmed and the credit notices were asked for again.
  const confirmados = () => [
    feitas('pixDinamico.confirmarAviso'),
    feitas('app.confirmarVendaInterrompida').length,
    feitas('crediario.repetir').length,
  ];
  expect(screen.getByText(PIX)).toBeTruthy();
  // Nobody is there yet.
  await passar(60_000);
  expect(screen.queryByText(PIX)).toBeNull();
  // The text has left the screen, but with no operator there it does not count as read.
  expect(confirmados()).toEqual([[], 0, 0]);

  await entrar();
  // 100 ms short of the four seconds a notice needs: it is still up and unconfirmed, while the
  // login has already asked for the credit notices again.
  await passar(3900);
  expect(screen.getByText(PIX)).toBeTruthy();
  expect(confirmados()).toEqual([[], 0, 1]);
  await passar(100);
  expect(screen.getByText(INTERROMPIDA)).toBeTruthy();
  // One call whose single argument is the list of both ids; the next notice takes its turn in the
  // same moment.
  expect(confirmados()).toEqual([[[['a', 'b']]], 0, 1]);
  await passar(4000);
  expect(screen.queryByText(INTERROMPIDA)).toBeNull();
  expect(confirmados()).toEqual([[[['a', 'b']]], 1, 1]);
});

/**
 * The key defaults to the text. An explicit `null` stays `null`, as a default replaces only
 * `undefined`.
 */
const aviso = (texto: string, chave: string | null = texto): AvisoDeRecebimento => ({
  chave,
  texto,
  resolvido: false,
});

test('gives each of several notices about money its time once, in the order in which they came', async () => {
  const { receber, feitas } = await abrir();
  const textos = ['Ana', 'Bia', 'Caio', 'Davi'];
  await receber(...textos.map(texto => aviso(texto)));
  // Thirty seconds leave room for four notices of four seconds each, and for a repetition to show
  // up if there were one.
  expect(await lerPor(30)).toEqual(textos.map(texto => `Atenção ${texto}`));
  expect(feitas('crediario.confirmarAviso').flat()).toEqual(textos);
});

type Pagina = Awaited<ReturnType<typeof abrir>>;

// Each row gives a name, the idle time before the notice, what interrupts it and how the user gets
// back.
test.each<[string, number, (pagina: Pagina) => unknown, () => unknown]>([
  ['another message', 0, () => tecla('F5'), () => {}],
  [
    'the idle lock',
    298_000,
    () => passar(1000),
    async () => {
      // `digitar` is given no target, so the focus has to be in the PIN field first.
      screen.getByLabelText(/^Senha de/).focus();
      await digitar('1234');
      await tecla('Enter');
    },
  ],
  ['another operator', 0, () => tecla('l', { ctrlKey: true }), entrar],
])('tells again what %s cut short', async (_, paradoMs, interromper, voltar) => {
  const pagina = await abrir();
  // For the idle lock the times add up to the limit: 298 s here, 1 s with the notice up and 1 s in
  // the interruption make 300 s, five minutes.
  await passar(paradoMs);
  await pagina.receber(aviso('Devolva'));
  await passar(1000);
  await interromper(pagina);
  // Long enough for a notice to count as read if the interruption had not stopped its time.
  await passar(4000);
  const confirmados = () => pagina.feitas('crediario.confirmarAviso');
  expect(confirmados()).toEqual([]);
  await voltar();
  // After the return it is told once more and gets its full time, and only then is it confirmed.
  expect(await lerPor(10)).toEqual(['Atenção Devolva']);
  expect(confirmados()).toEqual([['Devolva']]);
});

test('never goes back to what nobody had answered yet, and tells it once', async () => {
  const { receber, feitas } = await abrir();
  await receber(aviso('Fique com o dinheiro', null));
  await passar(1000);
  // Arrives while the first notice has had only one of its seconds.
  await receber(aviso('Devolva o dinheiro'));
  expect(await lerPor(20)).toEqual(['Atenção Fique com o dinheiro', 'Atenção Devolva o dinheiro']);
  // The first notice has no key, so there is nothing to confirm it by.
  expect(feitas('crediario.confirmarAviso')).toEqual([['Devolva o dinheiro']]);
});

test('tells of papers that did not come out after what covered it, once for the same reason', async () => {
  const { emitir } = await abrir();
  const faltou = (texto: string) => act(() => emitir('impressaoDocumentos.aoAvisar', texto));
  // Three messages with two different texts: the repeated one adds nothing to the queue.
  for (const texto of ['Cupom: sem papel.', 'Cupom: sem papel.', 'DAV: sem papel.']) await faltou(texto);
  await tecla('F5');
  // The same text again while its first copy still waits behind the F5 error; it is not queued
  // twice.
  await faltou('DAV: sem papel.');
  expect(await lerPor(20)).toEqual([
    'Erro Nenhum item na venda',
    'Atenção Cupom: sem papel.',
    'Atenção DAV: sem papel.',
  ]);
});
