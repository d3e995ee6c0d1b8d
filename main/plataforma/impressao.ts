/*
 * Prints HTML by turning it into a PDF in a browser page and handing that file to
 * imprimirNoWindows or, elsewhere, to lp. The browser opens with the first document or with
 * aquecer, is shared through aberta, and is let go when it ends, crashes, fails to make a PDF or
 * runs out of time. Calls queue up through anterior, so a document starts only once the one before
 * has settled.
 */
import { mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import path from 'node:path';
import type { CDPSession } from 'puppeteer-core';
import { executar } from '../hardware/executar';
import { criarCronometro } from '../util/cronometro';
import { ErroTempoEsgotado, limitarTempo } from '../util/tempo-limite';
import type { ImpressaoDePaginas, OpcoesImpressaoPagina, PapelImpressao } from './contrato';
import type { Navegador } from './navegador';
import { imprimirNoWindows } from './windows';

const LIMITE_MS = 90_000;
const POLEGADA_EM_MICROMETROS = 25_400;
const A4 = { larguraMicrometros: 210_000, alturaMicrometros: 297_000 };

interface Aberta {
  navegador: Navegador;
  cdp: CDPSession;
  quadro: string;
}

export function criarImpressaoDePaginas(abrirNavegador: () => Promise<Navegador>): ImpressaoDePaginas {
  // The promise is kept, not its result: a document that comes while the browser is still starting
  // shares that start instead of opening a second one.
  let aberta: Promise<Aberta> | null = null;
  let anterior: Promise<unknown> = Promise.resolve();

  const soltar = async (qual: Promise<Aberta> | null) => {
    // Compared first, because a late event from an old browser must not clear the newer one that
    // took its place.
    if (aberta === qual) aberta = null;
    await qual?.then(
      ({ navegador }) => navegador.matar(),
      () => {},
    );
  };
  const obter = () => {
    if (aberta) return aberta;
    const nova = abrirPagina(abrirNavegador);
    aberta = nova;
    // A failed start is forgotten as well, or later documents would get the same rejection again.
    // A browser that ends or crashes between two documents is dropped here too, and the next obter
    // opens another.
    nova.then(
      ({ navegador, cdp }) => {
        void navegador.fim.then(() => soltar(nova));
        cdp.on('Inspector.targetCrashed', () => void soltar(nova));
      },
      () => soltar(nova),
    );
    return nova;
  };

  const imprimir = async (
    html: string,
    { impressora, papel, rotulo = 'documento' }: OpcoesImpressaoPagina,
  ) => {
    const { marcar } = criarCronometro(rotulo);
    // Never the system's default printer, which may be any.
    if (!impressora.trim()) throw new Error('Nenhuma impressora do Windows configurada para este documento');
    // Read before obter, which fills aberta.
    const etapa = aberta ? 'janela reaproveitada' : 'janela criada';
    const pagina = obter();
    // The catch stands between the PDF and the printing on purpose of order: a failure up to the
    // PDF drops the browser, while a printer's error leaves it open for the next document.
    const impressa = pagina
      .then(atual => {
        marcar(etapa);
        return paraPdf(atual, html, papel);
      })
      .catch(async erro => {
        // It may be broken; the next document gets another.
        await soltar(pagina);
        throw erro;
      })
      .then(pdf => {
        marcar('loadURL');
        return imprimirPdf(pdf, impressora.trim(), papel);
      });
    try {
      await limitarTempo(impressa, LIMITE_MS, 'A impressora não respondeu a tempo');
    } catch (erro) {
      // The time limit rejects the wait, not the work itself, so a page that hangs never reaches
      // the catch above and has to be dropped here.
      if (erro instanceof ErroTempoEsgotado) await soltar(pagina);
      throw erro;
    } finally {
      marcar('print');
    }
  };

  return {
    imprimir(html, opcoes) {
      const vez = anterior.then(() => imprimir(html, opcoes));
      // The caller gets the failure from vez; the queue swallows it, or one failed document would
      // stop those after it.
      anterior = vez.catch(() => {});
      return vez;
    },
    async aquecer() {
      if (aberta) return;
      const { marcar } = criarCronometro('aquecimento');
      // A failed start is only logged: the next document tries again and reports its own error.
      await obter().then(
        () => marcar('janela criada'),
        erro => console.error('Falha ao aquecer a janela de impressão:', erro),
      );
    },
    encerrar: () => soltar(aberta),
  };
}

/** It has no bridge, runs no scripts and loads nothing: a document is the text that it was given. */
async function abrirPagina(abrirNavegador: () => Promise<Navegador>): Promise<Aberta> {
  const navegador = await abrirNavegador();
  const cdp = await navegador.pagina.createCDPSession();
  // A paused request waits until it is answered, so each one is refused at once. The listener is
  // set before Fetch.enable, so that none is missed.
  cdp.on('Fetch.requestPaused', ({ requestId }) => {
    cdp.send('Fetch.failRequest', { requestId, errorReason: 'Aborted' }).catch(() => {});
  });
  const [{ frameTree }] = await Promise.all([
    cdp.send('Page.getFrameTree'),
    cdp.send('Emulation.setScriptExecutionDisabled', { value: true }),
    cdp.send('Fetch.enable', { patterns: [{ urlPattern: '*' }] }),
    cdp.send('Inspector.enable'),
  ]);
  return { navegador, cdp, quadro: frameTree.frame.id };
}

async function paraPdf({ cdp, quadro }: Aberta, html: string, papel: PapelImpressao): Promise<Buffer> {
  const { larguraMicrometros, alturaMicrometros } = papel === 'A4' ? A4 : papel;
  await cdp.send('Page.setDocumentContent', { frameId: quadro, html });
  // The browser takes inches: A4 is 210,000 / 25,400 = 8.27 wide and 297,000 / 25,400 = 11.69
  // high; a roll of 80,000 micrometres is 3.15 wide.
  const { data } = await cdp.send('Page.printToPDF', {
    paperWidth: larguraMicrometros / POLEGADA_EM_MICROMETROS,
    paperHeight: alturaMicrometros / POLEGADA_EM_MICROMETROS,
    // The document brings its own.
    marginTop: 0,
    marginBottom: 0,
    marginLeft: 0,
    marginRight: 0,
  });
  return Buffer.from(data, 'base64');
}

async function imprimirPdf(pdf: Uint8Array, impressora: string, papel: PapelImpressao): Promise<void> {
  const pasta = await mkdtemp(path.join(tmpdir(), 'pdv-pagina-'));
  const arquivo = path.join(pasta, 'documento.pdf');
  try {
    await writeFile(arquivo, pdf);
    if (process.platform === 'win32') await imprimirNoWindows(arquivo, impressora, papel, LIMITE_MS);
    else await executar('lp', argumentosDoLp(arquivo, impressora, papel), {}, LIMITE_MS);
  } finally {
    // Runs after success and failure alike. A folder that can't be removed is ignored, so that it
    // does not hide how the printing went.
    await rm(pasta, { recursive: true, force: true }).catch(() => {});
  }
}

/** Without its size the system would turn a wide sheet and fit it to the printer's usual paper. */
function argumentosDoLp(arquivo: string, impressora: string, papel: PapelImpressao): string[] {
  // A sheet of 80,000 by 200,000 micrometres becomes Custom.80x200mm.
  const medida =
    papel === 'A4' ? 'A4' : `Custom.${papel.larguraMicrometros / 1000}x${papel.alturaMicrometros / 1000}mm`;
  return ['-d', impressora, '-o', `media=${medida}`, '-o', 'print-scaling=none', arquivo];
}
