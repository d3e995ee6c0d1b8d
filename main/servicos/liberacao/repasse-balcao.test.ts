/*
 * Runs a counter and a store server against a simulated back office and checks how a release
 * request travels between the three. The counter's calls go through `rede`, which hands them
 * straight to the server's methods, and the server alone gets the back office's address and token.
 * `ligado` cuts the link between the two terminals, while `retaguarda.falhar` breaks the one
 * behind the server. Each test starts with fresh terminals and the link up.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { cadastrarFiscal, montarLiberacao, type TerminalComLiberacao } from '../../../testes/apoio/liberacao';
import { iniciarRetaguarda, type Retaguarda } from '../../../testes/retaguarda';
import { gerarHashPin } from '../../util/senha';
import type { TransporteLiberacao } from '.';

const PEDIDO = { acao: 'ABRIR_GAVETA', valorCentavos: 1990, motivo: 'Conferir o troco' };
/**
 * Hashed once and given to both terminals, so that a PIN accepted on one belongs to the same
 * fiscal on the other.
 */
const HASH = gerarHashPin('9517');

let retaguarda: Retaguarda;
let servidor: TerminalComLiberacao;
let balcao: TerminalComLiberacao;
let ligado: boolean;

/** The store network without the network: the routes of the store server, by function. */
const rede: TransporteLiberacao = async (metodo, rota, corpo) => {
  if (!ligado) throw new Error('O caixa do balcão não respondeu.');
  const { liberacao } = servidor;
  const pedidoLocalId = (corpo as { pedidoLocalId: string } | undefined)?.pedidoLocalId ?? '';
  switch (`${metodo} ${rota}`) {
    case 'GET /api/pdv/liberacoes':
      // The round trip through JSON gives the counter copies, as a real network would, so neither
      // side can change the other's objects.
      return JSON.parse(JSON.stringify(liberacao.pedidosDoBalcao('balcao-1')));
    case 'POST /api/pdv/liberacoes':
      return liberacao.receberDoBalcao('balcao-1', 'BALCÃO AÇOUGUE', corpo);
    case 'POST /api/pdv/liberacoes/cancelar':
      return liberacao.cancelarDoBalcao('balcao-1', pedidoLocalId);
    default:
      // Whatever route is not named above is taken as a decision made on the counter.
      return liberacao.decisaoLocalDoBalcao('balcao-1', corpo);
  }
};

beforeEach(async () => {
  ligado = true;
  retaguarda = await iniciarRetaguarda();
  servidor = montarLiberacao(retaguarda.url, retaguarda.token);
  balcao = montarLiberacao('', '', rede);
  balcao.logado.codigo = 31;
  // Both need the fiscal: the counter to check the PIN, the server to find the `fiscalId` that
  // comes with the decision.
  for (const terminal of [servidor, balcao]) cadastrarFiscal(terminal, { nome: 'Marta', pin_hash: HASH });
});
afterEach(async () => {
  servidor.fechar();
  balcao.fechar();
  await retaguarda.fechar();
});

const chegouNaRetaguarda = () => retaguarda.liberacoes.todas();

test("takes a counter's request to the back office and the decision back", async () => {
  // With the back office refusing, the request gets as far as the store server and stops there.
  retaguarda.falhar({ recusar: { status: 503 } });
  await balcao.liberacao.pedir({ ...PEDIDO, contexto: { motivo: 'troco' } });
  // Stored on the store server is not yet sent: the counter goes on trying, and nothing doubles.
  expect((await balcao.liberacao.atualizar()).pedidos).toMatchObject([
    { enviado: false, status: 'PENDENTE' },
  ]);
  retaguarda.semFalhas();
  const [pedido] = (await balcao.liberacao.atualizar()).pedidos;
  expect(pedido).toMatchObject({ enviado: true });
  // The 1990 centavos travel as 19.9, and the server adds the counter's name to the context
  // without losing what the counter wrote in it.
  expect(chegouNaRetaguarda()).toMatchObject([
    {
      pedidoLocalId: pedido!.id,
      pedido: { valor: 19.9, operadorCodigo: 31, contexto: { motivo: 'troco', balcao: 'BALCÃO AÇOUGUE' } },
    },
  ]);

  // The decision has two hops to make, back office to server and server to counter, so the counter
  // is polled until it shows up.
  retaguarda.liberacoes.decidir('APROVADO', pedido!.id, { decididoPorNome: 'Marta' });
  await expect
    .poll(async () => (await balcao.liberacao.atualizar()).pedidos)
    .toMatchObject([{ status: 'APROVADO', decididoPor: 'Marta' }]);
  // It counts where it was asked for, and nowhere else.
  expect(servidor.liberacao.estado().pedidos).toEqual([]);
  // The server holds the approved row too, but must not spend an approval that belongs to a
  // counter.
  expect(servidor.liberacao.aprovacaoValida('ABRIR_GAVETA', null)).toBeNull();
  expect(balcao.liberacao.usarAprovacao('ABRIR_GAVETA', null)).toBe(pedido!.id);

  ligado = false;
  // Counted after the cut: a counter without its server must neither fail in `atualizar` nor turn
  // to the back office by itself.
  const chamadas = retaguarda.chamadas.length;
  await balcao.liberacao.atualizar();
  expect(retaguarda.chamadas).toHaveLength(chamadas);
});

test('takes a PIN typed on the counter to the back office once the store server answers again', async () => {
  ligado = false;
  await balcao.liberacao.pedir(PEDIDO);
  const [pedido] = balcao.liberacao.estado().pedidos;
  expect(await balcao.liberacao.liberarComPin(pedido!.id, 'marta', '9517')).toMatchObject({ ok: true });
  ligado = true;
  await balcao.liberacao.atualizar();
  // One `atualizar` carries both the request and its decision, neither of which had left the
  // counter before.
  expect(chegouNaRetaguarda()).toMatchObject([
    { pedidoLocalId: pedido!.id, status: 'APROVADO', canal: 'SENHA_LOCAL', decididoPorNome: 'fiscal-Marta' },
  ]);
});

test('lets a counter touch only its own requests', async () => {
  await servidor.liberacao.pedir(PEDIDO);
  const [doCaixa] = servidor.liberacao.estado().pedidos;
  // This id exists on the server, but as the server's own request, so the counter has no claim to
  // it.
  const corpo = { pedidoLocalId: doCaixa!.id, acaoCodigo: 'ABRIR_GAVETA', fiscalId: 'fiscal-Marta' };
  const { liberacao } = servidor;
  await expect(liberacao.receberDoBalcao('balcao-1', '', corpo)).rejects.toThrow('de outro terminal.');
  await expect(liberacao.receberDoBalcao('balcao-1', '', { acaoCodigo: 'X' })).rejects.toThrow('inválido.');
  await expect(liberacao.decisaoLocalDoBalcao('balcao-1', corpo)).rejects.toThrow(
    'Pedido de liberação não encontrado neste caixa.',
  );
  // Unlike the two calls above, cancelling another terminal's request does not reject; it just
  // leaves the request pending.
  await liberacao.cancelarDoBalcao('balcao-1', doCaixa!.id);
  expect(liberacao.estado().pedidos).toMatchObject([{ status: 'PENDENTE' }]);

  await balcao.liberacao.pedir(PEDIDO);
  const [doBalcao] = balcao.liberacao.estado().pedidos;
  // The request is the counter's own this time, so the check of origin passes and the unknown
  // fiscal is what stops it.
  const decisao = { pedidoLocalId: doBalcao!.id, fiscalId: 'quem' };
  await expect(liberacao.decisaoLocalDoBalcao('balcao-1', decisao)).rejects.toThrow(
    'Fiscal não encontrado neste caixa.',
  );
});
