// @vitest-environment jsdom
import { act, fireEvent, screen } from '@testing-library/react';
import { beforeEach, describe, expect, test, vi } from 'vitest';
import type { SituacaoAtualizacao } from '../../compartilhado/api';
import { abrirPagina, pararRelogio, passar, tecla } from '../../testes/apoio/pagina-aberta';
import { FINALIZADORAS, ITENS_DA_VENDA, vendaCom } from '../apoio/dados';
import { ATUALIZACAO_EM_DIA, criarPdvFalso, IDENTIDADE, type Roteiro } from '../apoio/pdv-falso';

// `void` drops what `pararRelogio` returns, because Vitest would run a function returned from
// `beforeEach` as clean-up after the test.
beforeEach(() => void pararRelogio());

/**
 * What `roteiro` names replaces the fake's own answer. The page comes back with `chamadas`, where
 * each entry holds the name of a call followed by its arguments.
 */
async function abrir(roteiro: Roteiro = {}) {
  return abrirPagina(criarPdvFalso(roteiro));
}

describe('start', () => {
  test('repeats a failed reading without holding up the others', async () => {
    // Counts the failures still to come. The first reading compares 1 > 0 and throws; the second
    // compares 0 > 0 and answers.
    let falhas = 1;
    const { chamadas } = await abrir({
      app: {
        info: async () => {
          if (falhas-- > 0) throw new Error('ocupado');
          return (await criarPdvFalso().pdv.app.info()) as never;
        },
      },
      sessao: { atual: async () => null },
    });
    expect(screen.getByText('Carregando o terminal...')).toBeTruthy();
    // The status was asked for although `app.info` had just failed, so the readings do not wait
    // for one another.
    expect(chamadas.map(([nome]) => nome)).toContain('sync.status');
    // The repeated reading falls within these two seconds; with no operator in session it leads to
    // the login, with the focus in the code field.
    await passar(2000);
    expect(screen.getByLabelText('Usuário (código do operador)')).toBe(document.activeElement);
  });

  test('reads neither sale nor session on a terminal without identity', async () => {
    const { chamadas } = await abrir({
      identidade: { estado: async () => ({ ...IDENTIDADE, fase: 'PAREAMENTO', identidade: null }) },
    });
    // The pattern covers three groups of calls by their prefix, so a new call in one of them is
    // caught too.
    expect(chamadas.filter(([nome]) => /^(venda|sessao|liberacao)\./.test(nome))).toEqual([]);
  });
});

describe('login', () => {
  test('keeps only digits in the code, and clears the PIN after a refusal', async () => {
    const { chamadas } = await abrir({
      sessao: { atual: async () => null, login: async () => ({ ok: false, erro: 'PIN incorreto.' }) },
    });
    const codigo = screen.getByLabelText<HTMLInputElement>('Usuário (código do operador)');
    const senha = screen.getByLabelText<HTMLInputElement>('Senha');
    fireEvent.change(codigo, { target: { value: '9z8' } });
    await tecla('Enter');
    // Enter in the code field only moves on to the password; the login is sent by the second
    // Enter.
    expect(document.activeElement).toBe(senha);
    fireEvent.change(senha, { target: { value: '1234' } });
    await tecla('Enter');
    expect(chamadas).toContainEqual(['sessao.login', '98', '1234']);
    expect(screen.getByText('PIN incorreto.')).toBeTruthy();
    // The letter was dropped from '9z8'. After the refusal the code stays and only the PIN has to
    // be typed again.
    expect([codigo.value, senha.value]).toEqual(['98', '']);
    expect(document.activeElement).toBe(codigo);
  });
});

describe('keys of the sale', () => {
  const venda = { estado: async () => vendaCom(ITENS_DA_VENDA) };

  test('offers at F5 a payment form that came back since the sale screen opened', async () => {
    const vazia = { estado: async () => vendaCom([]) };
    const { roteirizar } = await abrir({ venda: vazia, catalogo: { finalizadoras: async () => [] } });
    const lancada = { estado: vendaCom(ITENS_DA_VENDA), itemId: 'item-9', descricao: 'Leite' };
    // The answers change while the page stays open, so the payment forms seen at F5 can only come
    // from a reading made after the sale screen opened.
    roteirizar({
      catalogo: { finalizadoras: async () => FINALIZADORAS, detalheProdutoPorCodigo: async () => null },
      venda: { lancarEntrada: async () => ({ ok: true, dados: lancada }) },
    });
    // An item has to be entered first, because F5 on an empty sale only brings an error.
    fireEvent.change(document.activeElement!, { target: { value: '15' } });
    await tecla('Enter');
    await tecla('F5');
    expect(screen.getByRole('dialog').textContent).toContain('Cartão débito');
  });

  test('cancels only one item while the key is held down', async () => {
    const { chamadas } = await abrir({
      venda: { ...venda, cancelarItem: async () => ({ ok: true, dados: vendaCom([]) }) },
    });
    await tecla('F3');
    // `repeat` is what the browser sets on the key events that a held key goes on sending.
    await tecla('F3', { repeat: true });
    expect(chamadas.filter(([nome]) => nome === 'venda.cancelarItem')).toEqual([
      ['venda.cancelarItem', 'item-9', undefined],
    ]);
  });

  test('covers the screen with the lock, and at the PIN gives it back as it was, with the keys in what opened below', async () => {
    const { roteirizar } = await abrir({
      parametros: { ler: async () => ({ ...PARAMETROS, bloqueioInatividadeMinutos: 1 }) },
    });
    // Half-typed text, left in the field to show that the lock does not discard it.
    fireEvent.change(document.activeElement!, { target: { value: '78' } });
    // Exactly the idle limit of one minute set above.
    await passar(60_000);
    expect(document.querySelector('.moldura-sessao')?.hasAttribute('inert')).toBe(true);
    const aviso = {
      sessaoId: 'caixa-1',
      abertoEm: '',
      dataAbertura: '01/03/2026',
      mensagem: 'Caixa ainda aberto.',
    };
    // Set only after the lock is on, so the dialog opens underneath it during the next minute.
    roteirizar({ caixa: { diaAnterior: async () => aviso } });
    await passar(60_000);
    const senha = screen.getByLabelText(/^Senha de/);
    senha.focus();
    fireEvent.change(senha, { target: { value: '1234' } });
    await tecla('Enter');
    // The focus goes to the dialog that opened meanwhile, not to the sale field that had it before
    // the lock.
    expect(screen.getByRole('dialog').contains(document.activeElement)).toBe(true);
    expect(screen.getByDisplayValue('78')).toBeTruthy();
  });

  test('locks a counter by the idle limit that came with the last load of its catalogue', async () => {
    const { emitir, roteirizar } = await abrir();
    const comLimite = { ...PARAMETROS, bloqueioInatividadeMinutos: 1 };
    roteirizar({ parametros: { ler: async () => comLimite } });
    // The event makes the page read the parameters again; until then it works with those from the
    // start.
    await act(async () => emitir('balcao.aoMudarLoja', { ultimaCargaEm: '2026-03-02T12:00:00Z' }));
    // One minute is enough only under the new limit, as the fake's own limit is five.
    await passar(60_000);
    expect(screen.getByLabelText(/^Senha de/)).toBeTruthy();
  });

  test('gives back what was being typed when an update is put off', async () => {
    const { emitir } = await abrir({ venda });
    fireEvent.change(document.activeElement!, { target: { value: '78' } });
    // `act` lets React finish redrawing before the next check looks at the page.
    const mostrar = (situacao: SituacaoAtualizacao) =>
      act(async () => emitir('atualizacao.aoMudar', { ...ATUALIZACAO_EM_DIA, situacao }));
    await mostrar('APLICANDO');
    expect(screen.getByText('Atualizando o PDV')).toBeTruthy();
    expect(document.querySelector('.moldura-sessao')?.hasAttribute('inert')).toBe(true);
    await mostrar('PRONTA');
    // Checks two things at once: the text survived, and its field has the focus again.
    expect(screen.getByDisplayValue('78')).toBe(document.activeElement);
  });

  test('promises no product that is scanned while the program is about to restart', async () => {
    const { emitir, chamadas } = await abrir({ venda });
    await tecla('F1', { ctrlKey: true });
    await act(async () => emitir('atualizacao.aoMudar', { ...ATUALIZACAO_EM_DIA, situacao: 'APLICANDO' }));
    // The code arrives as a scanner sends it, 13 digits and an Enter as separate key presses, and
    // not as a change of one field.
    for (const key of [...'7891000100103', 'Enter']) await tecla(key);
    expect(document.querySelector('.moldura-aviso')?.textContent).toBe(
      'Atenção O PDV está sendo atualizado: o código 7891000100103 não entrou.',
    );
    expect(chamadas.map(([nome]) => nome)).not.toContain('venda.lancarEntrada');
  });

  test('closes a panel that fails to draw, and leaves the sale as it was', async () => {
    // React logs an error thrown while drawing; this one is expected, so it is kept out of the
    // test output.
    vi.spyOn(console, 'error').mockImplementation(() => {});
    // `null` in place of a list makes the panel throw while it draws.
    await abrir({ venda, pedidos: { listar: async () => null as never } });
    fireEvent.change(document.activeElement!, { target: { value: '789' } });
    await tecla('F10');
    expect(screen.getByText(/A janela parou e foi fechada/)).toBeTruthy();
    expect(screen.getByDisplayValue('789')).toBe(document.activeElement);
    vi.restoreAllMocks();
  });

  test('changes the screen at once when the back office blocks the terminal', async () => {
    const { emitir } = await abrir({ venda });
    // Checked beforehand, so that the `null` below proves the session's screens were removed. The
    // lock and the update only hide them.
    expect(document.querySelector('.moldura-sessao')).toBeTruthy();
    await act(async () => emitir('identidade.aoMudar', { ...IDENTIDADE, fase: 'BLOQUEADO' }));
    expect(document.querySelector('.moldura-sessao')).toBeNull();
  });
});

/**
 * Declared after the tests that use it, which works because their bodies run only once the module
 * has loaded.
 */
const PARAMETROS = { prazoPrimeiroVencimentoDias: 30, prazoIntervaloDias: 30, bloqueioInatividadeMinutos: 5 };
