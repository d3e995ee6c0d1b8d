/**
 * Holds the keyboard map of the point of sale and answers questions about it. A key event becomes
 * a signature such as "Ctrl+F10", which is looked up in the contexts of the current screen, in
 * their order, to give an action or null. Rulers, key labels and the counter's help are derived
 * from the same rows, so that what is shown agrees with what a key does. The counter's buttons and
 * hidden keys are separate hand-written lists that must be kept in step with the map. All of it is
 * constant data, and the functions change nothing.
 */
export type ContextoAtalho = 'venda' | 'caixa' | 'geral' | 'balcao' | 'orcamentos' | 'caixa-balcao';

interface LinhaDoMapa {
  acao: string;
  tecla: string;
  contexto: ContextoAtalho;
  descricao: string;
  /**
   * Absent counts as false. The "balcao" rows leave it out because their buttons come from
   * `REGUA_BALCAO`.
   */
  naRegua?: boolean;
}

// The order counts: rulers and the help screen keep it, and `teclaDa` answers an action's first key.
const MAPA = [
  { acao: 'cliente', tecla: 'F2', contexto: 'venda', descricao: 'Nominar cupom', naRegua: true },
  { acao: 'cancelar-item', tecla: 'F3', contexto: 'venda', descricao: 'Cancelar item', naRegua: true },
  { acao: 'cancelar-venda', tecla: 'F4', contexto: 'venda', descricao: 'Cancelar cupom', naRegua: true },
  { acao: 'finalizar', tecla: 'F5', contexto: 'venda', descricao: 'Finalizar venda', naRegua: true },
  { acao: 'quantidade', tecla: 'F6', contexto: 'venda', descricao: 'Quantidade item', naRegua: true },
  {
    acao: 'pesquisa-produto',
    tecla: 'F7',
    contexto: 'venda',
    descricao: 'Pesquisar produtos',
    naRegua: true,
  },
  { acao: 'ler-balanca', tecla: 'F8', contexto: 'venda', descricao: 'Balança', naRegua: true },
  { acao: 'salvar-pedido', tecla: 'F9', contexto: 'venda', descricao: 'Salvar venda', naRegua: true },
  { acao: 'listar-pedidos', tecla: 'F10', contexto: 'venda', descricao: 'Recuperar venda', naRegua: true },
  { acao: 'abrir-gaveta', tecla: 'F11', contexto: 'caixa', descricao: 'Abrir gaveta', naRegua: true },
  { acao: 'ajuda', tecla: 'F1', contexto: 'geral', descricao: 'Mapa de atalhos' },
  {
    acao: 'sincronizar',
    tecla: 'Ctrl+F9',
    contexto: 'geral',
    descricao: 'Sincronizar agora e painel de sincronização',
  },
  { acao: 'reimprimir', tecla: 'Ctrl+F11', contexto: 'geral', descricao: 'Reimprimir o último documento' },
  {
    acao: 'sobre',
    tecla: 'Ctrl+F1',
    contexto: 'geral',
    descricao: 'Sobre o PDV: versão, canal e verificar atualização',
  },
  {
    acao: 'notas-fiscais',
    tecla: 'Ctrl+N',
    contexto: 'geral',
    descricao: 'Notas fiscais deste terminal: pendentes, rejeitadas e reimpressão',
  },
  {
    acao: 'perifericos',
    tecla: 'Ctrl+H',
    contexto: 'geral',
    descricao: 'Configurações deste caixa: impressora, balança, gaveta e cor da tela',
  },
  {
    acao: 'impressoras',
    tecla: 'Ctrl+I',
    contexto: 'geral',
    descricao: 'Impressoras: formato e impressora de cada documento, com teste',
  },
  {
    acao: 'aplicar-atualizacao',
    tecla: 'Ctrl+Shift+U',
    contexto: 'geral',
    descricao: 'Aplicar a atualização já baixada (o PDV reinicia)',
  },
  {
    acao: 'fechar-overlay',
    tecla: 'Escape',
    contexto: 'geral',
    descricao: 'Fecha o overlay aberto ou limpa a entrada',
  },
  { acao: 'confirmar', tecla: 'Enter', contexto: 'geral', descricao: 'Confirma o campo ou lança o item' },
  { acao: 'desconto-item', tecla: 'Ctrl+D', contexto: 'venda', descricao: 'Desconto no item selecionado' },
  {
    acao: 'desconto-venda',
    tecla: 'Ctrl+Shift+D',
    contexto: 'venda',
    descricao: 'Desconto no total da venda',
  },
  {
    acao: 'alterar-preco',
    tecla: 'Ctrl+P',
    contexto: 'venda',
    descricao: 'Alterar o preço do item selecionado',
  },
  {
    acao: 'receber-crediario',
    tecla: 'Ctrl+R',
    contexto: 'venda',
    descricao: 'Receber crediário do cliente',
  },
  {
    acao: 'pedir-liberacao',
    tecla: 'Ctrl+F8',
    contexto: 'venda',
    descricao: 'Liberar com o PIN do fiscal aqui no caixa',
  },
  { acao: 'cancelar-item', tecla: 'Delete', contexto: 'venda', descricao: 'Cancelar o item selecionado' },
  { acao: 'item-anterior', tecla: 'ArrowUp', contexto: 'venda', descricao: 'Selecionar o item de cima' },
  { acao: 'item-proximo', tecla: 'ArrowDown', contexto: 'venda', descricao: 'Selecionar o item de baixo' },
  { acao: 'novo-dav', tecla: 'F1', contexto: 'balcao', descricao: 'Novo DAV' },
  { acao: 'salvar-pedido', tecla: 'F2', contexto: 'balcao', descricao: 'Gravar e imprimir o DAV' },
  { acao: 'cancelar-dav', tecla: 'F4', contexto: 'balcao', descricao: 'Cancelar o DAV aberto' },
  { acao: 'cancelar-item', tecla: 'F3', contexto: 'balcao', descricao: 'Excluir o item selecionado' },
  { acao: 'quantidade', tecla: 'F5', contexto: 'balcao', descricao: 'Alterar a quantidade do item' },
  {
    acao: 'sincronizar',
    tecla: 'F6',
    contexto: 'balcao',
    descricao: 'Sincronizar com o caixa do balcão agora',
  },
  {
    acao: 'desconto-item',
    tecla: 'F7',
    contexto: 'balcao',
    descricao: 'Desconto no item ou na venda inteira, em valor ou percentual',
  },
  { acao: 'cliente', tecla: 'F8', contexto: 'balcao', descricao: 'Cliente do DAV' },
  { acao: 'alterar-preco', tecla: 'F9', contexto: 'balcao', descricao: 'Alterar valor' },
  { acao: 'ajuda', tecla: 'F12', contexto: 'balcao', descricao: 'Mapa de atalhos' },
  {
    acao: 'trocar-vendedor',
    tecla: 'Ctrl+B',
    contexto: 'balcao',
    descricao: 'Trocar o vendedor do orçamento',
  },
  { acao: 'novo-orcamento', tecla: 'F2', contexto: 'orcamentos', descricao: 'Nova venda', naRegua: true },
  { acao: 'imprimir-orcamento', tecla: 'F4', contexto: 'orcamentos', descricao: 'Imprimir', naRegua: true },
  {
    acao: 'converter-orcamento',
    tecla: 'F5',
    contexto: 'orcamentos',
    descricao: 'Converter em venda',
    naRegua: true,
  },
  { acao: 'editar-orcamento', tecla: 'F7', contexto: 'orcamentos', descricao: 'Editar', naRegua: true },
  { acao: 'cancelar-orcamento', tecla: 'F6', contexto: 'orcamentos', descricao: 'Cancelar', naRegua: true },
  { acao: 'buscar-orcamento', tecla: 'F8', contexto: 'orcamentos', descricao: 'Buscar' },
  { acao: 'rede-loja', tecla: 'F3', contexto: 'orcamentos', descricao: 'Rede da loja' },
  { acao: 'sair-operador', tecla: 'Escape', contexto: 'orcamentos', descricao: 'Sair' },
  { acao: 'item-anterior', tecla: 'ArrowUp', contexto: 'orcamentos', descricao: 'Orçamento de cima' },
  { acao: 'item-proximo', tecla: 'ArrowDown', contexto: 'orcamentos', descricao: 'Orçamento de baixo' },
  { acao: 'pagina-anterior', tecla: 'PageUp', contexto: 'orcamentos', descricao: 'Página anterior' },
  { acao: 'pagina-proxima', tecla: 'PageDown', contexto: 'orcamentos', descricao: 'Próxima página' },
  {
    acao: 'voltar-orcamentos',
    tecla: 'Escape',
    contexto: 'caixa-balcao',
    descricao: 'Voltar aos orçamentos da loja',
  },
  { acao: 'sangria', tecla: 'Ctrl+F3', contexto: 'caixa', descricao: 'Sangria' },
  { acao: 'suprimento', tecla: 'Ctrl+F4', contexto: 'caixa', descricao: 'Suprimento' },
  {
    acao: 'fechar-caixa',
    tecla: 'Ctrl+F10',
    contexto: 'caixa',
    descricao: 'Fechamento de caixa com conferência cega',
  },
  {
    acao: 'resumo-diario',
    tecla: 'Ctrl+F5',
    contexto: 'caixa',
    descricao: 'Resumo do dia: vendas, formas de pagamento, sangrias e suprimentos (senha do fiscal)',
  },
  { acao: 'sair-operador', tecla: 'Ctrl+L', contexto: 'caixa', descricao: 'Encerrar a sessão do operador' },
  { acao: 'sangria', tecla: 'F9', contexto: 'orcamentos', descricao: 'Sangria', naRegua: true },
  { acao: 'fechar-caixa', tecla: 'F10', contexto: 'orcamentos', descricao: 'Fechar caixa', naRegua: true },
  { acao: 'abrir-gaveta', tecla: 'F11', contexto: 'orcamentos', descricao: 'Gaveta', naRegua: true },
] as const satisfies readonly LinhaDoMapa[];

/**
 * The union of the action names written in the map. It works because `as const` keeps the literals
 * and `satisfies` checks the rows without widening them; annotating the map as `LinhaDoMapa[]`
 * would turn this into plain string, and a misspelt action in the lists below would compile.
 */
export type AcaoAtalho = (typeof MAPA)[number]['acao'];

export interface Atalho extends LinhaDoMapa {
  acao: AcaoAtalho;
  /**
   * Set on the rows of `ATALHOS_PLANEJADOS`; rows of the map do not carry it.
   */
  planejado?: boolean;
}

/**
 * The same array under a wider type, not a copy. Through it the optional fields can be read on any
 * row, including those that do not write them.
 */
export const ATALHOS: readonly Atalho[] = MAPA;

/** Foreseen keys: the help screen lists them, no key press reaches them. */
export const ATALHOS_PLANEJADOS: readonly Atalho[] = [
  {
    acao: 'confirmar',
    tecla: 'Ctrl+Shift+Delete',
    contexto: 'geral',
    descricao: 'Cancelar cupom fiscal já emitido',
    planejado: true,
  },
];

export interface BotaoDoBalcao {
  acao: AcaoAtalho;
  texto: string;
  /**
   * Describes the button alone: `resolverAcao` does not look at it, so a false or true here does
   * not stop the key from resolving to its action.
   */
  precisaItem: boolean;
}

/**
 * The part of `texto` before " - " must be the exact signature of a key that gives `acao` on the
 * counter. The label is typed by hand, so a key moved in the map has to be moved here too.
 */
export const REGUA_BALCAO: readonly BotaoDoBalcao[] = [
  { acao: 'novo-dav', texto: 'F1 - Novo Orçamento', precisaItem: false },
  { acao: 'salvar-pedido', texto: 'F2 - Gravar e Imprimir', precisaItem: true },
  { acao: 'cancelar-item', texto: 'F3 - Excluir item', precisaItem: true },
  { acao: 'cancelar-dav', texto: 'F4 - Cancelar', precisaItem: true },
  { acao: 'quantidade', texto: 'F5 - Quantidade', precisaItem: true },
  { acao: 'sincronizar', texto: 'F6 - Sincronizar', precisaItem: false },
  { acao: 'desconto-item', texto: 'F7 - Desconto', precisaItem: true },
  { acao: 'cliente', texto: 'F8 - Cliente', precisaItem: false },
  { acao: 'alterar-preco', texto: 'F9 - Valor', precisaItem: false },
];

export interface TeclaOculta {
  tecla: string;
  acao: AcaoAtalho;
  /**
   * When left out, `atalhosDoBalcao` takes the text from the map row with the same key and action.
   */
  descricao?: string;
}

/** Keys that work on the counter without a button; listed in its help alone. */
export const OCULTOS_DO_BALCAO: readonly TeclaOculta[] = [
  {
    tecla: 'Enter',
    acao: 'confirmar',
    descricao:
      'No Número vazio: abre o orçamento e vai ao Vendedor. No Vendedor: aceita o código; vazio ou código que não existe abre a lista. Na busca: setas escolhem e Enter leva o produto da lista na grade para a Quantidade, já com 1; o Enter de lá lança. Vazia, abre a lista em ordem alfabética. Código de barras lança direto',
  },
  { tecla: 'Escape', acao: 'fechar-overlay' },
  { tecla: 'Delete', acao: 'cancelar-item', descricao: 'Excluir o item selecionado (o mesmo do F3)' },
  { tecla: 'ArrowUp', acao: 'item-anterior' },
  { tecla: 'ArrowDown', acao: 'item-proximo' },
  {
    tecla: 'Ctrl+Shift+D',
    acao: 'desconto-venda',
    descricao: 'Desconto na venda inteira (a janela do F7 já em Venda inteira)',
  },
  { tecla: 'Ctrl+P', acao: 'alterar-preco' },
  { tecla: 'Ctrl+H', acao: 'perifericos' },
  { tecla: 'Ctrl+I', acao: 'impressoras' },
  { tecla: 'Ctrl+F1', acao: 'sobre' },
  { tecla: 'Ctrl+Shift+U', acao: 'aplicar-atualizacao' },
];

/** Contexts that each screen consults, the first one that holds the key wins. */
export const CONTEXTOS_DA_TELA = {
  login: ['geral'],
  venda: ['venda', 'caixa', 'geral'],
  balcao: ['balcao', 'venda', 'geral'],
  orcamentos: ['orcamentos', 'caixa', 'geral'],
  'edicao-orcamento': ['balcao', 'caixa-balcao', 'venda', 'geral'],
  'venda-caixa-balcao': ['caixa-balcao', 'venda', 'caixa', 'geral'],
} as const satisfies Record<string, readonly ContextoAtalho[]>;

/** What a signature needs of the window's key event. */
export interface TeclaPressionada {
  ctrlKey: boolean;
  altKey: boolean;
  shiftKey: boolean;
  /**
   * The name the browser gives the key: "F5", "Escape", "ArrowUp", or the typed character itself.
   */
  key: string;
}

/**
 * Builds the text that is compared with `tecla`, so both must be spelled alike. Ctrl and Shift
 * held with "d" give "Ctrl+Shift+D".
 */
export function assinaturaTecla(evento: TeclaPressionada): string {
  const partes: string[] = [];
  // The order Ctrl, Alt, Shift is fixed here and does not depend on which was pressed first. A map
  // row written "Shift+Ctrl+D" would never match.
  if (evento.ctrlKey) partes.push('Ctrl');
  if (evento.altKey) partes.push('Alt');
  if (evento.shiftKey) partes.push('Shift');
  // A single character is raised to upper case because the event gives "p" or "P" depending on
  // Shift and Caps Lock, while the map has "Ctrl+P". Longer names keep their case: "Escape" in
  // capitals would match no row.
  partes.push(evento.key.length === 1 ? evento.key.toUpperCase() : evento.key);
  return partes.join('+');
}

/**
 * The match is on the whole signature: "Shift+F5" does not fall back to "F5", and gives null when
 * no context holds it.
 */
export function resolverAcao(assinatura: string, contextos: readonly ContextoAtalho[]): AcaoAtalho | null {
  // Contexts form the outer loop so that their order decides, not the order of the map. When a
  // quote is edited, F5 is found in "balcao" as "quantidade"; searching the rows first would reach
  // the "venda" row and answer "finalizar". In the same way Escape finds "caixa-balcao" before
  // "geral" and goes back to the quotes.
  for (const contexto of contextos) {
    // At most one row can match, as long as no context uses a key twice.
    const linha = ATALHOS.find(atalho => atalho.contexto === contexto && atalho.tecla === assinatura);
    if (linha) return linha.acao;
  }
  return null;
}

/** The sale's ruler also holds the drawer's key. */
export function atalhosDaRegua(tela = 'venda'): Atalho[] {
  // `tela` is compared with the contexts of the rows, not with the keys of `CONTEXTOS_DA_TELA`. A
  // name that is not a context, such as "edicao-orcamento", gives an empty list and no error; so
  // does "balcao", which has no ruler rows.
  const contextos = tela === 'venda' ? ['venda', 'caixa'] : [tela];
  // Filtering keeps the map's order. The sale gets its keys F2 to F10 and then F11 from "caixa";
  // the quotes get F2, F4, F5, F7, F6, F9, F10 and F11.
  return ATALHOS.filter(atalho => atalho.naRegua && contextos.includes(atalho.contexto));
}

/**
 * Ignores the context, so the answer is the first key in the map on any screen: "salvar-pedido"
 * gives "F9", the sale's key, although the counter uses F2. An unknown action gives an empty
 * string, so a caller can print the result without a null check.
 */
export function teclaDa(acao: string): string {
  return ATALHOS.find(atalho => atalho.acao === acao)?.tecla ?? '';
}

/** The counter's help: its own keys, then the hidden ones that really reach their action there. */
export function atalhosDoBalcao(): Atalho[] {
  const proprios = ATALHOS.filter(atalho => atalho.contexto === 'balcao');
  // A hidden key is listed only if pressing it on the counter gives the action it claims. If
  // "balcao" took Ctrl+P for something else, that entry would drop out of the help instead of
  // describing the wrong action.
  const ocultos = OCULTOS_DO_BALCAO.filter(
    ({ tecla, acao }) => resolverAcao(tecla, CONTEXTOS_DA_TELA.balcao) === acao,
  ).map(({ tecla, acao, descricao }): Atalho => {
    // Both key and action are compared, because neither is enough: Escape has three meanings in
    // the map, and "cancelar-item" is found first under F3. ArrowUp with "item-anterior" occurs in
    // "venda" and in "orcamentos"; the "venda" row stands first, so the help speaks of items and
    // not of quotes.
    const noMapa = ATALHOS.find(atalho => atalho.tecla === tecla && atalho.acao === acao);
    // The entry's own description wins over the map's. The context becomes "balcao" even when the
    // key was resolved through "venda" or "geral", so the whole list belongs to one context.
    return { acao, tecla, contexto: 'balcao', descricao: descricao ?? noMapa?.descricao ?? '' };
  });
  return [...proprios, ...ocultos];
}
