// @vitest-environment jsdom
import { act, render, screen, within } from '@testing-library/react';
import { beforeEach, describe, expect, test } from 'vitest';
import type { CobrancaPix, EstadoVenda, Finalizadora, Resposta } from '../../compartilhado/api';
import { abrirPagina, clicar, digitar, pararRelogio, passar, tecla } from '../../testes/apoio/pagina-aberta';
import { CLIENTE_NA_VENDA, FINALIZADORAS, ITENS_DA_VENDA, pagamento, vendaCom } from '../apoio/dados';
import { criarPdvFalso, type Roteiro } from '../apoio/pdv-falso';
import { vendaQueRecebe } from '../apoio/venda-que-recebe';
import { TelaFinalizacao } from './tela-finalizacao';

beforeEach(() => void pararRelogio());

const campo = (nome: string | RegExp) => screen.getByLabelText<HTMLInputElement>(nome);

/** The payment screen of a sale of R$ 187,43. */
async function pagar(roteiro: Roteiro = vendaQueRecebe()) {
  const falso = criarPdvFalso(roteiro);
  const { feitas } = await abrirPagina(falso);
  await tecla('F5');
  const de = (nome: string) => feitas(nome).map(([primeiro]) => primeiro);
  return { ...falso, adicionados: () => de('venda.adicionarPagamento'), de };
}

async function pegarForma(numero: number) {
  await digitar(String(numero));
  await tecla('Enter');
}

describe('change', () => {
  test('shows the change of what was paid, and closes the sale only once while Enter is held down', async () => {
    const { adicionados, de } = await pagar({
      ...vendaQueRecebe(),
      venda: { ...vendaQueRecebe().venda, finalizar: async () => ({ ok: false, erro: 'Sem papel.' }) },
    });
    await tecla('Enter');
    await digitar('200');
    await tecla('Enter');
    const janela = within(screen.getByRole('dialog', { name: 'Finalização da venda' }));
    expect(janela.getByText('12,57')).toBeTruthy();

    await digitar('187,42');
    expect(janela.getByText('O valor pago é menor que o valor da venda.')).toBeTruthy();
    await tecla('Enter');
    await tecla('Enter', { repeat: true });
    expect(adicionados()).toEqual([]);

    await digitar('190');
    expect(janela.getByText('2,57')).toBeTruthy();
    await tecla('Enter');
    await tecla('Enter', { repeat: true });
    expect(adicionados()).toMatchObject([{ valorCentavos: 18_743, valorRecebidoCentavos: 19_000 }]);
    expect(de('venda.finalizar')).toHaveLength(1);
  });

  test('takes the exact amount without the panel, and closes the sale at the next Enter', async () => {
    const { adicionados, de } = await pagar();
    await tecla('Enter');
    await tecla('Enter');
    expect(adicionados()).toHaveLength(1);
    expect(document.activeElement?.textContent).toBe('Confirmar venda (F8/F10)');
    await tecla('Enter');
    expect(de('venda.finalizar')).toHaveLength(1);
  });
});

describe('while something is being written', () => {
  test('lets no key touch the sale that is being closed', async () => {
    let responder = (_: { ok: false; erro: string }) => {};
    const inicial = { pagamentos: [pagamento({ valorCentavos: 18_743 })] };
    const roteiro = vendaQueRecebe({ inicial });
    const { de } = await pagar({
      ...roteiro,
      venda: { ...roteiro.venda, finalizar: () => new Promise(r => (responder = r)) },
    });
    await tecla('F10');
    expect(screen.getByText('Finalizando...')).toBeTruthy();
    for (const key of ['F10', 'F8', 'Enter', 'F5', 'F6', 'Delete', 'Escape', 'F9']) await tecla(key);
    expect([de('venda.finalizar').length, de('venda.removerPagamento').length]).toEqual([1, 0]);
    expect(screen.getByRole('dialog', { name: 'Formas de pagamento' })).toBeTruthy();

    await act(async () => responder({ ok: false, erro: 'Sem papel.' }));
    expect(screen.getByText('Sem papel.')).toBeTruthy();
    await tecla('F6');
    expect(de('venda.removerPagamento')).toHaveLength(1);
  });

  test('enters a payment once at a second Enter, and keeps what is typed meanwhile for the next one', async () => {
    const soltar: (() => void)[] = [];
    const roteiro = vendaQueRecebe();
    const { adicionados } = await pagar({
      ...roteiro,
      venda: {
        ...roteiro.venda,
        async adicionarPagamento(entrada) {
          await new Promise<void>(r => soltar.push(r));
          return roteiro.venda!.adicionarPagamento!(entrada);
        },
      },
    });
    await pegarForma(2);
    await digitar('50');
    for (const key of ['Enter', 'Enter', '1', 'Enter', '2', '0', 'Enter']) await tecla(key);
    await act(async () => soltar[0]!());
    await passar(100);
    expect(adicionados()).toMatchObject([
      { finalizadoraId: FINALIZADORAS[1]!.id, valorCentavos: 5000 },
      { finalizadoraId: FINALIZADORAS[0]!.id, valorCentavos: 2000 },
    ]);
    await act(async () => soltar[1]!());
  });
});

describe('keys', () => {
  test('starts another number at a digit outside the fields, and keeps one typed inside', async () => {
    await pagar();
    await tecla('Enter');
    await tecla('3');
    expect(document.activeElement).toBe(campo('Valor'));
    screen.getByText('Cancelar').closest('button')!.focus();
    await tecla('3');
    expect([campo('Nº').value, document.activeElement]).toEqual(['3', campo('Nº')]);
    expect(campo('Valor').disabled).toBe(true);
  });

  test('drops the form at Escape, and leaves the screen only at the next one', async () => {
    await pagar();
    await tecla('Enter');
    await tecla('Escape');
    expect(document.activeElement).toBe(campo('Nº'));
    await tecla('Escape');
    expect(screen.queryByRole('dialog', { name: 'Formas de pagamento' })).toBeNull();
  });

  const pixNoBanco = pagamento({ cobrancaPixId: 'cobranca-1', parcelas: 1 });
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
    expect([campo('Valor').value, campo(/^Parcelas/).value]).toEqual(['100,00', '2']);
  });
});

describe('panels over the screen', () => {
  const nada = async () => {};
  const mostrar = (parte: Partial<EstadoVenda> = {}, pausada = false) => (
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
      onPixFora={nada}
      pausada={pausada}
      finalizando={false}
      prazoPrimeiroVencimentoDias={30}
      prazoIntervaloDias={30}
    />
  );

  test('waits for the customer of a debt, and tells what is missing when none was added', async () => {
    const { rerender } = render(mostrar());
    await pegarForma(6);
    rerender(mostrar({}, true));
    rerender(mostrar());
    expect(screen.getByText('Prazo (crediário) precisa de cliente. Aperte F2 para incluir.')).toBeTruthy();
    await pegarForma(6);
    rerender(mostrar({}, true));
    rerender(mostrar(CLIENTE_NA_VENDA));
    expect(document.activeElement).toBe(campo('Valor'));
  });

  test('clears form and refusal once the supervisor has released the payment', async () => {
    const { rerender } = render(mostrar(CLIENTE_NA_VENDA));
    await pegarForma(6);
    await tecla('F8');
    expect(screen.getByText('Limite insuficiente.')).toBeTruthy();
    rerender(mostrar(CLIENTE_NA_VENDA, true));
    rerender(mostrar({ ...CLIENTE_NA_VENDA, pagamentos: [pagamento({ valorCentavos: 18_743 })] }));
    expect(screen.queryByText('Limite insuficiente.')).toBeNull();
    expect(document.activeElement?.textContent).toBe('Confirmar venda (F8/F10)');
  });
});

test('offers the lines agreed on the quote one after the other', async () => {
  const linha = (finalizadoraId: string, valorCentavos: number, parcelas = 1) => {
    const { nome, tipo } = FINALIZADORAS.find(({ id }) => id === finalizadoraId)!;
    return { finalizadoraId, nome, tipo, valorCentavos, parcelas };
  };
  const pagamentos = [linha('debito', 5000), linha('debito', 5000), linha('credito', 8743, 3)];
  const { adicionados } = await pagar(
    vendaQueRecebe({ inicial: { formaPagamento: { ...linha('debito', 18_743), pagamentos } } }),
  );
  for (let i = 0; i < 3; i++) await tecla('F8');
  expect(adicionados()).toMatchObject(
    pagamentos.map(({ finalizadoraId, valorCentavos, parcelas }) => ({
      finalizadoraId,
      valorCentavos,
      parcelas,
    })),
  );
});

describe('PIX at the bank', () => {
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
  const finalizadoras: Finalizadora[] = FINALIZADORAS.map(f =>
    f.id === 'pix' ? { ...f, pixDinamico: true, pix: null } : f,
  );

  async function pagarComPix(recusas: string[] = []) {
    let cobranca = COBRANCA;
    const responder = async () => ({ ok: true, dados: cobranca }) as const;
    const tela = await pagar({
      ...vendaQueRecebe({
        finalizadoras,
        recusar: () => {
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
    for (const valor of ['0', '', '187,44']) {
      await digitar(valor);
      await tecla('F8');
    }
    expect(de('pixDinamico.criar')).toEqual([]);
    await digitar('187,43');
    await tecla('F8');
    await tecla('F8');
    expect(de('pixDinamico.criar')).toMatchObject([{ valorCentavos: 18_743 }]);
  });

  test('enters a paid charge again, the same one, after the sale refused it', async () => {
    const { adicionados, de, mudarCobranca } = await pagarComPix(['Falhou.', 'Falhou de novo.']);
    await digitar('100');
    await tecla('Enter');
    expect(screen.getByText('120s para o código expirar')).toBeTruthy();
    mudarCobranca({ status: 'PAGA', pagadorNome: 'Helena Prado' });
    await passar(2000);
    await passar(10_000);
    expect(adicionados()).toHaveLength(1);
    expect(screen.getByText('Falhou.')).toBeTruthy();
    expect(screen.queryByText(/já entrou na venda/)).toBeNull();

    // Dropping the form doesn't drop the money.
    await tecla('Escape');
    await tecla('F8');
    expect(screen.getByText('Falhou de novo.')).toBeTruthy();
    await tecla('Escape');
    expect(screen.getByRole('dialog', { name: 'Formas de pagamento' })).toBeTruthy();
    await tecla('F8');
    expect(screen.getByText(/Pagador: Helena Prado. Este valor já entrou na venda./)).toBeTruthy();
    const [primeira, ...outras] = adicionados();
    expect(primeira).toMatchObject({ valorCentavos: 10_000, cobrancaPixId: 'cobranca-1' });
    expect(outras).toEqual([primeira, primeira]);
    expect(de('pixDinamico.criar')).toHaveLength(1);
  });

  test('stays on the amount after the button for another QR code, where a digit drops no charge', async () => {
    const { roteirizar } = await pagarComPix();
    roteirizar({ pixDinamico: { criar: async () => ({ ok: false, erro: 'Sem rede.' }) } });
    await tecla('Enter');
    roteirizar({ pixDinamico: { criar: async () => ({ ok: true, dados: COBRANCA }) } });
    await act(async () => screen.getByText('Tentar de novo').click());
    await tecla('3');
    expect(document.activeElement).toBe(campo('Valor'));
    expect(screen.getByText('Aguardando pagamento')).toBeTruthy();
  });

  test('enters a payment that the bank confirms after its form was dropped', async () => {
    const { adicionados, roteirizar } = await pagarComPix();
    await tecla('Enter');
    let responder = (_: { ok: true; dados: CobrancaPix }) => {};
    roteirizar({ pixDinamico: { consultar: () => new Promise(r => (responder = r)) } });
    await act(async () => screen.getByText('Verificar agora').click());
    expect(screen.getByText('Verificando...').closest('button')).toHaveProperty('disabled', true);
    await tecla('Escape');
    await act(async () => responder({ ok: true, dados: { ...COBRANCA, status: 'PAGA' } }));
    expect(adicionados()).toMatchObject([{ cobrancaPixId: 'cobranca-1' }]);
  });

  test('enters a payment that came just before the operator gave the charge up', async () => {
    const { adicionados, roteirizar, mudarCobranca } = await pagarComPix();
    await tecla('Enter');
    mudarCobranca({ status: 'PAGA' });
    roteirizar({ pixDinamico: { cancelar: async () => ({ ok: false, erro: 'Este PIX já foi pago.' }) } });
    await act(async () => screen.getByText('Cancelar e usar outra forma').click());
    expect(adicionados()).toMatchObject([{ cobrancaPixId: 'cobranca-1' }]);
  });

  test.each<[string, () => Promise<unknown>, string?]>([
    ['Escape', () => tecla('Escape')],
    ['F9', () => tecla('F9')],
    ['another form', () => clicar(/Cartão débito/)],
    [
      'a digit',
      async () => {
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
    await passar(2000);
    await sair();
    expect(screen.queryByText(/^Aguardando pagamento|^Este QR/)).toBeNull();
    expect(de('pixDinamico.cancelar')).toEqual(['cobranca-1']);
  });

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
    expect(de('pixDinamico.criar')).toHaveLength(1);
    mudarCobranca({ status });
    await act(async () => responder());
    expect(de('pixDinamico.criar')).toHaveLength(codigos);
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
        finalizar: () => new Promise(r => (gravar = () => r({ ok: true, dados: { ...gravada, fiscal } }))),
      },
    });
    await tecla('Enter');
    await tecla('Escape');
    tela.mudarCobranca({ status: 'PAGA' });
    await pegarForma(1);
    await tecla('Enter');
    return { ...tela, revelar: () => act(async () => revelar()), gravar: () => act(async () => gravar()) };
  }
  const ficouFora = () =>
    screen.queryAllByText(/R\$ 100,00 foi pago depois de largado.*devolva ao cliente/).length > 0;

  test('closes no sale over a PIX that was paid besides, until F10 is pressed again', async () => {
    const { de, revelar, gravar } = await pagarDuasVezes();
    await revelar();
    expect(
      screen.getByText(/está fora da venda. F6 exclui o outro pagamento, depois F8 lança o PIX\.$/),
    ).toBeTruthy();
    const pergunta =
      'O PIX de R$ 100,00 foi pago e está fora da venda. F6 exclui o outro pagamento, depois F8 lança o PIX; F10 outra vez fecha sem ele.';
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
    await revelar();
    expect(adicionados()).toHaveLength(1);
    expect(ficouFora()).toBe(false);
    await gravar();
    expect(ficouFora()).toBe(true);
  });
});
