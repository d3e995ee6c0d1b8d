// @vitest-environment jsdom
import { act, screen } from '@testing-library/react';
import { beforeEach, expect, test } from 'vitest';
import type { CobrancaPix, Finalizadora, Resposta } from '../../compartilhado/api';
import { pagar, pegarForma } from '../../testes/apoio/pagamento-aberto';
import { clicar, digitar, pararRelogio, passar, tecla } from '../../testes/apoio/pagina-aberta';
import { FINALIZADORAS, vendaCom } from '../apoio/dados';
import { vendaQueRecebe } from '../apoio/venda-que-recebe';

beforeEach(() => void pararRelogio());

/**
 * A pending charge of 100,00 with 120 seconds to run. Tests change copies of it, never the object
 * itself.
 */
const COBRANCA: CobrancaPix = {
  id: 'cobranca-1',
  status: 'PENDENTE',
  valorCentavos: 10_000,
  brcode: '00020101',
  txid: null,
  segundosRestantes: 120,
  pagoEm: null,
  pagadorNome: null,
  erro: null,
};
/**
 * Turns the PIX form into one that is charged through the bank, with no account for a code drawn
 * by the terminal.
 */
const finalizadoras: Finalizadora[] = FINALIZADORAS.map(f =>
  f.id === 'pix' ? { ...f, pixDinamico: true, pix: null } : f,
);

/**
 * Opens the payment with the PIX form taken and its amount ready. `recusas` are the refusals the
 * sale gives, one for each attempt, before it starts to accept.
 */
async function pagarComPix(recusas: string[] = []) {
  let cobranca = COBRANCA;
  // Reads the variable at the time of the call, so a change made by mudarCobranca reaches the
  // screen with the next query.
  const responder = async () => ({ ok: true, dados: cobranca }) as const;
  const tela = await pagar({
    ...vendaQueRecebe({
      finalizadoras,
      recusar: () => {
        // Once the list is used up, shift gives undefined and the payment is accepted.
        const erro = recusas.shift();
        return erro ? { ok: false, erro } : null;
      },
    }),
    pixDinamico: { disponivel: async () => true, criar: responder, consultar: responder },
  });
  await pegarForma(4);
  return {
    ...tela,
    mudarCobranca: (parte: Partial<CobrancaPix>) => (cobranca = { ...cobranca, ...parte }),
  };
}

test('charges the customer only an amount that the sale would take', async () => {
  const { de } = await pagarComPix();
  // Zero, nothing, and one cent above the 187,43 that is open: none of them may reach the bank.
  for (const valor of ['0', '', '187,44']) {
    await digitar(valor);
    await tecla('F8');
  }
  expect(de('pixDinamico.criar')).toEqual([]);
  await digitar('187,43');
  await tecla('F8');
  // While the first charge waits for its payment, F8 has no action, so no second code is made.
  await tecla('F8');
  expect(de('pixDinamico.criar')).toMatchObject([{ valorCentavos: 18_743 }]);
});

test('enters a paid charge again, the same one, after the sale refused it', async () => {
  const { adicionados, de, mudarCobranca } = await pagarComPix(['Falhou.', 'Falhou de novo.']);
  await digitar('100');
  await tecla('Enter');
  expect(screen.getByText('120s para o código expirar')).toBeTruthy();
  mudarCobranca({ status: 'PAGA', pagadorNome: 'Helena Prado' });
  // Enough time for the screen to ask the bank again and learn that the charge was paid.
  await passar(2000);
  // Ten more seconds without a key: a refused payment must not be tried again by itself.
  await passar(10_000);
  expect(adicionados()).toHaveLength(1);
  expect(screen.getByText('Falhou.')).toBeTruthy();
  expect(screen.queryByText(/já entrou na venda/)).toBeNull();

  // Dropping the form doesn't drop the money.
  await tecla('Escape');
  // The second attempt uses up the last refusal, so the third F8 is the one that succeeds.
  await tecla('F8');
  expect(screen.getByText('Falhou de novo.')).toBeTruthy();
  await tecla('Escape');
  expect(screen.getByRole('dialog', { name: 'Formas de pagamento' })).toBeTruthy();
  await tecla('F8');
  expect(screen.getByText(/Pagador: Helena Prado. Este valor já entrou na venda./)).toBeTruthy();
  const [primeira, ...outras] = adicionados();
  expect(primeira).toMatchObject({ valorCentavos: 10_000, cobrancaPixId: 'cobranca-1' });
  // All three attempts carry the same data, above all the same charge id, so the money can be
  // traced to one charge.
  expect(outras).toEqual([primeira, primeira]);
  expect(de('pixDinamico.criar')).toHaveLength(1);
});

test('stays on the amount after each button beside the code, where a digit drops no charge', async () => {
  const { roteirizar } = await pagarComPix();
  // The first creation fails, because only then is there a button to try again. The script is
  // changed to a working one before that button is clicked.
  roteirizar({ pixDinamico: { criar: async () => ({ ok: false, erro: 'Sem rede.' }) } });
  await tecla('Enter');
  roteirizar({ pixDinamico: { criar: async () => ({ ok: true, dados: COBRANCA }) } });
  for (const nome of ['Tentar de novo', 'Copiar o código (copia e cola)', 'Verificar agora']) {
    const botao = screen.getByText(nome);
    // click() doesn't move the focus as a real mouse would, so the test puts it on the button
    // first. Otherwise the digit would prove nothing.
    act(() => botao.focus());
    await act(async () => botao.click());
    await tecla('3');
    expect(document.activeElement).toBe(screen.getByLabelText('Valor'));
    expect(screen.getByText('Aguardando pagamento')).toBeTruthy();
  }
});

test('enters a payment that the bank confirms after its form was dropped', async () => {
  const { adicionados, roteirizar } = await pagarComPix();
  await tecla('Enter');
  // Holds the bank's answer back, so that the form can be dropped while the question is still
  // open.
  let responder = (_: { ok: true; dados: CobrancaPix }) => {};
  roteirizar({ pixDinamico: { consultar: () => new Promise(r => (responder = r)) } });
  await act(async () => screen.getByText('Verificar agora').click());
  expect(screen.getByText('Verificando...').closest('button')).toHaveProperty('disabled', true);
  await tecla('Escape');
  // The panel that asked is gone by now, yet the paid money has to end up in the sale.
  await act(async () => responder({ ok: true, dados: { ...COBRANCA, status: 'PAGA' } }));
  expect(adicionados()).toMatchObject([{ cobrancaPixId: 'cobranca-1' }]);
});

test('enters a payment that came just before the operator gave the charge up', async () => {
  const { adicionados, roteirizar, mudarCobranca } = await pagarComPix();
  await tecla('Enter');
  // The bank already has the money, but the screen hasn't asked since. The refused cancellation is
  // the first sign of it.
  mudarCobranca({ status: 'PAGA' });
  roteirizar({ pixDinamico: { cancelar: async () => ({ ok: false, erro: 'Este PIX já foi pago.' }) } });
  await act(async () => screen.getByText('Cancelar e usar outra forma').click());
  expect(adicionados()).toMatchObject([{ cobrancaPixId: 'cobranca-1' }]);
});

// The keys tell how far the cashier has got with cash when the news arrives: at the form number,
// at the amount, or in the change panel.
test.each([
  ['its number', []],
  ['its amount', ['Enter']],
  ['the change', ['Enter', '200', 'Enter']],
])('confirms no sale by the Enter for cash when the PIX given up pays it at %s', async (_, teclas) => {
  const { adicionados, de, mudarCobranca, roteirizar } = await pagarComPix();
  let revelar = () => {};
  const jaPago = { ok: false, erro: 'Este PIX já foi pago.' } as const;
  roteirizar({ pixDinamico: { cancelar: () => new Promise(r => (revelar = () => r(jaPago))) } });
  await tecla('Enter');
  await tecla('Escape');
  // The PIX covers all of 187,43, so the sale is suddenly paid in full while the cash is still
  // being typed.
  mudarCobranca({ status: 'PAGA', valorCentavos: 18_743 });
  await digitar('1');
  for (const texto of teclas) await (texto === 'Enter' ? tecla(texto) : digitar(texto));
  await act(async () => revelar());
  expect(screen.getByText(/Este valor já entrou na venda/)).toBeTruthy();
  // This Enter was meant for the cash. It must end in the message, and neither add a payment nor
  // close the sale.
  await tecla('Enter');
  expect(screen.getByText(/^A venda já está totalmente paga/)).toBeTruthy();
  expect([adicionados().length, de('venda.finalizar')]).toEqual([1, []]);
});

// Each row gives a name, the way out, and the status of the charge at that moment, which is
// PENDENTE unless stated.
test.each<[string, () => Promise<unknown>, string?]>([
  ['Escape', () => tecla('Escape')],
  ['F9', () => tecla('F9')],
  ['another form', () => clicar(/Cartão débito/)],
  [
    'a digit',
    async () => {
      // On a button the digit starts another form number. Inside the amount it would only change
      // the amount and leave the charge alone.
      act(() => screen.getByText('Verificar agora').focus());
      await tecla('2');
    },
  ],
  ['its own button', () => clicar('Cancelar e usar outra forma')],
  ['the button of a code that ran out', () => clicar('Usar outra forma'), 'EXPIRADA'],
])('gives up the charge whose code leaves the screen by %s', async (_, sair, status = 'PENDENTE') => {
  const { de, mudarCobranca } = await pagarComPix();
  await tecla('Enter');
  mudarCobranca({ status });
  // Lets the new status reach the screen, as the button for a code that ran out is there only
  // after the next query.
  await passar(2000);
  await sair();
  expect(screen.queryByText(/^Aguardando pagamento|^Este QR/)).toBeNull();
  // Exactly one cancellation for the charge, however it was left.
  expect(de('pixDinamico.cancelar')).toEqual(['cobranca-1']);
});

// The columns are the status found after the cancellation, how many codes were made in all, and
// what was entered. Only a charge that is surely dead may be replaced, since the customer could
// otherwise pay both.
test.each([
  ['CANCELADA', 2, []],
  ['PAGA', 1, [{ cobrancaPixId: 'cobranca-1' }]],
  // Nobody could tell yet.
  ['PENDENTE', 1, []],
])('makes another code once the one that ran out is %s', async (status, codigos, pagamentos) => {
  const { adicionados, de, mudarCobranca, roteirizar } = await pagarComPix();
  let responder = () => {};
  const cancelar = () => new Promise<Resposta>(r => (responder = () => r({ ok: true, dados: null })));
  roteirizar({ pixDinamico: { cancelar } });
  await tecla('Enter');
  mudarCobranca({ status: 'EXPIRADA' });
  await passar(2000);
  await clicar('Gerar outro QR');
  // Still just the first code: the new one has to wait until the old one's cancellation is
  // answered.
  expect(de('pixDinamico.criar')).toHaveLength(1);
  mudarCobranca({ status });
  await act(async () => responder());
  expect(de('pixDinamico.criar')).toHaveLength(codigos);
  // toMatchObject also compares the length of lists, so the empty one passes only if nothing was
  // entered.
  expect(adicionados()).toMatchObject(pagamentos);
});

/** Given up for cash, and paid all the same: the bank tells it when `revelar` is called. */
async function pagarDuasVezes() {
  const tela = await pagarComPix();
  let revelar = () => {};
  let gravar = () => {};
  const jaPago = { ok: false, erro: 'Este PIX já foi pago.' } as const;
  const fiscal = { emitido: false, motivo: null, serie: null, numero: null };
  const gravada = { vendaId: 'v', numeroLocal: 7, totalCentavos: 18_743, trocoCentavos: 0, impressao: '' };
  tela.roteirizar({
    pixDinamico: { cancelar: () => new Promise(r => (revelar = () => r(jaPago))) },
    venda: {
      // The sale stays in the middle of being stored until `gravar` is called.
      finalizar: () => new Promise(r => (gravar = () => r({ ok: true, dados: { ...gravada, fiscal } }))),
    },
  });
  await tecla('Enter');
  // Escape asks for the cancellation, whose answer is held back, so cash can be taken before
  // anybody knows that the PIX was paid.
  await tecla('Escape');
  tela.mudarCobranca({ status: 'PAGA' });
  await pegarForma(1);
  // Cash pays the whole 187,43, which leaves no room for the 100,00 that turn up later.
  await tecla('Enter');
  return { ...tela, revelar: () => act(async () => revelar()), gravar: () => act(async () => gravar()) };
}
/**
 * True once the cashier is told that the 100,00 belong to no sale and go back to the customer. The
 * notice may be on the screen more than once, hence the query for all.
 */
const ficouFora = () => screen.queryAllByText(/ficou sem venda: R\$ 100,00\..*devolva ao cliente/).length > 0;

test('closes no sale over a PIX that was paid besides, until F10 is pressed again', async () => {
  const { de, revelar, gravar } = await pagarDuasVezes();
  await revelar();
  expect(
    screen.getByText(/está fora da venda. F6 exclui o outro pagamento, depois F8 lança o PIX\.$/),
  ).toBeTruthy();
  const saida =
    'O PIX de R$ 100,00 foi pago e está fora da venda. F6 exclui o outro pagamento, depois F8 lança o PIX;';
  // Leaving needs a second Escape as well, with its own wording.
  await tecla('Escape');
  expect(screen.getByText(`${saida} Esc outra vez sai sem ele.`)).toBeTruthy();
  const pergunta = `${saida} F10 outra vez fecha sem ele.`;
  // F10 brings the question up. Enter and F8 don't count as a yes, so a key pressed out of habit
  // can't close the sale without the PIX.
  for (const key of ['F10', 'Enter', 'F8']) {
    await tecla(key);
    expect(screen.getByText(pergunta)).toBeTruthy();
  }
  expect(de('venda.finalizar')).toEqual([]);
  await tecla('F10');
  await gravar();
  expect(de('venda.finalizar')).toHaveLength(1);
  expect(ficouFora()).toBe(true);
});

test('tells of a PIX that is found paid while its sale is being stored, once that is done', async () => {
  const { adicionados, revelar, gravar } = await pagarDuasVezes();
  await tecla('F10');
  // The sale is already on its way to being stored, so the PIX can't be added any more: the cash
  // stays the only payment. The notice waits too, until it is certain that the sale went through.
  await revelar();
  expect(adicionados()).toHaveLength(1);
  expect(ficouFora()).toBe(false);
  await gravar();
  expect(ficouFora()).toBe(true);
});

test('offers a paid PIX that F6 took out, also after the sale has changed, and tells whose it is at F4', async () => {
  const { adicionados, mudarCobranca, roteirizar } = await pagarComPix();
  await digitar('100');
  await tecla('Enter');
  mudarCobranca({ status: 'PAGA' });
  await passar(2000);
  const foraDaVenda = /^O PIX de R\$ 100,00 foi pago e ainda não entrou na venda. F8 lança de novo\.$/;
  // F6 takes the payment out of the sale, but the money is still at the bank, so it is offered
  // again at once.
  await tecla('F6');
  expect(screen.queryByText(/já entrou na venda/)).toBeNull();
  expect(screen.getByText(foraDaVenda)).toBeTruthy();

  // The customer wants another product.
  await tecla('Escape');
  await tecla('Escape');
  // Two Escapes have left the payment, and F5 opens it again. The offer has to outlive that.
  await tecla('F5');
  // Also over the form that was agreed on at the counter, or taken by habit.
  await pegarForma(1);
  expect(screen.getByText(foraDaVenda)).toBeTruthy();
  // F8 goes to the waiting PIX before the form in the fields, and it enters the same charge as the
  // first time.
  await tecla('F8');
  expect(screen.getByText(/Este valor já entrou na venda/)).toBeTruthy();
  const [primeira, ...outras] = adicionados();
  expect(outras).toEqual([primeira]);

  await tecla('Escape');
  roteirizar({ venda: { cancelarVenda: async () => ({ ok: true, dados: vendaCom([]) }) } });
  // Cancelling the sale leaves the entered PIX without one, so the cashier must hear that it is to
  // be given back.
  await tecla('F4');
  expect(ficouFora()).toBe(true);
});

test('tells at once how a PIX gets in that is worth more than what remains, without trying it', async () => {
  const { adicionados, mudarCobranca, roteirizar } = await pagarComPix();
  let revelar = () => {};
  const jaPago = { ok: false, erro: 'Este PIX já foi pago.' } as const;
  roteirizar({ pixDinamico: { cancelar: () => new Promise(r => (revelar = () => r(jaPago))) } });
  await tecla('Enter');
  await tecla('Escape');
  mudarCobranca({ status: 'PAGA' });
  await pegarForma(1);
  // Cash of 100,00 leaves 87,43 open, less than the 100,00 of the PIX.
  await digitar('100');
  await tecla('Enter');
  await act(async () => revelar());
  const aviso = /^O PIX de R\$ 100,00 foi pago e está fora da venda. F6 exclui o outro pagamento, depois F8/;
  expect(screen.getByText(aviso)).toBeTruthy();
  // No attempt is made that could only fail: the cash remains the one recorded payment.
  await tecla('F8');
  expect(screen.getByText(aviso)).toBeTruthy();
  expect(adicionados()).toHaveLength(1);
  // Removing the cash opens the full 187,43 again, and now the PIX fits.
  await tecla('F6');
  await tecla('F8');
  expect(adicionados()[1]).toMatchObject({ valorCentavos: 10_000, cobrancaPixId: 'cobranca-1' });
});

/** The first code was given up, and paid all the same after a second one. */
async function pagarDoisCodigos(valorCentavos: number, emDinheiro = '') {
  const tela = await pagarComPix();
  let revelar = () => {};
  const cobrar = (id: string, status: string) =>
    ({ ok: true, dados: { ...COBRANCA, id, status, valorCentavos } }) as const;
  tela.roteirizar({
    pixDinamico: {
      // The running call is already counted, so the charges are named cobranca-1 and cobranca-2.
      criar: async () => cobrar(`cobranca-${tela.de('pixDinamico.criar').length}`, 'PENDENTE'),
      consultar: async id => cobrar(id, 'PAGA'),
      // Here the cancellation itself is accepted. That the first code was paid comes out only when
      // consultar is asked afterwards.
      cancelar: () => new Promise(r => (revelar = () => r({ ok: true, dados: null }))),
    },
  });
  await tecla('Enter');
  await tecla('Escape');
  if (emDinheiro) {
    await pegarForma(1);
    await digitar(emDinheiro);
    await tecla('Enter');
  }
  await pegarForma(4);
  await tecla('Enter');
  // The second code is found paid and entered first. The first one follows only when its
  // cancellation is answered.
  await passar(2000);
  await act(async () => revelar());
  return tela;
}

test('makes room for a paid PIX with the cash, never with another paid PIX', async () => {
  // 100,00 in cash and 87,43 by the second PIX fill the sale, so the first PIX of 87,43 finds no
  // room.
  const { adicionados } = await pagarDoisCodigos(8743, '100');
  await tecla('F10');
  expect(screen.getByText(/F6 exclui o outro pagamento, depois F8 lança o PIX/)).toBeTruthy();
  // The cash has to be what goes out, although the second PIX was entered after it. Swapping one
  // paid PIX for another would gain nothing.
  await tecla('F6');
  await tecla('F8');
  expect(adicionados().slice(1)).toMatchObject([
    { cobrancaPixId: 'cobranca-2' },
    { cobrancaPixId: 'cobranca-1' },
  ]);
  await tecla('F10');
  // Two times 87,43 is 174,86, and 187,43 less that leaves 12,57.
  expect(screen.getByText(/^Falta receber R\$ 12,57/)).toBeTruthy();
});

test('closes a sale that the customer paid twice by PIX, and says who gives one back', async () => {
  const { de } = await pagarDoisCodigos(18_743);
  await tecla('F10');
  // Only a PIX could be removed here, so the message names no F6. It says who returns the money,
  // and a second F10 is enough to close.
  expect(screen.getByText(/não cabe na venda.*o responsável devolve o PIX; F10 outra vez/)).toBeTruthy();
  await tecla('F10');
  expect(de('venda.finalizar')).toHaveLength(1);
});

test('charges the bank again for a sale that became smaller than its paid PIX', async () => {
  const { de, mudarCobranca } = await pagarComPix();
  await tecla('Enter');
  // A paid 200,00 against 187,43 is the state of a sale that lost a product after the customer had
  // paid.
  mudarCobranca({ status: 'PAGA', valorCentavos: 20_000 });
  await tecla('Escape');
  expect(screen.getByText(/não cabe na venda. Receba o que faltar/)).toBeTruthy();
  // The next creation answers with an id of its own, so the new charge isn't taken for the one
  // already paid.
  mudarCobranca({ id: 'cobranca-2', status: 'PENDENTE' });
  await pegarForma(4);
  await tecla('Enter');
  // The PIX that doesn't fit must not block the form: the second charge goes to the bank as usual.
  expect(de('pixDinamico.criar')).toHaveLength(2);
});

// The second column is the key pressed after leaving: F5 returns to the payment, Shift changes
// nothing, and F4 ends the sale.
test.each([
  ['offers it to the sale that goes on', 'F5', /ainda não entrou na venda. F8 lança de novo/],
  ['leads back from the sale', 'Shift', /R\$ 100,00 foi pago. F5 volta ao pagamento, onde F8 o lança/],
  ['tells whose money it is once the sale is over', 'F4', /ficou sem venda.*devolva ao cliente/],
])('of a PIX found paid after the payment was left, %s', async (_, depois, aviso) => {
  const { mudarCobranca, roteirizar } = await pagarComPix();
  let revelar = () => {};
  roteirizar({
    pixDinamico: { cancelar: () => new Promise(r => (revelar = () => r({ ok: true, dados: null }))) },
    venda: { cancelarVenda: async () => ({ ok: true, dados: vendaCom([]) }) },
  });
  await tecla('Enter');
  // The first Escape drops the form and with it the charge, the second leaves the payment. The
  // cancellation is still unanswered at that point.
  for (const key of ['Escape', 'Escape', depois]) await tecla(key);
  mudarCobranca({ status: 'PAGA' });
  // The news comes when the payment is no longer open, so it has to be told wherever the cashier
  // is by then.
  await act(async () => revelar());
  expect(screen.getAllByText(aviso)).not.toEqual([]);
});
