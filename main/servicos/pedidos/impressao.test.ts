/*
 * Checks what comes out on paper for orders and quotes, and on which printer. Each test gets a
 * fresh shop whose printers are arrays: termica collects thermal texts, paginas the pages for
 * Windows printers and avisos the notices to the operator. The local salvar makes the same order
 * of 1800 cents each time, so the expected totals follow from it. Pages pass through a real
 * background queue, which has to be drained before paginas is looked at.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { montarPedidos, type PedidosDeTeste } from '../../../testes/apoio/pedidos';
import { iniciarRetaguarda } from '../../../testes/retaguarda';
import { gravarConfiguracao } from '../../dados/configuracao';
import { criarFilaDeImpressao } from '../documentos/fila-segundo-plano';
import { bytesTermicaWindows } from '../documentos/pagina/pagina-texto';
import { gravarIdentidade, identidadeDeDesenvolvimento } from '../identidade/identidade';

let t: PedidosDeTeste;
let termica: [documento: string, texto: string][];
let paginas: [html: string, impressora: string][];
let avisos: string[];
/**
 * Set to a text, it makes the Windows printer fail with that reason.
 */
let recusa: string | null;
/**
 * One queue serves all the tests in this file, unlike the arrays, which are renewed before each.
 */
const fila = criarFilaDeImpressao();

beforeEach(() => {
  vi.spyOn(console, 'log').mockReturnValue();
  termica = [];
  paginas = [];
  avisos = [];
  recusa = null;
  t = montarPedidos({
    impressao: { guardar: (...trabalho) => void termica.push(trabalho) },
    impressaoWindows: {
      enfileirarImpressao: fila.enfileirar,
      avisarImpressao: texto => avisos.push(texto),
      imprimirDocumento: async (html, { impressora }) => {
        // Thrown when the queue gets to the job, after imprimir may have answered already.
        if (recusa) throw new Error(recusa);
        paginas.push([html, impressora]);
      },
    },
  });
  t.produto(1, 100);
  t.produto(2, 200);
  t.forma('dinheiro', 'DINHEIRO');
  t.cliente('Maria das Dores', 0, { codigo: 17, apelido: 'Dorinha' });
  t.entrar({ limiteDescontoPctMil: 1000 });
});
afterEach(() => t.fechar());

/** Ten of the first and five of the second product, for R$ 18,00 instead of R$ 20,00. */
function salvar(origem: 'CAIXA' | 'BALCAO'): string {
  // 10 × 100 plus 5 × 200 is 2000 cents; less the discount of 200 it leaves the 1800 that the
  // sales below pay.
  t.venda.lancarEntrada('10*1');
  t.venda.lancarEntrada('5*2');
  t.venda.descontoVendaRateado('VALOR', 200);
  t.venda.vincularCliente('Maria das Dores');
  // The bar parts the text into two printed lines: the first gets "Obs.:" and the address stands
  // on its own.
  const observacao = 'Com cuidado | Entrega em: Rua das Flores, 45';
  const salvo = t.pedidos.salvar(null, { origem, observacao });
  return salvo.ok ? salvo.dados.id : '';
}
/**
 * The settings are changed between prints within one test, so each print has to follow the values
 * of that moment.
 */
const destino = (formato: string, impressora: string) => {
  gravarConfiguracao(t.banco, 'davImpressao', formato);
  gravarConfiguracao(t.banco, 'davImpressora', impressora);
};

test('prints a quote that the cash register can scan', async () => {
  const id = salvar('BALCAO');
  // No destination is set here, and the quote goes to the thermal printer. The answer, the preview
  // and the paper carry the same text.
  expect(await t.pedidos.imprimir(id)).toEqual({ ok: true, dados: { impressao: termica[0]![1] } });
  expect(t.pedidos.visualizar(id)).toEqual({ ok: true, dados: { impressao: termica[0]![1] } });
  expect(termica).toMatchObject([['DAV 1', expect.any(String)]]);
  // Bold marks and ruler lines are dropped, so the comparison is about content and order.
  const linhas = termica[0]![1].replaceAll('<<NEGRITO>>', '').split('\n');
  expect(linhas.filter(linha => !linha.startsWith('---'))).toEqual([
    '<<FONTE_B>>',
    'Cliente: 17 - Maria das Dores (Dorinha)',
    expect.stringMatching(/^It {2}Cód Descrição +Qtd UN Valor Total$/),
    expect.stringMatching(/^001 1 {3}Produto 1 +10 UN {2}1,00 10,00$/),
    expect.stringMatching(/^002 2 {3}Produto 2 +5 UN {2}2,00 10,00$/),
    expect.stringMatching(/^TOTAL DE ITENS +2$/),
    expect.stringMatching(/^SUBTOTAL +R\$ 20,00$/),
    expect.stringMatching(/^DESCONTO +R\$ 2,00$/),
    expect.stringMatching(/^<<GRANDE>>TOTAL +R\$ 18,00$/),
    'VENDEDOR: Joana',
    'PDV: Caixa 1',
    'DAV: 0000000001',
    expect.stringMatching(/^DATA: 02\/03\/2026 {4}HORA: \d\d:00:00$/),
    'Obs.: Com cuidado',
    'Entrega em: Rua das Flores, 45',
    expect.stringMatching(/^ +Apresente este comprovante ao caixa$/),
    expect.stringMatching(/^ +Documento sem valor fiscal$/),
    '<<BARRAS>>9900000000001',
  ]);
  const [tabela] = linhas.filter(linha => linha.startsWith('001'));
  // An item line fills the 64 columns of the small font exactly; a wider one would wrap on paper.
  expect(tabela).toHaveLength(64);
  expect(await t.pedidos.imprimir('outro')).toEqual({ ok: false, erro: 'Pedido não encontrado' });
});

test('prints where quotes go, and answers before the printer does', async () => {
  // Orders and quotes share one numbering, hence Pedido 1 and DAV 2.
  const pedido = salvar('CAIXA');
  const dav = salvar('BALCAO');
  destino('A4', 'Laser');
  // A plain order ignores the quote destination, and naTermica makes a quote ignore it too: no
  // page is made.
  await t.pedidos.imprimir(pedido);
  await t.pedidos.imprimir(dav, { naTermica: true });
  expect([termica.map(([nome]) => nome), paginas]).toEqual([['Pedido 1', 'DAV 2'], []]);
  // [^_]* also runs across line breaks, which a plain dot would not.
  expect(termica[0]![1]).toMatch(/OPERADOR: Joana[^_]*PEDIDO: 0000000001/);

  await t.pedidos.imprimir(dav);
  destino('TERMICA_WINDOWS', 'Balcão');
  await t.pedidos.imprimir(dav);
  // imprimir has returned by now, but the pages may still be waiting their turn.
  await fila.aguardarVazia();
  expect(paginas.map(([, impressora]) => impressora)).toEqual(['Laser', 'Balcão']);
  expect(paginas[0]![0]).toMatch(/DAV - PRÉ-VENDA Nº 2<.*Desconto: R\$ 2,00<.*TOTAL<.*R\$ 18,00</s);
  // The page for a Windows thermal printer carries the receipt's bytes, which are taken out again
  // to find the number.
  expect(bytesTermicaWindows(paginas[1]![0])!.toString('latin1')).toContain('DAV: 0000000002');
  expect([termica.length, avisos]).toEqual([2, []]);

  recusa = 'sem papel';
  await t.pedidos.imprimir(dav);
  // Lets the first failure be reported before the next print, so that the notices come in a known
  // order.
  await fila.aguardarVazia();
  destino('A4', ' ');
  await t.pedidos.imprimir(dav);
  expect(avisos).toEqual([
    'A impressão do DAV 2 não saiu: sem papel. Reimprima pela lista de orçamentos.',
    expect.stringContaining('Nenhuma impressora configurada para dav / orçamento.'),
  ]);
  // Two were there before; the two failed destinations together add a single thermal copy.
  expect(termica).toHaveLength(3);
});

test('prints what was sold on credit at once, without asking the back office what came back of it', async () => {
  t.forma('prazo', 'PRAZO');
  t.cliente('Ana', 2000);
  t.pedidos.recuperar(salvar('BALCAO'));
  t.venda.vincularCliente('Ana');
  t.venda.adicionarPagamento({ finalizadoraId: 'prazo', valorCentavos: 1800 });
  expect(await t.venda.finalizar()).toMatchObject({ ok: true });
  expect(termica.map(([nome]) => nome)).toEqual(['Cupom da venda 1', 'DAV 1']);
  // This register is not paired, so a question about returns would have left a notice, as the next
  // test shows. An empty list proves that none was asked.
  expect(avisos).toEqual([]);
});

test('prints a sold quote again as its cupom, or as a quote less what came back', async () => {
  const retaguarda = await iniciarRetaguarda();
  const id = salvar('BALCAO');
  t.pedidos.recuperar(id);
  t.venda.adicionarPagamento({ finalizadoraId: 'dinheiro', valorCentavos: 1800 });
  expect(await t.venda.finalizar()).toMatchObject({ ok: true });
  expect(await t.pedidos.imprimir(id)).toMatchObject({
    dados: { impressao: expect.stringContaining('CUPOM NÃO FISCAL') },
  });

  // With no destination set the quote lands on the thermal printer, so the newest entry is this
  // print.
  const comoDav = async () => {
    await t.pedidos.imprimir(id, { comoDav: true });
    return termica.at(-1)![1];
  };
  // Not paired yet: the quote still prints, with the full amount, and the operator is told why.
  expect(await comoDav()).toMatch(/TOTAL +R\$ 18,00/);
  expect(avisos).toEqual([
    'Não deu para conferir devoluções na retaguarda (Este caixa precisa estar pareado com a retaguarda para a devolução). O DAV saiu com os valores da venda.',
  ]);
  const { url: urlRetaguarda, token } = retaguarda;
  gravarIdentidade(t.banco, { ...identidadeDeDesenvolvimento(), urlRetaguarda, token });
  // 5000 thousandths are 5 of the 10 units of product 1. What is left is 5 × 1,00 + 5 × 2,00 =
  // 15,00, and the discount shrinks in proportion from 2,00 to 1,50, giving 13,50. The null and
  // the entry without a quantity take nothing off.
  retaguarda.devolucoes.devolvidos = [{ sequencia: 1, quantidadeMilesimos: 5000 }, null, { sequencia: 2 }];
  expect(await comoDav()).toMatch(
    /001 1 +Produto 1 +5 UN[^_]*SUBTOTAL +R\$ 15,00[^_]*DESCONTO +R\$ 1,50[^_]*TOTAL +R\$ 13,50/,
  );
  const venda = t.banco.prepare('SELECT id FROM venda').get() as { id: string };
  expect(retaguarda.chamadas.at(-1)!.corpo).toEqual({
    acao: 'devolvidosDaVenda',
    devolucao: { orcamentoId: id, vendaId: venda.id },
  });
  // Still the one notice from before pairing: an answered question adds none.
  expect(avisos).toHaveLength(1);
  await retaguarda.fechar();
});
