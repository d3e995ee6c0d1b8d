import type { EstadoVenda, LinhaFormaOrcamento } from '../../compartilhado/api';

/** The first agreed line that no payment covers yet; each payment covers one line at most. */
export function proximaLinhaDoDav(estado: EstadoVenda): LinhaFormaOrcamento | null {
  if (estado.restanteCentavos <= 0) return null;
  const livres = [...estado.pagamentos];
  for (const linha of estado.formaPagamento?.pagamentos ?? []) {
    const i = livres.findIndex(
      ({ finalizadoraId, valorCentavos }) =>
        finalizadoraId === linha.finalizadoraId && valorCentavos === linha.valorCentavos,
    );
    if (i < 0) return linha;
    livres.splice(i, 1);
  }
  return null;
}
