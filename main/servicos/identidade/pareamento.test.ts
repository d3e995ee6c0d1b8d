/*
 * Tests pairing and the identity check over HTTP against a back office that is started for each
 * test. The helper responder replaces its next answer with a chosen status and body, so the cases
 * can cover incomplete, malformed and refused replies. The calls that the server recorded show
 * whether a request was sent at all.
 */
import { afterEach, beforeEach, describe, expect, test } from 'vitest';
import { iniciarRetaguarda, type Retaguarda } from '../../../testes/retaguarda';
import { CODIGO_DE_PAREAMENTO } from '../../../testes/retaguarda/terminais';
import { conferirNaRetaguarda, MENSAGEM_REVOGADO, parearComRetaguarda } from './pareamento';

let retaguarda: Retaguarda;
beforeEach(async () => {
  retaguarda = await iniciarRetaguarda();
});
afterEach(() => retaguarda.fechar());

/**
 * Holds just the fields that pairing cannot do without, since the loop below blanks each key in
 * turn and expects a refusal. An optional field added here would break that loop.
 */
const COMPLETA = {
  terminalId: 't7',
  numeroCaixa: '07',
  nomeTerminal: ' CAIXA 7 ',
  organizacaoId: 'o1',
  dispositivoId: 'd1',
  token: 'segredo',
};
const responder = (status: number, corpo: unknown) => retaguarda.falhar({ recusar: { status, corpo } });

describe('pairing', () => {
  const parear = (codigo = 'k1', urlRetaguarda = retaguarda.url) =>
    parearComRetaguarda({ urlRetaguarda, codigo });

  test('trades a code, once, for the identity of this terminal', async () => {
    // Lower case, outer blanks and the double slash after the address check the clean-up of what
    // was typed: the code still matches and the address comes back bare.
    const codigo = ` ${CODIGO_DE_PAREAMENTO.toLowerCase()} `;
    expect(await parear(codigo, ` ${retaguarda.url}// `)).toMatchObject({
      ok: true,
      dados: {
        terminalId: 'terminal-1',
        nomeTerminal: 'CAIXA 01',
        cnpjOrganizacao: '11222333000181',
        tetoSangriaCentavos: 50_000,
        urlRetaguarda: retaguarda.url,
        origem: 'PAREAMENTO',
        revogadoEm: null,
        maiorNumeroVenda: 0,
      },
    });
    // The same code again: the first trade used it up, and the text is the server's own, not the
    // default of parearComRetaguarda.
    expect(await parear(codigo)).toEqual({
      ok: false,
      erro: 'Código de pareamento não encontrado ou já usado.',
    });
  });

  test('reads what an answer leaves out, and refuses one without an identity', async () => {
    // Each odd value takes its own path: 13 digits are no CNPJ and give null, 12.9 is cut to 12,
    // and '1a' is no number, so the series falls back to the till number, '07' read as 7.
    responder(200, {
      ...COMPLETA,
      cnpjOrganizacao: '1122233300018',
      maiorNumeroPedido: 12.9,
      serieNfce: '1a',
    });
    expect(await parear()).toMatchObject({
      dados: {
        numeroCaixa: 7,
        serieNfce: 7,
        nomeTerminal: 'CAIXA 7',
        nomeLoja: null,
        cnpjOrganizacao: null,
        maiorNumeroPedido: 12,
      },
    });
    for (const campo of Object.keys(COMPLETA)) {
      // A blank counts as missing for texto and inteiro alike, so one value serves for text and
      // number fields.
      responder(200, { ...COMPLETA, [campo]: ' ' });
      expect(await parear()).toMatchObject({
        ok: false,
        erro: expect.stringContaining('sem os dados do caixa'),
      });
    }
  });

  test('says what to do when nothing was typed, nobody answers, or the code is refused without a word', async () => {
    // Both inputs are missing here, and the address is the one asked for first.
    expect(await parear('', ' ')).toMatchObject({ erro: 'Informe o endereço da retaguarda.' });
    expect(await parear(' ')).toMatchObject({
      erro: 'Informe o código de pareamento gerado na retaguarda.',
    });
    // Neither refusal may reach the server, since the inputs are checked before the request.
    expect(retaguarda.chamadas).toEqual([]);
    // A body that is no record has no erro text, so the default message with the status appears.
    responder(410, '<html>');
    expect(await parear()).toMatchObject({
      erro: expect.stringContaining('(código 410). Gere um código novo'),
    });
    // Without "http://" an address means HTTPS, which nobody speaks there.
    const semEsquema = await parear('k1', retaguarda.url.replace('http://', ''));
    expect(semEsquema).toMatchObject({
      erro: expect.stringMatching(/Confira o endereço.*Detalhe técnico: .+/),
    });
    // Only the 410 request was recorded; the HTTPS attempt failed before it became a call.
    expect(retaguarda.chamadas).toHaveLength(1);
  });
});

describe('identity check', () => {
  const conferir = (token = retaguarda.token) => conferirNaRetaguarda(retaguarda.url, token);

  test('brings what the back office changed since', async () => {
    // The 500 minutes come back as 120, the upper limit of the check.
    Object.assign(retaguarda.terminais.cadastroExtra, {
      nomeTerminal: 'CAIXA 9',
      tema: { corMarca: '#00aaFF' },
      seguranca: { bloqueioInatividadeMinutos: 500 },
    });
    expect(await conferir()).toMatchObject({
      situacao: 'OK',
      atualizacao: { nomeTerminal: 'CAIXA 9' },
      corRetaguarda: '#00aaFF',
      bloqueioInatividadeMinutos: 120,
    });
    // A theme of null is present and so switches the colour off, and -3 minutes are raised to 0.
    responder(200, { tema: null, seguranca: { bloqueioInatividadeMinutos: -3 } });
    expect(await conferir()).toMatchObject({ corRetaguarda: null, bloqueioInatividadeMinutos: 0 });
    // The status alone confirms the identity; an unreadable body just brings no changes.
    responder(200, 'não é JSON');
    expect(await conferir()).toEqual({
      situacao: 'OK',
      detalhe: 'Identidade confirmada pela retaguarda.',
      atualizacao: {},
    });
  });

  // A revocation needs status 403 and the boolean true. The text 'true' is not enough and counts
  // as unreachable, which leaves the terminal selling.
  test.each([
    [403, { revogado: true }, 'REVOGADO', MENSAGEM_REVOGADO],
    [403, { revogado: 'true' }, 'INACESSIVEL', 'A retaguarda respondeu 403.'],
    [401, { erro: ' Refeito. ' }, 'TOKEN_INVALIDO', 'Refeito.'],
    [500, null, 'INACESSIVEL', 'A retaguarda respondeu 500.'],
  ])('takes %i %o as %s', async (status, corpo, situacao, detalhe) => {
    responder(status, corpo);
    expect(await conferir()).toEqual({ situacao, detalhe, atualizacao: null });
  });

  test('takes no verdict from another server, and sends nothing without a token', async () => {
    // A second server plays the page that a redirect leads to. Its empty call list proves that the
    // redirect was not followed, so the token did not travel there.
    const portal = await iniciarRetaguarda();
    const cabecalhos = { Location: `${portal.url}/entrar` };
    retaguarda.falhar({ recusar: { status: 302, cabecalhos } });
    expect(await conferir()).toMatchObject({ situacao: 'INACESSIVEL' });
    expect(portal.chamadas).toEqual([]);
    await portal.fechar();
    // The default parameter replaces only undefined, so the empty token really reaches
    // conferirNaRetaguarda.
    expect(await conferir('')).toMatchObject({ detalhe: 'Sem endereço ou sem token para conferir.' });
  });
});
