/** The demo catalogue: money in centavos, quantities in thousandths. */

export interface ProdutoSeed {
  /**
   * Goes as it stands into the product's descricao column, while reduzida fills
   * descricao_reduzida.
   */
  descricao: string;
  reduzida: string;
  /**
   * Price for one unit, or for one kilogram where codigoBalanca is set: 2790 is 27.90 for a pack
   * of rice, 4990 is 49.90 for a kilogram of beef.
   */
  preco: number;
  /**
   * Thousandths of the unit of sale, so 120_000 means 120 packs on a barcode product and 45_000
   * means 45 kg on a weighed one.
   */
  estoque: number;
  /** Sold by weight, under this PLU of the scale labels; the others have barcodes. */
  codigoBalanca?: number;
  /**
   * The order matters: aplicarSeed marks the first one as the main barcode and the others as
   * additional. The milk is the example with two.
   */
  codigosBarras?: string[];
}

/** In code order, from 1. */
export const PRODUTOS: ProdutoSeed[] = [
  unidade('Arroz Branco Tipo 1 Pacote 5kg', 'ARROZ T1 5KG', 2790, 120_000, '7891000100103'),
  unidade('Feijão Carioca Pacote 1kg', 'FEIJÃO CARIOCA 1KG', 890, 84_000, '7891000200104'),
  unidade('Açúcar Refinado Pacote 1kg', 'AÇÚCAR REFINADO 1KG', 469, 210_000, '7891000300105'),
  unidade('Café Torrado e Moído 500g', 'CAFÉ MOÍDO 500G', 1899, 64_000, '7891000400106'),
  unidade('Óleo de Soja Garrafa 900ml', 'ÓLEO SOJA 900ML', 749, 96_000, '7891000500107'),
  unidade('Leite Integral Caixa 1L', 'LEITE INTEGRAL 1L', 559, 240_000, '7891000600108', '7891000600115'),
  unidade('Macarrão Espaguete 500g', 'MACARRÃO ESPAG 500G', 429, 130_000, '7891000700109'),
  unidade('Farinha de Trigo Pacote 1kg', 'FARINHA TRIGO 1KG', 519, 70_000, '7891000800100'),
  unidade('Sabão em Pó Caixa 800g', 'SABÃO PÓ 800G', 1249, 55_000, '7891000900101'),
  unidade('Detergente Líquido 500ml', 'DETERGENTE 500ML', 279, 180_000, '7891001000107'),
  unidade('Refrigerante Cola Garrafa 2L', 'REFRI COLA 2L', 899, 150_000, '7891001100104'),
  unidade('Papel Higiênico Folha Dupla 12 rolos', 'PAPEL HIG 12UN', 2199, 40_000, '7891001200101'),
  peso('Banana Prata', 'BANANA PRATA', 699, 45_000, 1),
  peso('Tomate Italiano', 'TOMATE ITALIANO', 899, 32_000, 2),
  peso('Contra Filé Bovino Resfriado', 'CONTRA FILÉ KG', 4990, 28_000, 3),
  peso('Queijo Mussarela Fatiado', 'MUSSARELA FATIADA', 4290, 12_000, 4),
  peso('Pão Francês', 'PÃO FRANCÊS', 1690, 20_000, 5),
  unidade('Água Mineral sem Gás 1,5L', 'ÁGUA MINERAL 1,5L', 299, 260_000, '7891001800103'),
  unidade('Cerveja Pilsen Lata 350ml', 'CERVEJA LATA 350ML', 449, 320_000, '7891001900100'),
  unidade('Sabonete em Barra 90g', 'SABONETE 90G', 249, 145_000, '7891002000109'),
];

/**
 * A function declaration on purpose of order: PRODUTOS calls it while the module loads, above this
 * line, which works because declarations are hoisted. As a const arrow function it would throw
 * there. The rest parameter collects one or more barcodes, and codigoBalanca stays absent, which
 * is how aplicarSeed tells a unit product.
 */
function unidade(descricao: string, reduzida: string, preco: number, estoque: number, ...codigos: string[]) {
  return { descricao, reduzida, preco, estoque, codigosBarras: codigos };
}

/**
 * Hoisted like unidade. It leaves codigosBarras out, so aplicarSeed writes no barcode rows for it.
 * The scale code is independent of the product code: Pão Francês has scale code 5 but is product
 * 17, by its place in the list.
 */
function peso(descricao: string, reduzida: string, preco: number, estoque: number, codigoBalanca: number) {
  return { descricao, reduzida, preco, estoque, codigoBalanca };
}

/** Columns not listed keep their defaults. */
export const FINALIZADORAS: ({ tipo: string } & Record<string, string | number>)[] = [
  { nome: 'Dinheiro', tipo: 'DINHEIRO', tecla_atalho: 'F1', permite_troco: 1, abre_gaveta: 1 },
  { nome: 'Cartão débito', tipo: 'CARTAO_DEBITO', tecla_atalho: 'F2' },
  { nome: 'Cartão crédito', tipo: 'CARTAO_CREDITO', tecla_atalho: 'F3' },
  { nome: 'PIX', tipo: 'PIX', tecla_atalho: 'F4' },
  { nome: 'Prazo (crediário)', tipo: 'PRAZO', tecla_atalho: 'F5', exige_cliente: 1 },
  { nome: 'Cheque', tipo: 'CHEQUE', abre_gaveta: 1 },
];

/** In code order, from 1. */
export const OPERADORES = [
  { nome: 'Dono da Loja', pin: '7351', descontoPctMil: 10_000, supervisiona: true },
  { nome: 'Operadora de Caixa', pin: '4862', descontoPctMil: 500, supervisiona: false },
  { nome: 'Fiscal de Caixa', pin: '9517', descontoPctMil: 3000, supervisiona: true },
];

/**
 * Has a name of its own because aplicarSeed compares against it: this is the one permission stored
 * with a parameter, the operator's discount limit.
 */
export const PERMISSAO_DE_DESCONTO = 'pdv.venda.desconto';
/**
 * Granted to each demo operator, supervisor or not.
 */
export const PERMISSOES_DE_TODOS = [
  'pdv.venda.lancar',
  'pdv.venda.cancelar_item',
  PERMISSAO_DE_DESCONTO,
  'pdv.caixa.abrir',
  'pdv.caixa.sangria',
  'pdv.caixa.fechar',
];
/**
 * Added for operators with supervisiona set. With three operators, two of them supervisors, that
 * makes 3 × 6 + 2 × 3 = 24 permission rows, the total that the seed test expects.
 */
export const PERMISSOES_DE_SUPERVISAO = [
  'balancas.peso_manual',
  'pdv.abrir_gaveta',
  'pdv.precadastrar_pesavel',
];

/** In code order, from 1. */
export const CLIENTES = [
  { nome: 'Cliente Demonstração Um', documento: '52998224725', limite: 50_000, saldo: 12_500, bloqueado: 0 },
  {
    nome: 'Comércio Demonstração Ltda',
    documento: '11222333000181',
    limite: 200_000,
    saldo: 45_000,
    bloqueado: 0,
  },
  {
    nome: 'Cliente Demonstração Dois',
    documento: '39053344705',
    limite: 20_000,
    saldo: 19_800,
    bloqueado: 0,
  },
  { nome: 'Cliente Demonstração Três', documento: '12345678909', limite: 30_000, saldo: 0, bloqueado: 1 },
];
