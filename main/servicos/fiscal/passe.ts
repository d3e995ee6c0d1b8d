// One pass takes a note one step along its life. The question behind every step: may it exist at SEFAZ?

import { traduzirRejeicao } from '../../../compartilhado/fiscal/rejeicoes';
import { emTransacao } from '../../dados/conexao';
import { esperaHistorico } from '../identidade/copia-restaurada';
import { abrirPasse, construir, type Passe } from './construcao';
import { codigoNumericoDaChave, gravarComDanfe } from './danfe-da-nota';
import { tomarRegrasDeHoje } from './documento/regras-de-hoje';
import { AUTORIZADAS, JA_EXISTE } from './envios';
import {
  autorizar,
  CONSUMO_INDEVIDO,
  consultarExistencia,
  numeroDeOutraVenda,
  proximaPergunta,
  recusar,
} from './existencia';
import { adiar, type NucleoFiscal, type ResultadoNota, resultadoDaNota } from './nucleo';
import type { NotaNfce } from './repositorio-notas';
import type { FalhaSefaz, RespostaAutorizacao } from './sefaz';

const FALHAS_ATE_CONTINGENCIA = 2;
export const JUSTIFICATIVA_CONTINGENCIA_PADRAO = 'Falha de comunicacao com a SEFAZ';
/** SEFAZ refuses a normal note whose time of emission is further away than this. */
const VALIDADE_DO_XML_MS = 5 * 60_000;
const EMISSAO_ATRASADA = 704;
/** Too long ago, or still to come by a clock that was ahead: an offline note gets it however often it comes. */
const HORA_RECUSADA: ReadonlySet<number | null> = new Set([228, 703, EMISSAO_ATRASADA]);
const NUMERO_COM_OUTRA_CHAVE = 539;
/** The number was voided, or is another note's: with it this one would be refused for ever. */
const NUMERO_PERDIDO: ReadonlySet<number | null> = new Set([206, NUMERO_COM_OUTRA_CHAVE]);
const SERIE_RECUSADA = 266;
const SOBRA_DA_HOMOLOGACAO =
  'Nota de homologação que ficou para trás quando o caixa passou a emitir em produção: sem valor fiscal, ela não é mais enviada.';
const ESPERA_O_HISTORICO =
  'Este caixa voltou de uma cópia, e esta nota pode já ter saído. Ela espera o histórico da retaguarda, que chega sozinho com a internet ligada.';

export async function processarNota(nucleo: NucleoFiscal, notaId: string): Promise<ResultadoNota> {
  const { notas, repositorio } = nucleo;
  let nota = notas.porId(notaId);
  if (!nota) throw new Error('Nota não encontrada neste caixa.');
  if (notas.restaurada(notaId))
    return resultadoDaNota(nota, 'Nota restaurada do histórico: somente consulta e reimpressão.');
  if (nota.status === 'AUTORIZADA' || nota.status === 'CANCELADA' || nota.status === 'DENEGADA')
    return resultadoDaNota(nota, 'Esta nota já está resolvida.');
  const passe = abrirPasse(nucleo);
  if (!passe) throw new Error('Este caixa está sem configuração fiscal. Sincronize com Ctrl+F9.');
  if (nota.ambiente !== passe.pacote.ambiente) return deOutroAmbiente(nucleo, nota);
  const { status, codigoRejeicao, motivoRejeicao } = nota;
  const semNumero = status === 'REJEITADA' && codigoRejeicao === NUMERO_COM_OUTRA_CHAVE;
  if (semNumero && !(await numeroDeOutraVenda(nucleo, passe, nota)))
    return recusar(nucleo, nota, codigoRejeicao, motivoRejeicao ?? '');

  const consulta = talvezNaSefaz(nucleo, nota) && (await consultarExistencia(nucleo, passe, nota));
  if (consulta) return consulta;
  if (seriaRecusada(nucleo, nota)) return semResposta(nucleo, nota);

  const contingencia = repositorio.estadoContingencia();
  if (nota.status === 'EM_FILA' && contingencia.emContingencia && nucleo.envios.podeTrocarChave(notaId))
    return emitirEmContingencia(
      nucleo,
      passe,
      nota,
      contingencia.motivo || JUSTIFICATIVA_CONTINGENCIA_PADRAO,
    );
  const nova = precisaConstruir(nucleo, nota);
  if (nova) nota = reconstruir(nucleo, passe, nota);
  return transmitir(nucleo, passe, nota, nova);
}

/** A note with a signed XML may have left before a power cut, whatever its state says. */
function talvezNaSefaz(
  { envios }: NucleoFiscal,
  { id, status, chaveAcesso, xmlAssinado }: NotaNfce,
): boolean {
  if (!chaveAcesso || !xmlAssinado) return false;
  return status === 'ENVIADA_SEM_RESPOSTA' || !envios.podeTrocarChave(id);
}

/** Sent again, that is: SEFAZ has it, or it grew too old while it may have it. */
function seriaRecusada(nucleo: NucleoFiscal, nota: NotaNfce): boolean {
  const { envios } = nucleo;
  return envios.naSefaz(nota.id) || (!envios.podeTrocarChave(nota.id) && velhaDemais(nucleo, nota));
}

/** The customer holds the key of a contingency note on paper: its XML only changes when SEFAZ refused it. */
function precisaConstruir(nucleo: NucleoFiscal, nota: NotaNfce): boolean {
  if (!nota.xmlAssinado || !nota.chaveAcesso) return true;
  if (!nucleo.envios.podeTrocarChave(nota.id)) return false;
  if (nota.status === 'REJEITADA') return true;
  return velhaDemais(nucleo, nota);
}

const velhaDemais = (nucleo: NucleoFiscal, nota: NotaNfce) =>
  nota.tpEmis !== 9 && idadeDoXml(nucleo, nota) >= VALIDADE_DO_XML_MS;

/** Either way: the clock may have been set back since. */
function idadeDoXml({ agora }: NucleoFiscal, { dhEmissao }: NotaNfce): number {
  const idade = Math.abs(agora().getTime() - Date.parse(dhEmissao ?? ''));
  return Number.isNaN(idade) ? Number.POSITIVE_INFINITY : idade;
}

/** Before every new XML: the note may be at SEFAZ under the key that the register gave it after the copy. */
function exigirHistorico({ banco, agora }: NucleoFiscal, { criadaEm }: NotaNfce): void {
  if (esperaHistorico(banco, criadaEm, agora())) throw new Error(ESPERA_O_HISTORICO);
}

function reconstruir(nucleo: NucleoFiscal, passe: Passe, nota: NotaNfce): NotaNfce {
  exigirHistorico(nucleo, nota);
  tomarRegrasDeHoje(nucleo.banco, passe.pacote, nota);
  const codigo = nota.status === 'REJEITADA' ? nota.codigoRejeicao : null;
  const semSerie = codigo === SERIE_RECUSADA && nota.serie !== passe.pacote.serie;
  const semNumero = semSerie || NUMERO_PERDIDO.has(codigo);
  const noPapel = nota.status === 'CONTINGENCIA_PENDENTE' || nota.chaveAcesso !== null;
  const offline = nota.tpEmis === 9 && noPapel && !semNumero && !HORA_RECUSADA.has(codigo);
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

/** `nova`: its XML was made in this pass. */
async function transmitir(
  nucleo: NucleoFiscal,
  passe: Passe,
  nota: NotaNfce,
  nova: boolean,
): Promise<ResultadoNota> {
  const { envios, notas, repositorio } = nucleo;
  const lote = String(nota.numero);
  const enviar = (mensagemSefaz: string) =>
    envios.enviar(nota.id, mensagemSefaz, () => passe.provedor.transmitir(nota.xmlAssinado!, lote));
  let resposta = await enviar(
    nota.tpEmis === 9 ? `Envio de contingência, número ${lote}.` : `Envio normal, número ${lote}.`,
  );
  while (!resposta.ok && resposta.fase === 'CONEXAO') {
    if (repositorio.registrarFalhaDeComunicacao() >= FALHAS_ATE_CONTINGENCIA) break;
    resposta = await enviar('Nova tentativa depois de falha de comunicação.');
  }
  return tratarResposta(nucleo, passe, notas.porId(nota.id)!, resposta, nova);
}

async function tratarResposta(
  nucleo: NucleoFiscal,
  passe: Passe,
  nota: NotaNfce,
  resposta: RespostaAutorizacao | FalhaSefaz,
  nova: boolean,
): Promise<ResultadoNota> {
  const { envios, repositorio } = nucleo;
  if (resposta.ok) repositorio.sairDaContingencia();
  if (resposta.ok && AUTORIZADAS.has(resposta.codigo))
    return autorizar(nucleo, passe, nota, resposta, {
      tipo: nota.tpEmis === 9 ? 'TRANSMISSAO_CONTINGENCIA' : 'AUTORIZACAO',
      mensagemSefaz: resposta.mensagem,
    });

  const [codigo, mensagem] = resposta.ok ? [resposta.codigo, resposta.mensagem] : [null, resposta.erro];
  const grupo = codigo === null ? null : traduzirRejeicao(codigo, mensagem).grupo;
  if (grupo === 'COMUNICACAO' || (!resposta.ok && resposta.fase === 'CONEXAO')) {
    repositorio.entrarEmContingencia(JUSTIFICATIVA_CONTINGENCIA_PADRAO);
    return envios.podeTrocarChave(nota.id)
      ? emitirEmContingencia(nucleo, passe, nota, JUSTIFICATIVA_CONTINGENCIA_PADRAO, codigo)
      : semResposta(nucleo, nota, codigo, mensagem);
  }
  // Only what SEFAZ says of the key counts now, even when it refused this sending: an earlier one may be there. A note
  // without an answer was asked about before it was sent.
  const emDuvida = nota.status !== 'ENVIADA_SEM_RESPOSTA' && !envios.podeTrocarChave(nota.id);
  if (emDuvida || grupo === 'DUPLICIDADE_RECUPERAVEL') {
    const consulta = await consultarExistencia(nucleo, passe, nota);
    if (consulta) return consulta;
  }
  if (codigo === null || !envios.podeTrocarChave(nota.id)) return semResposta(nucleo, nota, codigo, mensagem);
  // The clocks differ by less than stops the emission: the time ran out for SEFAZ first.
  if (codigo === EMISSAO_ATRASADA && !nova && nota.tpEmis !== 9)
    return transmitir(nucleo, passe, reconstruir(nucleo, passe, nota), true);
  return recusar(nucleo, nota, codigo, mensagem);
}

function semResposta(
  nucleo: NucleoFiscal,
  nota: NotaNfce,
  codigo: number | null = null,
  mensagem = nota.ultimoErro,
): ResultadoNota {
  const soConsulta = codigo === CONSUMO_INDEVIDO || seriaRecusada(nucleo, nota);
  const proxima = soConsulta ? proximaPergunta(nucleo, nota.id) : null;
  const mudanca = {
    status: 'ENVIADA_SEM_RESPOSTA' as const,
    ultimoErro: mensagem,
    ...adiar(nucleo, nota),
    ...(proxima && { proximaTentativaEm: proxima }),
    ...(codigo !== null && JA_EXISTE.has(codigo) && { codigoRejeicao: codigo, motivoRejeicao: mensagem }),
  };
  nucleo.notas.atualizar(nota.id, mudanca);
  return resultadoDaNota(
    { ...nota, ...mudanca },
    nucleo.envios.naSefaz(nota.id)
      ? 'A SEFAZ já tem esta nota, mas ainda não mostra a autorização.'
      : 'A SEFAZ não respondeu e a nota pode já estar autorizada.',
    {
      acaoSugerida: 'O caixa consulta sozinho. Nada a fazer aqui.',
      codigoSefaz: codigo,
    },
  );
}

/** The customer leaves with a valid document at once; SEFAZ gets exactly this XML when it is back. */
function emitirEmContingencia(
  nucleo: NucleoFiscal,
  passe: Passe,
  nota: NotaNfce,
  justificativa: string,
  codigo: number | null = null,
): ResultadoNota {
  const agora = nucleo.agora().toISOString();
  const pendente = {
    status: 'CONTINGENCIA_PENDENTE' as const,
    tentativas: 0,
    proximaTentativaEm: (codigo === CONSUMO_INDEVIDO && proximaPergunta(nucleo, nota.id)) || agora,
  };
  const evento = { tipo: 'ENTRADA_CONTINGENCIA' as const, mensagemSefaz: justificativa };
  let atual: NotaNfce;
  if (nota.tpEmis === 9 && nota.chaveAcesso && nota.xmlAssinado) {
    atual = { ...nota, ...pendente };
    emTransacao(nucleo.banco, () => {
      nucleo.notas.atualizar(nota.id, pendente);
      nucleo.notas.registrarEvento(nota.id, evento.tipo, evento);
    });
  } else {
    exigirHistorico(nucleo, nota);
    const entrada = { ...pendente, tpEmis: 9, dhContingencia: agora, justContingencia: justificativa };
    try {
      const construida = construir(nucleo, passe, nota, {
        tipoEmissao: 9,
        // The time at which the customer was here, unless SEFAZ refused just that.
        emitidaEm: HORA_RECUSADA.has(nota.codigoRejeicao) ? nucleo.agora() : undefined,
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
    codigoSefaz: codigo,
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
