/*
 * Turns the settings stored for a counter's link into the identity under which the terminal runs.
 * The settings are read afresh from the database on each call, and a link counts only when four of
 * them are filled. From a complete link an identity is built and compared with the stored one,
 * which is replaced only when they differ in a field that matters.
 */
import { hostname } from 'node:os';
import type { Banco } from '../../../dados/conexao';
import { lerConfiguracao } from '../../../dados/configuracao';
import { agoraIso } from '../../../util/identificadores';
import { gravarIdentidade, type IdentidadeTerminal, lerIdentidade } from '../../identidade/identidade';
import type { ServidorDoBalcao } from './chamadas';

/** What ties a counter to its store server; empty where nothing is stored. */
export interface LigacaoBalcao extends ServidorDoBalcao {
  nome: string;
  terminalId: string;
  servidorNome: string;
}

export function lerLigacaoBalcao(banco: Banco): LigacaoBalcao {
  const ler = (chave: string) => lerConfiguracao(banco, chave, '');
  return {
    endereco: ler('lojaEnderecoServidor'),
    chave: ler('lojaChaveServidor'),
    organizacaoId: ler('balcaoOrganizacaoId'),
    nome: ler('balcaoNome'),
    terminalId: ler('balcaoTerminalId'),
    servidorNome: ler('balcaoServidorNome'),
  };
}

export function ligacaoCompleta({ endereco, chave, organizacaoId, terminalId }: LigacaoBalcao): boolean {
  // The two names may stay empty: identidadeDoBalcao has a fallback for each.
  return [endereco, chave, organizacaoId, terminalId].every(valor => valor !== '');
}

export function nomeSugeridoDoBalcao(): string {
  // A host called "loja-1" gives "BALCÃO LOJA-1"; with an empty host name the outer trim leaves
  // just "BALCÃO".
  return `BALCÃO ${hostname().trim().toUpperCase()}`.trim();
}

export function identidadeDoBalcao(ligacao: LigacaoBalcao): IdentidadeTerminal {
  return {
    terminalId: ligacao.terminalId,
    numeroCaixa: 0,
    nomeTerminal: ligacao.nome || nomeSugeridoDoBalcao(),
    serieNfce: 0,
    tetoSangriaCentavos: 0,
    lojaId: null,
    nomeLoja: ligacao.servidorNome || null,
    organizacaoId: ligacao.organizacaoId,
    nomeOrganizacao: null,
    dispositivoId: ligacao.terminalId,
    token: '',
    urlRetaguarda: '',
    origem: 'BALCAO_LOJA',
    pareadoEm: agoraIso(),
    revogadoEm: null,
    ultimaConferenciaEm: null,
  };
}

/** Who a linked counter is, whatever it was before; null without a complete link. */
export function prepararIdentidadeDoBalcao(banco: Banco): IdentidadeTerminal | null {
  const ligacao = lerLigacaoBalcao(banco);
  if (!ligacaoCompleta(ligacao)) return null;
  const guardada = lerIdentidade(banco);
  const nova = identidadeDoBalcao(ligacao);
  // pareadoEm is new on every call, so comparing it would rewrite the identity each time. With
  // nothing stored, each comparison meets undefined and fails, which leads to the write below.
  const iguais = (['origem', 'terminalId', 'organizacaoId', 'nomeTerminal'] as const).every(
    campo => guardada?.[campo] === nova[campo],
  );
  if (guardada && iguais) return guardada;
  gravarIdentidade(banco, nova);
  return nova;
}
