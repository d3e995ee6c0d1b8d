import { describe, expect, test } from 'vitest';
import {
  conferirPrazoCancelamento,
  type DadosCancelamento,
  type DadosInutilizacao,
  montarCancelamento,
  montarInutilizacao,
  validarJustificativa,
} from './eventos';

const CHAVE = '35260898765432000100650010000001231876543217';
const CANCELAMENTO: DadosCancelamento = {
  chaveAcesso: '3526 0898 7654 3200 0100 6500 1000 0001 2318 7654 3217',
  protocolo: '135 2600 0000 0001',
  cnpjEmitente: '98.765.432/0001-00',
  ambiente: 'PRODUCAO',
  justificativa: '  Cliente desistiu:\n pão & leite <vencidos>  ',
  ocorridoEm: new Date('2026-08-15T15:00:00Z'),
};
const INUTILIZACAO: DadosInutilizacao = {
  numeroInicial: 10,
  numeroFinal: 12,
  justificativa: 'Números pulados pelo caixa',
  cnpjEmitente: '98.765.432/0001-00',
  ano: 2026,
  codigoUf: 35,
  modelo: 65,
  serie: 1,
  ambiente: 'HOMOLOGACAO',
};

test('asks to cancel a note, with the operator reason as the tax authority takes it', () => {
  expect(montarCancelamento(CANCELAMENTO)).toEqual({
    identificador: `ID110111${CHAVE}01`,
    xmlInfEvento:
      `<infEvento Id="ID110111${CHAVE}01"><cOrgao>35</cOrgao><tpAmb>1</tpAmb><CNPJ>98765432000100</CNPJ>` +
      `<chNFe>${CHAVE}</chNFe><dhEvento>2026-08-15T12:00:00-03:00</dhEvento><tpEvento>110111</tpEvento>` +
      '<nSeqEvento>1</nSeqEvento><verEvento>1.00</verEvento><detEvento versao="1.00">' +
      '<descEvento>Cancelamento</descEvento><nProt>135260000000001</nProt>' +
      '<xJust>Cliente desistiu: pao &amp; leite &lt;vencidos&gt;</xJust></detEvento></infEvento>',
  });
  const segundo = montarCancelamento({ ...CANCELAMENTO, sequencia: 12 });
  expect([segundo.identificador.slice(-2), segundo.xmlInfEvento]).toEqual([
    '12',
    expect.stringContaining('<nSeqEvento>12</nSeqEvento>'),
  ]);
});

test('asks to void a range of numbers', () => {
  expect(montarInutilizacao(INUTILIZACAO)).toEqual({
    identificador: 'ID35269876543200010065001000000010000000012',
    xmlInfInut:
      '<infInut Id="ID35269876543200010065001000000010000000012"><tpAmb>2</tpAmb><xServ>INUTILIZAR</xServ>' +
      '<cUF>35</cUF><ano>26</ano><CNPJ>98765432000100</CNPJ><mod>65</mod><serie>1</serie><nNFIni>10</nNFIni>' +
      '<nNFFin>12</nNFFin><xJust>Numeros pulados pelo caixa</xJust></infInut>',
  });
});

test('refuses a bad key, an inverted range and a short reason', () => {
  expect(() => montarCancelamento({ ...CANCELAMENTO, chaveAcesso: CHAVE.slice(1) })).toThrow(
    'A chave de acesso tem 44 dígitos.',
  );
  expect(() => montarInutilizacao({ ...INUTILIZACAO, numeroFinal: 9 })).toThrow(
    'O número final da faixa não pode ser menor que o inicial.',
  );
  const curta = 'A justificativa precisa de pelo menos 15 caracteres. Faltam 11.';
  expect(() => montarCancelamento({ ...CANCELAMENTO, justificativa: 'erro' })).toThrow(curta);
  expect(() => montarInutilizacao({ ...INUTILIZACAO, justificativa: 'erro' })).toThrow(curta);
});

test.each([
  [undefined, 15],
  [' a  justificação ', 1],
  ['justificação ok', 0],
])('counts what is missing of the reason %j once it is clean', (bruta, faltam) => {
  expect(validarJustificativa(bruta)).toEqual(
    faltam
      ? { ok: false, erro: `A justificativa precisa de pelo menos 15 caracteres. Faltam ${faltam}.` }
      : { ok: true, texto: 'justificacao ok' },
  );
});

test('shortens a long reason, and never to one that ends in a blank', () => {
  const cortada = validarJustificativa(`${'a'.repeat(254)} ${'b'.repeat(50)}`);
  expect(cortada).toEqual({ ok: true, texto: 'a'.repeat(254) });
});

describe('cancellation deadline', () => {
  const agora = new Date('2026-08-15T15:00:00Z');
  const PASSOU =
    'O prazo de 30 minutos para cancelar esta nota já passou. O acerto precisa ser feito com o contador.';

  test.each([
    [29, { dentroDoPrazo: true, minutosRestantes: 1, motivo: null }],
    [29.5, { dentroDoPrazo: false, minutosRestantes: 0, motivo: PASSOU }],
    [-5, { dentroDoPrazo: true, minutosRestantes: 35, motivo: null }],
  ])('%d minutes after the authorisation', (decorridos, prazo) => {
    const autorizadaEm = new Date(agora.getTime() - decorridos * 60_000);
    expect(conferirPrazoCancelamento({ autorizadaEm, prazoEmMinutos: 30, agora })).toEqual(prazo);
  });
});
