// The count that closes a session.

import type {
  LinhaConferencia,
  PreparoFechamento,
  Resposta,
  ResultadoFechamento,
  SessaoCaixa,
  ValorContado,
} from '../../../compartilhado/api';
import { formatarReais } from '../../../compartilhado/dinheiro';
import { emTransacao, preparar } from '../../dados/conexao';
import { gravarConfiguracao, lerConfiguracao, lerNumero } from '../../dados/configuracao';
import { listarFinalizadoras } from '../../dados/consultas';
import { agoraIso, uuidV7 } from '../../util/identificadores';
import { imprimirPorDestino } from './impressao';
import type { NucleoCaixa } from './nucleo';
import { sessaoAberta } from './sessao';
import { chaveDoTexto, comMovimentos, textoFechamento } from './texto-fechamento';
import { totaisDoSistema, vendasDaSessao } from './totais';

/**
 * Shared by the preparation and the closing, so both refuse in the same words.
 */
const SEM_CAIXA = { ok: false, erro: 'Nenhum caixa aberto para fechar' } as const;

/**
 * Blind unless the setting is exactly '0'; a terminal where it was never set counts blind.
 */
export function fechamentoAsCegas({ banco }: NucleoCaixa): boolean {
  return lerConfiguracao(banco, 'fechamentoAsCegas', '1') !== '0';
}

export function definirFechamentoAsCegas({ banco }: NucleoCaixa, ligado: boolean): void {
  gravarConfiguracao(banco, 'fechamentoAsCegas', ligado ? '1' : '0');
}

/**
 * In centavos. The 500 holds when nothing is set or when the text cannot be read as a number, such
 * as '5,00'.
 */
function tolerancia({ banco }: NucleoCaixa): number {
  return lerNumero(banco, 'toleranciaQuebraCentavos', 500);
}

export function prepararFechamento(nucleo: NucleoCaixa): Resposta<PreparoFechamento> {
  const sessao = sessaoAberta(nucleo);
  if (!sessao) return SEM_CAIXA;
  const asCegas = fechamentoAsCegas(nucleo);
  // What a blind count must not show never leaves for the window.
  const esperado = asCegas ? null : totaisDoSistema(nucleo, sessao.id, sessao.valorAberturaCentavos);
  // In a blind count the expected values and the tolerance are missing as keys, since spreading
  // null or false adds nothing. Otherwise a form without movement gets 0.
  return {
    ok: true,
    dados: {
      sessaoId: sessao.id,
      abertoEm: sessao.abertoEm,
      valorAberturaCentavos: sessao.valorAberturaCentavos,
      finalizadoras: listarFinalizadoras(nucleo.banco).map(({ id, nome }) => ({
        finalizadoraId: id,
        finalizadoraNome: nome,
        ...(esperado && { esperadoCentavos: esperado.get(id) ?? 0 }),
      })),
      quantidadeVendas: vendasDaSessao(nucleo, sessao.id, 'FINALIZADA').quantidade,
      asCegas,
      ...(!asCegas && { toleranciaCentavos: tolerancia(nucleo) }),
    },
  };
}

/**
 * Compares the count with the system, stores the result, prints it and logs the operator out, in
 * that order. A refusal comes before anything is written, so the operator can correct the count
 * and call again.
 */
export async function fechar(
  nucleo: NucleoCaixa,
  contados: readonly ValorContado[],
  justificativa?: string | null,
): Promise<Resposta<ResultadoFechamento>> {
  const sessao = sessaoAberta(nucleo);
  if (!sessao) return SEM_CAIXA;
  const linhas = conferir(nucleo, sessao, contados);
  // The sum keeps the signs, so differences between forms cancel out: 600 too much in cash and 600
  // too little in debit make 0.
  const quebra = linhas.reduce((soma, linha) => soma + linha.diferencaCentavos, 0);
  // A difference equal to the tolerance still passes: with 500, a sum of -500 closes and -501 asks
  // for a justification.
  if (Math.abs(quebra) > tolerancia(nucleo) && !justificativa?.trim()) {
    const erro = `Diferença de ${formatarReais(quebra)} acima da tolerância. Informe a justificativa.`;
    return { ok: false, erro };
  }
  // Nothing is awaited between reading the open session and this write, so no other call can slip
  // a sale or a second closing in between. Keep it so when adding steps above.
  const fechadoEm = gravarFechamento(nucleo, sessao.id, linhas, quebra, justificativa);

  // From here on the session is closed, whatever becomes of its papers.
  const operador = nucleo.sessao.atual();
  // The login was noted before this wait, because it may change while the printer works. If nobody
  // is logged in, the paper names whoever opened the session.
  const impressao = await imprimirFechamento(nucleo, {
    sessao,
    operadorNome: operador?.operador.nome ?? sessao.operadorAberturaNome,
    linhas,
    quebraTotalCentavos: quebra,
    justificativa: justificativa ?? '',
    fechadoEm,
  });
  // Not somebody who logged in while the printer was at it.
  if (nucleo.sessao.atual() === operador) nucleo.sessao.encerrar();
  // The id of the form is taken out of the lines for the window; the queued event keeps it.
  return {
    ok: true,
    dados: {
      linhas: linhas.map(({ finalizadoraId: _, ...linha }) => linha),
      quebraTotalCentavos: quebra,
      impressao,
    },
  };
}

/** One line for each active form; what the operator left out counts as nothing. */
function conferir(
  nucleo: NucleoCaixa,
  sessao: SessaoCaixa,
  contados: readonly ValorContado[],
): LinhaConferencia[] {
  const esperado = totaisDoSistema(nucleo, sessao.id, sessao.valorAberturaCentavos);
  return listarFinalizadoras(nucleo.banco).map(({ id, nome }) => {
    // The list of active forms leads: a counted id outside it gets no line and does not enter the
    // difference, and of two entries with the same id the first one counts.
    const contadoCentavos = contados.find(contado => contado.finalizadoraId === id)?.valorCentavos ?? 0;
    const sistemaCentavos = esperado.get(id) ?? 0;
    // Negative when money is missing: 3900 counted against 4000 gives -100.
    return {
      finalizadoraId: id,
      finalizadoraNome: nome,
      contadoCentavos,
      sistemaCentavos,
      diferencaCentavos: contadoCentavos - sistemaCentavos,
    };
  });
}

/**
 * Answers the time of closing, so that the paper shows the same instant as the count, the session
 * and the event.
 */
function gravarFechamento(
  { banco, fila }: NucleoCaixa,
  sessaoId: string,
  linhas: LinhaConferencia[],
  quebraTotalCentavos: number,
  justificativa: string | null | undefined,
): string {
  const conferenciaId = uuidV7();
  const fechadoEm = agoraIso();
  // Count, items, status and event belong together: a session marked as closed without its count
  // could not be reprinted.
  emTransacao(banco, () => {
    preparar(
      banco,
      `INSERT INTO conferencia_caixa (id, sessao_id, declarada_em, quebra_total_centavos, justificativa)
       VALUES (?, ?, ?, ?, ?)`,
    ).run(conferenciaId, sessaoId, fechadoEm, quebraTotalCentavos, justificativa || null);
    const inserirItem = preparar(
      banco,
      `INSERT INTO conferencia_item
         (id, conferencia_id, finalizadora_id, valor_contado_centavos, valor_sistema_centavos, diferenca_centavos)
       VALUES (?, ?, ?, ?, ?, ?)`,
    );
    // Forms with 0 on both sides are stored too, as a reprint builds its lines from these rows.
    for (const linha of linhas) {
      const { finalizadoraId, contadoCentavos, sistemaCentavos, diferencaCentavos } = linha;
      inserirItem.run(
        uuidV7(),
        conferenciaId,
        finalizadoraId,
        contadoCentavos,
        sistemaCentavos,
        diferencaCentavos,
      );
    }
    preparar(banco, `UPDATE sessao_caixa SET status = 'FECHADA', fechado_em = ? WHERE id = ?`).run(
      fechadoEm,
      sessaoId,
    );
    fila.enfileirar('CAIXA_FECHADO', {
      sessaoId,
      conferenciaId,
      fechadoEm,
      quebraTotalCentavos,
      justificativa,
      itens: linhas,
    });
  });
  return fechadoEm;
}

/** Answers what was printed, empty when the text could not be made: a reprint builds it from the count. */
async function imprimirFechamento(
  nucleo: NucleoCaixa,
  fechamento: Parameters<typeof textoFechamento>[1],
): Promise<string> {
  const { banco } = nucleo;
  const { id } = fechamento.sessao;
  // The closing is already stored, so an error in here is logged and must not reach the caller as
  // a failed closing.
  try {
    const texto = textoFechamento(nucleo, fechamento);
    // Kept before the movements are added and before the printer is tried, so a reprint finds the
    // text even when the paper fails.
    gravarConfiguracao(banco, chaveDoTexto(id), texto);
    const completo = await comMovimentos(nucleo, id, texto);
    await imprimirPorDestino(nucleo, 'RESUMO_FECHAMENTO', 'Resumo do fechamento de caixa', () => completo);
    return completo;
  } catch (erro) {
    console.error('O caixa fechou, mas o resumo não saiu:', erro);
    return '';
  }
}
