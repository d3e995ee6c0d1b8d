// @vitest-environment jsdom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react';
import { afterEach, expect, test, vi } from 'vitest';
import type { DadosConexaoLoja, Resposta } from '../../compartilhado/api';
import { criarPrograma } from '../aplicacao/criar-programa';
import { CAIXAS_NA_REDE, comConexao, DO_BALCAO, ligacaoDoBalcao } from '../apoio/conexao';
import { criarPdvFalso, IDENTIDADE, type Roteiro } from '../apoio/pdv-falso';
import { ContextoPrograma } from '../programa/programa';
import { ConexaoLoja } from './conexao-loja';
import { formatarCnpjConexao, textoUltimaSincronizacao } from './resumo-conexao';

// Unmounts what a test rendered, or the role queries of the next one would find its buttons too.
afterEach(cleanup);

/**
 * The key goes to the focused element, as from a real keyboard, so where the focus stands is part
 * of what is tested. The async act lets settled answers reach the screen before the test goes on.
 */
const tecla = (key: string) =>
  act(async () => void fireEvent.keyDown(document.activeElement ?? document.body, { key }));
/**
 * Fails when no element, or more than one, fits the name.
 */
const clicar = (name: string | RegExp, papel = 'button') =>
  act(async () => void fireEvent.click(screen.getByRole(papel, { name })));
const campo = (rotulo: string) => screen.getByLabelText<HTMLInputElement>(rotulo);
/**
 * A change event doesn't move the focus, so the field is focused first; a later Enter then comes
 * from it.
 */
function digitar(rotulo: string, value: string) {
  campo(rotulo).focus();
  fireEvent.change(campo(rotulo), { target: { value } });
}
const botoes = () => screen.queryAllByRole('button').map(botao => botao.textContent);
const resposta = () => document.querySelector('.config-resposta')?.textContent;

/**
 * Opens the panel over a fake back end; the arguments change only parts of the connection data and
 * its answers.
 */
async function abrir(dados: Partial<DadosConexaoLoja> = {}, respostas: Roteiro['conexao'] = {}) {
  const { pdv, chamadas } = criarPdvFalso({
    conexao: comConexao(dados, respostas),
    identidade: { estado: async () => IDENTIDADE, ligacaoBalcao: ligacaoDoBalcao },
  });
  const programa = criarPrograma(pdv);
  const fechar = vi.fn();
  const { unmount } = render(
    <ContextoPrograma value={programa}>
      <ConexaoLoja onFechar={fechar} />
    </ContextoPrograma>,
  );
  // Lets the first reading arrive, so that the tests start from the summary and not from the
  // waiting text.
  await act(async () => {});
  // Gives the inputs of one connection method in the order of its calls; an empty list proves that
  // it wasn't called.
  const feitas = (nome: string) =>
    chamadas.filter(([feita]) => feita === `conexao.${nome}`).map(([, entrada]) => entrada);
  return { programa, fechar, feitas, sair: unmount };
}

/** An answer that comes when the test says so. */
function aguardar<T>() {
  // The promise runs its executor at once, so this is set before the function returns, which the
  // `!` tells the type checker.
  let responder!: (valor: T) => void;
  const promessa = new Promise<T>(resolver => {
    responder = resolver;
  });
  return { pedir: () => promessa, responder: (valor: T) => act(async () => responder(valor)) };
}

test('says what it knows of the company and of the last contact', () => {
  // Only the 14 digits are punctuated; 11 digits come back as they are, and empty and null share
  // one text.
  expect(['12345678000195', '12345678901', '', null].map(formatarCnpjConexao)).toEqual([
    '12.345.678/0001-95',
    '12345678901',
    'Não informado pela retaguarda',
    'Não informado pela retaguarda',
  ]);
  expect(textoUltimaSincronizacao(new Date(Date.now() - 30_000).toISOString())).toMatch(
    /^\d\d\/\d\d\/\d{4}, \d\d:\d\d \(agora mesmo\)$/,
  );
  // A text that isn't a date counts as no synchronization at all.
  expect(textoUltimaSincronizacao('ontem')).toBe('Ainda não sincronizou');
});

test('starts with Windows only where the back end agreed', async () => {
  const { feitas } = await abrir(
    { caixaServidor: true },
    { iniciarComWindows: async () => ({ ok: false, erro: 'O Windows recusou.' }) },
  );
  await clicar(/Iniciar com o Windows/, 'checkbox');
  // The box starts checked, so the click asks for false; after the refusal it has to be checked
  // still.
  expect(feitas('iniciarComWindows')).toEqual([false]);
  expect(resposta()).toBe('O Windows recusou.');
  expect(screen.getByRole<HTMLInputElement>('checkbox').checked).toBe(true);
});

test('tells why the store cannot be changed now, before anything is typed', async () => {
  await abrir({ impedimentos: ['O caixa está aberto.', 'Há 3 registro(s) na fila de envio.'] });
  await clicar('Trocar de loja');
  expect(screen.getAllByRole('listitem').map(item => item.textContent)).toEqual([
    'O caixa está aberto.',
    'Há 3 registro(s) na fila de envio.',
  ]);
  // An impediment leaves no field to fill in and no button to submit, only the ways out.
  expect([screen.queryAllByRole('textbox'), botoes()]).toEqual([[], ['Voltar', 'Fechar (Esc)']]);
  await clicar('Voltar');
  expect(document.activeElement?.textContent).toBe('Trocar de loja');
});

test('changes the store once, and rests until the program opens again', async () => {
  // One answer for each expected attempt; a third call would find none and throw.
  const respostas = [aguardar<Resposta<{ mensagem: string }>>(), aguardar<Resposta<{ mensagem: string }>>()];
  let vez = 0;
  const { feitas, fechar } = await abrir({}, { trocarDeLoja: () => respostas[vez++]!.pedir() });
  await clicar('Trocar de loja');
  digitar('Fiscal ou administrador', 'marcia');
  digitar('Senha dele', '1234');
  digitar('Código de pareamento da outra loja', 'ktr-508');
  await tecla('Enter');
  // The first answer is still pending, so this second Enter must not send another request.
  await tecla('Enter');
  // The pairing code was typed in small letters and is sent in capitals; the address comes from
  // the connection data, not from a field.
  const entrada = {
    fiscal: 'marcia',
    senha: '1234',
    urlRetaguarda: 'https://retaguarda.exemplo.com.br',
    codigo: 'KTR-508',
  };
  expect(feitas('trocarDeLoja')).toEqual([entrada]);

  await respostas[0]!.responder({ ok: false, erro: 'Fiscal ou senha não confere.' });
  expect(resposta()).toBe('Fiscal ou senha não confere.');
  // A refusal empties only the password and puts the focus there, so the second attempt differs
  // from the first in nothing else.
  expect([campo('Senha dele').value, document.activeElement]).toEqual(['', campo('Senha dele')]);
  digitar('Senha dele', '9517');
  await clicar('Trocar de loja');
  await respostas[1]!.responder({ ok: true, dados: { mensagem: 'Ligado. Reabrindo...' } });
  expect(feitas('trocarDeLoja')).toEqual([entrada, { ...entrada, senha: '9517' }]);
  await tecla('Escape');
  // After success Escape closes nothing and no button is left.
  expect([resposta(), botoes(), fechar.mock.calls]).toEqual(['Ligado. Reabrindo...', [], []]);
  // The selector also matches a field disabled through a fieldset around it, which the `disabled`
  // property of the field wouldn't show.
  expect(campo('Código de pareamento da outra loja').matches(':disabled')).toBe(true);
});

test('lets nobody leave while a change is under way, and tells its end also where its panel is gone', async () => {
  const { pedir, responder } = aguardar<Resposta<{ mensagem: string }>>();
  const { programa, fechar, sair } = await abrir({}, { trocarDeLoja: pedir });
  await clicar('Trocar de loja');
  // The first click opened the panel; this one starts the change, whose answer stays pending
  // during the attempts to leave.
  await clicar('Trocar de loja');
  await tecla('Escape');
  await clicar('Voltar');
  await clicar(/^Fechar/);
  await act(() => programa.encerrarSessaoNaTela());
  expect([screen.queryByText('Trocando...') !== null, fechar.mock.calls]).toEqual([true, []]);
  expect(programa.ler().aviso?.texto).toBe('Espere a troca terminar para sair.');
  // With the panel unmounted there is no title to show the answer in, so it has to arrive as a
  // notice of the program.
  sair();
  await responder({ ok: false, erro: 'Código já usado.' });
  expect(programa.ler().aviso).toEqual({ tipo: 'erro', texto: 'Código já usado.' });
});

test('points a counter to the chosen register, or to the computer that was typed', async () => {
  // The answer below reads this variable at each search, so emptying it later changes what the
  // next search finds.
  let naRede = CAIXAS_NA_REDE;
  const { feitas } = await abrir(DO_BALCAO, {
    procurarCaixasDoBalcao: async () => naRede,
    trocarCaixaDoBalcao: async () => ({ ok: false, erro: 'Chave da loja não confere.' }),
  });
  const escolhidos = () => screen.queryAllByRole('option', { selected: true }).map(o => o.textContent);
  const destinos = () => (feitas('trocarCaixaDoBalcao') as { endereco: string }[]).map(e => e.endereco);
  await clicar('Trocar de caixa do balcão');
  // The one in use can't be chosen.
  await clicar(/CAIXA-BALCAO/, 'option');
  expect(escolhidos()).toEqual([]);
  digitar('Senha do fiscal', '1234');
  // Sent with neither a choice nor a typed name, which gives the empty address at the head of the
  // final list.
  await tecla('Enter');

  screen.getByRole('listbox').focus();
  await tecla('ArrowDown');
  await tecla('ArrowDown');
  await tecla('ArrowDown');
  expect(escolhidos()).toEqual(['CAIXA-DEPOSITO192.168.0.31:7410 (caixa servidor)']);
  await clicar('Ligar a este caixa do balcão');

  const computador = 'Ou o nome do computador / IP do caixa do balcão';
  digitar(computador, ' CAIXA-9 ');
  // Typing a name drops the chosen register, and choosing one empties the field, so one
  // destination holds at a time.
  expect(escolhidos()).toEqual([]);
  await clicar('Ligar a este caixa do balcão');
  await clicar(/CAIXA-LOJA2/, 'option');
  expect(campo(computador).value).toBe('');
  await clicar('Ligar a este caixa do balcão');
  // One address for each attempt, in order; the typed name has lost its surrounding spaces.
  expect(destinos()).toEqual(['', '192.168.0.31:7410', 'CAIXA-9', '192.168.0.22:7410']);

  // What a new search doesn't find is no longer chosen.
  naRede = [];
  await clicar('Procurar de novo');
  // The earlier choice was dropped by the empty search, and the submit button has to be disabled.
  await tecla('Enter');
  expect(screen.getByRole('listbox').textContent).toMatch('Nenhum caixa respondeu na rede.');
  expect(screen.getByRole('button', { name: 'Ligar a este caixa do balcão' }).matches(':disabled')).toBe(
    true,
  );
});
