/*
 * Fixes what the operator reads when SEFAZ refuses a note, and which codes change what happens
 * next. traduzirRejeicao is tested with catalogued codes, unknown ones and schema failures, whose
 * reason text is searched for the field at fault. textoMotivoNfce is tested for the text it makes
 * of a code and a reason. The Portuguese sentences are compared literally, so rewording one means
 * changing it here too.
 */
import { expect, test } from 'vitest';
import {
  pedeConsultaDeProtocolo,
  pedeContingencia,
  quantidadeCatalogada,
  textoMotivoNfce,
  traduzirRejeicao,
} from './rejeicoes';

test('tells the operator what happened and what to do, and keeps the reason that came', () => {
  expect(traduzirRejeicao(108, '  Serviço Paralisado  ')).toEqual({
    codigo: 108,
    grupo: 'COMUNICACAO',
    mensagemOperador: 'A SEFAZ está fora do ar por pouco tempo.',
    acaoSugerida: 'Siga vendendo: as notas saem em contingência e são enviadas quando voltar.',
    mensagemSefaz: 'Serviço Paralisado',
    catalogada: true,
  });
  // A blank reason counts as none, and a text belonging to the code takes its place.
  expect(traduzirRejeicao(301, ' ')).toMatchObject({
    grupo: 'DENEGACAO',
    acaoSugerida: 'Chame o fiscal de caixa. A situação precisa ser resolvida com o contador.',
    mensagemSefaz: 'Uso Denegado: Irregularidade fiscal do emitente',
  });
});

// Both codes must come out as not catalogued, yet 999 still shows a description of its own, while
// 371 gets the general sentence with its number.
test.each([
  [999, 'Rejeição: Erro não catalogado (informar a mensagem de erro capturado no tratamento da exceção)'],
  [371, 'A SEFAZ recusou a nota (código 371).'],
])('never takes the unknown refusal %d for a fault of the link', (codigo, mensagemOperador) => {
  expect(traduzirRejeicao(codigo)).toMatchObject({
    grupo: 'CORRIGIVEL_RETAGUARDA',
    mensagemOperador,
    acaoSugerida: `Rejeição não catalogada, chame o suporte. Código SEFAZ ${codigo}.`,
    catalogada: false,
  });
});

// The index in det[3] becomes "item 3", and without an index the message speaks of the note's
// product. A path that isn't recognised, a field without a translation and a missing reason all
// end in the same general message, which sends the operator to the administrator instead of to a
// registration.
test.each([
  [
    'Elemento: /NFe/infNFe/dest/enderDest/nro',
    'Endereço do cliente: o número está vazio ou com caractere inválido.',
    'Corrija o número no cadastro do cliente (Clientes) e transmita de novo.',
  ],
  [
    'elemento/NFe/infNFe/dest/CPF/',
    'O arquivo da nota saiu fora do formato que a SEFAZ aceita.',
    'Avise o administrador do sistema. É falha do sistema montando o XML, não do preenchimento.',
  ],
  [
    'Falha no Schema XML. ELEMENTO /NFe/infNFe/dest/CPF: inválido',
    'Cadastro do cliente: o CPF está vazio ou com caractere inválido.',
    'Corrija o CPF no cadastro do cliente (Clientes) e transmita de novo.',
  ],
  [
    'Elemento: /NFe/infNFe/det[3]/prod/cEAN[1]',
    'Produto do item 3: o código de barras está vazio ou com caractere inválido.',
    'Corrija o código de barras no cadastro do produto e transmita de novo.',
  ],
  [
    'Elemento: /NFe/infNFe/det/prod/NCM',
    'Produto da nota: o NCM está vazio ou com caractere inválido.',
    'Corrija o NCM no cadastro do produto e transmita de novo.',
  ],
  [
    'Elemento: /NFe/infNFe/det[2]/imposto/ICMS/ICMSSN102/CSOSN',
    'O item 2 da nota está com o imposto no código do Simples Nacional (CSOSN), e a empresa é do regime normal.',
    'Confira o CST de ICMS e a categoria fiscal dos produtos da nota no cadastro e reenvie.',
  ],
  [
    'Elemento: /NFe/infNFe/dest/idEstrangeiro',
    'O arquivo da nota saiu fora do formato que a SEFAZ aceita.',
    'Avise o administrador do sistema. É falha do sistema montando o XML, não do preenchimento.',
  ],
  [
    null,
    'O arquivo da nota saiu fora do formato que a SEFAZ aceita.',
    'Avise o administrador do sistema. É falha do sistema montando o XML, não do preenchimento.',
  ],
])('names the field behind the schema failure "%s"', (motivo, mensagemOperador, acaoSugerida) => {
  expect(traduzirRejeicao(225, motivo)).toMatchObject({ mensagemOperador, acaoSugerida, catalogada: true });
});

// No code and a blank reason give null, and code 0 gives the trimmed reason alone. Other codes
// give message, action and a last line with the code, which carries the SEFAZ text when there is
// one.
test.each([
  [undefined, '  ', null],
  [0, ' Sem certificado ', 'Sem certificado'],
  [
    217,
    undefined,
    'A SEFAZ ainda não tem esta nota.\nO sistema reenvia sozinho. Nada a fazer no caixa.\n' +
      'SEFAZ 217: Rejeição: NF-e não consta na base de dados da SEFAZ',
  ],
  [
    371,
    '',
    'A SEFAZ recusou a nota (código 371).\n' +
      'Rejeição não catalogada, chame o suporte. Código SEFAZ 371.\nCódigo SEFAZ 371.',
  ],
])('writes out the refusal %s with the reason "%s"', (codigo, motivo, texto) => {
  expect(textoMotivoNfce(codigo, motivo)).toBe(texto);
});

test('knows which codes lead to contingency, and which to a query', () => {
  // Runs through all codes from 0 to 999, so a code wrongly added to either list fails as surely
  // as a missing one.
  const codigos = Array.from({ length: 1000 }, (_, codigo) => codigo);
  expect(codigos.filter(pedeContingencia)).toEqual([106, 108, 109, 656]);
  expect(codigos.filter(pedeConsultaDeProtocolo)).toEqual([204, 217, 539]);
  // Adding or removing a catalogue entry means updating this number.
  expect(quantidadeCatalogada()).toBe(54);
});
