/*
 * Prints a saved order or quote, or shows its text beforehand. imprimir sends a sold order to the
 * sale's own receipt reprint unless a quote is asked for; otherwise it reads the order, less any
 * returns, and makes one text that serves both as thermal paper and as answer. Plain orders go
 * straight to the thermal printer, while quotes go to the configured destination, for which
 * paginaDoPedido builds the page. Trouble with returns or with that destination reaches the
 * operator as a notice and does not turn the answer into a refusal.
 */
import type { Resposta } from '../../../compartilhado/api';
import type { FormatoImpressao } from '../../../compartilhado/impressao-documentos';
import { nomeDaFormaComParcelas } from '../../../compartilhado/parcelas';
import { lerConfigDav } from '../documentos/config-dav';
import { motivoDoErro } from '../documentos/fila-segundo-plano';
import { lerLojaDoDav } from '../documentos/loja-impressa';
import type { DocumentoDav } from '../documentos/pagina/documento-dav';
import { htmlDoDav } from '../documentos/pagina/documento-dav-html';
import { htmlTermicaWindows } from '../documentos/pagina/pagina-texto';
import { imprimirNoDestino } from '../documentos/saida';
import { devolvidos } from './devolucao/devolvidos';
import { lerPedido } from './modelo';
import { type NucleoPedidos, recusar } from './nucleo';
import { lerPedidoParaImpressao, type PedidoParaImpressao, textoDoPedido } from './texto';

/**
 * Everything is off by default. comoDav and recemVendido matter for a sold order alone, naTermica
 * for a quote.
 */
export interface OpcoesImpressaoPedido {
  /** A billed order prints as a quote to sign, less what came back, instead of its receipt. */
  comoDav?: boolean;
  /** On this register's thermal printer, wherever quotes usually go. */
  naTermica?: boolean;
  /** Nothing can have come back yet, and the customer waits to sign. */
  recemVendido?: boolean;
}

export async function imprimir(
  nucleo: NucleoPedidos,
  id: string,
  { comoDav = false, naTermica = false, recemVendido = false }: OpcoesImpressaoPedido = {},
): Promise<Resposta<{ impressao: string }>> {
  // An unknown id gives undefined here, counts as not sold and is refused below, when the order is
  // read for printing.
  const faturado = lerPedido(nucleo.banco, id)?.status === 'FINALIZADO';
  if (faturado && !comoDav) return nucleo.venda.reimprimirDoPedido(id);
  // The back office is asked just for sold orders reprinted as quotes: an unsold one has no
  // returns, and right after the sale the wait would be for nothing.
  const voltaram = faturado && !recemVendido ? await devolvidosOuAviso(nucleo, id) : [];
  const pedido = lerPedidoParaImpressao(nucleo, id, voltaram);
  if (!pedido) return recusar('Pedido não encontrado');
  const texto = textoDoPedido(nucleo, pedido);
  const rotulo = `${pedido.dav ? 'DAV' : 'Pedido'} ${pedido.numero}`;
  // A function, because the text is either printed here directly or handed to imprimirNoDestino,
  // which decides whether it is needed.
  const termica = () => nucleo.impressao.guardar(rotulo, texto);
  if (!pedido.dav || naTermica) {
    termica();
  } else {
    await imprimirNoDestino(nucleo.banco, nucleo.impressaoWindows, {
      documento: 'DAV',
      rotulo,
      // Built on request, since the format is known once the destination has been read.
      pagina: formato => paginaDoPedido(nucleo, pedido, texto, formato),
      termica,
      aviso: motivo => mensagemDeFalhaDoDav(pedido.numero, motivo),
      termicaSeFalhar: false,
    });
  }
  // ok means that the text was made and handed on, not that paper came out: a queued page can
  // still fail later and is then reported through aviso.
  return { ok: true, dados: { impressao: texto } };
}

/** What would be printed. */
export function visualizar(nucleo: NucleoPedidos, id: string): Resposta<{ impressao: string }> {
  // No returns are passed, so a sold order is shown with the amounts of the whole sale.
  const pedido = lerPedidoParaImpressao(nucleo, id);
  if (!pedido) return recusar('Pedido não encontrado');
  return { ok: true, dados: { impressao: textoDoPedido(nucleo, pedido) } };
}

async function devolvidosOuAviso(nucleo: NucleoPedidos, id: string) {
  const resposta = await devolvidos(nucleo, id);
  if (resposta.ok) return resposta.dados;
  nucleo.impressaoWindows?.avisarImpressao(
    `Não deu para conferir devoluções na retaguarda (${motivoDoErro(resposta.erro)}). O DAV saiu com os valores da venda.`,
  );
  // An empty list takes nothing off, so the quote prints in full, as the notice says.
  return [];
}

function paginaDoPedido(
  nucleo: NucleoPedidos,
  pedido: PedidoParaImpressao,
  texto: string,
  formato: FormatoImpressao,
): string {
  // A thermal printer under Windows gets the very text of the receipt, wrapped in a page; the
  // other formats are laid out from the order's data.
  if (formato === 'TERMICA_WINDOWS') return htmlTermicaWindows(texto);
  const { validadeDias, margemSuperiorFx890Mm } = lerConfigDav(nucleo.banco);
  return htmlDoDav(documentoDoPedido(nucleo, pedido, validadeDias), formato, margemSuperiorFx890Mm);
}

function mensagemDeFalhaDoDav(numero: number, motivo: string): string {
  return `A impressão do DAV ${numero} não saiu: ${motivo}. Reimprima pela lista de orçamentos.`;
}

function documentoDoPedido(
  { banco }: NucleoPedidos,
  pedido: PedidoParaImpressao,
  validadeDias: number,
): DocumentoDav {
  const { numero, vendedor, terminal, criadoEm, totalCentavos, cliente, forma, entregaObservacao } = pedido;
  // Without a delivery note this stays empty and the filter below drops it, so no stray bar is
  // printed. "Com cuidado" with the note "Portão azul" becomes "Com cuidado | Entrega: Portão
  // azul".
  const entrega = entregaObservacao && `Entrega: ${entregaObservacao}`;
  // The delivery address of the order wins over the customer's registered one; with neither, the
  // field is left blank. Missing product codes become null, and missing units an empty text.
  return {
    numero,
    vendedor,
    terminal,
    cliente: pedido.clienteNome,
    clienteCodigo: cliente?.codigo ?? null,
    apelido: pedido.apelido,
    criadoEm,
    itens: pedido.itens.map(item => ({
      sequencia: item.sequencia,
      codigo: item.codigoProduto ?? null,
      descricao: item.descricao,
      unidade: item.unidadeSigla ?? '',
      quantidadeMilesimos: item.quantidadeMilesimos,
      precoUnitarioCentavos: item.precoUnitarioCentavos,
    })),
    totalCentavos,
    validadeDias,
    observacao: [pedido.observacao, entrega].filter(Boolean).join(' | '),
    formaPagamento: forma ? nomeDaFormaComParcelas(forma) : '',
    clienteEndereco: pedido.entregaEndereco || cliente?.enderecoTexto?.trim() || '',
    clienteDocumento: pedido.clienteDocumento,
    loja: lerLojaDoDav(banco),
  };
}
