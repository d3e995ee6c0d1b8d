import { lerInicializacaoServidor } from '../servicos/loja-rede';
import type { Processo } from './estado';

/** True when this running terminal is the one that the store's counters depend on. */
export function caixaServidor({ ctx, fase }: Processo): boolean {
  if (!ctx?.banco.open || fase === 'ATUALIZANDO') return false;
  try {
    return lerInicializacaoServidor(ctx.banco).caixaServidor;
  } catch {
    // Asked while the window closes: it must not stay open over this.
    return false;
  }
}
