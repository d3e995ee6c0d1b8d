// What a finished sale prints, and where.

import { motivoDoErro } from '../documentos/fila-segundo-plano';
import { vaiParaTermica } from '../documentos/saida';
import { montarCupomTermico, tituloDoCupom, type VendaImpressa } from './comprovantes';
import { CONFISSAO_DE_DIVIDA, imprimirCupom } from './cupom-no-destino';
import type { NucleoVenda } from './nucleo';

export interface VendaAImprimir extends VendaImpressa {
  /** Its receipt waits for the thermal printer since the sale was written. */
  cupomGuardado: boolean;
}

/**
 * Part of the sale's transaction: a power cut must leave no sale without its receipt, or the operator would
 * ring it up again. False when it goes elsewhere, or can't be written: no sale fails for that.
 */
export function guardarCupom(nucleo: NucleoVenda, venda: VendaImpressa): boolean {
  let texto: string;
  try {
    if (!vaiParaTermica(nucleo.banco, 'CUPOM', nucleo)) return false;
    texto = montarCupomTermico(nucleo, venda, false);
  } catch (erro) {
    console.error(`O cupom da venda ${venda.numeroLocal} não foi montado com ela:`, erro);
    return false;
  }
  nucleo.impressao.guardar(tituloDoCupom(venda), texto);
  return true;
}

/** Never fails. The issuer prints an issued note by itself; what is owed is signed for in any case. */
export async function imprimirVenda(
  nucleo: NucleoVenda,
  venda: VendaAImprimir,
  temNota: boolean,
): Promise<void> {
  const aPrazo = venda.pagamentos.some(pagamento => pagamento.tipo === 'PRAZO');
  try {
    if (aPrazo || !temNota) {
      await imprimirCupom(nucleo, venda, {
        ...(aPrazo
          ? { titulo: 'COMPROVANTE DE VENDA A PRAZO', confissao: CONFISSAO_DE_DIVIDA }
          : { titulo: 'CUPOM DE VENDA' }),
        termica: temNota ? null : () => guardarSeFalta(nucleo, venda),
      });
    }
  } catch (erro) {
    console.error(`O cupom da venda ${venda.numeroLocal} não saiu:`, erro);
  }
  const { origemPedidoId } = venda.resumo;
  if (aPrazo && origemPedidoId) await imprimirDav(nucleo, origemPedidoId);
}

function guardarSeFalta(nucleo: NucleoVenda, venda: VendaAImprimir): void {
  if (venda.cupomGuardado) return;
  nucleo.impressao.guardar(tituloDoCupom(venda), montarCupomTermico(nucleo, venda, false));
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
