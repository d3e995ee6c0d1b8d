// An NF-e in a customer's name for what was already sold with a coupon: it documents the recorded sale, not the
// quote, which may have changed at the register.

import type { DadosNfeReferenciada, ItemOrcamento, Resposta } from '../../../../compartilhado/api';
import { preparar } from '../../../dados/conexao';
import { gravarConfiguracao } from '../../../dados/configuracao';
import { clientePorId } from '../../../dados/consultas';
import { apenasDigitos } from '../../../util/documento';
import { temRetaguarda } from '../../ligacao-retaguarda/acesso';
import { type NucleoPedidos, recusar } from '../nucleo';
import { orcamentoParaAcao } from './comum';
import { type Emissao, pedirNfe, SEM_PAREAMENTO } from './nfe';

/**
 * The product id is what the back office needs to bill the item; it is taken off again before the
 * items go to the screen.
 */
type ItemDoCupom = ItemOrcamento & { produtoId: string };

interface Cupom
  extends Pick<
    DadosNfeReferenciada,
    'chave' | 'nfceNumero' | 'nfceSerie' | 'autorizadaEm' | 'cpfNaNota' | 'totalCentavos'
  > {
  /**
   * These two stay inside: vendaId finds the items, and clienteId the customer to show. The picked
   * fields go to the screen unchanged.
   */
  vendaId: string;
  clienteId: string | null;
}

interface Referencia {
  numero: number;
  cupom: Cupom;
  itens: ItemDoCupom[];
}

/**
 * Both the preview and the issue start here, so the operator is shown the same sale that the note
 * will refer to. Nothing is written.
 */
function lerReferencia(nucleo: NucleoPedidos, id: string): Resposta<Referencia> {
  const { banco } = nucleo;
  const lido = orcamentoParaAcao(nucleo, id);
  if (!lido.ok) return lido;
  const { numero, situacao } = lido.dados;
  if (situacao !== 'FATURADO') {
    return recusar(
      `Orçamento ${numero} ainda não virou venda. A NF-e referenciada sai de um cupom já emitido.`,
    );
  }
  // The newest finished sale that has an authorized note with a key. A later sale without one is
  // passed over: with a keyed sale at 10:00 and a bare one at 11:30, the one of 10:00 is taken. A
  // quote can be FATURADO by the server's report alone, and then there is no row here.
  const cupom = preparar<Cupom>(
    banco,
    `SELECT v.id AS vendaId, v.cliente_id AS clienteId, v.cpf_na_nota AS cpfNaNota,
       v.total_centavos AS totalCentavos, n.chave_acesso AS chave, n.numero AS nfceNumero, n.serie AS nfceSerie,
       n.dh_autorizacao AS autorizadaEm
     FROM venda v JOIN nota_fiscal_consumidor n ON n.venda_id = v.id
     WHERE v.origem_pedido_id = ? AND v.status = 'FINALIZADA' AND n.status = 'AUTORIZADA' AND n.chave_acesso <> ''
     ORDER BY v.criada_em DESC LIMIT 1`,
  ).get(id);
  if (!cupom) {
    return recusar(
      `Orçamento ${numero} não tem NFC-e autorizada neste caixa. A NF-e referenciada precisa da chave do cupom.`,
    );
  }
  // Taken from the sale's own rows, with description, price and discount as they were sold. Items
  // cancelled during the sale are left out.
  const itens = preparar<ItemDoCupom>(
    banco,
    `SELECT produto_id AS produtoId, sequencia, codigo_produto AS codigo, descricao_snapshot AS descricao,
       unidade_sigla AS unidade, quantidade_milesimos AS quantidadeMilesimos,
       preco_unitario_centavos AS precoUnitarioCentavos, desconto_centavos AS descontoCentavos,
       total_centavos AS totalCentavos
     FROM venda_item WHERE venda_id = ? AND cancelado = 0 ORDER BY sequencia`,
  ).all(cupom.vendaId);
  return { ok: true, dados: { numero, cupom, itens } };
}

/** What the operator sees before asking for the note. */
export function dadosNfeReferenciada(nucleo: NucleoPedidos, id: string): Resposta<DadosNfeReferenciada> {
  const referencia = lerReferencia(nucleo, id);
  if (!referencia.ok) return referencia;
  const { numero, cupom, itens } = referencia.dados;
  const { vendaId: _, clienteId, ...dados } = cupom;
  // Null when the sale named no customer or this computer does not have them; the preview is still
  // given, and one can be chosen for the note.
  const cliente = clienteId ? clientePorId(nucleo.banco, clienteId) : null;
  return {
    ok: true,
    dados: {
      ...dados,
      orcamentoId: id,
      orcamentoNumero: numero,
      cliente: cliente && { id: cliente.id, nome: cliente.nome, cpfCnpj: cliente.cpfCnpj },
      itens: itens.map(({ produtoId: __, ...item }) => item),
    },
  };
}

/**
 * The customer comes from the caller and may differ from the one on the sale. All the checks run
 * before the request, so a refusal up to there has sent nothing.
 */
export async function emitirNfeReferenciada(
  nucleo: NucleoPedidos,
  id: string,
  clienteId: string,
): Promise<Emissao> {
  const { banco } = nucleo;
  const trava = nucleo.travaDiaAnterior();
  if (trava) return trava;
  const referencia = lerReferencia(nucleo, id);
  if (!referencia.ok) return referencia;
  const { numero, cupom, itens } = referencia.dados;
  if (!clienteId) return recusar('Escolha o cliente da NF-e (com CPF ou CNPJ) antes de emitir.');
  const cliente = clientePorId(banco, clienteId);
  if (!cliente) return recusar('Cliente não encontrado neste caixa.');
  // Only the presence of digits is checked here, not whether they form a valid document. A field
  // that holds just punctuation counts as empty.
  if (!apenasDigitos(cliente.cpfCnpj ?? '')) {
    return recusar(
      `O cliente ${cliente.nome} está sem CPF ou CNPJ. A NF-e precisa do documento do destinatário.`,
    );
  }
  if (!temRetaguarda(nucleo.retaguarda)) return recusar(SEM_PAREAMENTO);
  if (itens.length === 0) return recusar('Os itens do cupom não foram encontrados neste caixa.');

  // The total is that of the sale, to agree with its items; the quote's own total may be another.
  const resposta = await pedirNfe(nucleo, 'emitirNfeReferenciada', {
    id,
    numero,
    clienteId,
    itens,
    totalCentavos: cupom.totalCentavos,
    chaveReferenciada: cupom.chave,
  });
  if (!resposta.ok) return resposta;
  const { situacao, mensagem } = resposta.dados;
  // This key is what later marks the quote as having an NF-e, and any text in it counts. A draft
  // or an empty situacao is therefore not stored. REJEITADA does not get this far, since pedirNfe
  // turns it into a refusal.
  if (situacao && situacao !== 'RASCUNHO') {
    gravarConfiguracao(banco, `orcamentoNfeEmitida:${id}`, situacao);
  }
  return {
    ok: true,
    dados: { mensagem: mensagem || `NF-e referenciada ao cupom do orçamento ${numero} enviada.` },
  };
}
