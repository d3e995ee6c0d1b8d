import { CLASSIFICACOES_IBS_CBS } from '../../compartilhado/fiscal/classificacoes-ibs-cbs';
import type {
  DocumentoNfce,
  ItemNfce,
  PagamentoNfce,
  TributosItemNfce,
} from '../../compartilhado/fiscal/documento-nfce';
import type { Sorteio } from '../apoio/sorteio';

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

const emCentavos = (valor: number) => Math.round(valor * 100) / 100;

/** Its totals follow from its items, and one payment in cash pays it unless others are given. */
export function notaDeTeste(
  mudancas: Partial<DocumentoNfce> = {},
  itens: ItemNfce[] = [itemDeTeste()],
): DocumentoNfce {
  const somar = (valor: (item: ItemNfce) => number) =>
    emCentavos(itens.reduce((soma, item) => soma + valor(item), 0));
  const valorSt = somar(({ tributos }) => tributos.valorSt + tributos.valorFcpSt);
  const valorTotal = emCentavos(somar(item => item.valorTotal - item.desconto) + valorSt);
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

const CSTS = ['00', '10', '20', '30', '40', '41', '50', '51', '60', '70', '90'];
const CSOSNS = ['101', '102', '103', '201', '202', '203', '300', '400', '500', '900'];
const CONTRIBUICOES = ['1', '02', '03', '04', '05', '06', '07', '08', '09', '49', '99'];
const MEIOS = ['01', '02', '03', '04', '05', '17', '20', '99'];
const GTINS = [
  '7891000300105',
  '12345670',
  '012345678905',
  '2000001',
  '123456789',
  '20000010123456',
  '',
  null,
];
const CLASSES = CLASSIFICACOES_IBS_CBS.filter(linha => linha.nfce);
/** What people type, and what the layout refuses when it comes out as typed. */
const TEXTOS = [
  'Pão de queijo — 1ª linha “especial”',
  'M&M <amendoim> 45g',
  '  Açúcar\tcristal\r\nespecial 5 kg  ',
  `Kit promocional ${'muito comprido '.repeat(40)}`,
  'Caf\u00e9 com\u00a0leite 🍰',
  "Água 'sem gás' 500ml 50% ½ º",
];

/** Any sale that a till can bring about: every tax code, tender and way to type a text, discounts and weights. */
export function notaSorteada(sortear: Sorteio, numero: number): DocumentoNfce {
  const um = <T>(lista: readonly T[]) => lista[sortear(lista.length)]!;
  const reais = (ate: number) => sortear(ate * 100) / 100;
  const asVezes = <T>(valor: T) => (sortear(3) === 0 ? valor : null);
  const regimeNormal = sortear(2) === 0;

  const itens = Array.from({ length: 1 + sortear(8) }, (_, i): ItemNfce => {
    const quantidade = um([1, 2, 12, 0.238, 1.5, 1500]);
    const valorUnitario = 0.01 + reais(200);
    const valorTotal = Math.max(0.01, emCentavos(quantidade * valorUnitario));
    const classe = um(CLASSES);
    return itemDeTeste(
      {
        numero: i + 1,
        gtin: um(GTINS),
        descricao: um(TEXTOS),
        ncm: um(['10063021', '1006.30.21', '', '100630219']),
        cest: um([null, '', '1700100', '17.001.00', '1700']),
        unidade: um(['UN', 'KG', 'Pacote grande', 'CX 12 UN']),
        quantidade,
        valorUnitario,
        valorTotal,
        desconto: asVezes(emCentavos(valorTotal / 3)) ?? 0,
        informacoesAdicionais: asVezes(um(TEXTOS)),
      },
      {
        origem: sortear(9),
        cst: regimeNormal ? um([...CSTS, null]) : null,
        csosn: regimeNormal ? null : um(CSOSNS),
        reducaoBaseIcms: um([null, 0, 33.33, 41.176]),
        valorFcp: asVezes(reais(5)) ?? 0,
        aliquotaFcp: um([null, 2]),
        mva: um([null, 0, 45.5]),
        reducaoBaseSt: um([null, 0, 10]),
        baseSt: reais(100),
        aliquotaSt: 18,
        valorSt: reais(20),
        valorFcpSt: asVezes(reais(5)) ?? 0,
        baseStRetida: reais(100),
        aliquotaStRetida: um([0, 20]),
        valorStRetido: reais(20),
        cstPis: um(CONTRIBUICOES),
        cstCofins: um(CONTRIBUICOES),
        cstIbsCbs: classe.cst,
        cClassTrib: classe.cClassTrib,
        valorAproximadoTributos: reais(30),
      },
    );
  });

  const pagamentos = Array.from({ length: 1 + sortear(3) }, (): PagamentoNfce => {
    const meio = um(MEIOS);
    const cartao = meio === '03' || meio === '04';
    return {
      meio,
      descricao: um([null, ' ', 'Vale-compra da devolução']),
      valor: 0.01 + reais(500),
      indicadorPagamento: um([null, 0, 1]),
      bandeira: cartao ? um([null, '01', '99']) : null,
      autorizacao: cartao ? um([null, '', '123456', 'AUT 4567 8901 2345 678 90']) : null,
    };
  });

  const base = notaDeTeste({}, itens);
  return {
    ...base,
    ambiente: um(['PRODUCAO', 'HOMOLOGACAO']),
    serie: sortear(1000),
    numero,
    tipoEmissao: um([1, 9]),
    justificativaContingencia: asVezes('Sem conexão com a internet — provedor fora do ar'),
    codigoNumerico: null,
    emitente: {
      ...base.emitente,
      codigoRegime: regimeNormal ? 3 : um([1, 2, 4]),
      numero: um(['100', '', '  ', null, 'KM 4']),
      complemento: asVezes('Loja 2 – térreo'),
      nomeFantasia: asVezes(um(TEXTOS)),
      telefone: asVezes('(11) 3333-4444'),
      inscricaoEstadual: um(['110.042.490.114', '', 'Isento']),
    },
    consumidor: um([
      null,
      { documento: '529.982.247-25', nome: um([null, '', '.', 'José da Silva']) },
      { documento: '11222333000181', nome: um(TEXTOS), email: asVezes('jose@exemplo.com.br') },
      { documento: '1234567890' },
    ]),
    pagamentos,
    troco: asVezes(reais(50)) ?? 0,
    informacoesComplementares: um([
      null,
      '',
      '😀',
      'Obrigado pela preferência!',
      'Troque em 7 dias. '.repeat(400),
    ]),
  };
}
