export const FOCAVEIS = 'input, select, textarea, button, [tabindex]:not([tabindex="-1"])';

/** Of radio buttons Tab reaches the chosen one alone. */
const FORA_DO_TAB = ':disabled, [hidden], [hidden] *, [inert] *, [type="radio"]:not(:checked)';

export const alcancaveis = (moldura: Element): HTMLElement[] =>
  [...moldura.querySelectorAll<HTMLElement>(FOCAVEIS)].filter(
    candidato => candidato.tabIndex !== -1 && !candidato.matches(FORA_DO_TAB),
  );

/** What the keyboard may go to: the frame opened last, or the screen when there is none. */
export const naFrente = (): Element =>
  [...document.querySelectorAll('[data-moldura]')].at(-1) ?? document.body;
