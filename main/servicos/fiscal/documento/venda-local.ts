/*
 * Turns a stored sale into the data of its consumer note. The sale, its items that weren't
 * cancelled and its payments are read first. The discount is then split over the items, and each
 * item gets its tax rule and its taxes. Totals and additional information are added up from those
 * same item results, so the order of the steps matters. Amounts come in as centavos and
 * thousandths and leave as reais and units.
 */
import { codigoBandeira } from '../../../../compartilhado/cartoes';
import { arredondar, dinheiro } from '../../../../compartilhado/fiscal/arredondar';
import type { ContextoFiscal, ItemCalculado } from '../../../../compartilhado/fiscal/calculo-fiscal';
import { documentoValido } from '../../../../compartilhado/fiscal/documento';
import type {
  AmbienteFiscal,
  DocumentoNfce,
  EmitenteNfce,
  ItemNfce,
  PagamentoNfce,
  ResponsavelTecnicoNfce,
  TotaisNfce,
  TributosItemNfce,
} from '../../../../compartilhado/fiscal/documento-nfce';
import {
  type ItemRateado,
  type RateioDesconto,
  ratearDesconto,
} from '../../../../compartilhado/fiscal/rateio';
import type { SnapshotFiscal } from '../../../../compartilhado/fiscal/regra-fiscal';
import { calcular } from '../../../../compartilhado/fiscal/tributos';
import { textoTributosExtras } from '../../../../compartilhado/fiscal/tributos-extras';
import { type Banco, preparar } from '../../../dados/conexao';
import { instanteDaEmissao } from './instante-da-emissao';
import { comRegraVigente, ErroFiscalDeCadastro, type ItemComRegra, lerRegra } from './regra-do-item';
import { tributosDoItem } from './tributos-do-item';

/** What the note takes from the fiscal package that the back office sends. */
export interface PacoteDoDocumento {
  ambiente: AmbienteFiscal;
  emitente: EmitenteNfce;
  /**
   * Opens the note's additional information; when it is missing, its separator goes too.
   */
  configuracao: { mensagemRodape?: string | null };
  responsavelTecnico: ResponsavelTecnicoNfce;
}

/**
 * The sale itself supplies an absent issue instant or consumer document; the other optional fields
 * simply end up null in the note.
 */
export interface OpcoesDoDocumento {
  serie: number;
  numero: number;
  /** 1 normal, 9 offline contingency. */
  tipoEmissao: number;
  /** The sale's own instant when absent. */
  emitidaEm?: Date | string | null;
  /**
   * Besides going into the note, it helps `instanteDaEmissao` choose the issue instant when
   * `emitidaEm` is absent.
   */
  entrouEmContingenciaEm?: Date | string | null;
  justificativaContingencia?: string | null;
  /** Of a stored key, so that the same one comes out. */
  codigoNumerico?: number | null;
  cpfCnpjConsumidor?: string | null;
}

/**
 * One row of the first query in `lerVenda`, so the names must match its columns and aliases. The
 * customer's fields are null for a sale without a customer, because of the LEFT JOIN.
 */
interface LinhaVenda {
  cpf_na_nota: string | null;
  desconto_total_centavos: number;
  total_centavos: number;
  troco_centavos: number;
  criada_em: string;
  cliente_nome: string | null;
  cliente_documento: string | null;
}

/**
 * Still in stored units: 1500 thousandths at 1299 centavos are 1.5 units at R$ 12.99. The split
 * does the conversion, and the note takes its converted values.
 */
interface LinhaItem extends ItemComRegra {
  codigo_produto: number;
  unidade_sigla: string;
  quantidade_milesimos: number;
  preco_unitario_centavos: number;
  desconto_centavos: number;
}

interface LinhaPagamento {
  tipo: string;
  finalizadora_nome: string;
  valor_centavos: number;
  troco_centavos: number;
  parcelas: number;
  bandeira: string | null;
  autorizacao: string | null;
  /**
   * When filled on a PIX payment, it changes the payment's code from 20 to 17.
   */
  cobranca_pix_id: string | null;
}

const VERSAO_APLICATIVO = 'PDV DORVANTA';
/**
 * The one `codigoRegime` calculated as PRESUMIDO; any other value counts as SIMPLES.
 */
const REGIME_NORMAL = 3;

/**
 * Keyed by the `tipo` of `venda_pagamento`. A type without an entry here raises no error: it goes
 * out as 99.
 */
const MEIO_DE_PAGAMENTO: Record<string, string> = {
  DINHEIRO: '01',
  CHEQUE: '02',
  CARTAO_CREDITO: '03',
  CARTAO_DEBITO: '04',
  PRAZO: '05',
  PIX: '20',
  OUTRO: '99',
};
const MEIO_OUTRO = '99';
/** Charged through the bank, and told by the payment itself: today's settings don't rewrite an old note. */
const MEIO_PIX_DINAMICO = '17';

/** The consumer note of a stored sale; throws `ErroFiscalDeCadastro` where tax data are missing. */
export function montarDocumentoDaVendaLocal(
  banco: Banco,
  vendaId: string,
  pacote: PacoteDoDocumento,
  opcoes: OpcoesDoDocumento,
): DocumentoNfce {
  // Throws before any tax is worked out when the sale can't become a note.
  const { venda, itens, pagamentos } = lerVenda(banco, vendaId);
  const rateio = ratearDescontoDaVenda(venda, itens);
  const contexto = contextoDaLoja(pacote.emitente);
  const { codigoRegime } = pacote.emitente;
  // `rateio.itens` is read by position, so it has to match `itens` in order and length. Numbers
  // run from 1 without gaps: with the second of three items cancelled, the note has items 1 and 2.
  const montados = itens.map((item, i) => {
    const regra = lerRegra(comRegraVigente(banco, item, codigoRegime), codigoRegime);
    return montarItem(contexto, item, regra, rateio.itens[i]!, i + 1);
  });
  const entrouEmContingenciaEm = opcoes.entrouEmContingenciaEm
    ? new Date(opcoes.entrouEmContingenciaEm)
    : null;
  // Items, totals and additional information all draw on `montados`, so they can't report
  // different taxes for the same item.
  return {
    ambiente: pacote.ambiente,
    serie: opcoes.serie,
    numero: opcoes.numero,
    tipoEmissao: opcoes.tipoEmissao,
    emitidaEm: opcoes.emitidaEm
      ? new Date(opcoes.emitidaEm)
      : instanteDaEmissao(venda.criada_em, entrouEmContingenciaEm),
    entrouEmContingenciaEm,
    justificativaContingencia: opcoes.justificativaContingencia ?? null,
    codigoNumerico: opcoes.codigoNumerico ?? null,
    emitente: pacote.emitente,
    consumidor: montarConsumidor(venda, opcoes.cpfCnpjConsumidor),
    itens: montados.map(({ item }) => item),
    pagamentos: pagamentos.map(montarPagamento),
    troco: venda.troco_centavos / 100,
    totais: somarTotais(rateio, montados),
    informacoesComplementares: informar(pacote.configuracao.mensagemRodape, montados),
    responsavelTecnico: pacote.responsavelTecnico,
    versaoAplicativo: VERSAO_APLICATIVO,
  };
}

function lerVenda(banco: Banco, vendaId: string) {
  const venda = preparar<LinhaVenda>(
    banco,
    `SELECT v.cpf_na_nota, v.desconto_total_centavos, v.total_centavos, v.troco_centavos, v.criada_em,
       c.nome AS cliente_nome, c.cpf_cnpj AS cliente_documento
     FROM venda v LEFT JOIN cliente c ON c.id = v.cliente_id WHERE v.id = ?`,
  ).get(vendaId);
  if (!venda) throw new ErroFiscalDeCadastro('Venda não encontrada neste caixa.');
  // Cancelled items stay in the table and are left out here, so that neither the discount, the
  // taxes nor the numbering sees them. The order by `sequencia` gives an item the same number
  // whenever the note is built again.
  const itens = preparar<LinhaItem>(
    banco,
    `SELECT id, produto_id, codigo_produto, descricao_snapshot, unidade_sigla, quantidade_milesimos,
       preco_unitario_centavos, desconto_centavos, fiscal_snapshot_json
     FROM venda_item WHERE venda_id = ? AND cancelado = 0 ORDER BY sequencia`,
  ).all(vendaId);
  // Also reached when every item of the sale was cancelled.
  if (!itens.length) throw new ErroFiscalDeCadastro('Venda sem item não emite NFC-e.');
  // Looks at the sale's stored total, since the note's own doesn't exist yet; a negative one is
  // stopped too.
  if (venda.total_centavos <= 0) {
    throw new ErroFiscalDeCadastro('Venda com total zerado não emite NFC-e (RN29).');
  }
  // No rows is no error here: the note then gets an empty list of payments.
  const pagamentos = preparar<LinhaPagamento>(
    banco,
    `SELECT tipo, finalizadora_nome, valor_centavos, troco_centavos, parcelas, bandeira, autorizacao, cobranca_pix_id
     FROM venda_pagamento WHERE venda_id = ? ORDER BY rowid`,
  ).all(vendaId);
  return { venda, itens, pagamentos };
}

/**
 * The sale's discount already includes the items' own, so only the rest is handed over to be
 * split. With 500 centavos in total and items holding 120 and 80, R$ 3.00 remains.
 */
function ratearDescontoDaVenda(venda: LinhaVenda, itens: LinhaItem[]): RateioDesconto {
  const dosItens = itens.reduce((soma, item) => soma + item.desconto_centavos, 0);
  // The floor of zero matters when the items' own discounts exceed the stored total: 200 against
  // 150 would otherwise split a discount of -0.50, which is a surcharge.
  return ratearDesconto(
    itens.map(item => ({
      referencia: item.id,
      quantidade: item.quantidade_milesimos / 1000,
      valorUnitario: item.preco_unitario_centavos / 100,
      descontoProprio: item.desconto_centavos / 100,
    })),
    Math.max(0, (venda.desconto_total_centavos - dosItens) / 100),
  );
}

/** A counter sale never leaves the state. */
function contextoDaLoja({ uf, codigoRegime }: EmitenteNfce): ContextoFiscal {
  return {
    direcao: 'SAIDA',
    ufEmpresa: uf,
    ufDestino: uf,
    consumidorFinal: true,
    regimeEmpresa: codigoRegime === REGIME_NORMAL ? 'PRESUMIDO' : 'SIMPLES',
  };
}

/**
 * The engine's result travels beside the note's item because `somarTotais` and `informar` read the
 * approximate and the extra taxes from it.
 */
interface ItemMontado {
  item: ItemNfce;
  calculado: ItemCalculado;
}

function montarItem(
  contexto: ContextoFiscal,
  linha: LinhaItem,
  { cfop, regra, ncm, cest, gtin, ibpt, camposExtras, stRetido }: SnapshotFiscal,
  { referencia, quantidade, valorUnitario, valorProdutos, desconto }: ItemRateado,
  numero: number,
): ItemMontado {
  // One item per call, hence the `[0]`. The cap in numbers: 0.155 at 9.99 is 1.54845, so a
  // discount of 1.55 would leave a base of -0.00155; capped, it leaves zero.
  const calculado = calcular(contexto, [
    {
      referencia,
      quantidade,
      valorUnitario,
      // The engine doesn't round a weighed item's value to centavos: one given away would get negative bases.
      desconto: Math.min(desconto, quantidade * valorUnitario),
      cfop,
      regra,
      ncm,
      ibpt,
      camposExtras,
      stRetidoUnitario: stRetido ?? null,
    },
  ]).itens[0]!;
  // The discount shown is the full one of the split, not the capped one given to the engine. It
  // and `valorProdutos` come from the same split whose totals `somarTotais` uses.
  const item: ItemNfce = {
    numero,
    codigo: String(linha.codigo_produto),
    gtin,
    descricao: linha.descricao_snapshot,
    ncm: ncm ?? '',
    cest,
    cfop,
    unidade: linha.unidade_sigla,
    quantidade,
    valorUnitario,
    valorTotal: valorProdutos,
    desconto,
    informacoesAdicionais: textoTributosExtras(calculado.tributosExtras) || null,
    tributos: tributosDoItem(regra, calculado),
  };
  return { item, calculado };
}

function montarPagamento(pagamento: LinhaPagamento): PagamentoNfce {
  const { tipo, valor_centavos, troco_centavos, parcelas, bandeira, autorizacao, cobranca_pix_id } =
    pagamento;
  // A purchase of 37.50 paid with 50.00 is stored as 3750 with 1250 of change, and goes out as
  // 50.00. The indicator is 1 for PRAZO or more than one instalment; a card payment in a single
  // one stays 0.
  return {
    meio: tipo === 'PIX' && cobranca_pix_id ? MEIO_PIX_DINAMICO : (MEIO_DE_PAGAMENTO[tipo] ?? MEIO_OUTRO),
    descricao: pagamento.finalizadora_nome,
    // The stored value is net of change, which the note tells apart.
    valor: (valor_centavos + troco_centavos) / 100,
    indicadorPagamento: tipo === 'PRAZO' || parcelas > 1 ? 1 : 0,
    bandeira: codigoBandeira(bandeira),
    autorizacao,
  };
}

/** A number typed for the note was checked then; an impossible one on record would have the whole note refused. */
function montarConsumidor(venda: LinhaVenda, documentoDaNota: string | null | undefined) {
  const doCadastro = documentoValido(venda.cliente_documento ?? '') ? venda.cliente_documento : null;
  // The document given for this issue wins over the one typed at the sale, and that one over the
  // customer's record. Only null or undefined passes the choice on.
  const documento = documentoDaNota ?? venda.cpf_na_nota ?? doCadastro;
  // The name is that of the customer's record even when the document came from elsewhere. Without
  // a document the name is dropped as well.
  return documento ? { documento, nome: venda.cliente_nome, email: null } : null;
}

/** The total is that of the items and never the sale's own, or the note wouldn't add up. */
function somarTotais(rateio: RateioDesconto, montados: ItemMontado[]): TotaisNfce {
  const somar = (valor: (tributos: TributosItemNfce, calculado: ItemCalculado) => number) =>
    arredondarSoma(montados.reduce((soma, { item, calculado }) => soma + valor(item.tributos, calculado), 0));
  const valorSt = somar(tributos => tributos.valorSt);
  const valorFcpSt = somar(tributos => tributos.valorFcpSt);
  // Only ST and FCP ST are added to the value of the items: 95.00 with 4.20 and 0.80 gives 100.00.
  // The other taxes are reported but not added, and the fixed zeros take no part in the sum.
  return {
    baseIcms: somar(tributos => tributos.baseIcms),
    valorIcms: somar(tributos => tributos.valorIcms),
    valorFcp: somar(tributos => tributos.valorFcp),
    baseSt: somar(tributos => tributos.baseSt),
    valorSt,
    valorFcpSt,
    valorProdutos: rateio.valorProdutos,
    valorFrete: 0,
    valorSeguro: 0,
    valorDesconto: rateio.valorDesconto,
    valorOutros: 0,
    valorIpi: 0,
    valorPis: somar(tributos => tributos.valorPis),
    valorCofins: somar(tributos => tributos.valorCofins),
    valorTotal: arredondarSoma(rateio.valorTotal + valorSt + valorFcpSt),
    valorAproximadoTributos: somar((_, calculado) => calculado.valorAproximadoTributos),
    valorAproximadoTributosFederal: somar((_, calculado) => calculado.valorAproximadoTributosFederal),
    valorAproximadoTributosEstadual: somar((_, calculado) => calculado.valorAproximadoTributosEstadual),
    valorAproximadoTributosMunicipal: somar((_, calculado) => calculado.valorAproximadoTributosMunicipal),
  };
}

/** Without the nudge of the item values: what is summed here has two decimals already. */
function arredondarSoma(soma: number): number {
  // Removes what binary fractions leave behind: 0.1 + 0.2 adds up to 0.30000000000000004 and comes
  // out as 0.3.
  return Math.round(soma * 100) / 100;
}

/** Taxes of a category's extra fields have no element of their own in the totals. */
function informar(rodape: string | null | undefined, montados: ItemMontado[]): string | null {
  // Rounded before the comparison, so that a sum which rounds to zero adds no text.
  const extras = arredondar(
    montados.reduce((soma, { calculado }) => soma + calculado.valorTributosExtras, 0),
  );
  const textos = [
    rodape,
    extras > 0 && `Tributos informados fora do leiaute oficial (campos extras): R$ ${dinheiro(extras)}`,
  ];
  // Drops a missing footer and the `false` of a sale without extra taxes; when nothing remains,
  // the empty string becomes null.
  return textos.filter(Boolean).join(' | ') || null;
}
