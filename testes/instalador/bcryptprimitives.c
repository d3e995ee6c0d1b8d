// Debian's wine has no such library yet, and Node.js asks it for random bytes.
#include <windows.h>

BOOLEAN NTAPI SystemFunction036(PVOID, ULONG);

__declspec(dllexport) BOOL WINAPI ProcessPrng(PBYTE bytes, SIZE_T tamanho) {
  while (tamanho) {
    const ULONG parte = tamanho > 65536 ? 65536 : tamanho;
    SystemFunction036(bytes, parte);
    bytes += parte;
    tamanho -= parte;
  }
  return TRUE;
}
