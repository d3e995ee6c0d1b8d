import type { EstadoVenda, LinhaFormaOrcamento } from '../../compartilhado/api';

/** The next agreed line, while the customer pays as agreed: each payment covers one line. */
export function proximaLinhaDoDav(estado: EstadoVenda): LinhaFormaOrcamento | null {
  if (estado.restanteCentavos <= 0 || estado.combinadoDesfeito) return null;
  const linhas = [...(estado.formaPagamento?.pagamentos ?? [])];
  for (const { finalizadoraId, valorCentavos } of estado.pagamentos) {
    const i = linhas.findIndex(
      linha => linha.finalizadoraId === finalizadoraId && linha.valorCentavos === valorCentavos,
    );
    if (i < 0) return null;
    linhas.splice(i, 1);
  }
  return linhas[0] ?? null;
}
