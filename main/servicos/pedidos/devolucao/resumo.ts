// What the operator reads after a return: sentences about money that has moved, or has yet to.

import type { ResultadoFinalizacao } from '../../../../compartilhado/api';
import { paraCampoDecimal } from '../../../../compartilhado/dinheiro';

/**
 * Amounts are in cents here, while the office's own record of a return is in reais.
 */
export interface DevolucaoFeita {
  numero: unknown;
  valorCentavos: number;
  abatidoCentavos: number;
  devolverCentavos: number;
  /** The whole value goes to the customer's store credit. */
  estorno: boolean;
  forma: string;
  /** Paid out of this drawer; otherwise the office owes it. */
  noCaixa: boolean;
  /** The note about the paper to sign. */
  papel: string;
}

const reais = (centavos: number) => `R$ ${paraCampoDecimal(centavos)}`;

const registrada = ({ numero, valorCentavos }: DevolucaoFeita) =>
  `Devolução ${numero} registrada: ${reais(valorCentavos)}.`;

/**
 * The amount is a parameter because it differs by caller: what is left over after an exchange, or
 * the full amount to hand back when the exchange failed. Zero gives an empty sentence.
 */
function aDevolver({ noCaixa, forma }: DevolucaoFeita, centavos: number): string {
  if (centavos <= 0) return '';
  return noCaixa
    ? `Devolver ao cliente: ${reais(centavos)} em ${forma}.`
    : `A devolver ao cliente: ${reais(centavos)} (conta a pagar na retaguarda).`;
}

/**
 * Drops empty sentences, so a part that doesn't apply can be '' without leaving a double space.
 */
const juntar = (frases: string[]) => frases.filter(Boolean).join(' ');

/**
 * With a reversal to store credit, the write-off and the leftover go unmentioned, since the credit
 * sentence already names the whole value.
 */
export function resumoDaDevolucao(
  feita: DevolucaoFeita,
  sobraCentavos: number,
  troca: ResultadoFinalizacao | null,
  creditoCentavos: number,
): string {
  const { abatidoCentavos, estorno, valorCentavos, forma } = feita;
  // What the customer still paid on top: new products of 8000 against a credit of 5000 leave 3000.
  // Without an exchange the total counts as zero, so no difference is shown for a credit of zero
  // or more.
  const diferenca = (troca?.totalCentavos ?? 0) - creditoCentavos;
  return juntar([
    registrada(feita),
    ...(estorno
      ? [`Estorno no crediário: ${reais(valorCentavos)}.`]
      : [
          abatidoCentavos > 0 ? `Abatido do título: ${reais(abatidoCentavos)}.` : '',
          aDevolver(feita, sobraCentavos),
        ]),
    troca ? `Venda ${troca.numeroLocal} da troca: ${reais(troca.totalCentavos)}.` : '',
    diferenca > 0 ? `Diferença paga em ${forma}: ${reais(diferenca)}.` : '',
    feita.papel,
  ]);
}

/**
 * The return stands although the sale of the new products failed, so the text names the full
 * amount to hand back, with nothing taken off for the exchange.
 */
export function resumoDaTrocaQueFalhou(feita: DevolucaoFeita, falha: string): string {
  const { estorno, valorCentavos, devolverCentavos } = feita;
  return juntar([
    registrada(feita),
    estorno ? `Estorno no crediário: ${reais(valorCentavos)}.` : aDevolver(feita, devolverCentavos),
    `A troca não virou venda: ${falha}`,
    'Não confirme de novo: a devolução já entrou.',
    feita.papel,
  ]);
}

/**
 * Takes no return data, because without an answer neither its number nor its value is known.
 */
export function resumoSemResposta(falha: string, comTroca: boolean): string {
  return juntar([
    falha,
    'A devolução pode ter sido registrada: confira "Já dev." antes de confirmar de novo.',
    comTroca ? 'Os produtos novos da troca ainda precisam ser vendidos.' : '',
  ]);
}
