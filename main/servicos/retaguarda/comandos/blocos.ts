/** Far above any event. What never ends is no event stream. */
const MAIOR_BLOCO = 64 * 1024;

/** The blocks of an event stream, each once its blank line is there, wherever the network cut the bytes. */
export async function* lerBlocos(corpo: AsyncIterable<Uint8Array>): AsyncGenerator<string> {
  const decodificador = new TextDecoder();
  let pendente = '';
  for await (const parte of corpo) {
    const blocos = (pendente + decodificador.decode(parte, { stream: true })).split('\n\n');
    pendente = blocos.pop()!;
    yield* blocos;
    if (pendente.length > MAIOR_BLOCO) return;
  }
}
