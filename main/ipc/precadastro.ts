/*
 * Forwards the page's pre-registration calls to their service, leaving the sender out.
 */
import type { ServicoPrecadastro } from '../servicos/venda/precadastro';
import type { Tratadores } from './contrato';

export function tratadoresDoPrecadastro(precadastro: ServicoPrecadastro): Tratadores<'precadastro'> {
  return {
    disponivel: () => precadastro.disponivel(),
    criar: (_, entrada) => precadastro.criar(entrada),
  };
}
