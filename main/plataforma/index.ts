import { spawn } from 'node:child_process';
import path from 'node:path';
import { criarBandeja } from './bandeja';
import type { Plataforma } from './contrato';
import { criarImpressaoDePaginas } from './impressao';
import { criarInstanciaUnica } from './instancia-unica';
import { abrirJanelaDoNavegador, JanelaDoNavegador } from './janela';
import { abrirNavegador, matarNavegadores, type Navegador, temTela } from './navegador';
import { perguntarEmJanelaPropria } from './pergunta';
import { avisarPeloSistema, sistema } from './sistema';

export type * from './contrato';

/** The desktop of this computer, with the browser that it already has as the window. */
export function criarPlataforma(opcoes: { pasta: string; alturaDaBarra: number }): Plataforma {
  const perfil = path.join(opcoes.pasta, 'navegador');
  const instancia = criarInstanciaUnica(opcoes.pasta);
  let adiantado: Promise<Navegador> | null = null;
  let semNavegador = false;
  const abrir = async () => {
    try {
      const navegador = await abrirJanelaDoNavegador(perfil);
      semNavegador = false;
      return navegador;
    } catch (erro) {
      semNavegador = true;
      throw erro;
    }
  };

  return {
    temTela: temTela(),
    instancia,
    sistema,
    impressao: criarImpressaoDePaginas(() =>
      abrirNavegador({ perfil: `${perfil}-impressao`, argumentos: ['about:blank'], visivel: false }),
    ),
    janelas: {
      adiantar() {
        adiantado = abrir();
        // Told to whoever asks for the window.
        adiantado.catch(() => {});
      },
      criar: janela =>
        new JanelaDoNavegador(janela, opcoes.alturaDaBarra, () => {
          const pronto = adiantado;
          adiantado = null;
          return pronto ?? abrir();
        }),
      async perguntar(pergunta) {
        // Begun and never shown, the first window would stand blank over the question.
        const comecado = adiantado;
        adiantado = null;
        await comecado?.then(({ matar }) => matar()).catch(() => {});
        try {
          if (!semNavegador) return await perguntarEmJanelaPropria(`${perfil}-pergunta`, pergunta);
        } catch (erro) {
          console.error('A pergunta não abriu no navegador:', erro);
        }
        await avisarPeloSistema(pergunta);
        return 0;
      },
    },
    criarBandeja,
    reabrir() {
      // The new process finds the data folder free.
      instancia.soltar();
      matarNavegadores();
      // Without this run's own arguments: whoever is there to ask for the program wants to see its window.
      const comando = [...process.execArgv, process.argv[1]!];
      spawn(process.execPath, comando, { detached: true, stdio: 'inherit' }).unref();
    },
    terminar(codigo) {
      // The exit itself waits for look-ups of names, for seconds where the server is silent: whoever starts the
      // program meanwhile must find the folder free.
      instancia.soltar();
      matarNavegadores();
      process.exit(codigo);
    },
  };
}
