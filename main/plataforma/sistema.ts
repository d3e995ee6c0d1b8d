import { spawn } from 'node:child_process';
import { homedir } from 'node:os';
import path from 'node:path';
import { executar } from '../hardware/executar';
import { noCaminho } from './achar-navegador.mjs';
import type { Pergunta, Sistema } from './contrato';
import { argumentosDoInicio, LISTAR_IMPRESSORAS, MOSTRAR_AVISO, PASTA_DE_DOCUMENTOS } from './windows';

export const sistema: Sistema = {
  async impressoras() {
    const lista =
      process.platform === 'win32'
        ? await executar('powershell', LISTAR_IMPRESSORAS)
        : // Nothing installed prints an error instead of an empty list.
          await executar('lpstat', ['-e']).catch(() => '');
    return lista
      .split(/\r?\n/)
      .map(nome => nome.trim())
      .filter(Boolean);
  },

  abrirPasta(pasta) {
    const programa = { win32: 'explorer.exe', darwin: 'open' }[process.platform as string] ?? 'xdg-open';
    return new Promise((resolver, recusar) => {
      const filho = spawn(programa, [pasta], { detached: true, stdio: 'ignore' });
      filho.once('error', () => recusar(new Error(`Não foi possível abrir a pasta ${pasta}.`)));
      filho.once('spawn', resolver);
      filho.unref();
    });
  },

  async documentos() {
    const [programa, argumentos] =
      process.platform === 'win32' ? ['powershell', PASTA_DE_DOCUMENTOS] : ['xdg-user-dir', ['DOCUMENTS']];
    const pasta = (await executar(programa, argumentos).catch(() => '')).trim();
    // What Linux answers where nobody set one.
    return pasta && pasta !== homedir() ? pasta : path.join(homedir(), 'Documents');
  },

  instalar(instalador, reabrir) {
    const argumentos = ['/S', ...(reabrir ? [] : ['/SEMABRIR'])];
    const filho = spawn(instalador, argumentos, { detached: true, stdio: 'ignore' });
    // Also told by the missing number of the process, while there is still somebody to hear it.
    filho.on('error', () => {});
    if (!filho.pid) throw new Error('O instalador da atualização não abriu.');
    filho.unref();
  },

  async iniciarComOSistema(entrada) {
    const argumentos = argumentosDoInicio(
      entrada.nome,
      entrada.ligado && [...process.argv.slice(0, 2), ...entrada.argumentos],
    );
    // Taking away an entry that isn't there fails, and is what was asked for.
    await executar('reg', argumentos).catch(erro => {
      if (entrada.ligado) throw erro;
    });
  },
};

/** Until somebody has read it. */
const ESPERA_PELA_LEITURA_MS = 24 * 60 * 60 * 1000;

/** The system's own message box, for when the browser is what fails. */
export async function avisarPeloSistema({ titulo, mensagem, detalhe }: Pergunta): Promise<void> {
  const texto = `${mensagem}\n\n${detalhe}`;
  const [programa, argumentos] =
    process.platform === 'win32'
      ? ['powershell', MOSTRAR_AVISO]
      : process.platform === 'darwin'
        ? [
            'osascript',
            [
              '-e',
              'on run a',
              '-e',
              'display alert (item 1 of a) message (item 2 of a)',
              '-e',
              'end run',
              titulo,
              texto,
            ],
          ]
        : noCaminho('zenity')
          ? ['zenity', ['--warning', '--no-markup', `--title=${titulo}`, `--text=${texto}`]]
          : ['xmessage', ['-center', '-title', titulo, texto]];
  await executar(programa, argumentos, { PDV_TITULO: titulo, PDV_AVISO: texto }, ESPERA_PELA_LEITURA_MS);
}
