/**
 * A script that ends with its reason in plain words. Left to itself, PowerShell would write XML, or the text of
 * the failing line, in whatever encoding the console has.
 */
export function roteiroPowerShell(corpo: string): string {
  return `$ProgressPreference = 'SilentlyContinue'
$ErrorActionPreference = 'Stop'
try {
${corpo}
} catch {
  $motivo = [System.Text.Encoding]::UTF8.GetBytes($_.Exception.Message)
  $erros = [Console]::OpenStandardError()
  $erros.Write($motivo, 0, $motivo.Length)
  $erros.Flush()
  exit 1
}
`;
}

/** The functions of Windows that take a document for a printer as it is. */
export const DECLARACAO_SPOOLER = `Add-Type -TypeDefinition @'
using System;
using System.Runtime.InteropServices;
public static class PdvSpooler {
  [StructLayout(LayoutKind.Sequential, CharSet = CharSet.Unicode)]
  public class Documento {
    public string pDocName;
    public string pOutputFile;
    public string pDataType;
  }
  [DllImport("winspool.drv", CharSet = CharSet.Unicode, SetLastError = true)]
  public static extern bool OpenPrinter(string nome, out IntPtr impressora, IntPtr padrao);
  [DllImport("winspool.drv", CharSet = CharSet.Unicode, SetLastError = true)]
  public static extern int StartDocPrinter(IntPtr impressora, int nivel, [In] Documento documento);
  [DllImport("winspool.drv", SetLastError = true)]
  public static extern bool StartPagePrinter(IntPtr impressora);
  [DllImport("winspool.drv", SetLastError = true)]
  public static extern bool WritePrinter(IntPtr impressora, byte[] bytes, int quantos, out int escritos);
  [DllImport("winspool.drv", SetLastError = true)]
  public static extern bool EndPagePrinter(IntPtr impressora);
  [DllImport("winspool.drv", SetLastError = true)]
  public static extern bool EndDocPrinter(IntPtr impressora);
  [DllImport("winspool.drv", SetLastError = true)]
  public static extern bool ClosePrinter(IntPtr impressora);
}
'@`;
