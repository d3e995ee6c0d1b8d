import { setTimeout as esperar, setImmediate as proximaVolta } from 'node:timers/promises';
import type { Transporte } from './contrato';

const ENTRE_OLHADAS_MS = 25;
/** Far more than any answer; a scale that talks all day fills no memory. */
const MAXIMO_GUARDADO = 4096;

/**
 * A connection that stays open between documents and readings. Whatever arrives is kept until somebody
 * reads it, and is forgotten with the connection.
 */
export abstract class TransporteLigado<Ligacao> implements Transporte {
  abstract readonly descricao: string;
  protected ligacao: Ligacao | null = null;
  private abrindo: Promise<void> | null = null;
  private recebido = Buffer.alloc(0);
  private chegadas = 0;
  private fechamentos = 0;

  /** Connects within a limit of its own, calls `receber` for what arrives and `perder` when it breaks. */
  protected abstract ligar(): Promise<Ligacao>;
  protected abstract enviar(ligacao: Ligacao, bytes: Uint8Array): Promise<void>;
  /** Never fails, and never waits without limit. */
  protected abstract desligar(ligacao: Ligacao): Promise<void>;

  /** Callers that find no connection share one attempt. */
  async abrir(): Promise<void> {
    if (this.ligacao) return;
    this.abrindo ??= this.tentar();
    await this.abrindo;
  }

  private tentar(): Promise<void> {
    const tentativa = this.ligar().then(
      async ligacao => {
        if (this.abrindo === tentativa) {
          this.abrindo = null;
          this.ligacao = ligacao;
          return;
        }
        await this.desligar(ligacao);
        throw this.foiFechada();
      },
      erro => {
        if (this.abrindo === tentativa) this.abrindo = null;
        throw erro;
      },
    );
    return tentativa;
  }

  async escrever(bytes: Uint8Array): Promise<void> {
    const { fechamentos } = this;
    // A device that hung up is heard of within two turns of the event loop. Written to before that,
    // it would swallow the document without an error.
    await proximaVolta();
    await proximaVolta();
    if (fechamentos !== this.fechamentos) throw this.foiFechada();
    await this.abrir();
    const ligacao = this.ligacao;
    if (!ligacao) throw new Error(`Não foi possível falar com ${this.descricao}`);
    try {
      await this.enviar(ligacao, bytes);
    } catch (erro) {
      // Half a document may be inside: the next write starts on a fresh connection.
      this.perder(ligacao);
      await this.desligar(ligacao);
      throw erro;
    }
  }

  /** Goes on after the first bytes until a look finds nothing new: an answer may come in pieces. */
  async ler(timeoutMs: number): Promise<Buffer> {
    const fim = performance.now() + timeoutMs;
    let vistas = -1;
    for (;;) {
      const resta = fim - performance.now();
      if ((this.recebido.length > 0 && this.chegadas === vistas) || resta <= 0) break;
      vistas = this.chegadas;
      await esperar(Math.min(ENTRE_OLHADAS_MS, resta));
      // Timers come first after a moment in which the program was busy: what arrived in it is heard of next.
      await proximaVolta();
    }
    const lido = this.recebido;
    this.descartarRecebido();
    return lido;
  }

  descartarRecebido(): void {
    this.recebido = Buffer.alloc(0);
  }

  async fechar(): Promise<void> {
    const { ligacao, abrindo } = this;
    this.fechamentos++;
    this.abrindo = null;
    this.ligacao = null;
    this.descartarRecebido();
    if (ligacao) await this.desligar(ligacao);
    // A port still being opened is taken as well, and whoever comes next may want the same one.
    await abrindo?.catch(() => {});
  }

  private foiFechada(): Error {
    return new Error(`A conexão com ${this.descricao} foi fechada.`);
  }

  protected receber(bytes: Uint8Array): void {
    this.chegadas++;
    this.recebido = Buffer.concat([this.recebido, bytes]).subarray(-MAXIMO_GUARDADO);
  }

  protected perder(ligacao: Ligacao): void {
    if (this.ligacao !== ligacao) return;
    this.ligacao = null;
    this.descartarRecebido();
  }
}
