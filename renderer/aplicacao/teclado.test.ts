// @vitest-environment jsdom
import { describe, expect, test } from 'vitest';
import type { EstadoVenda } from '../../compartilhado/api';
import type { AcaoAtalho } from '../../compartilhado/atalhos';
import { CAIXA_ABERTO, ITENS_DA_VENDA, OPERADORA, vendaCom } from '../apoio/dados';
import { criarPdvFalso, IDENTIDADE, type Roteiro } from '../apoio/pdv-falso';
import type { EstadoDaTela } from '../programa/estado';
import { criarPrograma } from './criar-programa';
import { calarNavegador, teclaEhDoCampo } from './teclado';

describe('keys that stay with the field', () => {
  // A key stays only where it has work to do: Delete needs text that may be changed, so an empty
  // or read-only input lets it go to the map; ArrowDown stays beside an open product list, but F5
  // not even there.
  test.each<[html: string, tecla: string, doCampo: boolean]>([
    ['<input id="entrada-venda">', 'Enter', true],
    ['<button></button>', 'Enter', true],
    ['<button></button>', 'Backspace', false],
    ['<input value="78">', 'Delete', true],
    ['<input>', 'Delete', false],
    ['<input value="78" readonly>', 'Delete', false],
    ['<input>', 'ArrowDown', false],
    ['<div data-lista-produtos="aberta"><input></div>', 'ArrowDown', true],
    ['<div data-lista-produtos="aberta"><input></div>', 'F5', false],
    ['<div data-filtro-situacao><button></button></div>', ' ', true],
  ])('checks whether %s keeps the key %s', (html, key, doCampo) => {
    document.body.innerHTML = html;
    const target = document.querySelector('input, button');
    expect(teclaEhDoCampo({ key, target })).toBe(doCampo);
  });
});

describe('the second press of a double click', () => {
  // The browser's click count, the time in ms and the place in px; a detail of 0 is a button
  // pressed by a key.
  type Aperto = [detail: number, em?: number, x?: number];

  /** How many presses got through to `i`, or to what stands there alone. */
  function clicar(html: string, apertos: Aperto[] = [[1], [2]], entre = () => {}): number {
    document.body.innerHTML = html;
    // The listeners sit on window in the capture phase, so a press they stop never reaches the
    // handler on the body. Without soltar they would pile up and judge the presses of later cases
    // too.
    const soltar = calarNavegador();
    const ouvidos: Event[] = [];
    document.body.onclick = evento => ouvidos.push(evento);
    const alvo = document.querySelector('i') ?? document.body.firstElementChild!;
    for (const [detail, em = 0, clientX = 0] of apertos) {
      // A key that presses a button is no mouse.
      for (const tipo of detail === 0 ? ['click'] : ['mousedown', 'click']) {
        const evento = new MouseEvent(tipo, { detail, clientX, bubbles: true, cancelable: true });
        // The event's constructor can't set timeStamp, so an own property covers the inherited one
        // and the times in the table decide.
        alvo.dispatchEvent(Object.defineProperty(evento, 'timeStamp', { value: em }));
      }
      entre();
    }
    soltar();
    return ouvidos.length;
  }

  // The second press has a detail of 2 and meets an unchanged target, so it passes unless
  // SO_UMA_VEZ matches. Both inputs pass because .pagamento and aria-haspopup are listed there for
  // buttons only.
  test.each([
    ['<button>Próxima</button>', 2],
    ['<p class="pagamento"><input></p>', 2],
    ['<input aria-haspopup="grid">', 2],
    ['<nav class="regua"><button><i>Cancelar item</i></button></nav>', 1],
    ['<p class="pagamento"><button><i>Excluir</i></button></p>', 1],
    ['<button aria-haspopup="menu">Mais ações</button>', 1],
  ])('on %s leaves %i', (html, ficam) => {
    expect(clicar(html)).toBe(ficam);
  });

  // The limits are 500 ms and 12 px from the press before, not from the first: a third press at
  // 800 ms and 18 px is only 400 ms and 9 px from the second, so it is stopped too. 600 ms or 40
  // px starts a new click. A detail of 2 is enough by itself, even at 700 ms.
  test.each<[string, Aperto[], number]>([
    ['which the browser calls double', [[1], [2, 700]], 1],
    ['by a hand that moves', [[1], [1, 400, 9]], 1],
    ['with a third after it', [[1], [1, 400, 9], [1, 800, 18]], 1],
    ['that comes later', [[1], [1, 600]], 2],
    ['that lies further away', [[1], [1, 100, 40]], 2],
    ['of a key', [[1], [0, 100]], 2],
  ])('on what has come up meanwhile, %s: %j leaves %i', (_, apertos, ficam) => {
    const trocar = () => {
      // The element stays the same and only its words change, so the comparison of the text has to
      // stop the press.
      document.querySelector('button')!.textContent = 'Abrir caixa';
    };
    expect(clicar('<button>Enter</button>', apertos, trocar)).toBe(ficam);
  });
});

describe('actions on each terminal', () => {
  const REDE = { modo: 'CAIXA', servidorFixo: false } as NonNullable<EstadoDaTela['configRede']>;
  const BALCAO = { ...REDE, modo: 'BALCAO' } as const;
  const CAIXA_BALCAO = { ...REDE, servidorFixo: true };
  const comItens = vendaCom(ITENS_DA_VENDA);
  const deOrcamento: EstadoVenda = { ...comItens, origemPedidoId: 'orcamento-7', origemPedidoNumero: 7 };
  const devolver: Roteiro = { balcao: { devolver: async () => ({ ok: true, dados: null }) } };

  // Each row gives the action, what differs from the state set below, the answers of the back end,
  // and the part of the state expected afterwards.
  test.each<[AcaoAtalho, Partial<EstadoDaTela>, Roteiro, Partial<EstadoDaTela>]>([
    ['finalizar', {}, {}, { emFinalizacao: true }],
    ['finalizar', { estadoDaVenda: vendaCom([]) }, {}, aviso('Nenhum item na venda', 'erro')],
    ['quantidade', { itemSelecionadoId: null }, {}, aviso('Selecione um item com as setas')],
    ['item-anterior', { itemSelecionadoId: 'item-1' }, {}, { itemSelecionadoId: 'item-1' }],
    ['item-proximo', { itemSelecionadoId: 'item-1' }, {}, { itemSelecionadoId: 'item-2' }],
    ['sair-operador', {}, {}, aviso('Existe venda em aberto neste terminal', 'erro')],
    [
      'fechar-caixa',
      { configRede: BALCAO },
      {},
      aviso('Este computador é balcão: pagamento e caixa ficam no caixa da loja.', 'alerta'),
    ],
    ['novo-dav', {}, {}, { aviso: null }],
    [
      'voltar-orcamentos',
      { configRede: CAIXA_BALCAO, subtelaCaixaBalcao: 'venda' },
      {},
      aviso('Finalize (F5), salve (F9) ou cancele (F4) a venda antes de voltar aos orçamentos.', 'alerta'),
    ],
    [
      'cancelar-venda',
      { configRede: CAIXA_BALCAO, subtelaCaixaBalcao: 'venda', estadoDaVenda: deOrcamento },
      devolver,
      { subtelaCaixaBalcao: 'orcamentos', ...aviso('Orçamento 7 voltou para a lista, em aberto.') },
    ],
  ])('answers %s in %j', async (acao, estado, roteiro, esperado) => {
    const p = criarPrograma(criarPdvFalso(roteiro).pdv);
    // The row's own state is spread last, so it wins over these defaults.
    p.mudar({
      identidadeAtual: IDENTIDADE,
      sessaoDoOperador: OPERADORA,
      sessaoDeCaixa: CAIXA_ABERTO,
      estadoDaVenda: comItens,
      itemSelecionadoId: 'item-9',
      ...estado,
    });
    await p.executarAcao(acao);
    expect(p.ler()).toMatchObject(esperado);
  });
});

/**
 * A function declaration is hoisted, so the table above can already call it.
 */
function aviso(texto: string, tipo: NonNullable<EstadoDaTela['aviso']>['tipo'] = 'informacao') {
  return { aviso: { texto, tipo } };
}
