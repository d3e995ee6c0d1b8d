/*
 * Checks what the note list shows, using a test issuer whose SEFAZ answers are set by each test.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { type EmissaoDeTeste, montarEmissao } from '../../testes/fiscal/emissao';
import { SEM_RESPOSTA } from '../../testes/sefaz/simulado';
import type { Remetente } from './contrato';
import { tratadoresFiscais } from './fiscal';

const JANELA = {} as Remetente;
let e: EmissaoDeTeste;
beforeEach(() => {
  e = montarEmissao();
});
afterEach(() => e.fechar());

test('shows no old refusal of a note that was sent again', async () => {
  const tela = tratadoresFiscais({ ...e, liberacao: { usarAprovacao: () => null } });
  e.sefaz.definirComportamento({ tipo: 'REJEITA', codigo: 778 });
  const { notaId } = await e.vender();
  expect(tela.notas(JANELA, 'TODAS')).toMatchObject([{ status: 'REJEITADA', codigoRejeicao: 778 }]);
  // Replaced after the refusal, so the second sending ends without an answer. The code 778 must
  // then vanish along with its reason.
  e.sefaz.transmitir = async () => SEM_RESPOSTA;
  await tela.reenviar(JANELA, notaId);
  expect(tela.notas(JANELA, 'TODAS')).toMatchObject([
    { status: 'ENVIADA_SEM_RESPOSTA', codigoRejeicao: null, motivoRejeicao: null },
  ]);
});

test('lists a refused and a waiting note however many newer ones there are, and no refused copy of old ones', async () => {
  const tela = tratadoresFiscais({ ...e, liberacao: { usarAprovacao: () => null } });
  const { notaId } = await e.vender();
  // Writes rows straight into the table, which allows old dates and states that a sale would not
  // produce.
  const criar =
    e.banco.prepare(`INSERT INTO nota_fiscal_consumidor (id, venda_id, terminal_id, ambiente, status,
      valor_total_centavos, historico_restaurado, criada_em, atualizada_em)
    VALUES (@id, @id, 't', 'PRODUCAO', @status, 100, @restaurada, @dia, @dia)`);
  const antiga = (id: string, status: string, restaurada = 0) =>
    criar.run({ id, status, restaurada, dia: '2020-01-01' });
  antiga('recusada', 'REJEITADA');
  antiga('em contingência', 'CONTINGENCIA_PENDENTE');
  antiga('autorizada', 'AUTORIZADA');
  antiga('cópia recusada', 'REJEITADA', 1);
  // These 499 and the sale just made fill the 500 newest places. The two old notes still needing
  // attention come on top, which makes 502. The old authorised note and the restored refused copy
  // stay out.
  for (let nota = 1; nota < 500; nota++)
    criar.run({ id: `nova ${nota}`, status: 'AUTORIZADA', restaurada: 0, dia: '2021-01-01' });
  const ids = (await tela.notas(JANELA, 'TODAS')).map(({ id }) => id);
  expect([ids.length, ids[0], ...ids.slice(500)]).toEqual([502, notaId, 'em contingência', 'recusada']);
});
