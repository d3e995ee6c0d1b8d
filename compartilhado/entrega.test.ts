/*
 * Checks which delivery input is accepted, how its texts are cleaned, and which event a change of
 * status produces. Refusals come back as a result with a message, so the tests compare whole
 * objects instead of expecting exceptions.
 */
import { describe, expect, test } from 'vitest';
import { normalizarEntrega, podeDesmarcarEntrega, tipoEventoEntrega } from './entrega';

describe('delivery status', () => {
  // Status names are case-sensitive, and a courier made only of whitespace counts as missing.
  test.each([
    [{ situacao: 'em_rota', entregador: 'Zé' }, 'Situação de entrega desconhecida.'],
    [{ situacao: 'EM_ROTA', entregador: ' \n ' }, 'Informe o entregador para marcar "Em rota".'],
  ])('refuses %o', (entrada, erro) => {
    expect(normalizarEntrega(entrada)).toEqual({ ok: false, erro });
  });

  test('trims and shortens what was typed', () => {
    // `José da Silva ` takes 14 characters, so 66 of the x's fit into the limit of 80. The number
    // 42 is not text and becomes null.
    expect(
      normalizarEntrega({
        situacao: 'EM_ROTA',
        entregador: `  José \n da   Silva ${'x'.repeat(100)}`,
        observacao: 42,
        endereco: ' ',
      }),
    ).toEqual({
      ok: true,
      dados: {
        situacao: 'EM_ROTA',
        entregador: `José da Silva ${'x'.repeat(66)}`,
        observacao: null,
        endereco: null,
      },
    });
  });

  test('clears the delivery details when the mark is removed', () => {
    // Details sent along with this status are dropped, not refused.
    const entrada = { situacao: 'SEM_ENTREGA', entregador: 'Zé', observacao: 'portão', endereco: 'Rua A' };
    expect(normalizarEntrega(entrada)).toEqual({
      ok: true,
      dados: { situacao: 'SEM_ENTREGA', entregador: null, observacao: null, endereco: null },
    });
    expect([podeDesmarcarEntrega('NAO_ENTREGUE'), podeDesmarcarEntrega('ENTREGUE')]).toEqual([true, false]);
  });

  test('reports the first mark as a new delivery, and the others as changes', () => {
    expect([
      tipoEventoEntrega('SEM_ENTREGA', 'PENDENTE'),
      tipoEventoEntrega('PENDENTE', 'EM_ROTA'),
      tipoEventoEntrega('PENDENTE', 'SEM_ENTREGA'),
    ]).toEqual(['ENTREGA_DEFINIDA', 'ENTREGA_ALTERADA', 'ENTREGA_ALTERADA']);
  });
});
