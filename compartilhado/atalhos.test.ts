/*
 * Checks the keyboard map both as data and through the functions that read it. Key signatures are
 * resolved against the contexts of a screen, and the rulers, the counter's buttons and its help
 * are then held to the same answers. A label that promises one action while its key performs
 * another therefore fails here.
 */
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

/**
 * The overrides are spread last, so they replace the false defaults. Alt cannot be passed and
 * stays false.
 */
const pressionar = (key: string, modificadores: { ctrlKey?: boolean; shiftKey?: boolean } = {}) =>
  assinaturaTecla({ ctrlKey: false, altKey: false, shiftKey: false, key, ...modificadores });

describe('keyboard map', () => {
  test.each([
    ['F5', 'venda', 'finalizar'],
    ['F5', 'balcao', 'quantidade'],
    ['F5', 'orcamentos', 'converter-orcamento'],
    ['F5', 'login', null],
    // The counter cash register edits as a counter, and leaves as itself.
    ['F5', 'edicao-orcamento', 'quantidade'],
    ['Escape', 'edicao-orcamento', 'voltar-orcamentos'],
    ['Ctrl+F10', 'balcao', null],
    ['Shift+F5', 'venda', null],
  ] as const)('gives %s on the screen "%s" the meaning %s', (tecla, tela, acao) => {
    expect(resolverAcao(tecla, CONTEXTOS_DA_TELA[tela])).toBe(acao);
  });

  test('always writes the modifiers of a key in the same order', () => {
    expect(pressionar('u', { shiftKey: true, ctrlKey: true })).toBe('Ctrl+Shift+U');
    expect(pressionar('F5')).toBe('F5');
  });

  test('uses no key twice in the same context', () => {
    // Context and key are joined into one string, and the set drops repeats, so a duplicate makes
    // it smaller than the map. F5 may still occur in both "venda" and "balcao".
    expect(new Set(ATALHOS.map(atalho => `${atalho.contexto} ${atalho.tecla}`)).size).toBe(ATALHOS.length);
  });

  test.each([
    ['venda', undefined],
    ['orcamentos', 'orcamentos'],
  ] as const)('shows in the ruler of "%s" what its keys do there', (tela, regua) => {
    // For "venda" the argument is undefined, which exercises the default parameter.
    const botoes = atalhosDaRegua(regua);
    // Without this check an empty ruler would pass, since the loop below would assert nothing.
    expect(botoes.length).toBeGreaterThan(0);
    for (const { tecla, acao } of botoes) expect(resolverAcao(tecla, CONTEXTOS_DA_TELA[tela])).toBe(acao);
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
    // The hidden entry has no description of its own, so this text comes from the map, while the
    // context is rewritten from "geral" to "balcao".
    expect(ajuda.find(atalho => atalho.tecla === 'Escape')).toEqual({
      acao: 'fechar-overlay',
      tecla: 'Escape',
      contexto: 'balcao',
      descricao: 'Fecha o overlay aberto ou limpa a entrada',
    });
  });

  test('labels each counter button with the key that does the same', () => {
    for (const botao of REGUA_BALCAO) {
      // "F2 - Gravar e Imprimir" yields "F2".
      const [tecla = ''] = botao.texto.split(' - ');
      expect(resolverAcao(tecla, CONTEXTOS_DA_TELA.balcao)).toBe(botao.acao);
    }
  });
});
