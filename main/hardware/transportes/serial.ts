import type { AutoDetectTypes } from '@serialport/bindings-cpp';
import { esperarComTeto, limitarTempo } from '../../util/tempo-limite';
import { executar, TEMPO_LIMITE_OPERACAO_MS } from '../executar';
import { TransporteLigado } from './ligado';

export interface ConfiguracaoSerial {
  porta: string;
  baudRate: number;
  dataBits: number;
  /** In the letters of the Windows `mode` command: n, e, o, m or s. */
  paridade: string;
  stopBits: number;
}

export const SERIAL_PADRAO: ConfiguracaoSerial = {
  porta: 'COM1',
  baudRate: 9600,
  dataBits: 8,
  paridade: 'n',
  stopBits: 1,
};

type Porta = Awaited<ReturnType<AutoDetectTypes['open']>>;

/** With start, parity and two stop bits. */
const BITS_POR_BYTE = 12;
const PARIDADES: Record<string, string> = { n: 'none', e: 'even', o: 'odd', m: 'mark', s: 'space' };

/** No flow control: a port that waits for a handshake signal blocks for ever. */
export function argumentosDoMode({
  porta,
  baudRate,
  paridade,
  dataBits,
  stopBits,
}: ConfiguracaoSerial): string[] {
  return [
    porta,
    `BAUD=${baudRate}`,
    `PARITY=${paridade}`,
    `DATA=${dataBits}`,
    `STOP=${stopBits}`,
    'to=off',
    'xon=off',
    'odsr=off',
    'octs=off',
    'dtr=on',
    'rts=on',
  ];
}

/** The port stays open, with one read always waiting, so that no silent device holds up anything else. */
export class TransporteSerial extends TransporteLigado<Porta> {
  readonly descricao: string;
  private readonly escritas = new WeakMap<Porta, Promise<unknown>>();

  constructor(readonly configuracao: ConfiguracaoSerial) {
    super();
    this.descricao = `serial ${configuracao.porta} a ${configuracao.baudRate}`;
  }

  protected async ligar(): Promise<Porta> {
    const abertura = this.abrirPorta();
    try {
      const porta = await limitarTempo(
        abertura,
        TEMPO_LIMITE_OPERACAO_MS,
        `A porta ${this.configuracao.porta} não abriu a tempo.`,
      );
      this.escutar(porta);
      return porta;
    } catch (erro) {
      // Opened too late, it would stay taken for as long as the program runs.
      abertura.then(porta => this.desligar(porta)).catch(() => {});
      throw erro;
    }
  }

  private async abrirPorta(): Promise<Porta> {
    const { porta, baudRate, dataBits, paridade, stopBits } = this.configuracao;
    const windows = process.platform === 'win32';
    // Loaded by the stations that have such a port: none of the others may fail on it.
    const { autoDetect } = await import('@serialport/bindings-cpp');
    const abrir = async () => {
      if (windows) await executar('mode', argumentosDoMode(this.configuracao));
      return autoDetect().open({
        path: windows && /^com\d+$/i.test(porta) ? porta.toUpperCase() : porta,
        baudRate,
        dataBits: dataBits as 8,
        stopBits: stopBits as 1,
        parity: (PARIDADES[paridade.toLowerCase()] ?? 'none') as 'none',
      });
    };
    const aberta = await abrir().catch(erro => {
      throw this.explicar(erro, 'não abriu');
    });
    // Opening lowers RTS, which some scales need to answer. Not every port has these signals.
    await aberta.set({ dtr: true, rts: true }).catch(() => {});
    return aberta;
  }

  /** The system's own words are for the support; the cashier who wants a weight reads the first ones. */
  private explicar(erro: Error, falha: string): Error {
    const motivo = erro.message.replace(/^Error: /, '');
    return new Error(`A porta ${this.configuracao.porta} ${falha}. Confira o cabo do aparelho. (${motivo})`);
  }

  private async escutar(porta: Porta): Promise<void> {
    const bytes = Buffer.alloc(256);
    try {
      for (;;) {
        const { bytesRead } = await porta.read(bytes, 0, bytes.length);
        this.receber(bytes.subarray(0, bytesRead));
      }
    } catch {
      // Closed by us, or unplugged: then the next operation opens it again.
      this.perder(porta);
      await this.desligar(porta);
    }
  }

  /** In turn: a port mixes what is written at the same time, and the drawer's pulse would end up inside a receipt. */
  protected async enviar(porta: Porta, bytes: Uint8Array): Promise<void> {
    const vez = this.escritas.get(porta) ?? Promise.resolve();
    const escrita = vez.then(() => this.gravar(porta, bytes));
    this.escritas.set(
      porta,
      escrita.catch(() => {}),
    );
    await escrita;
  }

  private async gravar(porta: Porta, bytes: Uint8Array): Promise<void> {
    const escrita = porta.write(Buffer.from(bytes)).catch((erro: Error) => {
      throw this.explicar(erro, 'não aceitou os bytes');
    });
    // The receipt of a large purchase takes longer than the limit by itself, and would begin again and again.
    const noFio = (bytes.length * BITS_POR_BYTE * 1000) / this.configuracao.baudRate;
    const mensagem = `A porta ${this.configuracao.porta} não aceitou os bytes a tempo.`;
    await limitarTempo(escrita, TEMPO_LIMITE_OPERACAO_MS + noFio, mensagem);
  }

  override async ler(timeoutMs: number): Promise<Buffer> {
    await this.abrir();
    return super.ler(timeoutMs);
  }

  protected async desligar(porta: Porta): Promise<void> {
    if (!porta.isOpen) return;
    await esperarComTeto(porta.close(), TEMPO_LIMITE_OPERACAO_MS);
  }
}
