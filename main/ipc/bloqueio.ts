import type { Recusa } from '../../compartilhado/api';

/** Bars only what would begin something new: a sale already open can be finished and the cash closed. */
export function bloqueio(identidade: { revogado(): boolean }): Recusa | null {
  if (!identidade.revogado()) return null;
  return {
    ok: false,
    erro: 'Este caixa foi bloqueado na retaguarda. Termine a venda em aberto e procure o responsável pela loja.',
  };
}
