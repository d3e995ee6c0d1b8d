import type { EstadoDaTela } from './estado';
import type { Programa } from './programa';

export type Encerrar = () => void;

/**
 * Runs `efeito` for the current value and again whenever it changes. What the effect opened is closed
 * before the next one and at the end.
 */
export function observar<T>(
  programa: Pick<Programa, 'ler' | 'assinar'>,
  valor: (estado: EstadoDaTela) => T,
  efeito: (valor: T) => Encerrar | undefined,
): Encerrar {
  let atual = valor(programa.ler());
  let fechar = efeito(atual);
  const cancelar = programa.assinar(() => {
    const novo = valor(programa.ler());
    if (Object.is(novo, atual)) return;
    atual = novo;
    fechar?.();
    fechar = efeito(novo);
  });
  return () => {
    cancelar();
    fechar?.();
  };
}

/** Resolves as soon as the condition holds. */
export function quando(
  programa: Pick<Programa, 'ler' | 'assinar'>,
  condicao: (estado: EstadoDaTela) => boolean,
): Promise<void> {
  if (condicao(programa.ler())) return Promise.resolve();
  return new Promise(pronto => {
    const cancelar = programa.assinar(() => {
      if (!condicao(programa.ler())) return;
      cancelar();
      pronto();
    });
  });
}
