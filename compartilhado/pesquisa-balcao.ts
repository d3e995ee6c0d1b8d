import type { ApiPdv, DetalheProduto } from './api';
import { lerQuantidadeEmMilesimos, valorBruto } from './dinheiro';

// The back end answers one catalogue query at a time: asking on every key made typing lag.
export const PAGINA_PESQUISA_PRODUTO = 30;
export const ESPERA_PESQUISA_MS = 150;
export const ESPERA_DETALHE_MARCADO_MS = 120;

const UMA_UNIDADE = 1000;
const SO_DIGITOS = /^[0-9]+$/;
const CODIGO = /^[0-9]{1,20}$/;
const PREFIXO_DE_QUANTIDADE = /^[0-9]+(?:[.,][0-9]+)?\s*[*xX]/;
const QUANTIDADE_E_CODIGO = /^[0-9]+(?:[.,][0-9]+)?\s*[*xX]\s*\S+$/;

type Catalogo = ApiPdv['catalogo'];

/** True when Enter puts the text straight into the DAV; free text stays for the arrows to choose. */
export function bipagemLancaDireto(texto: string): boolean {
  const termo = texto.trim();
  return QUANTIDADE_E_CODIGO.test(termo) || CODIGO.test(termo);
}

export interface SituacaoDaBusca {
  orcamentoAberto: boolean;
  texto: string;
  /** The operator moved the selection of the list by hand. */
  escolhaManual: boolean;
  listaAberta: boolean;
  temSelecao: boolean;
}

export type EnterDaBusca = 'orcamento' | 'direto' | 'lancar-selecao' | 'abrir-lista';

export function enterDaBuscaBalcao(busca: SituacaoDaBusca): EnterDaBusca {
  if (!busca.orcamentoAberto) return 'orcamento';
  if (bipagemLancaDireto(busca.texto) && !busca.escolhaManual) return 'direto';
  if (busca.listaAberta && busca.temSelecao) return 'lancar-selecao';
  return 'abrir-lista';
}

const precisaDeQuantidade = (produto: DetalheProduto) => produto.pesavel || produto.permiteFracao;

async function ehEtiqueta(catalogo: Pick<Catalogo, 'etiquetaBalanca'>, codigo: string) {
  return codigo.length === 13 && (await catalogo.etiquetaBalanca(codigo));
}

export interface ProdutoParaQuantidade {
  produto: DetalheProduto;
  exigeQuantidade: boolean;
  quantidadeInicial: string;
}

/** The product whose code stops at the Quantity field; null when the text is entered as it is. */
export async function produtoParaQuantidadeNoBalcao(
  catalogo: Pick<Catalogo, 'etiquetaBalanca' | 'detalheProdutoPorCodigo'>,
  texto: string,
  quantidade: string,
): Promise<ProdutoParaQuantidade | null> {
  const codigo = texto.trim();
  if (!SO_DIGITOS.test(codigo) || quantidade.trim() !== '') return null;
  if (await ehEtiqueta(catalogo, codigo)) return null;
  const produto = await catalogo.detalheProdutoPorCodigo(codigo);
  if (!produto) return null;
  const exigeQuantidade = precisaDeQuantidade(produto);
  return { produto, exigeQuantidade, quantidadeInicial: exigeQuantidade ? '' : '1' };
}

/** The product that the preview and Enter mean. */
export async function buscarProdutoBalcao(
  catalogo: Pick<
    Catalogo,
    'etiquetaBalanca' | 'detalheProdutoPorCodigo' | 'buscarProdutos' | 'detalheProduto'
  >,
  texto: string,
): Promise<DetalheProduto | null> {
  const termo = texto.trim();
  if (termo === '' || PREFIXO_DE_QUANTIDADE.test(termo)) return null;
  if (SO_DIGITOS.test(termo)) {
    const produto = await catalogo.detalheProdutoPorCodigo(termo);
    if (produto) return produto;
    if (await ehEtiqueta(catalogo, termo)) return null;
  }
  const [primeiro] = await catalogo.buscarProdutos(termo);
  return primeiro ? catalogo.detalheProduto(primeiro.id) : null;
}

/** An answer of the catalogue with the text it was made for: it may arrive after more typing. */
export interface ConsultaBalcao {
  termo: string;
  produto: DetalheProduto | null;
}

/** A price authorised for one product before it is entered. */
export interface PrecoPendenteBalcao {
  produtoId: string;
  termo: string;
  valor: number;
}

export interface LinhaPreviaBalcao {
  sequencia: number;
  produto: DetalheProduto;
  quantidadeMilesimos: number | null;
  totalCentavos: number | null;
}

export interface PreviaBalcao {
  linha: LinhaPreviaBalcao | null;
  valorUnitarioCentavos: number;
}

export function previaPesquisaBalcao(
  texto: string,
  consulta: ConsultaBalcao | null | undefined,
  quantidade: string,
  itens: { sequencia: number }[],
  precoPendente?: PrecoPendenteBalcao | null,
): PreviaBalcao {
  const termo = texto.trim();
  const encontrado = termo !== '' && consulta?.termo === termo ? consulta.produto : null;
  if (!encontrado) return { linha: null, valorUnitarioCentavos: 0 };

  const comPrecoPendente = precoPendente?.produtoId === encontrado.id && precoPendente.termo === termo;
  const produto = comPrecoPendente ? { ...encontrado, precoVendaCentavos: precoPendente.valor } : encontrado;
  const quantidadeMilesimos = quantidadeDaPrevia(produto, quantidade);
  const preco = produto.precoVendaCentavos;
  return {
    linha: {
      sequencia: itens.reduce((maior, item) => Math.max(maior, item.sequencia), 0) + 1,
      produto,
      quantidadeMilesimos,
      totalCentavos: quantidadeMilesimos === null ? null : valorBruto(quantidadeMilesimos, preco),
    },
    valorUnitarioCentavos: preco,
  };
}

function quantidadeDaPrevia(produto: DetalheProduto, digitada: string): number | null {
  if (digitada.trim() === '') return precisaDeQuantidade(produto) ? null : UMA_UNIDADE;
  // Zero is no quantity either.
  return lerQuantidadeEmMilesimos(digitada) || null;
}

/** Enters the product of the search once, at the price just authorised for it. */
export async function lancarPesquisaComPrecoBalcao<T>(
  produto: Pick<DetalheProduto, 'id' | 'codigo'>,
  quantidade: string,
  precoId: string,
  operacoes: {
    limparPesquisa: () => void;
    lancarProduto: (produtoId: string, quantidadeMilesimos: number, precoId: string) => Promise<T>;
    lancarTexto: (texto: string, precoId: string) => Promise<T>;
  },
): Promise<T> {
  operacoes.limparPesquisa();
  return quantidade === ''
    ? operacoes.lancarProduto(produto.id, UMA_UNIDADE, precoId)
    : operacoes.lancarTexto(`${quantidade}*${produto.codigo}`, precoId);
}
