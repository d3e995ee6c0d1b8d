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
  e.sefaz.transmitir = async () => SEM_RESPOSTA;
  await tela.reenviar(JANELA, notaId);
  expect(tela.notas(JANELA, 'TODAS')).toMatchObject([
    { status: 'ENVIADA_SEM_RESPOSTA', codigoRejeicao: null, motivoRejeicao: null },
  ]);
});
