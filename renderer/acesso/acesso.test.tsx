// @vitest-environment jsdom
import { act, fireEvent, screen } from '@testing-library/react';
import { beforeEach, describe, expect, test } from 'vitest';
import { abrirPagina, clicar, digitar, pararRelogio, passar, tecla } from '../../testes/apoio/pagina-aberta';
import { ITENS_DA_VENDA, OPERADORA, vendaCom } from '../apoio/dados';
import { criarPdvFalso, IDENTIDADE, type Roteiro, SYNC_EM_DIA } from '../apoio/pdv-falso';
import { ehNomePadraoDoTerminal } from './tela-login';

// Vitest takes a function returned from this hook for a clean-up; `void` makes sure that nothing
// is returned.
beforeEach(() => void pararRelogio());

async function abrir(roteiro: Roteiro) {
  return abrirPagina(criarPdvFalso(roteiro));
}

/**
 * Sets the whole value of a named field in one change, wherever the focus is. Tests that care
 * where the keys land use `digitar`, which names no field.
 */
const escrever = (rotulo: string, value: string) =>
  fireEvent.change(screen.getByLabelText(rotulo), { target: { value } });
const valorDe = (rotulo: string) => screen.getByLabelText<HTMLInputElement>(rotulo).value;

/**
 * Without an open session, the login leads on to the cash opening.
 */
const SEM_CAIXA: Roteiro['caixa'] = { sessaoAberta: async () => null };

describe('login screen', () => {
  test('takes the keys of the login screen over the keyboard map as well', async () => {
    const { feitas } = await abrir({ sessao: { atual: async () => null } });
    await tecla('F1');
    expect(screen.getByRole('dialog', { name: 'Mapa de atalhos' })).toBeTruthy();
    // The map is still open here: F9 has to reach the login screen behind it, and synchronise
    // once.
    await tecla('F9');
    expect(feitas('sync.sincronizarAgora')).toHaveLength(1);
  });

  test('asks for a catalogue until the first one has come', async () => {
    let temCatalogoLocal = false;
    // Reads the variable at each call, so the same fake answers differently once the test has
    // changed it.
    const info = async () => ({ ...(await criarPdvFalso().pdv.app.info()), temCatalogoLocal });
    const { emitir, pdv } = await abrir({ sessao: { atual: async () => null }, app: { info } });
    expect(screen.getByText(/^Terminal sem dados/)).toBeTruthy();
    temCatalogoLocal = true;
    const status = { ...(await pdv.sync.status()), ultimaDescidaEm: '2026-03-02T12:00:00.000Z' };
    // The catalogue has arrived by now, and this event is what tells the page of it.
    await act(async () => emitir('sync.aoMudar', status));
    expect(screen.queryByText(/^Terminal sem dados/)).toBeNull();
  });

  // Each row gives the keys pressed after the Enter that sends the login, and the calls to open
  // the cash that should follow. In the first, the leading Enter is a double press and opens
  // nothing; 1, 5, 0 and Enter then give 150 reais, which is 15000 cents.
  test.each([
    ['the float typed ahead', ['Enter', '1', '5', '0', 'Enter'], [[15_000, '']]],
    ['no second Enter', ['Enter'], []],
    ['no panel asked for', ['F1'], []],
  ])('hands on to the cash opening %s while the login is checked', async (_, teclas, aberturas) => {
    // Replaced when the login is called; until the test runs it, the check stays pending.
    let responder = () => {};
    const login = () =>
      new Promise<{ ok: true; dados: typeof OPERADORA }>(pronto => {
        responder = () => pronto({ ok: true, dados: OPERADORA });
      });
    const { feitas } = await abrir({ caixa: SEM_CAIXA, sessao: { atual: async () => null, login } });
    screen.getByLabelText('Senha').focus();
    // All of these keys fall while the login has no answer yet.
    for (const apertada of ['Enter', ...teclas]) await tecla(apertada);
    await act(async () => responder());
    // Time for the kept keys to be handed on to the next screen.
    await passar(100);
    expect(feitas('caixa.abrir')).toEqual(aberturas);
    // An F1 pressed during the check must not open the keyboard map afterwards either.
    expect(screen.queryByRole('dialog')).toBeNull();
  });

  test('takes the PIN where nobody reads it, also after the Enter of the code was pressed twice', async () => {
    const login = async () => ({ ok: false, erro: 'Senha errada.' }) as const;
    await abrir({ sessao: { atual: async () => null, login } });
    await digitar('2');
    await tecla('Enter');
    // This Enter falls on the still empty password. Were it sent as a login, the refusal would put
    // the focus back on the operator code, and the PIN would be typed there in plain sight.
    await tecla('Enter');
    await digitar('4862');
    expect([valorDe('Usuário (código do operador)'), valorDe('Senha')]).toEqual(['2', '4862']);
  });

  test('opens no cash without its float by the Enter of the login, pressed twice', async () => {
    const { feitas } = await abrir({ caixa: SEM_CAIXA, sessao: { atual: async () => null } });
    screen.getByLabelText('Senha').focus();
    await tecla('Enter');
    await passar(120);
    // Only 120 ms after the first, this still counts as the same press and must not confirm the
    // opening.
    await tecla('Enter');
    expect(feitas('caixa.abrir')).toEqual([]);
    await passar(300);
    // Some 420 ms after the login, an Enter is meant for this screen and opens the cash with a
    // float of 0.
    await tecla('Enter');
    expect(feitas('caixa.abrir')).toEqual([[0, '']]);
  });

  test('lets the operator code be typed over after a refusal', async () => {
    await abrir({
      sessao: { atual: async () => null, login: async () => ({ ok: false, erro: 'Senha errada.' }) },
    });
    const codigo = screen.getByLabelText<HTMLInputElement>('Usuário (código do operador)');
    escrever('Usuário (código do operador)', '12');
    screen.getByLabelText('Senha').focus();
    await tecla('Enter');
    // The selection from 0 to 2 covers the whole "12", so the next digit typed replaces it.
    expect([document.activeElement, codigo.selectionStart, codigo.selectionEnd]).toEqual([codigo, 0, 2]);
  });
});

describe('cash opening', () => {
  // null stands for a refused float. The comma separates the cents, so "7,5" is 750; a dot for the
  // thousands is refused, and so are a negative, a word and an empty field, while zero is a valid
  // float.
  test.each([
    ['-1', null],
    ['cem', null],
    ['', null],
    ['1.987,65', null],
    ['1987,65', 198_765],
    ['7,5', 750],
    ['0', 0],
  ])('checks a float of "%s"', async (texto, centavos) => {
    const { feitas } = await abrir({ caixa: SEM_CAIXA });
    escrever('Fundo de troco (R$)', texto);
    await tecla('Enter');
    expect(feitas('caixa.abrir')).toEqual(centavos === null ? [] : [[centavos, '']]);
    // The message has to appear exactly when nothing was sent: neither a silent refusal nor a
    // warning beside an accepted float passes.
    expect(screen.queryByText('Informe um valor válido para o fundo de troco') !== null).toBe(
      centavos === null,
    );
  });
});

describe('inactivity lock', () => {
  // Locks after one minute; the tests let 65 seconds pass to be beyond it.
  const parado: Roteiro['parametros'] = {
    ler: async () => ({
      prazoPrimeiroVencimentoDias: 30,
      prazoIntervaloDias: 30,
      bloqueioInatividadeMinutos: 1,
    }),
  };
  const SENHA = 'Senha de Joana Ribeiro';

  test('gives back a half-done count, with the focus where it was', async () => {
    await abrir({
      parametros: parado,
      sessao: { conferirPin: async pin => (pin === '1234' ? ACEITO : { ok: false, erro: 'PIN incorreto.' }) },
      caixa: {
        resumoFechamento: async () => ({ ok: false, erro: '' }),
        prepararFechamento: async () => ({
          ok: true,
          dados: {
            sessaoId: 'caixa-1',
            abertoEm: '',
            valorAberturaCentavos: 0,
            quantidadeVendas: 0,
            asCegas: true,
            finalizadoras: [{ finalizadoraId: 'dinheiro', finalizadoraNome: 'Dinheiro' }],
          },
        }),
      },
    });
    await tecla('F10', { ctrlKey: true });
    // The count is left unsent, so it lives only in the page when the lock comes.
    escrever('Dinheiro (R$)', '1284');
    await passar(65_000);
    expect(document.activeElement).toBe(screen.getByLabelText(SENHA));
    escrever(SENHA, '99');
    await tecla('Enter');
    // A refused PIN is also wiped, so that the next attempt starts from an empty field.
    expect([screen.getByText('PIN incorreto.') !== null, valorDe(SENHA)]).toEqual([true, '']);
    // Esc must not lift the lock: the steps below still find its PIN field.
    await tecla('Escape');
    // Pressed by mouse before the PIN, whose digits come next.
    const botao = screen.getByRole('button', { name: 'Enter' });
    // A click fired by the test doesn't move the focus as a real mouse does, so that is done by
    // hand first.
    botao.focus();
    fireEvent.click(botao);
    expect(document.activeElement).toBe(screen.getByLabelText(SENHA));
    escrever(SENHA, '1234');
    await tecla('Enter');
    await act(async () => {});
    expect(screen.queryByLabelText(SENHA)).toBeNull();
    expect(valorDe('Dinheiro (R$)')).toBe('1284');
    // The lock has to remember the field that had the focus, not just keep the page's values.
    expect(document.activeElement).toBe(screen.getByLabelText('Dinheiro (R$)'));
  });

  test('hands on to the sale what is typed while the PIN is checked', async () => {
    let responder = () => {};
    // Stays pending until the test calls `responder`, which leaves time to type during the check.
    const conferirPin = () => new Promise<typeof ACEITO>(pronto => (responder = () => pronto(ACEITO)));
    await abrir({ parametros: parado, sessao: { conferirPin } });
    await passar(65_000);
    escrever(SENHA, '1234');
    screen.getByLabelText(SENHA).focus();
    // The first Enter sends the PIN and the second is a double press, which must get lost. Only
    // "3" and "*" belong to the sale.
    for (const apertada of ['Enter', 'Enter', '3', '*']) await tecla(apertada);
    await act(async () => responder());
    await passar(100);
    expect(valorDe('Entrada de produto')).toBe('3*');
  });

  test('uncovers the screen for another operator only once the logout was accepted', async () => {
    const { roteirizar } = await abrir({
      parametros: parado,
      sessao: { encerrar: async () => ({ ok: false, erro: 'Não foi possível sair agora.' }) },
    });
    await passar(65_000);
    const trocar = () => act(async () => fireEvent.click(screen.getByText('Trocar de operador')));
    await trocar();
    // The same message may stand in more than one place, hence a search that allows several.
    expect(screen.getAllByText('Não foi possível sair agora.').length).toBeGreaterThan(0);
    expect(screen.getByLabelText(SENHA)).toBeTruthy();
    // Changes the answer under the page that is already open, so the second attempt starts from
    // the lock that the refusal left in place.
    roteirizar({ sessao: { encerrar: async () => ACEITO } });
    await trocar();
    expect(screen.getByLabelText('Usuário (código do operador)')).toBeTruthy();
  });
});

/**
 * The tests above can use it although it is declared below them: their bodies run only after the
 * whole module has loaded.
 */
const ACEITO = { ok: true, dados: null } as const;

test('sends the pairing code in capitals, and then only counts down to the restart', async () => {
  const { feitas, roteirizar } = await abrir({
    identidade: {
      estado: async () => ({ ...IDENTIDADE, fase: 'PAREAMENTO', identidade: null }),
      parear: async () => ({ ok: false, erro: 'Código vencido.' }),
    },
  });
  screen.getByLabelText('Endereço da retaguarda').focus();
  // Accepts the suggested address as it stands and moves on to the code.
  await tecla('Enter');
  await digitar('kx7-402');
  await tecla('Enter');
  expect(feitas('identidade.parear')).toEqual([[IDENTIDADE.urlRetaguardaSugerida, 'KX7-402']]);
  expect(screen.getByText('Código vencido.')).toBeTruthy();
  // A refused code stays in its field, with the focus there, so that it can be corrected instead
  // of typed again.
  expect(valorDe('Código de pareamento')).toBe('KX7-402');
  expect(document.activeElement).toBe(screen.getByLabelText('Código de pareamento'));

  roteirizar({ identidade: { parear: async () => ({ ok: true, dados: IDENTIDADE.identidade! }) } });
  await tecla('Enter');
  expect(screen.getByText(/em 3 segundo/)).toBeTruthy();
  // Three times the countdown: it has to stop at 0 and not run into negative seconds.
  await passar(9000);
  expect(screen.getByText(/em 0 segundo/)).toBeTruthy();
});

test('leaves the pairing of a blocked register with Esc, but not while the back office is asked', async () => {
  let responder = () => {};
  const parear = () =>
    new Promise<{ ok: false; erro: string }>(pronto => {
      responder = () => pronto({ ok: false, erro: 'Código vencido.' });
    });
  const estado = async () => ({ ...IDENTIDADE, fase: 'BLOQUEADO' }) as const;
  await abrir({ identidade: { estado, parear } });
  await clicar('Tenho um código de pareamento novo');
  await tecla('Enter');
  // The back office hasn't answered yet, so Esc has to leave the pairing screen where it is.
  await tecla('Escape');
  expect(screen.getByText('Configuração do caixa')).toBeTruthy();
  await act(async () => responder());
  // With the answer in, the same key goes back to the notice of the block.
  await tecla('Escape');
  expect(screen.getByText('Este caixa foi bloqueado')).toBeTruthy();
});

// The last column is the field that a click on the notice should lead to. With items in the sale
// it is not the pairing code: pairing waits until the sale is over.
test.each([
  ['not in the middle of a sale', ITENS_DA_VENDA, 'Código de barras'],
  ['between two sales', [], 'Código de pareamento'],
])('offers to pair a register again that the back office refuses: %s', async (_, itens, campo) => {
  const status = async () => ({ ...SYNC_EM_DIA, situacaoIdentidade: 'TOKEN_RECUSADO' }) as const;
  await abrir({ sync: { status }, venda: { estado: async () => vendaCom(itens) } });
  await clicar(/^Retaguarda não reconheceu este caixa/);
  expect(screen.getByLabelText(campo)).toBeTruthy();
  await tecla('Escape');
  await tecla('F9', { ctrlKey: true });
  // The screen behind Ctrl+F9 follows the same rule as the notice: no button with items in the
  // sale, one without.
  expect(screen.queryAllByRole('button', { name: 'Parear de novo' })).toHaveLength(itens.length > 0 ? 0 : 1);
});

test('asks for the PIN when somebody comes back to a pairing screen that was left open', async () => {
  const status = async () => ({ ...SYNC_EM_DIA, situacaoIdentidade: 'SEM_TOKEN' }) as const;
  await abrir({ sync: { status } });
  await clicar(/^Caixa sem token de pareamento/);
  // No parameters are scripted here, so six minutes have to exceed the lock time that the fake
  // gives by itself.
  await passar(6 * 60_000);
  // Leaving the pairing must end at the PIN, not at an unlocked register.
  await tecla('Escape');
  expect(screen.getByLabelText(/^Senha de /)).toBeTruthy();
});

test('uses the suggested name for a counter without one, and reacts no more once it is linked', async () => {
  const { feitas } = await abrir({
    identidade: {
      estado: async () => ({ ...IDENTIDADE, fase: 'LIGAR_BALCAO', identidade: null }),
      ligacaoBalcao: async () => ({ endereco: '', chave: '', nome: '', nomeSugerido: 'BALCAO-02' }),
      ligarBalcao: async () => ({ ok: true, dados: { mensagem: 'Ligado ao CAIXA-1.' } }),
    },
  });
  for (const texto of ['10.0.0.5', 'k7m2x9']) {
    await digitar(texto);
    await tecla('Enter');
  }
  // The letters only count two more Enters. The name is never typed, so the suggested one is sent;
  // the single call recorded shows that the last Enter no longer links anything.
  for (const _ of 'ab') await tecla('Enter');
  expect(feitas('identidade.ligarBalcao')).toEqual([['10.0.0.5', 'K7M2X9', 'BALCAO-02']]);
  expect(screen.getByText('Ligado ao CAIXA-1.')).toBeTruthy();
});

test('shows the name of the terminal at login only when it says more than the number', () => {
  const nomes = ['CAIXA 03', 'balcao3', 'Balcão 3', 'Caixa 2', 'Caixa Frente'];
  // For terminal 3, capitals, a missing accent or space and a leading zero make no difference.
  // "Caixa 2" is kept because its number is another one.
  expect(nomes.filter(nome => !ehNomePadraoDoTerminal(nome, 3))).toEqual(['Caixa 2', 'Caixa Frente']);
});
