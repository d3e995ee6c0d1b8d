/*
 * Turns payments into rows for the table, both the recorded ones and a preview of the one being
 * typed. Both paths choose the terms and let prever work out the instalments, which come back
 * empty when the terms are refused. A recorded payment then falls back to a single row, while the
 * preview shows none. Instalments have their own due dates only for PRAZO; for other types they
 * read NA_FATURA.
 */
import type { Finalizadora, PagamentoVenda } from '../../compartilhado/api';
import { type EntradaPrevisaoParcelas, preverParcelas } from '../../compartilhado/parcelas';
import { INTERVALO_PADRAO_DIAS, type Parcela } from '../../compartilhado/prazo-fixo';

export interface PrazosDaLoja {
  prazoPrimeiroVencimentoDias: number;
  prazoIntervaloDias: number;
}

export interface LinhaDaGrade {
  chave: string;
  /** Null for the instalments of a form that is still being typed. */
  pagamentoId: string | null;
  parcela: string;
  forma: string;
  valorCentavos: number;
  /**
   * Null on the rows of a split payment and of a preview, which the table shows as '-'.
   */
  pagoCentavos: number | null;
  vencimento: string;
}

export const NA_FATURA = 'Na fatura';

export const escreverDia = (data: Date) => data.toLocaleDateString('pt-BR');
/** At noon the calendar day is the same in every time zone of the country. */
export const meioDia = (dia: string) => new Date(`${dia}T12:00:00`);

/** Terms that the back office registered out of bounds must not take the screen down: the sale refuses them. */
export function prever(entrada: EntradaPrevisaoParcelas): Parcela<Date>[] {
  try {
    return preverParcelas(entrada);
  } catch {
    return [];
  }
}

function rotuloDaForma({ finalizadoraNome, bandeira, nsu }: PagamentoVenda): string {
  // Empty or null parts drop out: a form called Crédito with the nsu 123 and no bandeira reads
  // 'Crédito (NSU 123)', and with neither just 'Crédito'.
  const dados = [bandeira, nsu && `NSU ${nsu}`].filter(Boolean).join(' · ');
  return dados ? `${finalizadoraNome} (${dados})` : finalizadoraNome;
}

function linhasDoPagamento(pagamento: PagamentoVenda, loja: PrazosDaLoja): LinhaDaGrade[] {
  const { id, tipo, valorCentavos, primeiroVencimento, intervaloDias } = pagamento;
  const aPrazo = tipo === 'PRAZO';
  const comum = { pagamentoId: id, forma: rotuloDaForma(pagamento) };
  // An interval recorded with the payment wins over the shop's, even when it is 0. For PRAZO its
  // presence also turns sobraNaUltima on, so the two have to be read from the same field.
  const parcelas =
    pagamento.parcelas > 1
      ? prever({
          totalCentavos: valorCentavos,
          parcelas: pagamento.parcelas,
          primeiroVencimento: primeiroVencimento ? meioDia(primeiroVencimento) : null,
          primeiroVencimentoDias: aPrazo ? loja.prazoPrimeiroVencimentoDias : INTERVALO_PADRAO_DIAS,
          intervaloDias: intervaloDias ?? (aPrazo ? loja.prazoIntervaloDias : INTERVALO_PADRAO_DIAS),
          sobraNaUltima: aPrazo && intervaloDias !== null,
        })
      : [];
  // The list is empty for a single instalment and also when prever refused the terms. Either way
  // the payment must not vanish, so it gets one row with its whole value below.
  if (parcelas.length > 0) {
    return parcelas.map(parcela => ({
      ...comum,
      chave: `${id} ${parcela.numero}`,
      parcela: `${parcela.numero}/${parcelas.length}`,
      valorCentavos: parcela.centavos,
      pagoCentavos: null,
      vencimento: aPrazo ? escreverDia(parcela.vencimento) : NA_FATURA,
    }));
  }
  // A cash payment of 8743 with 10_000 received shows both amounts; without a received amount, the
  // value stands in both columns. The due date is the recorded one for PRAZO and the current day
  // otherwise.
  return [
    {
      ...comum,
      chave: id,
      parcela: '1',
      valorCentavos,
      pagoCentavos: pagamento.valorRecebidoCentavos ?? valorCentavos,
      vencimento: escreverDia(aPrazo && primeiroVencimento ? meioDia(primeiroVencimento) : new Date()),
    },
  ];
}

/**
 * The order of the payments is kept and the rows of each stay together, so the last row with an id
 * is the end of its group.
 */
export function linhasDosPagamentos(pagamentos: PagamentoVenda[], loja: PrazosDaLoja): LinhaDaGrade[] {
  return pagamentos.flatMap(pagamento => linhasDoPagamento(pagamento, loja));
}

/** The instalments that the typed value would give; none for a single one. */
export function linhasDaPrevia(
  forma: Finalizadora,
  totalCentavos: number,
  quantas: number,
  intervaloSugerido: number | null,
  loja: PrazosDaLoja,
): LinhaDaGrade[] {
  if (quantas < 2) return [];
  const aPrazo = forma.tipo === 'PRAZO';
  const comum = { totalCentavos, parcelas: quantas };
  // A PRAZO form with its own term uses that term, and a suggested interval goes before the
  // form's. Otherwise PRAZO takes the shop's terms and other types the default interval.
  // sobraNaUltima follows the same split as in linhasDoPagamento; if they differed, cents could
  // move between instalments once the payment is recorded.
  const parcelas = prever(
    aPrazo && forma.prazoDias !== null
      ? {
          ...comum,
          primeiroVencimentoDias: forma.prazoDias,
          intervaloDias: intervaloSugerido ?? forma.intervaloDias,
          sobraNaUltima: true,
        }
      : {
          ...comum,
          primeiroVencimentoDias: aPrazo ? loja.prazoPrimeiroVencimentoDias : INTERVALO_PADRAO_DIAS,
          intervaloDias: aPrazo ? loja.prazoIntervaloDias : INTERVALO_PADRAO_DIAS,
          sobraNaUltima: false,
        },
  );
  return parcelas.map(parcela => ({
    chave: `previa ${parcela.numero}`,
    pagamentoId: null,
    parcela: `${parcela.numero}/${quantas}`,
    forma: forma.nome,
    valorCentavos: parcela.centavos,
    pagoCentavos: null,
    vencimento: aPrazo ? escreverDia(parcela.vencimento) : NA_FATURA,
  }));
}
