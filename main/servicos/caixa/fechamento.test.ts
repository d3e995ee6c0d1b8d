/*
 * Checks the closing of a session from the count to its printed text, its reprint, the list of
 * earlier closings and the summary. Each test starts with a fresh register opened with R$ 100,00
 * at 08:00 on 2 March 2026 and drives it through sales, returns and drawer movements. Expected
 * texts are compared to the character, so a change of layout shows up here. The clock is moved by
 * hand, because closings are dated and listed by it.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { type CaixaDeTeste, montarCaixa } from '../../../testes/apoio/caixa';

/**
 * Replaced before each test, and once inside a test that needs another printer; the clean-up
 * closes whichever is current.
 */
let t: CaixaDeTeste;

beforeEach(async () => {
  // Just the date is faked, so real timers still run for the asynchronous steps. Months count from
  // 0: the 2 in the middle is March.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2026, 2, 2, 8, 0) });
  t = montarCaixa();
  await t.caixa.abrir(10_000);
});
afterEach(() => {
  t.fechar();
  vi.useRealTimers();
});

/**
 * Counts cash alone; the forms left out enter the closing as 0.
 */
const contar = (dinheiro: number) => [{ finalizadoraId: 'dinheiro', valorCentavos: dinheiro }];

/** A day with every kind of movement: R$ 100,00 expected in cash. */
async function trabalhar(): Promise<void> {
  // In centavos: 10000 of opening + 3000 sold - 5000 withdrawn + 1000 put in + 1500 received from
  // Maria - 500 given back = 10000. The 2000 in the sale does not change the expected cash.
  t.vender(['dinheiro', 3000, 2000]);
  await t.caixa.sangria(5000, 'Cofre', '', null, false);
  await t.caixa.suprimento(1000, 'Reforço', '', false);
  await t.caixa.registrarRecebimentoTitulo({
    clienteNome: 'Maria',
    pagamentos: [{ finalizadoraId: 'dinheiro', valorCentavos: 1500 }],
    trocoCentavos: 0,
    quantidadeTitulos: 1,
  });
  t.devolver('dinheiro', 500);
}

test('closes with the count, prints it, logs the operator out and prints it again', async () => {
  await trabalhar();
  // Debit enters the expected values, but the sale on credit does not: Crediário stays at R$ 0,00
  // in the text below.
  t.vender(['debito', 4000], ['prazo', 1000]);
  // Drops the receipts that the movements printed, so that the closing is the one document left to
  // compare.
  t.impressos.length = 0;
  vi.setSystemTime(new Date(2026, 2, 2, 18, 22, 35));
  // Read before the closing, after which no open session would give it.
  const { id } = t.caixa.sessaoAberta()!;
  // R$ 39,00 counted against R$ 40,00 makes a difference of -100, which is within the tolerance
  // and needs no justification.
  const resposta = await t.caixa.fechar([
    ...contar(10_000),
    { finalizadoraId: 'debito', valorCentavos: 3900 },
  ]);

  // Sales in cash are 3000 - 500 = 2500, and the other movements -5000 + 1000 + 1500 = -2500. PIX
  // and Crediário were not counted and still get their lines.
  const texto = `              FECHAMENTO DE CAIXA
------------------------------------------------
Terminal: Caixa 1
Sessão: ${id}
Aberto em                   02/03/2026, 08:00:00
Fechado em                  02/03/2026, 18:22:35
Operador                                   Joana
Abertura (gaveta)                      R$ 100,00
------------------------------------------------
Dinheiro esperado na gaveta
Vendas em dinheiro                      R$ 25,00
Gaveta (abertura)                      R$ 100,00
Outros movimentos (líquido)            R$ -25,00
TOTAL ESPERADO EM DINHEIRO             R$ 100,00
------------------------------------------------
------------------------------------------------
Dinheiro
  Contado                              R$ 100,00
  Sistema                              R$ 100,00
  Diferença                              R$ 0,00
Cartão de débito
  Contado                               R$ 39,00
  Sistema                               R$ 40,00
  Diferença                             R$ -1,00
PIX
  Contado                                R$ 0,00
  Sistema                                R$ 0,00
  Diferença                              R$ 0,00
Crediário
  Contado                                R$ 0,00
  Sistema                                R$ 0,00
  Diferença                              R$ 0,00
------------------------------------------------
QUEBRA TOTAL                            R$ -1,00
------------------------------------------------`;
  expect(t.impressos).toEqual([{ documento: 'Resumo do fechamento de caixa', texto }]);
  expect(resposta).toMatchObject({ ok: true, dados: { quebraTotalCentavos: -100, impressao: texto } });
  expect([t.caixa.sessaoAberta(), t.operador()]).toEqual([null, null]);
  expect(t.eventos().at(-1)).toMatchObject({
    tipo: 'CAIXA_FECHADO',
    payload: { sessaoId: id, quebraTotalCentavos: -100, itens: { length: 4 } },
  });

  // Without an id the reprint takes the closing just made, and the added last line tells it from
  // the first print.
  expect(await t.caixa.reimprimirFechamento()).toEqual({ ok: true, dados: `${texto}\n*** REIMPRESSÃO ***` });
  // Without the kept text, the same one comes out of the stored count.
  t.banco.exec(`DELETE FROM configuracao WHERE chave LIKE 'textoFechamento:%'`);
  expect(await t.caixa.reimprimirFechamento(id)).toEqual({
    ok: true,
    dados: `${texto}\n*** REIMPRESSÃO ***`,
  });
});

describe('a difference', () => {
  // The drawer should hold 10000. A difference of 500 either way still passes, 501 does not, a
  // justification of blanks counts as none, and a real one lets even an empty drawer close.
  test.each([
    [10_500, '', undefined],
    [9500, '', undefined],
    [10_501, '', 'Diferença de R$ 5,01 acima da tolerância. Informe a justificativa.'],
    [9499, '  ', 'Diferença de R$ -5,01 acima da tolerância. Informe a justificativa.'],
    [0, 'caiu no ralo', undefined],
  ])(
    'answers a drawer with %i centavos and the justification "%s" with %s',
    async (contado, justificativa, erro) => {
      // Unreadable as a number: the default of R$ 5,00 holds.
      t.configurar('toleranciaQuebraCentavos', '5,00');
      const resposta = await t.caixa.fechar(contar(contado), justificativa);
      expect(resposta.ok ? undefined : resposta.erro).toBe(erro);
      // A refused closing must leave the session open, so that the operator can count again.
      expect(t.caixa.sessaoAberta() === null).toBe(erro === undefined);
    },
  );
});

// Counting blind is the default. The search through the whole JSON proves that the names of the
// hidden fields are absent too, not merely empty.
test('shows the expected values only when the count is not blind', async () => {
  t.vender(['pix', 700]);
  const cego = t.caixa.prepararFechamento();
  expect(JSON.stringify(cego)).not.toMatch(/esperado|tolerancia/);
  expect(cego).toMatchObject({ dados: { asCegas: true, quantidadeVendas: 1 } });
  t.caixa.definirFechamentoAsCegas(false);
  // Cash includes the opening amount, and the forms without movement show 0 instead of being left
  // out.
  expect(t.caixa.prepararFechamento()).toMatchObject({
    dados: {
      toleranciaCentavos: 500,
      finalizadoras: [
        { finalizadoraNome: 'Dinheiro', esperadoCentavos: 10_000 },
        { esperadoCentavos: 0 },
        { finalizadoraNome: 'PIX', esperadoCentavos: 700 },
        { esperadoCentavos: 0 },
      ],
    },
  });
});

test('lets whoever logs in during the print stay', async () => {
  // This register takes the place of the one from the setup, which has to be closed here because
  // the clean-up will see the new one alone.
  t.fechar();
  // The fake printer logs Pedro in while the closing waits for it. The logout that follows must
  // notice that the operator has changed.
  t = montarCaixa({ impressao: { imprimir: async () => t.entrar('Pedro') } });
  await t.caixa.abrir(0);
  // Opened with 0 and nothing sold, so an empty count matches.
  await t.caixa.fechar([]);
  expect(t.operador()).toBe('Pedro');
});

describe('earlier closings', () => {
  // Closes a session at the given local time and answers its id. The login is needed because the
  // previous closing logged the operator out, and the first call finds the session of the setup
  // still open. Nothing is counted against at least R$ 7,00 of PIX, which is above the tolerance,
  // hence the justification.
  const fecharEm = async (...instante: [number, number, number, number, number]) => {
    vi.setSystemTime(new Date(...instante));
    t.entrar();
    if (!t.caixa.sessaoAberta()) await t.caixa.abrir(0);
    const { id } = t.caixa.sessaoAberta()!;
    t.vender(['pix', 900]);
    t.devolver('pix', 200);
    await t.caixa.fechar([], 'teste');
    return id;
  };

  test('lists closings by local days, newest first', async () => {
    // The closings sit on the edges of the days: 00:00 and 23:59 of 3 March belong to that day,
    // 00:00 of 4 March no longer does.
    const ontem = await fecharEm(2026, 2, 2, 0, 0);
    const cedo = await fecharEm(2026, 2, 3, 0, 0);
    const tarde = await fecharEm(2026, 2, 3, 23, 59);
    const amanha = await fecharEm(2026, 2, 4, 0, 0);
    const listar = (dataDe: string, dataAte: string, operadorId?: string) => {
      const resposta = t.caixa.consultarFechamentos({ dataDe, dataAte, operadorId });
      return resposta.ok ? resposta.dados.fechamentos.map(({ id }) => id) : resposta.erro;
    };
    expect(listar('2026-03-03', '2026-03-03')).toEqual([tarde, cedo]);
    expect(listar('2026-03-01', '2026-03-04', 'joana')).toEqual([amanha, tarde, cedo, ontem]);
    expect(listar('2026-03-01', '2026-03-04', 'pedro')).toEqual([]);
    // The total is net of the return: 900 - 200 = 700.
    expect(t.caixa.consultarFechamentos({ dataDe: '2026-03-02', dataAte: '2026-03-02' })).toMatchObject({
      dados: { fechamentos: [{ operadorNome: 'Joana', totalVendasCentavos: 700 }] },
    });
    // A period without closings still names the operators to filter by.
    expect(t.caixa.consultarFechamentos({ dataDe: '2020-01-01', dataAte: '2020-01-01' })).toEqual({
      ok: true,
      dados: { fechamentos: [], operadores: [{ id: 'joana', nome: 'Joana' }] },
    });
    // A day that does not exist, a period that ends before it starts and a date without leading
    // zeros are all refused with the same message.
    for (const [de, ate] of [
      ['2026-02-30', '2026-03-04'],
      ['2026-03-04', '2026-03-03'],
      ['2026-3-1', '2026-03-04'],
    ] as const) {
      expect(listar(de, ate)).toBe('Informe um período válido para consultar os caixas.');
    }
  });

  test('prints a closing from the back office with what it knew of it', async () => {
    // A closed session with its cash summary stored as JSON and no count yet, so the first reprint
    // is refused.
    t.inserir('sessao_caixa', {
      id: 'antiga',
      terminal_id: 'terminal',
      operador_abertura_id: 'ana',
      operador_nome: 'Ana',
      aberto_em: '2025-01-02T11:00:00Z',
      fechado_em: '2025-01-02T21:00:00Z',
      valor_abertura_centavos: 1000,
      status: 'FECHADA',
      resumo_dinheiro_json: '{"vendasCentavos":7000,"sistemaCentavos":6000}',
    });
    const semContagem = { ok: false, erro: 'Conferência do fechamento não encontrada' };
    expect(await t.caixa.reimprimirFechamento('antiga')).toEqual(semContagem);
    t.inserir('conferencia_caixa', {
      id: 'c',
      sessao_id: 'antiga',
      declarada_em: '',
      quebra_total_centavos: 5,
    });
    // The name is stored with the item, so the line can be printed although this form is not among
    // those of the terminal.
    t.inserir('conferencia_item', {
      id: 'i',
      conferencia_id: 'c',
      finalizadora_id: 'vale',
      finalizadora_nome: 'Vale-refeição',
      valor_contado_centavos: 5,
      valor_sistema_centavos: 0,
      diferenca_centavos: 5,
    });
    const { dados: texto } = (await t.caixa.reimprimirFechamento('antiga')) as { dados: string };
    // The other movements are what is left of the stored total: 6000 - 7000 of sales - 1000 of
    // opening = -2000.
    for (const linha of [
      'Operador                                     Ana',
      'Vendas em dinheiro                      R$ 70,00',
      'Outros movimentos (líquido)            R$ -20,00',
      'TOTAL ESPERADO EM DINHEIRO              R$ 60,00',
      'Vale-refeição\n  Contado                                R$ 0,05',
    ]) {
      expect(texto).toContain(`\n${linha}\n`);
    }
    expect(await t.caixa.resumoParaFechamentoComMovimentos('antiga')).toMatchObject({
      dados: { saldoEmCaixaCentavos: 6000 },
    });
    expect(await t.caixa.reimprimirFechamento('outra')).toMatchObject({
      erro: 'Nenhum fechamento para reimprimir neste caixa',
    });
  });
});

describe('the summary', () => {
  // Of 6000 sold, 1200 came back, which leaves 4800. Received is 3000 - 1200 = 1800, because
  // neither credit nor credito-devolucao brought in money. The shares are taken from the 6000
  // before returns: 3000 is 50,0%.
  test('tells what was sold in each form, and apart what came back', async () => {
    t.vender(['dinheiro', 3000, 2000]);
    t.vender(['prazo', 2000], ['credito-devolucao', 1000]);
    // A sale of another day, paid by card then and given back in cash now.
    t.devolver('dinheiro', 500);
    t.devolver('pix', 700);
    await t.caixa.imprimirResumoFechamento();
    const texto = t.impressos[0]!.texto;
    // The comparison starts after the heading.
    expect(
      texto.slice(texto.indexOf('Total de vendas')),
    ).toBe(`Total de vendas (2)                     R$ 48,00
Total recebido                          R$ 18,00
Total de sangrias (0)                    R$ 0,00
Total de suprimentos (0)                 R$ 0,00
------------------------------------------------
Dinheiro esperado na gaveta
Vendas em dinheiro                      R$ 25,00
Gaveta (abertura)                      R$ 100,00
Outros movimentos (líquido)              R$ 0,00
TOTAL ESPERADO EM DINHEIRO             R$ 125,00
------------------------------------------------
SALDO EM CAIXA                         R$ 125,00
------------------------------------------------
Resumo por forma de pagamento
Dinheiro (1)                   R$ 30,00 |  50,0%
Crediário (1)                  R$ 20,00 |  33,3%
credito-devolucao (1)          R$ 10,00 |  16,7%
Devoluções (2)                R$ -12,00 |       
TOTAL                          R$ 48,00 | 100,0%
------------------------------------------------`);
  });

  // While the session is open, asking for it by id is refused like an unknown one.
  test('sums up a closed session by its id, and no open one', async () => {
    t.vender(['dinheiro', 3000]);
    const { id } = t.caixa.sessaoAberta()!;
    const naoAchado = { ok: false, erro: 'Caixa anterior não encontrado neste terminal' };
    expect(await t.caixa.resumoParaFechamentoComMovimentos(id)).toEqual(naoAchado);
    await t.caixa.fechar(contar(13_000));
    expect(await t.caixa.resumoParaFechamentoComMovimentos(id)).toMatchObject({
      ok: true,
      dados: { totalVendasCentavos: 3000, saldoEmCaixaCentavos: 13_000, movimentosAposFechamento: [] },
    });
    // Without an id the open session is meant, and the closing above has left none.
    expect(await t.caixa.resumoParaFechamentoComMovimentos()).toMatchObject({
      erro: 'Nenhum caixa aberto para fechar',
    });
  });
});
