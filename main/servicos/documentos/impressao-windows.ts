// Bytes in a printer's own language, through the print spooler of Windows.

import { mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { DECLARACAO_SPOOLER, roteiroPowerShell } from '../../hardware/powershell';
import { entregarAoSpooler } from '../../hardware/spooler';

const TEMPO_LIMITE_MS = 30_000;

/** Without accents: these words pass through a console. */
export const ROTEIRO_DA_IMPRESSAO_BRUTA = roteiroPowerShell(`${DECLARACAO_SPOOLER}
function Codigo { [System.Runtime.InteropServices.Marshal]::GetLastWin32Error() }
$bytes = [System.IO.File]::ReadAllBytes($env:PDV_ARQUIVO)
$impressora = [IntPtr]::Zero
if (-not [PdvSpooler]::OpenPrinter($env:PDV_IMPRESSORA, [ref]$impressora, [IntPtr]::Zero)) {
  throw "Nao abriu a impressora '$env:PDV_IMPRESSORA' (erro $(Codigo))."
}
try {
  $documento = New-Object PdvSpooler+Documento
  $documento.pDocName = 'PDV DAV'
  $documento.pDataType = 'RAW'
  if ([PdvSpooler]::StartDocPrinter($impressora, 1, $documento) -eq 0) {
    throw "A impressora recusou o documento (erro $(Codigo))."
  }
  try {
    [void][PdvSpooler]::StartPagePrinter($impressora)
    $escritos = 0
    if (-not [PdvSpooler]::WritePrinter($impressora, $bytes, $bytes.Length, [ref]$escritos)) {
      throw "Falha ao enviar para a impressora (erro $(Codigo))."
    }
    [void][PdvSpooler]::EndPagePrinter($impressora)
  } finally {
    [void][PdvSpooler]::EndDocPrinter($impressora)
  }
} finally {
  [void][PdvSpooler]::ClosePrinter($impressora)
}`);

/** Settles once the spooler has taken the bytes; fails with words for the operator. */
export async function enviarBrutoParaImpressora(
  impressora: string,
  bytes: Uint8Array,
  sistema: NodeJS.Platform = process.platform,
): Promise<void> {
  // Both refusals come before the temporary folder exists, so they leave nothing to clean up.
  if (sistema !== 'win32') throw new Error('A impressão direta só existe no Windows.');
  if (!impressora.trim()) throw new Error('Escolha a impressora do Windows.');
  // A new folder for each call keeps two deliveries from overwriting each other's dados.bin.
  const pasta = await mkdtemp(path.join(tmpdir(), 'pdv-bruto-'));
  const arquivo = path.join(pasta, 'dados.bin');
  // PowerShell expects -EncodedCommand as Base64 of UTF-16LE text. In this form the quotes and
  // line breaks of the script need no escaping on the command line.
  const roteiro = Buffer.from(ROTEIRO_DA_IMPRESSAO_BRUTA, 'utf16le').toString('base64');
  try {
    // The script reads this file as soon as it runs, so it must be complete first. Inside the try,
    // a failed write also removes the folder.
    await writeFile(arquivo, bytes);
    await entregarAoSpooler(
      'PDV DAV',
      { impressora, arquivo },
      [
        'powershell.exe',
        ['-NoProfile', '-NonInteractive', '-ExecutionPolicy', 'Bypass', '-EncodedCommand', roteiro],
      ],
      TEMPO_LIMITE_MS,
    );
  } catch (erro) {
    // Of an error with several lines the operator sees the first, trimmed. When that line is
    // blank, the general sentence takes its place.
    const [primeiraLinha] = (erro as Error).message.split('\n');
    throw new Error(primeiraLinha?.trim() || 'O Windows não aceitou o envio direto para a impressora.');
  } finally {
    // Runs after success and failure alike, once the delivery has settled and the file is no
    // longer needed. Its own failure is swallowed, or it would replace the result or the error
    // above.
    await rm(pasta, { recursive: true, force: true }).catch(() => {});
  }
}
