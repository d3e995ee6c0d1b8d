// Every pending note goes to SEFAZ in the background: one timer, one pass, one note at a time.

import { setImmediate as cederAVez } from 'node:timers/promises';
import { mensagemDe } from '../../util/erros';
import { esperarComTeto, limitarTempo } from '../../util/tempo-limite';
import { abrirPasse } from './construcao';
import { ErroFiscalDeCadastro } from './documento/regra-do-item';
import { CONSUMO_INDEVIDO } from './existencia';
import { type NucleoFiscal, proximaTentativa, type ResultadoNota } from './nucleo';
import { MAIOR_ESPERA_MS, type NotaPendente } from './repositorio-notas';

export const PRIMEIRA_PASSADA_MS = 5000;
const INTERVALO_OCUPADA_MS = 30_000;
const HORIZONTE_MS = 60_000;
const INTERVALO_STATUS_MS = 120_000;
const TEMPO_LIMITE_NOTA_NA_FILA_MS = 90_000;
const TEMPO_LIMITE_STATUS_MS = 20_000;
const TEMPO_LIMITE_CANCELAMENTOS_MS = 60_000;
/**
 * Of the notes that were issued or sent before, so many in a row get no answer before the others wait for the next
 * pass: a day without a link would otherwise write hundreds of thousands of tries.
 */
const ENVIOS_EM_VAO = 5;

export interface Passada {
  processadas: number;
  resolvidas: number;
}

interface Emissor {
  emVoo(notaId: string): boolean;
  processarNota(notaId: string): Promise<ResultadoNota>;
  conferirCancelamentos(): Promise<void>;
  impedimento(): string | null;
  subirNotas(): Promise<unknown>;
}

export class FilaDeEmissao {
  private relogio: NodeJS.Timeout | undefined;
  private processando = false;
  private encerrada = false;
  private cancelamentos: Promise<void> | undefined;

  constructor(
    private readonly nucleo: NucleoFiscal,
    private readonly emissor: Emissor,
  ) {}

  agendar(atrasoMs: number): void {
    if (this.encerrada) return;
    clearTimeout(this.relogio);
    this.relogio = setTimeout(() => void this.processar().catch(() => {}), atrasoMs).unref();
  }

  encerrar(): void {
    this.encerrada = true;
    clearTimeout(this.relogio);
  }

  get ocupada(): boolean {
    return this.processando;
  }

  /** `todas`: also those that were put off. */
  async processar(todas = false): Promise<Passada> {
    const passada: Passada = { processadas: 0, resolvidas: 0 };
    if (!this.nucleo.banco.open) this.encerrar();
    if (this.processando || this.encerrada) return passada;
    this.processando = true;
    try {
      if (this.emissor.impedimento() === null) {
        await esperarComTeto(conferirStatusSeEmContingencia(this.nucleo), TEMPO_LIMITE_STATUS_MS);
        let emVao = 0;
        for (const nota of this.aEnviar(todas)) {
          // In contingency a note waits for no answer: a day's worth of them would stop the checkout.
          await cederAVez();
          if (!this.podeTrabalhar()) break;
          const jaSaiu = nota.status !== 'EM_FILA' && nota.construida === 1;
          if (this.emissor.emVoo(nota.id) || (jaSaiu && emVao >= ENVIOS_EM_VAO)) continue;
          passada.processadas++;
          const { status, codigoSefaz } = (await this.enviar(nota)) ?? {};
          if (status === 'AUTORIZADA') passada.resolvidas++;
          const semResposta = status === 'ENVIADA_SEM_RESPOSTA';
          if (status && !semResposta && status !== 'CONTINGENCIA_PENDENTE') emVao = 0;
          // More requests would only be refused too, and prolong it.
          else if (codigoSefaz === CONSUMO_INDEVIDO) emVao = ENVIOS_EM_VAO;
          else if (jaSaiu || semResposta) emVao++;
        }
        if (this.podeTrabalhar()) await this.conferirCancelamentos();
        if (this.podeTrabalhar()) await this.emissor.subirNotas();
      }
    } finally {
      this.processando = false;
      if (this.podeTrabalhar()) this.agendar(this.proximoIntervalo());
    }
    return passada;
  }

  private podeTrabalhar(): boolean {
    return !this.encerrada && this.nucleo.banco.open;
  }

  /** A note of production waits while the terminal is back in its tests, and one without a number for numbers. */
  private aEnviar(todas: boolean): NotaPendente[] {
    if (!this.podeTrabalhar()) return [];
    const { repositorio, notas, agora } = this.nucleo;
    const { ambiente, serie } = repositorio.pacote()!;
    const semNumeros = repositorio.numerosDisponiveis(ambiente, serie) <= 0;
    return notas
      .pendentes(new Date(agora().getTime() + (todas ? MAIOR_ESPERA_MS : 0)))
      .filter(nota => nota.ambiente === ambiente || nota.ambiente === 'HOMOLOGACAO')
      .filter(nota => nota.numero !== null || !semNumeros);
  }

  /** What outlives its time goes on beside the queue, and isn't begun a second time. */
  private async conferirCancelamentos(): Promise<void> {
    this.cancelamentos ??= this.emissor.conferirCancelamentos().finally(() => {
      this.cancelamentos = undefined;
    });
    await esperarComTeto(this.cancelamentos, TEMPO_LIMITE_CANCELAMENTOS_MS);
  }

  private async enviar(nota: NotaPendente): Promise<ResultadoNota | null> {
    try {
      return await limitarTempo(
        this.emissor.processarNota(nota.id),
        TEMPO_LIMITE_NOTA_NA_FILA_MS,
        'A SEFAZ demorou demais para esta nota. Ela volta à fila e tenta de novo.',
      );
    } catch (erro) {
      if (this.podeTrabalhar()) this.anotarFalha(nota, erro);
      return null;
    }
  }

  private anotarFalha({ id, tentativas }: NotaPendente, erro: unknown): void {
    const { notas } = this.nucleo;
    const ultimoErro = mensagemDe(erro);
    if (!(erro instanceof ErroFiscalDeCadastro)) {
      notas.atualizar(id, {
        ultimoErro,
        proximaTentativaEm: proximaTentativa(this.nucleo, tentativas + 1),
      });
      return;
    }
    // No repetition cures it: the product's registration has to be corrected first.
    notas.atualizar(id, {
      status: 'REJEITADA',
      ultimoErro,
      motivoRejeicao: ultimoErro,
      proximaTentativaEm: null,
      sincronizadaEm: null,
    });
  }

  private proximoIntervalo(): number {
    const { notas, agora } = this.nucleo;
    const horizonte = new Date(agora().getTime() + HORIZONTE_MS);
    return notas.haPendentes(horizonte) ? INTERVALO_OCUPADA_MS : INTERVALO_STATUS_MS;
  }
}

/** SEFAZ back in operation: the notes of this pass already go out as normal ones. */
async function conferirStatusSeEmContingencia(nucleo: NucleoFiscal): Promise<void> {
  if (!nucleo.repositorio.estadoContingencia().emContingencia) return;
  const passe = abrirPasse(nucleo);
  if (!passe) return;
  const resposta = await passe.provedor.consultarStatus();
  if (resposta.ok && resposta.emOperacao) nucleo.repositorio.sairDaContingencia();
}
