import { describe, expect, test } from 'vitest';
import {
  ATALHOS,
  assinaturaTecla,
  atalhosDaRegua,
  atalhosDoBalcao,
  CONTEXTOS_DA_TELA,
  REGUA_BALCAO,
  resolverAcao,
  teclaDa,
} from './atalhos';

const pressionar = (key: string, modificadores: { ctrlKey?: boolean; shiftKey?: boolean } = {}) =>
  assinaturaTecla({ ctrlKey: false, altKey: false, shiftKey: false, key, ...modificadores });

const TELAS = ['venda', 'balcao', 'orcamentos', 'edicao-orcamento', 'venda-caixa-balcao', 'login'] as const;

describe('keyboard map', () => {
  test.each([
    ['F1', 'ajuda', 'novo-dav', 'ajuda', 'novo-dav', 'ajuda', 'ajuda'],
    ['F2', 'cliente', 'salvar-pedido', 'novo-orcamento', 'salvar-pedido', 'cliente', null],
    ['F3', 'cancelar-item', 'cancelar-item', 'rede-loja', 'cancelar-item', 'cancelar-item', null],
    ['F4', 'cancelar-venda', 'cancelar-dav', 'imprimir-orcamento', 'cancelar-dav', 'cancelar-venda', null],
    ['F5', 'finalizar', 'quantidade', 'converter-orcamento', 'quantidade', 'finalizar', null],
    ['F6', 'quantidade', 'sincronizar', 'cancelar-orcamento', 'sincronizar', 'quantidade', null],
    [
      'F7',
      'pesquisa-produto',
      'desconto-item',
      'editar-orcamento',
      'desconto-item',
      'pesquisa-produto',
      null,
    ],
    ['F8', 'ler-balanca', 'cliente', 'buscar-orcamento', 'cliente', 'ler-balanca', null],
    ['F9', 'salvar-pedido', 'alterar-preco', 'sangria', 'alterar-preco', 'salvar-pedido', null],
    ['F10', 'listar-pedidos', 'listar-pedidos', 'fechar-caixa', 'listar-pedidos', 'listar-pedidos', null],
    ['F11', 'abrir-gaveta', null, 'abrir-gaveta', null, 'abrir-gaveta', null],
    ['F12', null, 'ajuda', null, 'ajuda', null, null],
    [
      'Escape',
      'fechar-overlay',
      'fechar-overlay',
      'sair-operador',
      'voltar-orcamentos',
      'voltar-orcamentos',
      'fechar-overlay',
    ],
    ['Ctrl+F10', 'fechar-caixa', null, 'fechar-caixa', null, 'fechar-caixa', null],
    ['Ctrl+D', 'desconto-item', 'desconto-item', null, 'desconto-item', 'desconto-item', null],
    ['PageUp', null, null, 'pagina-anterior', null, null, null],
    ['Shift+F5', null, null, null, null, null, null],
    ['Ctrl+Shift+Delete', null, null, null, null, null, null],
  ])('makes %s do on each screen what that screen shows', (tecla, ...acoes) => {
    expect(TELAS.map(tela => resolverAcao(tecla, CONTEXTOS_DA_TELA[tela]))).toEqual(acoes);
  });

  test('always writes the modifiers of a key in the same order', () => {
    expect(pressionar('u', { shiftKey: true, ctrlKey: true })).toBe('Ctrl+Shift+U');
    expect(pressionar('F5')).toBe('F5');
  });

  test('uses no key twice in the same context', () => {
    expect(new Set(ATALHOS.map(atalho => `${atalho.contexto} ${atalho.tecla}`)).size).toBe(60);
  });

  test('shows the keys of each screen in its ruler, in the order of the map', () => {
    const teclas = (tela?: string) =>
      atalhosDaRegua(tela)
        .map(atalho => atalho.tecla)
        .join(' ');
    expect(teclas()).toBe('F2 F3 F4 F5 F6 F7 F8 F9 F10 F11');
    expect(teclas('orcamentos')).toBe('F2 F4 F5 F7 F6 F9 F10 F11');
    expect(teclas('balcao')).toBe('');
  });

  test('names the key of the register when an action has more than one', () => {
    expect(['fechar-caixa', 'sangria', 'ajuda', 'sair-operador', 'inexistente'].map(teclaDa)).toEqual([
      'Ctrl+F10',
      'Ctrl+F3',
      'F1',
      'Escape',
      '',
    ]);
  });

  test("also lists the keys without a button in the counter's help", () => {
    const ajuda = atalhosDoBalcao();
    expect(ajuda).toHaveLength(22);
    expect(ajuda.find(atalho => atalho.tecla === 'Escape')).toEqual({
      acao: 'fechar-overlay',
      tecla: 'Escape',
      contexto: 'balcao',
      descricao: 'Fecha o overlay aberto ou limpa a entrada',
    });
  });

  test('labels each counter button with the key that does the same', () => {
    for (const botao of REGUA_BALCAO) {
      const [tecla = ''] = botao.texto.split(' - ');
      expect(resolverAcao(tecla, CONTEXTOS_DA_TELA.balcao)).toBe(botao.acao);
    }
  });
});
