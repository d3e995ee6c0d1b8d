/*
 * Gives a printer and a checkout scale one contract of state, commands and results, and implements
 * each as a stub that works in memory only. A stub starts as `FECHADO`, and `executar` throws
 * until `abrir` has made it `PRONTO`. `fechar` goes back to `FECHADO` but keeps the last document
 * or weight, which is still there after the next `abrir`.
 */
import type { EstadoDispositivo, TipoDispositivo } from '../../compartilhado/api';
import { agoraIso } from '../util/identificadores';

export const ID_IMPRESSORA = 'impressora-termica';
export const ID_BALANCA = 'balanca-checkout';

export interface StatusDispositivo {
  estado: EstadoDispositivo;
  /** Written for the operator. */
  detalhe: string;
  verificadoEm: string;
}

/** What every device offers; `executar` fails with a message that the operator can read. */
export interface IDispositivo<Comando, Resultado> {
  readonly id: string;
  readonly nome: string;
  readonly tipo: TipoDispositivo;
  readonly estado: EstadoDispositivo;
  abrir(): Promise<void>;
  status(): Promise<StatusDispositivo>;
  executar(comando: Comando): Promise<Resultado>;
  fechar(): Promise<void>;
}

/**
 * `tipo` tells the members apart: `linhas` can be read only once the other two kinds are ruled
 * out, as the last return of the printer's `executar` does.
 */
export type ComandoImpressora =
  | { tipo: 'imprimir'; documento: string; conteudo: string }
  | { tipo: 'abrir_gaveta' }
  | { tipo: 'avancar'; linhas: number };

export interface ResultadoImpressora {
  impresso: boolean;
  documento: string;
  detalhe: string;
}

export interface ComandoBalanca {
  tipo: 'ler_peso' | 'zerar';
}

export interface LeituraPeso {
  /**
   * Whole thousandths of a kilogram: 1250 is 1.25 kg.
   */
  pesoMilesimos: number;
  estavel: boolean;
  lidoEm: string;
}

export interface UltimoDocumento {
  documento: string;
  conteudo: string;
}

export type Impressora = IDispositivo<ComandoImpressora, ResultadoImpressora>;
export type Balanca = IDispositivo<ComandoBalanca, LeituraPeso>;

/** Stands in for the printer of a station that has none, which sells all the same. */
export class ImpressoraTermicaStub implements Impressora {
  readonly id = ID_IMPRESSORA;
  readonly nome = 'Impressora térmica (stub)';
  readonly tipo = 'IMPRESSORA_TERMICA';
  estado: EstadoDispositivo = 'FECHADO';
  /**
   * Empty strings until the first `imprimir`, so `lerUltimoDocumento` has an object to return even
   * before anything was printed.
   */
  private ultimoDocumento: UltimoDocumento = { documento: '', conteudo: '' };

  async abrir(): Promise<void> {
    this.estado = 'PRONTO';
  }

  /**
   * Answers on a closed device too, where `executar` would throw.
   */
  async status(): Promise<StatusDispositivo> {
    const detalhe =
      this.estado === 'PRONTO'
        ? 'Stub ativo. Saída real (ESC/POS) ainda não configurada.'
        : 'Impressora fechada.';
    return { estado: this.estado, detalhe, verificadoEm: agoraIso() };
  }

  async executar(comando: ComandoImpressora): Promise<ResultadoImpressora> {
    if (this.estado !== 'PRONTO') throw new Error('Impressora não está aberta');
    if (comando.tipo === 'imprimir') {
      const { documento, conteudo } = comando;
      // A new object replaces the old one, so whoever holds an earlier result of
      // `lerUltimoDocumento` keeps that document unchanged.
      this.ultimoDocumento = { documento, conteudo };
      return { impresso: true, documento, detalhe: 'Documento gerado pelo stub' };
    }
    if (comando.tipo === 'abrir_gaveta') {
      // Resolves instead of throwing: `impresso: false` says that no document came out, not that
      // the command failed.
      return { impresso: false, documento: 'gaveta', detalhe: 'Gaveta prevista para a fase 2' };
    }
    return { impresso: false, documento: 'avanco', detalhe: `Avançou ${comando.linhas} linhas` };
  }

  async fechar(): Promise<void> {
    this.estado = 'FECHADO';
  }

  lerUltimoDocumento(): UltimoDocumento {
    return this.ultimoDocumento;
  }
}

/** Its weights go from 800 to 1999 g and never repeat in a row, so that a reading shows as a new one. */
export class BalancaStub implements Balanca {
  readonly id = ID_BALANCA;
  readonly nome = 'Balança de checkout (stub)';
  readonly tipo = 'BALANCA';
  estado: EstadoDispositivo = 'FECHADO';
  private pesoMilesimos = 1250;

  async abrir(): Promise<void> {
    this.estado = 'PRONTO';
  }

  async status(): Promise<StatusDispositivo> {
    const detalhe =
      this.estado === 'PRONTO' ? 'Stub ativo. Porta serial real ainda não configurada.' : 'Balança fechada.';
    return { estado: this.estado, detalhe, verificadoEm: agoraIso() };
  }

  async executar(comando: ComandoBalanca): Promise<LeituraPeso> {
    if (this.estado !== 'PRONTO') throw new Error('Balança não está aberta');
    // From 1250 the next reading is 800 + (1387 % 1200) = 987, then 1924, then 1661. `zerar` gives
    // 0, below the usual range, and the reading after it is 937.
    this.pesoMilesimos = comando.tipo === 'zerar' ? 0 : 800 + ((this.pesoMilesimos + 137) % 1200);
    return { pesoMilesimos: this.pesoMilesimos, estavel: true, lidoEm: agoraIso() };
  }

  async fechar(): Promise<void> {
    this.estado = 'FECHADO';
  }
}
