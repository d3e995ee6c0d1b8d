// The receipt on a printer of Windows, for the stores that chose one.

import {
  decidirSaida,
  type FormatoImpressao,
  formatoValido,
} from '../../../compartilhado/impressao-documentos';
import { lerConfiguracao } from '../../dados/configuracao';
import { detalheProduto, listarFinalizadoras } from '../../dados/consultas';
import { type DadosDaLoja, lerLojaDoDav } from '../config-dav';
import { dadosDoClienteParaCupom, montarCupomTermico, type VendaImpressa } from './comprovantes';
import type { NucleoVenda } from './nucleo';

export const CONFISSAO_DE_DIVIDA =
  'Reconheço a exatidão desta compra e me comprometo a pagar o valor acima nos vencimentos indicados.';

/** A sale as the layouts for Windows printers need it. */
export interface VendaParaDocumento
  extends Pick<VendaImpressa, 'numeroLocal' | 'criadaEm' | 'itens' | 'pagamentos' | 'resumo' | 'terminal'> {
  vendedor: string;
  titulo: string;
  confissao?: string;
  mensagem: string;
  loja: DadosDaLoja | null;
  clienteCodigo: number | null;
  clienteApelido: string | null;
  clienteDocumento: string;
  clienteEndereco: string;
  /** By product id. */
  produtos: Record<string, { alternativo: string; marca: string; local: string }>;
  /** The position of each payment form in the store's list, from 1. */
  codigosFinalizadora: Record<string, number>;
}

/** How a receipt becomes a page; whoever lays documents out provides it. */
export interface PaginasDoCupom {
  daVenda(venda: VendaParaDocumento, formato: FormatoImpressao): string;
  doTextoTermico(texto: string): string;
  papel(formato: FormatoImpressao): unknown;
}

export interface OpcoesCupomWindows {
  titulo: string;
  confissao?: string;
  /** The caller prints on the thermal printer when this fails: only then may the notice say so. */
  termicaDepois: boolean;
}

/** Never fails. False when nothing came out there. */
export async function imprimirCupomPeloWindows(
  nucleo: NucleoVenda,
  venda: VendaImpressa,
  { titulo, confissao, termicaDepois }: OpcoesCupomWindows,
): Promise<boolean> {
  const { banco, imprimirDocumento, paginasDoCupom: paginas, avisarImpressao } = nucleo;
  try {
    const saida = decidirSaida({
      documento: 'CUPOM',
      formato: formatoValido(lerConfiguracao(banco, 'cupomImpressao', 'TERMICA')),
      impressora: lerConfiguracao(banco, 'cupomImpressora', ''),
    });
    if (saida.via === 'SEM_IMPRESSORA') avisarImpressao(saida.aviso);
    if (saida.via !== 'WINDOWS' || !imprimirDocumento || !paginas) return false;
    const { impressora, formato } = saida;
    let html: string;
    if (formato === 'TERMICA_WINDOWS') {
      const texto = montarCupomTermico(nucleo, venda, false);
      html = paginas.doTextoTermico(confissao ? `${texto}\n${confissao}` : texto);
    } else {
      html = paginas.daVenda({ ...complementosDoCupom(nucleo, venda), titulo, confissao }, formato);
    }
    await imprimirDocumento(html, { impressora, papel: paginas.papel(formato) });
    return true;
  } catch (erro) {
    const motivo = (erro instanceof Error && erro.message) || 'a impressora recusou';
    avisarImpressao(
      `Não foi possível imprimir o cupom da venda na impressora do Windows: ${motivo}.${termicaDepois ? ' Saiu na térmica.' : ''}`,
    );
    return false;
  }
}

function complementosDoCupom(nucleo: NucleoVenda, venda: VendaImpressa): Omit<VendaParaDocumento, 'titulo'> {
  const { banco } = nucleo;
  const { operador: vendedor, documentoHistorico: _, ...base } = venda;
  const cliente = dadosDoClienteParaCupom(nucleo, venda);
  const ids = [...new Set(venda.itens.map(item => item.produtoId))];
  return {
    ...base,
    vendedor,
    loja: lerLojaDoDav(banco),
    clienteCodigo: cliente.codigo,
    clienteApelido: cliente.apelido,
    clienteDocumento: cliente.documento,
    clienteEndereco: cliente.endereco,
    produtos: Object.fromEntries(
      ids.map(id => {
        const produto = detalheProduto(banco, id);
        const local = [produto?.enderecoProduto, produto?.posicaoProduto].filter(Boolean).join(' ');
        return [
          id,
          { alternativo: produto?.codigosBarras[0] ?? '', marca: produto?.marca?.trim() ?? '', local },
        ];
      }),
    ),
    codigosFinalizadora: Object.fromEntries(listarFinalizadoras(banco).map(({ id }, i) => [id, i + 1])),
    mensagem: lerConfiguracao(banco, 'cupomMensagem', '').trim(),
  };
}
