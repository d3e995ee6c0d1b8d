/*
 * Checks the IBS and CBS arithmetic, the XML groups written from it, and the table of
 * classifications behind both. Three calculations on the same sale, one taxed in full, one reduced
 * and one not taxed, are made once at the top and shared by the first tests, so a change to their
 * input moves the expected values of several tests.
 */
import { expect, test } from 'vitest';
import {
  buscarClassificacao,
  CLASSIFICACOES_IBS_CBS,
  classificacaoValida,
  listarClassificacoes,
} from './classificacoes-ibs-cbs';
import { calcularIbsCbs, grupoIbsCbsItem, grupoIbsCbsTotal, informaIbsCbs } from './ibs-cbs';

const CEM_REAIS = { valorProduto: 100, valorIcms: 18, valorPis: 1.65, valorCofins: 7.6 };
const alimento = { cstIbsCbs: '200', cClassTrib: '200034' };

/**
 * The base is 100 - 18 - 1.65 - 7.60 = 72.75. At 0.1% that gives 0.07275, rounded to 0.07, and at
 * 0.9% it gives 0.65475, rounded to 0.65.
 */
const integral = calcularIbsCbs(CEM_REAIS, {});
const reduzido = calcularIbsCbs(CEM_REAIS, alimento);
const imune = calcularIbsCbs(CEM_REAIS, { cstIbsCbs: '410', cClassTrib: '410008' });

test('taxes in full what has no classification', () => {
  expect(integral).toEqual({ base: 72.75, ibsUf: 0.07, ibsMun: 0, cbs: 0.65 });
  expect(grupoIbsCbsItem(integral)).toBe(
    '<IBSCBS><CST>000</CST><cClassTrib>000001</cClassTrib><gIBSCBS><vBC>72.75</vBC>' +
      '<gIBSUF><pIBSUF>0.1000</pIBSUF><vIBSUF>0.07</vIBSUF></gIBSUF>' +
      '<gIBSMun><pIBSMun>0.0000</pIBSMun><vIBSMun>0.00</vIBSMun></gIBSMun><vIBS>0.07</vIBS>' +
      '<gCBS><pCBS>0.9000</pCBS><vCBS>0.65</vCBS></gCBS></gIBSCBS></IBSCBS>',
  );
});

test('states the reduction of a reduced rate, also where the municipal rate is zero', () => {
  // A reduction of 60% leaves 0.04% and 0.36%: 0.0291 becomes 0.03 and 0.2619 becomes 0.26. The
  // match is partial because a reduced result also carries its classification.
  expect(reduzido).toMatchObject({ base: 72.75, ibsUf: 0.03, ibsMun: 0, cbs: 0.26 });
  const gRed = (efetiva: string) =>
    `<gRed><pRedAliq>60.0000</pRedAliq><pAliqEfet>${efetiva}</pAliqEfet></gRed>`;
  expect(grupoIbsCbsItem(reduzido)).toContain(
    `<gIBSUF><pIBSUF>0.1000</pIBSUF>${gRed('0.0400')}<vIBSUF>0.03</vIBSUF></gIBSUF>` +
      `<gIBSMun><pIBSMun>0.0000</pIBSMun>${gRed('0.0000')}<vIBSMun>0.00</vIBSMun></gIBSMun>` +
      `<vIBS>0.03</vIBS><gCBS><pCBS>0.9000</pCBS>${gRed('0.3600')}<vCBS>0.26</vCBS></gCBS>`,
  );
});

test('keeps what is not taxed out of the totals, which are written all the same', () => {
  expect(grupoIbsCbsItem(imune)).toBe('<IBSCBS><CST>410</CST><cClassTrib>410008</cClassTrib></IBSCBS>');
  // Drops the fields that are written as zero, so that the expected text below shows the remaining
  // structure alone.
  const semMais = (grupo: string) => grupo.replace(/<(vDif|vDevTrib|vCredPres\w*)>0\.00<\/\1>/g, '');
  // Two bases of 72.75 make 145.50; the third calculation adds nothing.
  expect(semMais(grupoIbsCbsTotal([integral, reduzido, imune]))).toBe(
    '<IBSCBSTot><vBCIBSCBS>145.50</vBCIBSCBS><gIBS><gIBSUF><vIBSUF>0.10</vIBSUF></gIBSUF>' +
      '<gIBSMun><vIBSMun>0.00</vIBSMun></gIBSMun><vIBS>0.10</vIBS></gIBS>' +
      '<gCBS><vCBS>0.91</vCBS></gCBS></IBSCBSTot>',
  );
  expect(grupoIbsCbsTotal([imune])).toContain('<vBCIBSCBS>0.00</vBCIBSCBS>');
});

test('has no negative base', () => {
  // 10 - 9 - 2 would be -1.
  const valores = { valorProduto: 10, desconto: 9, valorIcms: 2 };
  expect(calcularIbsCbs(valores, {})).toEqual({ base: 0, ibsUf: 0, ibsMun: 0, cbs: 0 });
});

// The pairs cover a class that belongs to another CST, codes one digit short, a missing class and
// empty codes. A missing class appears in the message as the default, while an empty one stays
// empty.
test.each([
  ['200', '410001'],
  ['20', '200034'],
  ['200', '20003'],
  ['200', undefined],
  ['', ''],
  // Of business notes alone.
  ['200', '200005'],
])('refuses the CST "%s" with the class "%s" on a consumer note', (cstIbsCbs, cClassTrib) => {
  expect(() => calcularIbsCbs(CEM_REAIS, { cstIbsCbs, cClassTrib })).toThrow(
    `Classificação IBS/CBS inválida ou não suportada no modelo 65: CST ${cstIbsCbs}, ` +
      `cClassTrib ${cClassTrib ?? '000001'}. Confira a categoria fiscal com o contador.`,
  );
});

test('lists what each model of note may use', () => {
  const comCst = (cst: string) => CLASSIFICACOES_IBS_CBS.filter(linha => linha.cst === cst).length;
  expect(['000', '200', '410'].map(comCst)).toEqual([1, 29, 26]);
  // Without a model the list is complete, but the validity check below, also without one, answers
  // as for a consumer note.
  expect([undefined, 55, 65].map(modelo => listarClassificacoes(modelo).length)).toEqual([56, 56, 39]);
  expect(buscarClassificacao('200', '200047')?.descricao).toBe(
    'Alíquota reduzida 40% (bares e Restaurantes)',
  );
  expect([classificacaoValida('200', '200005', 55), classificacaoValida('200', '200005')]).toEqual([
    true,
    false,
  ]);
  expect([1, 2, 3, 4].filter(informaIbsCbs)).toEqual([3]);
});
