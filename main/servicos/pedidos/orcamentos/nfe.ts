// The back office issues the NF-e of a quote; this terminal asks for it and keeps what came of it.

import type { Resposta } from '../../../../compartilhado/api';
import { acoesDoOrcamento } from '../../../../compartilhado/orcamentos';
import { preparar } from '../../../dados/conexao';
import { texto } from '../../../util/leitura';
import { temRetaguarda } from '../../ligacao-retaguarda/acesso';
import { descontoDoItem } from '../../venda/modelo';
import { lerConteudo, lerPedido, lockVivo, podeVender } from '../modelo';
import { type NucleoPedidos, recusar } from '../nucleo';
import { perguntarARetaguarda } from '../pergunta-retaguarda';
import { orcamentoParaAcao } from './comum';
import { lerLinha } from './linhas';

/**
 * How long one request to the back office may take, for both kinds of note.
 */
const TEMPO_LIMITE_MS = 60_000;
export const SEM_PAREAMENTO = 'Este caixa precisa estar pareado com a retaguarda para emitir NF-e.';

export type Emissao = Resposta<{ mensagem: string }>;

/** Bills an open quote by a note to its customer, in place of a sale. */
export async function emitirNfe(nucleo: NucleoPedidos, id: string): Promise<Emissao> {
  const trava = nucleo.travaDiaAnterior();
  if (trava) return trava;
  const lido = orcamentoParaAcao(nucleo, id);
  if (!lido.ok) return lido;
  // The note takes the place of a sale, so it asks for the same permission as sending the quote to
  // the register.
  if (!acoesDoOrcamento(lido.dados).enviarAoCaixa) {
    return recusar('Este orçamento não está em aberto para emitir NF-e.');
  }
  if (!temRetaguarda(nucleo.retaguarda)) return recusar(SEM_PAREAMENTO);
  // The row is read as well because the quote made for the screens carries neither the customer's
  // id nor the items.
  const { numero, clienteId, totalCentavos, itensJson } = lerLinha(nucleo, id)!;
  if (!clienteId) return recusar('Selecione um cliente com endereço completo antes de emitir NF-e.');
  const conteudo = lerConteudo(itensJson);
  // Items that cannot be read, an empty list and content that podeVender turns down all end here,
  // before anything is sent.
  if (!conteudo?.itens.length || !podeVender(conteudo)) {
    return recusar('Não foi possível ler os itens deste orçamento');
  }
  // The discount of each item is worked out in cents here and replaces any value that the stored
  // item has under that name.
  const itens = conteudo.itens.map(item => ({
    ...item,
    descontoCentavos: descontoDoItem(item),
  }));
  const resposta = await pedirNfe(nucleo, 'emitirNfe', { id, numero, clienteId, itens, totalCentavos });
  if (!resposta.ok) return resposta;
  // Only an authorized note ends the quote. With any other answer it stays as it is, although the
  // operator still gets the message.
  if (resposta.dados.situacao === 'AUTORIZADA') encerrar(nucleo, id);
  return { ok: true, dados: { mensagem: resposta.dados.mensagem || `NF-e do orçamento ${numero} enviada.` } };
}

interface OrcamentoDaNfe {
  id: string;
  numero: number;
  clienteId: string;
  itens: ItemDaNfe[];
  totalCentavos: number;
  /**
   * Set only for a referenced note: the key of the coupon that it refers to.
   */
  chaveReferenciada?: string;
}

interface ItemDaNfe {
  produtoId: string;
  quantidadeMilesimos: number;
  precoUnitarioCentavos: number;
  descontoCentavos: number;
}

/** What the back office says of the note, or why there is none. */
export async function pedirNfe(
  nucleo: NucleoPedidos,
  acao: 'emitirNfe' | 'emitirNfeReferenciada',
  orcamento: OrcamentoDaNfe,
): Promise<Resposta<{ situacao: string; mensagem: string }>> {
  // Callers pass items with more fields, such as descriptions, which the type lets through.
  // Copying these four keeps the rest out of the request.
  const itens = orcamento.itens.map(
    ({ produtoId, quantidadeMilesimos, precoUnitarioCentavos, descontoCentavos }) => ({
      produtoId,
      quantidadeMilesimos,
      precoUnitarioCentavos,
      descontoCentavos,
    }),
  );
  try {
    const corpo = { acao, orcamento: { ...orcamento, itens } };
    const resposta = await perguntarARetaguarda(nucleo, corpo, TEMPO_LIMITE_MS);
    // No answer at all is reported as a missing pairing; a failed request throws and is handled
    // below.
    if (!resposta) return recusar(SEM_PAREAMENTO);
    const [situacao, mensagem] = [texto(resposta.situacao), texto(resposta.mensagem)];
    // The back office has answered well, and there is still no note.
    if (situacao === 'REJEITADA') {
      return recusar(mensagem || `A SEFAZ rejeitou a NF-e do orçamento ${orcamento.numero}.`);
    }
    // situacao goes back as it came, whatever it is apart from REJEITADA, so each caller decides
    // which values change its own records.
    return { ok: true, dados: { situacao, mensagem } };
  } catch (erro) {
    // Errors become refusals here, so the callers need no try of their own and write nothing after
    // a failure.
    return recusar((erro as Error).message || 'Não foi possível falar com a retaguarda.');
  }
}

/** Not while somebody is charging it: that sale ends the quote itself. */
function encerrar(nucleo: NucleoPedidos, id: string): void {
  // Read again, because the request may have taken up to a minute and a register may have taken
  // the quote meanwhile.
  const { banco, terminalId, venda, agora } = nucleo;
  const pedido = lerPedido(banco, id);
  // A live lock counts when another terminal holds it, or when this one has the quote in its sale.
  // A lock left by this terminal without the quote on screen does not keep it open.
  const emUso =
    pedido &&
    lockVivo(pedido, agora()) &&
    (pedido.emUsoPorTerminalId !== terminalId || venda.estadoInterno().origemPedidoId === id);
  if (emUso) return;
  // The condition on status leaves a quote that was finished or discarded in the meantime
  // untouched. The lock columns are cleared along with it, and encerrado_em becomes the time of
  // billing, as there is no sale to take it from.
  preparar(
    banco,
    `UPDATE pedido_salvo SET status = 'FINALIZADO', encerrado_em = ?, em_uso_por_terminal_id = NULL,
       lock_expira_em = NULL
     WHERE id = ? AND status IN ('SALVO', 'EM_USO')`,
  ).run(agora().toISOString(), id);
}
