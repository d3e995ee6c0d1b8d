/*
 * Makes a thousand random sales through the real sale service and turns each into a signed note.
 * The catalogue is filled once, half for each kind of tax code, and a flag keeps the sale's
 * products and the store's regime on the same half. Each note's sums are compared as soon as it is
 * made, while schema and signatures are checked for the whole batch at the end.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { CLASSIFICACOES_IBS_CBS } from '../../compartilhado/fiscal/classificacoes-ibs-cbs';
import type { DocumentoNfce } from '../../compartilhado/fiscal/documento-nfce';
import type { RegraFiscal } from '../../compartilhado/fiscal/regra-fiscal';
import { abrirMaterial } from '../../main/servicos/fiscal/certificado/assinatura';
import {
  montarDocumentoDaVendaLocal,
  type PacoteDoDocumento,
} from '../../main/servicos/fiscal/documento/venda-local';
import { criarSorteio } from '../apoio/sorteio';
import { montarTerminal, type TerminalDeTeste } from '../apoio/venda';
import { arquivoA1, emitirCertificado } from '../sefaz/certificados';
import { errosNaAssinatura, errosNoEsquema } from './esquema';
import { PACOTE_DE_TESTE, snapshotDeTeste } from './loja';
import { assinarNota } from './nota-assinada';

const CSTS = ['00', '10', '20', '30', '40', '41', '50', '51', '60', '70', '90'];
const CSOSNS = ['101', '102', '103', '201', '202', '203', '300', '400', '500', '900'];
const CONTRIBUICOES = ['01', '02', '03', '04', '05', '06', '07', '08', '09', '49', '99'];
/**
 * Codes of several lengths, as well as an empty one and none at all.
 */
const GTINS = ['7891000300105', '12345670', '012345678905', '2000001', '123456789', '', null];
/**
 * Only the classifications marked for this kind of note are drawn.
 */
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
const FORMAS = ['DINHEIRO', 'CHEQUE', 'CARTAO_CREDITO', 'CARTAO_DEBITO', 'PRAZO', 'PIX', 'OUTRO'];
const PRODUTOS_POR_REGIME = 200;
const VENDAS = 1000;

/**
 * Catalogue, sales and packages draw from this one sequence, so a draw added or moved changes what
 * comes after it.
 */
const sortear = criarSorteio(17);
/**
 * An entry listed twice comes out twice as often: `um([0, 0, 33.33])` gives 0 two times in three.
 */
const um = <T>(lista: readonly T[]): T => lista[sortear(lista.length)]!;

let t: TerminalDeTeste;
beforeAll(() => {
  t = montarTerminal();
  // The default limit of 500 would not cover the discounts drawn below, which go up to 9999.
  t.entrar({ limiteDescontoPctMil: 10_000 });
  // The limit must hold all sales on credit together: at most 12 entries of 12 units at 3000
  // centavos, 432,000 for each sale and 432 million for a thousand.
  t.cliente('Ana', 1_000_000_000, { cpf_cnpj: '52998224725' });
  for (const tipo of FORMAS) t.forma(tipo, tipo);
  for (let codigo = 1; codigo <= 2 * PRODUTOS_POR_REGIME; codigo++) cadastrar(codigo);
});
afterAll(() => t.fechar());

/** Every tax code with every other field drawn: also what a store fills in without need. */
function cadastrar(codigo: number): void {
  // Codes 1 to 200 carry a CST and 201 to 400 a CSOSN; the other field stays null.
  const simples = codigo > PRODUTOS_POR_REGIME;
  const classe = um(CLASSES);
  // The tax code goes by turns and not by draw, so none is left out: the 200 products of the
  // second half give each of the ten CSOSNs 20 times.
  const regra: Partial<RegraFiscal> = {
    origemMercadoria: sortear(9),
    cstIcms: simples ? null : CSTS[codigo % CSTS.length]!,
    csosn: simples ? CSOSNS[codigo % CSOSNS.length]! : null,
    reducaoBaseIcms: um([0, 0, 33.33]),
    aliquotaFcp: um([0, 2]),
    temSt: sortear(2) === 0,
    mvaOriginal: um([0, 45.5]),
    aliquotaSt: um([0, 18]),
    aliquotaFcpSt: um([0, 2]),
    pautaFiscal: um([null, null, 7.35]),
    cstPis: um(CONTRIBUICOES),
    cstCofins: um(CONTRIBUICOES),
    monofasico: sortear(5) === 0,
    temIpi: sortear(5) === 0,
    aliquotaIpi: 5,
    cstIbsCbs: classe.cst,
    cClassTrib: classe.cClassTrib,
  };
  const fiscal_snapshot_json = snapshotDeTeste(regra, {
    ibpt: { nacionalFederal: 13.45, importadosFederal: 15.45, estadual: 18, municipal: 0 },
    stRetido: um([null, { base: 3.21, valor: 0.57, substituto: 0.38, aliquota: 18 }]),
    camposExtras: um([
      null,
      [{ slug: 'a', rotulo: um(TEXTOS), valor: '1,5', calculo: 'PERCENTUAL_SOBRE_ITEM' }],
    ]),
    gtin: um(GTINS),
    ncm: um(['10063021', '1006.30.21', '', null, '100630219']),
    cest: um([null, '', '1700100', '17.001.00', '1700']),
  });
  const colunas = { fiscal_snapshot_json, descricao: um(TEXTOS), descricao_reduzida: um(TEXTOS) };
  // Every third product costs from 1 to 30 centavos, where rounding weighs most; the others go up
  // to 3000.
  const preco = 1 + sortear(codigo % 3 ? 3000 : 30);
  // Codes divisible by 4 are sold by weight. `vender` repeats this test to choose the quantity, so
  // the two must agree.
  if (codigo % 4)
    t.produto(codigo, preco, { ...colunas, unidade_sigla: um(['UN', 'Pacote grande', 'CX 12 UN']) });
  else t.pesavel(codigo, preco, codigo, colunas);
}

/** A sale as the counter makes it, with discounts, weights and up to three tenders; null when nothing is due. */
async function vender(simples: boolean): Promise<string | null> {
  const { venda } = t;
  // Clears what a sale with nothing due left open when it returned null.
  await venda.descartarVenda();
  for (let resta = 1 + sortear(12); resta > 0; resta--) {
    // Draws from one half of the catalogue: product 37 of the second half is `p237`.
    const codigo = 1 + sortear(PRODUTOS_POR_REGIME) + (simples ? PRODUTOS_POR_REGIME : 0);
    // By unit the quantity is a multiple of 1000, from 1000 to 12,000; by weight it is any number
    // from 1 to 4000.
    venda.lancarProduto(`p${codigo}`, codigo % 4 ? 1000 * (1 + sortear(12)) : 1 + sortear(4000));
    if (sortear(5) === 0) venda.descontoItemPercentual(venda.estado().ultimoItemId!, sortear(10_000));
  }
  if (sortear(2) === 0) venda.descontoVendaPercentual(um([1, 500, 3333, 9999]));
  if (sortear(3) === 0) venda.vincularCliente('Ana');
  else if (sortear(2) === 0) venda.definirCpfNaNota('11222333000181');
  // Discounts on small prices can bring the total to zero; the test then draws another sale.
  if (venda.estado().totalCentavos === 0) return null;

  for (let parte = 1; venda.estado().restanteCentavos > 0; parte++) {
    const { restanteCentavos, clienteId } = venda.estado();
    // `PRAZO` is left out when no customer is linked, as there would be nobody to owe it.
    const forma = um(clienteId ? FORMAS : FORMAS.filter(tipo => tipo !== 'PRAZO'));
    // Two parts are drawn and the third takes what is left, so the loop ends: 1000 may be paid as
    // 400, 350 and 250.
    const valorCentavos = parte < 3 ? 1 + sortear(restanteCentavos) : restanteCentavos;
    // Only cash goes above the part drawn, by up to 4999 centavos, since it is the one form
    // registered as giving change.
    venda.adicionarPagamento({
      finalizadoraId: forma,
      valorCentavos: forma === 'DINHEIRO' ? valorCentavos + sortear(5000) : valorCentavos,
      bandeira: um([null, 'VISA', 'ALELO']),
      autorizacao: um([null, '123456']),
    });
  }
  const resposta = await venda.finalizar();
  if (!resposta.ok) throw new Error(resposta.erro);
  return resposta.dados.vendaId;
}

/**
 * The regime must suit the products: 1, 2 or 4 for those with a CSOSN, 3 for those with a CST. The
 * longest footer has 7200 characters.
 */
function pacoteSorteado(simples: boolean): PacoteDoDocumento {
  return {
    ...PACOTE_DE_TESTE,
    ambiente: um(['PRODUCAO', 'HOMOLOGACAO']),
    emitente: {
      ...PACOTE_DE_TESTE.emitente,
      codigoRegime: simples ? um([1, 2, 4]) : 3,
      numero: um(['100', '', '  ', null, 'KM 4']),
      complemento: um([null, 'Loja 2 – térreo']),
      nomeFantasia: um([null, ...TEXTOS]),
      telefone: um([null, '(11) 3333-4444']),
      inscricaoEstadual: um(['110.042.490.114', '', 'Isento']),
    },
    configuracao: { mensagemRodape: um([null, '', '😀', 'Troque em 7 dias. '.repeat(400)]) },
  };
}

/**
 * Each value is rounded to whole centavos before it is added, so that sums compare exactly: 1.15 *
 * 100 is 114.99999999999999 and becomes 115. The name must match in full, so `vBC` does not take
 * in `vBCST`, and an absent element counts as 0.
 */
const centavos = (xml: string, elemento: string): number =>
  [...xml.matchAll(new RegExp(`<${elemento}>([^<]*)<`, 'g'))].reduce(
    (soma, [, valor]) => soma + Math.round(Number(valor) * 100),
    0,
  );

/** The sums that the tax authority makes; each pair must be equal. */
function somas(xml: string, documento: DocumentoNfce): Record<string, [total: number, itens: number]> {
  // Cut before the totals, which use some of the same element names.
  const itens = xml.slice(xml.indexOf('<det '), xml.indexOf('<total>'));
  // PIS and COFINS have a `vBC` of their own, so the ICMS bases are read from these blocks alone.
  // The expression has no groups; one would be joined into the text as well.
  const icms = [...itens.matchAll(/<ICMS>.*?<\/ICMS>/g)].join('');
  const total = xml.slice(xml.indexOf('<ICMSTot>'), xml.indexOf('</ICMSTot>'));
  const daNota = (elemento: string) => centavos(total, elemento);
  const st = daNota('vST') + daNota('vFCPST');
  // With products of 1000, a discount of 100 and ST of 50, the note is worth 950, and the payments
  // less the change must come to 900.
  return {
    vBC: [daNota('vBC'), centavos(icms, 'vBC')],
    vICMS: [daNota('vICMS'), centavos(icms, 'vICMS')],
    vFCP: [daNota('vFCP'), centavos(icms, 'vFCP')],
    vBCST: [daNota('vBCST'), centavos(icms, 'vBCST')],
    vST: [daNota('vST'), centavos(icms, 'vICMSST')],
    vFCPST: [daNota('vFCPST'), centavos(icms, 'vFCPST')],
    vProd: [daNota('vProd'), centavos(itens, 'vProd')],
    vDesc: [daNota('vDesc'), centavos(itens, 'vDesc')],
    vPIS: [daNota('vPIS'), centavos(itens, 'vPIS')],
    vCOFINS: [daNota('vCOFINS'), centavos(itens, 'vCOFINS')],
    vTotTrib: [daNota('vTotTrib'), centavos(itens, 'vTotTrib')],
    vNF: [daNota('vNF'), daNota('vProd') - daNota('vDesc') + st],
    // The customer pays no ST at the counter.
    vPag: [centavos(xml, 'vPag') - centavos(xml, 'vTroco'), daNota('vNF') - st],
    troco: [centavos(xml, 'vTroco'), Math.round(documento.troco * 100)],
  };
}

test('makes of any sale a note that adds up, that the official schema accepts and another tool verifies', async () => {
  const loja = emitirCertificado({ nome: 'LOJA DE TESTE:98765432000198' });
  const material = abrirMaterial(arquivoA1(loja, [loja], 'senha'), 'senha');
  const xmls: string[] = [];
  // Counts notes and not attempts, so sales with nothing due do not lower the number checked.
  while (xmls.length < VENDAS) {
    const simples = sortear(2) === 0;
    const vendaId = await vender(simples);
    if (!vendaId) continue;
    const documento = montarDocumentoDaVendaLocal(t.banco, vendaId, pacoteSorteado(simples), {
      serie: sortear(1000),
      numero: xmls.length + 1,
      tipoEmissao: um([1, 9]),
      justificativaContingencia: um([null, 'Sem conexão com a internet — provedor fora do ar']),
    });
    const { xml } = assinarNota(documento, material);
    const diferentes = Object.entries(somas(xml, documento)).filter(([, [total, itens]]) => total !== itens);
    // The note's position stands on both sides only so that a failure shows which note it was,
    // beside the pairs that differ.
    expect({ nota: xmls.length, diferentes }).toEqual({ nota: xmls.length, diferentes: [] });
    xmls.push(xml);
  }
  // The schema tool takes all files in one run, which spares starting it for each note.
  expect(errosNoEsquema(xmls)).toBe('');
  expect(errosNaAssinatura(xmls, 'infNFe', loja.pem)).toBe('');
});
