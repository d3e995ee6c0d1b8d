/*
 * Shows one question in a browser started just for it, waits for the position of the chosen button
 * and kills the browser afterwards, also when something failed.
 */
import type { Pergunta } from './contrato';
import { abrirNavegador, PAGINA_VAZIA, temTela } from './navegador';
import { controlarPagina } from './pagina';
import { PERGUNTAR, scriptDaJanela } from './script-da-janela';

/** A question without a window to stand over. Without a display nobody can answer: it counts as dismissed. */
export async function perguntarEmJanelaPropria(perfil: string, pergunta: Pergunta): Promise<number> {
  // Written before the display is checked, so that the text is left somewhere even when nobody can
  // be asked.
  console.error([pergunta.titulo, pergunta.mensagem, pergunta.detalhe].filter(Boolean).join('\n'));
  if (!temTela()) return 0;
  const navegador = await abrirNavegador({
    perfil,
    argumentos: [`--app=${PAGINA_VAZIA}`, '--window-size=640,400'],
    visivel: true,
  });
  try {
    let responder: (botao: number) => void = () => {};
    const resposta = new Promise<number>(resolver => {
      responder = resolver;
    });
    const pagina = await controlarPagina(navegador, {
      endereco: PAGINA_VAZIA,
      scripts: [scriptDaJanela({ titulo: pergunta.titulo, cor: '', altura: 0, pedir: '' })],
      atender: async () => null,
      aoReceber: mensagem => {
        if (mensagem[0] === 'resposta') responder(mensagem[1]);
      },
      aoPedirParaSair: () => true,
    });
    // Closing the window counts as 0. After an answer the promise is settled, so a later close
    // changes nothing.
    navegador.pagina.once('close', () => responder(0));
    // Registered before navegar starts, or the load could pass unheard.
    pagina.cdp.once('Page.loadEventFired', () => pagina.chamar(PERGUNTAR, pergunta));
    await pagina.navegar();
    return await resposta;
  } finally {
    await navegador.matar();
  }
}
