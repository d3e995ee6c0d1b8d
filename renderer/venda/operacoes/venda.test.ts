// @vitest-environment jsdom
import { describe, expect, test, vi } from 'vitest';
import type { Orcamento, PedidoLiberacao, Resposta, SugestaoLiberacao } from '../../../compartilhado/api';
import { criarPrograma } from '../../aplicacao/criar-programa';
import { iniciarVigias } from '../../aplicacao/inicio/vigias';
import { CAIXA_ABERTO, ITENS_DA_VENDA, OPERADORA, pagamento, vendaCom } from '../../apoio/dados';
import { criarPdvFalso, IDENTIDADE, type Roteiro } from '../../apoio/pdv-falso';
import type { PixPago } from '../../programa/estado';
import type { Programa } from '../../programa/programa';

const VENDA = vendaCom(ITENS_DA_VENDA);

/**
 * Builds a program on a fake bridge, with the operator, the open cash session and a sale that has
 * items put straight into its state, so no login is needed. `chamadas` holds each bridge call as
 * its name followed by its arguments. Tests that depend on the watchers start them themselves and
 * have to stop them.
 */
function montar(roteiro: Roteiro) {
  const falso = criarPdvFalso({ venda: { estado: async () => VENDA } });
  falso.roteirizar(roteiro);
  const p = criarPrograma(falso.pdv);
  p.mudar({ sessaoDoOperador: OPERADORA, sessaoDeCaixa: CAIXA_ABERTO, estadoDaVenda: VENDA });
  return { ...falso, p };
}

describe('closing the sale', () => {
  const dados = {
    vendaId: 'v',
    numeroLocal: 87,
    totalCentavos: 18743,
    trocoCentavos: 1257,
    fiscal: { emitido: true, motivo: 'NFC-e autorizada.', serie: 1, numero: 9 },
    impressao: 'CUPOM',
  };

  test('writes the sale once, however often it is confirmed, and shows the cupom', async () => {
    const { p, chamadas } = montar({ venda: { finalizar: async () => ({ ok: true, dados }) } });
    p.mudar({ emFinalizacao: true, quantidade: '3' });
    // All three start before the bridge has answered. The first sets `finalizando` before its
    // first await; the second confirmation and the way back find it set and return.
    await Promise.all([p.concluirVenda(), p.concluirVenda(), p.voltarDaFinalizacao()]);
    expect(chamadas.filter(([nome]) => nome === 'venda.finalizar')).toHaveLength(1);
    expect(p.ler()).toMatchObject({
      emFinalizacao: false,
      finalizando: false,
      // It would go to the next customer's first product.
      quantidade: '',
      overlayAberto: { tipo: 'documento', titulo: 'Venda 87 concluída | troco R$ 12,57', conteudo: 'CUPOM' },
      aviso: { texto: 'Venda 87 finalizada. Troco R$ 12,57. NFC-e autorizada.', tipo: 'sucesso' },
    });
  });

  // One reason arrives as an answer and the other as a rejected promise. Only success clears
  // `emFinalizacao`, so the payment stays open in both cases, while the `finally` in
  // `finalizarVenda` frees `finalizando`.
  test.each<[string, () => Promise<Resposta<typeof dados>>, string]>([
    ['a refusal', async () => ({ ok: false, erro: 'Falta receber R$ 10,00' }), 'Falta receber R$ 10,00'],
    ['a broken bridge', async () => Promise.reject(new Error('sem resposta')), 'sem resposta'],
  ])('frees the screen after %s, and shows the reason', async (_, finalizar, texto) => {
    const { p } = montar({ venda: { finalizar } });
    p.mudar({ emFinalizacao: true });
    // Not awaited: a rejection has to reach the screen through `executar`, and the test waits for
    // the notice instead.
    p.executar(p.concluirVenda);
    await vi.waitFor(() => expect(p.ler().aviso?.texto).toContain(texto));
    expect(p.ler()).toMatchObject({ emFinalizacao: true, finalizando: false });
  });
});

// The sale comes from an order, but it doesn't equal a stored `vendaPuxada`. So it counts as
// changed, and no call gives the order back.
test('keeps what was entered after an order was taken up when the operator leaves the payment', async () => {
  const { p, chamadas } = montar({});
  p.mudar({ emFinalizacao: true, estadoDaVenda: { ...VENDA, origemPedidoId: 'pedido-7' } });
  await p.voltarDaFinalizacao();
  expect([p.ler().emFinalizacao, p.ler().estadoDaVenda.itens.length, chamadas]).toEqual([
    false,
    ITENS_DA_VENDA.length,
    [],
  ]);
});

test('pulls an order once, however often it is clicked or scanned', async () => {
  const puxada = vendaCom(ITENS_DA_VENDA, { origemPedidoId: 'dav-7', origemPedidoNumero: 7 });
  const { p, chamadas } = montar({
    venda: { estado: async () => puxada },
    pedidos: { recuperar: async () => ({ ok: true, dados: puxada }) },
  });
  p.mudar({ estadoDaVenda: vendaCom([]) });
  // Two guards are tried here. Of the overlapping pair, the second is stopped by `puxando`; the
  // later call finds that cleared and is stopped because the sale already has items of the same
  // order.
  await Promise.all([p.puxarPedido('dav-7'), p.puxarPedido('dav-7')]);
  await p.puxarPedido('dav-7');
  expect(chamadas.filter(([nome]) => nome === 'pedidos.recuperar')).toHaveLength(1);
});

// `bipado` tells when a further product was scanned, and `devolvidas` how many times the order
// goes back. Only a sale equal to the pulled one, with nothing on its way, is given back.
test.each([
  ['gives a pulled DAV back', '', 1],
  ['keeps a pulled DAV with what was scanned while it came', 'vindo', 0],
  ['keeps a pulled DAV with what was scanned since', 'depois', 0],
  ['keeps a pulled DAV for what was scanned in the payment', 'no pagamento', 0],
])('%s when the operator leaves the payment', async (_, bipado, devolvidas) => {
  const origem = { origemPedidoId: 'dav-7', origemPedidoNumero: 7 };
  // The pulled order lacks the first item of the test data, which then serves as the product
  // scanned in addition.
  const puxada = vendaCom(ITENS_DA_VENDA.slice(1), origem);
  const comBipado = vendaCom([...puxada.itens, ITENS_DA_VENDA[0]!], origem);
  const devolver = async () => ({ ok: true, dados: null }) as const;
  const recuperar = async () => ({ ok: true, dados: puxada }) as const;
  const { p, chamadas } = montar({
    venda: { estado: async () => (bipado === 'vindo' ? comBipado : puxada) },
    pedidos: { recuperar },
    balcao: { devolver },
  });
  p.mudar({ estadoDaVenda: vendaCom([]) });
  await p.puxarPedido('dav-7');
  p.receberVenda(bipado === 'vindo' || bipado === 'depois' ? comBipado : puxada);
  p.mudar({ emFinalizacao: true });
  // Not awaited: the product is still on its way when the operator leaves, and the order has to
  // stay for it although the sale on the screen is unchanged.
  if (bipado === 'no pagamento') void p.lancarCodigoLido('7891000600108');
  await p.voltarDaFinalizacao();
  expect(chamadas.filter(([nome]) => nome === 'balcao.devolver')).toHaveLength(devolvidas);
  expect(p.ler().emFinalizacao).toBe(false);
});

// `bipado` puts one more product into the sale than was pulled, and `resta` tells whether items
// are left at the end. An untouched order is given back and leaves an empty sale; a changed one
// stays, and the notice adds what to do with it.
test.each<[string, boolean, boolean, string]>([
  ['as it came', false, false, ''],
  ['with what was scanned since', true, true, ' Cancele esta venda (F4).'],
])(
  'leaves the payment of an order that others have had, %s, before any money',
  async (_, bipado, resta, oQueFazer) => {
    const origem = { origemPedidoId: 'dav-7', origemPedidoNumero: 7 };
    const puxada = vendaCom(ITENS_DA_VENDA.slice(1), origem);
    const naTela = bipado ? vendaCom(ITENS_DA_VENDA, origem) : puxada;
    // A paid PIX can be in two places, and each case covers one: still outside the sale in
    // `pixPagos`, or already among the payments of the sale.
    const pago = bipado
      ? { pixPagos: [{ cobranca: { id: 'cobranca-1' } } as PixPago] }
      : { estadoDaVenda: { ...naTela, pagamentos: [pagamento({ cobrancaPixId: 'cobranca-1' })] } };
    let venda = naTela;
    // Each renewal puts its own resolver here, so the test decides when the latest one is
    // answered. An earlier resolver has to be copied before the next renewal replaces it.
    let renovar: (resposta: Resposta) => void = () => {};
    const { p, chamadas } = montar({
      venda: { estado: async () => venda },
      pedidos: { renovarReserva: () => new Promise(responder => (renovar = responder)) },
      balcao: {
        async devolver() {
          venda = vendaCom([]);
          return { ok: true, dados: null };
        },
      },
    });
    // Only intervals are faked. `setImmediate` stays real, and waiting for it lets the promises
    // that are pending run to their end.
    vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] });
    const encerrar = iniciarVigias(p);
    const renovadas = () => chamadas.filter(([nome]) => nome === 'pedidos.renovarReserva').length;
    p.mudar({ identidadeAtual: IDENTIDADE, infoDoApp: await p.pdv.app.info(), sessoesLidas: true });
    p.mudar({ estadoDaVenda: naTela, vendaPuxada: puxada });
    // Having an order on the screen renews nothing; it takes an open payment.
    expect(renovadas()).toBe(0);

    // The answer comes when its payment was left, and another began.
    p.mudar({ emFinalizacao: true });
    const tardia = renovar;
    p.mudar({ emFinalizacao: false });
    p.mudar({ emFinalizacao: true });
    const erro = 'O orçamento 7 já virou venda em outro caixa.';
    // This refusal belongs to the first payment. It must not close the second, which has asked for
    // a renewal of its own: hence two calls.
    tardia({ ok: false, erro });
    await new Promise(setImmediate);
    expect([renovadas(), p.ler().emFinalizacao]).toEqual([2, true]);

    // Nothing goes away under a panel in use.
    p.abrirOverlay({ tipo: 'cliente' });
    // Now the current renewal is refused, but with a panel open the payment stays, and two minutes
    // bring no further renewal.
    renovar({ ok: false, erro });
    await new Promise(setImmediate);
    vi.advanceTimersByTime(120_000);
    expect([renovadas(), p.ler().emFinalizacao]).toEqual([2, true]);
    // The bank has the customer's money by now: the sale is closed with it.
    p.mudar(pago);
    p.fecharOverlay();
    await new Promise(setImmediate);
    expect(p.ler().emFinalizacao).toBe(true);

    // Without money and without a panel, the same refusal does close the payment.
    p.mudar({ estadoDaVenda: naTela, pixPagos: [], emFinalizacao: false });
    p.mudar({ emFinalizacao: true });
    renovar({ ok: false, erro });
    await vi.waitFor(() => expect(p.ler().aviso).toEqual({ texto: erro + oQueFazer, tipo: 'alerta' }));
    expect([p.ler().emFinalizacao, p.ler().estadoDaVenda.itens.length > 0]).toEqual([false, resta]);
    encerrar();
    vi.useRealTimers();
  },
);

describe('supervisor approval', () => {
  const sugestao = { acao: 'CANCELAR_ITEM', titulo: 'Cancelar item' } as SugestaoLiberacao;
  const comPedido = (status: PedidoLiberacao['status']) => ({
    pedidos: [{ id: 'pedido-1', status, consumido: false } as PedidoLiberacao],
    bloqueioPinAte: null,
    temFiscalComPin: true,
  });

  // `repetido` holds the arguments expected of the repeated call, the item and the release; null
  // means that no repeat may happen.
  test.each([
    ['APROVADO', ['item-9', 'pedido-1']],
    ['NEGADO', null],
  ] as const)('repeats the operation only when approved: %s', async (status, repetido) => {
    const { p, chamadas } = montar({
      venda: {
        estado: async () => VENDA,
        // Refuses without a release and accepts with one, so the operation can only succeed if the
        // approved request's id is passed on.
        cancelarItem: async (_, liberacaoId) =>
          liberacaoId
            ? { ok: true, dados: VENDA }
            : { ok: false, erro: 'Precisa do fiscal', liberacao: sugestao },
      },
    });
    const encerrar = iniciarVigias(p);
    p.mudar({ itemSelecionadoId: 'item-9' });
    await p.executarAcao('cancelar-item');
    expect(p.ler().overlayAberto).toEqual({ tipo: 'pedir-liberacao', sugestao });

    p.esperarPedidoLiberacao('pedido-1');
    p.mudar({ estadoLiberacao: comPedido('PENDENTE') });
    p.mudar({ estadoLiberacao: comPedido(status) });
    // `repetir` is gone after an approval and after a denial, which makes it the sign that the
    // decision was dealt with either way.
    await vi.waitFor(() => expect(p.ler().liberacaoPendente?.repetir ?? null).toBeNull());
    // The first, refused call carries no release id and is filtered out; what remains are the
    // repeats.
    const repetidos = chamadas.filter(([nome, , id]) => nome === 'venda.cancelarItem' && id);
    expect(repetidos).toEqual(repetido ? [['venda.cancelarItem', ...repetido]] : []);
    expect(p.ler().overlayAberto === null).toBe(status === 'APROVADO');
    encerrar();
  });

  test('asks no supervisor for an operator who has left meanwhile', async () => {
    const { p } = montar({
      hardware: {
        // The operator leaves while the call is under way, so the refusal arrives when nobody is
        // there to ask for.
        abrirGaveta: async () => {
          p.mudar({ sessaoDoOperador: null });
          return { ok: false, erro: 'Precisa do fiscal', liberacao: sugestao };
        },
      },
    });
    await p.executarAcao('abrir-gaveta');
    expect(p.ler().overlayAberto).toBeNull();
  });

  test.each<[string, (p: Programa) => Promise<void>]>([
    ['pulled', p => p.puxarPedido('dav-7')],
    ['turned into a sale', p => p.converterOrcamento({ id: 'dav-7', numero: 7 } as Orcamento)],
  ])(
    'asks the supervisor for a DAV that is %s when its debt has passed the limit since',
    async (_, cobrar) => {
      // Both ways to an order get the same refusal, and both must open the same request instead of
      // just showing the error.
      const recuperar = async () =>
        ({ ok: false, erro: 'Limite insuficiente', liberacao: sugestao }) as const;
      const { p } = montar({ pedidos: { recuperar }, balcao: { converter: recuperar } });
      await cobrar(p);
      expect(p.ler().overlayAberto).toEqual({ tipo: 'pedir-liberacao', sugestao });
    },
  );
});

test('gives the weight to the item selected when it was asked for, however long the scale takes', async () => {
  // Takes the resolver of the scale's promise, so that the reading stays open until the test hands
  // over a weight.
  let pesar: (leitura: Resposta<{ pesoMilesimos: number; estavel: boolean }>) => void = () => {};
  const { p, chamadas } = montar({
    venda: { alterarQuantidade: async () => ({ ok: true, dados: VENDA }) },
    hardware: {
      lerPesoBalanca: () =>
        new Promise(resolver => {
          pesar = resolver;
        }),
    },
  });
  const pesado = ITENS_DA_VENDA.find(item => item.pesavel);
  const seguinte = ITENS_DA_VENDA.find(item => !item.pesavel);
  // A pack of rice would become two.
  p.mudar({ itemSelecionadoId: seguinte!.id });
  // With an item that isn't sold by weight, the operation ends before any call: even the scale
  // isn't asked.
  await p.executarAcao('ler-balanca');
  expect(p.ler().aviso?.texto).toBe('Selecione o item pesável antes de ler a balança');
  expect(chamadas).toEqual([]);

  p.mudar({ itemSelecionadoId: pesado!.id });
  const leitura = p.executarAcao('ler-balanca');
  // Until the scale has been asked, `pesar` is still the empty function and the weight would be
  // lost.
  await vi.waitFor(() => expect(chamadas.at(-1)?.[0]).toBe('hardware.lerPesoBalanca'));
  p.mudar({ itemSelecionadoId: seguinte!.id });
  pesar({ ok: true, dados: { pesoMilesimos: 823, estavel: true } });
  await leitura;
  // The first two arguments are the item and the quantity in thousandths. The selection has moved
  // on by now, yet the 823 belong to the item that was weighed.
  expect(chamadas.find(([nome]) => nome === 'venda.alterarQuantidade')?.slice(1, 3)).toEqual([
    pesado!.id,
    823,
  ]);
});

test('lifts the lock for another operator only once the session has ended', async () => {
  const { p, roteirizar } = montar({ sessao: { encerrar: async () => ({ ok: false, erro: 'Não agora' }) } });
  p.mudar({ bloqueadoPorInatividade: true });
  await p.encerrarSessaoNaTela();
  expect(p.ler()).toMatchObject({ bloqueadoPorInatividade: true, sessaoDoOperador: OPERADORA });
  // Replaces the scripted refusal, so the same program can try again and succeed.
  roteirizar({ sessao: { encerrar: async () => ({ ok: true, dados: null }) } });
  await p.encerrarSessaoNaTela();
  expect(p.ler()).toMatchObject({ bloqueadoPorInatividade: false, sessaoDoOperador: null });
});

test('warns once of a cash session of an earlier day, and only while the sale is empty', async () => {
  vi.useFakeTimers();
  // `toEqual` below would fail if `sessaoId` or `abertoEm` went into the overlay along with the
  // date and the message.
  const diaAnterior = { sessaoId: 'caixa-1', abertoEm: '', dataAbertura: '01/03/2026', mensagem: 'Aberto.' };
  const { p } = montar({ caixa: { diaAnterior: async () => diaAnterior } });
  const encerrar = iniciarVigias(p);
  // A whole minute passes with items in the sale, and the warning has to hold back.
  await vi.advanceTimersByTimeAsync(60_000);
  expect(p.ler().overlayAberto).toBeNull();
  p.mudar({ estadoDaVenda: vendaCom([]) });
  // Advancing by nothing still runs the promises that wait, so emptying the sale is enough to
  // bring the warning up.
  await vi.advanceTimersByTimeAsync(0);
  expect(p.ler().overlayAberto).toEqual({
    tipo: 'caixa-dia-anterior',
    aviso: { dataAbertura: '01/03/2026', mensagem: 'Aberto.' },
  });
  p.fecharOverlay();
  // Closed once, it stays away, though the sale is still empty and the cash session still the old
  // one.
  await vi.advanceTimersByTimeAsync(120_000);
  expect(p.ler().overlayAberto).toBeNull();
  encerrar();
  vi.useRealTimers();
});
