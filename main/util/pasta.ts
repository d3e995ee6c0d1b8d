import { mkdir, stat } from 'node:fs/promises';
import path from 'node:path';

/**
 * With the folders above it. The `recursive` of `mkdir` tries for ever where the system calls a folder missing that
 * is there, as Windows does with the documents that it guards against ransomware.
 */
export async function criarPasta(pasta: string): Promise<void> {
  try {
    await mkdir(pasta);
  } catch (erro) {
    // Windows also refuses to create the top of a drive.
    if (await existe(pasta)) return;
    const acima = path.dirname(pasta);
    if ((erro as { code?: unknown }).code !== 'ENOENT' || acima === pasta) throw erro;
    if (await existe(acima)) {
      throw new Error(
        `O sistema não deixa o programa gravar em ${acima}. Libere-o na proteção contra ransomware do Windows.`,
      );
    }
    await criarPasta(acima);
    await criarPasta(pasta);
  }
}

async function existe(pasta: string): Promise<boolean> {
  return stat(pasta).then(
    dados => dados.isDirectory(),
    () => false,
  );
}
