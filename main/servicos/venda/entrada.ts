// What the scanner or the operator enters: an optional quantity, then a scale label, a barcode or a code.

import type { EntradaLancada, Produto, Resposta } from '../../../compartilhado/api';
import { fecharEtiquetaPorValor } from '../../../compartilhado/dinheiro';
import { decodificarEtiqueta, type LeituraEtiqueta } from '../../../compartilhado/etiqueta-balanca';
import { lerConfiguracao } from '../../dados/configuracao';
import {
  ingredientesDeVenda,
  mascarasBalanca,
  produtoPorCodigoBalanca,
  produtoPorCodigoBarras,
  produtoPorCodigoInterno,
  produtoPorId,
} from '../../dados/consultas';
import { conferirEstoque, quantidadeDoProdutoNaVenda } from './estoque';
import { lancarProduto } from './lancamento';
import type { NucleoVenda } from './nucleo';
import { exigirPesoManual, quantidadeCabe } from './quantidade';
import { recusar } from './recusas';

/** How far a value label's price may stray before it is marked, in hundredths of a point. */
const TOLERANCIA_ETIQUETA_PADRAO = 100;

/**
 * Matches a typed multiplier such as "3*1" or "0,250x789". Up to three decimals fit, because
 * quantities are kept in thousandths; with a fourth one nothing matches and the whole text is
 * taken as the code.
 */
const COM_QUANTIDADE = /^([0-9]+)(?:[.,]([0-9]{1,3}))?\s*[*xX]\s*(\S+)$/;

interface Entrada {
  codigo: string;
  quantidadeMilesimos: number;
  digitada: boolean;
}

function lerEntrada(texto: string): Entrada {
  const partes = COM_QUANTIDADE.exec(texto);
  if (!partes) return { codigo: texto, quantidadeMilesimos: 1000, digitada: false };
  const [, inteiros, decimais = '', codigo = ''] = partes;
  // Padding the decimals and joining the digits gives thousandths without floating point: "1,5*7"
  // becomes "1" and "500", so 1500.
  return { codigo, quantidadeMilesimos: Number(`${inteiros}${decimais.padEnd(3, '0')}`), digitada: true };
}

/**
 * The order of the steps matters: a scale label is tried before any product lookup, stock is
 * checked before the typed weight, and lancarProduto comes last. Each refusal ends the call before
 * anything is added to the sale.
 */
export function lancarEntrada(
  nucleo: NucleoVenda,
  texto: string,
  liberacaoId?: string | null,
  precoBalcaoId?: string | null,
  produtoId?: string | null,
): Resposta<EntradaLancada> {
  const limpo = texto.trim();
  if (!limpo) return recusar('Digite ou bipe um código');
  const { codigo, quantidadeMilesimos, digitada } = lerEntrada(limpo);
  if (quantidadeMilesimos <= 0) return recusar('Quantidade inválida');

  const etiqueta = decodificarEtiqueta(codigo, mascarasBalanca(nucleo.banco));
  // From here the label decides the quantity; neither the typed one nor the price and product ids
  // are handed on.
  if (etiqueta.ok) return lancarEtiqueta(nucleo, etiqueta.leitura);
  // Never an ordinary code: a misread label would sell some other product.
  if (etiqueta.motivo === 'DIGITO_VERIFICADOR') return recusar(etiqueta.mensagem);

  // Picked from a list: the same code may also be another product's barcode.
  const produto = produtoId ? produtoPorId(nucleo.banco, produtoId) : acharProduto(nucleo, codigo);
  if (!produto) return recusar(`Produto ${codigo} não encontrado`);
  if (!quantidadeCabe(quantidadeMilesimos, produto.precoVendaCentavos)) return recusar('Quantidade inválida');

  // Asked before the typed weight, so that the operator isn't sent for a release that can't help. A
  // product sold through its ingredients never leaves the stock itself.
  if (ingredientesDeVenda(nucleo.banco, produto.id).length === 0) {
    // The check looks at the whole sale, not at this entry alone: with 2000 already in it, an
    // entry of 1000 is tested as 2000 to 3000.
    const antes = quantidadeDoProdutoNaVenda(nucleo, produto.id);
    const depois = antes + quantidadeMilesimos;
    const { recusa } = conferirEstoque(nucleo, produto, antes, depois, produto.precoVendaCentavos);
    if (recusa) return recusa;
  }
  const { pesoLiberado } = nucleo;
  // An earlier release of a typed weight counts again only for the same product, the same quantity
  // and the same operator session.
  const jaLiberado =
    pesoLiberado?.produtoId === produto.id &&
    pesoLiberado.quantidadeMilesimos === quantidadeMilesimos &&
    pesoLiberado.sessao === nucleo.sessao.atual();
  // Cleared before the sale is tried, so the release serves one further attempt and can't linger
  // for a later entry.
  nucleo.pesoLiberado = null;
  const pesoDigitado = produto.pesavel && digitada;
  if (pesoDigitado && !jaLiberado) {
    const alvo = { ...produto, itemId: null, precoUnitarioCentavos: produto.precoVendaCentavos };
    const recusa = exigirPesoManual(nucleo, alvo, quantidadeMilesimos, liberacaoId);
    if (recusa) return recusa;
  }
  const resposta = lancarProduto(nucleo, produto.id, quantidadeMilesimos, { precoBalcaoId });
  // The release was already given when lancarProduto answered that the product is repeated.
  // Remembering it spares the operator a second release when the same entry is sent again.
  if (pesoDigitado && !resposta.ok && resposta.produtoRepetido) {
    nucleo.pesoLiberado = { produtoId: produto.id, quantidadeMilesimos, sessao: nucleo.sessao.atual() };
  }
  return resposta;
}

/**
 * A barcode wins over an internal code with the same digits.
 */
function acharProduto({ banco }: NucleoVenda, codigo: string): Produto | null {
  const peloCodigoDeBarras = produtoPorCodigoBarras(banco, codigo);
  if (peloCodigoDeBarras) return peloCodigoDeBarras;
  // Products made at the till have a negative code until the back office gives them theirs.
  return /^-?[0-9]+$/.test(codigo) ? produtoPorCodigoInterno(banco, Number(codigo)) : null;
}

function lancarEtiqueta(nucleo: NucleoVenda, leitura: LeituraEtiqueta): Resposta<EntradaLancada> {
  const { codigoBalanca } = leitura;
  const produto = produtoPorCodigoBalanca(nucleo.banco, codigoBalanca);
  if (!produto) {
    return {
      ok: false,
      erro: `Produto de balança ${codigoBalanca} não cadastrado neste caixa`,
      precadastroPesavel: { codigoBalanca },
    };
  }
  const precoTabela = produto.precoVendaCentavos;
  // Tested before the table price is used to work out the quantity and as the base of the
  // tolerance.
  if (precoTabela <= 0) return recusar('Produto sem preço. Venda bloqueada.');

  if (leitura.formato === 'PESO') {
    // A label without a weight counts as zero and is refused below.
    const peso = leitura.quantidadeMilesimos ?? 0;
    if (peso <= 0) return recusar('Etiqueta com peso zerado. Pese o produto de novo.');
    return lancarProduto(nucleo, produto.id, peso, { origemPeso: 'ETIQUETA' });
  }

  const valor = leitura.valorCentavos ?? 0;
  if (valor <= 0) return recusar('Etiqueta com valor zerado. Pese o produto de novo.');
  const { quantidade, precoUnitario } = fecharEtiquetaPorValor(valor, precoTabela);
  if (quantidade <= 0) return recusar('Etiqueta com valor menor que um grama do produto.');
  // Both sides are multiplied out, which avoids a division. With a table price of 1000 and a
  // tolerance of 100, a difference of 10 gives 100000 against 100000 and passes; 11 gives 110000
  // and is marked.
  const desvio = Math.abs(precoUnitario - precoTabela) * 10_000;
  const divergiu = desvio > precoTabela * toleranciaDaEtiqueta(nucleo);
  return lancarProduto(nucleo, produto.id, quantidade, {
    origemPeso: 'ETIQUETA',
    daEtiqueta: {
      precoUnitarioCentavos: precoUnitario,
      precoTabelaCentavos: divergiu ? precoTabela : null,
    },
  });
}

function toleranciaDaEtiqueta({ banco }: NucleoVenda): number {
  const padrao = String(TOLERANCIA_ETIQUETA_PADRAO);
  const tolerancia = Number(lerConfiguracao(banco, 'toleranciaEtiquetaMil', padrao));
  // A setting that isn't a finite number falls back to the default, since a comparison with NaN
  // would never mark a label.
  return Number.isFinite(tolerancia) ? tolerancia : TOLERANCIA_ETIQUETA_PADRAO;
}
