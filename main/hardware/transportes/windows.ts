import { rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { limitarTempo } from '../../util/tempo-limite';
import { TEMPO_LIMITE_OPERACAO_MS } from '../executar';
import { DECLARACAO_SPOOLER, roteiroPowerShell } from '../powershell';
import { entregarAoSpooler } from '../spooler';
import { TransporteSemVolta } from './simples';

/**
 * The path of a shared printer; nothing else on any computer can be written through it. In its long form:
 * to `\\computer\printer` Node.js adds a backslash, and Windows then looks for a folder.
 */
export function caminhoDoCompartilhamento(fila: string): string {
  const caminho = fila.startsWith('\\\\') ? fila : `\\\\localhost\\${fila}`;
  const [, , computador, nome, ...resto] = caminho.split('\\');
  const valido = [computador, nome].every(parte => parte?.trim() && !/^\.+$/.test(parte));
  if (!valido || resto.length > 0 || caminho.includes('/')) {
    throw new Error(`"${fila}" não é uma impressora compartilhada. Use \\\\computador\\impressora.`);
  }
  return `\\\\?\\UNC\\${computador}\\${nome}`;
}

/** A printer shared on Windows: bytes written to the share reach the spooler as they are. */
export class TransporteSpooler extends TransporteSemVolta {
  readonly descricao: string;
  private anterior: Promise<unknown> = Promise.resolve();

  constructor(readonly fila: string) {
    super();
    this.descricao = `spooler ${fila}`;
  }

  async escrever(bytes: Uint8Array): Promise<void> {
    const destino = caminhoDoCompartilhamento(this.fila);
    // Elsewhere the same path is an ordinary file, and the receipt would count as printed.
    if (process.platform !== 'win32') throw new Error('Impressora compartilhada só existe no Windows.');
    // One at a time: a share that no longer answers takes one of the few threads for files, not all.
    const desistencia = new AbortController();
    const escrita = this.anterior.then(() => writeFile(destino, bytes, { signal: desistencia.signal }));
    this.anterior = escrita.catch(() => {});
    try {
      await limitarTempo(escrita, TEMPO_LIMITE_OPERACAO_MS, `Sem resposta de ${this.descricao} ao enviar`);
    } catch (erro) {
      desistencia.abort();
      throw erro;
    }
  }
}

/** Hands a file to the print spooler unchanged. Printer and file come in the environment, never in the text. */
export const SCRIPT_RAW_WINDOWS = roteiroPowerShell(`${DECLARACAO_SPOOLER}
$bytes = [System.IO.File]::ReadAllBytes($env:PDV_ARQUIVO)
$impressora = [IntPtr]::Zero
if (-not [PdvSpooler]::OpenPrinter($env:PDV_IMPRESSORA, [ref]$impressora, [IntPtr]::Zero)) {
  throw "Impressora nao encontrada no Windows: $env:PDV_IMPRESSORA"
}
try {
  $documento = New-Object PdvSpooler+Documento
  $documento.pDocName = 'PDV'
  $documento.pDataType = 'RAW'
  if ([PdvSpooler]::StartDocPrinter($impressora, 1, $documento) -eq 0) {
    throw 'O Windows recusou o trabalho de impressao.'
  }
  try {
    $escritos = 0
    $iniciou = [PdvSpooler]::StartPagePrinter($impressora)
    $escreveu = [PdvSpooler]::WritePrinter($impressora, $bytes, $bytes.Length, [ref]$escritos)
    if (-not $iniciou -or -not $escreveu -or $escritos -ne $bytes.Length) {
      throw 'O Windows nao entregou todos os bytes a impressora.'
    }
    [void][PdvSpooler]::EndPagePrinter($impressora)
  } finally {
    [void][PdvSpooler]::EndDocPrinter($impressora)
  }
} finally {
  [void][PdvSpooler]::ClosePrinter($impressora)
}
`);

let trabalhos = 0;

/** A printer installed on this Windows computer, by the name under which Windows lists it. */
export class TransporteWindows extends TransporteSemVolta {
  readonly descricao: string;

  constructor(readonly impressora: string) {
    super();
    this.descricao = `Windows ${impressora}`;
  }

  async escrever(bytes: Uint8Array): Promise<void> {
    const nome = `pdv-impressao-${process.pid}-${Date.now()}-${++trabalhos}.prn`;
    const arquivo = path.join(tmpdir(), nome);
    try {
      await writeFile(arquivo, bytes, { flag: 'wx', mode: 0o600 });
      await entregarAoSpooler('PDV', { impressora: this.impressora, arquivo }, [
        'powershell',
        ['-NoProfile', '-NonInteractive', '-ExecutionPolicy', 'Bypass', '-Command', SCRIPT_RAW_WINDOWS],
      ]);
    } finally {
      await rm(arquivo, { force: true }).catch(() => {});
    }
  }
}
