import { formatarCentavos } from '../../../../compartilhado/dinheiro';

/** "4x 187,26 (ult. 187,28)": the printed instalments divide like the ledger; empty for a single one. */
export function textoDasParcelas(parcelas: number, valorCentavos: number): string {
  if (!(parcelas > 1)) return '';
  const base = Math.floor(valorCentavos / parcelas);
  const ultima = valorCentavos - base * (parcelas - 1);
  const sobra = ultima === base ? '' : ` (ult. ${formatarCentavos(ultima)})`;
  return `${parcelas}x ${formatarCentavos(base)}${sobra}`;
}
