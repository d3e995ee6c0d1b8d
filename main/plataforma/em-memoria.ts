/*
 * Implements the desktop contract with plain fields. What the program does is recorded in lists,
 * counters and flags, while resposta, outraInstancia and comBandeja set what it gets back. Window,
 * tray and printing all write to the same instance, so a test reads everything in one place and
 * nothing real is opened, printed or ended.
 */
import { tmpdir } from 'node:os';
import path from 'node:path';
import type { Janela, OpcoesBandeja, OpcoesJanela, Pergunta, Plataforma } from './contrato';

/** A desktop without a screen, for tests: they press what a person would, and read what happened. */
export class PlataformaEmMemoria implements Plataforma {
  readonly temTela = true;
  /**
   * The latest window created; a new one takes the place of the one before.
   */
  janela: JanelaEmMemoria | null = null;
  /** Exit codes, in order; a real process ends at the first. */
  readonly codigos: number[] = [];
  reaberturas = 0;
  readonly perguntas: Pergunta[] = [];
  /** The button that whoever is asked presses. */
  resposta = 0;
  /**
   * Kept from obter, even when that answers false, so that a test can play a second start by
   * calling it.
   */
  segundoInicio: (() => void) | null = null;
  outraInstancia = false;
  /**
   * Off unless a test turns it on: criarBandeja then fails, as on a desktop without tray icons.
   */
  comBandeja = false;
  pastaDeDocumentos = path.join(tmpdir(), 'pdv-documentos');
  /**
   * Holds the options while the icon exists, so a test can choose a menu entry through them; null
   * again once removed.
   */
  bandeja: OpcoesBandeja | null = null;

  readonly instalacoes: { instalador: string; reabrir: boolean }[] = [];
  readonly paginas: { html: string; impressora: string }[] = [];
  impressaoPronta = false;

  readonly instancia = {
    obter: async (aoSegundoInicio: () => void) => {
      this.segundoInicio = aoSegundoInicio;
      return !this.outraInstancia;
    },
    fecharOutra: async () => true,
    soltar: () => {},
  };

  readonly janelas = {
    adiantar: () => {},
    criar: (opcoes: OpcoesJanela) => {
      // The window asks through the platform, so its questions land in the same perguntas list and
      // get the same resposta as those without a window.
      this.janela = new JanelaEmMemoria(opcoes, pergunta => this.perguntar(pergunta));
      return this.janela;
    },
    perguntar: (pergunta: Pergunta) => this.perguntar(pergunta),
  };

  readonly sistema = {
    impressoras: async () => [],
    abrirPasta: async () => {},
    documentos: async () => this.pastaDeDocumentos,
    instalar: (instalador: string, reabrir: boolean) => {
      this.instalacoes.push({ instalador, reabrir });
    },
    iniciarComOSistema: async () => {},
  };

  readonly impressao = {
    // Paper and label are not recorded, and printing works without aquecer having been called.
    imprimir: async (html: string, { impressora }: { impressora: string }) => {
      this.paginas.push({ html, impressora });
    },
    aquecer: async () => {
      this.impressaoPronta = true;
    },
    encerrar: async () => {
      this.impressaoPronta = false;
    },
  };

  async criarBandeja(opcoes: OpcoesBandeja) {
    if (!this.comBandeja) throw new Error('Sem bandeja');
    this.bandeja = opcoes;
    return {
      remover: () => {
        this.bandeja = null;
      },
    };
  }

  reabrir(): void {
    this.reaberturas++;
  }

  terminar(codigo: number): void {
    this.codigos.push(codigo);
  }

  private async perguntar(pergunta: Pergunta): Promise<number> {
    this.perguntas.push(pergunta);
    return this.resposta;
  }
}

export class JanelaEmMemoria implements Janela {
  visivel = false;
  /**
   * One entry for each call, the function's name first: avisar('f', 1, 2) adds ['f', 1, 2].
   */
  readonly avisos: unknown[][] = [];

  constructor(
    readonly opcoes: OpcoesJanela,
    readonly perguntar: (pergunta: Pergunta) => Promise<number>,
  ) {}

  async mostrar(): Promise<void> {
    this.visivel = true;
  }

  async esconder(): Promise<void> {
    this.visivel = false;
  }

  /**
   * FECHAR hides the window and calls aoFechar. ESCONDER hides it too but answers false, since the
   * window still exists; MANTER changes nothing.
   */
  async fechar(): Promise<boolean> {
    const decisao = this.opcoes.aoPedirFechamento();
    if (decisao === 'MANTER') return false;
    this.visivel = false;
    if (decisao === 'FECHAR') this.opcoes.aoFechar();
    return decisao === 'FECHAR';
  }

  avisar(funcao: string, ...argumentos: unknown[]): void {
    this.avisos.push([funcao, ...argumentos]);
  }

  pintarBarra(): void {}

  async capturar(): Promise<Uint8Array> {
    return new Uint8Array();
  }
}
