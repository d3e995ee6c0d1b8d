import type { Banco } from '../../dados/conexao';
import { abrirTrabalhador } from '../../util/trabalhador';
import { TrabalhadorVigiado } from '../../util/trabalhador-vigiado';
import {
  type Contexto,
  lerResposta,
  type PedidoDeGravacao,
  type Resultado,
  realizar,
  type Tarefa,
} from './gravador-tarefas';

/** Up to here a handful of changes is written before a thread would have started. */
const RESPOSTA_PEQUENA_BYTES = 32 * 1024;
const PULSO_MS = 4;
/** From here on SQLite empties its log into the file. */
const PAGINAS_NO_DIARIO = 1000;

export interface DadosDoGravador {
  caminho: string;
  /** When this thread last had a free moment, in milliseconds. It has none while it waits to store a sale. */
  pulso: Float64Array;
}

/**
 * Writes what the back office answers. A large answer is read and written in a thread of its own, which gives way
 * to the cashier. Close it when the last one is written.
 */
export class Gravador {
  private readonly pulso = new Float64Array(new SharedArrayBuffer(8));
  private relogio: NodeJS.Timeout | undefined;
  private readonly trabalhador: TrabalhadorVigiado<PedidoDeGravacao, unknown>;

  constructor(
    private readonly banco: Banco,
    private readonly dispositivoId: string,
  ) {
    // The thread moves what it wrote from the log into the file, and never the next sale that is stored.
    banco.pragma('wal_autocheckpoint = 0');
    const dados: DadosDoGravador = { caminho: banco.name, pulso: this.pulso };
    this.trabalhador = new TrabalhadorVigiado({
      nome: 'da gravação',
      abrir: () => abrirTrabalhador(new URL('./gravador.trabalhador', import.meta.url), dados),
    });
  }

  async gravar<T extends Tarefa>(tarefa: T, corpo: Uint8Array, contexto: Contexto<T>): Promise<Resultado<T>> {
    const pedido = { tarefa, contexto, dispositivoId: this.dispositivoId };
    const aqui = corpo.byteLength <= RESPOSTA_PEQUENA_BYTES || this.banco.memory;
    if (aqui) return realizar(this.banco, pedido, lerResposta(corpo)) as Resultado<T>;
    this.relogio ??= setInterval(() => {
      this.pulso[0] = Date.now();
    }, PULSO_MS);
    return (await this.trabalhador.pedir({ ...pedido, corpo })) as Resultado<T>;
  }

  async fechar(): Promise<void> {
    clearInterval(this.relogio);
    await this.trabalhador.parar();
    if (this.banco.open) this.banco.pragma(`wal_autocheckpoint = ${PAGINAS_NO_DIARIO}`);
  }
}
