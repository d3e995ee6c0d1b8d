import type { KeyInput } from 'puppeteer-core';
import type { ProgramaAberto } from './programa';

const ENTER = { key: 'Enter', code: 'Enter', windowsVirtualKeyCode: 13, text: '\r' };
const teclaDoDigito = (key: string) => ({
  key,
  code: `Digit${key}`,
  windowsVirtualKeyCode: key.charCodeAt(0),
  text: key,
});

/** Works the real window as an operator does: keys, a scanner, and reading the screen. */
export async function criarTeclado({ pagina }: Pick<ProgramaAberto, 'pagina'>) {
  const cdp = await pagina.createCDPSession();
  // Another test's window may come up in front of this one, and take its open list or its cursor away.
  await cdp.send('Emulation.setFocusEmulationEnabled', { enabled: true });
  const apertar = async (...teclas: string[]) => {
    for (const tecla of teclas) {
      const partes = tecla.replace('Ctrl', 'Control').split('+') as KeyInput[];
      for (const parte of partes) await pagina.keyboard.down(parte);
      for (const parte of partes.reverse()) await pagina.keyboard.up(parte);
    }
  };
  const digitar = async (texto: string) => {
    await pagina.keyboard.type(texto);
    await apertar('Enter');
  };
  const teclasDoCodigo = (codigo: string) => [...[...codigo].map(teclaDoDigito), ENTER];
  const mandar = (teclas: Pick<KeyboardEvent, 'key' | 'code'>[], inicio = Date.now() / 1000) =>
    Promise.all(
      teclas.flatMap((tecla, i) => {
        const timestamp = inicio + i / 1000;
        return [
          cdp.send('Input.dispatchKeyEvent', { type: 'keyDown', timestamp, ...tecla }),
          cdp.send('Input.dispatchKeyEvent', { type: 'keyUp', timestamp, ...tecla, text: undefined }),
        ];
      }),
    );
  /**
   * A scanner doesn't wait for the page: neither between the digits nor between the products. Its pace is in the
   * keys themselves, since a busy computer hands them on with pauses.
   */
  const bipar = (...codigos: string[]) => mandar(codigos.flatMap(teclasDoCodigo));
  /** While the code is still arriving, the other hand presses a key, or something else happens. */
  const biparEmDuas = async (codigo: string, noMeio: 'Enter' | `F${number}` | (() => Promise<unknown>)) => {
    const [antes, depois] = [teclasDoCodigo(codigo).slice(0, 7), teclasDoCodigo(codigo).slice(7)];
    if (typeof noMeio === 'string') {
      const daOutraMao = noMeio === 'Enter' ? ENTER : { key: noMeio, code: noMeio };
      return mandar([...antes, daOutraMao, ...depois]);
    }
    const inicio = Date.now() / 1000;
    await mandar(antes, inicio);
    await noMeio();
    return mandar(depois, inicio + 0.007);
  };
  const ver = (texto: string) =>
    pagina
      .waitForFunction(procurado => document.body.textContent.includes(procurado), { timeout: 30_000 }, texto)
      .catch(async () => {
        throw new Error(
          `Não apareceu "${texto}". Na tela: ${await pagina.evaluate('document.body.innerText')}`,
        );
      });
  const irAte = async (nome: string) => {
    for (let passo = 0; passo < 40; passo++) {
      if (await pagina.evaluate(procurado => document.activeElement?.textContent?.includes(procurado), nome))
        return;
      await apertar('Tab');
    }
    throw new Error(`O Tab não chega em "${nome}".`);
  };
  /** The demo's cashier comes to work, with R$ 100,00 in the drawer. */
  const abrirCaixa = async () => {
    await ver('Entrar');
    await digitar('2');
    await digitar('4862');
    await ver('Abertura de caixa');
    await digitar('100');
  };
  return { apertar, digitar, bipar, biparEmDuas, ver, irAte, abrirCaixa };
}
