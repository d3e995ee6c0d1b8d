/*
 * Runs scenes of keystrokes at a register opened in the CAIXA_BALCAO edition, with two quotes
 * saved beforehand that the scenes call up by name. comOrcamentos enters the goods and saves them
 * for Ana and Rui; viver takes it along with the scene and returns two outcomes that must agree.
 * Two registers serve the concurrent cases, and emUmCaixa hands one to the callback.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { abrirCaixaDeCenas, type CaixaDeCenas, criarVezes } from '../apoio/duas-vidas';

let caixas: CaixaDeCenas[];
let emUmCaixa: ReturnType<typeof criarVezes<CaixaDeCenas>>;
beforeAll(async () => {
  caixas = [
    await abrirCaixaDeCenas({ edicao: 'CAIXA_BALCAO' }),
    await abrirCaixaDeCenas({ edicao: 'CAIXA_BALCAO' }),
  ];
  emUmCaixa = criarVezes(caixas);
});
afterAll(async () => {
  for (const caixa of caixas) await caixa.fechar();
});

/** Two customers come with their quotes. */
const comOrcamentos = async ({ programa }: CaixaDeCenas) => {
  const { caixa, venda, pedidos } = programa.ctx;
  // The registers are kept from case to case, so a session that is already open is used again.
  if (!caixa.sessaoAberta()) await caixa.abrir(10_000, '');
  for (const [codigo, apelido] of [
    ['2*6', 'Ana'],
    ['3*3', 'Rui'],
  ] as const) {
    venda.lancarEntrada(codigo);
    // Awaited before the next turn, so that Ana's two of product 6 are saved before Rui's three of
    // product 3 are entered.
    await pedidos.gravarDav({ apelido, observacao: '' });
  }
};

test.concurrent.each([
  'rui Enter F5 2 Enter Enter F10 ana Enter F5 1 Enter 100 Enter Enter',
  'rui Enter F5 2 Enter Enter F10 F2 2 Enter 12 Enter Enter',
  'rui Enter F5 Escape ana Enter F5 2 Enter Enter F10',
  'rui Enter F7 12 Enter Enter',
  'rui Enter F7 F4 ana Enter F5 2 Enter Enter F10',
  'rui Enter F6 Tab Enter ana Enter F5 2 Enter Enter F10',
  'rui Enter F4 ana Enter F5 2 Enter Enter F10',
  'F2 Enter 2 Enter 12 Enter Enter',
  'F2 Enter 2 Enter Escape ana Enter F5 2 Enter Enter F10',
  'ArrowDown F5 2 Enter Enter F10 ana Enter F5 2 Enter Enter F10',
  'F8 rui Enter F5 2 Enter Enter F10',
  'F9 F6 30 Enter rui Enter F5 2 Enter Enter F10',
  'Ctrl+F4 F6 30 Enter rui Enter F5 2 Enter Enter F10',
  'F10 Escape rui Enter F5 2 Enter Enter F10',
  'Ctrl+l 2 Enter 4862 Enter rui Enter F5 2 Enter Enter F10',
  'Ctrl+F11 rui Enter F5 2 Enter Enter F10',
  'F11 ? 9517 Enter rui Enter F5 2 Enter Enter F10',
  // Esc is for what lies over the list, or still comes there.
  'rui Enter F6 Tab Enter outra:Escape ana Enter F5 2 Enter Enter F10',
  'rui Enter outra:Escape F5 2 Enter Enter F10',
  'rui Enter F5 Escape outra:Escape ana Enter F5 2 Enter Enter F10',
  'Ctrl+F11 Escape rui Enter F5 2 Enter Enter F10',
])("what is typed while an answer is on its way, at the counters' register: %s", cena =>
  emUmCaixa(async caixa => {
    // comOrcamentos is passed on without being run, tied to the register this case was given, so
    // that viver makes the quotes when it needs them.
    const { comPaciencia, semEsperar } = await caixa.viver(cena, () => comOrcamentos(caixa));
    expect(semEsperar).toEqual(comPaciencia);
  }),
);
