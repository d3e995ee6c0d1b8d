// Hands the file PDV_ARQUIVO to the spooler of the printer PDV_IMPRESSORA as it is, under the job's name given as
// the only argument. PowerShell does the same, but compiles code for every receipt.
// With FORMULARIOS in place of a name it lists the printer's forms instead.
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

static int perguntar(WORD pergunta, void *resposta) {
  return DeviceCapabilitiesW(impressora, NULL, pergunta, resposta, NULL);
}

/** Whether this printer is set to landscape, which turns every form on its side. */
static int deitada(void) {
  HANDLE fila;
  wchar_t *nome = (wchar_t *)impressora;
  if (!OpenPrinterW(nome, &fila, NULL)) return 0;
  const LONG tamanho = DocumentPropertiesW(NULL, fila, nome, NULL, NULL, 0);
  DEVMODEW *modo = tamanho > 0 ? calloc(1, tamanho) : NULL;
  const int resposta = modo && DocumentPropertiesW(NULL, fila, nome, modo, NULL, DM_OUT_BUFFER) == IDOK &&
                       (modo->dmFields & DM_ORIENTATION) && modo->dmOrientation == DMORIENT_LANDSCAPE;
  free(modo);
  ClosePrinter(fila);
  return resposta;
}

/** A line for each: its number, and the width and height of a page on it in tenths of a millimetre. */
static int listar(void) {
  static WORD numeros[4096];
  static POINT medidas[4096];
  const int quantos = perguntar(DC_PAPERS, NULL);
  if (quantos <= 0) return recusar(L"O Windows nao informou os formularios de %ls", NULL);
  // The answers hold what there is by then: the other half is for forms that are created meanwhile.
  if (quantos > 2048 || perguntar(DC_PAPERS, numeros) != quantos || perguntar(DC_PAPERSIZE, medidas) != quantos)
    return 1;
  const int virar = deitada();
  for (int i = 0; i < quantos; i++) {
    const POINT medida = medidas[i];
    printf("%u %ld %ld\n", numeros[i], virar ? medida.y : medida.x, virar ? medida.x : medida.y);
  }
  return 0;
}

int wmain(int quantos, wchar_t **argumentos) {
  impressora = _wgetenv(L"PDV_IMPRESSORA");
  if (quantos != 2 || !impressora) return 2;
  if (!wcscmp(argumentos[1], L"FORMULARIOS")) return listar();
  const wchar_t *arquivo = _wgetenv(L"PDV_ARQUIVO");
  if (!arquivo) return 2;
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
