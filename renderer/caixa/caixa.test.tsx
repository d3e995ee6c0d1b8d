// @vitest-environment jsdom
import { act, fireEvent, render, screen } from '@testing-library/react';
import { describe, expect, test, vi } from 'vitest';
import type {
  FiltroFechamentos,
  PreparoFechamento,
  Resposta,
  ResultadoFechamento,
  ResumoComMovimentos,
} from '../../compartilhado/api';
import { MOTIVO_VALE } from '../../compartilhado/movimento-caixa';
import { abrirPagina, clicar, pararRelogio, passar, tecla } from '../../testes/apoio/pagina-aberta';
import { criarPdvFalso, type Roteiro } from '../apoio/pdv-falso';
import { QuadroDoResumo } from './quadro-resumo';
import { funcionarioDaObservacao, movimentoContem } from './textos';

/**
 * Whatever the script leaves out is up to the fake. The page returned gives `feitas`, which lists
 * the arguments of the calls made under a name, one array for each call.
 */
async function abrir(roteiro: Roteiro) {
  return abrirPagina(criarPdvFalso(roteiro));
}

/**
 * Replaces the whole value in one change event, not key by key. The async act lets promises that
 * are already settled update the page before the next step.
 */
const escrever = (rotulo: string, value: string) =>
  act(async () => {
    fireEvent.change(screen.getByLabelText(rotulo), { target: { value } });
  });
/** An answer that the test gives when it wants. */
function adiada<T>() {
  // The `!` is sound because a Promise runs its executor at once: the function is assigned before
  // `adiada` returns.
  let responder!: (valor: T) => void;
  const promessa = new Promise<T>(resolver => {
    responder = resolver;
  });
  // Answering inside act applies the state updates that follow, so the test can look at the page
  // right after awaiting it.
  return { promessa, responder: (valor: T) => act(async () => responder(valor)) };
}

describe('cash movement', () => {
  const FUNCIONARIO = { id: 'c1', codigo: 412, nome: 'Rogério Antunes', cpfCnpj: null };
  // Entries passed by a test win, because they are spread last. By default the withdrawal is
  // refused, which keeps the dialog open for the checks after it.
  const roteiro = (caixa: Roteiro['caixa'] = {}): Roteiro => ({
    caixa: {
      movimentos: async () => [],
      contasDestino: async () => ({ contas: ['Cofre'], daTesouraria: false }),
      motivosMovimento: async tipo =>
        tipo === 'SANGRIA' ? [MOTIVO_VALE, 'Depósito no cofre'] : ['Fundo de troco'],
      // Answers with the stored list, as the page would get it back, with duplicates removed.
      definirMotivosMovimento: async (_, motivos) => [...new Set(motivos)],
      sangria: async () => ({ ok: false, erro: 'Sem dinheiro.' }),
      ...caixa,
    },
    catalogo: { buscarClientes: async () => [FUNCIONARIO as never] },
  });
  const abrirRetirada = () => tecla('F3', { ctrlKey: true });

  test('sends the employee of an advance, and keeps everything typed after a refusal', async () => {
    const { feitas } = await abrir(roteiro());
    await abrirRetirada();
    // The amount is checked before the employee: with both missing, the first refusal names the
    // amount, and the second comes once it is filled.
    await tecla('F5');
    expect(screen.getByRole('alert').textContent).toBe('Informe um valor válido');
    await escrever('Valor (R$)', '10');
    await tecla('F5');
    expect(screen.getByRole('alert').textContent).toBe('Pesquise e escolha o funcionário do vale');

    await escrever('Funcionário (obrigatório no vale)', 'rog');
    await tecla('Enter');
    // The list has not answered this text yet: Enter asks at once, and one answer leaves no doubt.
    await tecla('Enter');
    expect(screen.queryByRole('dialog', { name: 'Pesquisar funcionário' })).toBeNull();
    expect(document.activeElement).toBe(screen.getByLabelText('Valor (R$)'));

    // Focus is on the amount by now, and Enter there confirms. The typed "10" leaves as 1000
    // centavos, and the employee goes both as text in the note and as the id "c1".
    await tecla('Enter');
    expect(feitas('caixa.sangria')).toEqual([
      [1000, MOTIVO_VALE, 'Funcionário: Rogério Antunes', undefined, true, 'c1', 'Cofre'],
    ]);
    expect(screen.getByRole('alert').textContent).toBe('Sem dinheiro.');
    // Still there to be read, and typed over by the next key.
    const valor = screen.getByLabelText<HTMLInputElement>('Valor (R$)');
    // Puts the caret at the end with nothing selected, so the selection from 0 to 2 found below
    // can come only from the refusal.
    valor.setSelectionRange(2, 2);
    await tecla('F5');
    expect([valor.value, valor.selectionStart, valor.selectionEnd]).toEqual(['10', 0, 2]);
  });

  test('takes F5 and F6 in the employee search as well', async () => {
    await abrir(roteiro());
    await abrirRetirada();
    await escrever('Valor (R$)', '10');
    await clicar('Pesquisar');
    // Pressed with the search open, F5 still confirms the movement, whose own check then asks for
    // the employee.
    await tecla('F5');
    expect(screen.getByRole('alert').textContent).toBe('Pesquise e escolha o funcionário do vale');
    await clicar('Pesquisar');
    // F6 closes the search and empties the amount typed before it.
    await tecla('F6');
    expect(screen.queryByRole('dialog', { name: 'Pesquisar funcionário' })).toBeNull();
    expect(screen.getByLabelText<HTMLInputElement>('Valor (R$)').value).toBe('');
  });

  test('records the movement once, and lets a refusal be read that an Esc too soon has put away', async () => {
    const { promessa, responder } = adiada<Resposta<never>>();
    // The answer stays pending, so the keys below all fall while the first request is on its way.
    // The second F5 and the Enter must not send another.
    const { feitas } = await abrir(roteiro({ sangria: () => promessa }));
    await abrirRetirada();
    await escrever('Motivo da retirada', 'Depósito no cofre');
    await escrever('Valor (R$)', '150,00');
    await tecla('F5');
    await tecla('F5');
    await tecla('Enter');
    await tecla('Escape');
    expect(feitas('caixa.sangria')).toHaveLength(1);
    await responder({ ok: false, erro: 'Gaveta ocupada.' });
    await vi.waitFor(() => expect(screen.queryByRole('dialog')).toBeNull());
    // With the dialog gone there is no place for its alert, so the refusal has to turn up in the
    // status line of the page.
    expect(screen.getByRole('status').textContent).toBe('Erro Gaveta ocupada.');
  });

  test('records the account also when the treasury tells its accounts after the confirmation', async () => {
    const { promessa, responder } = adiada<{ contas: string[]; daTesouraria: boolean }>();
    const { feitas } = await abrir(roteiro({ contasDestino: () => promessa }));
    await abrirRetirada();
    // Until the accounts arrive it isn't known whether the treasury owns them, and the button
    // stays disabled.
    expect(screen.getByRole('button', { name: 'Cadastrar conta' })).toHaveProperty('disabled', true);
    await escrever('Motivo da retirada', 'Depósito no cofre');
    await escrever('Valor (R$)', '150,00');
    // Confirmed while the accounts are still unknown. The request must end up carrying the first
    // one that arrives, "Cofre da loja", as its last argument.
    await tecla('F5');
    await responder({ contas: ['Cofre da loja', 'Banco'], daTesouraria: true });
    expect(feitas('caixa.sangria').map(pedido => pedido.at(-1))).toEqual(['Cofre da loja']);
  });

  test('keeps late reasons of the other type out of the list', async () => {
    const { promessa, responder } = adiada<string[]>();
    // Reasons for SANGRIA wait, those for SUPRIMENTO come at once, so the answers arrive in the
    // reverse order of the questions.
    await abrir(
      roteiro({ motivosMovimento: tipo => (tipo === 'SANGRIA' ? promessa : Promise.resolve(['Cofre'])) }),
    );
    await abrirRetirada();
    await escrever('Tipo de movimento', 'SUPRIMENTO');
    // This answer belongs to the type that was left. If it were taken, the select would lose
    // "Cofre".
    await responder([MOTIVO_VALE]);
    expect(screen.getByLabelText<HTMLSelectElement>('Origem').value).toBe('Cofre');
  });

  test('stores a new reason, and selects it', async () => {
    const { feitas } = await abrir(roteiro());
    await abrirRetirada();
    await clicar('Cadastrar motivo');
    // The spaces around the text must not be stored. The call carries the whole list with the new
    // reason at its end, not the new one alone.
    await escrever('Motivo da retirada', '  Pagar entrega ');
    await tecla('Enter');
    expect(feitas('caixa.definirMotivosMovimento')).toEqual([
      ['SANGRIA', [MOTIVO_VALE, 'Depósito no cofre', 'Pagar entrega']],
    ]);
    const motivo = screen.getByLabelText<HTMLSelectElement>('Motivo da retirada');
    expect([motivo.value, document.activeElement]).toEqual(['Pagar entrega', motivo]);
  });

  test('finds a movement by the text that its line shows', () => {
    const vale = { numeroDocumento: 12, motivo: MOTIVO_VALE, observacao: null, valorCentavos: 150_000 };
    // The filter works on what the row shows: number 12 is found as "000012" and 150000 centavos
    // as "1.500,00". Case and outer spaces don't count, as " VALE" shows.
    expect([' VALE', '000012', '1.500,00', 'cofre'].map(filtro => movimentoContem(vale, filtro))).toEqual([
      true,
      true,
      true,
      false,
    ]);
    // The name ends at the full stop, where a remark may follow. A note without the "Funcionário:"
    // prefix, or no note, gives a dash.
    expect(
      ['Funcionário: Ana Sá. Desconta em março', 'Funcionário: Ana Sá', 'Troco', null].map(
        funcionarioDaObservacao,
      ),
    ).toEqual(['Ana Sá', 'Ana Sá', '-', '-']);
  });
});

describe('closing', () => {
  const RESUMO = { porForma: [], abertoEm: '', fechamentoEm: '', operadorNome: 'Joana' } as never;
  // A blind count carries neither the expected amounts nor the tolerance. The keys are left out
  // altogether rather than set to undefined.
  const preparo = (asCegas: boolean): PreparoFechamento => ({
    sessaoId: 'caixa-1',
    abertoEm: '2026-03-02T08:05:00',
    valorAberturaCentavos: 0,
    quantidadeVendas: 1,
    asCegas,
    finalizadoras: [
      {
        finalizadoraId: 'dinheiro',
        finalizadoraNome: 'Dinheiro',
        ...(!asCegas && { esperadoCentavos: 2790 }),
      },
      { finalizadoraId: 'pix', finalizadoraNome: 'PIX', ...(!asCegas && { esperadoCentavos: 500 }) },
    ],
    ...(!asCegas && { toleranciaCentavos: 500 }),
  });
  // The default summary is a refusal with an empty message, and the default closing is refused for
  // want of a justification. Tests that need a summary on screen override the first.
  const roteiro = (asCegas: boolean, caixa: Roteiro['caixa'] = {}): Roteiro => ({
    caixa: {
      prepararFechamento: async () => ({ ok: true, dados: preparo(asCegas) }),
      resumoFechamento: async () => ({ ok: false, erro: '' }),
      fechar: async () => ({ ok: false, erro: 'Informe a justificativa da diferença.' }),
      ...caixa,
    },
  });
  const abrirFechamento = () => tecla('F10', { ctrlKey: true });

  test('moves through the fields at Enter without sending, and keeps the count after a refusal', async () => {
    const { feitas } = await abrir(roteiro(true));
    await abrirFechamento();
    await escrever('Dinheiro (R$)', '27,90');
    await tecla('Enter');
    expect(document.activeElement).toBe(screen.getByLabelText('PIX (R$)'));
    await tecla('Enter');
    // Enter walks on until it reaches the button and stops there: arriving on it must not press
    // it.
    await tecla('Enter');
    expect(feitas('caixa.fechar')).toEqual([]);
    expect(document.activeElement?.textContent).toBe('Confirmar e revelar comparativo');

    await clicar('Confirmar e revelar comparativo');
    // The PIX field was left empty and goes as 0, so a form without a count is still sent. The
    // empty string is the justification.
    expect(feitas('caixa.fechar')).toEqual([
      [
        [
          { finalizadoraId: 'dinheiro', valorCentavos: 2790 },
          { finalizadoraId: 'pix', valorCentavos: 0 },
        ],
        '',
      ],
    ]);
    expect(screen.getByRole('alert').textContent).toBe('Informe a justificativa da diferença.');
    expect(screen.getByLabelText<HTMLInputElement>('Dinheiro (R$)').value).toBe('27,90');
  });

  // Each row gives the answer to the closing and the title of the dialog that must still be open
  // afterwards. A total of -500 centavos reads "R$ -5,00".
  test.each<[string, Resposta<ResultadoFechamento>, string]>([
    [
      'result',
      { ok: true, dados: { linhas: [], quebraTotalCentavos: -500, impressao: '' } },
      'Caixa fechado | quebra R$ -5,00',
    ],
    ['refusal', { ok: false, erro: 'Informe a justificativa.' }, 'Fechamento de caixa'],
  ])('keeps its %s from the keys that were pressed while it closed', async (_, resposta, titulo) => {
    pararRelogio();
    const { promessa, responder } = adiada<Resposta<ResultadoFechamento>>();
    await abrir(roteiro(true, { fechar: () => promessa }));
    await abrirFechamento();
    await clicar('Confirmar e revelar comparativo');
    // These keys fall while the closing has no answer yet. Were they kept and replayed, the Escape
    // or an Enter could dismiss the result before it was read.
    for (const key of ['Enter', 'Escape', '7', 'Enter']) await tecla(key);
    await responder(resposta);
    await passar(1000);
    expect(screen.getByRole('dialog').getAttribute('aria-label')).toBe(titulo);
  });

  test('refuses counted money that it cannot read, rather than take it as zero', async () => {
    const { feitas } = await abrir(roteiro(true));
    await abrirFechamento();
    await escrever('PIX (R$)', '1.234,56');
    await clicar('Confirmar e revelar comparativo');
    // The check runs before the request, so one unreadable field holds back the whole closing. The
    // message quotes the text as typed and the focus goes to that field.
    expect(feitas('caixa.fechar')).toEqual([]);
    expect(screen.getByRole('alert').textContent).toMatch(/^O valor de PIX não foi entendido: "1\.234,56"\./);
    expect(document.activeElement).toBe(screen.getByLabelText('PIX (R$)'));
  });

  test('follows a count that is not blind with the difference', async () => {
    await abrir(roteiro(false));
    await abrirFechamento();
    // The label of a count that isn't blind also holds the expected amount, and a string passed to
    // getByLabelText has to match the label's whole text.
    const dinheiro = 'Dinheiro (R$)sistema R$ 27,90';
    // Nothing has been typed yet and there is no difference: the fields start out with the
    // expected amounts.
    const vistas: (string | null)[] = [screen.getByText('Sem diferença.').textContent];
    // Against 2790 expected, 2290 is short by 500, just the tolerance, and passes. 2289 is short
    // by 501 and needs a justification. An empty field counts as zero, short by the full 2790.
    for (const contado of ['22,90', '22,89', '']) {
      await escrever(dinheiro, contado);
      vistas.push(screen.getByText(/^Diferença de/).textContent);
    }
    expect(vistas).toEqual([
      'Sem diferença.',
      'Diferença de R$ -5,00. Dentro da tolerância de R$ 5,00.',
      'Diferença de R$ -5,01. Acima da tolerância de R$ 5,00: informe a justificativa.',
      'Diferença de R$ -27,90. Acima da tolerância de R$ 5,00: informe a justificativa.',
    ]);
  });

  test('closes at the next try with what is expected by then, when a return came in the meantime', async () => {
    // Read anew at each call of prepararFechamento, so changing it later plays a return made while
    // the closing is open.
    let esperadoCentavos = 2790;
    const { feitas } = await abrir(
      roteiro(false, {
        resumoFechamento: async () => ({ ok: true, dados: RESUMO }),
        prepararFechamento: async () => {
          const { finalizadoras, ...resto } = preparo(false);
          const [dinheiro] = finalizadoras;
          return { ok: true, dados: { ...resto, finalizadoras: [{ ...dinheiro!, esperadoCentavos }] } };
        },
      }),
    );
    await abrirFechamento();
    // The form already holds 2790, which the first try sends and gets refused. The second sends
    // 1790 without anything typed, so the expected amount was fetched again in between.
    esperadoCentavos = 1790;
    await clicar('Fechar caixa');
    await clicar('Fechar caixa');
    expect(feitas('caixa.fechar').map(([contados]) => contados)).toEqual([
      [{ finalizadoraId: 'dinheiro', valorCentavos: 2790 }],
      [{ finalizadoraId: 'dinheiro', valorCentavos: 1790 }],
    ]);
  });

  test('leaves nothing of a form that was renamed during the shift in the summary of another', () => {
    const resumo = (...nomes: string[]) => {
      // The id is the first four letters, so "Visa" and "Visa crédito" share one on purpose. Rows
      // keyed by id alone would have duplicate keys, and React may then leave an old row behind at
      // the rerender.
      const porForma = nomes.map(nome => ({
        finalizadoraId: nome.slice(0, 4),
        nome,
        quantidade: 1,
        valorCentavos: 1,
        percentual: 50,
      }));
      return <QuadroDoResumo resumo={{ abertoEm: '', fechamentoEm: '', porForma } as never} />;
    };
    const { rerender } = render(resumo('Visa', 'Visa crédito'));
    rerender(resumo('PIX', 'Visa débito'));
    expect(screen.getAllByText(/^Visa/).map(({ textContent }) => textContent)).toEqual(['Visa débito']);
  });

  test('tells that the print failed, and keeps the summary open', async () => {
    await abrir(
      roteiro(true, {
        resumoFechamento: async () => ({ ok: true, dados: RESUMO }),
        // A rejected promise, unlike an answer with ok false, brings no message for the operator:
        // the page shows its own text and "spooler" stays out of it.
        imprimirResumoFechamento: () => Promise.reject(new Error('spooler')),
      }),
    );
    await abrirFechamento();
    await clicar('Imprimir');
    expect(screen.getByRole('status').textContent).toBe('Não foi possível imprimir o resumo.');
  });

  test('keeps the open session on screen when an earlier one arrives after its search was closed', async () => {
    const { promessa, responder } = adiada<Resposta<ResumoComMovimentos>>();
    const { feitas } = await abrir(
      roteiro(true, {
        // Asked without an id it gives the open session at once; asked for an earlier one it waits
        // until the test answers.
        resumoFechamento: async id => (id ? promessa : { ok: true, dados: RESUMO }),
        consultarFechamentos: async () => ({
          ok: true,
          dados: {
            operadores: [],
            fechamentos: [
              { id: 's1', abertoEm: '', fechadoEm: '', operadorNome: 'Carlos', totalVendasCentavos: 1 },
            ],
          },
        }),
      }),
    );
    await abrirFechamento();
    await clicar('Caixas anteriores');
    // There is no 31 February, so this date must not start a query. The two expected below are the
    // one with the date the search opens with and the one for the 28th.
    await escrever('Data até', '31022026');
    await escrever('Data até', '28022026');
    expect(
      feitas('caixa.consultarFechamentos').map(([filtro]) => (filtro as FiltroFechamentos).dataAte),
    ).toEqual([expect.any(String), '2026-02-28']);
    // One digit more than a full date begins a new one, so just the "1" remains in the field.
    await escrever('Data até', '28/02/20261');
    expect(screen.getByLabelText<HTMLInputElement>('Data até').value).toBe('1');
    await clicar('Ir para a lista');
    await tecla('Enter');
    expect(feitas('caixa.resumoFechamento')).toEqual([[], ['s1']]);
    // Closes the search while "s1" is still on its way. The late answer must then be dropped, or
    // the screen would switch to the session of Carlos.
    await tecla('Escape');
    await responder({ ok: true, dados: RESUMO });
    expect(screen.queryByText(/^Visualizando caixa anterior/)).toBeNull();
    expect(screen.getByRole('button', { name: 'Fechar caixa' })).toBeTruthy();
  });
});

test('opens the summary of the day with the PIN of the supervisor, and clears it at each refusal', async () => {
  const { feitas } = await abrir({
    caixa: { resumoDoDia: async () => ({ ok: false, erro: 'Senha incorreta.' }) },
  });
  await tecla('F5', { ctrlKey: true });
  expect(screen.getByLabelText<HTMLInputElement>(/^Usuário do fiscal/).value).toBe('Marcos Vieira');
  await tecla('Enter');
  // The letter is dropped and the digits are cut to six: "12a34567" becomes "123456".
  await escrever('Senha do fiscal', '12a34567');
  await tecla('Enter');
  expect(feitas('caixa.resumoDoDia')).toEqual([['Marcos Vieira', '123456']]);
  expect(screen.getByRole('alert').textContent).toBe('Senha incorreta.');
  // The name can stay, but the PIN has to be typed again after a refusal.
  expect(screen.getByLabelText<HTMLInputElement>('Senha do fiscal').value).toBe('');
});
