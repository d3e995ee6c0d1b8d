// Hands the file PDV_ARQUIVO to the spooler of the printer PDV_IMPRESSORA as it is, under the job's name given as
// the only argument. PowerShell does the same, but compiles code for every receipt.
#include <stdio.h>
#include <stdlib.h>
#include <wchar.h>
#include <windows.h>
#include <winspool.h>

static const wchar_t *impressora;
static int dav;

/** The words of the scripts that this program stands in for; without accents, since they pass through a console. */
static int recusar(const wchar_t *curto, const wchar_t *longo) {
  const DWORD codigo = GetLastError();
  wchar_t texto[1024];
  char utf8[3072];
  if (dav) {
    wchar_t motivo[768];
    _snwprintf(motivo, 767, longo, impressora);
    motivo[767] = 0;
    _snwprintf(texto, 1023, L"%ls (erro %lu).", motivo, codigo);
  } else {
    _snwprintf(texto, 1023, curto, impressora);
  }
  texto[1023] = 0;
  WideCharToMultiByte(CP_UTF8, 0, texto, -1, utf8, sizeof utf8, NULL, NULL);
  fputs(utf8, stderr);
  return 1;
}

static char *ler(const wchar_t *arquivo, DWORD *tamanho) {
  char *bytes = NULL;
  HANDLE aberto = CreateFileW(arquivo, GENERIC_READ, FILE_SHARE_READ, NULL, OPEN_EXISTING, 0, NULL);
  if (aberto == INVALID_HANDLE_VALUE) return NULL;
  *tamanho = GetFileSize(aberto, NULL);
  DWORD lidos = 0;
  if (*tamanho != INVALID_FILE_SIZE) bytes = malloc(*tamanho + 1);
  if (bytes && (!ReadFile(aberto, bytes, *tamanho, &lidos, NULL) || lidos != *tamanho)) {
    free(bytes);
    bytes = NULL;
  }
  CloseHandle(aberto);
  return bytes;
}

static int imprimir(HANDLE fila, wchar_t *trabalho, char *bytes, DWORD tamanho) {
  DOC_INFO_1W documento = {trabalho, NULL, L"RAW"};
  if (!StartDocPrinterW(fila, 1, (LPBYTE)&documento))
    return recusar(L"O Windows recusou o trabalho de impressao.", L"A impressora recusou o documento");
  DWORD escritos = 0;
  const BOOL entregue =
      StartPagePrinter(fila) && WritePrinter(fila, bytes, tamanho, &escritos) && escritos == tamanho;
  const int resultado = entregue ? 0
                                 : recusar(L"O Windows nao entregou todos os bytes a impressora.",
                                           L"Falha ao enviar para a impressora");
  if (entregue) EndPagePrinter(fila);
  EndDocPrinter(fila);
  return resultado;
}

int wmain(int quantos, wchar_t **argumentos) {
  impressora = _wgetenv(L"PDV_IMPRESSORA");
  const wchar_t *arquivo = _wgetenv(L"PDV_ARQUIVO");
  if (quantos != 2 || !impressora || !arquivo) return 2;
  dav = wcscmp(argumentos[1], L"PDV") != 0;
  DWORD tamanho = 0;
  char *bytes = ler(arquivo, &tamanho);
  if (!bytes) return recusar(L"O Windows nao leu o documento.", L"O Windows nao leu o documento");
  HANDLE fila;
  if (!OpenPrinterW((wchar_t *)impressora, &fila, NULL))
    return recusar(L"Impressora nao encontrada no Windows: %ls", L"Nao abriu a impressora '%ls'");
  const int resultado = imprimir(fila, argumentos[1], bytes, tamanho);
  ClosePrinter(fila);
  return resultado;
}
