// @vitest-environment jsdom
import { act, render, screen, within } from '@testing-library/react';
import { beforeEach, describe, expect, test } from 'vitest';
import type { EntradaPagamento, EstadoVenda } from '../../compartilhado/api';
import { pagar, pegarForma } from '../../testes/apoio/pagamento-aberto';
import { digitar, pararRelogio, passar, tecla } from '../../testes/apoio/pagina-aberta';
import { criarPrograma } from '../aplicacao/criar-programa';
import { CLIENTE_NA_VENDA, FINALIZADORAS, ITENS_DA_VENDA, pagamento, vendaCom } from '../apoio/dados';
import { criarPdvFalso } from '../apoio/pdv-falso';
import { vendaQueRecebe } from '../apoio/venda-que-recebe';
import { ContextoPrograma } from '../programa/programa';
import { TelaFinalizacao } from './tela-finalizacao';

// The braces-free `void` drops whatever pararRelogio returns, because vitest would wait for a
// returned promise and run a returned function as cleanup.
beforeEach(() => void pararRelogio());

/**
 * getByLabelText throws unless exactly one field matches, so each lookup also checks that the
 * field is on the screen.
 */
const campo = (nome: string | RegExp) => screen.getByLabelText<HTMLInputElement>(nome);

describe('change', () => {
  test('shows the change of what was paid, and closes the sale only once while Enter is held down', async () => {
    // The scripted finalizar always refuses, so the sale isn't over after the first try and a
    // second call from the held key would show in the count.
    const { adicionados, de } = await pagar({
      ...vendaQueRecebe(),
      venda: { ...vendaQueRecebe().venda, finalizar: async () => ({ ok: false, erro: 'Sem papel.' }) },
    });
    // Enter on the untouched number field already takes a form, so the next number typed is an
    // amount.
    await tecla('Enter');
    await digitar('200');
    await tecla('Enter');
    const janela = within(screen.getByRole('dialog', { name: 'Finalização da venda' }));
    // 200,00 handed over for a sale of 187,43 leaves 12,57.
    expect(janela.getByText('12,57')).toBeTruthy();

    // One cent below the total is the nearest amount that must be refused, for a single press as
    // well as for a held key.
    await digitar('187,42');
    expect(janela.getByText('O valor pago é menor que o valor da venda.')).toBeTruthy();
    await tecla('Enter');
    await tecla('Enter', { repeat: true });
    expect(adicionados()).toEqual([]);

    await digitar('190');
    expect(janela.getByText('2,57')).toBeTruthy();
    await tecla('Enter');
    await tecla('Enter', { repeat: true });
    // The payment counts only for what the sale costs, 18_743. The 19_000 handed over travels
    // beside it, and the difference is the 2,57 shown above.
    expect(adicionados()).toMatchObject([{ valorCentavos: 18_743, valorRecebidoCentavos: 19_000 }]);
    expect(de('venda.finalizar')).toHaveLength(1);
  });

  test('takes the exact amount without the panel, and closes the sale at the next Enter', async () => {
    const { adicionados, de } = await pagar();
    await tecla('Enter');
    await tecla('Enter');
    expect(adicionados()).toHaveLength(1);
    // Focus has moved from the amount to the confirm button, which is why a plain Enter is enough
    // to close the sale.
    expect(document.activeElement?.textContent).toBe('Confirmar venda (F8/F10)');
    await tecla('Enter');
    expect(de('venda.finalizar')).toHaveLength(1);
  });
});

describe('while something is being written', () => {
  test('lets no key touch the sale that is being closed', async () => {
    // Replaced by the promise's own resolver as soon as finalizar is called. Until the test calls
    // it, the sale stays in the middle of being closed.
    let responder = (_: { ok: false; erro: string }) => {};
    // One payment of 18_743 covers the whole sale, so F10 can close it without anything being
    // entered first.
    const inicial = { pagamentos: [pagamento({ valorCentavos: 18_743 })] };
    const roteiro = vendaQueRecebe({ inicial });
    const { de } = await pagar({
      ...roteiro,
      venda: { ...roteiro.venda, finalizar: () => new Promise(r => (responder = r)) },
    });
    await tecla('F10');
    expect(screen.getByText('Finalizando...')).toBeTruthy();
    // These keys would otherwise close again, alter, remove or leave. After all of them there must
    // still be one call to finalizar, none to removerPagamento, and the same dialog.
    for (const key of ['F10', 'F8', 'Enter', 'F5', 'F6', 'Delete', 'Escape', 'F9']) await tecla(key);
    expect([de('venda.finalizar').length, de('venda.removerPagamento').length]).toEqual([1, 0]);
    expect(screen.getByRole('dialog', { name: 'Formas de pagamento' })).toBeTruthy();

    await act(async () => responder({ ok: false, erro: 'Sem papel.' }));
    expect(screen.getByText('Sem papel.')).toBeTruthy();
    // The failed answer has to give the keyboard back, or the cashier would be stuck: the same F6
    // that was ignored a moment ago now removes the payment.
    await tecla('F6');
    expect(de('venda.removerPagamento')).toHaveLength(1);
  });

  test('enters a payment once at a second Enter, and keeps what is typed meanwhile for the next one', async () => {
    // Collects one resolver for each call of adicionarPagamento, so the test decides when each
    // write ends: the first belongs to the debit payment, the second to the cash.
    const soltar: (() => void)[] = [];
    const roteiro = vendaQueRecebe();
    const { adicionados } = await pagar({
      ...roteiro,
      venda: {
        ...roteiro.venda,
        // The scripted sale takes the payment only after the release, so until then the screen
        // still works with the old remainder.
        async adicionarPagamento(entrada) {
          await new Promise<void>(r => soltar.push(r));
          return roteiro.venda!.adicionarPagamento!(entrada);
        },
      },
    });
    await pegarForma(2);
    await digitar('50');
    // All of this arrives while the first write is pending. The first Enter enters 50,00, the
    // second must be swallowed, then 1 and Enter take cash, and 2, 0 and Enter give it 20,00.
    for (const key of ['Enter', 'Enter', '1', 'Enter', '2', '0', 'Enter']) await tecla(key);
    await act(async () => soltar[0]!());
    // The clock stands still in these tests, so anything that waits on a timer runs only when it
    // is moved on by hand.
    await passar(100);
    expect(adicionados()).toMatchObject([
      { finalizadoraId: FINALIZADORAS[1]!.id, valorCentavos: 5000 },
      { finalizadoraId: FINALIZADORAS[0]!.id, valorCentavos: 2000 },
    ]);
    // Lets the second write finish too, so that no promise is left hanging when the test ends.
    await act(async () => soltar[1]!());
  });
});

describe('keys', () => {
  test('take no form again at one more Enter after a part payment: the next number is a form', async () => {
    const { adicionados } = await pagar();
    await pegarForma(2);
    await digitar('50');
    await tecla('Enter');
    await passar(200);
    // If this Enter took a form, the 1 that follows would land in the amount instead of choosing
    // cash.
    await tecla('Enter');
    await pegarForma(1);
    await digitar('20');
    await tecla('Enter');
    expect(adicionados()).toMatchObject([
      { finalizadoraId: 'debito', valorCentavos: 5000 },
      { finalizadoraId: 'dinheiro', valorCentavos: 2000 },
    ]);
  });

  test('lead from the NSU on to the authorisation that is asked for too', async () => {
    // Every form asks for both numbers here, so it doesn't matter which one is taken below.
    const finalizadoras = FINALIZADORAS.map(forma => ({ ...forma, exigeNsu: true, exigeAutorizacao: true }));
    // Null accepts the payment. Anything short of both numbers is refused, which leaves the fields
    // open for the next step.
    const recusar = ({ nsu, autorizacao }: EntradaPagamento) =>
      nsu && autorizacao ? null : ({ ok: false, erro: 'Faltam dados do comprovante.' } as const);
    const { adicionados } = await pagar(vendaQueRecebe({ finalizadoras, recusar }));
    await pegarForma(2);
    // Only the NSU gets its focus from the test. The loop types into whatever is focused, so A9
    // reaches the authorisation only if Enter led there.
    act(() => campo(/^NSU/).focus());
    // Without the NSU there is nothing to lead on from.
    for (const texto of ['', '004518', 'A9']) {
      await digitar(texto);
      await tecla('Enter');
    }
    // Looks at the last attempt, since earlier ones may have been made and refused with a number
    // missing.
    expect(adicionados().at(-1)).toMatchObject({ nsu: '004518', autorizacao: 'A9' });
  });

  test('starts another number at a digit outside the fields, and keeps one typed inside', async () => {
    await pagar();
    await tecla('Enter');
    // Typed inside the amount, the digit belongs to the amount and the focus stays.
    await tecla('3');
    expect(document.activeElement).toBe(campo('Valor'));
    // A button takes no text, so the same digit pressed there must begin a new form number.
    screen.getByText('Cancelar').closest('button')!.focus();
    await tecla('3');
    expect([campo('Nº').value, document.activeElement]).toEqual(['3', campo('Nº')]);
    // With the old form dropped there is nothing to give an amount for until the new number is
    // confirmed.
    expect(campo('Valor').disabled).toBe(true);
  });

  test('never confirms a paid sale for a cashier who types another form', async () => {
    const { de } = await pagar();
    // The amount is already filled in with the whole remainder, so one Enter pays the sale and
    // puts the focus on the confirm button.
    await pegarForma(4);
    await tecla('Enter');
    expect(document.activeElement?.textContent).toContain('Confirmar');
    // The 1 moves the focus from the confirm button to the number field. Both Enters then belong
    // to that number, and neither may close the sale.
    for (const key of ['1', 'Enter', 'Enter']) await tecla(key);
    await passar(100);
    expect(screen.getByText(/^A venda já está totalmente paga/)).toBeTruthy();
    expect([document.activeElement, de('venda.finalizar')]).toEqual([campo('Nº'), []]);
    // Emptying the number withdraws the wish for another form. Enter then only leads back to the
    // confirm button, and closing takes a further one.
    await digitar('');
    await tecla('Enter');
    expect(document.activeElement?.textContent).toContain('Confirmar');
  });

  test('drops the form at Escape, and leaves the screen only at the next one', async () => {
    await pagar();
    await tecla('Enter');
    await tecla('Escape');
    // The first Escape gives up just the form, and the number field is ready for another.
    expect(document.activeElement).toBe(campo('Nº'));
    await tecla('Escape');
    expect(screen.queryByRole('dialog', { name: 'Formas de pagamento' })).toBeNull();
  });

  // The charge id is what marks a payment as already paid at the bank, which F5 must refuse to
  // alter.
  const pixNoBanco = pagamento({ cobrancaPixId: 'cobranca-1', parcelas: 1 });
  // Each row holds the key, what the sale starts with and the message. An empty start leaves all
  // of 187,43 open, and `antiga` is an id that none of the forms has.
  test.each([
    ['F10', {}, 'Falta receber R$ 187,43. Complete as formas de pagamento.'],
    ['F8', {}, 'Falta receber R$ 187,43. Digite o número da forma de pagamento.'],
    ['F7', {}, 'Escolha primeiro a forma que vai parcelar.'],
    ['F5', {}, 'Nenhuma forma lançada para alterar.'],
    ['F6', {}, 'Nenhuma forma lançada para excluir.'],
    [
      'F5',
      { pagamentos: [pixNoBanco] },
      'PIX já pago no banco não se altera. Exclua (F6) só se for estornar.',
    ],
    [
      'F5',
      { pagamentos: [pagamento({ finalizadoraId: 'antiga' })] },
      'A forma desta parcela não está mais no caixa. Exclua com F6.',
    ],
  ])('explains why %s with %o is not possible', async (key, inicial: Partial<EstadoVenda>, texto) => {
    await pagar(vendaQueRecebe({ inicial }));
    await tecla(key);
    expect(screen.getByText(texto)).toBeTruthy();
  });

  test('puts the payment back into the fields at F5', async () => {
    await pagar(vendaQueRecebe({ inicial: { pagamentos: [pagamento()] } }));
    await tecla('F5');
    // Both the amount and the instalments of the entered payment come back, not just the form.
    expect([campo('Valor').value, campo(/^Parcelas/).value]).toEqual(['100,00', '2']);
  });
});

describe('panels over the screen', () => {
  const nada = async () => {};
  const programa = criarPrograma(criarPdvFalso().pdv);
  // Builds the screen anew from the sale and the paused flag, so the test plays the parent through
  // rerender. onAdicionar answers with a text, which the screen shows as the refusal.
  const mostrar = (parte: Partial<EstadoVenda> = {}, pausada = false) => (
    <ContextoPrograma value={programa}>
      <TelaFinalizacao
        estado={vendaCom(ITENS_DA_VENDA, parte)}
        finalizadoras={FINALIZADORAS}
        formaSugeridaId={null}
        parcelasSugeridas={null}
        intervaloDiasSugerido={null}
        onAdicionar={async () => 'Limite insuficiente.'}
        onRemover={nada}
        onFinalizar={nada}
        onVoltar={nada}
        onPedirCliente={nada}
        pixPagos={[]}
        onPixPago={nada}
        pausada={pausada}
        finalizando={false}
        prazoPrimeiroVencimentoDias={30}
        prazoIntervaloDias={30}
      />
    </ContextoPrograma>
  );

  test('waits for the customer of a debt, and tells what is missing when none was added', async () => {
    const { rerender } = render(mostrar());
    await pegarForma(6);
    // Pausing and resuming is all the screen sees of a panel that opened above it. Whether a
    // customer was added shows only in the sale it gets afterwards.
    rerender(mostrar({}, true));
    rerender(mostrar());
    expect(screen.getByText('Prazo (crediário) precisa de cliente. Aperte F2 para incluir.')).toBeTruthy();
    await pegarForma(6);
    rerender(mostrar({}, true));
    rerender(mostrar(CLIENTE_NA_VENDA));
    // With the customer present the form is taken without being asked for again, and the amount is
    // next.
    expect(document.activeElement).toBe(campo('Valor'));
  });

  test('clears form and refusal once the supervisor has released the payment', async () => {
    const { rerender } = render(mostrar(CLIENTE_NA_VENDA));
    await pegarForma(6);
    await tecla('F8');
    expect(screen.getByText('Limite insuficiente.')).toBeTruthy();
    rerender(mostrar(CLIENTE_NA_VENDA, true));
    // The payment arrives with the sale, not through onAdicionar, which refuses everything here.
    // It covers the full 18_743, so the old refusal must go and confirming is what remains.
    rerender(mostrar({ ...CLIENTE_NA_VENDA, pagamentos: [pagamento({ valorCentavos: 18_743 })] }));
    expect(screen.queryByText('Limite insuficiente.')).toBeNull();
    expect(document.activeElement?.textContent).toBe('Confirmar venda (F8/F10)');
  });
});

describe('the lines agreed on a quote', () => {
  // Name and type are copied from the form with that id. An unknown id would throw here at once.
  const linha = (finalizadoraId: string, valorCentavos: number, parcelas = 1) => {
    const { nome, tipo } = FINALIZADORAS.find(({ id }) => id === finalizadoraId)!;
    return { finalizadoraId, nome, tipo, valorCentavos, parcelas };
  };
  // 5000 + 5000 + 8743 make up the 18_743 of the sale. Two lines are equal on purpose, so the form
  // alone can't tell which one comes next.
  const combinados = [linha('debito', 5000), linha('debito', 5000), linha('credito', 8743, 3)];
  const doOrcamento = () =>
    vendaQueRecebe({
      inicial: { formaPagamento: { ...linha('debito', 18_743), pagamentos: combinados } },
    });

  test('are offered one after the other', async () => {
    const { adicionados } = await pagar(doOrcamento());
    // Each F8 enters the line in the fields, and the next agreed line takes its place.
    for (let i = 0; i < 3; i++) await tecla('F8');
    expect(adicionados()).toMatchObject(
      combinados.map(({ finalizadoraId, valorCentavos, parcelas }) => ({
        finalizadoraId,
        valorCentavos,
        parcelas,
      })),
    );
  });

  // The last column is what remains after the steps. In the third row two debits of 50,00 are
  // entered, the first F6 drops the line in the fields, the second removes one debit, and 187,43 -
  // 50,00 leaves 137,43.
  test.each([
    ['one in the fields was dropped', ['F6'], '187,43'],
    ['one was dropped, and the screen left', ['F6', 'Escape', 'Escape', 'F5'], '187,43'],
    ['an entered one was taken out', ['F8', 'F8', 'F6', 'F6'], '137,43'],
    ['another was entered', ['Escape', '1', 'Enter', '20', 'Enter'], '167,43'],
    ['one was to be altered, and dropped', ['F8', 'F5', 'F6'], '187,43'],
    ['one was altered', ['F8', 'F5', '20', 'Enter'], '167,43'],
  ])('are offered no more once %s: the next number is a form', async (_, passos, restante) => {
    await pagar(doOrcamento());
    for (const passo of passos) {
      // Steps that begin with a digit are typed as text. `F5` and the like start with a letter and
      // are pressed as keys.
      await (/^\d/.test(passo) ? digitar(passo) : tecla(passo));
      await passar(1);
    }
    await pegarForma(3);
    // Credit with the whole remainder proves that 3 was read as a form number. With an agreed line
    // still in the fields it would have become part of an amount.
    expect([
      screen.getByText('Cartão crédito', { selector: '.pagamento-nome' }),
      campo('Valor').value,
    ]).toEqual([expect.anything(), restante]);
  });

  test('are taken out once at a second F6, and what is typed meanwhile is the next form', async () => {
    let soltar = () => {};
    const roteiro = doOrcamento();
    const { de } = await pagar({
      ...roteiro,
      venda: {
        ...roteiro.venda,
        // Keeps the removal pending until the test lets it go, so the second F6 and the typed 3
        // fall in between.
        async removerPagamento(id) {
          await new Promise<void>(r => (soltar = r));
          return roteiro.venda!.removerPagamento!(id);
        },
      },
    });
    await tecla('F8');
    for (const key of ['F6', 'F6', '3', 'Enter']) await tecla(key);
    await act(async () => soltar());
    await passar(100);
    // The list holds the argument of each removal, so a second call would add an entry and fail
    // the comparison.
    expect([de('venda.removerPagamento'), campo('Nº').value, campo('Valor').value]).toEqual([
      [null],
      '3',
      '137,43',
    ]);
  });
});
