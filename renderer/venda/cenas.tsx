/*
 * Lists the scenes of the sale screen: each has a name, a roteiro that replaces some answers of
 * the fake back end, and the passos, keys and typing that lead to the state wanted. The constants
 * at the top are building blocks that the scenes spread into their own roteiro. Those spreads are
 * shallow, so a scene that gives its own venda or catalogo replaces that whole group, not single
 * methods in it. The groups are joined into cenas at the end.
 */
import type { Cliente, PedidoListado } from '../../compartilhado/api';
import type { Cena } from '../apoio/cena';
import { CLIENTE_NA_VENDA, ITENS_DA_VENDA, itemDeVenda, PRODUTOS, produto, vendaCom } from '../apoio/dados';
import { FOTO_DO_LEITE } from '../apoio/foto';
import { criarPdvFalso, type Roteiro, SYNC_EM_DIA } from '../apoio/pdv-falso';
import { CancelarOrcamento } from './paineis';

/**
 * Builds the sale anew on each call.
 */
const venda = { estado: async () => vendaCom(ITENS_DA_VENDA, CLIENTE_NA_VENDA) };
const produtos = { foto: async () => FOTO_DO_LEITE };
/**
 * The base of many scenes: a sale with items and a customer, plus a product photo.
 */
const cheia: Roteiro = { venda, produtos };

const NOME_LONGO = 'Sabão em Pó Lavagem Perfeita Concentrado Refil Econômico Caixa com 2,2kg';
/**
 * The added lines strain the layout with a long name and wide numbers. Item 11 must add up:
 * 1.250,5 units at 129,90 make 162.439,95, written as 16_243_995 centavos.
 */
const DOZE_ITENS = [
  ...ITENS_DA_VENDA,
  itemDeVenda({ id: 'item-10', sequencia: 10, codigoProduto: 10482, descricao: NOME_LONGO }),
  itemDeVenda({
    id: 'item-11',
    sequencia: 11,
    codigoProduto: 998_877,
    codigoBarras: '17891000100100',
    descricao: 'Parafuso Sextavado Galvanizado',
    quantidadeMilesimos: 1_250_500,
    precoUnitarioCentavos: 12_990,
    totalCentavos: 16_243_995,
  }),
  itemDeVenda({ id: 'item-12', sequencia: 12, codigoProduto: 10482, descricao: NOME_LONGO }),
];

/** A big basket, where every scan adds one line. */
function vendaDe300(): Roteiro {
  // The base items repeat in turn, but id and sequencia are made unique: i = 0 gives item-1 and i
  // = 299 gives item-300.
  const itens = Array.from({ length: 300 }, (_, i) => ({
    ...ITENS_DA_VENDA[i % ITENS_DA_VENDA.length]!,
    id: `item-${i + 1}`,
    sequencia: i + 1,
  }));
  return {
    venda: {
      // itens is one array that the launches below add to. The deep copy keeps the state handed
      // out here from changing with it.
      estado: async () => structuredClone(vendaCom(itens)),
      // Whatever is typed, the answer is one more copy of the first base item. The first launch
      // gives item-301, and the length is read before the push so that id and sequencia agree.
      lancarEntrada: async () => {
        const sequencia = itens.length + 1;
        itens.push({ ...ITENS_DA_VENDA[0]!, id: `item-${sequencia}`, sequencia });
        return { ok: true, dados: { estado: vendaCom(itens), itemId: `item-${sequencia}`, descricao: '' } };
      },
    },
  };
}

/**
 * Values follow from the number, so they stay the same in every run: 1042 gives 5 items (1042 %
 * 17), a total of 385,54 (1042 * 37 centavos) and an age of 3 minutes (1045 - 1042). A number
 * above 1045 needs its own idadeMinutos, or the age is negative. parte is spread last, so it wins
 * over all the defaults.
 */
function pedido(numero: number, apelido: string | null, parte: Partial<PedidoListado> = {}): PedidoListado {
  return {
    id: `pedido-${numero}`,
    numero,
    apelido,
    operadorNome: 'Joana Ribeiro',
    terminalOrigemNome: 'Caixa 01',
    quantidadeItens: numero % 17,
    totalCentavos: numero * 37,
    criadoEm: '2026-03-02T16:50:00Z',
    status: 'SALVO',
    emUsoPorTerminalId: null,
    idadeMinutos: 1045 - numero,
    origem: 'CAIXA',
    remoto: false,
    vencido: false,
    ...parte,
  };
}

/**
 * The const assertion keeps 'BALCAO' a literal type; as a plain string it would not fit the origem
 * of PedidoListado.
 */
const DO_BALCAO = { origem: 'BALCAO', operadorNome: 'Paulo Nery', terminalOrigemNome: 'Balcão' } as const;
/**
 * The two counter orders give their own ages, since their low numbers would yield about 1000
 * minutes. The expired one is 11_520 minutes old, which is 8 days.
 */
const PEDIDOS = [
  pedido(1042, 'Dona Marta'),
  pedido(1040, null, { status: 'EM_USO' }),
  pedido(1031, 'Entrega Rua das Flores'),
  pedido(37, 'Padaria Sol', { ...DO_BALCAO, remoto: true, idadeMinutos: 125 }),
  pedido(35, 'Seu Antônio', { ...DO_BALCAO, remoto: true, vencido: true, idadeMinutos: 11_520 }),
];

/**
 * Limits rise by 500,00 for each customer, and all owe 125,00: the first has 375,00 available, the
 * fourth 1.875,00. Only the third, at index 2, has credit blocked.
 */
const CLIENTES = ['Helena Prado', 'Helena Maria de Souza', 'Heloísa Nunes', 'Hélio Castro'].map(
  (nome, i): Cliente => ({
    id: `cliente-${i + 1}`,
    codigo: i + 1,
    nome,
    apelido: null,
    cpfCnpj: null,
    enderecoTexto: null,
    limiteCreditoCentavos: 50_000 * (i + 1),
    saldoDevedorCentavos: 12_500,
    crediarioBloqueado: i === 2,
    limiteDisponivelCentavos: 50_000 * (i + 1) - 12_500,
  }),
);
const clientes: Roteiro = {
  ...cheia,
  catalogo: {
    // An empty term finds nobody; any other finds all four, whatever was typed.
    buscarClientes: async termo => (termo === '' ? [] : CLIENTES),
    // The total is set apart from the four rows, to give the page bar a larger count. The page
    // asked for is ignored.
    listarClientes: async () => ({ clientes: CLIENTES, total: 45 }),
  },
};

/**
 * A full sale in which every launch is refused. venda is spread again because the new group would
 * otherwise lose estado. resposta comes last, so its erro replaces the empty one, while a scene
 * that only asks a question leaves it empty.
 */
const recusa = (resposta: object): Roteiro => ({
  ...cheia,
  venda: { ...venda, lancarEntrada: async () => ({ ok: false, erro: '', ...resposta }) },
});
const LANCAR = [{ digitar: '312' }, 'Enter'];
/**
 * Lets the search run after the typing, before the steps go on.
 */
const PAUSA_DA_BUSCA = { esperarMs: 400 };

/**
 * Where only one field of an answer matters, the scene asks a fresh criarPdvFalso for its default
 * answer and changes that field, so the rest stays as the fake gives it.
 */
const daVenda: Cena[] = [
  { nome: 'venda-vazia' },
  { nome: 'venda-um-item', roteiro: { venda: { estado: async () => vendaCom(ITENS_DA_VENDA.slice(0, 1)) } } },
  { nome: 'venda-cheia', roteiro: cheia },
  {
    nome: 'venda-nomes-longos',
    roteiro: {
      venda: {
        estado: async () =>
          vendaCom(DOZE_ITENS, {
            clienteNome: 'Maria Aparecida dos Santos Albuquerque',
            clienteLimiteDisponivelCentavos: 0,
            cpfNaNota: '529.982.247-25',
          }),
      },
      sync: {
        // Counted back from the moment of the call, so the last success is 45 minutes ago
        // (2_700_000 ms) whenever the scene runs.
        status: async () => ({
          ...SYNC_EM_DIA,
          online: false,
          atrasoPreocupante: true,
          ultimoSucessoEm: new Date(Date.now() - 2_700_000).toISOString(),
        }),
      },
    },
  },
  { nome: 'venda-300', roteiro: vendaDe300() },
  {
    nome: 'venda-avisos',
    roteiro: {
      produtos,
      venda: {
        estado: async () => vendaCom(ITENS_DA_VENDA, { ...CLIENTE_NA_VENDA, origemPedidoNumero: 1042 }),
        // The steps move the selection and press F3; the refusal here supplies the error text to
        // show.
        cancelarItem: async () => ({
          ok: false,
          erro: 'O item já tem pagamento. Remova o pagamento primeiro.',
        }),
      },
      sync: { status: async () => ({ ...SYNC_EM_DIA, totalPendentes: 3 }) },
    },
    passos: ['ArrowUp', 'ArrowUp', 'ArrowUp', 'F3'],
  },
  {
    nome: 'venda-aviso-erro',
    roteiro: recusa({ erro: 'Produto 312 não encontrado.' }),
    passos: LANCAR,
  },
  {
    nome: 'venda-aviso-sucesso',
    roteiro: {
      ...cheia,
      pedidos: {
        listar: async () => PEDIDOS,
        // Returns the same full sale for whatever order is asked; PED1042, typed in the steps, is
        // in the list above.
        recuperar: async () => ({ ok: true, dados: await venda.estado() }),
      },
    },
    passos: [{ digitar: 'PED1042' }, 'Enter'],
  },
  {
    nome: 'venda-aviso-longo',
    roteiro: {
      sessao: { atual: async () => null },
      app: { info: async () => ({ ...(await criarPdvFalso().pdv.app.info()), vendaInterrompida: 1042 }) },
    },
    passos: [{ digitar: '2' }, 'Enter', { digitar: '1234' }, 'Enter', { esperarMs: 200 }],
  },
  {
    nome: 'venda-caixa-do-balcao',
    roteiro: {
      produtos,
      venda: { estado: async () => vendaCom(ITENS_DA_VENDA, { origemPedidoNumero: 37 }) },
      redeLoja: { ler: async () => ({ ...(await criarPdvFalso().pdv.redeLoja.ler()), servidorFixo: true }) },
      sync: {
        status: async () => ({
          ...SYNC_EM_DIA,
          avisoRelogio: 'O relógio está 14 minutos atrasado. Acerte a hora do Windows para emitir notas.',
        }),
      },
    },
  },
  {
    nome: 'venda-davs-esperando',
    roteiro: {
      dav: { ler: async () => ({ ...(await criarPdvFalso().pdv.dav.ler()), mostrarNaVenda: true }) },
      pedidos: { listar: async () => PEDIDOS.map(p => ({ ...p, ...DO_BALCAO, vencido: false })) },
    },
  },
];

/**
 * pesquisa-procurando answers with a promise that never settles, which holds the search in its
 * waiting state. cliente-lista empties venda, so the sale with a customer from cheia does not
 * apply there.
 */
const dasConsultas: Cena[] = [
  {
    nome: 'pesquisa',
    roteiro: cheia,
    passos: [{ digitar: 'leite' }, PAUSA_DA_BUSCA, 'ArrowDown', 'ArrowDown'],
  },
  { nome: 'pesquisa-aberta', roteiro: cheia, passos: ['F7'] },
  {
    nome: 'pesquisa-sem-resultado',
    roteiro: { ...cheia, catalogo: { pesquisarProdutos: async () => ({ produtos: [], total: 0 }) } },
    passos: [{ digitar: 'leite de cabra' }, PAUSA_DA_BUSCA],
  },
  {
    nome: 'pesquisa-procurando',
    roteiro: { ...cheia, catalogo: { pesquisarProdutos: () => new Promise(() => {}) } },
    passos: [{ digitar: 'leite' }, PAUSA_DA_BUSCA],
  },
  {
    nome: 'pesquisa-lista',
    roteiro: { ...cheia, catalogo: { listarProdutos: async () => ({ produtos: PRODUTOS, total: 4812 }) } },
    passos: ['F7', 'Enter', 'PageDown', 'Enter', { digitar: '1,2345' }, 'F5'],
  },
  { nome: 'cliente', roteiro: clientes, passos: ['F2', { digitar: 'hel' }] },
  {
    nome: 'cliente-so-na-nota',
    roteiro: { ...clientes, catalogo: { buscarClientes: async () => [] } },
    passos: ['F2', { digitar: '52998224725' }, { esperarMs: 300 }],
  },
  { nome: 'cliente-lista', roteiro: { ...clientes, venda: {} }, passos: ['F2', 'Enter'] },
];

/**
 * precadastro adds its own group beside the refusal from recusa. Its cast to never lets the answer
 * hold just the field that the scene needs.
 */
const dasPerguntas: Cena[] = [
  {
    nome: 'produto-repetido',
    roteiro: recusa({ produtoRepetido: { descricao: 'Leite Integral Caixa 1L' } }),
    passos: LANCAR,
  },
  {
    nome: 'precadastro',
    roteiro: {
      ...recusa({
        erro: 'Código de balança 312 sem produto no cadastro.',
        precadastroPesavel: { codigoBalanca: 312 },
      }),
      precadastro: { disponivel: async () => ({ pode: true }) as never },
    },
    passos: [...LANCAR, { digitar: 'Queijo coalho' }, 'Enter'],
  },
  {
    nome: 'pedidos-salvos',
    roteiro: { ...cheia, pedidos: { listar: async () => PEDIDOS } },
    passos: ['F10', 'ArrowDown'],
  },
  { nome: 'pedidos-nenhum', roteiro: cheia, passos: ['F10'] },
];

/**
 * Most of these open a value panel by its shortcut over the full sale. valor-invalido confirms
 * 1,2345, with four decimal places, to bring out the refusal.
 */
const dosValores: Cena[] = [
  { nome: 'valor-quantidade', roteiro: cheia, passos: ['F6'] },
  { nome: 'valor-invalido', roteiro: cheia, passos: ['F6', { digitar: '1,2345' }, 'Enter'] },
  { nome: 'valor-preco', roteiro: cheia, passos: ['Ctrl+P'] },
  { nome: 'valor-desconto', roteiro: cheia, passos: ['Ctrl+Shift+D'] },
  { nome: 'valor-pedido', roteiro: cheia, passos: ['F9'] },
  {
    nome: 'valor-peso',
    roteiro: {
      ...cheia,
      catalogo: {
        // Any code gives this weighed product. The last step types 0,8 without Enter, so the
        // weight stays unconfirmed.
        detalheProdutoPorCodigo: async () =>
          produto({ descricao: 'Contra Filé Bovino Resfriado', unidadeSigla: 'KG', pesavel: true }) as never,
      },
    },
    passos: [{ digitar: '15' }, 'Enter', { digitar: '0,8' }],
  },
  {
    nome: 'cancelar-orcamento',
    // Draws the panel directly instead of reaching it by keys. The cast lets the quote carry only
    // its number and its total, 187,43.
    elemento: () => (
      <CancelarOrcamento
        overlay={{ tipo: 'cancelar-orcamento', orcamento: { numero: 1042, totalCentavos: 18_743 } as never }}
      />
    ),
  },
];

export const cenas: Cena[] = [...daVenda, ...dasConsultas, ...dasPerguntas, ...dosValores];
