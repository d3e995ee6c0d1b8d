import { spawn } from 'node:child_process';
import { preparar } from '../../ferramentas/preparar.mjs';

/** Builds the page if it is stale and, on a computer without a display, gives the windows one of the counters' size. */
export async function setup(): Promise<(() => void) | undefined> {
  preparar({ testes: true });
  if (process.platform !== 'linux' || process.env.DISPLAY) return;
  // The server chooses a free number itself and writes it down.
  const servidor = spawn('Xvfb', ['-displayfd', '3', '-screen', '0', '1366x768x24', '-nolisten', 'tcp'], {
    stdio: ['ignore', 'ignore', 'ignore', 'pipe'],
  });
  const numero = await new Promise<string>((resolver, recusar) => {
    servidor.stdio[3]?.once('data', dados => resolver(String(dados).trim()));
    servidor.once('error', recusar);
    servidor.once('exit', codigo => recusar(new Error(`Xvfb terminou com código ${codigo}`)));
  });
  process.env.DISPLAY = `:${numero}`;
  return () => {
    delete process.env.DISPLAY;
    servidor.kill();
  };
}
