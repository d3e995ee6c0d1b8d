export interface ResultadoTroco {
  valido: boolean;
  trocoCentavos: number;
  erro: string | null;
}

export function contaTrocoEmDinheiro(
  devidoCentavos: number,
  pagoCentavos: number | null | undefined,
): ResultadoTroco {
  if (pagoCentavos == null) {
    return { valido: false, trocoCentavos: 0, erro: 'Informe o valor pago.' };
  }
  if (pagoCentavos < devidoCentavos) {
    return { valido: false, trocoCentavos: 0, erro: 'O valor pago é menor que o valor da venda.' };
  }
  return { valido: true, trocoCentavos: pagoCentavos - devidoCentavos, erro: null };
}

/**
 * Only then is there change; part in cash and the rest another way enters directly. It decides nothing on screen: the
 * payment asks the form itself whether it gives change, and only above what remains.
 */
export function dinheiroFechaAVenda(dinheiroCentavos: number, restanteCentavos: number): boolean {
  return restanteCentavos > 0 && dinheiroCentavos >= restanteCentavos;
}
