// @vitest-environment jsdom
import { act, fireEvent, screen } from '@testing-library/react';
import { expect, test } from 'vitest';
import type { ConfigRedeComPendencias } from '../../compartilhado/api';
import { abrirPagina, tecla } from '../../testes/apoio/pagina-aberta';
import { comOrcamentos } from '../apoio/orcamentos';
import { criarPdvFalso, type Roteiro } from '../apoio/pdv-falso';

/**
 * Starts from a fake with one installed printer and lays the test's own answers over it before the
 * page opens.
 */
async function abrir(roteiro: Roteiro) {
  const falso = criarPdvFalso({ dav: { impressoras: async () => ['HP LaserJet'] } });
  falso.roteirizar(roteiro);
  return abrirPagina(falso);
}

/**
 * Read once from an untouched fake, as the base that the tests change only in part.
 */
const REDE = await criarPdvFalso().pdv.redeLoja.ler();

/** Opened from the login, where nobody is logged in. */
async function abrirNoLogin(rede: Partial<ConfigRedeComPendencias>, roteiro: Roteiro = {}) {
  // The same object answers both the reading and the saving, so by default a save gives back what
  // was stored.
  const config = { ...REDE, ...rede };
  const aberto = await abrir({
    sessao: { atual: async () => null },
    redeLoja: { ler: async () => config, gravar: async () => ({ ok: true, dados: config }) },
  });
  // Scripted after opening because the answer to `dav.gravar` reads from `aberto`, which does not
  // exist earlier. The test's own `roteiro` is spread last, so a section it names replaces the one
  // written here.
  aberto.roteirizar({
    dav: { gravar: async () => ({ ok: true, dados: await aberto.pdv.dav.ler() }) },
    ...roteiro,
  });
  await tecla('F8');
  return aberto;
}

const digitar = (rotulo: string | RegExp, value: string) => {
  // The login below has fields of the same name.
  const campo = screen.getAllByLabelText<HTMLInputElement>(rotulo).at(-1)!;
  fireEvent.change(campo, { target: { value } });
  // `fireEvent.change` does not move the focus, and the tests go on to press Enter in this field.
  campo.focus();
  return campo;
};
/**
 * Takes the last match, which is the one in the dialog on top. With `vezes` at 2 both clicks fall
 * in one `act` with nothing awaited between them, like an impatient double click.
 */
const clicar = (nome: string | RegExp, vezes = 1) =>
  act(async () => {
    const botao = screen.getAllByRole('button', { name: nome }).at(-1)!;
    for (let i = 0; i < vezes; i++) botao.click();
  });
const resposta = () => document.querySelector('.config-resposta')?.textContent;

test('opens from the quotes only with the password of who is logged in', async () => {
  const { feitas } = await abrir({
    ...comOrcamentos(),
    sessao: {
      atual: criarPdvFalso().pdv.sessao.atual,
      // The refusal uses the exact text that the password screen looks for and rewords.
      conferirPin: async pin =>
        pin === '4862' ? { ok: true, dados: null } : { ok: false, erro: 'PIN incorreto.' },
    },
  });
  await tecla('F3');
  digitar('Senha', '  ');
  await tecla('Enter');
  expect(screen.getByRole('alert').textContent).toBe('Digite a senha do operador.');
  const senha = digitar('Senha', '1111');
  await tecla('Enter');
  expect(screen.getByRole('alert').textContent).toBe('Senha incorreta. A rede da loja não abre.');
  // A refusal empties the field and leaves the focus in it, ready for another try.
  expect([senha.value, document.activeElement]).toEqual(['', senha]);
  digitar('Senha', '4862');
  await tecla('Enter');
  // This register serves the store whatever is chosen.
  expect(screen.getAllByRole('radio')).toHaveLength(1);
  expect(screen.getByRole('radio', { name: /^Caixa do balcão \(servidor da loja\)/ })).toBeTruthy();
  expect(screen.queryByRole('button', { name: 'Testar conexão' })).toBeNull();
  // The blank password is missing from the calls: it was refused on the screen, before any check.
  expect(feitas('sessao.conferirPin')).toEqual([['1111'], ['4862']]);
});

test('asks at the login who changes the role, and stores the print options once that is answered', async () => {
  const { feitas } = await abrirNoLogin(
    {},
    {
      redeLoja: {
        // Both refusals carry `pedeOperador`: the one without an operator brings up the question,
        // and the one with a wrong password keeps it open.
        gravar: async (_, operador) =>
          operador?.pin === '4862'
            ? { ok: true, dados: REDE }
            : { ok: false, erro: operador ? 'Operador ou senha inválidos' : 'Quem?', pedeOperador: true },
      },
    },
  );
  await act(async () => screen.getByRole('radio', { name: /^Balcão/ }).click());
  digitar('Nome do computador ou IP do caixa servidor', 'CAIXA-1');
  digitar('Chave da loja', 'k7m2qx');
  digitar(/^Validade do DAV/, '3x0');
  // Two quick clicks must save only once; the list of calls further down has a single entry
  // without an operator.
  await clicar('Gravar', 2);
  digitar('Usuário (código do operador)', '7');
  digitar('Senha', '1111');
  await tecla('Enter');
  expect(screen.getByRole('alert').textContent).toBe('Operador ou senha inválidos');
  // The print options wait for the network change to be accepted, so nothing of them is stored
  // after a refusal.
  expect(feitas('dav.gravar')).toEqual([]);
  digitar('Senha', '4862');
  await tecla('Enter');
  // The question has closed and the settings dialog is still there with its answer.
  expect(screen.getAllByRole('dialog')).toHaveLength(1);
  expect(resposta()).toBe('Configuração gravada.');
  const entrada = {
    modo: 'BALCAO',
    servidorAtivo: false,
    enderecoServidor: 'CAIXA-1',
    chaveServidor: 'K7M2QX',
  };
  expect(feitas('redeLoja.gravar')).toEqual([
    [entrada, undefined],
    [entrada, { codigo: '7', pin: '1111' }],
    [entrada, { codigo: '7', pin: '4862' }],
  ]);
  // Three tries at the network led to one save of the options. The typed "3x0" lost its letter and
  // arrives as the number 30.
  expect(feitas('dav.gravar')).toMatchObject([[{ validadeDias: 30, perguntarFaturar: 'NUNCA' }]]);
});

test('links a counter again only when its link was changed, and leaves the coupon as it is stored', async () => {
  const { feitas } = await abrirNoLogin(
    {
      modo: 'BALCAO',
      balcaoFixo: true,
      enderecoServidor: 'http://caixa-1:7410',
      chaveServidor: 'K7M2QX',
      nomeBalcao: 'BALCAO-02',
    },
    { identidade: { ligarBalcao: async () => ({ ok: true, dados: { mensagem: 'Ligado. Reabrindo...' } }) } },
  );
  // Nothing was edited, so this save must not link the counter again.
  await clicar('Gravar');
  expect(resposta()).toBe('Configuração gravada.');
  expect(feitas('identidade.ligarBalcao')).toEqual([]);
  // A new counter name alone counts as a changed link, even though the address and key stay the
  // same.
  digitar('Nome deste balcão', 'balcao-03');
  await clicar('Gravar');
  // The program is about to start again.
  await clicar('Gravar');
  expect(resposta()).toBe('Ligado. Reabrindo...');
  expect(feitas('identidade.ligarBalcao')).toEqual([['caixa-1:7410', 'K7M2QX', 'BALCAO-03', undefined]]);
  // In this test the fixed counter changes its link through `identidade.ligarBalcao` and not
  // through the ordinary network save.
  expect(feitas('redeLoja.gravar')).toEqual([]);
  const enviado = feitas('dav.gravar')[0]![0];
  expect(enviado).toMatchObject({ mostrarNaVenda: false, validadeDias: 7, mostrarCopiaDav: true });
  // `arrayContaining` with one matcher holds when at least one key fits, so its negation demands
  // that no key start with "cupom" or "perguntar". Leaving those keys out is what keeps the stored
  // coupon settings untouched.
  expect(Object.keys(enviado as object)).not.toEqual(
    expect.arrayContaining([expect.stringMatching(/^cupom|^perguntar/)]),
  );
});
