/*
 * Writes the XML of one item of a consumer note: the product, its taxes and any additional
 * information, in that order. Codes and texts are brought to the form and length of the layout on
 * the way, with substitutes where a product's data leaves nothing usable. The IBS and CBS are
 * calculated here from the item's other taxes, which must be final by then.
 */
import { MODELO_NFCE } from './chave-acesso';
import { apenasDigitos } from './documento';
import type { ItemNfce } from './documento-nfce';
import { type CalculoIbsCbs, calcularIbsCbs, grupoIbsCbsItem } from './ibs-cbs';
import { grupoContribuicao, grupoIcmsRegimeNormal, grupoIcmsSimples } from './nfce-tributos';
import { bloco, decimal, tag, tagTexto, textoFiscal } from './xml';

/** Stands in for the first item's description in the test environment, as the tax authority requires. */
export const AVISO_HOMOLOGACAO = 'NOTA FISCAL EMITIDA EM AMBIENTE DE HOMOLOGACAO - SEM VALOR FISCAL';

const TAMANHOS_GTIN = [8, 12, 13, 14];

/**
 * Judges by the number of digits alone, after punctuation is removed: seven digits, or none, give
 * the fixed text.
 */
function gtinDoItem(item: ItemNfce): string {
  const gtin = apenasDigitos(item.gtin ?? '');
  return TAMANHOS_GTIN.includes(gtin.length) ? gtin : 'SEM GTIN';
}

/**
 * The same quantity, unit and unit price are written twice, as sold and as taxed. The NCM is
 * filled with zeros on the left and cut at eight digits, so an empty one becomes 00000000. A
 * description with no usable text gives way to the product's code.
 */
function grupoProd(item: ItemNfce, descricao: string): string {
  const gtin = gtinDoItem(item);
  const quantidade = decimal(item.quantidade, 3);
  const valorUnitario = decimal(item.valorUnitario);
  // A product may come without one, and the note would be refused.
  const unidade = textoFiscal(item.unidade, 6) || 'UN';
  return bloco(
    'prod',
    tagTexto('cProd', item.codigo, 60) +
      tag('cEAN', gtin) +
      tagTexto('xProd', textoFiscal(descricao, 120) || `Produto ${item.codigo}`, 120) +
      tag('NCM', apenasDigitos(item.ncm).padStart(8, '0').slice(0, 8)) +
      (item.cest ? tag('CEST', apenasDigitos(item.cest).padStart(7, '0')) : '') +
      tag('CFOP', apenasDigitos(item.cfop)) +
      tagTexto('uCom', unidade, 6) +
      tag('qCom', quantidade) +
      tag('vUnCom', valorUnitario) +
      tag('vProd', decimal(item.valorTotal)) +
      tag('cEANTrib', gtin) +
      tagTexto('uTrib', unidade, 6) +
      tag('qTrib', quantidade) +
      tag('vUnTrib', valorUnitario) +
      (item.desconto > 0 ? tag('vDesc', decimal(item.desconto)) : '') +
      tag('indTot', 1),
  );
}

/**
 * Takes the model of the consumer note, so a classification that is reserved for other notes
 * throws here.
 */
export function ibsCbsDoItem({ valorTotal, desconto, tributos }: ItemNfce): CalculoIbsCbs {
  const { valorIcms, valorFcp, valorPis, valorCofins, cstIbsCbs, cClassTrib } = tributos;
  return calcularIbsCbs(
    { valorProduto: valorTotal, desconto, valorIcms, valorFcp, valorPis, valorCofins },
    { cstIbsCbs, cClassTrib, modelo: MODELO_NFCE },
  );
}

function grupoImposto(item: ItemNfce, comIbsCbs: boolean): string {
  const t = item.tributos;
  return bloco(
    'imposto',
    (t.valorAproximadoTributos > 0 ? tag('vTotTrib', decimal(t.valorAproximadoTributos)) : '') +
      // The item's own codes choose the group, not the issuer's regime.
      bloco('ICMS', t.csosn == null ? grupoIcmsRegimeNormal(t) : grupoIcmsSimples(t)) +
      grupoContribuicao('PIS', t.cstPis, t.basePis, t.aliquotaPis, t.valorPis) +
      grupoContribuicao('COFINS', t.cstCofins, t.baseCofins, t.aliquotaCofins, t.valorCofins) +
      (comIbsCbs ? grupoIbsCbsItem(ibsCbsDoItem(item)) : ''),
  );
}

/**
 * The description comes apart from the item so that the caller can put another text in its place,
 * as the test environment needs for the first item.
 */
export function grupoDet(item: ItemNfce, descricao: string, comIbsCbs: boolean): string {
  const conteudo =
    grupoProd(item, descricao) +
    grupoImposto(item, comIbsCbs) +
    tagTexto('infAdProd', item.informacoesAdicionais, 500);
  return `<det nItem="${item.numero}">${conteudo}</det>`;
}
