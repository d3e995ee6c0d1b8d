// One pass takes a note one step along its life. The question behind every step: may it exist at SEFAZ?

import { traduzirRejeicao } from '../../../compartilhado/fiscal/rejeicoes';
import { emTransacao } from '../../dados/conexao';
import { abrirPasse, construir, type Passe } from './construcao';
import { codigoNumericoDaChave, gravarComDanfe } from './danfe-da-nota';
import { tomarRegrasDeHoje } from './documento/regras-de-hoje';
import {
  AUTORIZADAS,
  autorizar,
  consultarExistencia,
  type Existencia,
  PROCESSAMENTO_MAXIMO_MS,
  recusar,
} from './existencia';
import { type NucleoFiscal, proximaTentativa, type ResultadoNota, resultadoDaNota } from './nucleo';
import type { NotaNfce } from './repositorio-notas';
import type { FalhaSefaz, RespostaAutorizacao } from './sefaz';

const FALHAS_ATE_CONTINGENCIA = 2;
export const JUSTIFICATIVA_CONTINGENCIA_PADRAO = 'Falha de comunicacao com a SEFAZ';
/** SEFAZ refuses a normal note whose time of emission is further away than this. */
const VALIDADE_DO_XML_MS = 5 * 60_000;
const EMISSAO_ATRASADA = 704;
/** The number was voided, or is another note's: with it this one would be refused for ever. */
const NUMERO_PERDIDO: ReadonlySet<number | null> = new Set([206, 539]);
/** The batch was taken in or is being worked on: nothing is said about the note. */
const LOTE_SEM_RESPOSTA: ReadonlySet<number> = new Set([103, 104, 105]);
const SOBRA_DA_HOMOLOGACAO =
  'Nota de homologação que ficou para trás quando o caixa passou a emitir em produção: sem valor fiscal, ela não é mais enviada.';

export async function processarNota(nucleo: NucleoFiscal, notaId: string): Promise<ResultadoNota> {
  const { notas, repositorio } = nucleo;
  let nota = notas.porId(notaId);
  if (!nota) throw new Error('Nota não encontrada neste caixa.');
  if (notas.restaurada(notaId))
    return resultadoDaNota(nota, 'Nota restaurada do histórico: somente consulta e reimpressão.');
  if (nota.status === 'AUTORIZADA' || nota.status === 'CANCELADA' || nota.status === 'DENEGADA')
    return resultadoDaNota(nota, 'Esta nota já está resolvida.');
  const passe = abrirPasse(nucleo);
  if (!passe) throw new Error('Este caixa está sem configuração fiscal. Sincronize com F9.');
  if (nota.ambiente !== passe.pacote.ambiente) return deOutroAmbiente(nucleo, nota);

  const existencia = await existenciaDaNota(nucleo, passe, nota);
  if (typeof existencia === 'object') return existencia;
  if (existencia === 'SEM_PROVA')
    return semResposta(nucleo, nota, 'A consulta do protocolo não teve resposta da SEFAZ.');

  const contingencia = repositorio.estadoContingencia();
  if (nota.status === 'EM_FILA' && existencia === 'NUNCA_ENVIADA' && contingencia.emContingencia)
    return emitirEmContingencia(
      nucleo,
      passe,
      nota,
      contingencia.motivo || JUSTIFICATIVA_CONTINGENCIA_PADRAO,
    );
  // While SEFAZ works on it, another key would make a second note.
  const podeTrocarChave =
    existencia === 'NUNCA_ENVIADA' ||
    (existencia === 'INEXISTENTE' && idadeDoXml(nucleo, nota) > PROCESSAMENTO_MAXIMO_MS);
  const nova = precisaConstruir(nucleo, nota, existencia);
  if (nova) nota = reconstruir(nucleo, passe, nota);
  return transmitir(nucleo, passe, nota, { nova, podeTrocarChave });
}

interface Envio {
  /** Its XML was made in this pass. */
  nova: boolean;
  podeTrocarChave: boolean;
}

type Partida = Exclude<Existencia, ResultadoNota> | ResultadoNota | 'NUNCA_ENVIADA';

/** A note with a signed XML may have left before a power cut, whatever its state says. */
async function existenciaDaNota(nucleo: NucleoFiscal, passe: Passe, nota: NotaNfce): Promise<Partida> {
  const talvezEnviada = nota.status === 'ENVIADA_SEM_RESPOSTA' || nota.status === 'EM_FILA';
  if (!talvezEnviada || !nota.chaveAcesso || !nota.xmlAssinado) return 'NUNCA_ENVIADA';
  return consultarExistencia(nucleo, passe, nota);
}

/** The customer holds the key of a contingency note on paper: its XML only changes when SEFAZ refused it. */
function precisaConstruir(nucleo: NucleoFiscal, nota: NotaNfce, existencia: Partida): boolean {
  if (!nota.xmlAssinado || !nota.chaveAcesso || nota.status === 'REJEITADA') return true;
  if (nota.tpEmis === 9 || existencia !== 'INEXISTENTE') return false;
  return idadeDoXml(nucleo, nota) >= VALIDADE_DO_XML_MS;
}

/** Either way: the clock may have been set back since. */
function idadeDoXml({ agora }: NucleoFiscal, { dhEmissao }: NotaNfce): number {
  const idade = Math.abs(agora().getTime() - Date.parse(dhEmissao ?? ''));
  return Number.isNaN(idade) ? Number.POSITIVE_INFINITY : idade;
}

function reconstruir(nucleo: NucleoFiscal, passe: Passe, nota: NotaNfce): NotaNfce {
  tomarRegrasDeHoje(nucleo.banco, passe.pacote, nota);
  const semNumero = nota.status === 'REJEITADA' && NUMERO_PERDIDO.has(nota.codigoRejeicao);
  const noPapel = nota.status === 'CONTINGENCIA_PENDENTE' || nota.chaveAcesso !== null;
  const offline = nota.tpEmis === 9 && noPapel && !semNumero;
  const numerada = semNumero ? { ...nota, serie: null, numero: null } : nota;
  const construida = construir(nucleo, passe, numerada, {
    tipoEmissao: offline ? 9 : 1,
    emitidaEm: offline ? (nota.dhEmissao ? new Date(nota.dhEmissao) : undefined) : nucleo.agora(),
    entrouEmContingenciaEm: nota.dhContingencia,
    justificativaContingencia: nota.justContingencia,
    codigoNumerico: offline && nota.chaveAcesso ? codigoNumericoDaChave(nota.chaveAcesso) : undefined,
  });
  // From here on it may be at SEFAZ, and a refused note that was sent again has no answer yet.
  const status = nota.status === 'REJEITADA' ? (offline ? 'CONTINGENCIA_PENDENTE' : 'EM_FILA') : nota.status;
  const mudanca = { ...construida, status };
  if (offline)
    gravarComDanfe(nucleo, passe, nota, mudanca, {
      tipo: 'ENTRADA_CONTINGENCIA',
      mensagemSefaz: nota.justContingencia,
    });
  else nucleo.notas.atualizar(nota.id, mudanca);
  return nucleo.notas.porId(nota.id)!;
}

async function transmitir(
  nucleo: NucleoFiscal,
  passe: Passe,
  nota: NotaNfce,
  envio: Envio,
): Promise<ResultadoNota> {
  const { notas, repositorio } = nucleo;
  const lote = String(nota.numero);
  const enviar = (mensagemSefaz: string) => {
    notas.registrarEvento(nota.id, 'TENTATIVA_ENVIO', { mensagemSefaz });
    return passe.provedor.transmitir(nota.xmlAssinado!, lote);
  };
  let resposta = await enviar(
    nota.tpEmis === 9 ? `Envio de contingência, número ${lote}.` : `Envio normal, número ${lote}.`,
  );
  while (!resposta.ok && resposta.fase === 'CONEXAO') {
    if (repositorio.registrarFalhaDeComunicacao() >= FALHAS_ATE_CONTINGENCIA) break;
    resposta = await enviar('Nova tentativa depois de falha de comunicação.');
  }
  return tratarResposta(nucleo, passe, notas.porId(nota.id)!, resposta, envio);
}

async function tratarResposta(
  nucleo: NucleoFiscal,
  passe: Passe,
  nota: NotaNfce,
  resposta: RespostaAutorizacao | FalhaSefaz,
  { nova, podeTrocarChave }: Envio,
): Promise<ResultadoNota> {
  const offline = (semChaveNova: string) => {
    nucleo.repositorio.entrarEmContingencia(JUSTIFICATIVA_CONTINGENCIA_PADRAO);
    return podeTrocarChave || nota.tpEmis === 9
      ? emitirEmContingencia(nucleo, passe, nota, JUSTIFICATIVA_CONTINGENCIA_PADRAO)
      : semResposta(nucleo, nota, semChaveNova);
  };
  if (!resposta.ok) {
    if (resposta.fase === 'CONEXAO') return offline(resposta.erro);
    return perguntarPelaNota(nucleo, passe, nota, resposta.erro);
  }
  nucleo.repositorio.sairDaContingencia();
  const { codigo, mensagem } = resposta;
  if (LOTE_SEM_RESPOSTA.has(codigo)) return perguntarPelaNota(nucleo, passe, nota, mensagem);
  if (AUTORIZADAS.has(codigo))
    return autorizar(nucleo, passe, nota, resposta, {
      tipo: nota.tpEmis === 9 ? 'TRANSMISSAO_CONTINGENCIA' : 'AUTORIZACAO',
      mensagemSefaz: mensagem,
    });
  const { grupo } = traduzirRejeicao(codigo, mensagem);
  if (grupo === 'COMUNICACAO') return offline(mensagem);
  // One that was sent before may have been accepted then, and the power gone with the answer.
  if (grupo === 'DUPLICIDADE_RECUPERAVEL' || !nova) {
    const existencia = await consultarExistencia(nucleo, passe, nota);
    if (typeof existencia === 'object') return existencia;
    if (existencia === 'SEM_PROVA') return semResposta(nucleo, nota, mensagem);
  }
  // The clocks differ by less than stops the emission: the time ran out for SEFAZ first.
  if (codigo === EMISSAO_ATRASADA && !nova && nota.tpEmis !== 9)
    return transmitir(nucleo, passe, reconstruir(nucleo, passe, nota), { nova: true, podeTrocarChave });
  return recusar(nucleo, nota, codigo, mensagem);
}

/** The XML left and nothing came back: only what SEFAZ says of the key counts. */
async function perguntarPelaNota(
  nucleo: NucleoFiscal,
  passe: Passe,
  nota: NotaNfce,
  erro: string,
): Promise<ResultadoNota> {
  const existencia = await consultarExistencia(nucleo, passe, nota);
  return typeof existencia === 'object' ? existencia : semResposta(nucleo, nota, erro);
}

function semResposta(nucleo: NucleoFiscal, nota: NotaNfce, ultimoErro: string): ResultadoNota {
  const mudanca = {
    status: 'ENVIADA_SEM_RESPOSTA' as const,
    ultimoErro,
    proximaTentativaEm: proximaTentativa(nucleo, nota.tentativas),
  };
  nucleo.notas.atualizar(nota.id, mudanca);
  return resultadoDaNota(
    { ...nota, ...mudanca },
    'A SEFAZ não respondeu e a nota pode já estar autorizada.',
    { acaoSugerida: 'O caixa consulta sozinho. Nada a fazer aqui.' },
  );
}

/** The customer leaves with a valid document at once; SEFAZ gets exactly this XML when it is back. */
function emitirEmContingencia(
  nucleo: NucleoFiscal,
  passe: Passe,
  nota: NotaNfce,
  justificativa: string,
): ResultadoNota {
  const agora = nucleo.agora().toISOString();
  const pendente = { status: 'CONTINGENCIA_PENDENTE' as const, tentativas: 0, proximaTentativaEm: agora };
  const evento = { tipo: 'ENTRADA_CONTINGENCIA' as const, mensagemSefaz: justificativa };
  let atual: NotaNfce;
  if (nota.tpEmis === 9 && nota.chaveAcesso && nota.xmlAssinado) {
    atual = { ...nota, ...pendente };
    emTransacao(nucleo.banco, () => {
      nucleo.notas.atualizar(nota.id, pendente);
      nucleo.notas.registrarEvento(nota.id, evento.tipo, evento);
    });
  } else {
    const entrada = { ...pendente, tpEmis: 9, dhContingencia: agora, justContingencia: justificativa };
    try {
      const construida = construir(nucleo, passe, nota, {
        tipoEmissao: 9,
        entrouEmContingenciaEm: agora,
        justificativaContingencia: justificativa,
      });
      atual = { ...nota, ...entrada, ...construida };
      gravarComDanfe(nucleo, passe, nota, { ...entrada, ...construida }, evento);
    } catch (erro) {
      // A later pass builds it, with the time at which the customer was here.
      nucleo.notas.atualizar(nota.id, { ...entrada, chaveAcesso: null, xmlAssinado: null });
      throw erro;
    }
  }
  return resultadoDaNota(atual, 'Emitida em CONTINGÊNCIA.', {
    protocolo: null,
    acaoSugerida: 'Siga vendendo. O envio acontece sozinho quando a SEFAZ voltar.',
    grupoRejeicao: 'COMUNICACAO',
  });
}

function deOutroAmbiente(nucleo: NucleoFiscal, nota: NotaNfce): ResultadoNota {
  if (nota.ambiente === 'PRODUCAO')
    throw new Error('Esta nota é de produção e o caixa está em homologação: ela espera a volta à produção.');
  const mudanca = {
    status: 'REJEITADA' as const,
    motivoRejeicao: SOBRA_DA_HOMOLOGACAO,
    proximaTentativaEm: null,
    sincronizadaEm: null,
  };
  emTransacao(nucleo.banco, () => {
    nucleo.notas.atualizar(nota.id, mudanca);
    nucleo.notas.registrarEvento(nota.id, 'REJEICAO', { mensagemSefaz: SOBRA_DA_HOMOLOGACAO });
  });
  return resultadoDaNota({ ...nota, ...mudanca }, SOBRA_DA_HOMOLOGACAO);
}
