// The receipt on the printer that the store chose for it.

import type { FormatoImpressao } from '../../../compartilhado/impressao-documentos';
import { lerConfiguracao } from '../../dados/configuracao';
import { detalheProduto, listarFinalizadoras } from '../../dados/consultas';
import { lerMargemSuperiorFx890 } from '../documentos/config-dav';
import { lerLojaDoDav } from '../documentos/loja-impressa';
import { documentoDaVenda, type VendaParaDocumento } from '../documentos/pagina/documento-dav';
import { htmlDoDav } from '../documentos/pagina/documento-dav-html';
import { COLUNAS_TERMICA_WINDOWS, htmlTermicaWindows } from '../documentos/pagina/pagina-texto';
import { imprimirNoDestino } from '../documentos/saida';
import { quebrarEmLinhas } from '../documentos/termico/texto-termico';
import { dadosDoClienteParaCupom, montarCupomTermico, type VendaImpressa } from './comprovantes';
import type { NucleoVenda } from './nucleo';

/**
 * Signed-for text that callers can pass as confissao; nothing in this module adds it to a receipt
 * by itself.
 */
export const CONFISSAO_DE_DIVIDA =
  'Reconheço a exatidão desta compra e me comprometo a pagar o valor acima nos vencimentos indicados.';

export interface OpcoesDoCupom {
  /**
   * Only the page formats print it; the text for TERMICA_WINDOWS is built without a title.
   */
  titulo: string;
  confissao?: string;
  /** Null when a tax note tells of the sale already. */
  termica: (() => void) | null;
}

/** Waits for the printer: whoever sells must know whether the receipt came out. */
export function imprimirCupom(
  nucleo: NucleoVenda,
  venda: VendaImpressa,
  { titulo, confissao, termica }: OpcoesDoCupom,
): Promise<void> {
  // Page and thermal copy go over as callbacks, so nothing is laid out here: paginaDoCupom runs
  // only when it is called with a format.
  return imprimirNoDestino(nucleo.banco, nucleo, {
    documento: 'CUPOM',
    rotulo: `cupom da venda ${venda.numeroLocal}`,
    pagina: formato => paginaDoCupom(nucleo, venda, formato, titulo, confissao),
    // With a null callback this prints nothing, which is why the notice below mentions the thermal
    // printer only when there is a callback.
    termica: () => termica?.(),
    aviso: motivo =>
      `Não foi possível imprimir o cupom da venda na impressora do Windows: ${motivo}.${termica ? ' Saiu na térmica.' : ''}`,
    termicaSeFalhar: true,
  });
}

function paginaDoCupom(
  nucleo: NucleoVenda,
  venda: VendaImpressa,
  formato: FormatoImpressao,
  titulo: string,
  confissao = '',
): string {
  // Fixed-width text: the confession has to be broken at the same number of columns as the receipt
  // it follows.
  if (formato === 'TERMICA_WINDOWS') {
    const texto = montarCupomTermico(nucleo, venda, false, COLUNAS_TERMICA_WINDOWS);
    return htmlTermicaWindows([texto, ...quebrarEmLinhas(confissao, COLUNAS_TERMICA_WINDOWS)].join('\n'));
  }
  const documento = documentoDaVenda({ ...complementosDoCupom(nucleo, venda), titulo, confissao });
  return htmlDoDav(documento, formato, lerMargemSuperiorFx890(nucleo.banco));
}

function complementosDoCupom(nucleo: NucleoVenda, venda: VendaImpressa): Omit<VendaParaDocumento, 'titulo'> {
  const { banco } = nucleo;
  // The operator goes to the document as vendedor. documentoHistorico is named only to keep it out
  // of base, and so out of the page data.
  const { operador: vendedor, documentoHistorico: _, ...base } = venda;
  const cliente = dadosDoClienteParaCupom(nucleo, venda);
  // A product on several lines is looked up once: lines of p1, p2 and p1 give two lookups.
  const ids = [...new Set(venda.itens.map(item => item.produtoId))];
  // The code of a payment form is its place in the list, counted from 1, so it shifts when
  // listarFinalizadoras answers in another order or with other forms.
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
        // Either half may be missing; the filter then leaves the other one without a stray space.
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
