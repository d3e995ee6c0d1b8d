/*
 * Builds the sample shop: sale items, sale state, payments, payment methods, operator, till and
 * products. Short rows are expanded by builder functions that fill in defaults and let parte
 * override them; itensCom makes the items and vendaCom adds them up into a sale. Money is in whole
 * cents and quantities are in thousandths, so 1000 is one unit and 823 is 0.823 kg. The records
 * refer to each other by id, so changing an id in one place can break the match elsewhere.
 */
import type {
  EstadoVenda,
  Finalizadora,
  ItemVenda,
  PagamentoVenda,
  Produto,
  SessaoCaixa,
  SessaoOperador,
} from '../../compartilhado/api';
import { ESTADO_VENDA_VAZIO } from '../programa/estado';

/** A believable shop for page tests and pictures. */

type LinhaDeItem = [
  codigo: number,
  barras: string | null,
  nome: string,
  un: string,
  qtd: number,
  preco: number,
];

/**
 * With the coffee discount of 190 these rows add up to 18743 cents, the R$ 187,43 quoted in the
 * kit scenes. Changing a price or quantity here makes that text disagree.
 */
const ITENS: LinhaDeItem[] = [
  [1, '7891000100103', 'Arroz Branco Tipo 1 Pacote 5kg', 'UN', 1000, 2790],
  [2, '7891000200104', 'Feijão Carioca Pacote 1kg', 'UN', 2000, 890],
  [4, '7891000400106', 'Café Torrado e Moído 500g', 'UN', 2000, 1899],
  [15, null, 'Contra Filé Bovino Resfriado', 'KG', 823, 4990],
  [5, '7891000500107', 'Óleo de Soja Garrafa 900ml', 'UN', 2000, 749],
  [3, '7891000300105', 'Açúcar Refinado Pacote 1kg', 'UN', 1000, 469],
  [10, '7891001000107', 'Detergente Líquido 500ml', 'UN', 1000, 279],
  [7, '7891000700109', 'Macarrão Espaguete 500g', 'UN', 2000, 429],
  [6, '7891000600108', 'Leite Integral Caixa 1L', 'UN', 6000, 559],
];

/**
 * Nothing is recalculated from parte: a caller that changes the quantity, price or discount must
 * also pass a matching totalCentavos, as itensCom does.
 */
export function itemDeVenda(parte: Partial<ItemVenda> = {}): ItemVenda {
  return {
    id: 'item-1',
    sequencia: 1,
    produtoId: 'produto-1',
    codigoProduto: 1,
    codigoBarras: null,
    estoqueMilesimos: 120_000,
    descricao: 'Arroz Branco Tipo 1 Pacote 5kg',
    unidadeSigla: 'UN',
    quantidadeMilesimos: 1000,
    precoUnitarioCentavos: 2790,
    descontoPctMil: 0,
    descontoCentavos: 0,
    totalCentavos: 2790,
    pesavel: false,
    origemPeso: null,
    precoTabelaCentavos: null,
    precoOriginalCentavos: null,
    precoAlteradoLiberacaoId: null,
    ...parte,
  };
}

/** Items in their order; the coffee has a discount. */
export const itensCom = (linhas: LinhaDeItem[], descontoDoCafe: number): ItemVenda[] =>
  linhas.map(([codigo, barras, nome, un, quantidade, preco], i) => {
    // The discount is a fixed amount in cents for product code 4, not worked out from the
    // quantity. Without that code in the rows it is ignored.
    const descontoCentavos = codigo === 4 ? descontoDoCafe : 0;
    // The line value is rounded to a cent before the discount comes off: 823 * 4990 / 1000 =
    // 4106.77 becomes 4107. The 500 goes with a discount of about 5%, 190 out of 3798 for the
    // coffee, and is not derived, so a different share needs a different number.
    return itemDeVenda({
      id: `item-${i + 1}`,
      sequencia: i + 1,
      produtoId: `produto-${codigo}`,
      codigoProduto: codigo,
      codigoBarras: barras,
      descricao: nome,
      unidadeSigla: un,
      quantidadeMilesimos: quantidade,
      precoUnitarioCentavos: preco,
      descontoCentavos,
      descontoPctMil: descontoCentavos ? 500 : 0,
      totalCentavos: Math.round((quantidade * preco) / 1000) - descontoCentavos,
      pesavel: un === 'KG',
    });
  });

export const ITENS_DA_VENDA = itensCom(ITENS, 190);

/** A sale with these items and payments and totals that add up. */
export function vendaCom(itens: ItemVenda[], parte: Partial<EstadoVenda> = {}): EstadoVenda {
  // Item totals are already net of discount, so the subtotal is found by adding the discounts
  // back: 18743 + 190 = 18933 for ITENS_DA_VENDA.
  const total = itens.reduce((soma, item) => soma + item.totalCentavos, 0);
  const descontos = itens.reduce((soma, item) => soma + item.descontoCentavos, 0);
  // Payments are read from parte before the state is built, so that the paid and remaining amounts
  // follow them.
  const pago = (parte.pagamentos ?? []).reduce((soma, pagamento) => soma + pagamento.valorCentavos, 0);
  // A payment of 10_000 against 18743 leaves 8743; an overpayment leaves 0, never a negative
  // amount. No items gives an inactive sale with zero totals and no last item. parte comes last,
  // so a total passed in it wins over the calculated one and the other totals do not adjust.
  return {
    ...ESTADO_VENDA_VAZIO,
    ativa: itens.length > 0,
    itens,
    subtotalCentavos: total + descontos,
    descontoTotalCentavos: descontos,
    totalCentavos: total,
    totalPagoCentavos: pago,
    restanteCentavos: Math.max(0, total - pago),
    ultimoItemId: itens.at(-1)?.id ?? null,
    ...parte,
  };
}

export const CLIENTE_NA_VENDA = {
  clienteId: 'cliente-1',
  clienteNome: 'Helena Prado',
  clienteLimiteDisponivelCentavos: 37_500,
};

/**
 * The defaults describe a card payment in two instalments. Changing only tipo keeps the card
 * brand, nsu and instalments, so another kind of payment has to override those too.
 */
export function pagamento(parte: Partial<PagamentoVenda> = {}): PagamentoVenda {
  return {
    id: 'pagamento-1',
    finalizadoraId: 'credito',
    finalizadoraNome: 'Cartão crédito',
    tipo: 'CARTAO_CREDITO',
    valorCentavos: 10_000,
    valorRecebidoCentavos: null,
    trocoCentavos: 0,
    parcelas: 2,
    primeiroVencimento: null,
    intervaloDias: null,
    bandeira: 'VISA',
    nsu: '004518',
    autorizacao: null,
    cobrancaPixId: null,
    ...parte,
  };
}

/**
 * Starts with every requirement and feature switched off, so each entry in the list states only
 * what sets it apart.
 */
function forma(id: string, nome: string, tipo: string, parte: Partial<Finalizadora> = {}): Finalizadora {
  return {
    id,
    nome,
    tipo,
    teclaAtalho: null,
    permiteTroco: false,
    exigeCliente: false,
    ordem: 0,
    exigeNsu: false,
    exigeAutorizacao: false,
    maximoParcelas: null,
    prazoDias: null,
    parcelas: null,
    intervaloDias: null,
    abreGaveta: false,
    pixDinamico: false,
    pix: null,
    ...parte,
  };
}

const CONTA_PIX = {
  chave: '11222333000181',
  tipoChave: 'CNPJ',
  recebedor: 'Mercado Bom Preço',
  cidade: 'Campinas',
};

/**
 * id tells the methods apart, not tipo: prazo and boleto are both PRAZO. pagamento refers to the
 * credito entry by its id, and its two instalments fit within the maximum of 6.
 */
export const FINALIZADORAS: Finalizadora[] = [
  forma('dinheiro', 'Dinheiro', 'DINHEIRO', { permiteTroco: true, abreGaveta: true }),
  forma('debito', 'Cartão débito', 'CARTAO_DEBITO'),
  forma('credito', 'Cartão crédito', 'CARTAO_CREDITO', { maximoParcelas: 6 }),
  forma('pix', 'PIX', 'PIX', { pix: CONTA_PIX }),
  forma('vale', 'Vale-alimentação', 'OUTRO'),
  forma('prazo', 'Prazo (crediário)', 'PRAZO', { exigeCliente: true }),
  forma('boleto', 'Boleto', 'PRAZO', { exigeCliente: true, prazoDias: 28, parcelas: 3, intervaloDias: 30 }),
  forma('cheque', 'Cheque', 'CHEQUE'),
];

/**
 * The discount limit of 500 equals the descontoPctMil given to the coffee, so that discount sits
 * exactly at her limit.
 */
export const OPERADORA: SessaoOperador = {
  operador: {
    id: 'operador-2',
    nome: 'Joana Ribeiro',
    codigoOperador: 2,
    limiteDescontoPctMil: 500,
    podeCancelarItem: true,
    podeCancelarNfce: false,
    podeReimprimirNfce: true,
    podePesoManual: true,
    podeAbrirGaveta: true,
    podePrecadastrarPesavel: true,
    podeAlterarPreco: true,
    administrador: false,
  },
  iniciadaEm: '2026-03-02T08:01:24',
  permissoes: [],
};

/**
 * Opened by the operator in OPERADORA, with the same id and name, a few minutes after her session
 * began.
 */
export const CAIXA_ABERTO: SessaoCaixa = {
  id: 'caixa-1',
  terminalId: 'terminal-1',
  operadorAberturaId: 'operador-2',
  operadorAberturaNome: 'Joana Ribeiro',
  abertoEm: '2026-03-02T08:05:00',
  valorAberturaCentavos: 20_000,
  status: 'ABERTO',
};

/**
 * Code, description, price in cents, stock in whole units and barcode. Unlike elsewhere, stock is
 * not yet in thousandths here.
 */
const PRODUTOS_DE_LEITE: [number, string, number, number, string][] = [
  [6, 'Leite Integral Caixa 1L', 559, 234, '7891000600108'],
  [214, 'Leite Desnatado Caixa 1L', 549, 96, '7891002140015'],
  [215, 'Leite Semidesnatado Caixa 1L', 549, 118, '7891002150014'],
  [216, 'Leite Zero Lactose Caixa 1L', 689, 74, '7891002160013'],
  [231, 'Leite em Pó Integral Pacote 400g', 1690, 41, '7891002310012'],
  [232, 'Leite em Pó Desnatado Lata 300g', 1990, 0, '7891002320011'],
  [240, 'Leite Condensado Caixa 395g', 679, 164, '7891002400010'],
  [256, 'Leite de Coco Garrafa 200ml', 499, 52, '7891002560011'],
  [257, 'Leite Fermentado 6 unidades', 899, 38, '7891002570010'],
  [301, 'Doce de Leite Pote 400g', 1290, 27, '7891003010013'],
];

export function produto(parte: Partial<Produto> = {}): Produto {
  return {
    id: 'produto-6',
    codigo: 6,
    descricao: 'Leite Integral Caixa 1L',
    descricaoReduzida: 'Leite Integral 1L',
    unidadeSigla: 'UN',
    permiteFracao: false,
    permiteFracaoProduto: false,
    precoVendaCentavos: 559,
    pesavel: false,
    codigoBalanca: null,
    situacao: 'ATIVO',
    estoqueMilesimos: 234_000,
    estoqueMinimoMilesimos: 0,
    codigosBarras: ['7891000600108'],
    enderecoProduto: null,
    marca: null,
    ...parte,
  };
}

/**
 * Stock is converted to thousandths: 234 becomes 234_000, while code 232 stays at 0 and serves as
 * the out-of-stock case.
 */
export const PRODUTOS: Produto[] = PRODUTOS_DE_LEITE.map(([codigo, descricao, preco, estoque, barras]) =>
  produto({
    id: `produto-${codigo}`,
    codigo,
    descricao,
    descricaoReduzida: descricao,
    precoVendaCentavos: preco,
    estoqueMilesimos: estoque * 1000,
    codigosBarras: [barras],
  }),
);
