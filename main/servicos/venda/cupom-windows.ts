// The receipt on a printer of Windows, for the stores that chose one.

import { decidirSaida } from '../../../compartilhado/impressao-documentos';
import { lerConfiguracao } from '../../dados/configuracao';
import { detalheProduto, listarFinalizadoras } from '../../dados/consultas';
import { lerLojaDoDav, lerMargemSuperiorFx890, papelDoDav } from '../documentos/config-dav';
import { lerDestino } from '../documentos/destinos-impressao';
import { motivoDoErro } from '../documentos/fila-segundo-plano';
import { documentoDaVenda, type VendaParaDocumento } from '../documentos/pagina/documento-dav';
import { htmlDoDav } from '../documentos/pagina/documento-dav-html';
import { COLUNAS_TERMICA_WINDOWS, htmlTermicaWindows } from '../documentos/pagina/pagina-texto';
import { quebrarEmLinhas } from '../documentos/termico/texto-termico';
import { dadosDoClienteParaCupom, montarCupomTermico, type VendaImpressa } from './comprovantes';
import type { NucleoVenda } from './nucleo';

export const CONFISSAO_DE_DIVIDA =
  'Reconheço a exatidão desta compra e me comprometo a pagar o valor acima nos vencimentos indicados.';

/**
 * The title is used only by the page formats, since the text for TERMICA_WINDOWS is built without
 * one.
 */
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
  // Choosing the output, building the page and printing all stand inside the try, so a failure in
  // any of them ends as a notice and a false.
  const { banco, imprimirDocumento, avisarImpressao } = nucleo;
  try {
    const saida = decidirSaida(lerDestino(banco, 'CUPOM'));
    // The notice does not end the method: the next line answers false, and the caller may still
    // print elsewhere.
    if (saida.via === 'SEM_IMPRESSORA') avisarImpressao(saida.aviso);
    // Also false when the core was given no imprimirDocumento, whatever printer is set.
    if (saida.via !== 'WINDOWS' || !imprimirDocumento) return false;
    const { impressora, formato } = saida;
    let html: string;
    // This format takes text of a fixed number of columns, and the confession is wrapped to the
    // same width. The other formats get the full document, with the title and the upper margin
    // from the settings.
    if (formato === 'TERMICA_WINDOWS') {
      const texto = montarCupomTermico(nucleo, venda, false, COLUNAS_TERMICA_WINDOWS);
      const assinar = quebrarEmLinhas(confissao ?? '', COLUNAS_TERMICA_WINDOWS);
      html = htmlTermicaWindows([texto, ...assinar].join('\n'));
    } else {
      const documento = documentoDaVenda({ ...complementosDoCupom(nucleo, venda), titulo, confissao });
      html = htmlDoDav(documento, formato, lerMargemSuperiorFx890(banco));
    }
    const rotulo = `cupom da venda ${venda.numeroLocal}`;
    // It has to be awaited here: a promise returned as it is would reject outside the try, and the
    // caller would get an error instead of false.
    await imprimirDocumento(html, { impressora, papel: papelDoDav(formato), rotulo });
    return true;
  } catch (erro) {
    avisarImpressao(
      `Não foi possível imprimir o cupom da venda na impressora do Windows: ${motivoDoErro(erro)}.${termicaDepois ? ' Saiu na térmica.' : ''}`,
    );
    return false;
  }
}

function complementosDoCupom(nucleo: NucleoVenda, venda: VendaImpressa): Omit<VendaParaDocumento, 'titulo'> {
  const { banco } = nucleo;
  // Takes documentoHistorico out of what is spread into the document, and passes the operator on
  // as vendedor.
  const { operador: vendedor, documentoHistorico: _, ...base } = venda;
  const cliente = dadosDoClienteParaCupom(nucleo, venda);
  // The set spares a second lookup when a product stands on more than one line.
  const ids = [...new Set(venda.itens.map(item => item.produtoId))];
  // Payment forms are numbered 1, 2, 3 in the order of listarFinalizadoras; the number is not
  // stored with the form.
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
        // Address and position in one text; a missing half leaves no space behind.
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
