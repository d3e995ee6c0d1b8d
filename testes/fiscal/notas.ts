/*
 * Builds notes as plain objects, without a database or a sale. An item comes with its amounts
 * already set, and the note adds up its items to get the totals and the payment, so a test changes
 * the items and the rest follows.
 */
import type { DocumentoNfce, ItemNfce, TributosItemNfce } from '../../compartilhado/fiscal/documento-nfce';

/**
 * Fixed amounts for a base of 100: 18% gives 18, 1.65% gives 1.65 and 7.6% gives 7.6.
 */
const TRIBUTOS: TributosItemNfce = {
  origem: 0,
  cst: '00',
  baseIcms: 100,
  aliquotaIcms: 18,
  valorIcms: 18,
  valorFcp: 0,
  baseSt: 0,
  aliquotaSt: 0,
  valorSt: 0,
  valorFcpSt: 0,
  baseStRetida: 0,
  aliquotaStRetida: 0,
  valorIcmsSubstituto: 0,
  valorStRetido: 0,
  cstPis: '01',
  basePis: 100,
  aliquotaPis: 1.65,
  valorPis: 1.65,
  cstCofins: '01',
  baseCofins: 100,
  aliquotaCofins: 7.6,
  valorCofins: 7.6,
  valorAproximadoTributos: 31.45,
};

export function itemDeTeste(
  mudancas: Partial<ItemNfce> = {},
  tributos: Partial<TributosItemNfce> = {},
): ItemNfce {
  // Nothing is worked out here: 4 * 25 = 100 holds by default, but a test that changes the
  // quantity must also change `valorTotal` and the taxes. Taxes are given by the second parameter,
  // since `tributos` in `mudancas` is overwritten.
  return {
    numero: 1,
    codigo: '10',
    gtin: '7891000300105',
    descricao: 'Arroz branco tipo 1 5kg',
    ncm: '10063021',
    cfop: '5102',
    unidade: 'UN',
    quantidade: 4,
    valorUnitario: 25,
    valorTotal: 100,
    desconto: 0,
    ...mudancas,
    tributos: { ...TRIBUTOS, ...tributos },
  };
}

/**
 * Sums of decimals leave a tail: 0.1 + 0.2 is 0.30000000000000004, and comes out as 0.3.
 */
const emCentavos = (valor: number) => Math.round(valor * 100) / 100;

/** Its totals follow from its items, and one payment in cash pays it unless others are given. */
export function notaDeTeste(
  mudancas: Partial<DocumentoNfce> = {},
  itens: ItemNfce[] = [itemDeTeste()],
): DocumentoNfce {
  // Adds first and rounds once at the end; an empty list gives 0.
  const somar = (valor: (item: ItemNfce) => number) =>
    emCentavos(itens.reduce((soma, item) => soma + valor(item), 0));
  // This one includes the FCP on ST, unlike the field of the same name in `totais`, where the two
  // stand apart.
  const valorSt = somar(({ tributos }) => tributos.valorSt + tributos.valorFcpSt);
  // An item of 100 with a discount of 10, ST of 4 and FCP on ST of 1 gives 90 + 5 = 95.
  const valorTotal = emCentavos(somar(item => item.valorTotal - item.desconto) + valorSt);
  // `mudancas` comes last and replaces whole blocks. Totals given there do not change the payment,
  // which keeps the value worked out above.
  return {
    ambiente: 'PRODUCAO',
    serie: 1,
    numero: 123,
    tipoEmissao: 1,
    emitidaEm: new Date('2026-08-06T17:32:10Z'),
    codigoNumerico: 87654321,
    emitente: {
      uf: 'SP',
      cnpj: '98.765.432/0001-98',
      razaoSocial: 'Mercado Modelo do Bairro Ltda',
      nomeFantasia: 'Mercado Modelo',
      logradouro: 'Rua das Flores',
      numero: '100',
      bairro: 'Centro',
      codigoMunicipio: 3550308,
      municipio: 'São Paulo',
      cep: '01001-000',
      telefone: '(11) 3333-4444',
      inscricaoEstadual: '110.042.490.114',
      codigoRegime: 3,
    },
    itens,
    pagamentos: [{ meio: '01', valor: valorTotal }],
    troco: 0,
    totais: {
      baseIcms: somar(({ tributos }) => tributos.baseIcms),
      valorIcms: somar(({ tributos }) => tributos.valorIcms),
      valorFcp: somar(({ tributos }) => tributos.valorFcp),
      baseSt: somar(({ tributos }) => tributos.baseSt),
      valorSt: somar(({ tributos }) => tributos.valorSt),
      valorFcpSt: somar(({ tributos }) => tributos.valorFcpSt),
      valorProdutos: somar(item => item.valorTotal),
      valorFrete: 0,
      valorSeguro: 0,
      valorDesconto: somar(item => item.desconto),
      valorOutros: 0,
      valorIpi: 0,
      valorPis: somar(({ tributos }) => tributos.valorPis),
      valorCofins: somar(({ tributos }) => tributos.valorCofins),
      valorTotal,
      valorAproximadoTributos: somar(({ tributos }) => tributos.valorAproximadoTributos),
      valorAproximadoTributosFederal: 0,
      valorAproximadoTributosEstadual: 0,
      valorAproximadoTributosMunicipal: 0,
    },
    responsavelTecnico: {
      cnpj: '12.345.678/0001-95',
      contato: 'Suporte técnico',
      email: 'suporte@exemplo.com.br',
      telefone: '(44) 99999-8888',
    },
    versaoAplicativo: 'PDV DORVANTA',
    ...mudancas,
  };
}
