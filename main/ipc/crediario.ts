import type { ServicoCrediario } from '../servicos/crediario';
import type { Tratadores } from './contrato';

export function tratadoresDoCrediario(crediario: ServicoCrediario): Tratadores<'crediario'> {
  return {
    consultar: (_, clienteId) => crediario.consultar(clienteId),
    receber: (_, entrada) => crediario.receber(entrada),
  };
}
