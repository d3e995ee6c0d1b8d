// The folder that the scales' own program watches: it reads a file the moment it exists.

import type { BigIntStats } from 'node:fs';
import { realpath, rename, rm, stat, writeFile } from 'node:fs/promises';
import path from 'node:path';
import { pastaDoPrograma } from '../../edicao';
import { nomeDeArquivoSimples } from '../../util/nome-de-arquivo';
import { criarPasta } from '../../util/pasta';

export const ARQUIVO_DE_ITENS = 'ITENSMGV.TXT';
/**
 * What Windows runs: whoever takes the back office over could put one where every register starts it. And what a
 * program like this one is made of, in its short names too: the counter's may be installed beside it.
 */
const PROGRAMA =
  /^[^.]+$|\.(exe|com|bat|cmd|ps1|vbs|vbe|[cm]?js|jse|wsf|wsh|hta|msi|msc|cpl|scr|pif|lnk|url|reg|jar|dll|node?|json?)$/i;
/** Where Node.js looks for the parts of every program around it. Windows drops the dots and blanks at the end. */
const DE_PARTES = /^node_modules[. ]*(:|$)/i;

export interface ArquivoDaBalanca {
  pasta: string;
  nome: string;
  bytes: Buffer;
}

/**
 * Never leaves half a file. Given up by `sinal`, it puts nothing in place any more: a newer load may lie there by
 * then. Answers the full path.
 */
export async function gravarNaPasta(
  { pasta: configurada, nome, bytes }: ArquivoDaBalanca,
  sinal: AbortSignal,
): Promise<string> {
  if (!configurada) throw new Error('A pasta de destino não está configurada na retaguarda.');
  if (!path.isAbsolute(configurada)) {
    throw new Error(`A pasta "${configurada}" não tem o caminho inteiro. Corrija-a na retaguarda.`);
  }
  if (!nomeDeArquivoSimples(nome)) throw new Error(`"${nome}" não serve como nome de arquivo.`);
  if (PROGRAMA.test(nome)) {
    throw new Error(`"${nome}" é nome de programa, não de carga. Troque o nome do arquivo na retaguarda.`);
  }
  const pasta = path.normalize(configurada);
  if (await ehDePrograma(pasta, await stat(pastaDoPrograma(), { bigint: true }), sinal)) {
    throw new Error(`"${configurada}" é pasta de programa, não da balança. Troque-a na retaguarda.`);
  }
  const destino = path.join(pasta, nome);
  const parcial = path.join(pasta, `.${nome}.parcial`);
  await criarPasta(pasta);
  try {
    await writeFile(parcial, bytes, { signal: sinal });
    sinal.throwIfAborted();
    await porNoLugar(parcial, destino, sinal);
  } catch (erro) {
    await rm(parcial, { force: true }).catch(() => {});
    throw erro;
  }
  return destino;
}

/**
 * Whether the folder is this program's or lies below it, also where it is yet to be created. By what the disk calls the
 * same: a path has too many spellings. That folder says where the updates come from, and who signs them.
 */
async function ehDePrograma(pasta: string, deste: BigIntStats, sinal: AbortSignal): Promise<boolean> {
  sinal.throwIfAborted();
  const real = await realpath(pasta).catch(() => pasta);
  const dados = await stat(real, { bigint: true }).catch(() => null);
  if (dados?.dev === deste.dev && dados.ino === deste.ino) return true;
  if (DE_PARTES.test(path.basename(real))) return true;
  const acima = path.dirname(real);
  return acima !== real && ehDePrograma(acima, deste, sinal);
}

async function porNoLugar(parcial: string, destino: string, sinal: AbortSignal): Promise<void> {
  try {
    await rename(parcial, destino);
  } catch (erro) {
    sinal.throwIfAborted();
    // On Windows a file that the other program holds open can't be replaced, but often be deleted.
    await rm(destino, { force: true }).catch(() => {});
    await rename(parcial, destino).catch(() => {
      throw erro;
    });
  }
}
