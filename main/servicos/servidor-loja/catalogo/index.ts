import type { Banco } from '../../../dados/conexao';
import { abrirTrabalhador } from '../../../util/trabalhador';
import { type OpcoesDoVigiado, TrabalhadorVigiado } from '../../../util/trabalhador-vigiado';
import type { QuemServe } from './montagem';
import {
  type CatalogoPronto,
  catalogoInteiro,
  type GuardaCatalogo,
  inteiroEmDelta,
  type PedidoCatalogo,
  type RespostaCatalogo,
  responderCatalogo,
  responderIgual,
} from './respostas';
import { lerVersaoCatalogo } from './versao';

const INTERVALO_MINIMO_MONTAGEM_MS = 60_000;

interface OpcoesDoCatalogo extends Partial<OpcoesDoVigiado> {
  intervaloMinimoMs?: number;
}

/** The store's catalogue for its counters. It is assembled in a thread of its own, at most once in a while. */
export class CatalogoServidor {
  private readonly trabalhador: TrabalhadorVigiado<PedidoCatalogo, RespostaCatalogo>;
  private readonly guardaPrincipal: GuardaCatalogo = { montado: null };
  private readonly agora: () => number;
  private pronto: CatalogoPronto | null = null;
  private ultimaMontagemEm: number | null = null;

  constructor(
    private readonly banco: Banco,
    private readonly quem: QuemServe,
    private readonly opcoes: OpcoesDoCatalogo = {},
  ) {
    // Not the time of day: once set back, it would keep every change from the counters for as long.
    this.agora = opcoes.agora ?? (() => performance.now());
    this.trabalhador = new TrabalhadorVigiado({
      abrir: () =>
        abrirTrabalhador(new URL('./catalogo.trabalhador', import.meta.url), { caminho: banco.name, quem }),
      nome: 'do catálogo',
      avisar: (erro, segundos) => {
        const enquanto = this.pronto
          ? 'o servidor continua servindo o último catálogo pronto'
          : 'o caixa monta o primeiro catálogo no processo principal';
        console.warn(
          `[catálogo] a worker falhou (${erro}); ${enquanto} e tentará recriar a worker em ${segundos} s.`,
        );
      },
      ...opcoes,
    });
  }

  /** What the counters hear of: never a version that could not be served. */
  versaoDisponivel(): string {
    return this.pronto && this.esperando() ? this.pronto.versao : lerVersaoCatalogo(this.banco);
  }

  /** The back office's changes just came, because a counter asked for them. */
  liberarProximaMontagem(): void {
    this.ultimaMontagemEm = null;
  }

  /** Null when the request can't be read. */
  async obter(pedido: PedidoCatalogo): Promise<Uint8Array[] | null> {
    const { pronto, trabalhador } = this;
    if (pronto && (this.esperando() || lerVersaoCatalogo(this.banco) === pronto.versao)) {
      return this.responderComUltimoPronto(pronto, pedido);
    }
    if (!trabalhador.emRecuo()) {
      try {
        return this.entregar(pedido, await trabalhador.pedir(pedido));
      } catch {
        // A counter never learns of it.
      }
    }
    return this.responderSemTrabalhador(pedido);
  }

  async parar(): Promise<void> {
    await this.trabalhador.parar();
  }

  /** A newer version waits until the next assembly may be made. */
  private esperando(): boolean {
    const { ultimaMontagemEm, opcoes } = this;
    const intervalo = opcoes.intervaloMinimoMs ?? INTERVALO_MINIMO_MONTAGEM_MS;
    const cedo = ultimaMontagemEm !== null && this.agora() - ultimaMontagemEm < intervalo;
    return cedo || this.trabalhador.emRecuo();
  }

  private async responderComUltimoPronto(
    pronto: CatalogoPronto,
    pedido: PedidoCatalogo,
  ): Promise<Uint8Array[] | null> {
    if (pedido.versao === pronto.versao) return responderIgual(pronto.versao);
    if (!pedido.corpo) return catalogoInteiro(pronto);
    if (this.trabalhador.aberto()) {
      try {
        return this.entregar(pedido, await this.trabalhador.pedir({ ...pedido, somenteCache: true }));
      } catch {
        // As without a thread.
      }
    }
    return this.responderSemTrabalhador(pedido);
  }

  /** On the cashier's own thread, and so only what is small, or the very first catalogue. */
  private responderSemTrabalhador(pedido: PedidoCatalogo): Uint8Array[] | null {
    const { banco, quem, guardaPrincipal: guarda, pronto } = this;
    if (!pronto) return this.entregar(pedido, responderCatalogo(banco, quem, guarda, pedido));
    if (pedido.versao === pronto.versao) return responderIgual(pronto.versao);
    if (!pedido.corpo) return catalogoInteiro(pronto);
    return guarda.montado?.comum.versao === pronto.versao
      ? this.entregar(pedido, responderCatalogo(banco, quem, guarda, { ...pedido, somenteCache: true }))
      : inteiroEmDelta(pronto);
  }

  private entregar(
    { corpo }: PedidoCatalogo,
    { invalido, json, pronto }: RespostaCatalogo,
  ): Uint8Array[] | null {
    if (invalido) return null;
    if (pronto) {
      this.pronto = pronto;
      this.ultimaMontagemEm = this.agora();
    }
    if (json) return [json];
    return corpo ? inteiroEmDelta(this.pronto!) : catalogoInteiro(this.pronto!);
  }
}
