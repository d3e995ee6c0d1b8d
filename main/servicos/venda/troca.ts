// The new sale of an exchange, rung up beside the sale that the operator has open.

import type { Resposta, ResultadoFinalizacao } from '../../../compartilhado/api';
import { formatarReais } from '../../../compartilhado/dinheiro';
import { ID_CREDITO_DEVOLUCAO, NOME_CREDITO_DEVOLUCAO } from '../../../compartilhado/tipos';
import { finalizadoraPorId } from '../../dados/consultas';
import { uuidV7 } from '../../util/identificadores';
import { lerEstado } from './estado';
import { finalizar } from './finalizacao';
import { lancarProduto } from './lancamento';
import { vendaVazia } from './modelo';
import type { NucleoVenda } from './nucleo';
import { adicionarPagamento, vincularCliente } from './pagamentos';
import { recusar } from './recusas';

export interface EntradaTroca {
  clienteId: string | null;
  itens: { produtoId: string; quantidadeMilesimos: number }[];
  creditoCentavos: number;
  formaComplementoId: string | null;
}

export async function venderTroca(
  nucleo: NucleoVenda,
  entrada: EntradaTroca,
): Promise<Resposta<ResultadoFinalizacao>> {
  if (entrada.itens.length === 0) return recusar('Nenhum item na troca.');
  await nucleo.finalizacaoEmCurso;
  // A record of its own: whatever happens here, the operator's sale is never touched.
  const troca: NucleoVenda = {
    ...nucleo,
    venda: vendaVazia(),
    decisaoProdutoRepetido: null,
    alvoPrecoBalcao: null,
    precoPendenteBalcao: null,
    finalizacaoEmCurso: null,
  };
  if (entrada.clienteId) {
    const vinculado = vincularCliente(troca, entrada.clienteId);
    if (!vinculado.ok) return vinculado;
  }
  for (const { produtoId, quantidadeMilesimos } of entrada.itens) {
    const lancado = lancarProduto(troca, produtoId, quantidadeMilesimos);
    if (!lancado.ok) return lancado;
  }
  const { totalCentavos } = lerEstado(troca);
  const credito = Math.min(Math.max(0, entrada.creditoCentavos), totalCentavos);
  if (credito > 0) lancarCredito(troca, credito);
  const diferenca = totalCentavos - credito;
  if (diferenca > 0) {
    if (!entrada.formaComplementoId) {
      return recusar('A diferença da troca precisa de uma forma de pagamento.');
    }
    // The office may credit less than the screen said. Nobody would be charged for the rest without a code.
    const forma = finalizadoraPorId(nucleo.banco, entrada.formaComplementoId);
    if (forma?.pixDinamico) {
      return recusar(
        `A diferença de ${formatarReais(diferenca)} em ${forma.nome} precisa do QR Code. Venda os produtos novos na tela de venda.`,
      );
    }
    const pago = adicionarPagamento(troca, {
      finalizadoraId: entrada.formaComplementoId,
      valorCentavos: diferenca,
      valorRecebidoCentavos: diferenca,
    });
    if (!pago.ok) return pago;
  }
  return finalizar(troca, {});
}

/** Not a form of the register: it brings no money, so it goes around the tests of those. */
function lancarCredito({ venda }: NucleoVenda, valorCentavos: number): void {
  venda.pagamentos = [
    {
      id: uuidV7(),
      finalizadoraId: ID_CREDITO_DEVOLUCAO,
      finalizadoraNome: NOME_CREDITO_DEVOLUCAO,
      tipo: 'OUTRO',
      valorCentavos,
      valorRecebidoCentavos: valorCentavos,
      trocoCentavos: 0,
      parcelas: 1,
      primeiroVencimento: null,
      intervaloDias: null,
      bandeira: null,
      nsu: null,
      autorizacao: null,
      cobrancaPixId: null,
    },
  ];
}
