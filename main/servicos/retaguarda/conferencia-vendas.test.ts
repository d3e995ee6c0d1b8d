/*
 * Sells through a real test terminal, then checks which sales are listed for the back office and
 * how a lost one gets into the outbox again. The tests share the terminal `t` and the clock
 * `agora`; both are made anew before each test, and a test moves time on by assigning `agora`. A
 * sale passes from `vender` into the outbox, where `confirmarTudo` marks its events as sent. Only
 * from then on does `enfileirarVendasAusentes` take the sale for lost, so the order of these calls
 * decides the counts.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { montarTerminal, type TerminalDeTeste } from '../../../testes/apoio/venda';
import { vendaVazia } from '../venda';
import {
  enfileirarVendasAusentes,
  JANELA_CONFERENCIA_VENDAS_MS,
  listarVendasFinalizadasRecentes,
} from './conferencia-vendas';

let t: TerminalDeTeste;
let agora: Date;

beforeEach(() => {
  agora = new Date('2026-03-02T12:00:00.000Z');
  // Passed as a function, so that a later assignment to `agora` reaches the terminal too.
  t = montarTerminal({ agora: () => agora });
  t.produto(1, 1000);
  t.pesavel(2, 2000, 55);
  t.forma('Dinheiro', 'DINHEIRO');
  t.forma('Prazo', 'PRAZO', { prazo_dias: 30, parcelas: 2, intervalo_dias: 15 });
  t.cliente('Ana', 1_000_000);
});
afterEach(() => t.fechar());

/**
 * 3 × 1000 plus 0.5 × 2000, less the discount of 50, is 3950: two payments of 2000 cover it, one
 * would not.
 */
async function vender(...formas: string[]): Promise<string> {
  t.venda.lancarEntrada('3*1');
  t.venda.lancarEntrada('0,5*2');
  t.venda.descontoItemValor(t.venda.estado().ultimoItemId!, 50);
  t.venda.vincularCliente('Ana');
  for (const finalizadoraId of formas) t.venda.adicionarPagamento({ finalizadoraId, valorCentavos: 2000 });
  const resposta = await t.venda.finalizar();
  if (!resposta.ok) throw new Error(resposta.erro);
  return resposta.dados.vendaId;
}
const eventos = () => t.fila.proximoLote().map(({ tipo, payload }) => [tipo, payload] as [string, never]);
const confirmarTudo = () => t.fila.marcarEnviados(t.fila.proximoLote().map(({ idEvento }) => idEvento));
/**
 * Only the id is read when a sale is put back, so any local number will do.
 */
const referencia = (id: string) => ({ id, numeroLocal: 0 });

test('rebuilds a lost sale as it was sent, with the order that it came from', async () => {
  t.inserir('pedido_salvo', {
    id: 'dav',
    numero: 42,
    terminal_origem_id: 'balcao',
    operador_id: 'vendedor-1',
    itens_json: '{}',
    total_centavos: 0,
    em_uso_por_terminal_id: 'terminal',
    origem: 'BALCAO',
    criado_em: '',
  });
  t.venda.substituirEstado({ ...vendaVazia(), origemPedidoId: 'dav', origemPedidoNumero: 42 });
  const id = await vender('Prazo', 'Dinheiro');
  // Has to be read before `confirmarTudo`, while the events still wait.
  const enviados = eventos();
  // The same sale twice: once it is queued its id joins those that wait, so the second reference
  // adds nothing and counts as nothing.
  const ausentes = [referencia(id), referencia(id)];
  expect(await enfileirarVendasAusentes(t.banco, t.fila, ausentes)).toEqual({
    vendas: 0,
    pedidos: 0,
    ignoradas: 0,
  });

  confirmarTudo();
  expect(await enfileirarVendasAusentes(t.banco, t.fila, ausentes)).toEqual({
    vendas: 1,
    pedidos: 1,
    ignoradas: 0,
  });
  // The stock is the one thing that the sale itself has changed.
  const semEstoque = (lista: unknown) => JSON.stringify(lista).replace(/"estoqueMilesimos":-?\d+/g, '');
  // Compared as text, so the order of the events counts as well: the one of the order before the
  // one of its sale.
  expect(semEstoque(eventos())).toBe(semEstoque(enviados));
});

test('asks only about sales that should be in the back office', async () => {
  const antiga = await vender('Dinheiro', 'Dinheiro');
  agora = new Date(agora.getTime() + 1);
  const demonstracao = await vender('Dinheiro', 'Dinheiro');
  t.banco
    .prepare(`UPDATE fila_envio SET status = 'QUARENTENA' WHERE payload ->> '$.id' = ?`)
    .run(demonstracao);
  // Awaited one after the other, these get the local numbers 3, 4 and 5, all in the same
  // millisecond.
  const [recente, cancelada, restaurada] = [
    await vender('Dinheiro', 'Dinheiro'),
    await vender('Dinheiro', 'Dinheiro'),
    await vender('Dinheiro', 'Dinheiro'),
  ];
  t.banco.prepare(`UPDATE venda SET status = 'CANCELADA' WHERE id = ?`).run(cancelada);
  t.banco.prepare('UPDATE venda SET historico_restaurado = 1 WHERE id = ?').run(restaurada);
  const fim = agora.getTime() + JANELA_CONFERENCIA_VENDAS_MS;
  // The window now begins exactly when `recente` was sold, which still counts; `antiga` is 1 ms
  // too old. One millisecond earlier, in the next check, both are in.
  expect(listarVendasFinalizadasRecentes(t.banco, fim)).toEqual([{ id: recente, numeroLocal: 3 }]);
  expect(listarVendasFinalizadasRecentes(t.banco, fim - 1).map(({ id }) => id)).toEqual([antiga, recente]);

  confirmarTudo();
  // With every item cancelled nothing is left to rebuild this sale from.
  t.banco.prepare('UPDATE venda_item SET cancelado = 1 WHERE venda_id = ?').run(antiga);
  t.fila.enfileirar('VENDA_FINALIZADA', {});
  // Everything else is sent or in quarantine by now, so this spoils just the event added above. It
  // must be skipped without stopping the search for ids that wait.
  t.banco.exec(`UPDATE fila_envio SET payload = '{' WHERE status = 'PENDENTE'`);
  // Only `recente` can be rebuilt. The four ignored are the sale without items, the cancelled one,
  // the restored one and an id that no sale has.
  expect(
    await enfileirarVendasAusentes(
      t.banco,
      t.fila,
      [antiga, recente, cancelada, restaurada, 'x'].map(referencia),
    ),
  ).toEqual({ vendas: 1, pedidos: 0, ignoradas: 4 });
});
