/*
 * Exercises the supervisor's PIN path through the service, with a real test back office that can
 * be told to fail. Each test starts with a fresh terminal and three supervisors, of whom only
 * Marta can approve; the server and the PIN hash are shared by all tests. The clock is faked, so
 * lock times, the one-second wait and decision times can be checked exactly. Requests are made by
 * pedir and decided by liberar, which turns success and refusal alike into one comparable string.
 */
import { afterAll, afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { cadastrarFiscal, montarLiberacao, type TerminalComLiberacao } from '../../../testes/apoio/liberacao';
import { acessoDoTeste } from '../../../testes/apoio/retaguarda';
import { iniciarRetaguarda, type Retaguarda } from '../../../testes/retaguarda';
import { gerarHashPin } from '../../util/senha';
import { ServicoLiberacao } from '.';

const AGORA = Date.parse('2026-03-02T17:00:00.000Z');
const MINUTO_MS = 60_000;
const HASH = gerarHashPin('9517');

let retaguarda: Retaguarda;
let caixa: TerminalComLiberacao;

beforeAll(async () => {
  retaguarda = await iniciarRetaguarda();
});
afterAll(() => retaguarda.fechar());
beforeEach(() => {
  // Only these three are faked; performance.now and the network keep running for real, so calls to
  // the test server still complete.
  vi.useFakeTimers({ toFake: ['Date', 'setTimeout', 'clearTimeout'], now: AGORA });
  caixa = montarLiberacao(retaguarda.url, retaguarda.token);
  // Zélia lacks a PIN and Saída is inactive although the PIN is right, so each fails for one
  // reason alone.
  cadastrarFiscal(caixa, { nome: 'Zélia', pin_hash: null });
  cadastrarFiscal(caixa, { nome: 'Saída', pin_hash: HASH, ativo: 0 });
  cadastrarFiscal(caixa, {
    nome: 'Marta',
    pin_hash: HASH,
    email: 'Marta@Loja.com',
    codigo_operador: 12,
    alcada_centavos: 5000,
  });
});
afterEach(() => {
  retaguarda.semFalhas();
  caixa.fechar();
  vi.useRealTimers();
});

/**
 * The default of 5000 equals Marta's ceiling and still passes, since only a higher value is
 * refused.
 */
async function pedir(valorCentavos = 5000): Promise<string> {
  const resposta = await caixa.liberacao.pedir({
    acao: 'ABRIR_GAVETA',
    valorCentavos,
    motivo: 'Trocar dinheiro',
  });
  return resposta.ok ? resposta.dados.id : '';
}

async function liberar(id: string, fiscal: string, pin: string): Promise<string> {
  const resposta = await caixa.liberacao.liberarComPin(id, fiscal, pin);
  return resposta.ok ? `${resposta.dados.status} por ${resposta.dados.decididoPor}` : resposta.erro;
}

test('finds the supervisor by e-mail, code or name, when active and with a PIN', () => {
  // As it was typed in the back office.
  cadastrarFiscal(caixa, { nome: 'Rita Sá ', pin_hash: HASH });
  // Every try uses the right PIN, so a false can only come from the lookup. The two failures stand
  // last and stay below the three that would close the path.
  const conferir = (fiscal: string) => caixa.liberacao.conferirFiscal(fiscal, '9517').ok;
  expect([' marta@loja.COM', '12', 'MARTA ', 'Rita Sá', 'Saída', 'Zélia'].map(conferir)).toEqual([
    true,
    true,
    true,
    true,
    false,
    false,
  ]);
  // Sorted by name, with Saída and Zélia left out because they cannot approve.
  expect(caixa.liberacao.fiscais()).toMatchObject([
    { id: 'fiscal-Marta', nome: 'Marta', codigoOperador: 12, alcadaCentavos: 5000 },
    { codigoOperador: null, alcadaCentavos: null },
  ]);
});

test('approves without the back office, which hears of it later', async () => {
  retaguarda.falhar({ recusar: { status: 503 } });
  const id = await pedir();
  expect(await liberar(id, 'Marta', '9517')).toBe('APROVADO por Marta');
  // The status is checked before the PIN, so a second approval is refused without counting as a
  // failed try.
  expect(await liberar(id, 'Marta', '9517')).toBe('Este pedido já foi decidido.');
  expect(caixa.liberacao.aprovacaoValida('ABRIR_GAVETA', null)).toBe(id);

  retaguarda.semFalhas();
  // The clock moves on so that the decision time expected below can only be the moment of the PIN,
  // not that of sending.
  vi.setSystemTime(AGORA + 5 * MINUTO_MS);
  await caixa.liberacao.atualizar();
  retaguarda.chamadas.length = 0;
  // The first update delivers request and decision; a second one that only asks for news proves
  // that both were marked as sent.
  await caixa.liberacao.atualizar();
  expect(retaguarda.chamadas.map(({ rota }) => rota)).toEqual(['GET /api/pdv/liberacoes']);
  expect(retaguarda.liberacoes.todas().find(({ pedidoLocalId }) => pedidoLocalId === id)).toMatchObject({
    status: 'APROVADO',
    canal: 'SENHA_LOCAL',
    decididoPorNome: 'fiscal-Marta',
    decididoEm: '2026-03-02T17:00:00.000Z',
  });
  expect(JSON.stringify(retaguarda.chamadas)).not.toContain('9517');
});

test('keeps nobody waiting for a back office that never answers', async () => {
  const mudo = montarLiberacao('', '', () => new Promise(() => {}));
  cadastrarFiscal(mudo, { nome: 'Marta', pin_hash: HASH });
  // The call has already started when it comes in as an argument, so its one-second timer exists
  // before the clock is advanced. If the service waited for the transport, the test would hang
  // here.
  const depoisDeUmSegundo = async (resposta: Promise<unknown>) => {
    await vi.advanceTimersByTimeAsync(1000);
    return resposta;
  };
  await depoisDeUmSegundo(
    mudo.liberacao.pedir({ acao: 'ABRIR_GAVETA', valorCentavos: 0, motivo: 'Trocar dinheiro' }),
  );
  const [pedido] = mudo.liberacao.estado().pedidos;
  const liberado = await depoisDeUmSegundo(mudo.liberacao.liberarComPin(pedido!.id, 'Marta', '9517'));
  expect(liberado).toMatchObject({ ok: true });
  await depoisDeUmSegundo(mudo.liberacao.cancelar(pedido!.id));
  mudo.fechar();
});

test('approves what expired, not what was denied or lies above the ceiling', async () => {
  // The third request lies one centavo above Marta's ceiling of 5000.
  const [expirado, negado, caro] = [await pedir(), await pedir(), await pedir(5001)];
  retaguarda.liberacoes.decidir('EXPIRADO', expirado);
  retaguarda.liberacoes.decidir('NEGADO', negado);
  await caixa.liberacao.atualizar();
  expect(await liberar(expirado, '12', '9517')).toBe('APROVADO por Marta');
  expect(await liberar(negado, '12', '9517')).toBe('Este pedido já foi decidido.');
  expect(await liberar(caro, '12', '9517')).toBe(
    'Marta libera até um valor menor que este. Chame quem tem alçada maior.',
  );
  expect(await liberar('outro', '12', '9517')).toBe('Pedido não encontrado neste caixa.');
});

test('closes the PIN path after three wrong tries within 5 minutes, also across a restart', async () => {
  const id = await pedir();
  const errar = () => liberar(id, 'Marta', '0000');
  expect(await errar()).toBe('Fiscal ou PIN não confere.');
  expect(caixa.liberacao.conferirFiscal('Marta', '0000')).toEqual({
    ok: false,
    erro: 'Fiscal ou senha não confere.',
  });
  // The right PIN gives back all three tries.
  expect(caixa.liberacao.conferirFiscal('Marta', '9517')).toEqual({ ok: true, dados: { nome: 'Marta' } });
  // Tries now fall at minutes 0, 3, 7 and 7. At the first of minute 7 the window reaches back to
  // minute 2, so only two count; the next one makes three.
  await errar();
  vi.setSystemTime(AGORA + 3 * MINUTO_MS);
  await errar();
  vi.setSystemTime(AGORA + 7 * MINUTO_MS);
  expect(await errar()).toBe('Fiscal ou PIN não confere.');
  expect(await errar()).toBe(
    'Fiscal ou PIN não confere. Liberação por PIN travada neste caixa por 5 minutos.',
  );

  vi.setSystemTime(AGORA + 7.5 * MINUTO_MS);
  // A new service on the same database stands for the restart. The newest failure, at 17:07, plus
  // 5 minutes gives 17:12, and the 4.5 minutes left are rounded up to 5.
  const reaberto = new ServicoLiberacao(caixa.banco, acessoDoTeste(caixa.banco), () => null);
  expect(reaberto.estado().bloqueioPinAte).toBe('2026-03-02T17:12:00.000Z');
  expect(reaberto.conferirFiscal('Marta', '9517')).toEqual({
    ok: false,
    erro: 'Senha do fiscal travada neste caixa. Tente de novo em 5 min.',
  });
  expect(await liberar(id, 'Marta', '9517')).toBe(
    'Liberação por PIN travada neste caixa. Tente de novo em 5 min.',
  );
  // The oldest of the three leaves the 5 minutes.
  vi.setSystemTime(AGORA + 8 * MINUTO_MS + 1);
  // The window now begins 1 ms after the failure of minute 3, which leaves two, and the PIN is
  // accepted.
  expect(await liberar(id, 'Marta', '9517')).toBe('APROVADO por Marta');
});
