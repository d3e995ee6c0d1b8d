import { createContext, useCallback, useContext, useRef, useSyncExternalStore } from 'react';
import type { ApiPdv } from '../../compartilhado/api';
import type { AcaoAtalho } from '../../compartilhado/atalhos';
import type { TipoAviso } from '../kit';
import type { EstadoDaTela } from './estado';
import type { EstadoOverlay } from './overlays';

/** Null when done, else the text that the asking screen shows. */
export type Resultado = Promise<string | null>;

/** What each action does. The key that asked for it tells when it was pressed; a clicked button has none. */
export type Acoes = Partial<Record<AcaoAtalho, (evento?: KeyboardEvent) => unknown>>;

/** The state, and what every operation needs to change it. */
export interface Nucleo {
  pdv: ApiPdv;
  /** Always the current state: an operation that waited reads it again. */
  ler(): EstadoDaTela;
  mudar(parte: Partial<EstadoDaTela>): void;
  assinar(ouvinte: () => void): () => void;

  avisarNaTela(texto: string, tipo?: TipoAviso): void;
  abrirOverlay(overlay: EstadoOverlay): void;
  fecharOverlay(): void;
  /** For who waited: another one may have opened since. */
  fecharSeAberto(overlay: EstadoOverlay): void;
  /** Runs work whose end nobody checks: what it throws becomes a notice. The answer only tells the end. */
  executar(trabalho: () => Promise<unknown>): Promise<void>;
}

/**
 * The page's one owner of state, with the operations that screens and keys call. Each family of operations
 * declares its own part beside its code.
 */
export interface Programa extends Nucleo {}

export const ContextoPrograma = createContext<Programa | null>(null);

export function usePrograma(): Programa {
  const programa = useContext(ContextoPrograma);
  if (!programa) throw new Error('Fora do programa');
  return programa;
}

/** Redraws the component only when one of these values changes. */
export function useEstado<C extends keyof EstadoDaTela>(...campos: C[]): Pick<EstadoDaTela, C> {
  return useDerivado(estado => {
    const parte = {} as Pick<EstadoDaTela, C>;
    for (const campo of campos) parte[campo] = estado[campo];
    return parte;
  });
}

/** The same for values computed from the state: a redraw when one member of the answer changed. */
export function useDerivado<T extends object>(calcular: (estado: EstadoDaTela) => T): T {
  const programa = usePrograma();
  const anterior = useRef<T | null>(null);
  const instantaneo = () => {
    const novo = calcular(programa.ler());
    if (!anterior.current || !iguais(anterior.current, novo)) anterior.current = novo;
    return anterior.current;
  };
  return useSyncExternalStore(
    useCallback(ouvinte => programa.assinar(ouvinte), [programa]),
    instantaneo,
  );
}

function iguais<T extends object>(a: T, b: T): boolean {
  return (Object.keys(b) as (keyof T)[]).every(chave => Object.is(a[chave], b[chave]));
}
