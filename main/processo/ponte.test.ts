/*
 * Loads the page's script into a separate VM context and lets it talk to a real bridge that has
 * the sale handlers registered. Requests and answers cross only as JSON text, so the two sides
 * share no objects. The tests compare the sale that the page puts together with the one that the
 * register holds, after single calls, a reload and overlapping requests.
 */
import { runInNewContext } from 'node:vm';
import { afterEach, beforeEach, expect, test } from 'vitest';
import type { ApiPdv, EstadoVenda } from '../../compartilhado/api';
import { montarTerminal, type TerminalDeTeste } from '../../testes/apoio/venda';
import { registrarFamilia } from '../ipc/contrato';
import { PEDIR, SCRIPT_DA_PONTE } from '../ipc/pagina';
import { tratadoresDaVenda } from '../ipc/venda';
import { criarPonte, type PonteDaJanela } from './ponte';

let t: TerminalDeTeste;
let ponte: PonteDaJanela;
beforeEach(() => {
  t = montarTerminal();
  ponte = criarPonte({ corDaBarra: () => {}, impressoras: async () => [] });
  const identidade = { revogado: () => false };
  const pedidos = { aguardarLiberacao: async () => {}, avisarServidor: async () => {} };
  registrarFamilia(ponte, 'venda', tratadoresDaVenda({ venda: t.venda, identidade, pedidos }));
  for (let codigo = 1; codigo <= 30; codigo++) t.produto(codigo, codigo * 100);
});
afterEach(() => t.fechar());

/** A page as loaded anew, which sees only what travels as text. */
function carregarPagina() {
  const tamanhos: number[] = [];
  const janela: Record<string, unknown> = {
    async [PEDIR](pedido: unknown) {
      // Both directions go through text, so a reference kept by either side can't hide a missing
      // item. The length of each answer is noted for the size check.
      const texto = JSON.stringify(await ponte.atender(JSON.parse(JSON.stringify(pedido))));
      tamanhos.push(texto.length);
      return JSON.parse(texto);
    },
  };
  // As in a page that is not framed, window and top are the global object itself.
  janela.window = janela;
  janela.top = janela;
  runInNewContext(SCRIPT_DA_PONTE, janela);
  return { venda: (janela.pdv as ApiPdv).venda, tamanhos };
}

const igualAoCaixa = (estado: EstadoVenda) =>
  expect(JSON.parse(JSON.stringify(estado))).toEqual(JSON.parse(JSON.stringify(t.venda.estado())));

test('sends a page only the items that it does not hold, and shows it the whole sale', async () => {
  const { venda, tamanhos } = carregarPagina();
  for (let codigo = 1; codigo <= 30; codigo++) {
    const resposta = await venda.lancarEntrada(String(codigo));
    if (!resposta.ok) throw new Error(resposta.erro);
    igualAoCaixa(resposta.dados.estado);
  }
  // Without the page's memory the last answer is over ten times the first.
  expect(tamanhos.at(-1)).toBeLessThan(2 * tamanhos[0]!);

  const primeiro = t.venda.estado().itens[0]!.id;
  // The awaits inside the array run in order: the cancellation is answered before the discount is
  // sent.
  for (const resposta of [await venda.cancelarItem(primeiro), await venda.descontoVendaRateado('VALOR', 7)]) {
    if (!resposta.ok) throw new Error(resposta.erro);
  }
  igualAoCaixa(await venda.estado());
});

test('sends everything after a reload, and to requests that overlap', async () => {
  const antiga = carregarPagina().venda;
  await antiga.lancarEntrada('1');
  const { venda } = carregarPagina();
  igualAoCaixa(await venda.estado());

  // Sent without waiting for one another, so no answer may build on items from an answer that the
  // page has yet to receive.
  const juntas = ['2', '3', '4'].map(codigo => venda.lancarEntrada(codigo));
  const itens = (await Promise.all(juntas)).map(r => r.ok && r.dados.estado.itens.map(i => i.codigoProduto));
  expect(itens).toEqual([
    [1, 2],
    [1, 2, 3],
    [1, 2, 3, 4],
  ]);
  igualAoCaixa(await venda.estado());
});
