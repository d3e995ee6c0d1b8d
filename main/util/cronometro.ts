/** Tells in the log which step of a print was slow. */
export function criarCronometro(
  rotulo: string,
  registrar: (linha: string) => void = console.log,
  agora = Date.now,
): { marcar(etapa: string): void } {
  const inicio = agora();
  let anterior = inicio;
  return {
    marcar(etapa) {
      const instante = agora();
      registrar(
        `[impressao] ${new Date(instante).toISOString()} ${rotulo}: ${etapa} +${instante - anterior} ms (total ${instante - inicio} ms)`,
      );
      anterior = instante;
    },
  };
}
