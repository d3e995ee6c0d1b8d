/*
 * Checks how a product's own tax fields merge with its category's rule, how a product without a
 * category gets a rule, and how a state's rates are read. The override cases share one category,
 * itself built from a product's three codes, and each lists only the fields it cares about.
 */
import { expect, test } from 'vitest';
import type { RegraFiscal } from './regra-fiscal';
import {
  aliquotasDaUfDestino,
  camposSobrescritos,
  comSobrescritaDoProduto,
  regraSoDoProduto,
  type SobrescritaProduto,
} from './resolucao-regra';

/**
 * "102" has three digits and no leading 0, so it lands in csosn and leaves cstIcms null.
 */
const produtoInteiro: SobrescritaProduto = { cstIcms: '102', cstPis: '49', cstCofins: '49' };
const categoria: RegraFiscal = {
  ...regraSoDoProduto(produtoInteiro)!,
  aliquotaIcms: 18,
  mvaPorUf: { SP: 50 },
  cstIbsCbs: '000',
  cClassTrib: '000001',
};

// The category starts with CSOSN 102 and an MVA for SP, so the rows also prove what an override
// clears: "000" loses its origin digit, becomes CST 00 and sets csosn to null, and any MVA of the
// product, even 0, removes the state table.
test.each<[SobrescritaProduto, Partial<RegraFiscal>]>([
  [{ cstIcms: '000' }, { cstIcms: '00', csosn: null, temSt: false }],
  [{ cstIcms: '400' }, { cstIcms: null, csosn: '400' }],
  [{ cstIcms: '60' }, { cstIcms: '60', csosn: null, temSt: true }],
  [{ cstIcms: '500' }, { cstIcms: null, csosn: '500', temSt: true }],
  [{ mvaOriginal: 35 }, { mvaOriginal: 35, mvaPorUf: undefined, temSt: true }],
  [{ mvaOriginal: 0 }, { mvaOriginal: 0, mvaPorUf: undefined, temSt: false }],
  [
    { aliquotaIcms: 0, cstPis: '' },
    { aliquotaIcms: 0, cstPis: '49', mvaPorUf: { SP: 50 } },
  ],
  [{ cstIpi: '53' }, { cstIpiSaida: '53', temIpi: true }],
  [{ aliquotaIpi: 0 }, { aliquotaIpi: 0, temIpi: false }],
  [{ aliquotaIpi: 5 }, { aliquotaIpi: 5, temIpi: true }],
  [
    { cstIbsCbs: '200', cClassTrib: ' ' },
    { cstIbsCbs: '000', cClassTrib: '000001' },
  ],
  [
    { cstIbsCbs: ' 200', cClassTrib: '200034' },
    { cstIbsCbs: '200', cClassTrib: '200034' },
  ],
])('lets a product with %o override its category', (produto, esperado) => {
  expect(comSobrescritaDoProduto(categoria, produto)).toMatchObject(esperado);
});

test('drops half a pair of IBS/CBS codes, and leaves a category without them alone', () => {
  const { cClassTrib, ...metade } = categoria;
  expect(comSobrescritaDoProduto(metade, {})).toMatchObject({ cstIbsCbs: null, cClassTrib: null });
  expect(comSobrescritaDoProduto(regraSoDoProduto(produtoInteiro)!, {})).not.toHaveProperty('cstIbsCbs');
});

test('needs three codes of a product without category', () => {
  expect(regraSoDoProduto({ ...produtoInteiro, cstCofins: '' })).toBeNull();
  expect(regraSoDoProduto({ ...produtoInteiro, cstIcms: '60' })).toMatchObject({
    temSt: true,
    mvaOriginal: 0,
  });
});

// An empty text doesn't count but 0 does, and cstIbsCbs is absent because it isn't among the
// marked fields.
test('marks the fields that a product fills', () => {
  expect([...camposSobrescritos({ cstPis: '', cstIbsCbs: '000', aliquotaIcms: 0 })]).toEqual([
    'aliquotaIcms',
  ]);
  expect(camposSobrescritos(null).size).toBe(0);
});

// "18,5" isn't a number to Number(), so the table's 18 answers, while "1.5" is taken as the edit.
test.each([
  ['rj', null, { interna: 20, fcp: 2 }],
  ['SP', { SP: { interna: 19, fcp: '' } }, { interna: 19, fcp: 0 }],
  ['SP', { SP: { interna: '18,5', fcp: '1.5' } }, { interna: 18, fcp: 1.5 }],
  ['XX', 'texto', { interna: undefined, fcp: 0 }],
])('reads the rates of %s with the edits %o', (uf, editadas, esperado) => {
  expect(aliquotasDaUfDestino(uf, editadas)).toEqual(esperado);
});
