/*
 * Sells on one terminal, turns its rows into the pages a back office would send, and restores them
 * into a second, empty database. `venderUmDia` fills `vendas`, `turno` and `gaveta` before each
 * test, and `pagina` wraps them into a valid page of which a test replaces single fields. Most
 * tests change those shared objects in place and then apply another page, so the order of change
 * and call matters. They check what is added, what the local state keeps, and that a refused page
 * leaves no trace.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { abrirBancoDeTeste, type BancoDeTeste } from '../../../testes/apoio/banco';
import { montarTerminal } from '../../../testes/apoio/venda';
import type { Banco } from '../../dados/conexao';
import { gravarConfiguracao, lerConfiguracao } from '../../dados/configuracao';
import { restaurarPaginaHistorico } from './historico';
import { aplicarHistoricoRestaurado } from './pagina-historico';
import { RegistrosRestaurados } from './registros-restaurados';

type Pagina = Record<string, unknown>;

let novo: BancoDeTeste;
let banco: Banco;
let vendas: { registro: Pagina; itens: Pagina[]; pagamentos: Pagina[]; nota?: Pagina }[];
let turno: { registro: Pagina; conferencia: Pagina; itens: Pagina[] };
let gaveta: unknown[];

/**
 * Only columns that must agree between the two databases, in the order in which the rows were
 * written.
 */
const dinheiroNaGaveta = (de: Banco) =>
  de
    .prepare(
      `SELECT sessao_id, tipo, direcao, valor_centavos, motivo, operador_id, venda_id, finalizadora_id
       FROM movimento_caixa ORDER BY rowid`,
    )
    .all();

/** A day of the terminal before it was installed anew, as the back office keeps it. */
async function venderUmDia() {
  const t = montarTerminal();
  t.produto(1, 1000);
  for (const [nome, tipo] of [
    ['Dinheiro', 'DINHEIRO'],
    ['Pix', 'PIX'],
    ['Prazo', 'PRAZO'],
  ] as const)
    t.forma(nome, tipo);
  t.cliente('ana', 1000);
  const ler = (tabela: string) => t.banco.prepare(`SELECT * FROM ${tabela}`).all() as Pagina[];
  // Each sale costs 1000. The second is paid with 200 + 300 + 2000 = 2500, so 1500 of change
  // belongs to what the drawer must show.
  for (const pagamentos of [{ Dinheiro: 1000 }, { Prazo: 200, Pix: 300, Dinheiro: 2000 }]) {
    t.venda.lancarEntrada('1');
    t.venda.vincularCliente('ana');
    for (const [finalizadoraId, valorCentavos] of Object.entries(pagamentos))
      t.venda.adicionarPagamento({ finalizadoraId, valorCentavos });
    expect(await t.venda.finalizar()).toMatchObject({ ok: true });
  }
  // The drawer as the sales themselves left it, to be compared with the restored one; it has to be
  // read before the terminal is closed.
  gaveta = dinheiroNaGaveta(t.banco);
  vendas = ler('venda').map(registro => {
    const daVenda = ({ venda_id }: Pagina) => venda_id === registro.id;
    // Two keys that are no columns of the table. The sale must be stored all the same, and the
    // second would break the statement if names were copied into it unchecked.
    return {
      registro: { ...registro, coluna_futura: 1, 'id) VALUES (1); --': 1 },
      itens: ler('venda_item').filter(daVenda),
      pagamentos: ler('venda_pagamento').filter(daVenda),
    };
  });
  // Says neither which sale nor which terminal it belongs to: the restoration has to fill in both.
  vendas[1]!.nota = {
    id: 'n1',
    ambiente: 'PRODUCAO',
    status: 'AUTORIZADA',
    chave_acesso: 'c',
    valor_total_centavos: 1000,
    criada_em: '',
    atualizada_em: '',
    historico_restaurado: 0,
  };
  // The status is set by hand, since a page may only bring shifts that are closed.
  turno = {
    registro: { ...ler('sessao_caixa')[0], status: 'FECHADA' },
    conferencia: { id: 'c1', declarada_em: '' },
    itens: [
      {
        id: 'i1',
        finalizadora_id: 'Dinheiro',
        valor_contado_centavos: 5,
        valor_sistema_centavos: 5,
        diferenca_centavos: 0,
      },
    ],
  };
  t.fechar();
}

/**
 * `vendas` and `turno` are read at each call, so a change made to them earlier is in the page.
 */
const pagina = (outros: Pagina = {}): Pagina => ({
  versao: 1,
  terminalId: 'terminal',
  vendas,
  pedidos: [],
  sessoes: [turno],
  temMais: false,
  cursor: { vendas: '1', pedidos: '', sessoes: '', ate: 'hoje' },
  maiorNumeroVenda: 7,
  ...outros,
});
/**
 * A copy of the tables that a refused page could have touched, settings and counters included.
 */
const tudo = () =>
  ['venda', 'venda_item', 'pedido_salvo', 'sessao_caixa', 'contador_local', 'configuracao'].map(tabela =>
    banco.prepare(`SELECT * FROM ${tabela}`).all(),
  );

beforeEach(async () => {
  await venderUmDia();
  novo = abrirBancoDeTeste();
  banco = novo.banco;
  // The terminal that the pages name; a page for another one is refused.
  gravarConfiguracao(banco, 'terminalId', 'terminal');
});
afterEach(() => novo.fechar());

test('brings the past back page by page, for reading only, and then asks no more', async () => {
  const pedidos: Pagina[] = [];
  const respostas: unknown[] = [
    { erro: 'Pergunta desconhecida' },
    pagina({ vendas: vendas.slice(0, 1), sessoes: [], temMais: true, maiorNumeroVenda: 0 }),
    pagina(),
  ];
  // Gives the first answer without removing it. The test shifts by hand, so the same page can be
  // offered twice.
  const restaurar = (vigente = true) =>
    restaurarPaginaHistorico(
      banco,
      'dispositivo-1',
      async corpo => {
        pedidos.push(corpo as Pagina);
        return Buffer.from(JSON.stringify(respostas[0]));
      },
      () => vigente,
    );
  // Not a whole number, so it is not used: the questions below ask for 90 days.
  gravarConfiguracao(banco, 'historicoDias', '7.5');
  expect(await restaurar()).toBe(0);
  respostas.shift();
  // The answer arrives when it no longer holds, so nothing is stored. The next question goes out
  // without a cursor and gets the same page again.
  expect(await restaurar(false)).toBe(0);
  expect(await restaurar()).toBe(1);
  respostas.shift();
  expect(await restaurar()).toBe(2);
  // No fifth question is recorded below: after the page with `temMais: false` the restoration is
  // over.
  expect(await restaurar()).toBe(0);
  const comum = { acao: 'historicoDoTerminal', dias: 90 };
  // The first three carry no cursor, because neither the unknown answer nor the discarded one
  // moved it; only the stored page did.
  expect(pedidos).toEqual([comum, comum, comum, { ...comum, cursor: pagina().cursor }]);

  const linhas = (sql: string) => banco.prepare(sql).raw().all();
  // The first sale was in both pages and is there once. Both count as restored and as already
  // synchronised, whatever the page said.
  expect(linhas('SELECT numero_local, historico_restaurado, sincronizada_em IS NULL FROM venda')).toEqual([
    [1, 1, 0],
    [2, 1, 0],
  ]);
  expect(linhas('SELECT total_centavos FROM venda_item')).toEqual([[1000], [1000]]);
  // Filled in from the sale. The note also counts as printed, although the page gave no time for
  // it.
  expect(
    linhas(
      'SELECT venda_id, terminal_id, historico_restaurado, danfe_impresso_em IS NULL FROM nota_fiscal_consumidor',
    ),
  ).toEqual([[vendas[1]!.registro.id, 'terminal', 1, 0]]);
  expect(linhas('SELECT conferencia_id FROM conferencia_item')).toEqual([['c1']]);
  // 7 comes from the page, although the highest restored sale is number 2: a new sale must not
  // take a number that the back office already knows.
  expect(linhas(`SELECT valor FROM contador_local WHERE chave = 'numero_venda'`)).toEqual([[7]]);
  expect(lerConfiguracao(banco, 'historicoRestauradoEm', '')).not.toBe('');
});

// The columns are the status here, the status in the page and the id that stays. An authorised or
// cancelled note replaces one that got no further than the queue or a rejection, and a cancelled
// one replaces an authorised one. A rejection replaces nothing, nor does an equal status.
test.each([
  ['EM_FILA', 'AUTORIZADA', 'n2'],
  ['REJEITADA', 'CANCELADA', 'n2'],
  ['EM_FILA', 'REJEITADA', 'n1'],
  ['AUTORIZADA', 'AUTORIZADA', 'n1'],
  ['AUTORIZADA', 'CANCELADA', 'n2'],
])('takes over what became of a note after the copy: %s here, %s there', (aqui, la, fica) => {
  aplicarHistoricoRestaurado(banco, pagina(), 'terminal');
  // Makes the note look like one that this terminal issued itself, not one from the history.
  banco.prepare('UPDATE nota_fiscal_consumidor SET status = ?, historico_restaurado = 0').run(aqui);
  // Another note for the same sale, so the id tells afterwards which of the two was kept.
  Object.assign(vendas[1]!.nota!, { id: 'n2', status: la });
  aplicarHistoricoRestaurado(banco, pagina(), 'terminal');
  const notas = banco.prepare('SELECT id, historico_restaurado FROM nota_fiscal_consumidor').raw().all();
  // There is one note in either case, and it is marked as restored only if it came with the second
  // page.
  expect(notas).toEqual([[fica, fica === 'n2' ? 1 : 0]]);
});

// The sales are made at the present time, between the two dates. Closed in 2999, the drawer has no
// later sale and takes over status and count; closed in 2001, it was sold in afterwards, so it
// stays open and the count is left out.
test.each([
  ['closed', '2999-01-01', 'FECHADA', 1],
  ['open once somebody sold in it again', '2001-01-01', 'ABERTA', 0],
])('keeps a drawer that was closed after the copy %s', (_, fechado_em, status, contagens) => {
  aplicarHistoricoRestaurado(banco, pagina({ sessoes: [] }), 'terminal');
  const { id: sessao_id } = turno.registro;
  // Now they pass for sales made on this terminal; restored ones would not keep the drawer open.
  banco.exec('UPDATE venda SET historico_restaurado = 0');
  // Inserted from a copy before `fechado_em` is changed, so the date reaches the database only
  // with the page.
  new RegistrosRestaurados(banco).inserir('sessao_caixa', { ...turno.registro, status: 'ABERTA' });
  Object.assign(turno.registro, { fechado_em });
  aplicarHistoricoRestaurado(banco, pagina(), 'terminal');
  expect(banco.prepare('SELECT id, status FROM sessao_caixa').raw().all()).toEqual([[sessao_id, status]]);
  expect(banco.prepare('SELECT count(*) FROM conferencia_caixa').pluck().get()).toBe(contagens);
});

test('puts the money of a sale back into the drawer that it went into, once and only while that is open', () => {
  const { registro } = turno;
  aplicarHistoricoRestaurado(banco, pagina({ sessoes: [] }), 'terminal');
  // The drawer of these sales isn't here yet, so there is nowhere to put their money.
  expect(dinheiroNaGaveta(banco)).toEqual([]);
  // A sale that is already stored brings no money again, so they have to go before the page can
  // bring them as new.
  banco.exec('DELETE FROM venda; DELETE FROM venda_item; DELETE FROM venda_pagamento');
  banco.exec('DELETE FROM nota_fiscal_consumidor');
  new RegistrosRestaurados(banco).inserir('sessao_caixa', { ...registro, status: 'ABERTA' });
  // The second round finds the sales in place: 4 movements remain, not 8.
  for (const _ of [1, 2]) aplicarHistoricoRestaurado(banco, pagina({ sessoes: [] }), 'terminal');
  expect(gaveta).toHaveLength(4);
  expect(dinheiroNaGaveta(banco)).toEqual(gaveta);

  // Closed with the last of them: they must not pass for somebody who sells in it by now.
  Object.assign(registro, { fechado_em: vendas.at(-1)!.registro.criada_em });
  aplicarHistoricoRestaurado(banco, pagina(), 'terminal');
  expect(banco.prepare('SELECT status FROM sessao_caixa').pluck().all()).toEqual(['FECHADA']);
});

test('leaves nothing of a page that holds what does not belong here', () => {
  const pedido = { terminalOrigemId: 'terminal', numero: 5 };
  const [primeira, segunda] = vendas as [(typeof vendas)[0], (typeof vendas)[0]];
  // Spoils the second sale and leaves the first intact, so a good record comes before the bad one
  // and must vanish with it.
  const trocada = (registro: Pagina) => ({
    vendas: [primeira, { ...segunda, registro: { ...segunda.registro, ...registro } }],
  });
  const antes = tudo();
  // Some cases differ by little: `maiorNumeroPedido` may be absent, as in `pagina`, but not null,
  // and 501 sales are more than a page may hold. The two with `total_centavos` pass the page's own
  // checks and fail only in SQLite or its driver, in the middle of writing.
  for (const [mudanca, erro] of [
    [{ terminalId: 'outro' }, 'Página de histórico inválida'],
    [{ vendas: Array(501).fill(primeira) }, 'Página de histórico inválida'],
    [{ cursor: { vendas: '' } }, 'Página de histórico inválida'],
    [{ maiorNumeroVenda: undefined }, 'Número do histórico inválido.'],
    [{ maiorNumeroPedido: null }, 'Número do histórico inválido.'],
    [trocada({ terminal_id: 'outro' }), 'Venda fora do terminal'],
    [trocada({ status: 'ABERTA' }), 'Venda fora do terminal'],
    [trocada({ id: '' }), 'Registro histórico sem identificador.'],
    [trocada({ total_centavos: null }), 'NOT NULL'],
    [trocada({ total_centavos: true }), 'SQLite3 can only bind'],
    [{ pedidos: [pedido, { ...pedido, terminalOrigemId: 'outro' }] }, 'Pedido fora do terminal.'],
    [
      { sessoes: [{ ...turno, registro: { ...turno.registro, status: 'ABERTA' } }] },
      'Turno fora do terminal',
    ],
  ] as [Pagina, string][]) {
    expect(() => aplicarHistoricoRestaurado(banco, pagina(mudanca), 'terminal')).toThrow(erro);
    // Checked after each case, as they all use one database: a leftover would show here and not
    // disturb the next.
    expect(tudo()).toEqual(antes);
  }
});
