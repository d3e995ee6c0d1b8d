/*
 * Creates the program's window, brings it back on request and deals with one that fails to return.
 * The window's events lead to the page bridge, to the exit functions or to aoNaoVoltar, and
 * processo.janela is the one reference that the rest of the process uses. Start-up calls
 * criarJanela, and later requests go through mostrarJanela, which creates a window only if there
 * is none.
 */
import { writeFile } from 'node:fs/promises';
import { setTimeout } from 'node:timers/promises';
import { temaPorNome } from '../../compartilhado/cores-tema';
import { PEDIR, SCRIPT_DA_PONTE } from '../ipc/pagina';
import { causaDoErro } from '../ipc/protegido';
import type { Processo } from './estado';
import { aoFecharJanela, aoPedirFechamento } from './saida';
import { caixaServidor } from './segundo-plano';

const ATRASO_DA_CAPTURA_MS = 2500;

export async function criarJanela(processo: Processo): Promise<void> {
  const { ambiente, plataforma, ponte } = processo;
  // Lets a second start tell a window that is gone, where a fresh process takes over, from one
  // that hasn't been created yet.
  processo.janelaJaCriada = true;
  const janela = plataforma.janelas.criar({
    titulo: ambiente.titulo,
    endereco: ambiente.enderecoDaPagina,
    corDaBarra: temaPorNome(null).forte,
    script: SCRIPT_DA_PONTE,
    pedir: { nome: PEDIR, atender: dados => ponte.atender(dados) },
    aoPedirFechamento: () => aoPedirFechamento(processo),
    aoFechar: () => void aoFecharJanela(processo),
    aoNaoVoltar: erro => void aoNaoVoltar(processo, erro),
  });
  // Set before the early return below, so that mostrarJanela finds the hidden window and doesn't
  // create a second one.
  processo.janela = janela;
  // A store-server cash register that opened at login stays in its tray icon.
  if (processo.iniciarOculto && processo.bandeja && caixaServidor(processo)) return;
  await janela.mostrar();

  if (!ambiente.captura) return;
  // Gives the page 2.5 seconds to draw before its picture is taken. The program then ends with
  // code 0.
  await setTimeout(ATRASO_DA_CAPTURA_MS);
  await writeFile(ambiente.captura, await janela.capturar());
  plataforma.terminar(0);
}

export async function mostrarJanela(processo: Processo): Promise<void> {
  // Cleared first, or criarJanela could leave the window hidden again.
  processo.iniciarOculto = false;
  try {
    await (processo.janela ? processo.janela.mostrar() : criarJanela(processo));
  } catch (erro) {
    await aoNaoVoltar(processo, erro);
  }
}

/** Nobody sees the program any more. It tells why, tries once more, and then closes as its button does. */
async function aoNaoVoltar({ plataforma, janela }: Processo, erro: unknown): Promise<void> {
  console.error('A janela não voltou:', erro);
  const aviso = plataforma.janelas.perguntar({
    titulo: 'A janela do PDV fechou',
    mensagem: 'A janela do PDV fechou sozinha e não voltou.',
    detalhe: `${causaDoErro(erro)}\n\nFeche este aviso para tentar de novo. Uma venda aberta continua guardada.`,
    botoes: ['Tentar de novo'],
  });
  // A notice that can't be shown must not prevent the second attempt.
  await aviso.catch(falha => console.error('Também não foi possível mostrar o aviso:', falha));
  try {
    await janela?.mostrar();
  } catch {
    await janela?.fechar();
  }
}
