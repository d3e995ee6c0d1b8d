/*
 * Passes the page's calls about releases on to the release service, dropping the sender and
 * answering with what the service returns.
 */
import type { ServicoLiberacao } from '../servicos/liberacao';
import type { Tratadores } from './contrato';
import { comoTexto } from './identidade';

export function tratadoresDaLiberacao(liberacao: ServicoLiberacao): Tratadores<'liberacao'> {
  return {
    estado: () => liberacao.estado(),
    atualizar: () => liberacao.atualizar(),
    pedir: (_, entrada) => liberacao.pedir(entrada),
    cancelar: (_, pedidoId) => liberacao.cancelar(pedidoId),
    fiscais: () => liberacao.fiscais(),
    // The id goes through comoTexto here, whereas cancelar and porPin hand theirs over as it came.
    dispensar: (_, pedidoId) => liberacao.dispensar(comoTexto(pedidoId)),
    porPin: (_, pedidoId, identificadorFiscal, pin) =>
      liberacao.liberarComPin(pedidoId, identificadorFiscal, pin),
  };
}
