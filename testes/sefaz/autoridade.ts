/*
 * Simulates a tax authority that remembers each accepted note and its cancellation, on top of the
 * parent's scripted behaviour. Transmitting first looks for an impediment in that memory and, if
 * there is none, lets the parent answer and copies the authorised note into `notas`. Queries and
 * events consult the same map, so a cancellation changes what later calls get. The consumption
 * counter sits across all of this: once it blocks the store, transmissions that would be
 * processed, queries and events for known notes are refused until its hour is over.
 */
import { decomporChave } from '../../compartilhado/fiscal/chave-acesso';
import { dataHoraFiscal } from '../../compartilhado/fiscal/xml';
import type {
  FalhaSefaz,
  RespostaAutorizacao,
  RespostaConsultaProtocolo,
  RespostaEvento,
} from '../../main/servicos/fiscal/sefaz';
import { ConsumoDaLoja } from './consumo';
import { respostaDaConsulta } from './respostas';
import { chaveDoXml, ProvedorSefazSimulado, recusa, SEM_RESPOSTA, texto } from './simulado';

export interface NotaNaSefaz {
  chaveAcesso: string;
  serie: number;
  numero: number;
  protocolo: string;
  autorizadoEm: string;
  /** As it was sent. */
  xml: string;
  /**
   * Null until an event is accepted; `registradoEm` then decides from when a query shows it.
   */
  cancelamento: { evento: string; protocolo: string; registradoEm: string } | null;
}

const ATRASO_MAXIMO_MS = 5 * 60_000;
const CONSUMO_INDEVIDO = 656;

/**
 * The scripted authority with a memory like the real one's: a number belongs to one key for ever, and a cancelled
 * note stays cancelled. What it holds in `notas` is the truth that a terminal's states are held against.
 */
export class AutoridadeDeTeste extends ProvedorSefazSimulado {
  override readonly nome = 'SEFAZ de teste';
  readonly notas = new Map<string, NotaNaSefaz>();
  /** What it took in since then its query doesn't know yet. */
  atrasoDaConsultaMs = 0;
  /**
   * The arrow puts off reading the time until something is counted, so the constructor's clock is
   * in place by then, and a test that moves that clock an hour ahead also ends a block.
   */
  readonly consumo = new ConsumoDaLoja(() => Date.parse(this.agora()));

  /** With a clock, a normal note of another time is refused, as the real one does. */
  constructor(private readonly relogio?: () => Date) {
    super();
  }

  /** Takes a note for one that it accepted before. */
  lembrar(nota: NotaNaSefaz): void {
    // Both maps get the same object: the parent answers from its own, while the number and
    // cancellation checks here read `notas`.
    this.estado.autorizadas.set(nota.chaveAcesso, nota);
    this.notas.set(nota.chaveAcesso, nota);
  }

  override async transmitir(xml: string, lote: string): Promise<RespostaAutorizacao | FalhaSefaz> {
    const chave = chaveDoXml(xml);
    const { tipo } = this.comportamento;
    // Only these two behaviours take a note in. Under the others memory is left alone and the
    // parent's script answers.
    const processa = tipo === 'AUTORIZA' || tipo === 'ENVIA_E_SOME';
    const impedimento = chave && processa ? this.impedimento(chave, xml) : null;
    if (impedimento) {
      this.chamadas.transmitir++;
      this.ultimoEnvio = { lote, xml };
      // Counted per key and code: the thirtieth equal refusal within an hour blocks the store, and
      // from then on the code is 656.
      this.consumo.recusar(chave!, impedimento);
      // The standard text carries a run of nines where a key belongs; the key that already holds
      // this number takes its place.
      const motivo = texto(impedimento).replace(/(?<=chNFe: )9+/, this.chaveDoNumero(chave!) ?? '');
      return tipo === 'ENVIA_E_SOME' ? SEM_RESPOSTA : recusa(impedimento, chave, motivo);
    }
    const resposta = super.transmitir(xml, lote);
    // Read without awaiting the answer, so it relies on the parent entering the note before its
    // promise settles.
    const autorizacao = chave && processa && this.estado.autorizadas.get(chave);
    // A key already in `notas` is left as it is, otherwise a repeat would wipe its cancellation.
    if (autorizacao && !this.notas.has(chave)) {
      const { serie, numero } = decomporChave(chave);
      this.notas.set(chave, { chaveAcesso: chave, serie, numero, ...autorizacao, xml, cancelamento: null });
    }
    return resposta;
  }

  override async consultarProtocolo(chaveAcesso: string): Promise<RespostaConsultaProtocolo | FalhaSefaz> {
    const { comportamento, consumo } = this;
    // Counts before the block is checked, so the tenth question about a key within an hour is
    // itself refused with 656.
    consumo.perguntar(chaveAcesso);
    const bloqueada =
      consumo.bloqueada || (comportamento.tipo === 'REJEITA' && comportamento.codigo === CONSUMO_INDEVIDO);
    // With a delay of 60 000 ms, a note authorised 30 seconds ago gets 217, as if unknown. A key
    // that isn't in `notas` is never recent and goes on to the parent.
    if (bloqueada || this.recente(this.notas.get(chaveAcesso)?.autorizadoEm)) {
      this.chamadas.consulta++;
      return recusa(bloqueada ? CONSUMO_INDEVIDO : 217, null);
    }
    const resposta = await super.consultarProtocolo(chaveAcesso);
    const cancelamento = this.cancelamentoNaConsulta(chaveAcesso);
    return resposta.ok && cancelamento
      ? { ...resposta, xmlBruto: respostaDaConsulta(resposta, chaveAcesso, cancelamento) }
      : resposta;
  }

  cancelamentoNaConsulta(chaveAcesso: string): NotaNaSefaz['cancelamento'] {
    const cancelamento = this.notas.get(chaveAcesso)?.cancelamento;
    return !cancelamento || this.recente(cancelamento.registradoEm) ? null : cancelamento;
  }

  override async enviarEvento(xml: string, lote: string): Promise<RespostaEvento | FalhaSefaz> {
    // Taken before the first await, because a caller may put the former behaviour back as soon as
    // it holds the promise.
    const { tipo } = this.comportamento;
    const nota = this.notas.get(/<chNFe>([0-9]{44})<\/chNFe>/.exec(xml)?.[1] ?? '');
    const resposta = await super.enviarEvento(xml, lote);
    if (!resposta.ok || !nota) return resposta;
    const recusado = (codigo: number) => {
      return { ...resposta, codigo, mensagem: texto(codigo), protocolo: null, registradoEm: null };
    };
    if (this.consumo.bloqueada) return recusado(CONSUMO_INDEVIDO);
    const ocorridoEm = /<dhEvento>([^<]+)<\/dhEvento>/.exec(xml)?.[1] ?? '';
    // An event dated before the authorisation can't belong to the note. Without a `dhEvento` the
    // comparison is with NaN, which is false, and the event passes.
    if (Date.parse(ocorridoEm) < Date.parse(nota.autorizadoEm)) return recusado(579);
    if (tipo !== 'ENVIA_E_SOME' && nota.cancelamento) return recusado(573);
    // `??=` keeps the first cancellation, with its protocol and time, if another event gets this
    // far.
    nota.cancelamento ??= {
      evento: xml,
      protocolo: resposta.protocolo!,
      registradoEm: resposta.registradoEm!,
    };
    return tipo === 'ENVIA_E_SOME' ? SEM_RESPOSTA : resposta;
  }

  protected override agora(): string {
    return dataHoraFiscal(this.relogio?.() ?? new Date());
  }

  private recente(instante?: string): boolean {
    // A missing instant parses to NaN and gives false, and so does a delay of zero for anything
    // not in the future.
    return Date.parse(this.agora()) - Date.parse(instante ?? '') < this.atrasoDaConsultaMs;
  }

  /** By issuer, model, series and number. */
  private chaveDoNumero(chave: string): string | undefined {
    // Skips the state, year and month at the front of the key, so the same number clashes even
    // when it was issued in another month.
    return [...this.notas.keys()].find(outra => outra.slice(6, 34) === chave.slice(6, 34));
  }

  private impedimento(chave: string, xml: string): number | null {
    if (this.consumo.bloqueada) return CONSUMO_INDEVIDO;
    const anterior = this.notas.get(chave);
    // The same key must be tested before the number, since it would also match itself there and
    // come out as 539.
    if (anterior) return anterior.cancelamento ? 218 : 204;
    if (this.chaveDoNumero(chave)) return 539;
    const emitidaEm = /<dhEmi>([^<]+)<\/dhEmi>/.exec(xml)?.[1];
    // Position 34 is the emission type; 9 is offline contingency, which is sent late by nature and
    // so escapes the time check.
    if (!this.relogio || !emitidaEm || chave[34] === '9') return null;
    const atraso = this.relogio().getTime() - Date.parse(emitidaEm);
    // Issued at 10:00:00 and arriving at 10:05:01 gives 301 000 ms, hence 704; exactly five
    // minutes still passes.
    if (atraso > ATRASO_MAXIMO_MS) return 704;
    return atraso < -ATRASO_MAXIMO_MS ? 703 : null;
  }
}
