/*
 * Hands the page's store credit requests on to the service that keeps them.
 */
import type { ServicoCrediario } from '../servicos/recebimentos/crediario';
import type { Tratadores } from './contrato';

export function tratadoresDoCrediario(crediario: ServicoCrediario): Tratadores<'crediario'> {
  return {
    consultar: (_, clienteId) => crediario.consultar(clienteId),
    receber: (_, entrada) => crediario.receber(entrada),
    repetir: () => {
      // Comes before the retry; no time limit is passed here.
      crediario.avisarDeNovo();
      return crediario.repetir();
    },
    confirmarAviso: (_, chave) => crediario.confirmarAviso(chave),
  };
}
