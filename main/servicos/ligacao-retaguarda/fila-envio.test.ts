/*
 * Exercises the upload queue on a database opened anew for each test. Events go in through
 * `enfileirar`, get marked as an upload would mark them, and are read back with `proximoLote`,
 * where order and local numbers matter most.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { abrirBancoDeTeste, type BancoDeTeste } from '../../../testes/apoio/banco';
import { emTransacao } from '../../dados/conexao';
import { ServicoFilaEnvio } from './fila-envio';

let teste: BancoDeTeste;
let fila: ServicoFilaEnvio;

beforeEach(() => {
  teste = abrirBancoDeTeste();
  fila = new ServicoFilaEnvio(teste.banco, 'org', 'disp');
});
afterEach(() => teste.fechar());

const sequencias = (tamanho?: number) => fila.proximoLote(tamanho).map(e => e.sequenciaLocal);

test('sends an event as its producer wrote it', () => {
  const idEvento = fila.enfileirar('VENDA_FINALIZADA', { total: 1990, itens: [{ nome: 'Pão' }] });
  expect(fila.proximoLote()).toEqual([
    {
      idEvento,
      dispositivoId: 'disp',
      organizacaoId: 'org',
      tipo: 'VENDA_FINALIZADA',
      sequenciaLocal: 1,
      criadoEm: expect.stringMatching(/^\d{4}-\d\d-\d\dT\d\d:\d\d:\d\d\.\d{3}Z$/),
      payload: { total: 1990, itens: [{ nome: 'Pão' }] },
    },
  ]);
});

test('drops the event and the number of a fact that is undone', () => {
  fila.enfileirar('CAIXA_ABERTO', {});
  expect(() =>
    emTransacao(teste.banco, () => {
      // The event is queued within the outer transaction, so the error after it undoes both the
      // row and the counter's step. That is why the next event gets number 2, with no gap.
      fila.enfileirar('VENDA_FINALIZADA', {});
      throw new Error('disco cheio');
    }),
  ).toThrow('disco cheio');
  fila.enfileirar('CAIXA_FECHADO', {});
  expect(fila.proximoLote().map(e => [e.sequenciaLocal, e.tipo])).toEqual([
    [1, 'CAIXA_ABERTO'],
    [2, 'CAIXA_FECHADO'],
  ]);
});

test('keeps the event and the other listeners going when one listener fails', () => {
  const avisos: string[] = [];
  // Registered first, so its failure comes before the working listener has had its turn.
  fila.aoEnfileirar(() => {
    throw new Error('quebrado');
  });
  const sair = fila.aoEnfileirar(() => avisos.push('aviso'));
  fila.enfileirar('PEDIDO_SALVO', {});
  sair();
  // Leaving twice must do no harm: the second call no longer finds the listener, and removing at
  // position -1 would take out the last one left.
  sair();
  fila.enfileirar('PEDIDO_SALVO', {});
  expect({ avisos, total: fila.totalPendentes() }).toEqual({ avisos: ['aviso'], total: 2 });
});

test('sends refused events again in their place, accepted and quarantined ones never', () => {
  const ids = Array.from({ length: 5 }, () => fila.enfileirar('MOVIMENTO_CAIXA', {}));
  fila.marcarErro([ids[1]!, ids[2]!], 'primeira');
  fila.marcarErro([ids[1]!], 'Sessão desconhecida');
  // An unknown id matches no row and is ignored, and the empty list below returns before any SQL.
  // The third event goes from refused to sent: its error is cleared, but its one attempt stays
  // counted.
  fila.marcarEnviados([ids[0]!, ids[2]!, 'desconhecido']);
  fila.marcarEnviados([]);
  teste.banco.prepare(`UPDATE fila_envio SET status = 'QUARENTENA' WHERE id_evento = ?`).run(ids[3]);

  // Of the numbers 1 to 5, 1 and 3 were sent and 4 is in quarantine. Number 2, refused twice,
  // still comes before 5.
  expect(sequencias()).toEqual([2, 5]);
  expect(sequencias(1)).toEqual([2]);
  expect(fila.pendentesPorTipo()).toEqual([{ tipo: 'MOVIMENTO_CAIXA', quantidade: 2 }]);
  expect(
    teste.banco
      .prepare(
        'SELECT status, tentativas, erro, enviado_em IS NOT NULL AS enviado FROM fila_envio ORDER BY sequencia_local LIMIT 3',
      )
      .all(),
  ).toEqual([
    { status: 'ENVIADO', tentativas: 0, erro: null, enviado: 1 },
    { status: 'ERRO', tentativas: 2, erro: 'Sessão desconhecida', enviado: 0 },
    { status: 'ENVIADO', tentativas: 1, erro: null, enviado: 1 },
  ]);
});
