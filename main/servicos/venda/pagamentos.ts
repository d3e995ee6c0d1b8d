// Customer, document on the note and payments of the sale in memory.

import type {
  EntradaPagamento,
  EstadoVenda,
  LinhaFormaOrcamento,
  Resposta,
} from '../../../compartilhado/api';
import type { NucleoVenda } from './nucleo';

export function vincularCliente(_nucleo: NucleoVenda, _clienteId: string | null): Resposta<EstadoVenda> {
  throw new Error('vincularCliente ainda não existe');
}

export function definirCpfNaNota(_nucleo: NucleoVenda, _cpf: string | null): Resposta<EstadoVenda> {
  throw new Error('definirCpfNaNota ainda não existe');
}

/** `condicaoDav` is the agreed line of a counter quote that is being charged. */
export function adicionarPagamento(
  _nucleo: NucleoVenda,
  _entrada: EntradaPagamento,
  _condicaoDav?: LinhaFormaOrcamento,
): Resposta<EstadoVenda> {
  throw new Error('adicionarPagamento ainda não existe');
}

export function removerPagamento(_nucleo: NucleoVenda, _pagamentoId: string): Resposta<EstadoVenda> {
  throw new Error('removerPagamento ainda não existe');
}

/** Takes out what was entered from the lines of a quote; confirmed receipts stay. */
export function soltarPagamentosPrevistos(_nucleo: NucleoVenda, _linhas: LinhaFormaOrcamento[]): void {
  throw new Error('soltarPagamentosPrevistos ainda não existe');
}
