/*
 * Scripts a back end that behaves as a store counter, together with the sellers, items and product
 * details it answers with. balcao builds the script, and its catalogue answers go through
 * detalheDe, which turns a product id into a detail record. Nothing is remembered between calls:
 * every launch answers with the same items, whatever was typed.
 */
import type { DetalheProduto, EstadoVenda, ItemVenda, Vendedor } from '../../compartilhado/api';
import { itensCom, PRODUTOS, produto, vendaCom } from './dados';
import { criarPdvFalso, type Roteiro } from './pdv-falso';

/**
 * Quantities are in thousandths and prices in cents. The meat is 12_350 * 4990 / 1000 = 61626.5,
 * rounded to 61627; the coffee is 113940 less the 5697 discount, so 108243.
 */
export const ITENS_DO_DAV = itensCom(
  [
    [1, '7891000100103', 'Arroz Branco Tipo 1 Pacote 5kg', 'UN', 60_000, 2790],
    [2, '7891000200104', 'Feijão Carioca Pacote 1kg', 'UN', 120_000, 890],
    [4, '7891000400106', 'Café Torrado e Moído 500g', 'UN', 60_000, 1899],
    [15, null, 'Contra Filé Bovino Resfriado', 'KG', 12_350, 4990],
    [5, '7891000500107', 'Óleo de Soja Garrafa 900ml', 'UN', 120_000, 749],
    [10482, '7891048200011', 'Sabão em Pó Lavagem Perfeita Concentrado Caixa 2,2kg', 'UN', 30_000, 2790],
    [7, '7891000700109', 'Macarrão Espaguete 500g', 'UN', 120_000, 429],
  ],
  5697,
);

/**
 * The mixed rows are typed as string or number in both positions, hence the Number and String
 * conversions.
 */
export const VENDEDORES: Vendedor[] = [
  [1, 'Antônio Marcos Ferreira'],
  [4, 'Beatriz Andrade Lima'],
  [7, 'Carlos Eduardo Nascimento'],
  [12, 'Daniela Cristina Albuquerque Sampaio'],
  [15, 'Fábio Henrique Moura'],
  [18, 'Luciana Teixeira'],
  [23, 'Paulo Roberto dos Santos'],
  [31, 'Sônia Regina Vasconcelos'],
].map(([codigo, nome]) => ({ id: `vendedor-${codigo}`, codigo: Number(codigo), nome: String(nome) }));

/**
 * Later spreads win: product defaults, then the shelf data, then parte. An explicit null in parte
 * therefore replaces a default, as grupoNome does in ACUCAR.
 */
export function detalhe(parte: Partial<DetalheProduto> = {}): DetalheProduto {
  return {
    ...produto(),
    grupoNome: 'Mercearia seca',
    depositoProduto: 'Loja',
    enderecoProduto: 'Corredor 3',
    posicaoProduto: 'Gôndola A',
    aplicacaoProduto: null,
    ...parte,
  };
}

export const ACUCAR = detalhe({
  id: 'produto-3',
  codigo: 3,
  descricao: 'Açúcar Refinado Pacote 1kg',
  precoVendaCentavos: 469,
  estoqueMilesimos: 310_000,
  codigosBarras: ['7891000300105'],
  marca: 'Doce Vida',
  grupoNome: null,
});

/**
 * The product list is searched before the order items; an id found in neither gives null.
 */
function detalheDe(id: string): DetalheProduto | null {
  const item = ITENS_DO_DAV.find(({ produtoId }) => produtoId === id);
  const doLeite = PRODUTOS.find(candidato => candidato.id === id);
  if (doLeite) return detalhe({ ...doLeite, grupoNome: 'Laticínios', depositoProduto: 'Câmara seca 2' });
  if (!item) return null;
  // A barcode yields two entries, the code itself and the same with a 1 in front: 7891000100103
  // also gives 17891000100103. The meat has none and gets an empty list.
  return detalhe({
    id,
    codigo: item.codigoProduto,
    descricao: item.descricao,
    precoVendaCentavos: item.precoUnitarioCentavos,
    codigosBarras: item.codigoBarras ? [item.codigoBarras, `1${item.codigoBarras}`] : [],
    estoqueMilesimos: 412_000,
    estoqueMinimoMilesimos: 120_000,
    marca: 'Fazenda Santa Rita',
  });
}

/** A counter of a store: the first product launched brings all these items. */
export function balcao(itens: ItemVenda[] = [], parte: Partial<EstadoVenda> = {}): Roteiro {
  // The network answer is borrowed from a default fake, so only modo differs from it.
  const rede = criarPdvFalso().pdv.redeLoja.ler;
  return {
    redeLoja: { ler: async () => ({ ...(await rede()), modo: 'BALCAO' }) },
    caixa: { sessaoAberta: async () => null },
    balcao: {
      estadoLoja: async () => ({
        endereco: '192.168.0.10:7410',
        nome: 'Balcão 2',
        servidor: 'Caixa 01',
        conectado: true,
        ultimaCargaEm: '2026-03-02T17:30:00Z',
        erro: null,
      }),
      vendedores: async () => VENDEDORES,
      // An unknown seller id still opens the order, with vendedor null.
      iniciarDav: async vendedorId => {
        const vendedor = VENDEDORES.find(({ id }) => id === vendedorId) ?? null;
        return { ok: true, dados: { numero: 1042, vendedor } };
      },
      descartarEdicao: async () => ({ ok: true, dados: null }),
    },
    venda: {
      // With no items ultimoItemId is null, so itemId falls back to an empty string.
      lancarEntrada: async () => {
        const estado = vendaCom(itens, parte);
        return { ok: true, dados: { estado, itemId: estado.ultimoItemId ?? '', descricao: '' } };
      },
    },
    catalogo: {
      detalheProduto: async id => detalheDe(id),
      detalheProdutoPorCodigo: async codigo => (ACUCAR.codigosBarras.includes(codigo) ? ACUCAR : null),
      buscarProdutos: async () => [],
    },
  };
}
