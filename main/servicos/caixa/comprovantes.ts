// Receipts of what went into or out of the drawer outside a sale.

import type { LancamentoCaixa } from '../../../compartilhado/api';
import { finalizadoraPorId } from '../../dados/consultas';
import {
  centralizar,
  LARGURA,
  linha,
  quebrarComRotulo,
  quebrarEmLinhas,
  rotuloETexto,
} from '../documentos/termico/texto-termico';
import type { NucleoCaixa } from './nucleo';
import { dataHora, valor } from './texto-resumo';

/**
 * In characters; the Math.min below keeps the rule within LARGURA.
 */
const COLUNAS_DA_ASSINATURA = 36;

/** Two copies to sign, one under the other. */
export function comprovanteMovimento(
  { sessao, terminalNome }: NucleoCaixa,
  movimento: LancamentoCaixa,
  observacao: string,
  reimpressao: boolean,
): string {
  // The name kept in the movement wins over whoever is logged in, so a reprint made by somebody
  // else still shows who made the movement. The dash is left for when neither is known.
  const { numeroDocumento, contaDestino } = movimento;
  const operador = movimento.operadorNome ?? sessao.atual()?.operador.nome ?? '-';
  const assinatura = linha('_', Math.min(COLUNAS_DA_ASSINATURA, LARGURA));
  // Builds one copy; the two differ in the number at the foot alone. An optional part spreads an
  // empty array when it is absent, so it leaves no blank line behind. Document 42 is printed as
  // 000042.
  const via = (numero: number) => [
    centralizar(`COMPROVANTE DE ${movimento.tipo}`),
    ...(reimpressao ? [centralizar('REIMPRESSÃO')] : []),
    ...(numeroDocumento ? [centralizar(`Documento nº ${String(numeroDocumento).padStart(6, '0')}`)] : []),
    linha(),
    ...rotuloETexto('Terminal', terminalNome),
    ...rotuloETexto('Operador', operador),
    ...rotuloETexto('Data', dataHora(movimento.criadoEm)),
    ...rotuloETexto('Motivo', movimento.motivo || '-'),
    ...(contaDestino ? rotuloETexto('Conta destino', contaDestino) : []),
    ...(observacao ? quebrarComRotulo('Obs.: ', observacao, LARGURA) : []),
    linha(),
    ...valor('VALOR', movimento.valorCentavos),
    linha(),
    assinatura,
    'Assinatura do operador',
    assinatura,
    'Assinatura do responsável',
    centralizar(`${numero}ª via`),
  ];
  // An empty line and a rule of equals signs show where to cut the first copy from the second.
  return [...via(1), '', linha('='), ...via(2)].join('\n');
}

/** A store-credit receipt that the back office has settled, as far as this drawer is concerned. */
export interface RecebimentoNaGaveta {
  /** The drawer that holds the money, null when none was open; absent, the one that is open now. */
  sessaoId?: string | null;
  clienteNome: string;
  /**
   * Amounts before the change is taken off: the receipt adds them up as they are and prints the
   * change on a line of its own.
   */
  pagamentos: { finalizadoraId: string; valorCentavos: number }[];
  trocoCentavos: number;
  quantidadeTitulos: number;
}

/**
 * The date comes from the caller, while the operator is whoever is logged in when the text is
 * built, or a dash when nobody is.
 */
export function reciboQuitacao(
  { banco, sessao, terminalNome }: NucleoCaixa,
  recebimento: RecebimentoNaGaveta,
  motivo: string,
  instante: string,
): string {
  const { clienteNome, pagamentos, trocoCentavos, quantidadeTitulos } = recebimento;
  // Payments of 1500 and 500 with a change of 300 print RECEBIDO as R$ 20,00 and Troco as R$ 3,00.
  // A form that the database does not know is listed as 'Pagamento'.
  const recebido = pagamentos.reduce((soma, pagamento) => soma + pagamento.valorCentavos, 0);
  return [
    centralizar('RECIBO DE QUITAÇÃO'),
    linha(),
    ...rotuloETexto('Cliente', clienteNome),
    ...rotuloETexto('Terminal', terminalNome),
    ...rotuloETexto('Operador', sessao.atual()?.operador.nome ?? '-'),
    ...rotuloETexto('Data', dataHora(instante)),
    ...rotuloETexto(
      quantidadeTitulos === 1 ? 'Título quitado' : 'Títulos quitados',
      String(quantidadeTitulos),
    ),
    linha(),
    ...pagamentos.flatMap(({ finalizadoraId, valorCentavos }) =>
      valor(finalizadoraPorId(banco, finalizadoraId)?.nome ?? 'Pagamento', valorCentavos),
    ),
    ...valor('RECEBIDO', recebido),
    ...(trocoCentavos > 0 ? valor('Troco', trocoCentavos) : []),
    linha(),
    ...quebrarEmLinhas(motivo, LARGURA),
    centralizar('Documento não fiscal'),
  ].join('\n');
}
