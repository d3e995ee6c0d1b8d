/*
 * Types barcodes into the real sale window and measures, inside the page, the time from each key
 * to the painted result. The same typing runs in a nearly empty page, which gives the reference
 * for the keys, and in a small basket, which gives the one for the lines. All steps draw from one
 * list of codes and remove what they use, so their order decides how full the basket is.
 */
import { join } from 'node:path';
import { abrirJanelaDoNavegador } from '../../main/plataforma/janela';
import { abrirPrograma } from '../../testes/apoio/programa';
import { setup as abrirTela } from '../../testes/apoio/tela';
import type { Medida } from '../medir-linha';

const ITENS = 300;
const POUCOS = 5;
const BIPES = 40;
const ENTRE_TECLAS_MS = 40;

type Pagina = Awaited<ReturnType<typeof abrirPrograma>>['pagina'];
/**
 * Milliseconds per key: linhas holds those of Enter, teclas those of the other keys.
 */
interface Tempos {
  teclas: number[];
  linhas: number[];
}

/** Notes in the page how long each key took until its effect was on the screen. */
const ANOTAR = `(() => {
  const tempos = { teclas: [], linhas: [] };
  const linhas = () => document.querySelectorAll('.venda-lista tbody tr').length;
  const depoisDePintar = acao => requestAnimationFrame(() => {
    const canal = new MessageChannel();
    canal.port1.onmessage = acao;
    canal.port2.postMessage(null);
  });
  window.addEventListener('keydown', evento => {
    const antes = linhas();
    const lista = evento.key === 'Enter' ? tempos.linhas : tempos.teclas;
    const anotar = () => {
      if (evento.key === 'Enter' && linhas() === antes) depoisDePintar(anotar);
      else lista.push(performance.now() - evento.timeStamp);
    };
    depoisDePintar(anotar);
  }, true);
  window.tempos = tempos;
})()`;

const esperar = (ms: number) => new Promise(pronto => setTimeout(pronto, ms));

async function bipar(pagina: Pagina, codigos: string[]): Promise<Tempos> {
  // Puts new lists in window.tempos, so that the result holds this call's keys alone.
  await pagina.evaluate(ANOTAR);
  for (const codigo of codigos) {
    for (const digito of codigo) {
      await pagina.keyboard.press(digito as '0');
      await esperar(ENTRE_TECLAS_MS);
    }
    await pagina.keyboard.press('Enter');
    // Time for the new line to show; an Enter is noted only after the number of rows has changed.
    await esperar(150);
  }
  return (await pagina.evaluate('window.tempos')) as Tempos;
}

/** The same keys in a page with nothing but a field: what the browser and the display take by themselves. */
async function digitarNoVazio(pasta: string, codigos: string[]): Promise<Tempos> {
  const navegador = await abrirJanelaDoNavegador(join(pasta, 'navegador'));
  const pagina = navegador.pagina as Pagina;
  try {
    // The table carries the class that ANOTAR looks for when it counts rows.
    await pagina.setContent('<input autofocus><table class="venda-lista"><tbody></tbody></table>');
    await pagina.focus('input');
    // Enter has to add a row here too, or ANOTAR would wait for one without end.
    await pagina.evaluate(
      `addEventListener('keydown', e => e.key === 'Enter' && document.querySelector('tbody').insertRow())`,
    );
    // The await keeps the browser alive until the typing is over; without it finally would kill it
    // at once.
    return await bipar(pagina, codigos);
  } finally {
    await navegador.matar();
  }
}

/** What the operator feels late in a big basket: typed text, and a scanned line. */
const medir: Medida = async ({ banco, caminho, pasta }) => {
  // One code per product, so no product is scanned twice. The 380 codes are all used: 40 in the
  // empty page, 45 for the small basket and 295 for the big one.
  const codigos = banco
    .prepare(
      `SELECT min(b.codigo) FROM codigo_barras_produto b JOIN produto p ON p.id = b.produto_id
       WHERE length(b.codigo) = 13 AND p.preco_venda_centavos > 0 GROUP BY p.id LIMIT ?`,
    )
    .pluck()
    .all(ITENS + 2 * BIPES) as string[];
  const fecharTela = await abrirTela();
  let programa: Awaited<ReturnType<typeof abrirPrograma>> | null = null;
  try {
    programa = await abrirPrograma({ caminhoBanco: caminho });
    const { pagina } = programa;
    await pagina.waitForSelector('input');
    // Done through the page's own pdv object instead of its forms; the reload then starts the page
    // with the cash session open.
    await pagina.evaluate(`pdv.sessao.login('1', '7351').then(() => pdv.caixa.abrir(0))`);
    await pagina.reload();
    await pagina.waitForSelector('#entrada-venda');
    const vazia = await digitarNoVazio(pasta, codigos.splice(0, BIPES));
    const lancar = (quantos: number) =>
      pagina.evaluate(
        `(async codigos => { for (const codigo of codigos) await pdv.venda.lancarEntrada(codigo); })(${JSON.stringify(codigos.splice(0, quantos))})`,
      );
    const biparCom = async (itens: number) => {
      // These lines skip the keyboard, which would take far longer, and one is left for the scan
      // below.
      await lancar(itens - 1);
      // The first scan brings the other lines to the screen.
      await bipar(pagina, codigos.splice(0, 1));
      return bipar(pagina, codigos.splice(0, BIPES));
    };
    const comPoucos = await biparCom(POUCOS);
    // The small round ends with 45 lines; 300 - 5 - 40 = 255 more make 300, and the 40 timed scans
    // go on to 340.
    const cheia = await biparCom(ITENS - POUCOS - BIPES);
    return [
      {
        nome: `janela: tecla até o texto na tela com ${ITENS} itens`,
        tempos: cheia.teclas,
        referencia: { nome: 'página com um campo só', tempos: vazia.teclas },
        limite: { vezes: 1.5 },
      },
      {
        nome: `janela: Enter até a linha na tela com ${ITENS} itens`,
        tempos: cheia.linhas,
        // Most of it is the display's own pace: what counts is what a big basket adds.
        referencia: { nome: `o mesmo a partir de ${POUCOS} itens`, tempos: comPoucos.linhas },
        limite: { vezes: 1.5 },
      },
    ];
  } finally {
    // Either may be absent: the program if opening it failed, the closing function if abrirTela
    // returned none.
    await programa?.fechar();
    fecharTela?.();
  }
};
export default medir;
