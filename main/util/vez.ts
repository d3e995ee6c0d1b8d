/**
 * One piece of work at a time. The same one asked for again while it waits for a device gets its answer,
 * so that a second Enter doesn't take the money twice; a different one waits its turn.
 */
export class Vez {
  private readonly emCurso = new Map<string, Promise<unknown>>();
  private ultimo: Promise<unknown> = Promise.resolve();

  fazer<T>(pedido: readonly unknown[], trabalho: () => T | Promise<T>): Promise<T> {
    const chave = JSON.stringify(pedido);
    const igual = this.emCurso.get(chave) as Promise<T> | undefined;
    if (igual) return igual;
    const resposta = this.ultimo.then(trabalho);
    this.ultimo = resposta.catch(() => {});
    this.emCurso.set(chave, resposta);
    const liberar = () => this.emCurso.delete(chave);
    resposta.then(liberar, liberar);
    return resposta;
  }
}
