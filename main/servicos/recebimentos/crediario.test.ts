import { afterAll, afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import type { RecebimentoCaderneta } from '../../../compartilhado/api';
import { esgotarTempo } from '../../../testes/apoio/tempo-limite';
import { montarTerminal, type TerminalDeTeste } from '../../../testes/apoio/venda';
import { iniciarRetaguarda, type Retaguarda } from '../../../testes/retaguarda';
import { ServicoCrediario } from './crediario';

let retaguarda: Retaguarda;
let t: TerminalDeTeste;
let crediario: ServicoCrediario;

beforeAll(async () => {
  retaguarda = await iniciarRetaguarda();
});
afterAll(() => retaguarda.fechar());
beforeEach(() => {
  t = montarTerminal();
  t.forma('Dinheiro', 'DINHEIRO');
  t.cliente('Ana', 0, { codigo: 17, apelido: 'Aninha' });
  crediario = new ServicoCrediario(t.banco, retaguarda.acesso, t.caixa);
  const comum = { descricao: 'Compra', vencimento: '2026-01-10' };
  retaguarda.caderneta.titulos.set('Ana', [
    { ...comum, id: 'a', numero: 7, saldo: 1.5, encargos: 'isento', diasAtraso: '3' },
    { ...comum, id: 'b', numero: '8', saldo: 32.9, encargos: 0.1 },
  ]);
});
afterEach(() => {
  vi.restoreAllMocks();
  retaguarda.semFalhas();
  t.fechar();
});

const recebimento: RecebimentoCaderneta = {
  clienteId: 'Ana',
  clienteNome: 'Ana',
  tituloIds: ['a'],
  valorRecebidoCentavos: 200,
  descontoCentavos: 0,
  pagamentos: [{ finalizadoraId: 'Dinheiro', valorCentavos: 200 }],
  sessaoCaixaId: 'sessao-caixa',
};
const movimentos = () =>
  t.banco.prepare('select tipo, direcao, valor_centavos as v, motivo from movimento_caixa').all();

test('reads what a customer owes, in centavos', async () => {
  expect(await crediario.consultar('Ana')).toEqual({
    clienteId: 'Ana',
    nome: 'Cliente da caderneta',
    documento: null,
    saldoDevedorCentavos: 3450,
    titulos: [
      {
        id: 'a',
        numero: '7',
        descricao: 'Compra',
        vencimento: '2026-01-10',
        saldoCentavos: 150,
        encargosCentavos: 0,
        diasAtraso: 3,
      },
      expect.objectContaining({ numero: '8', saldoCentavos: 3290, encargosCentavos: 10, diasAtraso: 0 }),
    ],
  });
  esgotarTempo(retaguarda, { vezes: 1 });
  expect(await crediario.consultar('Ana')).toEqual({
    erro: 'A retaguarda não respondeu. Sem conexão, o recebimento da caderneta é feito no escritório.',
  });
});

test('settles once, however often it is sent, and puts money and change into the drawer', async () => {
  const comChave = { ...recebimento, chaveIdempotencia: `chave-${Date.now()}` };
  esgotarTempo(retaguarda, { vezes: 1 });
  expect(await crediario.receber(comChave)).toEqual({
    ok: false,
    erro: 'A retaguarda não respondeu. NADA foi gravado: confira com o escritório antes de receber de novo.',
  });
  expect(movimentos()).toEqual([]);
  expect(await crediario.receber(comChave)).toEqual({
    ok: true,
    baixaId: expect.any(String),
    trocoCentavos: 50,
  });
  const motivo = 'Crediário de 17 - Ana (Aninha)';
  expect(movimentos()).toEqual([
    { tipo: 'RECEBIMENTO_TITULO', direcao: 'ENTRADA', v: 200, motivo },
    { tipo: 'TROCO', direcao: 'SAIDA', v: 50, motivo },
  ]);
});

test('takes no page of a public network for a settled debt', async () => {
  retaguarda.falhar({ recusar: { status: 200, corpo: '<html>Entre na rede</html>' } });
  const erro = 'A retaguarda respondeu sem os dados da caderneta.';
  expect(await crediario.consultar('Ana')).toEqual({ erro });
  expect(await crediario.receber(recebimento)).toEqual({ ok: false, erro });
  expect(movimentos()).toEqual([]);
});

test('never calls a settled debt unpaid because of the drawer', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  t.banco.exec(
    `create trigger cheio before insert on movimento_caixa begin select raise(abort, 'cheio'); end`,
  );
  expect(await crediario.receber(recebimento)).toMatchObject({
    ok: true,
    aviso: 'O recebimento foi gravado na retaguarda, mas não entrou na gaveta deste caixa.',
  });
  t.banco.exec(`update sessao_caixa set status = 'FECHADA'`);
  expect(await crediario.receber({ ...recebimento, tituloIds: ['b'] })).toMatchObject({
    ok: true,
    aviso: 'Caixa fechado: recebimento não entra na gaveta',
  });
});
