import type { Banco } from '../../../dados/conexao';
import { abrirTrabalhador } from '../../../util/trabalhador';
import { type OpcoesDoVigiado, TrabalhadorVigiado } from '../../../util/trabalhador-vigiado';
import { LEITURAS, type Leitura, type Lido, type Pergunta } from './leituras';

/** The operator's keys wait for the list: a thread that hangs must not keep them for minutes. */
const TEMPO_LIMITE_MS = 20_000;

export interface PedidoDeLeitura {
  leitura: Leitura;
  pergunta: unknown;
}

/**
 * Reads the quotes in a thread of its own: nothing ever closes an unsold one, and thousands of them would keep the
 * sale waiting. Nothing is kept between two questions, so whatever was written before one is in its answer.
 */
export class LeitorDePedidos {
  private readonly trabalhador: TrabalhadorVigiado<PedidoDeLeitura, unknown>;

  constructor(
    private readonly banco: Banco,
    opcoes: Partial<OpcoesDoVigiado> = {},
  ) {
    this.trabalhador = new TrabalhadorVigiado({
      nome: 'dos orçamentos',
      tempoLimiteMs: TEMPO_LIMITE_MS,
      abrir: () => abrirTrabalhador(new URL('./leitor.trabalhador', import.meta.url), banco.name),
      ...opcoes,
    });
  }

  async ler<L extends Leitura>(leitura: L, pergunta: Pergunta<L>): Promise<Lido<L>> {
    if (!this.banco.memory && !this.trabalhador.emRecuo()) {
      try {
        return (await this.trabalhador.pedir({ leitura, pergunta })) as Lido<L>;
      } catch {
        // Then here: later, but nobody goes without an answer.
      }
    }
    return LEITURAS[leitura](this.banco, pergunta as never) as Lido<L>;
  }

  parar(): Promise<void> {
    return this.trabalhador.parar();
  }
}
