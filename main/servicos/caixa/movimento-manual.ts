// Money that somebody takes out of the drawer or puts into it.

import type {
  LancamentoCaixa,
  Recusa,
  Resposta,
  SessaoCaixa,
  TipoMovimentoManual,
} from '../../../compartilhado/api';
import { formatarReais } from '../../../compartilhado/dinheiro';
import { emTransacao, preparar } from '../../dados/conexao';
import { lerNumero } from '../../dados/configuracao';
import { comprovanteMovimento } from './comprovantes';
import { abrirGaveta, gravarMovimento, saldoDinheiro } from './gaveta';
import { imprimirPorDestino } from './impressao';
import type { NucleoCaixa } from './nucleo';
import { sessaoAberta } from './sessao';

/**
 * What the window asks for. The direction isn't part of it, since it follows from the kind: a
 * SANGRIA goes out, a SUPRIMENTO comes in.
 */
export interface PedidoMovimento {
  tipo: TipoMovimentoManual;
  /**
   * Whole centavos above zero; anything else is refused before a row is written.
   */
  valorCentavos: number;
  motivo: string;
  observacao?: string | null;
  /**
   * Looked at only for a sangria above the ceiling.
   */
  liberacaoId?: string | null;
  imprimir: boolean;
  /** Who got the advance, for the back office to charge it. */
  funcionarioId?: string | null;
  contaDestino?: string | null;
}

/**
 * Books the movement in one transaction, then opens the drawer and prints. Both of those handle
 * their own failures, so the answer tells only whether the money was booked.
 */
export async function movimentoManual(
  nucleo: NucleoCaixa,
  pedido: PedidoMovimento,
): Promise<Resposta<LancamentoCaixa>> {
  // The checks belong to it: an approval used up comes back when the movement can't be written.
  const resposta = emTransacao(nucleo.banco, () => registrar(nucleo, pedido));
  // Nothing was booked, so the drawer stays shut and no receipt is printed.
  if (!resposta.ok) return resposta;

  // The money has moved by now, whatever drawer and printer do.
  await abrirGaveta(nucleo, pedido.tipo === 'SANGRIA' ? 'sangria' : 'suprimento');
  if (pedido.imprimir) await imprimirComprovante(nucleo, resposta.dados, pedido.observacao ?? '');
  return resposta;
}

/**
 * Must run inside a transaction: it may use up an approval, then writes the movement and its
 * event, and these stand or fall together. Refusals are returned and not thrown, so each check has
 * to come before the first write.
 */
function registrar(nucleo: NucleoCaixa, pedido: PedidoMovimento): Resposta<LancamentoCaixa> {
  const { tipo, valorCentavos, motivo, observacao, funcionarioId, contaDestino } = pedido;
  const sessao = sessaoAberta(nucleo);
  if (!sessao) return { ok: false, erro: 'Caixa fechado: operação indisponível' };
  // The integer test also turns away NaN, infinity and fractions of a centavo such as 10.5.
  if (!Number.isSafeInteger(valorCentavos) || valorCentavos <= 0) {
    return { ok: false, erro: 'Informe um valor maior que zero' };
  }
  // Comes after the other checks because it can use up an approval, which a request refused for
  // another reason must not cost.
  const recusa = tipo === 'SANGRIA' ? impedimentoDaSangria(nucleo, pedido) : null;
  if (recusa) return recusa;

  const direcao = tipo === 'SANGRIA' ? 'SAIDA' : 'ENTRADA';
  // Read in the same transaction that stores it, so no other movement can take the number in
  // between.
  const numeroDocumento = proximoDocumento(nucleo);
  const { id, criadoEm } = gravarMovimento(nucleo, {
    sessaoId: sessao.id,
    tipo,
    direcao,
    valorCentavos,
    motivo,
    observacao,
    numeroDocumento,
    contaDestino,
  });
  // If this throws, the movement above is rolled back too, so the drawer never shows money the
  // back office isn't told of. Destination and employee are left out when empty.
  nucleo.fila.enfileirar('MOVIMENTO_CAIXA', {
    numeroDocumento,
    ...(contaDestino && { contaDestino }),
    id,
    sessaoId: sessao.id,
    tipo,
    direcao,
    valorCentavos,
    motivo,
    observacao,
    ...(funcionarioId && { funcionarioId }),
  });
  const dados = {
    id,
    tipo,
    direcao,
    valorCentavos,
    motivo,
    criadoEm,
    numeroDocumento,
    contaDestino: contaDestino || null,
  } as const;
  return { ok: true, dados };
}

/** One sequence for withdrawals and supplies, over all sessions. */
function proximoDocumento({ banco }: NucleoCaixa): number {
  // The first document gets 0 + 1 = 1. Movements of other kinds carry no number and don't use one
  // up.
  return preparar<{ numero: number }>(
    banco,
    `SELECT coalesce(max(numero_documento), 0) + 1 AS numero FROM movimento_caixa
     WHERE numero_documento IS NOT NULL`,
  ).get()!.numero;
}

/**
 * Null lets the sangria go ahead. The cash is checked before the ceiling, so an approval isn't
 * spent on a sangria the drawer can't cover.
 */
function impedimentoDaSangria(nucleo: NucleoCaixa, pedido: PedidoMovimento): Recusa | null {
  const { valorCentavos, motivo, liberacaoId } = pedido;
  const saldo = saldoDinheiro(nucleo);
  // No approval lifts this one: the money isn't there.
  if (valorCentavos > saldo) {
    return {
      ok: false,
      erro: `Valor acima do dinheiro em caixa (${formatarReais(saldo)}). Reduza o valor ou peça liberação ao fiscal.`,
    };
  }
  const teto = lerNumero(nucleo.banco, 'tetoSangriaCentavos', 0);
  // Zero or less means no ceiling, and an amount equal to it still passes. Without an approval
  // service the ceiling isn't applied.
  if (teto <= 0 || valorCentavos <= teto || !nucleo.liberacao) return null;
  const acao = 'SANGRIA_ACIMA_DO_TETO';
  // Success here uses the approval up, which is why it is the last check.
  if (nucleo.liberacao.usarAprovacao(acao, null, liberacaoId, { valorCentavos })) return null;
  // The refusal carries the request to send to the supervisor. Its amount is in centavos but the
  // context is in reais: 60000 appears there as 600.
  return {
    ok: false,
    erro: `Sangria de ${formatarReais(valorCentavos)} passa do teto deste caixa (${formatarReais(teto)}). Peça a liberação do fiscal.`,
    liberacao: {
      acao,
      titulo: 'Sangria acima do teto',
      alvoItemId: null,
      clienteId: null,
      valorCentavos,
      contexto: {
        motivo,
        valorSangria: valorCentavos / 100,
        tetoDoCaixa: teto / 100,
        dinheiroEmCaixa: saldo / 100,
      },
    },
  };
}

async function imprimirComprovante(
  nucleo: NucleoCaixa,
  movimento: LancamentoCaixa,
  observacao: string,
  reimpressao = false,
): Promise<void> {
  const nome = movimento.tipo === 'SANGRIA' ? 'retirada' : 'suprimento';
  const titulo = `Comprovante de ${nome}${reimpressao ? ' (reimpressão)' : ''}`;
  // The text is made inside the callback, so an error while building it is caught and logged like
  // one of the printer.
  await imprimirPorDestino(nucleo, 'COMPROVANTE_CAIXA', titulo, () =>
    comprovanteMovimento(nucleo, movimento, observacao, reimpressao),
  );
}

/** Everything that went through the drawer of the open session, newest first. */
export function movimentos(nucleo: NucleoCaixa): LancamentoCaixa[] {
  const sessao = sessaoAberta(nucleo);
  return sessao ? movimentosDe(nucleo, sessao) : [];
}

function movimentosDe({ banco }: NucleoCaixa, sessao: SessaoCaixa): LancamentoCaixa[] {
  // The left join keeps movements whose operator isn't registered, with no name. rowid settles the
  // order of movements written in the same instant.
  return preparar<LancamentoCaixa>(
    banco,
    `SELECT m.id, m.tipo, m.direcao, m.valor_centavos AS valorCentavos, m.motivo, m.criado_em AS criadoEm,
       m.observacao, o.nome AS operadorNome, m.numero_documento AS numeroDocumento, m.conta_destino AS contaDestino
     FROM movimento_caixa m LEFT JOIN usuario_operador o ON o.id = m.operador_id
     WHERE m.sessao_id = ? ORDER BY m.criado_em DESC, m.rowid DESC`,
  ).all(sessao.id);
}

export async function reimprimirMovimento(nucleo: NucleoCaixa, id: string): Promise<Resposta> {
  const sessao = sessaoAberta(nucleo);
  if (!sessao) return { ok: false, erro: 'Caixa fechado: operação indisponível' };
  // Searches the open session only, so a movement of an earlier one counts as not found.
  const movimento = movimentosDe(nucleo, sessao).find(candidato => candidato.id === id);
  if (!movimento || !['SANGRIA', 'SUPRIMENTO'].includes(movimento.tipo)) {
    return { ok: false, erro: 'Movimento não encontrado neste caixa' };
  }
  await imprimirComprovante(nucleo, movimento, movimento.observacao ?? '', true);
  // Tells that the movement was found and handed to printing, not that paper came out.
  return { ok: true, dados: null };
}
