/*
 * Puts scenes of keystrokes at the register through viver and demands that its two outcomes are
 * equal. Three registers are opened once for the whole table, and emUmCaixa lends one to a running
 * case. Since the registers carry their state from case to case, a scene is paired with a start:
 * vazia sees to an open session and a fresh debt, and aberta adds goods on top of that.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { MOTIVO_VALE } from '../../compartilhado/movimento-caixa';
import { abrirCaixaDeCenas, type CaixaDeCenas, criarVezes } from '../apoio/duas-vidas';

/**
 * Both are set in beforeAll, after the table below has been read, so the cases reach them from
 * inside their callbacks.
 */
let caixas: CaixaDeCenas[];
let emUmCaixa: ReturnType<typeof criarVezes<CaixaDeCenas>>;
beforeAll(async () => {
  // Opened side by side; the list is assigned once all three are ready, and a single failure makes
  // the whole set-up fail.
  caixas = await Promise.all([abrirCaixaDeCenas(), abrirCaixaDeCenas(), abrirCaixaDeCenas()]);
  emUmCaixa = criarVezes(caixas);
  // Chosen first, the one that is always there would ask for an employee.
  for (const { programa } of caixas)
    programa.ctx.caixa.definirMotivosDoMovimento('SANGRIA', ['Cofre', MOTIVO_VALE]);
});
afterAll(async () => {
  for (const caixa of caixas) await caixa.fechar();
});

/**
 * Shared by the registers and never set back, so that no two starts give a debt the same id.
 */
let titulos = 0;
const vazia = async ({ programa, retaguarda }: CaixaDeCenas) => {
  const { caixa } = programa.ctx;
  // A session left open by an earlier case is kept, not opened again.
  if (!caixa.sessaoAberta()) await caixa.abrir(10_000, '');
  // Nobody pays the same debt twice.
  const titulo = { numero: 1, descricao: 'Compra', vencimento: '2026-01-10', encargos: 0, saldo: 50 };
  // Replaces the customer's whole list with one debt of 50 under a new id: titulo-1 at the first
  // start, titulo-2 at the next, whichever register it is for.
  retaguarda.caderneta.titulos.set('org-1:cliente-1', [{ ...titulo, id: `titulo-${++titulos}` }]);
};
/** A customer's goods are in the sale. */
const aberta = async (caixa: CaixaDeCenas) => {
  // Awaited first, so that the goods are entered at a register whose session is open.
  await vazia(caixa);
  for (const codigo of ['2*6', '3']) caixa.programa.ctx.venda.lancarEntrada(codigo);
};

// A row pairs a scene with its start. The title has one %s, so it shows the scene alone.
test.concurrent.each([
  // Keys of the sale.
  ['13 Enter 1,5 Enter ? 9517 Enter 12 Enter', vazia],
  ['F2 um Enter 12 Enter', aberta],
  ['F2 39053344705 Tab Enter 12 Enter', aberta],
  ['F3 12 Enter', aberta],
  ['Delete 12 Enter', aberta],
  ['F4 12 Enter', aberta],
  ['F5 1 Enter 100 Enter Enter 12 Enter', aberta],
  ['F5 2 Enter Enter F10 12 Enter', aberta],
  ['F5 2 Enter Enter Enter 12 Enter', aberta],
  ['F5 2 Enter Enter F10 13 Enter 1,5 Enter ? 9517 Enter', aberta],
  ['F9 ana Enter 13 Enter 1,5 Enter ? 9517 Enter', aberta],
  ['F5 2 Enter Enter F6 3 Enter Enter F10 12 Enter', aberta],
  ['F5 2 Enter 5 Enter 1 Enter 100 Enter Enter 12 Enter', aberta],
  ['F5 2 Enter Enter F10 F2 um Enter 12 Enter', aberta],
  ['F5 2 Enter Enter F10 F7 sabonete Enter Enter 12 Enter', aberta],
  ['F5 2 Enter Enter F10 3* bip:7891000600108 12 Enter', aberta],
  ['F6 5 Enter 12 Enter', aberta],
  ['11 Enter 12 Enter clique:Quantidade 4 Enter', aberta],
  ['F3 12 Enter clique:Finalizar 2 Enter Enter F10', aberta],
  ['F6 x Enter Escape 12 Enter', aberta],
  ['12 Enter Enter 3 Enter 11 Enter', aberta],
  ['F7 sabonete Enter 3 Enter 12 Enter', aberta],
  ['F7 banana Enter 1,5 Enter ? 9517 Enter 12 Enter', aberta],
  ['sabonete Enter Enter 12 Enter', aberta],
  ['F8 12 Enter', aberta],
  ['F9 ana Enter 12 Enter', aberta],
  ['F9 ana Enter F10 Enter 12 Enter', aberta],
  ['F9 ana Enter F10 Escape 12 Enter', aberta],
  ['F10 1 Escape 12 Enter', aberta],
  ['Ctrl+d 4 Enter 12 Enter', aberta],
  ['Ctrl+Shift+D 4 Enter 12 Enter', aberta],
  ['Ctrl+p 5 Enter 12 Enter', aberta],
  ['ArrowUp F3 12 Enter', aberta],
  // A supervisor has to agree.
  ['Ctrl+d 50 Enter ? 9517 Enter 12 Enter', aberta],
  ['Ctrl+p 1 Enter ? 9517 Enter 12 Enter', aberta],
  ['F11 ? 9517 Enter 12 Enter', aberta],
  ['Ctrl+d 50 Enter ? F10 Escape 12 Enter', aberta],
  // The drawer, and the program itself.
  ['Ctrl+F3 F6 30 Enter 12 Enter', aberta],
  ['Ctrl+F4 F6 30 Enter 12 Enter', aberta],
  ['F2 um Enter Ctrl+r 20 Enter 12 Enter', vazia],
  ['Ctrl+F5 Tab 9517 Enter Escape 12 Enter', aberta],
  ['Ctrl+F10 Escape 12 Enter', vazia],
  ['Ctrl+l 2 Enter 4862 Enter 12 Enter', vazia],
  ['F1 Escape 12 Enter', aberta],
  ['Ctrl+F9 Escape 12 Enter', aberta],
  ['Ctrl+F11 12 Enter', aberta],
  ['Ctrl+F1 Escape 12 Enter', aberta],
  ['Ctrl+n Escape 12 Enter', aberta],
  ['Ctrl+h Escape 12 Enter', aberta],
  ['Ctrl+i Escape 12 Enter', aberta],
  ['Ctrl+F8 12 Enter', aberta],
  // Pressed again, as nothing seems to happen.
  ['Ctrl+F3 F6 30 F5 outra:F5 12 Enter', aberta],
  ['Ctrl+F4 F6 30 F5 outra:F5 12 Enter', aberta],
  ['Ctrl+F3 F6 30 Enter F5 2 Enter Enter F10', aberta],
  ['F2 um Enter Ctrl+r outra:Enter Escape 12 Enter', vazia],
  ['F2 um Enter Ctrl+r bip:7891000300105 outra:Enter Escape 12 Enter', vazia],
  ['F2 um Enter Ctrl+r outra:Enter 20 Enter 12 Enter', vazia],
])('what is typed while an answer is on its way, at the register: %s', (cena, comecar) =>
  emUmCaixa(async caixa => {
    // The start is tied to the register lent to this case; using another one here would disturb a
    // case running at the same time.
    const { comPaciencia, semEsperar } = await caixa.viver(cena, () => comecar(caixa));
    // Compared by content: the two outcomes may be different objects, but their values have to
    // match.
    expect(semEsperar).toEqual(comPaciencia);
  }),
);
