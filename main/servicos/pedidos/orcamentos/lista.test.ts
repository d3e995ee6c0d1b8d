/*
 * Checks the list of counter quotes against a database that is built anew for each test. The
 * helpers insert quotes and sales straight into the tables, and the tests then read them through
 * the list as a screen would. The first tests pin single rules with fixed rows: locks, remote
 * reports, the day that counts and the search by number. The last one draws rows and filters at
 * random and compares the SQL with the shared in-memory filter, which serves as the reference.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import type { FiltroOrcamentos, Orcamento } from '../../../../compartilhado/api';
import {
  filtrarOrcamentos,
  filtroPorFaturamento,
  paginarOrcamentos,
} from '../../../../compartilhado/orcamentos';
import { montarPedidos, type PedidosDeTeste } from '../../../../testes/apoio/pedidos';
import { sortearNoTeste } from '../../../../testes/apoio/semente';
import { gravarConfiguracao } from '../../../dados/configuracao';

const HOJE = '2026-03-02';
/**
 * The page is large enough for everything a test inserts, so listar() without a filter returns the
 * whole list.
 */
const TODOS: FiltroOrcamentos = { busca: '', situacao: 'TODAS', pagina: 1, porPagina: 500 };
/**
 * A lock that still holds: the tests expect one that ends at 12:00 to be over and this one, ten
 * minutes later, to be alive.
 */
const VIVO = { status: 'EM_USO', lock_expira_em: `${HOJE}T12:10:00.000Z` };

let t: PedidosDeTeste;
beforeEach(() => {
  t = montarPedidos();
  // Makes this computer the one that keeps the store's quotes, so its own lock columns decide the
  // situacao and quotes of other terminals are listed too.
  gravarConfiguracao(t.banco, 'lojaPapelFixo', 'SERVIDOR');
});
afterEach(async () => {
  await t.pedidos.encerrar();
  t.fechar();
});

/**
 * Not reset between tests. It gives each quote its id and, unless a test sets another, its numero,
 * so later quotes have higher numbers and come first among those of the same instant.
 */
let ultimo = 0;
function orcamento(colunas: Record<string, string | number | null> = {}): string {
  const id = `dav-${++ultimo}`;
  t.inserir('pedido_salvo', {
    id,
    numero: ultimo,
    terminal_origem_id: 'balcao',
    operador_id: 'rita',
    itens_json: '{"itens":[{},{}]}',
    total_centavos: 100,
    criado_em: `${HOJE}T11:00:00.000Z`,
    origem: 'BALCAO',
    ...colunas,
  });
  return id;
}

/** A sale of this register, with its note when a key is given. */
function vender(pedidoId: string, criadaEm: string, chave: string | null = null): void {
  // The instant is part of the id, so one quote can have several sales as long as their times
  // differ.
  const id = `venda-${pedidoId}-${criadaEm}`;
  const total = { subtotal_centavos: 100, total_centavos: 100 };
  const quem = { numero_local: 1, sessao_id: 's', terminal_id: 'terminal', operador_id: 'joana' };
  const venda = { id, origem_pedido_id: pedidoId, criada_em: criadaEm, status: 'FINALIZADA' };
  t.inserir('venda', { ...venda, ...quem, ...total });
  if (!chave) return;
  const nota = { id, venda_id: id, terminal_id: 'terminal', ambiente: 'P', atualizada_em: '' };
  t.inserir('nota_fiscal_consumidor', {
    ...nota,
    chave_acesso: chave,
    status: 'AUTORIZADA',
    criada_em: criadaEm,
  });
}

const listar = (filtro: Partial<FiltroOrcamentos> = {}) =>
  t.pedidos.listarOrcamentos({ ...TODOS, ...filtro });

test('shows where each quote stands, by the locks that live on this register', async () => {
  const situacao = async (colunas: Record<string, string>) => {
    const id = orcamento(colunas);
    return (await listar()).itens.find(item => item.id === id)!.situacao;
  };
  // In order: another terminal's live lock; this terminal's own lock without the quote in its
  // sale; a lock that ends just as the clock reaches it; one that ends later than any lock taken
  // now could; and two that are over, by the remote report and by the local status.
  expect([
    await situacao({ ...VIVO, em_uso_por_terminal_id: 'caixa-2' }),
    await situacao({ ...VIVO, em_uso_por_terminal_id: 'terminal' }),
    await situacao({
      status: 'EM_USO',
      em_uso_por_terminal_id: 'caixa-2',
      lock_expira_em: `${HOJE}T12:00:00.000Z`,
    }),
    // Taken while the clock was a day ahead.
    await situacao({
      status: 'EM_USO',
      em_uso_por_terminal_id: 'caixa-2',
      lock_expira_em: '2026-03-03T12:20:00.000Z',
    }),
    await situacao({ situacao_remota: 'FINALIZADO' }),
    await situacao({ status: 'DESCARTADO' }),
  ]).toEqual(['NO_CAIXA', 'ABERTO', 'ABERTO', 'ABERTO', 'FATURADO', 'CANCELADO']);
});

test('lists on any other computer the quotes that it wrote, as the store server last reported them', async () => {
  gravarConfiguracao(t.banco, 'lojaPapelFixo', '');
  const daqui = { terminal_origem_id: 'terminal' };
  const alheio = orcamento();
  orcamento({ ...daqui, ...VIVO, em_uso_por_terminal_id: 'caixa-2' });
  orcamento({ ...daqui, situacao_remota: 'EM_USO' });
  // The newer number comes first, so NO_CAIXA is the quote with the remote report. The other has a
  // live local lock, which does not count on this computer, and alheio is left out because another
  // terminal wrote it.
  expect((await listar()).itens.map(item => item.situacao)).toEqual(['NO_CAIXA', 'ABERTO']);
  expect(t.pedidos.detalheOrcamento(alheio)).toMatchObject({ quantidadeItens: 2, formaPagamento: null });
});

test('counts a quote by the day of its sale once it is sold, and by the day it was written before', async () => {
  const ontem = '2026-03-01T11:00:00.000Z';
  const vendidoHoje = orcamento({ status: 'FINALIZADO', criado_em: ontem, encerrado_em: ontem });
  vender(vendidoHoje, ontem, 'chave-1');
  // The later sale sets the day although it has no key, while cupomChave still comes from
  // yesterday's sale, the only one with an authorized note.
  vender(vendidoHoje, `${HOJE}T11:30:00.000Z`);
  const alhures = orcamento({
    status: 'FINALIZADO',
    criado_em: ontem,
    encerrado_em: `${HOJE}T10:00:00.000Z`,
  });
  gravarConfiguracao(t.banco, `orcamentoNfeEmitida:${alhures}`, 'AUTORIZADA');
  // Written yesterday, so today's count of PENDENTE leaves it out. The cancelled one below was
  // written today and gives both CANCELADO and PENDENTE their 1.
  orcamento({ criado_em: ontem, entrega_situacao: 'PENDENTE' });
  orcamento({ status: 'DESCARTADO', entrega_situacao: 'PENDENTE' });

  const hoje = { dataInicial: HOJE, dataFinal: HOJE };
  const contagens = {
    ABERTO: 0,
    FATURADO: 2,
    CANCELADO: 1,
    PENDENTE: 1,
    EM_ROTA: 0,
    ENTREGUE: 0,
    NFCE: 1,
    NFE: 1,
  };
  expect(await listar({ ...hoje, situacoes: ['FATURADO'] })).toMatchObject({
    contagens,
    itens: [
      { id: vendidoHoje, faturadoEm: `${HOJE}T11:30:00.000Z`, cupomChave: 'chave-1', vendaLocal: true },
      {
        id: alhures,
        faturadoEm: `${HOJE}T10:00:00.000Z`,
        cupomChave: null,
        vendaLocal: false,
        nfeEmitida: true,
      },
    ],
  });
  // With ABERTO among the kinds, the period goes by the day of writing. Both sold quotes and the
  // open one are from yesterday, so nothing is left, yet the counts stay as they were.
  expect(await listar({ ...hoje, situacoes: ['FATURADO', 'ABERTO'] })).toMatchObject({ contagens, total: 0 });
});

test('lists the quote of a typed number before newer ones whose customers have it in their document', async () => {
  orcamento({ numero: 112, criado_em: `${HOJE}T08:00:00.000Z` });
  for (let vez = 0; vez < 3; vez++) orcamento({ cliente_documento: '11.211.300/0001-81' });
  // The leading zero still finds number 112, but the digits 0112 occur in none of the documents.
  // Without it, 112 matches the three documents as well, which makes four.
  const { itens, total } = await listar({ busca: '0112', porPagina: 2 });
  expect([itens[0]?.numero, total]).toEqual([112, 1]);
  expect(await listar({ busca: '112', porPagina: 2 })).toMatchObject({
    itens: [{ numero: 112 }, {}],
    total: 4,
  });
});

test('finds, orders and cuts into pages any drawn list as the rules of the filter say', async () => {
  const sortear = sortearNoTeste();
  const um = <T>(opcoes: readonly T[]) => opcoes[sortear(opcoes.length)]!;
  // Two months, three days and 13 hours give 78 instants for 120 quotes, so some share one and the
  // order by number is tested too.
  const instante = () => `2026-0${2 + sortear(2)}-0${1 + sortear(3)}T${10 + sortear(13)}:00:00.000Z`;
  t.cliente('joão', 0, { nome: 'JOÃO DA SILVA', cpf_cnpj: '529.982.247-25' });
  for (let vez = 0; vez < 120; vez++) {
    const status = um(['SALVO', 'FINALIZADO', 'FINALIZADO', 'DESCARTADO']);
    const id = orcamento({
      status,
      criado_em: instante(),
      cliente_id: um(['joão', null]),
      apelido: um([null, 'Joao pedreiro', 'Obra 12']),
      entrega_situacao: um(['SEM_ENTREGA', 'PENDENTE', 'EM_ROTA', 'ENTREGUE']),
      encerrado_em: status === 'SALVO' ? null : instante(),
    });
    // About half of the sold quotes get a sale here, with or without a key. The others have only
    // encerrado_em to tell when they were sold.
    if (status === 'FINALIZADO' && sortear(2)) vender(id, instante(), um([null, `chave-${id}`]));
    if (status === 'FINALIZADO' && !sortear(4))
      gravarConfiguracao(t.banco, `orcamentoNfeEmitida:${id}`, 'OK');
  }
  const todos = (await listar()).itens;
  const ids = (orcamentos: Orcamento[]) => orcamentos.map(({ id }) => id);
  for (let vez = 0; vez < 300; vez++) {
    const filtro: FiltroOrcamentos = {
      busca: um(['', '', '', '12', '998', '529.982', './-', 'joão', 'OBRA']),
      situacao: um(['TODAS', 'TODAS', 'ABERTO', 'FATURADO']),
      situacoes: ['ABERTO', 'FATURADO', 'CANCELADO', 'PENDENTE', 'EM_ROTA', 'NFCE', 'NFE'].filter(
        () => !sortear(5),
      ),
      entrega: um(['TODAS', 'TODAS', 'ENTREGUE']),
      nota: um(['TODAS', 'TODAS', 'COM', 'SEM']),
      dataInicial: um([null, '2026-02-02', '2026-03-02']),
      dataFinal: um([null, '2026-03-02']),
      pagina: sortear(6),
      porPagina: um([0, 5, 50]),
    };
    const porVenda = filtro.situacao === 'FATURADO' || filtroPorFaturamento(filtro.situacoes);
    const esperado = paginarOrcamentos(
      filtrarOrcamentos(todos, filtro),
      filtro.pagina,
      filtro.porPagina,
      porVenda,
    );
    const { itens, total, pagina, paginas, porPagina } = await listar(filtro);
    // Shown when the comparison fails, so that the drawn filter can be read from the message.
    const contexto = JSON.stringify(filtro);
    expect([ids(itens), total, pagina, paginas, porPagina], contexto).toEqual([
      ids(esperado.itens),
      ...[esperado.total, esperado.pagina, esperado.paginas, esperado.porPagina],
    ]);
  }
});
