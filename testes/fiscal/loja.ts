/*
 * Gives the tests a store, its fiscal package and a product's tax rule, all valid by default, with
 * parameters for what a test wants different. `PACOTE_DE_TESTE` has what a document needs,
 * `pacoteDeTeste` widens it to the whole package, and `snapshotDeTeste` turns the rule into the
 * text kept with a product.
 */
import type { RegraFiscal, SnapshotFiscal } from '../../compartilhado/fiscal/regra-fiscal';
import type { PacoteDoDocumento } from '../../main/servicos/fiscal/documento/venda-local';
import type { PacoteFiscal } from '../../main/servicos/fiscal/pacote';

/** A store of the regime normal in São Paulo, as its fiscal package tells it. */
export const PACOTE_DE_TESTE: PacoteDoDocumento = {
  ambiente: 'PRODUCAO',
  emitente: {
    uf: 'SP',
    cnpj: '98765432000198',
    razaoSocial: 'Mercado Modelo do Bairro Ltda',
    logradouro: 'Rua das Flores',
    numero: '100',
    bairro: 'Centro',
    codigoMunicipio: 3550308,
    municipio: 'São Paulo',
    cep: '01001000',
    inscricaoEstadual: '110042490114',
    codigoRegime: 3,
  },
  configuracao: { mensagemRodape: 'Volte sempre' },
  responsavelTecnico: {
    cnpj: '12345678000195',
    contato: 'Suporte',
    email: 'suporte@exemplo.com.br',
    telefone: '44999998888',
  },
};

/**
 * `mudanca` replaces whole blocks: a test that gives `configuracao` must give all of its fields,
 * since nothing is merged inside it. The server's time is taken at each call.
 */
export function pacoteDeTeste(mudanca: Partial<PacoteFiscal> = {}): PacoteFiscal {
  return {
    ...PACOTE_DE_TESTE,
    serie: 1,
    configuracao: {
      testeHomologacaoOk: true,
      larguraBobinaMm: 80,
      mensagemRodape: 'Volte sempre',
      prazoCancelamentoMin: 30,
    },
    enderecos: {
      consultaQr: 'https://www.homologacao.nfce.fazenda.sp.gov.br/qrcode',
      urlChave: 'https://www.homologacao.nfce.fazenda.sp.gov.br/consulta',
    },
    faixasInutilizadas: [],
    horaDoServidor: new Date().toISOString(),
    ...mudanca,
  };
}

/** Taxed in full, without ST, IPI or FCP, unless told otherwise. */
export const REGRA_DE_TESTE: RegraFiscal = {
  origemMercadoria: 0,
  cstIcms: '00',
  csosn: null,
  aliquotaIcms: 18,
  aliquotaIcmsInterestadual: null,
  reducaoBaseIcms: 0,
  aliquotaFcp: 0,
  temSt: false,
  mvaOriginal: 0,
  aliquotaSt: 0,
  reducaoBaseSt: 0,
  aliquotaFcpSt: 0,
  pautaFiscal: null,
  cstPis: '01',
  aliquotaPis: 1.65,
  cstCofins: '01',
  aliquotaCofins: 7.6,
  monofasico: false,
  temIpi: false,
  cstIpiSaida: null,
  cstIpiEntrada: null,
  aliquotaIpi: 0,
};

/** As the catalogue stores it with a product. */
export function snapshotDeTeste(
  regra: Partial<RegraFiscal> = {},
  outros: Partial<SnapshotFiscal> = {},
): string {
  // `regra` is merged field by field, so `{ cstIcms: '40' }` keeps the 18 of `aliquotaIcms` and
  // the rest. A `regra` inside `outros` would replace the merged one whole.
  const snapshot: SnapshotFiscal = {
    regra: { ...REGRA_DE_TESTE, ...regra },
    cfop: '5102',
    ncm: '10063021',
    gtin: '7891000300105',
    ...outros,
  };
  // JSON keeps the fields that are null but drops those that are undefined.
  return JSON.stringify(snapshot);
}
