/*
 * Compares printed receipts with their expected text. One full receipt on 50 columns fixes the
 * order, wording and alignment of the lines, so a change of spacing in the layout helpers shows up
 * here too. The other is a fiscal one with nearly everything optional left empty, at the default
 * width, and shows which lines then disappear.
 */
import { expect, test } from 'vitest';
import type { ItemVenda, PagamentoVenda } from '../../../../compartilhado/api';
import { montarCupomTermico } from './cupom-termico';

/**
 * The cast lets a test give just the fields that the receipt reads; a field left out is undefined
 * at run time, whatever the type says.
 */
const item = (dados: Partial<ItemVenda>) => ({ unidadeSigla: 'UN', ...dados }) as ItemVenda;
const pagamento = (dados: Partial<PagamentoVenda>) => ({ parcelas: 1, ...dados }) as PagamentoVenda;

const loja = {
  nome: 'Mercado São João',
  cnpj: '11.222.333/0001-81',
  inscricaoEstadual: '123456',
  endereco: 'Rua das Flores, 120 - Centro - Ipê/SP',
  telefone: '(11) 3333-4444',
};
const itens = [
  item({
    sequencia: 1,
    codigoProduto: 57,
    descricao: 'Arroz tipo 1 5 kg',
    quantidadeMilesimos: 2000,
    precoUnitarioCentavos: 2599,
    totalCentavos: 5198,
  }),
  item({
    sequencia: 2,
    codigoProduto: 903,
    descricao: 'Picanha bovina maturada peça inteira',
    unidadeSigla: 'KG',
    quantidadeMilesimos: 1250,
    precoUnitarioCentavos: 8990,
    totalCentavos: 11238,
  }),
];
/**
 * The total matches the two items, 5198 + 11238 = 16436, but the receipt prints these figures as
 * given and adds nothing up.
 */
const resumo = {
  clienteNome: 'Ana Souza',
  cpfNaNota: '529.982.247-25',
  subtotalCentavos: 16436,
  descontoTotalCentavos: 0,
  totalCentavos: 16436,
  trocoCentavos: 564,
};

test('names store, customer, items, payments and change in the width of the paper', () => {
  // 10000 in three instalments gives 3333 twice and 3334 last. The third payment has an
  // authorisation but neither `bandeira` nor `nsu`, so no card line follows it.
  const pagamentos = [
    pagamento({ finalizadoraNome: 'Crediário', parcelas: 3, valorCentavos: 10000 }),
    pagamento({ finalizadoraNome: 'Cartão', valorCentavos: 1436, bandeira: 'VISA', autorizacao: '77' }),
    pagamento({ finalizadoraNome: 'Dinheiro', valorCentavos: 5000, autorizacao: '88' }),
  ];
  // An empty address must leave no `Endereço` line behind.
  const cliente = { codigo: 12, apelido: 'Aninha', documento: '529.982.247-25', endereco: '' };
  // Built from local time, where month 2 is March, and handed over as ISO text; the receipt must
  // show 09:05:07 again.
  const criadaEm = new Date(2026, 2, 1, 9, 5, 7).toISOString();
  const texto = montarCupomTermico(
    57,
    criadaEm,
    itens,
    pagamentos,
    resumo,
    false,
    loja,
    'Maria',
    'Caixa 01',
    cliente,
    50,
  );
  // On 50 columns the description gets 50 - (3 + 3 + 5 + 2 + 8 + 9 + 6) = 14, so both names are
  // cut to fit and end in dots.
  expect(texto).toBe(
    `<<FONTE_B>>
MERCADO SÃO JOÃO
CNPJ 11.222.333/0001-81 IE 123456
Rua das Flores, 120 - Centro - Ipê/SP
Fone (11) 3333-4444
--------------------------------------------------
                 CUPOM NÃO FISCAL
                 SEM VALOR FISCAL
<<NEGRITO>>Cliente: 12 - Ana Souza (Aninha)
CPF/CNPJ: 529.982.247-25
CPF na nota: 529.982.247-25
--------------------------------------------------
<<NEGRITO>>It  Cód Descrição        Qtd UN    Valor     Total
--------------------------------------------------
<<NEGRITO>>001 57  Arroz tipo...      2 UN    25,99     51,98
<<NEGRITO>>002 903 Picanha bov... 1,250 KG    89,90    112,38
--------------------------------------------------
<<NEGRITO>>TOTAL DE ITENS                                   2
<<NEGRITO>>SUBTOTAL                                 R$ 164,36
<<NEGRITO>>DESCONTO                                   R$ 0,00
<<GRANDE>>TOTAL                                    R$ 164,36
<<NEGRITO>>Crediário 3x 33,33 (ult. 33,34)          R$ 100,00
<<NEGRITO>>Cartão                                    R$ 14,36
<<NEGRITO>>  VISA AUT 77
<<NEGRITO>>Dinheiro                                  R$ 50,00
<<NEGRITO>>TROCO                                      R$ 5,64
--------------------------------------------------
<<NEGRITO>>OPERADOR: Maria
<<NEGRITO>>PDV: Caixa 01
<<NEGRITO>>VENDA: 0000000057
DATA: 01/03/2026    HORA: 09:05:07
--------------------------------------------------
           Documento sem valor fiscal.
              Não substitui a NFC-e.`,
  );
});

// Without a name the store's whole heading goes, though its CNPJ, address and telephone are still
// filled in.
test('leaves out of a fiscal cupom what an unnamed store does not have', () => {
  const texto = montarCupomTermico(
    1,
    '2026-03-01T12:00:00.000Z',
    [],
    [],
    { ...resumo, clienteNome: null, cpfNaNota: null, trocoCentavos: 0 },
    true,
    { ...loja, nome: '' },
    '',
    '',
  );
  const linhas = texto.split('\n');
  // The title has 23 characters: half of the 41 free columns, rounded down, gives 20 spaces.
  expect(linhas.slice(0, 3)).toEqual([
    '<<FONTE_B>>',
    `${' '.repeat(20)}CUPOM FISCAL ELETRÔNICO`,
    '-'.repeat(64),
  ]);
  expect(linhas).not.toContainEqual(expect.stringMatching(/TROCO|PDV|sem valor/i));
  // A fiscal receipt ends on the rule, since the two closing sentences belong to the non-fiscal
  // one.
  expect(linhas.at(-1)).toBe('-'.repeat(64));
});
