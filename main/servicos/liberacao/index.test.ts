/*
 * Follows requests and approvals through the service, from the terminal's database to a test back
 * office and back. Each test gets a fresh terminal and a fixed clock, while one server serves them
 * all, so its failures and call log are reset each time. A decision made on the server is unknown
 * to the terminal until atualizar runs, which first sends what is stuck and then asks for news.
 * The first group covers delivery over a failing network, the second which approval fits an
 * operation and when it is used up.
 */
import { afterAll, afterEach, beforeAll, beforeEach, describe, expect, test, vi } from 'vitest';
import { montarLiberacao, type TerminalComLiberacao } from '../../../testes/apoio/liberacao';
import { esgotarTempo } from '../../../testes/apoio/tempo-limite';
import { iniciarRetaguarda, type Retaguarda } from '../../../testes/retaguarda';

const AGORA = new Date('2026-03-02T17:00:00.000Z');
const HORA_MS = 3_600_000;
/**
 * The blanks around the reason are there to show that it is trimmed before it is stored and sent.
 */
const PEDIDO = {
  acao: 'CANCELAR_ITEM',
  alvoItemId: 'item-3',
  valorCentavos: 1407,
  motivo: ' Passou duas vezes ',
};

let retaguarda: Retaguarda;
let caixa: TerminalComLiberacao;

beforeAll(async () => {
  retaguarda = await iniciarRetaguarda();
});
afterAll(() => retaguarda.fechar());
beforeEach(() => {
  vi.useFakeTimers({ toFake: ['Date', 'setTimeout', 'clearTimeout'], now: AGORA });
  retaguarda.semFalhas();
  retaguarda.chamadas.length = 0;
  caixa = montarLiberacao(retaguarda.url, retaguarda.token);
});
afterEach(() => {
  caixa.fechar();
  vi.restoreAllMocks();
  vi.useRealTimers();
});

/**
 * Throws on a refusal, so that a test does not go on with an id that does not exist.
 */
async function pedir(outros: object = {}): Promise<string> {
  const resposta = await caixa.liberacao.pedir({ ...PEDIDO, ...outros });
  if (!resposta.ok) throw new Error(resposta.erro);
  return resposta.dados.id;
}

async function pedirEAprovar(outros: object = {}): Promise<string> {
  const id = await pedir(outros);
  retaguarda.liberacoes.decidir('APROVADO', id, { decididoPorNome: 'Marta', canal: 'RETAGUARDA' });
  // Without this update the approval would exist only on the server, and the terminal would still
  // see a pending request.
  await caixa.liberacao.atualizar();
  return id;
}

/**
 * The number of records tells the cases apart: none when a request never arrived, one when it did,
 * more if it was doubled.
 */
const naRetaguarda = (id: string) =>
  retaguarda.liberacoes.todas().filter(({ pedidoLocalId }) => pedidoLocalId === id);

describe('requests', () => {
  test('takes a request to the supervisor, and brings the decision back', async () => {
    const contexto = { itemDescricao: 'Açúcar', totalCupom: 14.07 };
    const resposta = await caixa.liberacao.pedir({ ...PEDIDO, clienteId: 'cliente-1', contexto });
    // The 120 seconds come from the server's answer; a request that has not got through counts
    // down from the terminal's own estimate, which is 60 in a test below.
    const pedido = {
      acao: 'CANCELAR_ITEM',
      alvoItemId: 'item-3',
      valorCentavos: 1407,
      motivo: 'Passou duas vezes',
      status: 'PENDENTE',
      segundosRestantes: 120,
      enviado: true,
      consumido: false,
    };
    expect(resposta).toMatchObject({ ok: true, dados: pedido });
    const [{ id } = { id: '' }] = caixa.liberacao.estado().pedidos;
    // The amount travels in reais: 1407 centavos become 14.07.
    expect(retaguarda.chamadas).toEqual([
      {
        rota: 'POST /api/pdv/liberacoes',
        token: retaguarda.token,
        corpo: {
          pedidoLocalId: id,
          acaoCodigo: 'CANCELAR_ITEM',
          motivo: 'Passou duas vezes',
          valor: 14.07,
          clienteId: 'cliente-1',
          vendaLocalId: null,
          operadorCodigo: 7,
          contexto,
        },
      },
    ]);

    const decisao = { decididoPorNome: 'Marta', justificativa: 'Conferi', canal: 'RETAGUARDA' };
    retaguarda.liberacoes.decidir('NEGADO', id, decisao);
    const { pedidos } = await caixa.liberacao.atualizar();
    expect(pedidos).toMatchObject([
      { id, status: 'NEGADO', decididoPor: 'Marta', justificativa: 'Conferi', segundosRestantes: 0 },
    ]);
  });

  test('needs a reason that a person can read', async () => {
    // Trimmed, the reason has 4 letters, one too few; it is refused before anything is stored.
    expect(await caixa.liberacao.pedir({ ...PEDIDO, motivo: ' erro ' })).toEqual({
      ok: false,
      erro: 'Escreva o motivo com pelo menos 5 letras: é o que o fiscal lê.',
    });
    expect(caixa.liberacao.estado().pedidos).toEqual([]);
  });

  // The last column is how many records the server holds after the first try. With a late or lost
  // answer it already has the request, although the terminal believes it was not sent.
  test.each([
    ['a refusal', { recusar: { status: 503 } }, 0],
    ['the page of a public network', { recusar: { status: 200, corpo: '<html>Entre na rede</html>' } }, 0],
    ['an answer too late', null, 1],
    ['a lost answer', { perderResposta: true }, 1],
  ])('keeps a request through %s, and never sends it twice', async (_, falha, chegaram) => {
    // The failure happens once only, so the update further down gets through.
    if (falha) retaguarda.falhar({ ...falha, vezes: 1 });
    else esgotarTempo(retaguarda, { vezes: 1 });
    const id = await pedir();
    expect(caixa.liberacao.estado().pedidos).toMatchObject([{ id, enviado: false, segundosRestantes: 60 }]);
    expect(naRetaguarda(id)).toHaveLength(chegaram);

    // Somebody else logs in before the request is sent again. It must still carry 7, the operator
    // who asked, because the code is stored with the request.
    caixa.logado.codigo = 8;
    expect((await caixa.liberacao.atualizar()).pedidos).toMatchObject([{ id, enviado: true }]);
    // Also expects exactly one record: where the first try had arrived, the second one under the
    // same id adds none.
    expect(naRetaguarda(id)).toMatchObject([{ pedido: { operadorCodigo: 7 } }]);
  });

  test('brings who decided, and why, also for a request whose first answer was lost', async () => {
    retaguarda.falhar({ perderResposta: true, vezes: 1 });
    const id = await pedir();
    const decisao = { decididoPorNome: 'Marta', justificativa: 'Deve desde maio', canal: 'RETAGUARDA' };
    retaguarda.liberacoes.decidir('NEGADO', id, decisao);
    // The update sends the request again, and that answer may already set NEGADO without name or
    // reason. The lookup that follows still fills them in, as it accepts a row with the same
    // status and no decision time.
    expect((await caixa.liberacao.atualizar()).pedidos).toMatchObject([
      { id, status: 'NEGADO', decididoPor: 'Marta', justificativa: 'Deve desde maio' },
    ]);
  });

  test('keeps a request here without a token, and neither sends nor shows it after a day', async () => {
    const semToken = montarLiberacao(retaguarda.url, '');
    expect(await semToken.liberacao.pedir(PEDIDO)).toMatchObject({ ok: true, dados: { enviado: false } });
    semToken.fechar();
    expect(retaguarda.chamadas).toEqual([]);

    retaguarda.falhar({ recusar: { status: 503 }, vezes: 1 });
    const id = await pedir();
    // 25 hours is past the 24-hour limit, so the request is neither listed nor sent again, though
    // the server would now accept it.
    vi.setSystemTime(AGORA.getTime() + 25 * HORA_MS);
    expect((await caixa.liberacao.atualizar()).pedidos).toEqual([]);
    expect(naRetaguarda(id)).toEqual([]);
  });

  test('holds nobody up while the network hangs, and sends all stuck requests after it', async () => {
    retaguarda.falhar({ recusar: { status: 503 } });
    const ids = [await pedir(), await pedir(), await pedir(), await pedir()];
    esgotarTempo(retaguarda);
    retaguarda.chamadas.length = 0;
    // As long as the calls would have taken.
    const relogio = vi.spyOn(performance, 'now').mockImplementation(() => retaguarda.chamadas.length * 4000);
    await caixa.liberacao.atualizar();
    expect(retaguarda.chamadas.length).toBeLessThan(4);
    // All four were created at the same faked instant, so the insertion order decides which is
    // newest.
    expect(retaguarda.chamadas[0]).toMatchObject({ corpo: { pedidoLocalId: ids[3] } });
    // Cutting the round short must not skip the question for decisions.
    expect(retaguarda.chamadas.at(-1)).toMatchObject({ rota: 'GET /api/pdv/liberacoes' });

    retaguarda.semFalhas();
    relogio.mockRestore();
    await caixa.liberacao.atualizar();
    expect(ids.map(id => naRetaguarda(id).length)).toEqual([1, 1, 1, 1]);
  });

  test('keeps a cancelled request cancelled, and never sends one that had not arrived yet', async () => {
    const chegou = await pedir();
    retaguarda.falhar({ recusar: { status: 503 }, vezes: 1 });
    const parado = await pedir();
    // The server never hears of the cancellation and can still approve, which sets up the conflict
    // below.
    retaguarda.falhar({ rota: 'POST /api/pdv/liberacoes/cancelar', recusar: { status: 503 } });
    for (const id of [chegou, parado]) await caixa.liberacao.cancelar(id);
    retaguarda.liberacoes.decidir('APROVADO', chegou);

    expect((await caixa.liberacao.atualizar()).pedidos).toEqual([]);
    // A fetched decision only changes a pending row, or completes one with the same status, so the
    // late approval does not revive the request.
    expect(caixa.liberacao.pedido(chegou)?.status).toBe('CANCELADO');
    expect(naRetaguarda(parado)).toEqual([]);
  });
});

describe('approvals', () => {
  const usar = (alvo: string | null, id?: string, operacao = {}) =>
    caixa.liberacao.usarAprovacao('CANCELAR_ITEM', alvo, id, operacao);

  test('spends an approval on one action and one target, even after its notice was dismissed', async () => {
    const id = await pedirEAprovar();
    expect(caixa.liberacao.dispensar(id).pedidos).toEqual([]);
    // Evaluated from left to right. The wrong target and the missing one consume nothing, item-3
    // takes the approval, and the last call finds it used up.
    expect([usar('item-4'), usar(null), usar('item-3'), usar('item-3')]).toEqual([null, null, id, null]);
  });

  test('uses the newest decision first, whatever its time zone', async () => {
    const primeira = await pedir();
    const segunda = await pedir();
    // 14:01 at -03:00 is 17:01 UTC, so it is newer than 17:00:30Z. Compared as text it would come
    // out older.
    retaguarda.liberacoes.decidir('APROVADO', primeira, { decididoEm: '2026-03-02T14:01:00-03:00' });
    retaguarda.liberacoes.decidir('APROVADO', segunda, { decididoEm: '2026-03-02T17:00:30.000Z' });
    await caixa.liberacao.atualizar();
    const outra = await pedir();
    // One id is still pending and the other is approved but not the newest. Both are refused, and
    // neither refusal uses up an approval, as the next line shows.
    expect([usar('item-3', outra), usar('item-3', segunda)]).toEqual([null, null]);
    expect([usar('item-3'), usar('item-3')]).toEqual([primeira, segunda]);
  });

  // Columns are the action, what the request changes, the operation and whether it is covered.
  // Limits are inclusive: 60,000 centavos cover 60,000 but not 60,001, and 12.5 percent becomes
  // 1250, which covers 1250 but not 1251. A record with no amount, client or discount contradicts
  // nothing and so covers the operation.
  test.each([
    ['LIMITE_CREDITO_EXCEDIDO', {}, { valorCentavos: 60_001 }, false],
    ['LIMITE_CREDITO_EXCEDIDO', {}, { valorCentavos: 60_000, clienteId: 'ana' }, true],
    ['LIMITE_CREDITO_EXCEDIDO', {}, { valorCentavos: 10_000, clienteId: 'bia' }, false],
    [
      'LIMITE_CREDITO_EXCEDIDO',
      { valorCentavos: 0, clienteId: null },
      { valorCentavos: 1, clienteId: 'bia' },
      true,
    ],
    ['SANGRIA_ACIMA_DO_TETO', {}, { valorCentavos: 60_001 }, false],
    ['SANGRIA_ACIMA_DO_TETO', {}, { valorCentavos: 60_000 }, true],
    ['DESCONTO_ACIMA_PERMITIDO', { contexto: { descontoPedidoPct: 12.5 } }, { descontoPctMil: 1251 }, false],
    ['DESCONTO_ACIMA_PERMITIDO', { contexto: { descontoPedidoPct: 12.5 } }, { descontoPctMil: 1250 }, true],
    ['DESCONTO_ACIMA_PERMITIDO', {}, { descontoPctMil: 9000 }, true],
    ['ESTOQUE_INSUFICIENTE', {}, { valorCentavos: 90_000 }, true],
  ])('checks whether an approval of %s %o covers %o: %s', async (acao, pedido, operacao, cobre) => {
    const id = await pedirEAprovar({
      acao,
      alvoItemId: null,
      clienteId: 'ana',
      valorCentavos: 60_000,
      ...pedido,
    });
    // This lookup does not use up the approval; it only tells whether one fits.
    expect(caixa.liberacao.aprovacaoValida(acao, null, operacao)).toBe(cobre ? id : null);
  });

  test('approves at once for an administrator, and for nobody else', async () => {
    caixa.logado.administrador = 'Dona Rosa';
    const id = caixa.liberacao.aprovacaoValida('ABRIR_GAVETA', null);
    // The second lookup finds the approval just made instead of adding another; the amount is not
    // compared for this channel.
    expect(caixa.liberacao.aprovacaoValida('ABRIR_GAVETA', null, { valorCentavos: 1 })).toBe(id);
    expect(caixa.liberacao.pedido(id ?? '')?.canal).toBe('ADMINISTRADOR');

    caixa.logado.administrador = null;
    // The approval is still unused, but it is tied to the name of whoever made it and serves
    // nobody else.
    expect(caixa.liberacao.aprovacaoValida('ABRIR_GAVETA', null)).toBeNull();
    caixa.logado.administrador = 'Seu Jorge';
    const outro = caixa.liberacao.usarAprovacao('ABRIR_GAVETA', null) ?? '';
    // The next administrator gets an approval of his own, so the record names the person who
    // really acted.
    expect(caixa.liberacao.decididoPor(outro)).toBe('Seu Jorge');

    // Such approvals are stored as dismissed and already sent, so they show no badge and cause no
    // call besides the question for decisions.
    expect((await caixa.liberacao.atualizar()).pedidos).toEqual([]);
    expect(retaguarda.chamadas.map(({ rota }) => rota)).toEqual(['GET /api/pdv/liberacoes']);
  });
});
