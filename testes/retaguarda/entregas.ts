/*
 * Holds in memory one load for the scales and a list of labels, which a register fetches by GET
 * and confirms by POST. The keyboard commands, or a test directly, fill them through
 * `esperarCarga` and `esperarEtiqueta`. Fetching removes nothing, so the same item is offered
 * again until a confirmation takes it away. The body of each confirmation stays in `confirmacoes`.
 */
import type { Familia, Pedido } from './servidor';

/**
 * Writes one byte per character: `é` becomes the single byte E9, where UTF-8 would take two.
 */
const emBase64 = (texto: string) => Buffer.from(texto, 'latin1').toString('base64');

/** What waits for a register to deliver it: the products of the store's scales, and labels to print. */
export class Entregas implements Familia {
  /** As they travel: a test may put in what a terminal must not accept. */
  balanca: Record<string, unknown> = { automaticaAtiva: true, carga: null };
  etiquetas: Record<string, unknown>[] = [];
  confirmacoes: Record<string, unknown>[] = [];

  readonly rotas = {
    'GET /api/pdv/balanca': () => this.balanca,
    'POST /api/pdv/balanca': ({ corpo }: Pedido) => {
      // The spread keeps `automaticaAtiva` and `destino`; only the load goes, whatever the body
      // says.
      this.balanca = { ...this.balanca, carga: null };
      return this.confirmar(corpo);
    },
    'GET /api/pdv/etiquetas': () => ({ trabalho: this.etiquetas[0] ?? null }),
    'POST /api/pdv/etiquetas': ({ corpo }: Pedido) => {
      // An id that matches no label removes nothing, but its confirmation is still recorded.
      this.etiquetas = this.etiquetas.filter(({ id }) => id !== corpo.trabalhoId);
      return this.confirmar(corpo);
    },
  };

  readonly comandos = {
    balanca: (pasta: string) => {
      if (!pasta) return 'Use: balanca PASTA';
      this.esperarCarga(pasta, '01000101000599000PAO FRANCES\r\n');
      return `A carga sai em ${pasta} na próxima sincronização.`;
    },
    etiqueta: (texto: string) => {
      const [endereco = '127.0.0.1', porta = '9100'] = texto.split(':');
      // The default above covers only a missing piece. From ":9200" the address comes out empty,
      // not undefined, and needs this second fallback.
      this.esperarEtiqueta({ transporte: 'REDE', endereco: endereco || '127.0.0.1', porta: Number(porta) });
      return 'A etiqueta sai na próxima sincronização.';
    },
  };

  esperarCarga(caminhoPasta: string, itens: string, campos: Record<string, unknown> = {}): void {
    const carga = {
      id: 'carga-1',
      numero: 7,
      quantidadeItens: 1,
      conteudoBase64: emBase64(itens),
      extra: null,
    };
    // `campos` is spread last, so a test can replace any field of the load, even with a value of
    // the wrong type.
    this.balanca = {
      automaticaAtiva: true,
      carga: { ...carga, ...campos },
      destino: { caminhoPasta, nomeArquivo: '' },
    };
  }

  esperarEtiqueta(campos: Record<string, unknown>): void {
    const id = `etiqueta-${this.etiquetas.length + 1}`;
    const conteudoBase64 = emBase64('^XA^FO50,50^FDCafe^FS^XZ\n');
    this.etiquetas.push({ id, descricao: 'Café 500 g', conteudoBase64, ...campos });
  }

  private confirmar(corpo: Record<string, unknown>) {
    this.confirmacoes.push(corpo);
    return { ok: true };
  }
}
