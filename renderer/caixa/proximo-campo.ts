import type { KeyboardEvent } from 'react';

/**
 * Enter goes on to the next field, and from the last one to the button that confirms: a count is typed
 * without looking at the keyboard, and nothing is sent by one Enter too many.
 */
export function irAoProximoCampo(evento: KeyboardEvent<HTMLElement>): void {
  const atual = evento.target;
  if (evento.key !== 'Enter' || evento.defaultPrevented) return;
  if (!(atual instanceof HTMLInputElement || atual instanceof HTMLSelectElement)) return;
  evento.preventDefault();
  if (evento.repeat) return;
  const moldura = evento.currentTarget.closest('[data-moldura]') ?? evento.currentTarget;
  const campos = [...moldura.querySelectorAll<HTMLElement>('select, input, .botao.primario')].filter(
    campo => !campo.matches(':disabled'),
  );
  campos[campos.indexOf(atual) + 1]?.focus();
}
