import { once } from 'node:events';
import { rm } from 'node:fs/promises';
import { mensagemDe } from '../../util/erros';
import { abrirTrabalhador } from '../../util/trabalhador';

/** By how the code of the database's or the system's error begins. */
const MOTIVOS: [RegExp, string][] = [
  [/^(SQLITE_FULL|ENOSPC)/, 'O disco encheu durante a cópia. Libere espaço nele e copie de novo.'],
  [
    /^(SQLITE_IOERR|EIO)/,
    'O disco encheu ou falhou durante a cópia. Veja o espaço livre e o estado dele, e copie de novo.',
  ],
  [/^SQLITE_(CORRUPT|NOTADB)/, 'O banco de dados está danificado e não se deixa copiar. Chame o suporte.'],
];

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
    const [codigo] = await once(trabalhador, 'exit').catch(erro => {
      throw new Error(motivoDe(erro), { cause: erro });
    });
    if (codigo !== 0 || sinal.aborted) throw new Error('A cópia parou antes do fim.');
  } finally {
    sinal.removeEventListener('abort', parar);
  }
}

/** With what the database writes beside it. */
export async function apagarMeiaCopia(arquivo: string): Promise<void> {
  for (const fim of ['', '-journal', '-wal', '-shm']) await rm(arquivo + fim, { force: true });
}

function motivoDe(erro: unknown): string {
  const codigo = String((Object(erro) as { code?: unknown }).code);
  const motivo = MOTIVOS.find(([comeco]) => comeco.test(codigo))?.[1];
  return motivo ?? `A cópia falhou: ${mensagemDe(erro)}. Copie de novo e, se continuar, chame o suporte.`;
}
