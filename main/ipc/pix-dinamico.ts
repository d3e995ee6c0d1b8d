/*
 * Hands the page's dynamic Pix requests to the service that creates, consults and settles them.
 */
import type { ServicoPixDinamico } from '../servicos/recebimentos/pix-dinamico';
import type { Tratadores } from './contrato';

export function tratadoresDoPixDinamico(pix: ServicoPixDinamico): Tratadores<'pixDinamico'> {
  return {
    disponivel: () => pix.disponivel(),
    criar: (_, entrada) => pix.criar(entrada),
    // Only a literal true forces: 1 or 'true' count as false.
    consultar: (_, id, forcar) => pix.consultar(id, forcar === true),
    cancelar: (_, id) => pix.cancelar(id),
    pendencias: () => pix.resolverPendencias(),
    confirmarAviso: (_, ids) => pix.marcarConferidas(ids),
  };
}
