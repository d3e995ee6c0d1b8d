// What a finished sale prints, and where.

import { motivoDoErro } from '../documentos/fila-segundo-plano';
import { montarCupomTermico, type VendaImpressa } from './comprovantes';
import { CONFISSAO_DE_DIVIDA, imprimirCupomPeloWindows } from './cupom-windows';
import type { NucleoVenda } from './nucleo';

/** Never fails. The issuer prints an issued note by itself; what is owed is signed for in any case. */
export async function imprimirVenda(
  nucleo: NucleoVenda,
  venda: VendaImpressa,
  temNota: boolean,
): Promise<void> {
  const aPrazo = venda.pagamentos.some(pagamento => pagamento.tipo === 'PRAZO');
  try {
    if (aPrazo || !temNota) await imprimirCupom(nucleo, venda, aPrazo, temNota);
  } catch (erro) {
    console.error(`O cupom da venda ${venda.numeroLocal} não saiu:`, erro);
  }
  const { origemPedidoId } = venda.resumo;
  if (aPrazo && origemPedidoId) await imprimirDav(nucleo, origemPedidoId);
}

async function imprimirCupom(
  nucleo: NucleoVenda,
  venda: VendaImpressa,
  aPrazo: boolean,
  temNota: boolean,
): Promise<void> {
  const saiu = await imprimirCupomPeloWindows(nucleo, venda, {
    ...(aPrazo
      ? { titulo: 'COMPROVANTE DE VENDA A PRAZO', confissao: CONFISSAO_DE_DIVIDA }
      : { titulo: 'CUPOM DE VENDA' }),
    termicaDepois: !temNota,
  });
  if (saiu || temNota) return;
  await nucleo.impressao.imprimir(
    `Cupom da venda ${venda.numeroLocal}`,
    montarCupomTermico(nucleo, venda, false),
  );
}

async function imprimirDav({ imprimirDavDoPedido, avisarImpressao }: NucleoVenda, pedidoId: string) {
  try {
    await imprimirDavDoPedido?.(pedidoId);
  } catch (erro) {
    avisarImpressao(
      `A venda foi concluída, mas o DAV não saiu na impressora do DAV: ${motivoDoErro(erro)}. Use Reimprimir DAV nos três pontinhos.`,
    );
  }
}
