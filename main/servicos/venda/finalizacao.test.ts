import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import type { ResultadoEmissao } from '../../../compartilhado/api';
import { montarTerminal, type TerminalDeTeste } from '../../../testes/apoio/venda';
import { bytesTermicaWindows } from '../documentos/pagina/pagina-texto';
import type { EmissorNfce } from './emissor';
import { vendaVazia } from './modelo';

const SEM_NOTA: ResultadoEmissao = { emitido: false, motivo: 'Sem internet', serie: null, numero: null };
const AUTORIZADA: ResultadoEmissao = { emitido: true, motivo: 'Autorizado', serie: 1, numero: 7 };

let t: TerminalDeTeste;
let emissor: EmissorNfce;
let gavetas: unknown[][];
let abrirGaveta: () => Promise<unknown>;
let impressos: [documento: string, texto: string][];
let balcao: boolean;

beforeEach(() => {
  // By default the note is queued but not issued, as if there were no internet; tests that need an
  // invoice replace emitir.
  emissor = { registrarNaFila: () => 'nota-1', emitir: async () => SEM_NOTA };
  gavetas = [];
  impressos = [];
  balcao = false;
  abrirGaveta = async () => {};
  t = montarTerminal({
    emissorFiscal: {
      // The wrapper looks up the issuer at each call, so a test can swap its functions after the
      // terminal was built.
      registrarNaFila: dados => emissor.registrarNaFila(dados),
      emitir: dados => emissor.emitir(dados),
    },
    gaveta: {
      // The request is recorded before the drawer answers, so it counts even when the drawer never
      // does.
      abrirGaveta: (...pedido) => {
        gavetas.push(pedido);
        return abrirGaveta();
      },
    },
    impressao: { guardar: (documento, texto) => void impressos.push([documento, texto]) },
    modoBalcao: () => balcao,
  });
  // One unit in stock at 12.50. Most sales here take three, which drives the stock below zero.
  t.produto(1, 1250, { fiscal_snapshot_json: '{"ncm":"1"}', estoque_milesimos: 1000 });
  t.produto(2, 5000);
  t.forma('Dinheiro', 'DINHEIRO', { abre_gaveta: 1 });
  t.forma('Débito', 'CARTAO_DEBITO');
  t.forma('Crediário', 'PRAZO');
  t.cliente('Ana', 1_000_000);
});
afterEach(() => {
  vi.restoreAllMocks();
  t.fechar();
});

const ler = (sql: string) => t.banco.prepare(sql).all();
const pagar = (finalizadoraId: string, valorCentavos: number) =>
  t.venda.adicionarPagamento({ finalizadoraId, valorCentavos });

/**
 * Sells three units, 37.50 in all. The default 100.00 in cash leaves 62.50 of change; a sale on
 * credit gets its customer before the payment.
 */
function vender(forma = 'Dinheiro', recebido = 10_000) {
  t.venda.lancarEntrada('3*1');
  if (forma === 'Crediário') t.venda.vincularCliente('Ana');
  pagar(forma, recebido);
  return t.venda.finalizar();
}

function pedido(origem: string) {
  t.inserir('pedido_salvo', {
    id: 'dav',
    numero: 42,
    terminal_origem_id: 'balcao',
    operador_id: 'vendedor-1',
    apelido: 'Obra do Zé',
    itens_json: '{}',
    total_centavos: 0,
    status: 'EM_USO',
    em_uso_por_terminal_id: 'terminal',
    origem,
    criado_em: '',
  });
  // Replaces the whole sale, so call it before any item is entered. The order row starts with
  // empty items and a zero total, which lets a test see that finishing fills them in.
  t.venda.substituirEstado({ ...vendaVazia(), origemPedidoId: 'dav', origemPedidoNumero: 42 });
}

// The first line is 1250 less 50, the second 2500, so 3700 in all. Débito covers 1000 and cash the
// other 2700, which makes 7300 of change out of 10000.
test('writes sale, stock, drawer and event together, and answers with the change', async () => {
  t.venda.lancarEntrada('1');
  t.venda.descontoItemValor(t.venda.estado().ultimoItemId!, 50);
  t.venda.lancarEntrada('2*1');
  pagar('Débito', 1000);
  pagar('Dinheiro', 10_000);
  const resposta = await t.venda.finalizar();
  expect(resposta).toEqual({
    ok: true,
    dados: {
      vendaId: expect.any(String),
      numeroLocal: 1,
      totalCentavos: 3700,
      trocoCentavos: 7300,
      fiscal: SEM_NOTA,
      impressao: expect.stringContaining('TROCO'),
    },
  });
  expect(t.venda.estado()).toMatchObject({ ativa: false, pagamentos: [] });
  expect(ler('select status, subtotal_centavos, desconto_total_centavos, troco_centavos from venda')).toEqual(
    [{ status: 'FINALIZADA', subtotal_centavos: 3750, desconto_total_centavos: 50, troco_centavos: 7300 }],
  );
  expect(ler('select quantidade_milesimos as q, fiscal_snapshot_json as f from venda_item')).toEqual([
    { q: 1000, f: '{"ncm":"1"}' },
    { q: 2000, f: '{"ncm":"1"}' },
  ]);
  expect(ler(`select estoque_milesimos as e from produto where id = 'p1'`)).toEqual([{ e: -2000 }]);
  // Cash enters as the full amount handed over and the change leaves as a movement of its own:
  // 10000 in and 7300 out keep 2700 in the drawer.
  expect(
    ler('select tipo, direcao, valor_centavos as v, motivo, finalizadora_id as f from movimento_caixa'),
  ).toEqual([
    { tipo: 'VENDA', direcao: 'ENTRADA', v: 1000, motivo: 'Venda 1', f: 'Débito' },
    { tipo: 'VENDA', direcao: 'ENTRADA', v: 10_000, motivo: 'Venda 1', f: 'Dinheiro' },
    { tipo: 'TROCO', direcao: 'SAIDA', v: 7300, motivo: 'Troco da venda 1', f: 'Dinheiro' },
  ]);
  // The event holds the stock from before the sale, 1000 on both lines, although the product row
  // already stands at -2000.
  const [evento] = t.fila.proximoLote();
  expect(evento).toMatchObject({
    tipo: 'VENDA_FINALIZADA',
    payload: {
      numeroLocal: 1,
      vendedorId: null,
      numeroDav: null,
      totalCentavos: 3700,
      itens: [{ estoqueMilesimos: 1000, pesavel: false }, { estoqueMilesimos: 1000 }],
      pagamentos: [{ finalizadoraId: 'Débito' }, { finalizadoraId: 'Dinheiro', trocoCentavos: 7300 }],
    },
  });
  // One opening for the whole sale, though it has two payments; only the cash form is set to open
  // the drawer.
  expect(gavetas).toEqual([['venda', 'operador-1']]);
});

// Only an order from the counter names its operator as the seller; one from the register leaves
// the seller empty.
test.each([
  ['BALCAO', 'vendedor-1'],
  ['CAIXA', null],
])('closes the order of a %s that the sale came from', async (origem, vendedorId) => {
  pedido(origem);
  await vender();
  expect(ler('select status, em_uso_por_terminal_id, total_centavos, itens_json from pedido_salvo')).toEqual([
    {
      status: 'FINALIZADO',
      em_uso_por_terminal_id: null,
      total_centavos: 3750,
      itens_json: expect.stringContaining('"modoDesconto":"NENHUM"'),
    },
  ]);
  // The order's event must enter the queue ahead of the sale's.
  expect(t.fila.proximoLote()).toMatchObject([
    { tipo: 'PEDIDO_FINALIZADO', payload: { pedidoId: 'dav' } },
    { tipo: 'VENDA_FINALIZADA', payload: { numeroDav: 42, vendedorId } },
  ]);
});

test('writes nothing when a check refuses', async () => {
  // From the unpaid difference on, each new obstacle is added without removing the one before. The
  // changed message therefore also shows which check comes first.
  const recusa = async () => {
    const resposta = await t.venda.finalizar();
    return resposta.ok ? 'ok' : resposta.erro;
  };
  expect(await recusa()).toBe('Nenhum item na venda');
  t.venda.lancarEntrada('2*1');
  // Two units cost 2500, so 1.00 is missing. Lowering the quantity to one then makes the total
  // 1250, less than the 2400 already paid, which is a mismatch and no longer a missing amount.
  pagar('Débito', 2400);
  expect(await recusa()).toBe('Falta receber R$ 1,00');
  t.venda.alterarQuantidade(t.venda.estado().ultimoItemId!, 1000);
  expect(await recusa()).toBe('Divergência entre pagamentos e total da venda. Refaça o pagamento.');
  t.sair();
  expect(await recusa()).toBe('Nenhum operador autenticado');
  t.banco.exec(`update sessao_caixa set aberto_em = '2020-01-01T12:00:00.000Z'`);
  expect(await t.venda.finalizar()).toMatchObject({ caixaDiaAnterior: { dataAbertura: '01/01/2020' } });
  t.banco.exec(`update sessao_caixa set status = 'FECHADA'`);
  expect(await recusa()).toBe('Nenhum caixa aberto neste terminal');
  balcao = true;
  expect(await recusa()).toContain('Balcão não recebe pagamento');
  // No refused attempt may use up a sale number.
  expect(ler('select * from contador_local where valor > 0')).toEqual([]);
});

test('finishes a sale past midnight only when the bank already has its money', async () => {
  t.forma('PIX', 'PIX');
  // The charge id is the only difference between the two sales: with it the old register date is
  // let through, without it the sale is refused.
  const pagarComPix = (cobrancaPixId: string | null) => {
    t.venda.lancarEntrada('1');
    t.venda.adicionarPagamento({ finalizadoraId: 'PIX', valorCentavos: 1250, cobrancaPixId });
  };
  pagarComPix('cobranca-1');
  t.banco.exec(`update sessao_caixa set aberto_em = '2020-01-01T12:00:00.000Z'`);
  expect(await t.venda.finalizar()).toMatchObject({ ok: true });

  // The second sale is entered and paid on a register opened today, and only then made old, so
  // that the date matters at the finish alone.
  t.banco.exec(`update sessao_caixa set aberto_em = '${new Date().toISOString()}'`);
  pagarComPix(null);
  t.banco.exec(`update sessao_caixa set aberto_em = '2020-01-01T12:00:00.000Z'`);
  expect(await t.venda.finalizar()).toHaveProperty('caixaDiaAnterior');
});

test('undoes everything when one write fails, and sells the same items on the next try', async () => {
  const registrar = emissor.registrarNaFila;
  // Throws in the middle of the writes, which must roll back the sale, its lines, the payments,
  // the cash movements, the queue and the stock.
  emissor.registrarNaFila = () => {
    throw new Error('disco cheio');
  };
  await expect(vender()).rejects.toThrow('disco cheio');
  for (const tabela of ['venda', 'venda_item', 'venda_pagamento', 'movimento_caixa', 'fila_envio']) {
    expect(ler(`select * from ${tabela}`)).toEqual([]);
  }
  expect(ler(`select estoque_milesimos as e from produto where id = 'p1'`)).toEqual([{ e: 1000 }]);
  emissor.registrarNaFila = registrar;
  // The items and the payment are still in the sale, so finishing again is enough. The failed
  // attempt keeps its number, hence 2, and the change is 10000 less 3750.
  expect(await t.venda.finalizar()).toMatchObject({ dados: { numeroLocal: 2, trocoCentavos: 6250 } });
});

test('sells once, however often it is asked, and lets nothing change the sale meanwhile', async () => {
  let responder = (_: ResultadoEmissao) => {};
  // Holds the issuer's answer back, which keeps the sale in its finishing state until the test
  // calls responder.
  emissor.emitir = () => new Promise(resolve => (responder = resolve));
  const primeira = vender();
  // Asked while the first call is still waiting: it must share that call's answer and store no
  // second sale.
  const segunda = t.venda.finalizar();
  expect(t.venda.finalizando).toBe(true);
  expect(t.venda.lancarEntrada('2')).toMatchObject({ ok: false });
  // Somebody may have put another sale in its place: that one must stay.
  const outra = { ...vendaVazia(), cpfNaNota: 'outra' };
  t.venda.substituirEstado(outra);
  // Works only because emitir has been called by now; until then responder is the empty function
  // above, and the awaits below would never end.
  responder(AUTORIZADA);
  expect(await segunda).toEqual(await primeira);
  expect(ler('select * from venda')).toHaveLength(1);
  // Compares identity, not content: finishing may clear only the sale that it sold.
  expect(t.venda.estadoInterno()).toBe(outra);
  expect(t.venda.lancarEntrada('2')).toMatchObject({ ok: true });
});

test('answers that it sold whatever breaks afterwards, and waits for no device', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  emissor.emitir = async () => {
    throw new Error('emissor');
  };
  // Neither this promise nor the one for printing ever settles, so the test would time out if
  // finishing waited for either.
  abrirGaveta = () => new Promise(() => {});
  t.venda.imprimirDocumento = () => new Promise(() => {});
  // Without a Windows printer configured, the page printing stubbed above wouldn't be used.
  t.inserir('configuracao', { chave: 'cupomImpressao', valor: 'A4', atualizado_em: '' });
  t.inserir('configuracao', { chave: 'cupomImpressora', valor: 'Laser', atualizado_em: '' });
  expect(await vender()).toMatchObject({ ok: true, dados: { fiscal: { emitido: false } } });
  expect(t.venda.estado().ativa).toBe(false);
});

describe('cupom', () => {
  let paginas: [titulo: string, confissao: boolean, impressora: string][];
  let avisos: string[];
  let recusar: boolean;

  beforeEach(() => {
    paginas = [];
    avisos = [];
    recusar = false;
    // Keeps only what tells the papers apart: the title up to the number, whether the customer's
    // acknowledgement of debt is in it, and the printer.
    t.venda.imprimirDocumento = async (html, { impressora }) => {
      if (recusar) throw new Error('sem papel');
      const [titulo = ''] = /(?<=<title>).*(?= Nº)/.exec(html) ?? [];
      paginas.push([titulo, html.includes('Reconheço'), impressora]);
    };
    t.venda.avisarImpressao = texto => avisos.push(texto);
    // The spaces are deliberate: the expected name has none, so the setting must be trimmed before
    // use.
    t.inserir('configuracao', { chave: 'cupomImpressora', valor: ' Laser ', atualizado_em: '' });
  });

  const noWindows = () =>
    t.inserir('configuracao', { chave: 'cupomImpressao', valor: 'A4', atualizado_em: '' });
  const COMUM = ['CUPOM DE VENDA', false, 'Laser'];
  const A_PRAZO = ['COMPROVANTE DE VENDA A PRAZO', true, 'Laser'];

  // With an invoice, only a credit sale on the Windows printer still gets a page. Without one,
  // exactly one paper comes out, on the Windows printer if configured and otherwise on the thermal
  // one.
  test.each([
    { nota: true, forma: 'Dinheiro', windows: true, paginas: [], termica: 0 },
    { nota: true, forma: 'Crediário', windows: true, paginas: [A_PRAZO], termica: 0 },
    { nota: true, forma: 'Crediário', windows: false, paginas: [], termica: 0 },
    { nota: false, forma: 'Dinheiro', windows: true, paginas: [COMUM], termica: 0 },
    { nota: false, forma: 'Dinheiro', windows: false, paginas: [], termica: 1 },
    { nota: false, forma: 'Crediário', windows: true, paginas: [A_PRAZO], termica: 0 },
  ])(
    'prints with tax invoice $nota, form $forma, Windows printer $windows',
    async ({ nota, forma, windows, termica, ...esperado }) => {
      if (nota) emissor.emitir = async () => AUTORIZADA;
      if (windows) noWindows();
      // Paying exactly 3750 leaves no change, so the same amount suits cash and credit.
      expect(await vender(forma, 3750)).toMatchObject({
        dados: { impressao: expect.stringContaining(nota ? 'CUPOM FISCAL' : 'CUPOM NÃO FISCAL') },
      });
      expect(paginas).toEqual(esperado.paginas);
      expect(impressos).toHaveLength(termica);
    },
  );

  test('falls back to the thermal printer, and only then says so', async () => {
    noWindows();
    recusar = true;
    const motivo = 'Não foi possível imprimir o cupom da venda na impressora do Windows: sem papel.';
    await vender();
    expect(impressos).toMatchObject([['Cupom da venda 1', expect.stringContaining('VENDA: 0000000001')]]);
    // With an invoice the credit page has no thermal substitute: the thermal count stays at one,
    // and the second notice lacks the sentence about it.
    emissor.emitir = async () => AUTORIZADA;
    await vender('Crediário', 3750);
    expect(impressos).toHaveLength(1);
    expect(avisos).toEqual([`${motivo} Saiu na térmica.`, motivo]);
  });

  test('breaks no word of what the customer signs on thermal paper', async () => {
    t.inserir('configuracao', { chave: 'cupomImpressao', valor: 'TERMICA_WINDOWS', atualizado_em: '' });
    let papel = '';
    t.venda.imprimirDocumento = async html => {
      // latin1 turns each byte into one character, so the pattern sees the line breaks as they
      // reach the paper. The expected words carry no accents.
      papel = bytesTermicaWindows(html)!.toString('latin1');
    };
    await vender('Crediário', 3750);
    expect(papel).toMatch(/\nReconheco a .* a pagar o\nvalor acima nos vencimentos indicados\.\n/);
  });

  test('prints the DAV as well when a quote is sold on credit', async () => {
    pedido('BALCAO');
    // Failing on purpose proves two things through the notice: the DAV was asked for with the
    // order's id, and its failure doesn't undo the sale.
    t.venda.imprimirDavDoPedido = async id => {
      throw new Error(`${id} sem papel`);
    };
    await vender('Crediário', 3750);
    expect(avisos).toEqual([
      'A venda foi concluída, mas o DAV não saiu na impressora do DAV: dav sem papel. Use Reimprimir DAV nos três pontinhos.',
    ]);
  });

  test('prints again from what was stored', async () => {
    // Asked before the order exists here, so there is no stored sale to print from.
    expect(await t.venda.reimprimirDoPedido('dav')).toEqual({
      ok: false,
      erro: 'Venda ainda não sincronizada neste computador.',
    });
    pedido('CAIXA');
    await vender();
    const [[, original] = []] = impressos;
    // The reprint must equal the first paper except for the two names, which are looked up again:
    // an operator not found gets a fixed text, and the register shows its terminal name.
    expect(await t.venda.reimprimirDoPedido('dav')).toEqual({
      ok: true,
      // The operator of this test is in no table.
      dados: { impressao: original!.replace('Joana', 'Operador removido').replace('Caixa 1', 'terminal') },
    });
    expect(impressos).toHaveLength(2);
  });
});

test('shows a copy that fits the thermal width', async () => {
  pedido('CAIXA');
  // The repeated spaces must shrink to one, and the text is too long for its column, so it must be
  // cut before the price.
  t.banco.exec(
    `update produto set descricao = 'Arroz   agulhinha tipo 1 pacote de cinco quilos' where id = 'p1'`,
  );
  t.forma('Crédito', 'CARTAO_CREDITO');
  t.venda.lancarEntrada('3*1');
  // 3750 in four parts gives 937 each, rounded down. Three of them make 2811, so the last one is
  // 939 and takes the leftover cents.
  t.venda.adicionarPagamento({
    finalizadoraId: 'Crédito',
    valorCentavos: 3750,
    parcelas: 4,
    bandeira: 'visa',
    nsu: '12',
    autorizacao: '34',
  });
  const resposta = await t.venda.finalizar({ emitirFiscal: false });
  if (!resposta.ok) throw new Error(resposta.erro);
  const { criada_em } = ler('select criada_em from venda')[0] as { criada_em: string };
  expect(resposta.dados.fiscal.motivo).toBe('Venda sem cupom fiscal, como escolhido ao faturar.');
  // The time changes with each run, so the stored one is formatted the same way and replaced by a
  // fixed word. With no customer linked, the paper shows the order's nickname.
  expect(resposta.dados.impressao.replace(new Date(criada_em).toLocaleString('pt-BR'), 'DATA')).toBe(
    `                      LOJA
                CUPOM NÃO FISCAL
                SEM VALOR FISCAL
------------------------------------------------
Venda 1                     DATA
Caixa 1                                    Joana
Cliente: Obra do Zé
------------------------------------------------
ITEM DESCRIÇÃO                             TOTAL
------------------------------------------------
001  Arroz agulhinha tipo 1 pacote de c R$ 37,50
     3 UN x R$ 12,50
------------------------------------------------
Subtotal                                R$ 37,50
TOTAL                                   R$ 37,50
------------------------------------------------
Crédito 4x 9,37 (ult. 9,39)             R$ 37,50
  VISA NSU 12 AUT 34
------------------------------------------------
          Documento sem valor fiscal.
             Não substitui a NFC-e.`,
  );
});

describe('an exchange', () => {
  // The product costs 5000, so the credit decides whether a difference is left to pay.
  const trocar = (creditoCentavos: number, formaComplementoId: string | null = null) =>
    t.venda.venderTroca({
      clienteId: 'Ana',
      itens: [{ produtoId: 'p2', quantidadeMilesimos: 1000 }],
      creditoCentavos,
      formaComplementoId,
    });

  test('takes what came back as payment, and puts only the difference into the drawer', async () => {
    expect(await trocar(3000)).toEqual({
      ok: false,
      erro: 'A diferença da troca precisa de uma forma de pagamento.',
    });
    // A credit of 8000 exceeds the price, yet no change is paid out and no cash moves. With 3000
    // in credit, the other 2000 is the only amount that enters the drawer.
    expect(await trocar(8000)).toMatchObject({ dados: { totalCentavos: 5000, trocoCentavos: 0 } });
    expect(ler('select * from movimento_caixa')).toEqual([]);
    expect(await trocar(3000, 'Dinheiro')).toMatchObject({ ok: true });
    expect(ler('select valor_centavos as v from movimento_caixa')).toEqual([{ v: 2000 }]);
  });

  test('leaves the sale at the register alone, which goes on meanwhile', async () => {
    t.venda.lancarEntrada('1');
    let responder = (_: ResultadoEmissao) => {};
    emissor.emitir = () => new Promise(resolve => (responder = resolve));
    const troca = trocar(5000);
    // Gives the exchange time to reach the issuer, so that responder is the real one and the entry
    // below falls in the middle of it.
    await new Promise(resolve => setImmediate(resolve));
    expect(t.venda.lancarEntrada('1')).toMatchObject({ dados: { estado: { totalCentavos: 2500 } } });
    responder(SEM_NOTA);
    await troca;
    // The exchange's customer must not leak into the open sale, which holds just its own two
    // units, 2500.
    expect(t.venda.estado()).toMatchObject({ clienteId: null, totalCentavos: 2500 });
  });
});
