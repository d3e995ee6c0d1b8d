import { existsSync } from 'node:fs';
import path from 'node:path';
import { pastaDoPrograma } from '../edicao';
import { executar } from './executar';

/**
 * Hands a file to the spooler of Windows as it is. The installed program brings a small one of its own for this;
 * without it PowerShell does the same, but compiles code for every receipt, which takes old computers seconds.
 */
export async function entregarAoSpooler(
  trabalho: 'PDV' | 'PDV DAV',
  documento: { impressora: string; arquivo: string },
  powershell: [programa: string, argumentos: string[]],
  limiteMs?: number,
  ajudante = path.join(pastaDoPrograma(), 'recursos', 'impressora.exe'),
): Promise<void> {
  const [programa, argumentos] = existsSync(ajudante) ? [ajudante, [trabalho]] : powershell;
  const ambiente = { PDV_IMPRESSORA: documento.impressora, PDV_ARQUIVO: documento.arquivo };
  await executar(programa, argumentos, ambiente, limiteMs);
}
