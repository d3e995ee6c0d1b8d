/*
 * Reads products for sale, search and listing, along with their fiscal rule, ingredients and the
 * scale label masks. Lookups of one product add a condition to a shared SELECT, fetch a single row
 * and map it to the short or the detailed shape. Searches and lists first get a page of ids and a
 * total from the search module, then load each product by its id. Lookups by id, barcode or
 * internal code ignore the product's status, whereas the detail by typed code demands an active
 * one.
 */
import type { DetalheProduto, PaginaProdutos, Produto } from '../../../compartilhado/api';
import type { MascaraBalanca } from '../../../compartilhado/etiqueta-balanca';
import type { IngredienteVenda } from '../../../compartilhado/ingredientes-venda';
import { type Filtro, filtroDoTermo, lerPaginaDaBusca } from '../busca-produtos-pagina';
import { type Banco, preparar } from '../conexao';
import { paginaDaLista } from './paginacao';

/**
 * Columns of produto under their own names, plus two that the SELECT computes: grupo_nome, null
 * without a matching group, and codigos_barras, a JSON array held as text.
 */
interface LinhaProduto {
  id: string;
  codigo: number;
  descricao: string;
  descricao_reduzida: string;
  unidade_sigla: string;
  permite_fracao: number;
  permite_fracao_produto: number;
  preco_venda_centavos: number;
  pesavel: number;
  codigo_balanca: number | null;
  situacao: string;
  estoque_milesimos: number;
  estoque_minimo_milesimos: number | null;
  endereco_produto: string | null;
  marca_produto: string | null;
  deposito_produto: string | null;
  posicao_produto: string | null;
  aplicacao_produto: string | null;
  grupo_nome: string | null;
  codigos_barras: string;
}

/**
 * The inner subquery sorts before the codes are gathered, which puts the principal barcode first.
 * A product without barcodes gives "[]", so the text can always be parsed.
 */
const SELECIONAR_PRODUTO = `
  SELECT p.*, (SELECT g.nome FROM grupo_produto g WHERE g.id = p.grupo_id) AS grupo_nome,
    (SELECT json_group_array(b.codigo) FROM (
      SELECT codigo FROM codigo_barras_produto WHERE produto_id = p.id ORDER BY principal DESC, codigo) b)
      AS codigos_barras
  FROM produto p`;

export function produtoPorId(banco: Banco, id: string): Produto | null {
  return umProduto(banco, 'WHERE p.id = ?', id);
}

export function produtoPorCodigoBarras(banco: Banco, codigo: string): Produto | null {
  return umProduto(
    banco,
    'WHERE p.id = (SELECT produto_id FROM codigo_barras_produto WHERE codigo = ?)',
    codigo,
  );
}

export function produtoPorCodigoInterno(banco: Banco, codigo: number): Produto | null {
  return umProduto(banco, 'WHERE p.codigo = ?', codigo);
}

/**
 * By the PLU that the scale prints on its labels, which is not the internal code. A retired product may
 * still hold the PLU that another one has by now.
 */
export function produtoPorCodigoBalanca(banco: Banco, codigo: number): Produto | null {
  // The comparison yields 1 or 0, so DESC puts an active holder first; a retired product is still
  // answered when no active one has the code.
  return umProduto(banco, `WHERE p.codigo_balanca = ? ORDER BY p.situacao = 'ATIVO' DESC LIMIT 1`, codigo);
}

export function detalheProduto(banco: Banco, id: string): DetalheProduto | null {
  const linha = lerLinha(banco, 'WHERE p.id = ?', id);
  return linha ? montarDetalhe(linha) : null;
}

/** Only by a whole code: the counter checks the description before it types the quantity. */
export function detalheProdutoPorCodigo(banco: Banco, codigo: string): DetalheProduto | null {
  const texto = codigo.trim();
  // Anything but digits is refused before the database is asked, so neither "7a" nor "%" reaches a
  // query.
  if (!/^[0-9]{1,20}$/.test(texto)) return null;
  // The barcode wins: if "20" is a barcode of product 1, product 1 is the answer even when another
  // has internal code 20. The internal code is tried only up to nine digits, where Number is
  // exact, and it drops leading zeros: "007" finds product 7.
  const linha =
    lerLinha(
      banco,
      `WHERE p.situacao = 'ATIVO' AND p.id = (SELECT produto_id FROM codigo_barras_produto WHERE codigo = ?)`,
      texto,
    ) ??
    (texto.length <= 9
      ? lerLinha(banco, `WHERE p.situacao = 'ATIVO' AND p.codigo = ?`, Number(texto))
      : undefined);
  return linha ? montarDetalhe(linha) : null;
}

/** Also of one that has left the catalogue since it was rung up. */
export function regraFiscalDoProduto(banco: Banco, id: string): string | null {
  // NOT EXISTS keeps the two sources apart, so at most one of them answers for an id. The named
  // parameter lets one value serve all three places.
  const linha = preparar<{ regra: string | null }>(
    banco,
    `SELECT fiscal_snapshot_json AS regra FROM produto WHERE id = @id
     UNION ALL SELECT fiscal_snapshot_json FROM regra_sem_produto
       WHERE produto_id = @id AND NOT EXISTS (SELECT 1 FROM produto WHERE id = @id)`,
  ).get({ id });
  // Null covers both an unknown product and one stored without a rule; in the second case the
  // other table is not consulted.
  return linha?.regra ?? null;
}

/** Empty unless the product is sold by its ingredients. */
export function ingredientesDeVenda(banco: Banco, produtoId: string): IngredienteVenda[] {
  return preparar<IngredienteVenda>(
    banco,
    `SELECT i.componente_id AS componenteId, i.descricao,
       iif(i.modo IN ('KG', 'PERCENTUAL'), i.modo, 'UNIDADE') AS modo,
       i.quantidade_decimilesimos AS quantidadeDecimilesimos, i.custo_decimilesimos AS custoDecimilesimos,
       i.peso_base_milesimos AS pesoBaseMilesimos
     FROM produto_ingrediente i JOIN produto p ON p.id = i.produto_id
     WHERE i.produto_id = ? AND p.vender_pelos_ingredientes = 1 ORDER BY i.ordem`,
  ).all(produtoId);
}

/** Inactive ones too: the reader of labels must know them to stop reading their prefix. */
export function mascarasBalanca(banco: Banco): MascaraBalanca[] {
  // Every format other than VALOR is read as PESO, so callers meet only these two.
  return preparar<Omit<MascaraBalanca, 'ativa'> & { ativa: number }>(
    banco,
    `SELECT id, nome, prefixo, iif(formato = 'VALOR', 'VALOR', 'PESO') AS formato, digitos_codigo AS digitosCodigo,
       digitos_valor AS digitosValor, casas_decimais AS casasDecimais, ativa
     FROM mascara_balanca ORDER BY prefixo`,
  )
    .all()
    .map(linha => ({ ...linha, ativa: linha.ativa === 1 }));
}

/** A page of the active products that hold every word of the term, whatever the accents and the order. */
export function pesquisarProdutos(banco: Banco, termo: string, inicio = 0, limite = 30): PaginaProdutos {
  // Fractions are cut off, and NaN or a negative start becomes 0.
  const pulados = Math.max(0, Math.trunc(inicio) || 0);
  // The size stays between 1 and 100: 250 becomes 100, -5 becomes 1, and 0 or NaN falls back to
  // 30.
  const tamanho = Math.min(100, Math.max(1, Math.trunc(limite) || 30));
  return lerPagina(banco, filtroDoTermo(termo), pulados, tamanho);
}

/** The first page while the operator types: nothing before there is something worth searching. */
export function buscarProdutos(banco: Banco, termo: string, limite = 40): Produto[] {
  const texto = termo.trim();
  // A single digit is enough because it may be a whole internal code, but a single letter is not.
  // With "%" in the text, its length does not matter: the filter must hold at least one piece.
  const vale = texto.includes('%')
    ? filtroDoTermo(texto).pedacos.length > 0
    : texto.length >= 2 || /^[0-9]$/.test(texto);
  return vale ? pesquisarProdutos(banco, texto, 0, limite).produtos : [];
}

export function listarProdutos(banco: Banco, pagina: number, tamanho: number): PaginaProdutos {
  const { inicio, limite } = paginaDaLista(pagina, tamanho);
  // No pieces means no search words, so the list goes through the same page reader as the search.
  return lerPagina(banco, { pedacos: [], comExtra: false }, inicio, limite);
}

function lerPagina(banco: Banco, filtro: Filtro, inicio: number, limite: number): PaginaProdutos {
  const { ids, total } = lerPaginaDaBusca(banco, filtro, inicio, limite);
  // The order of the ids is kept, with one query per product. An id whose product no longer exists
  // is dropped, so a page can hold fewer products than ids while the total stays the same.
  const produtos = ids.map(id => produtoPorId(banco, id)).filter(produto => produto !== null);
  return { produtos, total };
}

function umProduto(banco: Banco, condicao: string, valor: string | number): Produto | null {
  const linha = lerLinha(banco, condicao, valor);
  return linha ? montarProduto(linha) : null;
}

/**
 * The condition becomes part of the SQL, so it must be fixed text with exactly one placeholder;
 * outside values go only through valor.
 */
function lerLinha(banco: Banco, condicao: string, valor: string | number): LinhaProduto | undefined {
  return preparar<LinhaProduto>(banco, `${SELECIONAR_PRODUTO} ${condicao}`).get(valor);
}

/**
 * A missing minimum stock becomes 0, and a brand that is null or blank becomes null, so callers
 * need not test for empty text.
 */
function montarProduto(linha: LinhaProduto): Produto {
  return {
    id: linha.id,
    codigo: linha.codigo,
    descricao: linha.descricao,
    descricaoReduzida: linha.descricao_reduzida,
    unidadeSigla: linha.unidade_sigla,
    permiteFracao: linha.permite_fracao === 1,
    permiteFracaoProduto: linha.permite_fracao_produto === 1,
    precoVendaCentavos: linha.preco_venda_centavos,
    pesavel: linha.pesavel === 1,
    codigoBalanca: linha.codigo_balanca,
    situacao: linha.situacao,
    estoqueMilesimos: linha.estoque_milesimos,
    estoqueMinimoMilesimos: linha.estoque_minimo_milesimos ?? 0,
    codigosBarras: JSON.parse(linha.codigos_barras) as string[],
    enderecoProduto: linha.endereco_produto,
    marca: linha.marca_produto?.trim() || null,
  };
}

function montarDetalhe(linha: LinhaProduto): DetalheProduto {
  return {
    ...montarProduto(linha),
    grupoNome: linha.grupo_nome,
    depositoProduto: linha.deposito_produto,
    posicaoProduto: linha.posicao_produto,
    aplicacaoProduto: linha.aplicacao_produto,
  };
}
