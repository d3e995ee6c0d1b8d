/*
 * Plays a day of forty random sales, mixed with returns, withdrawals and reinforcements, against a
 * local back office, and keeps its own books beside the program. Every step adds to or takes from
 * those books by plain arithmetic. At the end the summary of the day and the closing must arrive
 * at the same figures.
 */
import { expect, test } from 'vitest';
import { montarPedidos } from '../../../testes/apoio/pedidos';
import { sortearNoTeste } from '../../../testes/apoio/semente';
import { iniciarRetaguarda } from '../../../testes/retaguarda';
import { gravarIdentidade, identidadeDeDesenvolvimento } from '../identidade/identidade';

const FORMAS = { dinheiro: 'DINHEIRO', debito: 'CARTAO_DEBITO', pix: 'PIX', prazo: 'PRAZO' } as const;
type Forma = keyof typeof FORMAS;

test('counts at the closing of any day what came in and went out by hand', async () => {
  const sortear = sortearNoTeste();
  const retaguarda = await iniciarRetaguarda();
  const t = montarPedidos();
  const { url: urlRetaguarda, token } = retaguarda;
  // The returns are fetched from the back office, so the terminal needs an identity that points at
  // the one started here.
  gravarIdentidade(t.banco, { ...identidadeDeDesenvolvimento(), urlRetaguarda, token });
  for (const [forma, tipo] of Object.entries(FORMAS)) t.forma(forma, tipo);
  for (let codigo = 1; codigo <= 9; codigo++) t.produto(codigo, 1 + sortear(5000));
  t.cliente('ana', 1_000_000_000);
  // Fails at the step that was refused, and narrows the answer so that its data can be read.
  const feito = <R extends { ok: boolean }>(resposta: R) => {
    expect(resposta).toMatchObject({ ok: true });
    return resposta as Extract<R, { ok: true }>;
  };
  // Closes the session that the setup left open. Closing logs the operator out, hence the new
  // login before the day starts with a known R$ 100,00.
  feito(await t.caixa.fechar([]));
  t.entrar();
  feito(await t.caixa.abrir(10_000));

  // What the closing should expect in each form. Cash starts with the opening amount, and prazo
  // stays at 0 because a credit sale puts nothing in hand.
  const naMao: Record<Forma, number> = { dinheiro: 10_000, debito: 0, pix: 0, prazo: 0 };
  const contas = { vendas: 0, vendido: 0, retirado: 0, reforcado: 0 };

  /** Half of it on credit at times, the rest in one other form. */
  const vender = async () => {
    for (let resta = 1 + sortear(4); resta > 0; resta--) {
      feito(t.venda.lancarEntrada(`${1 + sortear(5)}*${1 + sortear(9)}`));
    }
    t.venda.vincularCliente('ana');
    const { id: pedidoId } = feito(t.pedidos.salvar('')).dados;
    const { totalCentavos } = feito(t.pedidos.recuperar(pedidoId)).dados;
    // A total of 1001 splits into 500 on credit and 501 at once, so the part paid at once is never
    // 0.
    const aPrazo = sortear(3) === 0 ? Math.floor(totalCentavos / 2) : 0;
    const forma = (['dinheiro', 'debito', 'pix'] as const)[sortear(3)]!;
    const aVista = totalCentavos - aPrazo;
    if (aPrazo > 0) feito(t.venda.adicionarPagamento({ finalizadoraId: 'prazo', valorCentavos: aPrazo }));
    const troco = forma === 'dinheiro' ? sortear(5000) : 0;
    feito(t.venda.adicionarPagamento({ finalizadoraId: forma, valorCentavos: aVista + troco }));
    feito(await t.venda.finalizar());
    // The change handed over on top of a cash payment goes back to the customer, so it is left out
    // here.
    naMao[forma] += aVista;
    contas.vendas++;
    contas.vendido += totalCentavos;
    return { pedidoId, forma, aVista, aPrazo };
  };

  const devolver = async ({ pedidoId, forma, aVista, aPrazo }: Awaited<ReturnType<typeof vender>>) => {
    // Between 1 centavo and all that was paid at once. The credit part is written off in full and
    // moves no money, so it counts in the value of the return but not in naMao.
    const devolvido = 1 + sortear(aVista);
    const valor = (devolvido + aPrazo) / 100;
    const numero = retaguarda.devolucoes.doTurno.length + 1;
    retaguarda.devolucoes.doTurno.push({ numero, pedidoId, total: false, valor, valorAbatido: aPrazo / 100 });
    await t.pedidos.trazerDevolucoesDoTurno();
    naMao[forma] -= devolvido;
  };

  for (let vez = 0; vez < 40; vez++) {
    const venda = await vender();
    const sorte = sortear(6);
    if (sorte === 0) await devolver(venda);
    // An empty drawer has nothing to withdraw.
    if (sorte === 1 && naMao.dinheiro > 0) {
      const valor = 1 + sortear(naMao.dinheiro);
      feito(await t.caixa.sangria(valor, 'Cofre', '', null, false));
      naMao.dinheiro -= valor;
      contas.retirado += valor;
    }
    if (sorte === 2) {
      const valor = 1 + sortear(20_000);
      feito(await t.caixa.suprimento(valor, 'Reforço', '', false));
      naMao.dinheiro += valor;
      contas.reforcado += valor;
    }
  }

  // The sales total stays as sold; the returns show up in the cash alone.
  expect(t.caixa.resumoDoDia()).toMatchObject({
    dados: {
      quantidadeVendas: contas.vendas,
      totalVendasCentavos: contas.vendido,
      totalSangriasCentavos: contas.retirado,
      totalSuprimentosCentavos: contas.reforcado,
      dinheiroEmCaixaCentavos: naMao.dinheiro,
    },
  });
  // Counts exactly what the books expect, so there is no difference to justify.
  const contados = Object.entries(naMao).map(([finalizadoraId, valorCentavos]) => ({
    finalizadoraId,
    valorCentavos,
  }));
  const { linhas } = feito(await t.caixa.fechar(contados)).dados;
  // The forms were registered under their own keys, so the names of the lines match the keys of
  // naMao. A missing or an extra form fails as well.
  expect(Object.fromEntries(linhas.map(l => [l.finalizadoraNome, l.sistemaCentavos]))).toEqual(naMao);
  t.fechar();
  await retaguarda.fechar();
});
