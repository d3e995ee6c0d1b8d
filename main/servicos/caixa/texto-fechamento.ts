/*
 * Writes the text of a finished count and joins to it the money moved after the closing.
 * `comMovimentos` returns a new string and leaves the one it was given as it was. Keep the text
 * from before that call under `chaveDoTexto`, or a reprint would add the same movements to a text
 * that already has them.
 */
import type { LinhaConferencia, SessaoCaixa } from '../../../compartilhado/api';
import { buscarMovimentosAposFechamento } from '../documentos/movimentos-apos-fechamento';
import {
  anexarMovimentosAposFechamento,
  LARGURA,
  linha,
  quebrarComRotulo,
  quebrarEmLinhas,
  rotuloETexto,
} from '../documentos/termico/texto-termico';
import type { NucleoCaixa } from './nucleo';
import { cabecalhoDoCaixa, detalheDoDinheiro, valor } from './texto-resumo';

export interface Fechamento {
  sessao: SessaoCaixa;
  operadorNome: string;
  /**
   * The id is left out because the text shows a form by its name alone.
   */
  linhas: Omit<LinhaConferencia, 'finalizadoraId'>[];
  /**
   * Printed as given, not added up from `linhas`, so the caller must keep the two in agreement.
   */
  quebraTotalCentavos: number;
  /**
   * When empty, its line is left out of the text.
   */
  justificativa: string;
  fechadoEm: string;
}

/** Where the text of a closing is kept for its reprints, as it was before any movement was added to it. */
export function chaveDoTexto(sessaoId: string): string {
  return `textoFechamento:${sessaoId}`;
}

export function textoFechamento(nucleo: NucleoCaixa, fechamento: Fechamento): string {
  const { sessao, linhas, justificativa } = fechamento;
  return [
    ...cabecalhoDoCaixa(nucleo, 'FECHAMENTO DE CAIXA', sessao, fechamento.fechadoEm),
    ...rotuloETexto('Operador', fechamento.operadorNome),
    ...valor('Abertura (gaveta)', sessao.valorAberturaCentavos),
    ...detalheDoDinheiro(nucleo, sessao),
    linha(),
    ...linhas.flatMap(forma => [
      ...quebrarEmLinhas(forma.finalizadoraNome, LARGURA),
      ...valor('  Contado', forma.contadoCentavos),
      ...valor('  Sistema', forma.sistemaCentavos),
      ...valor('  Diferença', forma.diferencaCentavos),
    ]),
    linha(),
    ...valor('QUEBRA TOTAL', fechamento.quebraTotalCentavos),
    ...(justificativa ? quebrarComRotulo('Justificativa: ', justificativa, LARGURA) : []),
    linha(),
  ].join('\n');
}

export async function comMovimentos(nucleo: NucleoCaixa, sessaoId: string, texto: string): Promise<string> {
  // Fetched again at each call, so a reprint can show movements that the first print could not.
  const movimentos = await buscarMovimentosAposFechamento(nucleo, sessaoId);
  return anexarMovimentosAposFechamento(texto, movimentos, LARGURA);
}
