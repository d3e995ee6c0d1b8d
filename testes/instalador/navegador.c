// Stands in for Edge: carries what goes through the program's two pipes to the browser of this computer, behind
// the port in PONTE. Its own arguments go first, each ended by a zero byte, the last one by two.
#include <fcntl.h>
#include <io.h>
#include <stdlib.h>
#include <string.h>
#include <winsock2.h>

static SOCKET ponte;

static int enviar(const char *bytes, int tamanho) {
  while (tamanho > 0) {
    const int foi = send(ponte, bytes, tamanho, 0);
    if (foi <= 0) return 0;
    bytes += foi;
    tamanho -= foi;
  }
  return 1;
}

static DWORD WINAPI levar(void *nada) {
  char bytes[65536];
  int lidos;
  while ((lidos = _read(3, bytes, sizeof bytes)) > 0 && enviar(bytes, lidos)) {
  }
  ExitProcess(0);
}

int main(int quantos, char **argumentos) {
  WSADATA dados;
  WSAStartup(MAKEWORD(2, 2), &dados);
  _setmode(3, _O_BINARY);
  _setmode(4, _O_BINARY);
  ponte = socket(AF_INET, SOCK_STREAM, 0);
  struct sockaddr_in endereco = {0};
  endereco.sin_family = AF_INET;
  endereco.sin_port = htons(atoi(getenv("PONTE")));
  endereco.sin_addr.s_addr = inet_addr("127.0.0.1");
  if (connect(ponte, (struct sockaddr *)&endereco, sizeof endereco)) return 1;
  for (int i = 1; i < quantos; i++) enviar(argumentos[i], strlen(argumentos[i]) + 1);
  enviar("", 1);
  CreateThread(0, 0, levar, 0, 0, 0);
  char bytes[65536];
  int lidos;
  while ((lidos = recv(ponte, bytes, sizeof bytes, 0)) > 0) {
    for (int foram = 0; foram < lidos;) {
      const int foi = _write(4, bytes + foram, lidos - foram);
      if (foi <= 0) return 1;
      foram += foi;
    }
  }
  return 0;
}
