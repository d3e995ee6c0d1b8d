/*
 * Answers a product's photo by the key in the path, or 404 when `porChave` has none.
 */
import type { Bytes } from './respostas';
import { type Familia, type Pedido, Recusa } from './servidor';

/** Photos of products, by their key. */
export class Fotos implements Familia {
  readonly porChave = new Map<string, Bytes>();

  readonly rotas = {
    'GET /api/pdv/produtos/foto/:chave': ({ parametros }: Pedido) => {
      // Routes match the path still encoded, so a slash inside a key travels as %2F and is decoded
      // here.
      const foto = this.porChave.get(decodeURIComponent(parametros.chave ?? ''));
      if (!foto) throw new Recusa(404, 'Este produto não tem foto.');
      return foto;
    },
  };
}
