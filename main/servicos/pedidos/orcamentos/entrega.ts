/*
 * Records how the delivery of a counter quote stands, on the computer that keeps the store's
 * quotes, and offers the names of active operators as suggestions. A change has to pass the checks
 * on session, computer, quote and input before anything is written, and a failed check comes back
 * as a refusal. The row and its event are then written in one transaction, and the caller gets the
 * quote as read again afterwards.
 */
import type { Orcamento, Resposta } from '../../../../compartilhado/api';
import {
  type EntregaInformada,
  normalizarEntrega,
  podeDesmarcarEntrega,
  podeMarcarEntrega,
  tipoEventoEntrega,
} from '../../../../compartilhado/entrega';
import { type Banco, emTransacao, preparar } from '../../../dados/conexao';
import { comoRegistro } from '../../../util/leitura';
import { vendaDoOrcamento } from '../devolucao/formas';
import { lerPedido } from '../modelo';
import { type NucleoPedidos, recusar } from '../nucleo';
import { orcamentoParaAcao } from './comum';
import { orcamentosDaLoja } from './linhas';

export function registrarEntrega(
  nucleo: NucleoPedidos,
  id: string,
  entrada: EntregaInformada,
): Resposta<Orcamento> {
  const { banco, fila, agora } = nucleo;
  if (!nucleo.sessao.atual()) return recusar('Nenhum operador autenticado');
  // A change on a counter would reach neither the store server nor the back office.
  if (!orcamentosDaLoja(nucleo)) {
    return recusar('A entrega é marcada no caixa do balcão, que guarda os orçamentos da loja.');
  }
  const lido = orcamentoParaAcao(nucleo, id);
  if (!lido.ok) return lido;
  const { numero, situacao, entrega: atual } = lido.dados;
  if (!podeMarcarEntrega(situacao)) {
    return recusar(`Orçamento ${numero} está cancelado: não há entrega a marcar.`);
  }
  const normalizada = normalizarEntrega(comoRegistro(entrada));
  if (!normalizada.ok) return normalizada;
  const nova = normalizada.dados;
  if (nova.situacao === 'SEM_ENTREGA' && !podeDesmarcarEntrega(atual.situacao)) {
    return recusar('Não é possível desmarcar a entrega: o pedido já saiu para entrega ou foi entregue.');
  }
  // Saving the same four values again gives back the quote as read, with no new change time and no
  // second event. One differing field, such as another entregador under the same situacao, is
  // enough to go on.
  const campos = ['situacao', 'entregador', 'observacao', 'endereco'] as const;
  if (campos.every(campo => nova[campo] === atual[campo])) return lido;

  const alteradaEm = agora().toISOString();
  emTransacao(banco, () => {
    preparar(
      banco,
      `UPDATE pedido_salvo SET entrega_situacao = @situacao, entrega_entregador = @entregador,
         entrega_observacao = @observacao, entrega_endereco = @endereco, entrega_alterada_em = @alteradaEm
       WHERE id = @id`,
    ).run({ ...nova, alteradaEm, id });
    // Queued inside the transaction, so that a change is not stored without its event. The type
    // depends on the step from the old situacao to the new one, hence atual must come from before
    // the UPDATE.
    fila.enfileirar(tipoEventoEntrega(atual.situacao, nova.situacao), {
      orcamentoId: id,
      numero,
      vendaId: vendaDoOrcamento(banco, id),
      clienteId: lerPedido(banco, id)?.clienteId ?? null,
      ...nova,
      alteradaEm,
    });
  });
  return orcamentoParaAcao(nucleo, id);
}

export function entregadoresSugeridos(banco: Banco): string[] {
  return preparar<{ nome: string }>(
    banco,
    'SELECT nome FROM usuario_operador WHERE ativo = 1 ORDER BY codigo_operador',
  )
    .all()
    .map(({ nome }) => nome);
}
