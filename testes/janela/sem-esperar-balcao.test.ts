/*
 * Takes scenes of keystrokes at a shop's counter and demands that the two outcomes viver returns
 * for a scene, comPaciencia and semEsperar, are equal. Two shops are opened once and shared by the
 * concurrent cases through emUmBalcao, so a case brings its own start, nova or aberto. That start
 * goes to viver as a function, together with the scene.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { criarDuasVidas, criarVezes } from '../apoio/duas-vidas';
import { abrirLoja } from '../apoio/loja-com-balcao';

async function abrirBalcao() {
  const loja = await abrirLoja();
  return { ...loja, viver: await criarDuasVidas(loja.balcao) };
}
type Loja = Awaited<ReturnType<typeof abrirBalcao>>;

/**
 * Filled in beforeAll, which runs after the table of cases has been read; the shops can be used
 * inside the callbacks but not in the table itself.
 */
let lojas: Loja[];
let emUmBalcao: ReturnType<typeof criarVezes<Loja>>;
beforeAll(async () => {
  lojas = [await abrirBalcao(), await abrirBalcao()];
  emUmBalcao = criarVezes(lojas);
});
afterAll(async () => {
  for (const { balcao, caixa } of lojas) {
    await balcao.fechar();
    await caixa.fechar();
  }
});

/**
 * Drops the edit an earlier case may have left, as the shops outlive the cases.
 */
const nova = async ({ balcao }: Loja) => {
  await balcao.ctx.pedidos.descartarEdicao();
};
/** A quote is open, with two products. */
const aberto = async (loja: Loja) => {
  await nova(loja);
  const { pedidos, venda } = loja.balcao.ctx;
  // Needs at least one seller: with an empty list, reading the id throws.
  await pedidos.iniciarDav(pedidos.vendedores()[0]!.id);
  // '2*6' enters two of product 6, and '3' a single one of product 3.
  for (const codigo of ['2*6', '3']) venda.lancarEntrada(codigo);
};

test.concurrent.each([
  ['Enter 2 Enter 12 Enter Enter', nova],
  ['Enter Enter 2 Enter 12 Enter Enter', nova],
  ['F1 2 Enter 12 Enter 3 Enter', nova],
  ['bip:7891000600108 2 Enter 5 Enter 12 Enter Enter', nova],
  ['13 Enter 1,5 Enter 12 Enter Enter', aberto],
  ['sabonete Enter 3 Enter 12 Enter Enter', aberto],
  ['F3 12 Enter Enter', aberto],
  ['F4 Enter 2 Enter 12 Enter Enter', aberto],
  ['F5 5 Enter 12 Enter Enter', aberto],
  ['F6 12 Enter Enter', aberto],
  ['F7 4 Enter 12 Enter Enter', aberto],
  ['F8 um Enter 12 Enter Enter', aberto],
  ['F9 9 Enter 12 Enter Enter', aberto],
  ['Ctrl+b 2 Enter 12 Enter Enter', aberto],
  ['Ctrl+Shift+D 4 Enter 12 Enter Enter', aberto],
  ['F12 Escape 12 Enter Enter', aberto],
  ['F2 Enter Enter Enter ana Enter Enter Enter Enter 2 Enter 12 Enter Enter', aberto],
  ['F2 Enter Enter Enter ana Enter Enter bip:7891000600108 2 Enter 5 Enter', aberto],
  ['F2 Escape 12 Enter Enter', aberto],
  // Pressed again, as nothing seems to happen.
  ['Enter 2 Enter outra:Enter 12 Enter Enter', nova],
  ['Enter outra:Enter 2 Enter 12 Enter Enter', nova],
  ['Enter 2 Enter outra:Enter outra:Enter 12 Enter Enter', nova],
  ['11 Enter Enter outra:Enter 12 Enter Enter 3 Enter Enter', aberto],
])('what is typed while an answer is on its way, at a counter: %s', (cena, comecar) =>
  emUmBalcao(async loja => {
    const { comPaciencia, semEsperar } = await loja.viver(cena, () => comecar(loja));
    expect(semEsperar).toEqual(comPaciencia);
  }),
);
