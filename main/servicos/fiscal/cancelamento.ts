/*
 * Cancels an authorised note at SEFAZ and keeps the terminal's record right even when the answer
 * is lost. `cancelar` refuses what cannot be cancelled, signs the event, marks the cancellation as
 * open and only then sends it. A clear answer removes the mark, through `concluir` for a cancelled
 * note or `continuaValida` for one that stands. An unclear one leaves the mark, and
 * `conferirCancelamentos` later asks SEFAZ about each marked note until one of the two can be
 * called.
 */
import {
  conferirPrazoCancelamento,
  montarCancelamento,
  montarEventoCompleto,
  validarJustificativa,
} from '../../../compartilhado/fiscal/eventos';
import { traduzirRejeicao } from '../../../compartilhado/fiscal/rejeicoes';
import { emTransacao } from '../../dados/conexao';
import { assinarElemento } from './certificado/assinatura';
import { abrirPasse, type Passe } from './construcao';
import { consultaDizCancelada, consultarProtocolo, PROCESSAMENTO_MAXIMO_MS } from './existencia';
import { adiar, type NucleoFiscal } from './nucleo';
import type { EventoDaNota, NotaNfce } from './repositorio-notas';

/**
 * `ok` false does not prove that the note is still valid: a lost answer gives it too. `protocolo`
 * is null in every refusal, and also in a success that was learned from a query.
 */
export interface ResultadoCancelamento {
  ok: boolean;
  mensagem: string;
  protocolo: string | null;
}

/**
 * With these codes the answer itself settles the note as cancelled, without a further query.
 */
const REGISTRADO: ReadonlySet<number> = new Set([135, 155]);
/** SEFAZ says that it has the cancellation already: an earlier answer was lost. */
const JA_REGISTRADO: ReadonlySet<number> = new Set([218, 420, 573]);

const PEDIDO = 'Envio do pedido à SEFAZ.';
const SEM_RESPOSTA =
  'A SEFAZ ainda não confirmou o cancelamento, e a nota pode já estar cancelada. O caixa consulta sozinho: confira a nota antes de tentar de novo.';

const recusa = (mensagem: string): ResultadoCancelamento => ({ ok: false, mensagem, protocolo: null });

/** Who may cancel was settled before; what is fiscal is settled here, and refused before SEFAZ would. */
export async function cancelar(
  nucleo: NucleoFiscal,
  notaId: string,
  justificativaBruta: string,
  operadorId: string | null,
): Promise<ResultadoCancelamento> {
  const nota = nucleo.notas.porId(notaId);
  if (!nota) return recusa('Nota não encontrada neste caixa.');
  // Asking twice is harmless: the second request succeeds with the stored protocol and sends
  // nothing.
  if (nota.status === 'CANCELADA')
    return { ok: true, mensagem: 'Esta nota já estava cancelada.', protocolo: nota.protocolo };
  if (nota.status === 'CONTINGENCIA_PENDENTE')
    return recusa(
      'Esta nota está pendente de contingência e ainda não foi autorizada. Só dá para cancelar depois que a SEFAZ autorizar.',
    );
  const { chaveAcesso, protocolo } = nota;
  if (nota.status !== 'AUTORIZADA' || !chaveAcesso || !protocolo)
    return recusa('Só nota autorizada pode ser cancelada.');
  const justificativa = validarJustificativa(justificativaBruta);
  if (!justificativa.ok) return recusa(justificativa.erro);
  const passe = abrirPasse(nucleo);
  if (!passe) return recusa('Este caixa está sem configuração fiscal.');
  const { pacote } = passe;
  const agora = nucleo.agora();
  // A note without an authorisation time counts its term from its creation.
  const autorizadaEm = new Date(nota.dhAutorizacao ?? nota.criadaEm);
  const prazo = conferirPrazoCancelamento({
    autorizadaEm,
    prazoEmMinutos: pacote.configuracao.prazoCancelamentoMin,
    agora,
  });
  if (!prazo.dentroDoPrazo) return recusa(prazo.motivo ?? 'Prazo de cancelamento vencido.');

  const { xmlInfEvento, identificador } = montarCancelamento({
    chaveAcesso,
    protocolo,
    cnpjEmitente: pacote.emitente.cnpj,
    ambiente: pacote.ambiente,
    justificativa: justificativa.texto,
    // SEFAZ's clock wrote the authorisation: by one that is behind, the event would come before the note.
    ocorridoEm: agora < autorizadaEm ? autorizadaEm : agora,
  });
  const { assinatura } = assinarElemento(xmlInfEvento, identificador, passe.material());
  // SEFAZ may have taken an earlier try whose answer was lost: what this one meets says nothing about that.
  const emAberto = nucleo.notas.temCancelamentoAberto(notaId);
  const evento: EventoDaNota = { operadorId, justificativa: justificativa.texto };
  // Until the answer is here, also over a power cut, the note may be cancelled without the terminal knowing.
  emTransacao(nucleo.banco, () => {
    // The mark must be stored before the sending starts. Set after it, a crash in between would
    // leave nothing for `conferirCancelamentos` to find.
    nucleo.notas.abrirCancelamento(notaId);
    nucleo.notas.registrarEvento(notaId, 'CANCELAMENTO', { ...evento, mensagemSefaz: PEDIDO });
  });
  const resposta = await passe.provedor.enviarEvento(
    montarEventoCompleto(xmlInfEvento, assinatura),
    String(nota.numero ?? 1),
  );
  // Settles an unclear outcome by a query. Only proof of cancellation closes the mark here;
  // "VALIDA" changes just the message, to `recusada`.
  const decidir = async (recusada: string): Promise<ResultadoCancelamento> => {
    const situacao = await perguntar(nucleo, passe, nota);
    if (situacao === 'CANCELADA') return concluir(nucleo, nota, null);
    // Valid so far: the event may still be in work, or the query behind, and the queue asks once more.
    return recusa(situacao === 'SEM_PROVA' ? SEM_RESPOSTA : recusada);
  };
  if (!resposta.ok) {
    nucleo.envios.ficouSemResposta(notaId);
    nucleo.notas.registrarEvento(notaId, 'CANCELAMENTO', { ...evento, mensagemSefaz: resposta.erro });
    // A failure while the answer was awaited may have come after SEFAZ took the event, and an open
    // earlier try may have got through as well. Only a failure in another phase, with no earlier
    // try open, lets the note count as valid at once.
    if (resposta.fase === 'RESPOSTA' || emAberto) return decidir(SEM_RESPOSTA);
    const semContato = `Não foi possível falar com a SEFAZ agora (${resposta.erro}). A nota continua válida.`;
    return continuaValida(nucleo, nota, semContato);
  }
  const { codigo, mensagem } = resposta;
  const registro = { ...evento, codigoSefaz: codigo, mensagemSefaz: mensagem, protocolo: resposta.protocolo };
  // `concluir` writes this event in its own transaction, so the line below records only the other
  // codes.
  if (REGISTRADO.has(codigo)) return concluir(nucleo, nota, resposta.protocolo, registro);
  nucleo.notas.registrarEvento(notaId, 'CANCELAMENTO', registro);
  const { mensagemOperador, acaoSugerida } = traduzirRejeicao(codigo, mensagem);
  const recusada = `${mensagemOperador} ${acaoSugerida}`.trim();
  // SEFAZ claims to hold the cancellation, so even a query that still shows a valid note must not
  // turn this into a plain refusal.
  if (JA_REGISTRADO.has(codigo)) return decidir(SEM_RESPOSTA);
  if (emAberto) return decidir(recusada);
  // The mark came from this try alone and SEFAZ refused it, so nothing is left to wait for.
  return continuaValida(nucleo, nota, recusada);
}

/** Asks for the cancellations whose answer never came; `emCurso` tells those that somebody waits for. */
export async function conferirCancelamentos(
  nucleo: NucleoFiscal,
  emCurso: (notaId: string) => boolean,
): Promise<void> {
  for (const nota of nucleo.notas.comCancelamentoEmAberto()) {
    const passe = abrirPasse(nucleo);
    // A note of the other environment is left as it is, since this pass would put the question to
    // the wrong one.
    if (!passe || emCurso(nota.id) || nota.ambiente !== passe.pacote.ambiente) continue;
    // Read before the query, so that a slow answer does not count as waiting time.
    const perguntadaEm = nucleo.envios.cronometro();
    const situacao = await perguntar(nucleo, passe, nota);
    // Checked again because a cancellation may have started during the query; its own call then
    // decides, and this older answer must not remove its mark.
    if (emCurso(nota.id)) continue;
    const esperou = nucleo.envios.semRespostaHa(nota.id, perguntadaEm) > PROCESSAMENTO_MAXIMO_MS;
    // "VALIDA" ends the mark only after the longest processing time has passed. "SEM_PROVA" never
    // ends it, however long the wait; the note is put off to a later round.
    if (situacao === 'CANCELADA') concluir(nucleo, nota, null);
    else if (situacao === 'VALIDA' && esperou) continuaValida(nucleo, nota, '');
    else nucleo.notas.atualizar(nota.id, adiar(nucleo, nota));
  }
}

async function perguntar(
  nucleo: NucleoFiscal,
  passe: Passe,
  nota: NotaNfce,
): Promise<'CANCELADA' | 'VALIDA' | 'SEM_PROVA'> {
  const resposta = await consultarProtocolo(nucleo, passe, nota);
  if (!resposta.ok) return 'SEM_PROVA';
  if (consultaDizCancelada(resposta)) return 'CANCELADA';
  // An answer without a protocol proves neither state, so it must not pass for a valid note.
  return resposta.protocolo ? 'VALIDA' : 'SEM_PROVA';
}

function continuaValida({ notas }: NucleoFiscal, { id }: NotaNfce, mensagem: string): ResultadoCancelamento {
  notas.encerrarCancelamento(id);
  return recusa(mensagem);
}

function concluir(
  { banco, notas }: NucleoFiscal,
  nota: NotaNfce,
  protocolo: string | null,
  evento?: EventoDaNota,
): ResultadoCancelamento {
  // All or nothing: a stop halfway could otherwise remove the mark while the note still stood as
  // authorised, and it would not be asked about again.
  emTransacao(banco, () => {
    notas.encerrarCancelamento(nota.id);
    notas.atualizar(nota.id, { status: 'CANCELADA', sincronizadaEm: null });
    if (evento) notas.registrarEvento(nota.id, 'CANCELAMENTO', evento);
  });
  return { ok: true, mensagem: `Nota ${nota.numero ?? ''} cancelada.`, protocolo };
}
