/*
 * Builds the scripted scenes of the counter screen. A scene pairs a name with a `roteiro`, which
 * plays the API, and with `passos`, the keys, typed texts and waits that bring the screen to the
 * wanted state. The step lists are built by spreading one into the next: `ABRIR` is part of
 * `COM_ITENS`, that of `PAGAMENTO`, and that of `DUAS_FORMAS`. A step changed in an early list
 * therefore changes the scenes that build on it.
 */
import type { ApiPdv, EntradaFormaOrcamento } from '../../compartilhado/api';
import { balcao, ITENS_DO_DAV } from '../apoio/balcao';
import type { Cena, Passo } from '../apoio/cena';
import { FINALIZADORAS, vendaCom } from '../apoio/dados';
import type { Roteiro } from '../apoio/pdv-falso';

const ABRIR: Passo[] = [{ esperarMs: 350 }, 'Enter', { digitar: '7' }, 'Enter', { esperarMs: 200 }];
const PAUSA = { esperarMs: 400 };
const BIPAR: Passo[] = [{ digitar: '7891000300105' }, 'Enter', PAUSA];
/**
 * The Enter after the scan confirms the quantity, where the counter stops a product before
 * launching it. `BIPAR` alone, as added again in "balcao-itens", leaves the second product waiting
 * there.
 */
const COM_ITENS: Passo[] = [...ABRIR, ...BIPAR, 'Enter', { esperarMs: 1000 }];

const CLIENTE = {
  clienteId: 'cliente-1',
  clienteNome: 'Associação dos Moradores do Jardim Primavera',
  clienteLimiteDisponivelCentavos: 300_000,
};
const comCliente = () => balcao(ITENS_DO_DAV, CLIENTE);

const AGUARDAR: Passo = { esperarMs: 150 };
/**
 * Types one payment line in the order of the fields: number of the form, value, and the
 * instalments when given. `linha('3', '1500', '2')` gives six steps: 3, Enter, 1500, Enter, 2,
 * Enter.
 */
const linha = (numero: string, valor: string, parcelas?: string): Passo[] => [
  { digitar: numero },
  'Enter',
  { digitar: valor },
  'Enter',
  ...(parcelas ? [{ digitar: parcelas }, 'Enter'] : []),
];
const PAGAMENTO: Passo[] = [...COM_ITENS, 'F2', AGUARDAR];
const DUAS_FORMAS: Passo[] = [...PAGAMENTO, ...linha('4', '2000'), ...linha('3', '1500', '2')];

/**
 * Never settles, so a call that answers with it keeps the screen waiting for as long as the scene
 * lasts.
 */
const semResposta = new Promise<never>(() => {});
/**
 * Takes the usual counter script and makes `formaPagamento` answer from what was typed. `parte` is
 * spread last, so a scene can replace any counter call, this one included.
 */
const aGravar = (parte: Roteiro['balcao'] = {}): Roteiro => {
  const roteiro = balcao(ITENS_DO_DAV);
  const formaPagamento: ApiPdv['balcao']['formaPagamento'] = async entradas => {
    const pagamentos = (entradas as EntradaFormaOrcamento[]).map(entrada => {
      // Each entry must name an id found in `FINALIZADORAS`; with another one the destructuring
      // throws.
      const { nome, tipo } = FINALIZADORAS.find(({ id }) => id === entrada.finalizadoraId)!;
      // The order of the spread matters: a count in the entry replaces the 1, while name and type
      // come from the table.
      return { parcelas: 1, ...entrada, nome, tipo };
    });
    // The first payment also fills the fields of `formaPagamento` itself, beside the whole list.
    return { ok: true, dados: vendaCom(ITENS_DO_DAV, { formaPagamento: { ...pagamentos[0]!, pagamentos } }) };
  };
  return { ...roteiro, balcao: { ...roteiro.balcao, formaPagamento, ...parte } };
};

const daTela: Cena[] = [
  { nome: 'balcao-novo', roteiro: balcao(), passos: [PAUSA] },
  { nome: 'balcao-aberto', roteiro: balcao(), passos: ABRIR },
  { nome: 'balcao-itens', roteiro: comCliente(), passos: [...COM_ITENS, ...BIPAR] },
  {
    nome: 'balcao-pesquisa',
    roteiro: comCliente(),
    passos: [...COM_ITENS, { digitar: 'leite' }, PAUSA, 'ArrowDown', PAUSA],
  },
  {
    nome: 'balcao-aviso',
    roteiro: comCliente(),
    passos: [
      ...COM_ITENS,
      'ArrowUp',
      'ArrowUp',
      'ArrowUp',
      'ArrowUp',
      'F1',
      { digitar: '7891000999990' },
      PAUSA,
      'Escape',
    ],
  },
];

const dosPaineis: Cena[] = [
  { nome: 'balcao-vendedor', roteiro: balcao(), passos: [PAUSA, 'Enter', PAUSA, 'Enter', AGUARDAR] },
  { nome: 'balcao-desconto', roteiro: comCliente(), passos: [...COM_ITENS, 'F7', { digitar: '4,50' }] },
  {
    nome: 'balcao-desconto-acima',
    roteiro: comCliente(),
    passos: [...COM_ITENS, 'Ctrl+Shift+D', { digitar: '12' }],
  },
  { nome: 'balcao-pagamento-aberto', roteiro: balcao(ITENS_DO_DAV), passos: PAGAMENTO },
  {
    nome: 'balcao-pagamento-cliente',
    roteiro: balcao(ITENS_DO_DAV),
    passos: [...PAGAMENTO, { digitar: '6' }, 'Enter'],
  },
  {
    nome: 'balcao-pagamento-digitado',
    roteiro: comCliente(),
    passos: [...DUAS_FORMAS, { digitar: '6' }, 'Enter', 'Enter', { digitar: '3' }],
  },
  {
    nome: 'balcao-pagamento-quitado',
    roteiro: comCliente(),
    passos: [...DUAS_FORMAS, { digitar: '6' }, 'Enter', 'Enter', { digitar: '2' }, 'Enter'],
  },
  {
    nome: 'balcao-gravar',
    roteiro: aGravar(),
    passos: [
      ...DUAS_FORMAS,
      { digitar: '8' },
      'Enter',
      'Enter',
      'Enter',
      AGUARDAR,
      { digitar: 'Dona Lourdes da padaria' },
      'Enter',
      { digitar: 'Entregar antes das 9h' },
      'Tab',
      'Space',
      'Tab',
      { digitar: 'Rua das Acácias, 1250, fundos, Jardim Primavera' },
    ],
  },
  {
    nome: 'balcao-gravando',
    roteiro: aGravar({ gravarDav: () => semResposta }),
    passos: [...PAGAMENTO, 'Enter', 'Enter', 'Enter', PAUSA, 'Enter', 'Enter', AGUARDAR],
  },
];

export const cenas = [...daTela, ...dosPaineis];
