// @vitest-environment jsdom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react';
import type { ComponentProps } from 'react';
import { afterEach, describe, expect, test, vi } from 'vitest';
import type { LinhaFormaOrcamento } from '../../compartilhado/api';
import { ITENS_DO_DAV } from '../apoio/balcao';
import { FINALIZADORAS } from '../apoio/dados';
import { DescontoBalcao } from './desconto-balcao';
import { OverlayFormaPagamentoDav } from './forma-pagamento-dav';
import { OverlayGravarDav } from './gravar-dav';

// The payment tests fix the date, and without the reset it would stay fixed for the tests that
// follow. The cleanup removes the rendered dialog, so that later queries do not find two.
afterEach(() => {
  cleanup();
  vi.useRealTimers();
});

/**
 * The focused element is looked up again for every key, and each key has its own act, so a focus
 * moved by one key is in place before the next.
 */
const tecla = async (...teclas: string[]) => {
  for (const key of teclas) await act(async () => void fireEvent.keyDown(document.activeElement!, { key }));
};
/** "=50" types into the focused field, "Confirmar" is clicked, anything else is a key. */
const fazer = async (passos: string) => {
  // Steps are separated by single spaces, so a typed value cannot contain one. A "=" step replaces
  // the whole value of the field.
  for (const passo of passos.split(' ')) {
    if (passo.startsWith('=')) {
      await act(
        async () => void fireEvent.change(document.activeElement!, { target: { value: passo.slice(1) } }),
      );
    } else if (passo === 'Confirmar') {
      // click() called from code does not move the focus as a real mouse click does, so the button
      // is focused by hand first.
      const botao = screen.getByRole('button', { name: /^Confirmar/ });
      botao.focus();
      await act(async () => botao.click());
    } else if (passo === 'Enter' && document.activeElement instanceof HTMLButtonElement) {
      // jsdom does not turn a keydown on a button into a click, so Enter on a focused button is
      // played as the click a browser would make.
      await act(async () => (document.activeElement as HTMLButtonElement).click());
    } else await tecla(passo);
  }
};
/**
 * Gives undefined when the focus is outside a label, which makes a comparison with a field name
 * fail.
 */
const rotuloDoFoco = () => document.activeElement?.closest('label')?.querySelector('.rotulo')?.textContent;

describe('payment forms', () => {
  const linha = (finalizadoraId: string, valorCentavos: number, parcelas = 1): LinhaFormaOrcamento => {
    // Name and type come from the shared fixtures, so the expected lines follow them. An unknown
    // id throws at the destructuring.
    const { nome, tipo } = FINALIZADORAS.find(({ id }) => id === finalizadoraId)!;
    return { finalizadoraId, nome, tipo, valorCentavos, parcelas };
  };

  function abrir(parte: Partial<ComponentProps<typeof OverlayFormaPagamentoDav>> = {}) {
    // Only Date is faked; timers stay real, so asynchronous steps still finish. Months count from
    // 0, which makes this noon on 2 March 2026, a fixed start for the due dates.
    vi.useFakeTimers({ toFake: ['Date'], now: new Date(2026, 2, 2, 12) });
    // Null stands for accepted and a text for the reason of a refusal. The props in parte are
    // spread last and replace the defaults.
    const onEscolher = vi.fn(async (_: LinhaFormaOrcamento[]): Promise<string | null> => null);
    render(
      <OverlayFormaPagamentoDav
        finalizadoras={FINALIZADORAS}
        formaAtual={null}
        avisoFormaPagamento={null}
        prazoPrimeiroVencimentoDias={30}
        prazoIntervaloDias={30}
        totalCentavos={10_000}
        clienteNome={null}
        clienteLimiteDisponivelCentavos={null}
        buscandoCliente={false}
        onEscolher={onEscolher}
        onPedirCliente={vi.fn()}
        onFechar={vi.fn()}
        {...parte}
      />,
    );
    return onEscolher;
  }
  // The current form repeats the fields of the first line beside the full list, so at least one
  // line has to be given.
  const comLinhas = (...pagamentos: LinhaFormaOrcamento[]) => ({
    formaAtual: { ...pagamentos[0]!, pagamentos },
  });
  // Turns each table row into one string with its cells joined by spaces, which lets a test
  // compare the whole table at once.
  const grade = () =>
    [...document.querySelectorAll('.dav-grade tbody tr')].map(tr =>
      [...tr.children].map(td => td.textContent).join(' '),
    );

  // The total is 100,00. In the second row, 4 picks pix and 60 leaves 40,00; 3 picks credit, Enter
  // accepts the 40,00 and 3 sets the instalments before F10 confirms. In the third row, Delete
  // removes the 60,00 already entered, so debit takes the full 100,00.
  test.each<[passos: string, linhas: LinhaFormaOrcamento[]]>([
    ['Enter Enter Enter', [linha('dinheiro', 10_000)]],
    ['=4 Enter =60 Enter =3 Enter Enter =3 Enter F10', [linha('pix', 6000), linha('credito', 4000, 3)]],
    // Delete takes the marked line away, also while a value is typed.
    ['Enter =60 Enter =2 Enter Delete Enter Enter Enter', [linha('debito', 10_000)]],
    // With nothing left to pay, another form takes over the line with its value.
    ['Enter Enter ArrowDown Enter Enter Enter', [linha('debito', 10_000)]],
    ['Enter Enter ArrowUp Enter Enter', [linha('dinheiro', 10_000)]],
  ])('are written with the keyboard alone: %s', async (passos, linhas) => {
    const onEscolher = abrir();
    await fazer(passos);
    // Compares the full list of calls, so confirming twice would fail as well as confirming with
    // wrong lines.
    expect(onEscolher.mock.calls).toEqual([[linhas]]);
  });

  // Each row holds the steps, the exact warning and the label of the field that must have the
  // focus afterwards. The value 100,01 is one cent above the total, the smallest excess possible.
  test.each([
    ['=9 Enter', 'Escolha uma forma de 1 a 8.', 'Nº'],
    ['=6 Enter', 'Esta forma exige cliente. F8', 'Nº'],
    [
      'Enter =100,01 Enter',
      'Informe um valor maior que zero e até R$ 100,00. No balcão não há troco.',
      'Valor',
    ],
    [
      '=3 Enter Enter =7 Enter',
      'Confira as parcelas, o prazo e o intervalo da forma selecionada.',
      'Parcelas',
    ],
    ['Enter =60 Enter Confirmar', 'Complete as formas de pagamento até zerar o restante.', 'Nº'],
    ['Enter F10', 'Adicione o valor da forma selecionada antes de confirmar.', 'Valor'],
  ])('say what is missing after %s', async (passos, aviso, campo) => {
    const onEscolher = abrir();
    await fazer(passos);
    expect(document.querySelector('.dav-avisos')!.textContent).toBe(aviso);
    // The empty list of calls proves that the incomplete forms were not sent.
    expect([rotuloDoFoco(), onEscolher.mock.calls]).toEqual([campo, []]);
  });

  test('show every instalment with its day, and what is typed after them', async () => {
    // The line already there covers 100,00 of the 200,00, so the form typed next is previewed with
    // the other 100,00.
    abrir({ ...comLinhas(linha('credito', 10_000, 3)), totalCentavos: 20_000, clienteNome: 'Helena' });
    await fazer('=7 Enter');
    // Three parts of 100,00 leave one cent over: the card carries it in the first instalment
    // (33,34 + 33,33 + 33,33) and the boleto in the last. The boleto dates are 30 days apart, not
    // on the same day of each month.
    expect(grade()).toEqual([
      '3 Cartão crédito 1/3 R$ 33,34 Na fatura',
      '3 Cartão crédito 2/3 R$ 33,33 Na fatura',
      '3 Cartão crédito 3/3 R$ 33,33 Na fatura',
      '7 Boleto 1/3 R$ 33,33 30/03/2026',
      '7 Boleto 2/3 R$ 33,33 29/04/2026',
      '7 Boleto 3/3 R$ 33,34 29/05/2026',
    ]);
  });

  test('give back the keyboard with the reason when the sale refuses them', async () => {
    const onEscolher = abrir(comLinhas(linha('dinheiro', 10_000)));
    // Only the first call is refused; the default answer of the mock would accept a later one.
    onEscolher.mockResolvedValueOnce('Forma de pagamento não encontrada.');
    await fazer('F10');
    expect([screen.getByRole('alert').textContent, rotuloDoFoco()]).toEqual([
      'Forma de pagamento não encontrada.',
      'Nº',
    ]);
  });
});

describe('discount', () => {
  const CAFE = ITENS_DO_DAV[2]!;

  // A null request means that nothing may be sent. Percentages are in hundredths, so 4,5 becomes
  // 450, and amounts are in cents, so 10 becomes 1000. The limit of 500 is therefore 5,00%, and
  // 500,00 on a subtotal of 6.748,27 is about 7,4%, which brings the warning about the limit.
  test.each<[passos: string, pedido: object | null, aviso: RegExp]>([
    [
      '=4,5 Enter',
      { alvo: 'ITEM', tipo: 'PERCENTUAL', valor: 450 },
      /^Limite de desconto deste operador: 5,00%/,
    ],
    ['=4 % Enter', { alvo: 'ITEM', tipo: 'PERCENTUAL', valor: 400 }, /^Limite/],
    ['r =10 Enter', { alvo: 'ITEM', tipo: 'VALOR', valor: 1000 }, /^Limite/],
    [
      'ArrowDown ArrowLeft =500 Enter',
      { alvo: 'VENDA', tipo: 'VALOR', valor: 50_000 },
      /^Acima do seu limite/,
    ],
    ['v =100,01 Enter', null, /^O percentual vai até 100%\.$/],
    ['$ =abc Enter', null, /^Valor inválido\.$/],
  ])('%s', async (passos, pedido, aviso) => {
    const onConfirmar = vi.fn();
    render(
      <DescontoBalcao
        item={CAFE}
        subtotalCentavos={674_827}
        descontoTotalCentavos={5697}
        limitePctMil={500}
        alvoInicial="ITEM"
        onFechar={vi.fn()}
        onConfirmar={onConfirmar}
      />,
    );
    await fazer(passos);
    expect(onConfirmar.mock.calls).toEqual(pedido ? [[pedido]] : []);
    expect(screen.getByRole('status').textContent).toMatch(aviso);
  });
});

describe('saving', () => {
  // The outer spaces are deliberate: they are trimmed when an address is joined, while a blank
  // address in the last row leaves the observation exactly as typed.
  test.each([
    ['Bater palmas ', ' Rua A, 5 ', 'Bater palmas | Entrega em: Rua A, 5'],
    ['', 'Rua A, 5', 'Entrega em: Rua A, 5'],
    ['Bater palmas ', ' ', 'Bater palmas '],
  ])('sends the address with the observation: %j and %j', async (observacao, endereco, enviada) => {
    // Never answers: the second Enter finds the first one under way.
    const onConfirmar = vi.fn(() => new Promise<void>(() => {}));
    render(
      <OverlayGravarDav
        titulo="Gravar DAV"
        apelidoInicial="Lourdes"
        clienteNome={null}
        entregaInicial
        observacaoInicial={observacao}
        formaPagamento={null}
        onFechar={vi.fn()}
        onConfirmar={onConfirmar}
      />,
    );
    // The address field is there only because delivery starts marked and no customer is linked.
    const campo = screen.getByLabelText(/Endereço/);
    fireEvent.change(campo, { target: { value: endereco } });
    fireEvent.keyDown(campo, { key: 'Enter' });
    fireEvent.keyDown(campo, { key: 'Enter' });
    // One call in spite of two Enters. The last value is the delivery mark, true from the start.
    expect(onConfirmar.mock.calls).toEqual([['Lourdes', enviada, true]]);
  });
});
