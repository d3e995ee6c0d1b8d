/*
 * Pins how quotes and cupons are laid out on sheets of 30 lines, and that the HTML page carries
 * the same sheets. A builder makes the sample document, the sheet functions turn it into lines,
 * and small helpers count item rows per sheet or join a sheet into one string for the patterns.
 * The expectations spell out exact column gaps and row counts, so a moved column or an extra
 * header line fails here.
 */
import { describe, expect, test } from 'vitest';
import type { DocumentoDav } from '../pagina/documento-dav';
import { AVISO_CUPOM } from '../pagina/documento-dav';
import { htmlDoDavFx890 } from '../pagina/documento-dav-html';
import { extrairFolhasDoHtml } from './fx890-escp';
import { type FolhaFx890, quebrarNoTraco } from './fx890-folhas';
import { folhasDoCupomFx890 } from './fx890-folhas-cupom';
import { folhasDoDavFx890 } from './fx890-folhas-dav';

/**
 * An item is 1.5 × 10.01 = 15.015, rounded to 15.02, hence 1502 cents each in the total. The line
 * break in the description is deliberate: it has to come out as a space, or one item would take
 * two lines. Overrides replace whole top-level fields.
 */
function documento(quantos: number, campos: Partial<DocumentoDav> = {}): DocumentoDav {
  return {
    numero: 123,
    vendedor: 'Rita',
    terminal: 'Balcão 2',
    cliente: 'Ana',
    clienteDocumento: '123.456.789-09',
    clienteEndereco: 'Rua A, 10',
    criadoEm: '2026-03-02T12:00:00.000Z',
    itens: Array.from({ length: quantos }, (_, i) => ({
      sequencia: i + 1,
      codigo: i + 1,
      descricao: 'Arroz\nbranco',
      unidade: 'UN',
      quantidadeMilesimos: 1500,
      precoUnitarioCentavos: 1001,
    })),
    totalCentavos: quantos * 1502,
    validadeDias: 0,
    loja: {
      nome: 'Mercado',
      cnpj: '11.222.333/0001-81',
      inscricaoEstadual: '123',
      endereco: 'Rua B, 20',
      telefone: '(84) 3222-1000',
    },
    ...campos,
  };
}

const ITEM = /^\d{3} /;
const itensPorFolha = (folhas: FolhaFx890[], item = ITEM) =>
  folhas.map(folha => folha.filter(({ texto }) => item.test(texto)).length);
const texto = (folha: FolhaFx890 | undefined) => folha!.map(linha => linha.texto).join('\n');

describe('a quote', () => {
  // The counts match montarFolhas with room for 17 rows on a running sheet and 12 on the last. At
  // 13 items, min(17, 13 - 1) = 12 go first, so that one row is left to stand above the signature.
  test.each([
    [0, [0]],
    [12, [12]],
    [13, [12, 1]],
    [29, [17, 12]],
    [30, [17, 12, 1]],
  ])('fills the sheets of %i items to the last line, and signs on the last', (quantos, esperado) => {
    const folhas = folhasDoDavFx890(documento(quantos));
    expect(itensPorFolha(folhas)).toEqual(esperado);
    expect(Math.max(...folhas.map(folha => folha.length))).toBe(30);
    folhas.forEach((folha, i) => {
      expect(folha[0]!.texto).toMatch(new RegExp(`^Mercado +Pág 00${i + 1}/00${folhas.length}$`));
      expect(folha.every(linha => linha.texto.length <= 105)).toBe(true);
    });
    // Exactly four entries from index 26 on mean that the last sheet has 30 lines, even with no
    // items, so the signature keeps its place on the form.
    expect(
      folhas
        .at(-1)!
        .slice(26)
        .map(linha => linha.texto.trim().slice(0, 7)),
    ).toEqual(['_______', 'Cliente', 'Documen', 'ERP TRE']);
  });

  test('works out the discount, and always has room for the total', () => {
    // Two items make 30.04 gross against a total of 30.00, hence the discount of 0.04. The payment
    // text has 234 characters, more than twice the line, and must give way to the total on its
    // right.
    const folha = texto(
      folhasDoDavFx890(
        documento(2, {
          totalCentavos: 3000,
          validadeDias: 10,
          titulo: 'Dav de balcão',
          formaPagamento: 'Crediário em muitas vezes '.repeat(9),
        }),
      )[0],
    );
    expect(folha).toMatch(/^Vendedor: Rita {3}DAV 000123 {3}Balcão: Balcão 2$/m);
    expect(folha).toMatch(
      /^Válido até 12\/03\/2026 +Total bruto: 30,04 {3}Desconto: 0,04 {3}Acréscimo: 0,00$/m,
    );
    expect(folha).toMatch(/^Forma de pagamento: Crediário.* TOTAL A PAGAR: R\$ 30,00$/m);
    expect(folha).toMatch(/^001 {2}1 {6}Arroz branco +UN 1,500 {4}10,01 15,02$/m);
  });

  test('shows its number beside the longest name', () => {
    const [folha] = folhasDoDavFx890(documento(1, { vendedor: 'Rita de Cássia '.repeat(8) }), 80);
    expect(texto(folha)).toMatch(/^Vendedor: Rita.+ {3}DAV 000123 {3}Balcão: Balcão 2$/m);
  });
});

describe('a cupom', () => {
  const pagamento = { codigo: 1, forma: 'Crediário 3x', vencimento: '2026-03-10', valorCentavos: 5000 };
  const cupom = (pagamentos = 1) => ({
    pagamentos: Array(pagamentos).fill(pagamento),
    mensagem: '',
    confissao: 'Reconheço a exatidão desta compra.',
  });
  // Payment rows start with a number too, so the description has to tell the item rows apart.
  const COM_CODIGO = /^\d+ .*Arroz/;

  test('keeps nine columns where they fit, and the description where they do not', () => {
    const itens = documento(1).itens.map(item => ({
      ...item,
      alternativo: '789',
      marca: 'Tio',
      local: 'R2',
    }));
    // At 80 columns the alternative code, brand and place go, which frees 14 + 9 + 10 = 33
    // characters. The line is 25 shorter, so the description grows from 26 to 34.
    const folhas = (largura: number) =>
      texto(folhasDoCupomFx890(documento(1, { itens }), cupom(), largura)[0]);
    expect(folhas(105)).toMatch(
      /^1 {6}789 {11}Arroz branco {14}Tio {6}R2 {8}UN {7}1,500 {5}10,01 {10}15,02$/m,
    );
    expect(folhas(80)).toMatch(/^1 {6}Arroz branco {22}UN {7}1,500 {5}10,01 {10}15,02$/m);
    expect(folhas(80)).toMatch(/^1 {6}Crediário 3x {19}10\/03\/2026 {8}50,00$/m);
  });

  // A zero stands for a sheet without items, where the payments run on.
  test.each([
    { itens: 5, pagamentos: 1, esperado: [5] },
    { itens: 6, pagamentos: 1, esperado: [5, 1] },
    { itens: 3, pagamentos: 12, esperado: [3, 0] },
    { itens: 1, pagamentos: 40, esperado: [1, 0, 0, 0] },
  ])(
    'prints $itens items and $pagamentos payments on whole sheets, the total on the one that is signed',
    ({ itens, pagamentos, esperado }) => {
      const folhas = folhasDoCupomFx890(documento(itens), cupom(pagamentos));
      expect(itensPorFolha(folhas, COM_CODIGO)).toEqual(esperado);
      expect(Math.max(...folhas.map(folha => folha.length))).toBeLessThanOrEqual(30);
      const tudo = folhas.map(texto).join('\n');
      expect(tudo.match(/Crediário 3x/g)).toHaveLength(pagamentos);
      expect(tudo.match(/TOTAL A PAGAR/g)).toHaveLength(1);
      // The s flag lets the first gap cross lines, while [^\n]* holds the confession to one line
      // with the signatures directly below it.
      expect(texto(folhas.at(-1))).toMatch(
        /TOTAL A PAGAR.*Reconheço[^\n]*\n_+ {4}_+\nVendedor: Rita +Cliente\n/s,
      );
    },
  );

  test('breaks its notice at a dash where one fits', () => {
    expect(quebrarNoTraco(AVISO_CUPOM, 105)).toEqual([
      'NÃO É DOCUMENTO FISCAL - NÃO É VÁLIDO COMO RECIBO E COMO GARANTIA DE MERCADORIA -',
      'NÃO COMPROVA PAGAMENTO - VEDADA A AUTENTICAÇÃO',
    ]);
    expect(quebrarNoTraco(AVISO_CUPOM, 80)[1]).toMatch(/^- NÃO COMPROVA/);
  });
});

test('puts the same document into the page again for the printer’s own letter', () => {
  // The address has 92 characters, more than a line of 80 holds.
  const dav = documento(13, { clienteEndereco: 'Avenida muito comprida '.repeat(4) });
  expect(extrairFolhasDoHtml(htmlDoDavFx890(dav, 10))).toEqual(folhasDoDavFx890(dav, 80));
  expect(folhasDoDavFx890(dav, 80)[0]![7]!.texto).toMatch(/comprida/);
});
