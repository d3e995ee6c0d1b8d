/*
 * Checks how a total in cents is split into dated instalments. The fixed-term computation leaves
 * the remainder for the last instalment; the preview puts it on the first, except for fixed-term
 * forms, where it must give the contracted result. Most cases change a few fields of a base input,
 * and the last test covers the name shown for a form of payment.
 */
import { describe, expect, test } from 'vitest';
import { nomeDaFormaComParcelas, preverParcelas } from './parcelas';
import { calcularParcelasPrazoFixo, diaLocal, type EntradaPrazoFixo } from './prazo-fixo';

/**
 * Thirty days after 31 January 2026 is 2 March, since that February has 28 days.
 */
const venda: EntradaPrazoFixo = {
  totalCentavos: 10000,
  dataVenda: '2026-01-31',
  prazoDias: 30,
  parcelas: 3,
  intervaloDias: 30,
};

describe('fixed term', () => {
  // Terms count days, not months. A given first due date replaces the sale date, which may then be
  // empty. Two cents over three instalments give 0, 0 and 2, and a null interval means 30 days.
  test.each<[Partial<EntradaPrazoFixo>, string]>([
    [{}, '2026-03-02 3333, 2026-04-01 3333, 2026-05-01 3334'],
    [{ dataVenda: '2028-01-31', parcelas: 1 }, '2028-03-01 10000'],
    [
      { primeiroVencimento: '2026-02-10', dataVenda: '' },
      '2026-02-10 3333, 2026-03-12 3333, 2026-04-11 3334',
    ],
    [
      { totalCentavos: 100, dataVenda: '2026-12-15', prazoDias: 20, intervaloDias: 15 },
      '2027-01-04 33, 2027-01-19 33, 2027-02-03 34',
    ],
    [{ totalCentavos: 2, intervaloDias: null }, '2026-03-02 0, 2026-04-01 0, 2026-05-01 2'],
    [{ prazoDias: 0, parcelas: undefined }, '2026-01-31 10000'],
  ])('works out the instalments of %o', (mudanca, esperado) => {
    const parcelas = calcularParcelasPrazoFixo({ ...venda, ...mudanca });
    expect(parcelas.map(p => `${p.vencimento} ${p.centavos}`).join(', ')).toBe(esperado);
  });

  // The row with a negative total and the date "x" shows that the terms are checked before the
  // dates. A NaN term is refused even when a first due date makes it unnecessary.
  test.each<[Partial<EntradaPrazoFixo>, string]>([
    [{ parcelas: 100 }, 'Condições de prazo inválidas.'],
    [{ parcelas: 0 }, 'Condições de prazo inválidas.'],
    [{ prazoDias: 3651 }, 'Condições de prazo inválidas.'],
    [{ prazoDias: Number.NaN, primeiroVencimento: '2026-02-10' }, 'Condições de prazo inválidas.'],
    [{ intervaloDias: 0 }, 'Condições de prazo inválidas.'],
    [{ totalCentavos: -1, dataVenda: 'x' }, 'Condições de prazo inválidas.'],
    [{ dataVenda: '2026-02-29' }, 'Data da venda ou vencimento inválido.'],
    [{ dataVenda: '2026-13-01' }, 'Data da venda ou vencimento inválido.'],
    [{ primeiroVencimento: '10/02/2026' }, 'Data da venda ou vencimento inválido.'],
  ])('refuses %o', (mudanca, erro) => {
    expect(() => calcularParcelasPrazoFixo({ ...venda, ...mudanca })).toThrow(erro);
  });
});

describe('preview', () => {
  // Late in the evening: in UTC it may be the next day already.
  const agora = new Date(2026, 0, 10, 22, 0);

  test('puts the remainder first for store credit and cards', () => {
    // Adds whole days of 86,400,000 ms as the preview does, so the instants match even across a
    // clock change.
    const dias = (n: number) => new Date(agora.getTime() + n * 86_400_000);
    // 3.7 is cut to 3 instalments. 10000 / 3 rounds down to 3333, and the first takes 10000 - 2 *
    // 3333 = 3334.
    const entrada = { totalCentavos: 10000, parcelas: 3.7, sobraNaUltima: false };
    expect(preverParcelas(entrada, agora)).toEqual([
      { numero: 1, vencimento: dias(30), centavos: 3334 },
      { numero: 2, vencimento: dias(60), centavos: 3333 },
      { numero: 3, vencimento: dias(90), centavos: 3333 },
    ]);
    // Zero instalments count as one, and the given first date wins over the default of 30 days.
    const comPrimeiro = { ...entrada, parcelas: 0, primeiroVencimento: dias(5), intervaloDias: 10 };
    expect(preverParcelas(comPrimeiro, agora)).toEqual([{ numero: 1, vencimento: dias(5), centavos: 10000 }]);
  });

  test('follows the contracted computation for a fixed term', () => {
    const entrada = {
      totalCentavos: 100,
      parcelas: 3,
      primeiroVencimentoDias: 0,
      intervaloDias: 1,
      sobraNaUltima: true,
    };
    // Fixed-term due dates come back at local noon, whatever the hour of the sale.
    expect(preverParcelas(entrada, agora)).toEqual([
      { numero: 1, vencimento: new Date(2026, 0, 10, 12), centavos: 33 },
      { numero: 2, vencimento: new Date(2026, 0, 11, 12), centavos: 33 },
      { numero: 3, vencimento: new Date(2026, 0, 12, 12), centavos: 34 },
    ]);
    // Half an hour before midnight, the due date must still keep its local day.
    const primeiro = new Date(2026, 1, 3, 23, 30);
    const [parcela] = preverParcelas({ ...entrada, primeiroVencimento: primeiro }, agora);
    expect(diaLocal(parcela?.vencimento as Date)).toBe('2026-02-03');
  });
});

// Lines are listed only when there is more than one payment, so PIX with a single line keeps its
// own name.
test.each([
  [{ nome: 'Crediário', parcelas: 5 }, 'Crediário 5x'],
  [{ nome: 'Crediário', parcelas: 1 }, 'Crediário'],
  [
    {
      nome: 'Combinado',
      pagamentos: [
        { nome: 'Dinheiro', valorCentavos: 5000 },
        { nome: 'Crediário', parcelas: 3, valorCentavos: 15000 },
      ],
    },
    'Dinheiro: R$ 50,00, Crediário 3x: R$ 150,00',
  ],
  [{ nome: 'PIX', pagamentos: [{ nome: 'Dinheiro', valorCentavos: 5000 }] }, 'PIX'],
])('names %o', (forma, esperado) => {
  expect(nomeDaFormaComParcelas(forma)).toBe(esperado);
});
