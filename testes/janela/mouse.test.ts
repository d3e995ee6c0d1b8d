/*
 * Presses buttons twice at the pace of a hand and reads from the program's state whether the press
 * counted once. abrirComMouse starts the program, leaves it in `programa` for afterEach, and adds
 * its mouse helpers to those of the keyboard.
 */
import { afterEach, expect, test } from 'vitest';
import { abrirPrograma, type ProgramaAberto } from '../apoio/programa';
import { criarTeclado } from '../apoio/teclado';

let programa: ProgramaAberto;
afterEach(() => programa.fechar());

/** At the pace of a hand: what the first press leads to is there before the second one. */
const ENTRE_CLIQUES_MS = 150;
const esperar = (ms: number) => new Promise(pronto => setTimeout(pronto, ms));

async function abrirComMouse() {
  programa = await abrirPrograma();
  const { pagina } = programa;
  const clicar = async (seletor: string, vezes = 1, desvio = 0) => {
    // The point is measured once, so the second press lands there even if the first has changed
    // the screen. A desvio of 3 puts the presses 3 and 6 pixels to the right.
    const alvo = (await pagina.waitForSelector(seletor))!;
    const { x, y } = await alvo.clickablePoint();
    for (let vez = 1; vez <= vezes; vez++) {
      await pagina.mouse.move(x + vez * desvio, y);
      // To the browser, a hand that moves clicks once and once more.
      const clickCount = desvio ? 1 : vez;
      await pagina.mouse.down({ clickCount });
      await pagina.mouse.up({ clickCount });
      await esperar(ENTRE_CLIQUES_MS);
    }
  };
  const noBotao = (texto: string, vezes?: number, desvio?: number) =>
    clicar(`::-p-xpath(//button[contains(., "${texto}")])`, vezes, desvio);
  return { ...programa, ...(await criarTeclado(programa)), clicar, noBotao };
}

test('takes a double click for one press where it would cancel, pay or open the cash once more', async () => {
  const { pagina, ctx, digitar, apertar, ver, noBotao } = await abrirComMouse();
  const venda = () => {
    const { itens, pagamentos } = ctx.venda.estado();
    return [itens.length, pagamentos.length];
  };
  await ver('Entrar');
  await digitar('2');
  await pagina.keyboard.type('4862');
  await noBotao('Enter', 2);
  await ver('Abertura de caixa');
  // Gives a second press that was wrongly accepted time to show; here it would have opened the
  // cash.
  await esperar(500);
  expect([ctx.sessao.atual()?.operador.codigoOperador, ctx.caixa.sessaoAberta()]).toEqual([2, null]);
  await digitar('100');
  await ver('Venda vazia');

  const codigos = ['7891000600108', '7891000100103', '7891000300105', '7891000200104'];
  for (const codigo of codigos) await digitar(codigo);
  await expect.poll(venda).toEqual([4, 0]);
  // With the drift the browser reports two single clicks, without it a double click. Either may
  // cancel only one item, so 4 become 3 and then 2, and the single press leaves 1.
  await noBotao('Cancelar item', 2, 3);
  await esperar(500);
  expect(venda()).toEqual([3, 0]);
  await noBotao('Cancelar item', 2);
  await esperar(500);
  expect(venda()).toEqual([2, 0]);
  await noBotao('Cancelar item');
  await expect.poll(venda).toEqual([1, 0]);

  await apertar('F5');
  await ver('Formas de pagamento');
  await digitar('2');
  await ver('Bandeira');
  await noBotao('Confirmar', 2);
  await esperar(500);
  expect(venda()).toEqual([1, 1]);
  await noBotao('Confirmar venda');
  await ver('concluída');
});
