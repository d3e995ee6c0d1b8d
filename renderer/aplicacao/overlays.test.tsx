// @vitest-environment jsdom
import { act, fireEvent, screen } from '@testing-library/react';
import { describe, expect, test, vi } from 'vitest';
import type { PedidoLiberacao, Recusa, StatusLiberacao } from '../../compartilhado/api';
import { abrirPagina, pararRelogio, passar, tecla } from '../../testes/apoio/pagina-aberta';
import { ITENS_DA_VENDA, produto, vendaCom } from '../apoio/dados';
import { comOrcamentos } from '../apoio/orcamentos';
import { ATUALIZACAO_EM_DIA, criarPdvFalso, type Roteiro } from '../apoio/pdv-falso';

const VENDA = vendaCom(ITENS_DA_VENDA);
const aceita = async () => ({ ok: true, dados: VENDA }) as const;

async function abrir(roteiro: Roteiro) {
  const falso = criarPdvFalso({ venda: { estado: async () => VENDA } });
  falso.roteirizar(roteiro);
  return abrirPagina(falso);
}

const digitar = (rotulo: string, value: string) => {
  const campo = screen.getByLabelText<HTMLInputElement>(rotulo);
  fireEvent.change(campo, { target: { value } });
  return campo;
};

describe('supervisor approval', () => {
  const recusa: Recusa = {
    ok: false,
    erro: 'Precisa do fiscal.',
    liberacao: {
      acao: 'CANCELAR_ITEM',
      titulo: 'Cancelar item',
      alvoItemId: 'item-9',
      clienteId: null,
      valorCentavos: 3354,
      contexto: { itemDescricao: 'Leite', dinheiroEmCaixa: 33.54, descontoPedidoPct: 12.5 },
    },
  };

  /** The back end of requests: each one that is asked is kept, and the test decides them. */
  function fiscalDeTeste(): Roteiro & { decidir: (id: string, status: StatusLiberacao) => void } {
    const pedidos: PedidoLiberacao[] = [];
    const estado = async () => ({ pedidos: [...pedidos], bloqueioPinAte: null, temFiscalComPin: true });
    const decidir = (id: string, status: StatusLiberacao) => {
      const i = pedidos.findIndex(pedido => pedido.id === id);
      pedidos[i] = { ...pedidos[i]!, status };
    };
    return {
      decidir,
      venda: {
        estado: async () => VENDA,
        cancelarItem: async (_, id) => {
          const usado = pedidos.findIndex(pedido => pedido.id === id);
          if (usado < 0) return recusa;
          pedidos.splice(usado, 1);
          return { ok: true, dados: VENDA };
        },
      },
      liberacao: {
        estado,
        atualizar: estado,
        cancelar: async () => ({ ok: true, dados: null }),
        pedir: async ({ acao, motivo }) => {
          const dados = {
            id: `pedido-${pedidos.length + 1}`,
            acao,
            motivo,
            status: 'PENDENTE',
            enviado: true,
          };
          pedidos.unshift(dados as PedidoLiberacao);
          return { ok: true, dados: dados as PedidoLiberacao };
        },
        porPin: async (id, _, pin) => {
          if (pin !== '4321') return { ok: false, erro: 'Usuário ou senha do fiscal não conferem.' };
          decidir(id, 'APROVADO');
          return { ok: true, dados: pedidos.find(pedido => pedido.id === id)! };
        },
      },
    };
  }

  test('makes no second request after a wrong PIN, and repeats the operation after the right one', async () => {
    const { feitas } = await abrir(fiscalDeTeste());
    await tecla('F3');
    const contexto = [...document.querySelectorAll('dl > div')].map(linha => linha.textContent);
    expect(contexto).toEqual(['ItemLeite', 'Dinheiro em caixaR$ 33,54', 'Desconto pedido12,5%']);
    const senha = digitar('Senha do fiscal', 'a11b11');
    expect([senha.value, document.activeElement]).toEqual(['1111', senha]);
    await tecla('Enter');
    expect(screen.getByText('Usuário ou senha do fiscal não conferem.')).toBeTruthy();
    digitar('Senha do fiscal', '4321');
    await tecla('Enter');
    expect(feitas('liberacao.pedir')).toHaveLength(1);
    expect(feitas('venda.cancelarItem')).toEqual([
      ['item-9', undefined],
      ['item-9', 'pedido-1'],
    ]);
    expect(screen.queryByRole('dialog')).toBeNull();
    // What was used up leaves no badge.
    expect(screen.queryByText(/^Liberado por/)).toBeNull();
  });

  test('goes by the decision on the new request when the supervisor is asked after a wrong PIN', async () => {
    const roteiro = fiscalDeTeste();
    const { feitas } = await abrir(roteiro);
    await tecla('F3');
    digitar('Senha do fiscal', '1111');
    await tecla('Enter');
    await tecla('F10');
    expect(screen.getByRole('dialog', { name: 'Venda travada: aguardando o fiscal' })).toBeTruthy();
    roteiro.decidir('pedido-2', 'APROVADO');
    // Any later reading of the requests brings the decision.
    digitar('Senha do fiscal', '1111');
    await tecla('Enter');
    expect(feitas('venda.cancelarItem').at(-1)).toEqual(['item-9', 'pedido-2']);
    // The supervisor sees one question.
    expect(feitas('liberacao.cancelar')).toEqual([['pedido-1']]);
  });

  test('keeps the next question open when the answer to a PIN comes late', async () => {
    vi.useFakeTimers();
    const roteiro = fiscalDeTeste();
    const liberacao = { ...recusa.liberacao!, titulo: 'Reabrir a venda' };
    roteiro.venda!.cancelarItem = async (_, id) => (id ? { ...recusa, liberacao } : recusa);
    const decidir = roteiro.liberacao!.porPin!;
    let responder = () => {};
    roteiro.liberacao!.porPin = async (...dados) => {
      const resposta = await decidir(...dados);
      await new Promise<void>(pronto => {
        responder = pronto;
      });
      return resposta;
    };
    await abrir(roteiro);
    await tecla('F3');
    await tecla('F10');
    digitar('Senha do fiscal', '4321');
    await tecla('Enter');
    // The approval comes with the regular question before the answer does.
    await act(() => vi.advanceTimersByTimeAsync(3000));
    expect(screen.getByText('Reabrir a venda')).toBeTruthy();
    await act(async () => responder());
    expect(screen.getByText('Reabrir a venda')).toBeTruthy();
  });

  test('selects the only supervisor, even one who arrives after the question', async () => {
    const roteiro = fiscalDeTeste();
    roteiro.liberacao!.fiscais = async () => [];
    const { feitas, roteirizar } = await abrir(roteiro);
    const rita = { id: 'fiscal-2', nome: 'Rita', codigoOperador: 9, alcadaCentavos: null };
    roteirizar({ liberacao: { fiscais: async () => [rita] } });
    await tecla('F3');
    digitar('Senha do fiscal', '4321');
    await tecla('Enter');
    expect(feitas('liberacao.porPin')).toEqual([['pedido-1', 'Rita', '4321']]);
  });

  test('moves on to the PIN at Enter once a supervisor is picked from the list', async () => {
    const roteiro = fiscalDeTeste();
    roteiro.liberacao!.fiscais = async () =>
      ['Ana', 'Rita'].map(nome => ({ id: nome, nome, codigoOperador: 1, alcadaCentavos: null }));
    const { feitas } = await abrir(roteiro);
    await act(async () => void (await roteiro.liberacao!.pedir!({ motivo: 'Cancelar item' } as never)));
    await tecla('F3');
    await tecla('Escape');
    await tecla('F8', { ctrlKey: true });
    fireEvent.change(document.activeElement!, { target: { value: 'Rita' } });
    await tecla('Enter');
    fireEvent.change(document.activeElement!, { target: { value: '4321' } });
    await tecla('Enter');
    expect(feitas('liberacao.porPin')).toEqual([['pedido-1', 'Rita', '4321']]);
  });

  test('opens no drawer in the next session for a request of the operator who left', async () => {
    vi.useFakeTimers();
    const roteiro = fiscalDeTeste();
    const { feitas } = await abrir({
      ...roteiro,
      venda: { estado: async () => vendaCom([]) },
      hardware: { abrirGaveta: async () => recusa },
    });
    await tecla('F11');
    await tecla('F10');
    await act(() => vi.advanceTimersByTimeAsync(306_000));
    await act(async () => fireEvent.click(screen.getByText('Trocar de operador')));
    roteiro.decidir('pedido-1', 'APROVADO');
    await act(() => vi.advanceTimersByTimeAsync(3000));
    expect(feitas('hardware.abrirGaveta')).toEqual([['manual', undefined]]);
  });

  test('takes the PIN next when the supervisor was asked by a press on the button', async () => {
    await abrir(fiscalDeTeste());
    await tecla('F3');
    const pedir = screen.getByRole('button', { name: /Pedir ao fiscal/ });
    pedir.focus();
    await act(async () => fireEvent.click(pedir));
    expect(document.activeElement).toBe(screen.getByLabelText('Senha do fiscal'));
  });

  test('gives up the waiting request at Esc', async () => {
    const { feitas } = await abrir(fiscalDeTeste());
    await tecla('F3');
    await tecla('F10', { ctrlKey: true });
    expect(feitas('liberacao.pedir')).toEqual([]);
    await tecla('F10');
    await tecla('Escape');
    expect(feitas('liberacao.cancelar')).toEqual([['pedido-1']]);
    expect(screen.getByText('Pedido ao fiscal cancelado. A venda segue sem a liberação.')).toBeTruthy();
  });
});

describe('values asked of the operator', () => {
  test.each<
    [abrir: [string, object?], texto: string, chamada: string, dados: unknown[] | null, aviso?: string]
  >([
    [['F6'], '2,5', 'venda.alterarQuantidade', ['item-9', 2500, 'MANUAL', undefined]],
    [['F6'], '12345678', 'venda.alterarQuantidade', null, 'Quantidade inválida'],
    [['d', { ctrlKey: true }], '7,5%', 'venda.descontoItemPercentual', ['item-9', 750, undefined]],
    [
      ['D', { ctrlKey: true, shiftKey: true }],
      'x',
      'venda.descontoVendaPercentual',
      null,
      'Percentual inválido',
    ],
    [['p', { ctrlKey: true }], '4,99', 'venda.alterarPreco', ['item-9', 499, undefined]],
    [['p', { ctrlKey: true }], '-1', 'venda.alterarPreco', null, 'Preço inválido'],
  ])('handles %j with "%s"', async ([key, resto], texto, chamada, dados, aviso) => {
    const { feitas } = await abrir({
      venda: {
        estado: async () => VENDA,
        alterarQuantidade: aceita,
        alterarPreco: aceita,
        descontoItemPercentual: aceita,
      },
    });
    await tecla(key, resto);
    fireEvent.change(document.activeElement!, { target: { value: texto } });
    // A second Enter comes before the answer.
    const campo = document.activeElement!;
    await act(async () => {
      fireEvent.keyDown(campo, { key: 'Enter' });
      fireEvent.keyDown(campo, { key: 'Enter' });
    });
    expect(feitas(chamada)).toEqual(dados ? [dados] : []);
    expect(screen.queryByRole('dialog') === null).toBe(dados !== null);
    if (aviso) expect(screen.getAllByText(aviso)).toBeTruthy();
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
      expect(screen.queryByText(efeito)).toBeNull();
      await act(async () => responder());
      expect(screen.getByText(efeito)).toBeTruthy();
    },
  );

  test('turns the weight of a weighed product into quantity and code', async () => {
    const pesavel = produto({ pesavel: true, descricao: 'Contra Filé' }) as never;
    const { feitas } = await abrir({
      catalogo: { detalheProdutoPorCodigo: async () => pesavel },
      venda: {
        estado: async () => VENDA,
        lancarEntrada: async () => ({ ok: true, dados: { estado: VENDA, itemId: 'item-9', descricao: '' } }),
      },
    });
    fireEvent.change(document.activeElement!, { target: { value: '15' } });
    await tecla('Enter');
    const recusas: number[] = [];
    for (const peso of ['0', '1,2345', '1,5']) {
      fireEvent.change(document.activeElement!, { target: { value: peso } });
      await tecla('Enter');
      recusas.push(screen.queryAllByText(/Peso inválido/).length);
    }
    expect(feitas('venda.lancarEntrada')).toEqual([['1,5*15', null, null, 'produto-6']]);
    // Beside the launched product the refusal would look like its own.
    expect(recusas).toEqual([2, 2, 0]);
  });
});

test('keeps what was opened later on screen when orders arrive late', async () => {
  let responder = () => {};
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
  const abertas = () => screen.queryAllByRole('dialog').map(({ ariaLabel }) => ariaLabel);
  await tecla('F10');
  await tecla('F7');
  const pesquisa = abertas();
  await act(async () => responder());
  expect(abertas()).toEqual(pesquisa);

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
    pararRelogio();
    await tecla(key, resto);
    screen.getByRole('button', { name: abre }).focus();
    const enter = () =>
      act(async () => {
        const alvo = document.activeElement as HTMLElement;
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
    expect(document.activeElement).not.toBe(aberta);
  });

  test('offers no payment for a sale that was being cancelled when F5 came', async () => {
    let venda = VENDA;
    const cancelarVenda = async () => {
      venda = vendaCom([]);
      return { ok: true, dados: venda } as const;
    };
    await abrir({ venda: { estado: async () => venda, cancelarVenda } });
    await juntas(['F4'], ['F5']);
    expect(document.activeElement?.id).toBe('entrada-venda');
  });
});

test('ends a cancelled sale in the list of quotes on the register of the counters', async () => {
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
    await tecla('7');
    expect(screen.queryByRole('dialog')).toBeNull();
    const entrada = document.querySelector<HTMLInputElement>('#entrada-venda');
    expect([entrada?.value, document.activeElement]).toEqual(['7', entrada]);
  });

  test('leaves no digit behind where there is no sale below', async () => {
    const rede = await criarPdvFalso().pdv.redeLoja.ler();
    await abrir({
      hardware,
      venda: { estado: async () => vendaCom([]) },
      redeLoja: { ler: async () => ({ ...rede, servidorFixo: true }) },
    });
    await tecla('F11', { ctrlKey: true });
    await tecla('7');
    expect(screen.getByRole('dialog')).toBeTruthy();
    await tecla('Escape');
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
  expect(document.activeElement).toBe(screen.getByLabelText('Usuário (código do operador)'));
});
