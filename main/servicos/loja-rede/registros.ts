// What travels between the store server and the terminals that point to it.

import type { DadosEntrega } from '../../../compartilhado/api';
import { type SituacaoEntrega, situacaoEntregaDoBanco } from '../../../compartilhado/entrega';
import type { StatusPedido } from '../../../compartilhado/orcamentos';
import { comoRegistro, inteiro, texto, textoOuNulo } from '../../util/leitura';

export interface DavDaRede {
  id: string;
  numero: number;
  terminalOrigemId: string;
  terminalOrigemNome: string;
  operadorId: string;
  operadorNome: string;
  clienteId: string | null;
  apelido: string | null;
  /** The order's content, as it is stored. */
  itensJson: string;
  totalCentavos: number;
  criadoEm: string;
  observacao: string | null;
  entregaSituacao: SituacaoEntrega;
}

/** As a counter sends it: the terminal that edited it, or null for a new one. */
export interface DavEnviado extends DavDaRede {
  editadoPorTerminalId: string | null;
  /** It was saved under its number once: a server that lost it takes it back with that. */
  jaGravado?: boolean;
}

/** What a register sold, which may differ from what the counter had written. */
export type DavVendido = Pick<DavDaRede, 'itensJson' | 'totalCentavos' | 'clienteId'>;

interface Uso {
  status: StatusPedido;
  emUsoPorTerminalId: string | null;
  /** Only of a finished one. */
  faturadoEm: string | null;
}

export interface DavComSituacao extends DavDaRede, Uso {}

export interface SituacaoDoDav extends Uso {
  id: string;
  /** Of an open one, its items to know them again by. Absent, as the delivery, when the server is of an earlier version. */
  itens: string | null;
  entrega: DadosEntrega | null;
}

export interface DavListado {
  id: string;
  numero: number;
  apelido: string | null;
  operadorNome: string;
  terminalOrigemNome: string;
  quantidadeItens: number;
  totalCentavos: number;
  criadoEm: string;
  status: 'SALVO' | 'EM_USO';
  emUsoPorTerminalId: string | null;
  origem: 'BALCAO' | 'CAIXA';
}

type Registro = Record<string, unknown>;

/** Fails when what came could not become an order. */
export function comoDav(valor: unknown): DavDaRede {
  const dav = comoRegistro(valor);
  if (!texto(dav.id) || !texto(dav.itensJson) || !Number.isSafeInteger(dav.numero)) {
    throw new Error('O servidor da loja enviou um DAV incompleto.');
  }
  return {
    id: texto(dav.id),
    numero: inteiro(dav.numero),
    terminalOrigemId: texto(dav.terminalOrigemId),
    terminalOrigemNome: texto(dav.terminalOrigemNome),
    operadorId: texto(dav.operadorId),
    operadorNome: texto(dav.operadorNome),
    clienteId: textoOuNulo(dav.clienteId),
    apelido: textoOuNulo(dav.apelido),
    itensJson: texto(dav.itensJson),
    totalCentavos: inteiro(dav.totalCentavos),
    criadoEm: texto(dav.criadoEm),
    observacao: textoOuNulo(dav.observacao),
    entregaSituacao: situacaoEntregaDoBanco(dav.entregaSituacao),
  };
}

export function comoDavComSituacao(valor: unknown): DavComSituacao {
  return { ...comoDav(valor), ...comoUso(comoRegistro(valor)) };
}

export function comoSituacao(valor: unknown): SituacaoDoDav {
  const situacao = comoRegistro(valor);
  const entrega = comoRegistro(situacao.entrega);
  return {
    id: texto(situacao.id),
    ...comoUso(situacao),
    itens: textoOuNulo(situacao.itens),
    entrega: situacao.entrega
      ? {
          situacao: situacaoEntregaDoBanco(entrega.situacao),
          entregador: textoOuNulo(entrega.entregador),
          observacao: textoOuNulo(entrega.observacao),
          endereco: textoOuNulo(entrega.endereco),
          alteradaEm: textoOuNulo(entrega.alteradaEm),
        }
      : null,
  };
}

export function comoDavListado(valor: unknown): DavListado {
  const dav = comoRegistro(valor);
  const { status, emUsoPorTerminalId } = comoUso(dav);
  return {
    id: texto(dav.id),
    numero: inteiro(dav.numero),
    apelido: textoOuNulo(dav.apelido),
    operadorNome: texto(dav.operadorNome),
    terminalOrigemNome: texto(dav.terminalOrigemNome),
    quantidadeItens: inteiro(dav.quantidadeItens),
    totalCentavos: inteiro(dav.totalCentavos),
    criadoEm: texto(dav.criadoEm),
    status: status === 'EM_USO' ? 'EM_USO' : 'SALVO',
    emUsoPorTerminalId,
    origem: dav.origem === 'BALCAO' ? 'BALCAO' : 'CAIXA',
  };
}

export function comoStatus(valor: unknown): StatusPedido | null {
  return valor === 'SALVO' || valor === 'EM_USO' || valor === 'FINALIZADO' || valor === 'DESCARTADO'
    ? valor
    : null;
}

function comoUso({ status, emUsoPorTerminalId, faturadoEm }: Registro): Uso {
  return {
    status: comoStatus(status) ?? 'SALVO',
    emUsoPorTerminalId: textoOuNulo(emUsoPorTerminalId),
    faturadoEm: textoOuNulo(faturadoEm),
  };
}
