/*
 * Keeps the start at login and the tray icon matched to whether this terminal is a store server.
 * atualizarSegundoPlano can be called again after any change of settings: it adds or removes the
 * icon only where needed. The icon is held in processo.bandeja, which other code reads to decide
 * whether the window may hide, so it must be null whenever no icon exists.
 */
import path from 'node:path';
import { pastaDoPrograma } from '../edicao';
import { configurarInicioComWindows, lerInicializacaoServidor } from '../servicos/loja-rede';
import { comBanco } from './banco-curto';
import type { Processo } from './estado';
import { mostrarJanela } from './janela-principal';
import { sair } from './saida';
import { caixaServidor } from './segundo-plano';

/** Brings the start at login and the tray icon in line with the store-network settings. */
export async function atualizarSegundoPlano(processo: Processo): Promise<void> {
  const { ambiente, plataforma } = processo;
  try {
    const estado = comBanco(processo, lerInicializacaoServidor);
    const { nome, empacotado } = ambiente;
    const sistema = { plataforma: process.platform, nome, empacotado };
    await configurarInicioComWindows(estado, sistema, plataforma.sistema.iniciarComOSistema);
  } finally {
    // In a finally, so the icon is settled even when the start entry could not be written; that
    // error still reaches the caller.
    await (caixaServidor(processo) ? porBandeja(processo) : tirarBandeja(processo));
  }
}

async function tirarBandeja(processo: Processo): Promise<void> {
  if (!processo.bandeja) return;
  processo.bandeja.remover();
  processo.bandeja = null;
  // Nothing else would bring a hidden one back.
  await processo.janela?.mostrar();
}

async function porBandeja(processo: Processo): Promise<void> {
  if (processo.bandeja) return;
  // Shared by repeated clicks on the quit item: while one question is open, another click joins it
  // instead of opening a second. It is cleared once answered, so the item works again.
  let pergunta: Promise<void> | null = null;
  const icone = processo.ambiente.edicao === 'CAIXA' ? 'icone-caixa.ico' : 'icone-balcao.ico';
  try {
    const bandeja = await processo.plataforma.criarBandeja({
      icone: path.join(pastaDoPrograma(), 'recursos', icone),
      dica: 'Caixa servidor ligado',
      menu: [
        { texto: 'Abrir o caixa', aoEscolher: () => seguir(mostrarJanela(processo)) },
        {
          texto: 'Sair (desliga os balcões)',
          aoEscolher() {
            pergunta ??= perguntarSeSai(processo).finally(() => {
              pergunta = null;
            });
            seguir(pergunta);
          },
        },
      ],
      // Without the icon a hidden window would be out of reach, so it is shown, but not once the
      // program is on its way out.
      aoSumir() {
        processo.bandeja = null;
        if (processo.fase === 'ABERTO' && processo.janela) seguir(mostrarJanela(processo));
      },
    });
    // Meanwhile the settings may have changed, another icon come up, or the program begun to close.
    if (processo.bandeja || processo.fase !== 'ABERTO' || !caixaServidor(processo)) return bandeja.remover();
    processo.bandeja = bandeja;
  } catch (erro) {
    console.error('Não foi possível criar o ícone do caixa servidor:', erro);
    // No icon came up, so the window must not start hidden.
    processo.iniciarOculto = false;
  }
}

async function perguntarSeSai(processo: Processo): Promise<void> {
  const botao = await processo.plataforma.janelas.perguntar({
    titulo: 'Desligar o caixa servidor',
    mensagem: 'Sair vai desligar o atendimento aos balcões.',
    detalhe: 'Os balcões só voltarão a funcionar quando este programa for aberto novamente. Deseja sair?',
    botoes: ['Continuar ligado', 'Sair e desligar os balcões'],
  });
  // Answers are indexes into botoes: 1 is the second button, and any other result keeps the server
  // on.
  if (botao === 1) await sair(processo);
}

/**
 * Menu callbacks have nobody to await them, so a rejection is logged here instead of going
 * unhandled.
 */
function seguir(trabalho: Promise<void>): void {
  trabalho.catch(erro => console.error('O ícone do caixa servidor não fez o que foi pedido:', erro));
}
