// Does the note exist at SEFAZ? Whenever an answer was lost, only a protocol query can tell.

import { traduzirRejeicao } from '../../../compartilhado/fiscal/rejeicoes';
import { emTransacao, preparar } from '../../dados/conexao';
import { notaVeioDeCopia } from '../identidade/copia-restaurada';
import type { Passe } from './construcao';
import { gravarComDanfe } from './danfe-da-nota';
import { AUTORIZADAS, INEXISTENTE, NAO_SAIU } from './envios';
import { ENTRE_PERGUNTAS_MS, type NucleoFiscal, type ResultadoNota, resultadoDaNota } from './nucleo';
import { MAIOR_ESPERA_MS, type MudancaDaNota, type NotaNfce } from './repositorio-notas';
import type { FalhaSefaz, RespostaConsultaProtocolo } from './sefaz';

const CANCELADAS: ReadonlySet<number> = new Set([101, 151, 155]);
export const CONSUMO_INDEVIDO = 656;
/** At ten about the same key within an hour, SEFAZ shuts the whole store out: after these they keep their distance. */
const PERGUNTAS_SEGUIDAS = 5;
/** What SEFAZ doesn't know yet it may still be working on, and its query runs some minutes behind at times. */
export const PROCESSAMENTO_MAXIMO_MS = 10 * 60_000;
const DIFERENCA_DOS_RELOGIOS_MS = 5 * 60_000;
/** Issuer, model, series and number. */
const numeroDaChave = (chave: string) => chave.slice(6, 34);

/** The end of a wait that began with the latest of the hour's events like these; null when it is over. */
function fimDaEspera({ banco, agora }: NucleoFiscal, eventos: string, esperaMs: number, notaId = '') {
  const momento = agora().getTime();
  const ultimo = preparar<{ criadoEm: string | null }>(
    banco,
    // Either way: the clock may have been set back since.
    `SELECT max(criado_em) AS criadoEm FROM evento_nfce
     WHERE criado_em > @desde AND criado_em < @ate AND ${eventos}`,
  ).get({
    notaId,
    desde: new Date(momento - MAIOR_ESPERA_MS).toISOString(),
    ate: new Date(momento + MAIOR_ESPERA_MS).toISOString(),
  });
  const fim = Math.min(Date.parse(ultimo?.criadoEm ?? ''), momento) + esperaMs;
  return fim > momento ? new Date(fim).toISOString() : null;
}

/** From when on SEFAZ may be asked about the note again; null when it may be now. */
export function proximaPergunta(nucleo: NucleoFiscal, notaId: string): string | null {
  const perguntas = `nota_id = @notaId AND tipo = 'CONSULTA_PROTOCOLO' AND codigo_sefaz IS NOT ${NAO_SAIU}`;
  return (
    fimDaEspera(nucleo, `codigo_sefaz = ${CONSUMO_INDEVIDO}`, MAIOR_ESPERA_MS) ??
    fimDaEspera(nucleo, `${perguntas} HAVING count(*) >= ${PERGUNTAS_SEGUIDAS}`, ENTRE_PERGUNTAS_MS, notaId)
  );
}

/** Asks if SEFAZ may be asked. The question counts before it leaves, also for a program that restarts again and again. */
export async function consultarProtocolo(
  nucleo: NucleoFiscal,
  { provedor }: Passe,
  { id, chaveAcesso }: Pick<NotaNfce, 'id' | 'chaveAcesso'>,
): Promise<RespostaConsultaProtocolo | FalhaSefaz> {
  if (proximaPergunta(nucleo, id))
    return { ok: false, fase: 'CONEXAO', erro: 'A SEFAZ já foi consultada demais nesta hora.' };
  const eventoId = nucleo.notas.registrarEvento(id, 'CONSULTA_PROTOCOLO', {
    mensagemSefaz: 'Consulta sem resposta.',
  });
  const resposta = await provedor.consultarProtocolo(chaveAcesso!);
  const [codigo, mensagem] = resposta.ok
    ? [resposta.codigo, resposta.mensagem]
    : [resposta.fase === 'CONEXAO' ? NAO_SAIU : null, resposta.erro];
  preparar(nucleo.banco, 'UPDATE evento_nfce SET codigo_sefaz = ?, mensagem_sefaz = ? WHERE id = ?').run(
    codigo,
    mensagem,
    eventoId,
  );
  return resposta;
}

/** An authorisation that SEFAZ holds is adopted; sendings that it never got are struck off. Null settles nothing. */
export async function consultarExistencia(
  nucleo: NucleoFiscal,
  passe: Passe,
  nota: NotaNfce,
): Promise<ResultadoNota | null> {
  const perguntadaEm = nucleo.envios.cronometro();
  const resposta = await consultarProtocolo(nucleo, passe, nota);
  if (!resposta.ok) return null;
  if (consultaDizCancelada(resposta)) return adotarCancelamento(nucleo, nota, resposta);
  if (AUTORIZADAS.has(resposta.codigo) && resposta.protocolo)
    return autorizar(nucleo, passe, nota, resposta, {
      tipo: 'AUTORIZACAO',
      mensagemSefaz: 'Autorização recuperada pela consulta de protocolo.',
    });
  // SEFAZ's query may run behind what it authorises.
  const semRespostaHa = nucleo.envios.semRespostaHa(nota.id, perguntadaEm);
  if (resposta.codigo === INEXISTENTE && semRespostaHa > PROCESSAMENTO_MAXIMO_MS)
    nucleo.envios.darPorPerdidos(nota.id);
  const { grupo } = traduzirRejeicao(resposta.codigo, resposta.mensagem);
  return grupo === 'DENEGACAO' ? recusar(nucleo, nota, resposta.codigo, resposta.mensagem) : null;
}

/**
 * Is it another sale's note that SEFAZ has under this number? It may be this one's own: an earlier version of the
 * program gave up keys too soon, and an old copy of the database doesn't know them. Another number would bring the
 * sale a second note. An answer without a protocol says nothing, unless it is a denial.
 */
export async function numeroDeOutraVenda(
  nucleo: NucleoFiscal,
  passe: Passe,
  { id, chaveAcesso, motivoRejeicao, criadaEm }: NotaNfce,
): Promise<boolean> {
  const soRecusas = !notaVeioDeCopia(nucleo.banco, criadaEm) && nucleo.envios.todosRecusados(id);
  const naSefaz = /chNFe: *([0-9]{44})/.exec(motivoRejeicao ?? '')?.[1];
  if (!naSefaz) return soRecusas;
  if (numeroDaChave(naSefaz) !== numeroDaChave(chaveAcesso ?? '')) return true;
  const resposta = await consultarProtocolo(nucleo, passe, { id, chaveAcesso: naSefaz });
  if (!resposta.ok) return false;
  const { codigo, mensagem, protocolo, autorizadoEm } = resposta;
  if (!protocolo) return traduzirRejeicao(codigo, mensagem).grupo === 'DENEGACAO';
  return soRecusas || Date.parse(autorizadoEm ?? '') < Date.parse(criadaEm) - DIFERENCA_DOS_RELOGIOS_MS;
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
