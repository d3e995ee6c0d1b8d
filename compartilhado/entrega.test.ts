import { describe, expect, it } from 'vitest';
import { normalizarEntrega, podeDesmarcarEntrega, tipoEventoEntrega } from './entrega';

describe('marcação da entrega', () => {
  it.each([
    [{ situacao: 'em_rota', entregador: 'Zé' }, 'Situação de entrega desconhecida.'],
    [{ situacao: 'EM_ROTA', entregador: ' \n ' }, 'Informe o entregador para marcar "Em rota".'],
  ])('recusa %o', (entrada, erro) => {
    expect(normalizarEntrega(entrada)).toEqual({ ok: false, erro });
  });

  it('limpa e corta o que foi digitado', () => {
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

  it('desmarcar apaga os dados da entrega', () => {
    const entrada = { situacao: 'SEM_ENTREGA', entregador: 'Zé', observacao: 'portão', endereco: 'Rua A' };
    expect(normalizarEntrega(entrada)).toEqual({
      ok: true,
      dados: { situacao: 'SEM_ENTREGA', entregador: null, observacao: null, endereco: null },
    });
    expect([podeDesmarcarEntrega('NAO_ENTREGUE'), podeDesmarcarEntrega('ENTREGUE')]).toEqual([true, false]);
  });

  it('só a primeira marcação define a entrega; as outras a alteram', () => {
    expect([
      tipoEventoEntrega('SEM_ENTREGA', 'PENDENTE'),
      tipoEventoEntrega('PENDENTE', 'EM_ROTA'),
      tipoEventoEntrega('PENDENTE', 'SEM_ENTREGA'),
    ]).toEqual(['ENTREGA_DEFINIDA', 'ENTREGA_ALTERADA', 'ENTREGA_ALTERADA']);
  });
});
