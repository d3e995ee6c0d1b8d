/*
 * Checks logins and PIN entries of ServicoSessao against a fresh test database, with the clock
 * standing at 14:00 on a Monday. A test registers operators with `cadastrar` and logs in through
 * `entrar`; `conferirPinDoOperador` needs the session that this opens. Waits pass by moving the
 * faked clock, not by sleeping. Session and wrong-PIN counts live in the service object, so the
 * new one built before each test starts without them.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { abrirBancoDeTeste, type BancoDeTeste } from '../../../testes/apoio/banco';
import { gravarConfiguracao, lerConfiguracao } from '../../dados/configuracao';
import { gerarHashPin } from '../../util/senha';
import { ServicoSessao } from './sessao';

const HASH = gerarHashPin('4862');
/**
 * Months count from 0, so this is 2 March 2026, a Monday: day 1 for `horario`.
 */
const SEGUNDA_AS_14H = new Date(2026, 2, 2, 14, 0);

let teste: BancoDeTeste;
let sessao: ServicoSessao;

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['Date'], now: SEGUNDA_AS_14H });
  teste = abrirBancoDeTeste();
  sessao = new ServicoSessao(teste.banco, 'caixa-1');
});
afterEach(() => {
  teste.fechar();
  vi.useRealTimers();
});

/**
 * `colunas` adds columns or replaces those below; what neither names takes the table's default.
 * The keys go into the SQL as they are, so they must be column names.
 */
function cadastrar(codigo: number, colunas: Record<string, string | number> = {}): void {
  const linha = {
    id: `operador-${codigo}`,
    organizacao_id: 'org',
    nome: `Operador ${codigo}`,
    codigo_operador: codigo,
    pin_hash: HASH,
    atualizado_em: '2026-01-01',
    ...colunas,
  };
  const nomes = Object.keys(linha);
  teste.banco
    .prepare(`insert into usuario_operador (${nomes}) values (${nomes.map(n => `@${n}`)})`)
    .run(linha);
}

/**
 * The second range has no hours and an impossible day: one bad entry must not take the good one
 * with it.
 */
const horario = (diaSemana: number, inicio: string, fim: string) =>
  JSON.stringify([{ diaSemana, inicio, fim }, { diaSemana: 9 }]);

describe('entrar', () => {
  test('gives the operator with the rights of the catalogue', () => {
    // Only a stored 1 grants a right, so the 2 for the drawer comes out false. Nothing is given
    // for cancelling an item: the true expected there is the table's default.
    cadastrar(7, {
      limite_desconto_pct_mil: 500,
      pode_peso_manual: 1,
      pode_abrir_gaveta: 2,
      administrador: 1,
    });
    const permissao = teste.banco.prepare('insert into perfil_permissao values (?, ?, ?, ?, null)');
    permissao.run('a', 'operador-7', 'VENDA_DESCONTO', 1);
    permissao.run('b', 'operador-7', 'CAIXA_SANGRIA', 0);
    permissao.run('c', 'operador-8', 'CAIXA_ABRIR', 1);

    expect(sessao.entrar(7, '4862')).toEqual({
      ok: true,
      dados: {
        operador: {
          id: 'operador-7',
          nome: 'Operador 7',
          codigoOperador: 7,
          limiteDescontoPctMil: 500,
          podeCancelarItem: true,
          podeCancelarNfce: false,
          podeReimprimirNfce: false,
          podePesoManual: true,
          podeAbrirGaveta: false,
          podePrecadastrarPesavel: false,
          podeAlterarPreco: false,
          administrador: true,
        },
        iniciadaEm: SEGUNDA_AS_14H.toISOString(),
        permissoes: ['VENDA_DESCONTO'],
      },
    });
  });

  const INVALIDO = 'Operador ou senha inválidos';
  const OUTRO_CAIXA = 'Seu acesso não está liberado neste caixa. Fale com o responsável.';
  // Null columns leave code 2 unregistered; a null error means that the login succeeds. At 14:00
  // sharp, the range that ends then is over and the one that starts then has begun.
  test.each([
    ['unknown code', null, '4862', INVALIDO],
    ['inactive operator', { ativo: 0 }, '4862', INVALIDO],
    ['another terminal', { terminais_permitidos: 'caixa-2, ,caixa-3' }, '4862', OUTRO_CAIXA],
    ['access rules stay secret without the PIN', { terminais_permitidos: 'caixa-2' }, '1111', INVALIDO],
    [
      'outside the hours',
      { horarios_permitidos: horario(1, '06:00', '14:00') },
      '4862',
      'Seu acesso está liberado segunda das 06:00 às 14:00. Fale com o responsável para mudar o horário.',
    ],
    ['this terminal among others', { terminais_permitidos: 'caixa-2, caixa-1' }, '4862', null],
    ['inside the hours', { horarios_permitidos: horario(1, '14:00', '22:00') }, '4862', null],
    ['unreadable hours', { horarios_permitidos: '[{' }, '4862', null],
  ])('checks a login: %s', (_, colunas, pin, erro) => {
    cadastrar(1);
    // Operator 1 is logged in first, to show that a refused login leaves the running session as it
    // was.
    const antes = sessao.entrar(1, '4862');
    if (colunas) cadastrar(2, colunas);
    const resposta = sessao.entrar(2, pin);
    if (erro) {
      expect(resposta).toEqual({ ok: false, erro });
      expect(antes).toMatchObject({ ok: true, dados: sessao.atual() });
    } else {
      expect(resposta).toMatchObject({ ok: true, dados: { operador: { codigoOperador: 2 } } });
    }
  });

  test.each([
    ['the login', (codigo: string, pin: string) => sessao.entrar(codigo, pin)],
    [
      'the question for the store network',
      (codigo: string, pin: string) => sessao.recusarSemOperador({ codigo, pin }) ?? { ok: true },
    ],
  ])('lets nobody guess PINs at %s: after ten wrong ones a code waits for 30 s', (_, tentar) => {
    cadastrar(1);
    cadastrar(2);
    const espera = (s: number) => ({ ok: false, erro: `Muitas tentativas. Espere ${s} s e tente de novo.` });
    // Nobody has the code 7, and the answers don't tell.
    for (const codigo of ['1', '7']) {
      // "01" and "1" become the same number and share one count. The tenth wrong PIN is still
      // answered like the others; the wait shows at the next try, and even the right PIN doesn't
      // pass it.
      for (let vez = 0; vez < 10; vez++)
        expect(tentar(vez % 2 ? codigo : `0${codigo}`, '0000')).toMatchObject({ ok: false, erro: INVALIDO });
      expect(tentar(codigo, '4862')).toMatchObject(espera(30));
    }
    vi.setSystemTime(SEGUNDA_AS_14H.getTime() + 12_000);
    expect(tentar('01', '4862')).toMatchObject(espera(18));
    // The count is kept per code, so the wait for 1 doesn't hold up 2.
    expect(tentar('2', '4862')).toMatchObject({ ok: true });
    vi.setSystemTime(SEGUNDA_AS_14H.getTime() + 30_000);
    expect(tentar('1', '4862')).toMatchObject({ ok: true });
  });

  test('compares the allowed terminals with the store server on a counter', () => {
    cadastrar(1, { terminais_permitidos: 'caixa-do-balcao' });
    // The terminal's own id is not on the list; the login passes only because the third argument
    // supplies the id to compare.
    const balcao = new ServicoSessao(teste.banco, 'balcao-1', () => 'caixa-do-balcao');
    expect(balcao.entrar(1, '4862').ok).toBe(true);
  });

  test('leaves nothing of a session that some other build stored', () => {
    for (const chave of ['sessaoOperador', 'tokenOperador', 'corTema'])
      gravarConfiguracao(teste.banco, chave, 'x');
    sessao.descartarSessaoPersistida();
    const restou = ['sessaoOperador', 'tokenOperador', 'corTema'].map(c =>
      lerConfiguracao(teste.banco, c, null),
    );
    expect(restou).toEqual([null, null, 'x']);
  });
});

describe('conferirPinDoOperador', () => {
  const tentar = (...pins: string[]) =>
    pins.map(pin => {
      const resposta = sessao.conferirPinDoOperador(pin);
      return resposta.ok ? 'ok' : resposta.erro;
    });
  const ERRADO = 'PIN incorreto.';
  const TRAVOU = 'PIN incorreto. Muitas tentativas: espere 30 s.';

  test('holds for 30 s after five wrong PINs in a row', () => {
    expect(tentar('4862')).toEqual(['Nenhum operador logado neste caixa.']);
    cadastrar(1);
    sessao.entrar(1, '4862');
    // The right PIN clears the count. Otherwise the two errors here and three of the next five
    // would already begin the wait.
    expect(tentar('1', '2', '4862')).toEqual([ERRADO, ERRADO, 'ok']);
    expect(tentar('1', '2', '3', '4', '5')).toEqual([ERRADO, ERRADO, ERRADO, ERRADO, TRAVOU]);
    vi.setSystemTime(SEGUNDA_AS_14H.getTime() + 10_000);
    expect(tentar('4862')).toEqual(['Muitas tentativas. Espere 20 s e tente de novo.']);
    // Nothing is left of the wait at exactly 30 s. The count went back to zero when it began, so
    // four wrong PINs are allowed again.
    vi.setSystemTime(SEGUNDA_AS_14H.getTime() + 30_000);
    expect(tentar('1', '2', '3', '4', '4862')).toEqual([ERRADO, ERRADO, ERRADO, ERRADO, 'ok']);
    // A clock set back doesn't make hours of it.
    expect(tentar('1', '2', '3', '4', '5').at(-1)).toBe(TRAVOU);
    // The wait now ends 3660 s ahead, more than the 30 s it can last, so it is ignored.
    vi.setSystemTime(SEGUNDA_AS_14H.getTime() - 3_600_000);
    expect(tentar('4862')).toEqual(['ok']);
  });

  test('does not uncover the screen for an operator who left the catalogue meanwhile', () => {
    cadastrar(1);
    sessao.entrar(1, '4862');
    // The PIN lookup asks for an active operator and finds no row, which is answered like a wrong
    // PIN.
    teste.banco.prepare('update usuario_operador set ativo = 0').run();
    expect(tentar('4862')).toEqual([ERRADO]);
    expect(sessao.atual()).not.toBeNull();
  });

  test('forgets the hold at logout', () => {
    cadastrar(1);
    sessao.entrar(1, '4862');
    tentar('1', '2', '3', '4', '5');
    sessao.encerrar();
    sessao.entrar(1, '4862');
    expect(tentar('4862')).toEqual(['ok']);
  });
});
