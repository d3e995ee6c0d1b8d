/*
 * Drives the till service through withdrawals, supplies, reprints and receipts of store credit,
 * and checks the balance, the events for the back office and the printed texts. Before each test a
 * fresh till is opened with a float of 100000 centavos, which the expected balances build on.
 * Tests that need a slow or broken drawer close that till and put their own into the shared
 * variable, so that the common cleanup closes the replacement.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { type CaixaDeTeste, montarCaixa } from '../../../testes/apoio/caixa';
import { uuidV7 } from '../../util/identificadores';

let t: CaixaDeTeste;

beforeEach(async () => {
  t = montarCaixa();
  await t.caixa.abrir(100_000);
});
afterEach(() => t.fechar());

/**
 * Writes an approved request straight into the table, as if the decision had already arrived. The
 * id is returned for tests that name the approval; others leave it out and let the service find
 * it.
 */
const aprovar = (valor_centavos: number): string => {
  const id = uuidV7();
  t.inserir('liberacao_pedido', {
    id,
    acao: 'SANGRIA_ACIMA_DO_TETO',
    valor_centavos,
    motivo: 'Recolhimento',
    contexto_json: '{}',
    status: 'APROVADO',
    criado_em: '2026-03-02',
    decidido_em: '2026-03-02',
    canal: 'RETAGUARDA',
  });
  return id;
};

test('numbers sangrias and suprimentos in one sequence and tells the back office of both', async () => {
  await t.caixa.sangria(2000, 'Vale', 'adiantamento', null, true, 'func-1', 'Funcionário');
  await t.caixa.suprimento(500, 'Fundo de troco', '');
  // The skipped first event comes from the opening in the setup.
  const [, sangria, suprimento] = t.eventos().map(({ payload }) => payload);
  // Comparing entries pins the order of the fields as well as their values. The two ids are left
  // out because they change with each run.
  expect(Object.entries(sangria!).filter(([campo]) => !/^(id|sessaoId)$/.test(campo))).toEqual([
    ['numeroDocumento', 1],
    ['contaDestino', 'Funcionário'],
    ['tipo', 'SANGRIA'],
    ['direcao', 'SAIDA'],
    ['valorCentavos', 2000],
    ['motivo', 'Vale'],
    ['observacao', 'adiantamento'],
    ['funcionarioId', 'func-1'],
  ]);
  expect(suprimento).toMatchObject({ numeroDocumento: 2, tipo: 'SUPRIMENTO', direcao: 'ENTRADA' });
  // Without a destination the key is left out of the event, not sent as null.
  expect(suprimento).not.toHaveProperty('contaDestino');
  expect(t.caixa.movimentos().map(({ tipo, numeroDocumento }) => [tipo, numeroDocumento])).toEqual([
    ['SUPRIMENTO', 2],
    ['SANGRIA', 1],
    ['ABERTURA', null],
  ]);
  // 100000 of float, less 2000, plus 500.
  expect(t.caixa.saldoDinheiro()).toBe(98_500);
});

test('takes out all the cash there is, and not a centavo more', async () => {
  // Large enough for the amount below, to show that an approval doesn't lift the limit of the cash
  // at hand.
  aprovar(200_000);
  expect(await t.caixa.sangria(100_001, 'Cofre')).toEqual({
    ok: false,
    erro: 'Valor acima do dinheiro em caixa (R$ 1.000,00). Reduza o valor ou peça liberação ao fiscal.',
  });
  expect(await t.caixa.sangria(100_000, 'Cofre')).toMatchObject({ ok: true });
  // NaN needs its own check in the code, since it is neither below nor equal to zero.
  for (const valor of [0, -5, Number.NaN]) {
    expect(await t.caixa.suprimento(valor, 'Fundo')).toMatchObject({
      erro: 'Informe um valor maior que zero',
    });
  }
});

test('asks a supervisor above the ceiling, once for each sangria and not for more than was approved', async () => {
  t.configurar('tetoSangriaCentavos', '50000');
  // Exactly at the ceiling still passes. With the supply after it the drawer holds 100000 - 50000
  // + 150000 = 200000, the 2000 reais expected in the context below.
  expect(await t.caixa.sangria(50_000, 'Cofre')).toMatchObject({ ok: true });
  await t.caixa.suprimento(150_000, 'Reforço');

  expect(await t.caixa.sangria(60_000, 'Cofre')).toEqual({
    ok: false,
    erro: 'Sangria de R$ 600,00 passa do teto deste caixa (R$ 500,00). Peça a liberação do fiscal.',
    liberacao: {
      acao: 'SANGRIA_ACIMA_DO_TETO',
      titulo: 'Sangria acima do teto',
      alvoItemId: null,
      clienteId: null,
      valorCentavos: 60_000,
      contexto: { motivo: 'Cofre', valorSangria: 600, tetoDoCaixa: 500, dinheiroEmCaixa: 2000 },
    },
  });
  const id = aprovar(60_000);
  // The cash would cover this, but the approval is for 60000 only. The refusal leaves it unused,
  // so the next sangria can take it without naming it.
  expect(await t.caixa.sangria(100_000, 'Cofre', null, id)).toMatchObject({ ok: false });
  expect(await t.caixa.sangria(60_000, 'Cofre')).toMatchObject({ ok: true });
  // The same approval again, used up by the line before.
  expect(await t.caixa.sangria(60_000, 'Cofre', null, id)).toMatchObject({ ok: false });
  // No approval is left by now, so the sangria passes because of who is logged in.
  t.entrar('Dona', true);
  expect(await t.caixa.sangria(60_000, 'Cofre')).toMatchObject({ ok: true });
});

test.each(['0', '-1', '', '5,00'])('has no ceiling when the setting is "%s"', async teto => {
  t.configurar('tetoSangriaCentavos', teto);
  // Below the 100000 in the drawer, so nothing but a ceiling could refuse it.
  expect(await t.caixa.sangria(90_000, 'Cofre')).toMatchObject({ ok: true });
});

test('gives the approval back when the sangria cannot be written', async () => {
  // A ceiling of one centavo makes the sangria of 1000 depend on the approval.
  t.configurar('tetoSangriaCentavos', '1');
  aprovar(1000);
  // The queue is written last, after the approval was used and the movement stored, so failing
  // there shows that all three are undone together.
  t.banco.exec(
    `CREATE TEMP TRIGGER cheio BEFORE INSERT ON fila_envio BEGIN SELECT raise(ABORT, 'cheio'); END`,
  );
  await expect(t.caixa.sangria(1000, 'Cofre')).rejects.toThrow('cheio');
  t.banco.exec('DROP TRIGGER cheio');
  expect(t.caixa.saldoDinheiro()).toBe(100_000);
  // There is only the one approval, so success means it came back. The number is 1 because the
  // movement that failed left no row behind.
  expect(await t.caixa.sangria(1000, 'Cofre')).toMatchObject({ ok: true, dados: { numeroDocumento: 1 } });
});

test('takes the money once for two quick Enters, and lets another sangria wait its turn', async () => {
  // Holds the resolver of the latest drawer call, which lets the test decide when the drawer
  // answers.
  let abrir = () => {};
  const abrirGaveta = vi.fn(() => new Promise<void>(pronto => (abrir = pronto)));
  t.fechar();
  t = montarCaixa({ gaveta: { abrirGaveta } });
  await t.caixa.abrir(10_000);

  // None of the three is awaited, so they overlap: the second repeats the first exactly, the third
  // differs in its amount.
  const primeira = t.caixa.sangria(1000, 'Cofre');
  const repetida = t.caixa.sangria(1000, 'Cofre');
  const outra = t.caixa.sangria(2000, 'Cofre');
  await vi.waitFor(() => expect(abrirGaveta).toHaveBeenCalledWith('sangria', 'joana'));
  // The drawer hasn't answered yet, but the money is already booked: 10000 - 1000. The repeat took
  // nothing and the third is still waiting.
  expect(t.caixa.saldoDinheiro()).toBe(9000);
  abrir();
  expect(await repetida).toEqual(await primeira);
  // Wait for the second call before resolving: until then the variable still holds the resolver of
  // the first, and the third sangria would hang.
  await vi.waitFor(() => expect(abrirGaveta).toHaveBeenCalledTimes(2));
  abrir();
  await outra;
  expect(t.caixa.saldoDinheiro()).toBe(7000);
  // Equal to the first one, but that one has finished, so it counts as a new sangria: 7000 - 1000
  // = 6000.
  const depois = t.caixa.sangria(1000, 'Cofre');
  await vi.waitFor(() => expect(abrirGaveta).toHaveBeenCalledTimes(3));
  abrir();
  await depois;
  expect(t.caixa.saldoDinheiro()).toBe(6000);
});

test('stands by what moved when drawer and printer fail', async () => {
  const quebrado = async () => Promise.reject(new Error('sem papel'));
  t.fechar();
  t = montarCaixa({ gaveta: { abrirGaveta: quebrado }, impressao: { imprimir: quebrado } });
  // Printing failures are logged, which would clutter the test output.
  vi.spyOn(console, 'error').mockImplementation(() => {});
  await t.caixa.abrir(10_000);
  expect(await t.caixa.sangria(1000, 'Cofre')).toMatchObject({ ok: true });
  // 9000 is what remains of 10000 after the sangria, so the count has no difference to explain.
  expect(await t.caixa.fechar([{ finalizadoraId: 'dinheiro', valorCentavos: 9000 }])).toMatchObject({
    ok: true,
  });
  expect(t.caixa.sessaoAberta()).toBeNull();
  vi.restoreAllMocks();
});

test('prints two copies to sign, now or later', async () => {
  const feita = await t.caixa.sangria(123_45, 'Cofre', 'fim do turno', null, false, null, 'Cofre');
  // The fifth argument turned printing off, so the reprint below is the first paper.
  expect(t.impressos).toEqual([]);
  const { id, criadoEm } = (feita as { dados: { id: string; criadoEm: string } }).dados;
  expect(await t.caixa.reimprimirMovimento(id)).toEqual({ ok: true, dados: null });
  const [{ documento, texto }] = t.impressos as [(typeof t.impressos)[0]];
  expect(documento).toBe('Comprovante de retirada (reimpressão)');
  const [primeira, segunda] = texto.split(`\n\n${'='.repeat(48)}\n`) as [string, string];
  // The two copies may differ in nothing but their number.
  expect(segunda).toBe(primeira.replace('1ª via', '2ª via'));
  // Formatted here as well, because the text depends on the time zone of the machine.
  const data = new Date(criadoEm).toLocaleString('pt-BR');
  expect(`\n${primeira}`).toBe(`
             COMPROVANTE DE SANGRIA
                  REIMPRESSÃO
              Documento nº 000001
------------------------------------------------
Terminal                                 Caixa 1
Operador                                   Joana
Data                        ${data}
Motivo                                     Cofre
Conta destino                              Cofre
Obs.: fim do turno
------------------------------------------------
VALOR                                  R$ 123,45
------------------------------------------------
____________________________________
Assinatura do operador
____________________________________
Assinatura do responsável
                     1ª via`);

  const abertura = t.caixa.movimentos().find(({ tipo }) => tipo === 'ABERTURA')!;
  const naoAchado = { ok: false, erro: 'Movimento não encontrado neste caixa' };
  // The opening is in the list of movements but has no receipt, so it is answered like an unknown
  // id.
  expect(await t.caixa.reimprimirMovimento(abertura.id)).toEqual(naoAchado);
});

test('puts a store-credit receipt into the drawer, its change in the form that gives change', async () => {
  const antes = t.eventos().length;
  const recebimento = {
    clienteNome: '12 - Maria  das Graças de Albuquerque e Souza Fonseca',
    pagamentos: [
      { finalizadoraId: 'debito', valorCentavos: 3000 },
      { finalizadoraId: 'dinheiro', valorCentavos: 2000 },
    ],
    trocoCentavos: 500,
    quantidadeTitulos: 2,
  };
  expect(await t.caixa.registrarRecebimentoTitulo(recebimento)).toEqual({ ok: true, dados: null });
  // Only the cash part counts: 100000 + 2000 - 500. The 3000 paid by debit stay out of the
  // balance.
  expect(t.caixa.saldoDinheiro()).toBe(101_500);
  // The back office has written its own movement.
  expect(t.eventos()).toHaveLength(antes);
  const [{ texto }] = t.impressos as [(typeof t.impressos)[0]];
  // The long customer name must not push a line past the 48 columns of the paper.
  expect(texto.split('\n').filter(linha => linha.length > 48)).toEqual([]);
  expect(texto).toContain(
    'RECEBIDO                                R$ 50,00\nTroco                                    R$ 5,00',
  );

  await t.caixa.fechar([], 'troca de turno');
  expect(await t.caixa.registrarRecebimentoTitulo(recebimento)).toMatchObject({
    erro: 'Caixa fechado: recebimento não entra na gaveta',
  });
});

test('keeps the lists of this computer clean, and the advance among the sangrias', () => {
  const { caixa } = t;
  const vale = 'Vale (adiantamento a funcionário)';
  // The spaces are trimmed, the repeated and the empty text go, and the long one is cut to 60. The
  // advance is added in front though nobody sent it.
  expect(caixa.definirMotivosDoMovimento('SANGRIA', [' a ', 'a', '', 'b'.repeat(70)])).toEqual([
    vale,
    'a',
    'b'.repeat(60),
  ]);
  expect(caixa.motivosDoMovimento('SANGRIA')).toEqual([vale, 'a', 'b'.repeat(60)]);
  // Supplies have no compulsory reason, so an emptied list stays empty and doesn't bring the
  // defaults back.
  caixa.definirMotivosDoMovimento('SUPRIMENTO', []);
  expect(caixa.motivosDoMovimento('SUPRIMENTO')).toEqual([]);
  // One number among the texts makes the whole stored list unreadable, and the five defaults
  // return.
  t.configurar('contasDestinoMovimento', '["Cofre", 5]');
  expect(caixa.contasDestino()).toHaveLength(5);
});
