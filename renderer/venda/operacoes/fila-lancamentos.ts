import { semDobrada } from '../../kit';
import { type EstadoDaTela, modoBalcao } from '../../programa/estado';
import { quando } from '../../programa/observar';
import type { Programa } from '../../programa/programa';
import { comTeclasParaDepois } from '../../programa/teclas-para-depois';

export interface FilaDeLancamentos {
  /** Runs after everything that was confirmed before it; never for the next operator. */
  naFila(tarefa: () => Promise<unknown>): Promise<void>;
  /** For the rest of a launch that an overlay interrupted: the queue waits for it. */
  continuar(tarefa: () => Promise<unknown>): Promise<void>;
  /** Resolves when nothing that was confirmed so far is still on its way into the sale. */
  tudoLancado(): Promise<void>;
  faltaLancar(): boolean;
}

/** The second half of a double press; the next one on purpose leads to the quantity. */
const ENTER_DOBRADO_MS = 150;

/** A sale that is being paid or stored is complete. An order about to be saved still takes what is scanned for it. */
const recebeProdutos = ({ overlayAberto, emFinalizacao, finalizando }: EstadoDaTela) =>
  !emFinalizacao && !finalizando && (overlayAberto === null || overlayAberto.tipo === 'salvar-pedido');

/**
 * A scanner is faster than the sale: products enter one after the other, in the order they were read.
 * While a question about one of them is open, the next ones wait instead of replacing the question.
 */
export function criarFilaDeLancamentos(p: Programa): FilaDeLancamentos {
  let ultima: Promise<void> = Promise.resolve();
  let continuacoes: Promise<void> = Promise.resolve();
  let faltam = 0;

  const semPerguntas = async () => {
    await quando(p, recebeProdutos);
    await continuacoes;
    if (!recebeProdutos(p.ler())) await semPerguntas();
  };
  const sessao = () => p.ler().sessaoDoOperador?.iniciadaEm;
  const lancar = async (tarefa: () => Promise<unknown>) => {
    const noCaixa = !modoBalcao(p.ler());
    await comTeclasParaDepois(p, tarefa, {
      // In a panel, and at a counter, each Enter has something to confirm.
      ...(noCaixa && !p.ler().overlayAberto && { escolher: semDobrada(['Enter'], ENTER_DOBRADO_MS) }),
      // The order of a scanned receipt may be asked of a store server out of reach.
      ...(noCaixa && { aoDesistir: () => false }),
    });
  };

  return {
    naFila(tarefa) {
      const daSessao = sessao();
      const vez = ultima.then(semPerguntas).then(() => (sessao() === daSessao ? lancar(tarefa) : undefined));
      faltam++;
      // A launch that broke off has told so itself; the next product isn't held up.
      ultima = vez
        .catch(() => {})
        .then(() => {
          faltam--;
        });
      return vez;
    },
    continuar(tarefa) {
      const vez = continuacoes.then(() => lancar(tarefa));
      continuacoes = vez.catch(() => {});
      return vez;
    },
    tudoLancado: async () => {
      await ultima;
      await continuacoes;
    },
    faltaLancar: () => faltam > 0,
  };
}
