// @vitest-environment jsdom
import { act, fireEvent, screen } from '@testing-library/react';
import { describe, expect, test } from 'vitest';
import { abrirPagina, pararRelogio, passar, tecla } from '../../testes/apoio/pagina-aberta';
import { ITENS_DA_VENDA, vendaCom } from '../apoio/dados';
import { comOrcamentos } from '../apoio/orcamentos';
import { ATUALIZACAO_EM_DIA, criarPdvFalso, type Roteiro } from '../apoio/pdv-falso';

const VENDA = vendaCom(ITENS_DA_VENDA);
const aceita = async () => ({ ok: true, dados: VENDA }) as const;

/**
 * The sale with items goes in first and the test's own answers after it, so a test that names
 * venda.estado itself replaces it.
 */
async function abrir(roteiro: Roteiro) {
  const falso = criarPdvFalso({ venda: { estado: async () => VENDA } });
  falso.roteirizar(roteiro);
  return abrirPagina(falso);
}

// Each round leaves a request under way with Escape, opens the product search with F7 and only
// then lets the answer come. First the list of orders is late, then the recovery of the chosen
// one; neither may replace the search or put a second panel over it.
test('keeps what was opened later on screen when orders arrive late', async () => {
  let responder = () => {};
  // Each call puts its own release into responder, so responder() lets go the latest request only,
  // and must be called after the key that asks.
  const demorar = async <T,>(dados: T) => {
    await new Promise<void>(pronto => {
      responder = pronto;
    });
    return dados;
  };
  await abrir({
    pedidos: {
      listar: () => demorar([{ id: 'pedido-7', numero: 7 }] as never),
      recuperar: () => demorar({ ok: true, dados: VENDA } as const),
    },
  });
  // Names all open dialogs, so an extra panel fails the comparison as a replaced one does; with
  // none open it gives an empty list instead of throwing.
  const abertas = () => screen.queryAllByRole('dialog').map(({ ariaLabel }) => ariaLabel);
  await tecla('F10');
  await tecla('Escape');
  await tecla('F7');
  const pesquisa = abertas();
  expect(pesquisa).toEqual(['Consulta de produtos']);
  await act(async () => responder());
  expect(abertas()).toEqual(pesquisa);

  // The list is let through this time, so that Enter can pick order 7 and leave recuperar waiting
  // when Escape and F7 follow.
  await tecla('Escape');
  await tecla('F10');
  await act(async () => responder());
  await tecla('Enter');
  await tecla('Escape');
  await tecla('F7');
  await act(async () => responder());
  expect(abertas()).toEqual(pesquisa);
});

describe('keys faster than the program', () => {
  // No await stands between the keys, so no answer that waits on a promise can arrive before the
  // last of them. The focus is read again for each key, as the one before may have moved it.
  const juntas = (...teclas: [string, object?][]) =>
    act(async () => {
      for (const [key, resto] of teclas) fireEvent.keyDown(document.activeElement!, { key, ...resto });
    });

  test.each<[string, object?]>([['F6'], ['F3', { ctrlKey: true }], ['F11', { ctrlKey: true }]])(
    'opens no panel over the payment: %s right after F5',
    async (key, resto) => {
      await abrir({
        hardware: { reimprimirUltimo: async () => ({ ok: true, dados: { impressao: 'CUPOM' } }) },
        caixa: { saldoDinheiro: async () => 10_000 },
      });
      await juntas(['F5'], [key, resto]);
      expect(screen.getAllByRole('dialog').map(({ ariaLabel }) => ariaLabel)).toEqual([
        'Formas de pagamento',
      ]);
    },
  );

  // Each row gives the key that opens a panel, the button there that leads on, and the text of the
  // field or button that must then have the focus.
  test.each<[string, key: string, resto: object, abrir: string, pergunta: string]>([
    ['the count of the cash', 'F10', { ctrlKey: true }, 'Fechar caixa', 'Dinheiro (R$)'],
    ['the update', 'F1', { ctrlKey: true }, 'Aplicar atualização', 'Sim, atualizar agora'],
    ['a transmission', 'n', { ctrlKey: true }, 'Transmitir Todas', 'Confirmar transmissão (0)'],
  ])('answers no question about %s by an Enter pressed twice', async (_, key, resto, abre, pergunta) => {
    const atualizacao = { ...ATUALIZACAO_EM_DIA, prontaParaAplicar: true };
    const finalizadoras = [{ finalizadoraId: 'dinheiro', finalizadoraNome: 'Dinheiro' }];
    const resumo = { porForma: [], abertoEm: '', fechamentoEm: '' };
    const { feitas } = await abrir({
      venda: { estado: async () => vendaCom([]) },
      atualizacao: { estado: async () => atualizacao, aplicarAgora: aceita as never },
      fiscal: { transmitirPendentes: async () => ({ ok: false, erro: '' }) },
      caixa: {
        prepararFechamento: async () => ({ ok: true, dados: { asCegas: true, finalizadoras } as never }),
        resumoFechamento: async () => ({ ok: true, dados: resumo as never }),
      },
    });
    // With the clock stopped only passar moves time on, so the presses come at 0, 120 and 320 ms
    // however slow the machine is.
    pararRelogio();
    await tecla(key, resto);
    screen.getByRole('button', { name: abre }).focus();
    const enter = () =>
      act(async () => {
        const alvo = document.activeElement as HTMLElement;
        // jsdom presses no button by Enter, so the click is made here, and only if no listener
        // prevented the key, as in a browser.
        if (fireEvent.keyDown(alvo, { key: 'Enter' }) && alvo.matches('button')) alvo.click();
      });
    await enter();
    const aberta = document.activeElement!;
    expect(aberta.closest('label')?.textContent ?? aberta.textContent).toBe(pergunta);
    await passar(120);
    await enter();
    expect(document.activeElement).toBe(aberta);
    expect([...feitas('atualizacao.aplicarAgora'), ...feitas('fiscal.transmitirPendentes')]).toEqual([]);
    await passar(200);
    await enter();
    // The third Enter comes late enough to be an answer, so it is taken and the focus moves on.
    // Without this check, a guard that swallowed Enter for good would pass.
    expect(document.activeElement).not.toBe(aberta);
  });

  test('offers no payment for a sale that was being cancelled when F5 came', async () => {
    let venda = VENDA;
    const cancelarVenda = async () => {
      venda = vendaCom([]);
      return { ok: true, dados: venda } as const;
    };
    await abrir({ venda: { estado: async () => venda, cancelarVenda } });
    // F5 arrives while the cancelling still waits, so the payment can be asked for with the items
    // still there. The empty sale that comes back must take it away, which receberVenda does by
    // clearing emFinalizacao.
    await juntas(['F4'], ['F5']);
    expect(document.activeElement?.id).toBe('entrada-venda');
  });

  test.each<[key: string, resto: object, efeito: string]>([
    ['F6', {}, 'Quantidade: Leite Integral Caixa 1L'],
    ['l', { ctrlKey: true }, 'Existe venda em aberto neste terminal'],
    ['F10', { ctrlKey: true }, 'Finalize, salve ou cancele a venda em aberto antes de fechar o caixa'],
  ])(
    'counts the product that is still being entered when %s %j follows its scan',
    async (key, resto, efeito) => {
      const estado = vendaCom(ITENS_DA_VENDA.slice(-1));
      let responder = () => {};
      const resposta = new Promise<void>(pronto => {
        responder = pronto;
      });
      await abrir({
        venda: {
          // The sale read from here stays empty, so the product can reach the screen only by the
          // held answer of lancarEntrada.
          estado: async () => vendaCom([]),
          lancarEntrada: async () => {
            await resposta;
            return { ok: true, dados: { estado, itemId: 'item-9', descricao: '' } };
          },
        },
      });
      fireEvent.change(document.activeElement!, { target: { value: '7891000600108' } });
      await tecla('Enter');
      await tecla(key, resto);
      // Until the scan is answered the key must show nothing of its effect; acting at once, it
      // would have met an empty sale.
      expect(screen.queryByText(efeito)).toBeNull();
      await act(async () => responder());
      expect(await screen.findByText(efeito)).toBeTruthy();
    },
  );
});

test('ends a cancelled sale in the list of quotes on the register of the counters', async () => {
  // An untouched fake supplies the usual settings, so that servidorFixo is the only one set apart.
  const rede = await criarPdvFalso().pdv.redeLoja.ler();
  const cancelada = { ok: true, dados: vendaCom([]) } as const;
  await abrir({
    venda: { estado: async () => VENDA, cancelarVenda: async () => cancelada },
    redeLoja: { ler: async () => ({ ...rede, servidorFixo: true }) },
    balcao: comOrcamentos().balcao,
  });
  expect(document.activeElement?.id).toBe('entrada-venda');
  await tecla('F4');
  expect(screen.getByText('DETALHES DO ORÇAMENTO')).toBeTruthy();
});

describe('copy of the document', () => {
  // Marks count at the start of a line only: the QR mark inside the TOTAL line stays as text, the
  // line with nothing but a font mark disappears, and what follows a real QR mark gives way to a
  // label.
  const impressao = '<<FONTE_B>>\n<<NEGRITO>>TOTAL <<QR>>\n<<BARRAS>>99\n<<QR>>https://x\nfim';
  const hardware = { reimprimirUltimo: async () => ({ ok: true, dados: { impressao } }) as const };

  test('shows the text without its marks, and takes a digit for the next sale', async () => {
    await abrir({ hardware });
    await tecla('F11', { ctrlKey: true });
    expect(document.querySelector('pre')?.textContent).toBe(
      'TOTAL <<QR>>\n[código de barras] 99\n[QR Code]\nfim',
    );
    // Marking the text with the mouse takes the focus away from the button that Enter presses.
    const fechar = document.activeElement as HTMLElement;
    fechar.blur();
    fireEvent.mouseUp(document.querySelector('pre')!);
    expect(document.activeElement).toBe(fechar);
    // One key does two things: it closes the copy and lands in the entry line, so the first digit
    // of the next code isn't lost.
    await tecla('7');
    expect(screen.queryByRole('dialog')).toBeNull();
    const entrada = document.querySelector<HTMLInputElement>('#entrada-venda');
    expect([entrada?.value, document.activeElement]).toEqual(['7', entrada]);
  });

  test('takes a digit for the search where the quotes are below, and leaves none behind', async () => {
    const rede = await criarPdvFalso().pdv.redeLoja.ler();
    await abrir({
      hardware,
      venda: { estado: async () => vendaCom([]) },
      redeLoja: { ler: async () => ({ ...rede, servidorFixo: true }) },
    });
    await tecla('F11', { ctrlKey: true });
    await tecla('7');
    expect(screen.queryByRole('dialog')).toBeNull();
    expect(screen.getByLabelText<HTMLInputElement>('Buscar')).toMatchObject({ value: '7' });
    // F2 goes to the entry line, which must be empty: the digit went to the search alone.
    await tecla('F2');
    expect(document.querySelector<HTMLInputElement>('#entrada-venda')?.value).toBe('');
  });
});

test('lets the next operator type at once after the closing and its copy', async () => {
  const preparo = { asCegas: false, finalizadoras: [], quantidadeVendas: 0 } as never;
  await abrir({
    venda: { estado: async () => vendaCom([]) },
    caixa: {
      prepararFechamento: async () => ({ ok: true, dados: preparo }),
      resumoFechamento: async () => ({ ok: false, erro: 'Sem resumo.' }),
      fechar: async () => ({ ok: true, dados: { quebraTotalCentavos: 0, impressao: 'FECHAMENTO' } as never }),
    },
  });
  await tecla('F10', { ctrlKey: true });
  await act(async () => fireEvent.click(screen.getByText(/^Confirmar/)));
  expect(screen.getByRole('dialog', { name: 'Caixa fechado | quebra R$ 0,00' })).toBeTruthy();
  await tecla('Escape');
  // Escape on the copy has to leave the focus in the operator's code, with no click needed.
  expect(document.activeElement).toBe(screen.getByLabelText('Usuário (código do operador)'));
});
