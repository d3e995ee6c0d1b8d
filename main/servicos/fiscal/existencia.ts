// Does the note exist at SEFAZ? Whenever an answer was lost, only a protocol query can tell.

import { traduzirRejeicao } from '../../../compartilhado/fiscal/rejeicoes';
import { emTransacao } from '../../dados/conexao';
import type { Passe } from './construcao';
import { gravarComDanfe } from './danfe-da-nota';
import { type NucleoFiscal, type ResultadoNota, resultadoDaNota } from './nucleo';
import type { MudancaDaNota, NotaNfce } from './repositorio-notas';
import type { RespostaConsultaProtocolo } from './sefaz';

export const AUTORIZADAS: ReadonlySet<number> = new Set([100, 120, 150]);
const CANCELADAS: ReadonlySet<number> = new Set([101, 151, 155]);
const INEXISTENTE = 217;
/** What SEFAZ doesn't know yet it may still be working on. */
export const PROCESSAMENTO_MAXIMO_MS = 60_000;

/** SEM_PROVA: the query itself failed. OUTRA: an answer that settles nothing about this key. */
export type Existencia = ResultadoNota | 'INEXISTENTE' | 'OUTRA' | 'SEM_PROVA';

export async function consultarExistencia(
  nucleo: NucleoFiscal,
  passe: Passe,
  nota: NotaNfce,
): Promise<Existencia> {
  const resposta = await passe.provedor.consultarProtocolo(nota.chaveAcesso!);
  const codigo = resposta.ok ? resposta.codigo : null;
  const mensagemSefaz = resposta.ok ? resposta.mensagem : resposta.erro;
  nucleo.notas.registrarEvento(nota.id, 'CONSULTA_PROTOCOLO', { codigoSefaz: codigo, mensagemSefaz });
  if (!resposta.ok) return 'SEM_PROVA';
  if (consultaDizCancelada(resposta)) return adotarCancelamento(nucleo, nota, resposta);
  if (AUTORIZADAS.has(resposta.codigo) && resposta.protocolo)
    return autorizar(nucleo, passe, nota, resposta, {
      tipo: 'AUTORIZACAO',
      mensagemSefaz: 'Autorização recuperada pela consulta de protocolo.',
    });
  if (resposta.codigo === INEXISTENTE) return 'INEXISTENTE';
  const { grupo } = traduzirRejeicao(resposta.codigo, resposta.mensagem);
  if (grupo === 'DENEGACAO') return recusar(nucleo, nota, resposta.codigo, resposta.mensagem);
  return grupo === 'COMUNICACAO' ? 'SEM_PROVA' : 'OUTRA';
}

/** A cancelled note's answer still holds its authorisation: only the reply's own, first code tells. */
export function consultaDizCancelada({ xmlBruto }: RespostaConsultaProtocolo): boolean {
  const codigo = /<(?:\w+:)?cStat>\s*(\d+)/.exec(xmlBruto)?.[1];
  return codigo !== undefined && CANCELADAS.has(Number(codigo));
}

function adotarCancelamento(
  nucleo: NucleoFiscal,
  nota: NotaNfce,
  { protocolo, codigo }: RespostaConsultaProtocolo,
): ResultadoNota {
  const mudanca: MudancaDaNota = {
    status: 'CANCELADA',
    protocolo: protocolo ?? nota.protocolo,
    proximaTentativaEm: null,
    sincronizadaEm: null,
  };
  nucleo.notas.atualizar(nota.id, mudanca);
  return resultadoDaNota({ ...nota, ...mudanca }, 'Esta nota já estava cancelada.', { codigoSefaz: codigo });
}

export interface Autorizacao {
  codigo: number;
  protocolo?: string | null;
  autorizadoEm?: string | null;
  xmlProtocolo?: string | null;
}

/** The note's happy end: its state, its event and its paper are one fact. */
export function autorizar(
  nucleo: NucleoFiscal,
  passe: Passe,
  nota: NotaNfce,
  { codigo, protocolo, autorizadoEm, xmlProtocolo }: Autorizacao,
  evento: { tipo: 'AUTORIZACAO' | 'TRANSMISSAO_CONTINGENCIA'; mensagemSefaz: string },
): ResultadoNota {
  const mudanca: MudancaDaNota = {
    status: 'AUTORIZADA',
    protocolo: protocolo ?? null,
    dhAutorizacao: autorizadoEm || nucleo.agora().toISOString(),
    xmlProtocolo: xmlProtocolo ?? null,
    codigoRejeicao: null,
    motivoRejeicao: null,
    ultimoErro: null,
    tentativas: 0,
    proximaTentativaEm: null,
    sincronizadaEm: null,
  };
  gravarComDanfe(nucleo, passe, nota, mudanca, {
    tipo: evento.tipo,
    codigoSefaz: codigo,
    mensagemSefaz: evento.mensagemSefaz,
    protocolo,
  });
  const { numero, serie } = nota;
  return resultadoDaNota({ ...nota, ...mudanca }, `Autorizada nº ${numero ?? '-'} série ${serie ?? '-'}.`, {
    codigoSefaz: codigo,
  });
}

/** SEFAZ refused the note's content, or its use. Sent again unchanged, it would be refused again. */
export function recusar(
  nucleo: NucleoFiscal,
  nota: NotaNfce,
  codigo: number,
  mensagem: string,
): ResultadoNota {
  const { grupo, mensagemOperador, acaoSugerida, mensagemSefaz } = traduzirRejeicao(codigo, mensagem);
  const mudanca: MudancaDaNota = {
    status: grupo === 'DENEGACAO' ? 'DENEGADA' : 'REJEITADA',
    codigoRejeicao: codigo,
    motivoRejeicao: mensagemSefaz || mensagemOperador,
    tentativas: 0,
    proximaTentativaEm: null,
    sincronizadaEm: null,
  };
  emTransacao(nucleo.banco, () => {
    nucleo.notas.atualizar(nota.id, mudanca);
    nucleo.notas.registrarEvento(nota.id, 'REJEICAO', { codigoSefaz: codigo, mensagemSefaz });
  });
  return resultadoDaNota({ ...nota, ...mudanca }, mensagemOperador, {
    acaoSugerida,
    codigoSefaz: codigo,
    grupoRejeicao: grupo,
  });
}
