import { once } from 'node:events';
import { abrirTrabalhador } from '../../util/trabalhador';

/**
 * Writes the database as it stands now into a new file, in a thread of its own: on a slow disk, even the last step
 * alone would keep the sale waiting. Ended by `sinal`, it leaves half a file.
 */
export async function copiarBanco(origem: string, destino: string, sinal: AbortSignal): Promise<void> {
  const trabalhador = abrirTrabalhador(new URL('./copia-do-banco.trabalhador', import.meta.url), {
    origem,
    destino,
  });
  const parar = () => void trabalhador.terminate();
  sinal.addEventListener('abort', parar);
  try {
    const [codigo] = await once(trabalhador, 'exit');
    if (codigo !== 0 || sinal.aborted) throw new Error('A cópia parou antes do fim.');
  } finally {
    sinal.removeEventListener('abort', parar);
  }
}
