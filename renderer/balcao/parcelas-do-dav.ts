/*
 * Flattens the payment lines of a quote into one row per instalment. A line on credit or split in
 * several goes through prever, while a plain one becomes a single row due today. Rows keep the
 * index of their line and the position of its form, so an instalment can be traced back to both.
 */
import type { Finalizadora, LinhaFormaOrcamento } from '../../compartilhado/api';
import { INTERVALO_PADRAO_DIAS } from '../../compartilhado/prazo-fixo';
import { escreverDia, meioDia, NA_FATURA, prever } from '../pagamento/linhas-da-grade';

export interface ParcelaDoDav {
  /** The position of its line among the lines of the quote. */
  linha: number;
  numeroDaForma: number;
  forma: string;
  parcela: string;
  valorCentavos: number;
  vencimento: string;
}

export function parcelasDaForma(
  pagamento: LinhaFormaOrcamento,
  linha: number,
  numeroDaForma: number,
): ParcelaDoDav[] {
  const { nome, tipo, valorCentavos, primeiroVencimento } = pagamento;
  const comum = { linha, numeroDaForma, forma: nome };
  const aPrazo = tipo === 'PRAZO';
  // Zero, a negative or a missing count becomes 1, which also keeps the "1/1" label honest.
  const parcelas = Math.max(1, pagamento.parcelas || 1);
  const previstas =
    aPrazo || parcelas > 1
      ? prever({
          totalCentavos: valorCentavos,
          parcelas,
          sobraNaUltima: aPrazo,
          ...(aPrazo && {
            primeiroVencimento: primeiroVencimento ? meioDia(primeiroVencimento) : null,
            primeiroVencimentoDias: pagamento.primeiroVencimentoDias ?? INTERVALO_PADRAO_DIAS,
            intervaloDias: pagamento.intervaloDias ?? INTERVALO_PADRAO_DIAS,
          }),
        })
      : [];
  if (previstas.length === 0) {
    return [{ ...comum, parcela: '1/1', valorCentavos, vencimento: escreverDia(new Date()) }];
  }
  // A split line that is not PRAZO has no due date of its own, so its rows carry NA_FATURA
  // instead.
  return previstas.map(({ numero, centavos, vencimento }) => ({
    ...comum,
    parcela: `${numero}/${parcelas}`,
    valorCentavos: centavos,
    vencimento: aPrazo ? escreverDia(vencimento) : NA_FATURA,
  }));
}

export function linhasParcelasDav(
  linhas: LinhaFormaOrcamento[],
  finalizadoras: Finalizadora[],
): ParcelaDoDav[] {
  // Forms count from 1 here; an id that is no longer among them gives -1 + 1, so 0 means unknown.
  return linhas.flatMap((linha, i) =>
    parcelasDaForma(linha, i, finalizadoras.findIndex(({ id }) => id === linha.finalizadoraId) + 1),
  );
}
