import { existsSync } from 'node:fs';
import path from 'node:path';
import { pastaDoPrograma } from '../edicao';
import { executar } from './executar';

/** The small program of our own that the set-up brings for the printers of Windows. */
export const ajudanteDoWindows = () => path.join(pastaDoPrograma(), 'recursos', 'impressora.exe');

/**
 * Hands a file to the spooler of Windows as it is. Without the program's own helper PowerShell does the same,
 * but compiles code for every receipt, which takes old computers seconds.
 */
export async function entregarAoSpooler(
  trabalho: 'PDV' | 'PDV DAV',
  documento: { impressora: string; arquivo: string },
  powershell: [programa: string, argumentos: string[]],
  limiteMs?: number,
  ajudante = ajudanteDoWindows(),
): Promise<void> {
  const [programa, argumentos] = existsSync(ajudante) ? [ajudante, [trabalho]] : powershell;
  const ambiente = { PDV_IMPRESSORA: documento.impressora, PDV_ARQUIVO: documento.arquivo };
  await executar(programa, argumentos, ambiente, limiteMs);
}
