/*
 * Runs the catalogue cycle of a linked counter again and again, one at a time, and reports how
 * each ended. A cycle goes to a worker thread, or runs on this thread where there is no worker,
 * and its result sets the wait before the next one. Its error is stored in the configuration, from
 * which the reported state is read back. Callers share the cycle in progress through one promise,
 * and stopping ends both the timer and the worker.
 */
import type { EstadoBalcaoLoja } from '../../../../compartilhado/api';
import type { Banco } from '../../../dados/conexao';
import { gravarConfiguracao, lerConfiguracao } from '../../../dados/configuracao';
import { abrirTrabalhador } from '../../../util/trabalhador';
import { ParadaPedida, TrabalhadorVigiado } from '../../../util/trabalhador-vigiado';
import type { ClienteLoja } from '../cliente';
import { semEsquema } from '../configuracao';
import {
  type EntradaCicloCatalogo,
  executarCicloDoCatalogo,
  INTERVALO_CATALOGO_RAPIDO_MS,
  type ResultadoCicloCatalogo,
} from './ciclo';
import { lerLigacaoBalcao, ligacaoCompleta } from './identidade';

export interface DependenciasCatalogoBalcao {
  banco: Banco;
  cliente: Pick<ClienteLoja, 'renovarNumeroDav'>;
  davEmAndamento(): boolean;
  /** After each cycle that reached the store server. */
  aoFalarComOCaixa?(): void;
  /** Keeps the work on this thread, for computers whose threads fail. */
  semWorker?: boolean;
}

/** A linked counter's catalogue, kept as its store server has it. A server that is off holds nobody up. */
export class ServicoCatalogoBalcao {
  private ativo = false;
  private relogio: NodeJS.Timeout | undefined;
  /**
   * Null between cycles; comecar both sets and clears it.
   */
  private emAndamento: Promise<EstadoBalcaoLoja> | null = null;
  /**
   * Goes into each cycle and comes back from it, so a cycle that fails before it learns what the
   * server can do keeps the last pace.
   */
  private intervaloMs = INTERVALO_CATALOGO_RAPIDO_MS;
  private ultimaRetaguarda: NonNullable<ResultadoCicloCatalogo['retaguarda']> = 'indisponivel';
  private readonly trabalhador: TrabalhadorVigiado<EntradaCicloCatalogo, ResultadoCicloCatalogo> | null;

  constructor(private readonly dependencias: DependenciasCatalogoBalcao) {
    const { banco, semWorker = process.env.PDV_CATALOGO_SEM_WORKER === '1' } = dependencias;
    // The worker opens the database again by its name, which an in-memory database does not allow:
    // another connection would not see its data.
    this.trabalhador =
      semWorker || banco.memory
        ? null
        : new TrabalhadorVigiado({
            abrir: () => abrirTrabalhador(new URL('./ciclo.trabalhador', import.meta.url), banco.name),
            nome: 'do catálogo do balcão',
            avisar: (erro, segundos) =>
              console.warn(
                `[catálogo do balcão] a worker falhou (${erro}); o balcão segue com o catálogo atual e tentará recriar a worker em ${segundos} s.`,
              ),
          });
  }

  estado(): EstadoBalcaoLoja {
    const { banco } = this.dependencias;
    const { endereco, nome, servidorNome } = lerLigacaoBalcao(banco);
    const erro = lerConfiguracao(banco, 'balcaoUltimoErro', '') || null;
    // conectado rests on the stored error alone, so it tells how the last recorded cycle ended and
    // tests nothing now.
    return {
      endereco: semEsquema(endereco),
      nome,
      servidor: servidorNome,
      conectado: erro === null,
      ultimaCargaEm: lerConfiguracao(banco, 'balcaoUltimaCargaEm', '') || null,
      erro,
    };
  }

  /** Whoever asks while a cycle runs shares it. */
  sincronizar(): Promise<EstadoBalcaoLoja> {
    return this.comecar(false);
  }

  async sincronizarComRetaguarda() {
    // The running cycle may have started without asking the back office, so it is waited out
    // instead of shared. Its failure belongs to whoever started it.
    await this.emAndamento?.catch(() => {});
    const estado = await this.comecar(true);
    return { estado, retaguarda: this.ultimaRetaguarda };
  }

  /** One cycle now, and then one after the other. `aoMudar` hears how each ended. */
  iniciar(aoMudar: (estado: EstadoBalcaoLoja) => void): void {
    clearTimeout(this.relogio);
    this.ativo = true;
    const rodar = async () => {
      try {
        aoMudar(await this.sincronizar());
      } catch (erro) {
        // Once parar has run, a rejected cycle is expected and not worth a log line.
        if (!this.ativo) return;
        console.error('[catálogo do balcão] o ciclo falhou e roda de novo no próximo horário:', erro);
      }
      // Armed only after the cycle ends, so a slow one delays the next instead of overlapping it.
      // unref keeps this timer from holding the process open.
      if (this.ativo) this.relogio = setTimeout(() => void rodar(), this.intervaloMs).unref();
    };
    void rodar();
  }

  /** What a cut cycle wrote stays, and comes again with the next one. */
  async parar(): Promise<void> {
    // Comes first, so that a cycle still being awaited in iniciar does not arm the timer again
    // when it ends.
    this.ativo = false;
    clearTimeout(this.relogio);
    await this.trabalhador?.parar();
  }

  private comecar(comRetaguarda: boolean): Promise<EstadoBalcaoLoja> {
    // With a cycle already running, comRetaguarda is ignored and the caller gets that cycle's
    // outcome. The promise is cleared on failure too, or one rejection would be handed to every
    // later caller.
    this.emAndamento ??= this.rodar(comRetaguarda).finally(() => {
      this.emAndamento = null;
    });
    return this.emAndamento;
  }

  private async rodar(comRetaguarda: boolean): Promise<EstadoBalcaoLoja> {
    const { banco, cliente, davEmAndamento, aoFalarComOCaixa } = this.dependencias;
    const ligacao = lerLigacaoBalcao(banco);
    if (!ligacaoCompleta(ligacao)) return this.estado();
    let erro: string | null;
    try {
      const entrada = { comRetaguarda, davEmAndamento: davEmAndamento(), intervaloMs: this.intervaloMs };
      const resultado = await this.executar(entrada);
      this.ultimaRetaguarda = resultado.retaguarda ?? this.ultimaRetaguarda;
      this.intervaloMs = resultado.intervaloMs;
      erro = resultado.erro;
      // Asked again because the quote may have been opened or closed while the cycle ran. A failed
      // renewal counts as the cycle's error.
      if (!erro && davEmAndamento()) await cliente.renovarNumeroDav(ligacao.terminalId);
    } catch (falha) {
      // A requested stop is no connection error: it leaves before the write below, and the last
      // recorded state stays.
      if (falha instanceof ParadaPedida) throw falha;
      erro = (falha as Error).message || String(falha);
    }
    gravarConfiguracao(banco, 'balcaoUltimoErro', erro ?? '');
    if (!erro) aoFalarComOCaixa?.();
    return this.estado();
  }

  private async executar(entrada: EntradaCicloCatalogo): Promise<ResultadoCicloCatalogo> {
    const { trabalhador } = this;
    if (!trabalhador) return executarCicloDoCatalogo(this.dependencias.banco, entrada, false);
    // While the worker waits to be recreated, the cycle fails with its last error and the work
    // does not move to this thread.
    if (!trabalhador.emRecuo()) return trabalhador.pedir(entrada);
    throw new Error(
      trabalhador.ultimoErro ?? 'A worker do catálogo do balcão está aguardando para reiniciar.',
    );
  }
}
