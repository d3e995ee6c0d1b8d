import { spawn } from 'node:child_process';

/** No wait on a device, a port, a share or a child process lasts longer: any of them may never answer. */
export const TEMPO_LIMITE_OPERACAO_MS = 20_000;

/**
 * Runs a program to its end and answers what it printed. Arguments never pass through a command
 * interpreter, so that a printer's name stays a name.
 */
export function executar(
  programa: string,
  argumentos: string[],
  ambiente: Record<string, string> = {},
  limiteMs = TEMPO_LIMITE_OPERACAO_MS,
): Promise<string> {
  return new Promise((resolver, recusar) => {
    const filho = spawn(programa, argumentos, {
      env: { ...process.env, ...ambiente },
      stdio: ['ignore', 'pipe', 'pipe'],
      windowsHide: true,
    });
    let saida = '';
    let erros = '';
    filho.stdout.setEncoding('utf8').on('data', texto => {
      saida += texto;
    });
    filho.stderr.setEncoding('utf8').on('data', texto => {
      erros += texto;
    });
    const relogio = setTimeout(() => {
      filho.kill('SIGKILL');
      recusar(new Error(`${programa} não terminou em ${limiteMs / 1000} segundos.`));
    }, limiteMs);
    filho.on('error', erro => {
      clearTimeout(relogio);
      recusar(erro);
    });
    filho.on('close', codigo => {
      clearTimeout(relogio);
      if (codigo === 0) resolver(saida);
      else recusar(new Error(erros.trim() || `${programa} terminou com código ${codigo}`));
    });
  });
}
