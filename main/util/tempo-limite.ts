export class ErroTempoEsgotado extends Error {
  override readonly name = 'ErroTempoEsgotado';
}

/**
 * Ends the wait after `ms`, not the work: whoever must stop the work itself cancels it too.
 * What the work answers afterwards, a failure included, goes nowhere.
 */
export async function limitarTempo<T>(promessa: Promise<T>, ms: number, mensagem: string): Promise<T> {
  let relogio: NodeJS.Timeout | undefined;
  const limite = new Promise<never>((_, recusar) => {
    relogio = setTimeout(() => recusar(new ErroTempoEsgotado(mensagem)), ms);
  });
  try {
    return await Promise.race([promessa, limite]);
  } finally {
    clearTimeout(relogio);
  }
}

/** For work whose outcome is its own matter. True when it ended in time, well or badly. */
export async function esperarComTeto(trabalho: Promise<unknown>, tetoMs: number): Promise<boolean> {
  const terminado = trabalho.then(
    () => true,
    () => true,
  );
  return limitarTempo(terminado, tetoMs, '').catch(() => false);
}
