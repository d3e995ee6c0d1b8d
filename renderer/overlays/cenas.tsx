/*
 * Describes screen scenes as data: a name, the canned answers of a fake till and, where needed,
 * the keys and pauses that lead to the state. Every scene builds on the sale in VENDA, and those
 * about releases spread it and add their own answers. pedido and comPedidos make these answers, so
 * that a scene states little more than what differs.
 */
import type { PedidoLiberacao, SugestaoLiberacao } from '../../compartilhado/api';
import type { Cena } from '../apoio/cena';
import { CLIENTE_NA_VENDA, ITENS_DA_VENDA, vendaCom } from '../apoio/dados';
import { FOTO_DO_LEITE } from '../apoio/foto';
import type { Roteiro } from '../apoio/pdv-falso';

/**
 * The outer amount is in cents and those in contexto are in reais: 4107 and 41.07 are the same
 * value, so change them together.
 */
const SUGESTAO: SugestaoLiberacao = {
  acao: 'DESCONTO_ACIMA_PERMITIDO',
  titulo: 'Desconto acima do permitido',
  alvoItemId: 'item-4',
  clienteId: null,
  valorCentavos: 4107,
  contexto: {
    itemDescricao: 'Contra Filé Bovino Resfriado',
    quantidade: 0.823,
    valorItem: 41.07,
    descontoPedidoPct: 12,
    descontoPermitidoPct: 5,
    totalCupom: 187.43,
  },
};

/**
 * The defaults describe a pending request with 42 seconds left. parte is spread last, so its
 * fields win over them.
 */
function pedido(id: string, parte: Partial<PedidoLiberacao>): PedidoLiberacao {
  return {
    id,
    acao: 'DESCONTO_ACIMA_PERMITIDO',
    alvoItemId: null,
    valorCentavos: 4107,
    motivo: 'Desconto acima do permitido',
    status: 'PENDENTE',
    criadoEm: '2026-03-02T17:32:07Z',
    expiraEm: null,
    segundosRestantes: 42,
    decididoPor: null,
    justificativa: null,
    canal: null,
    consumido: false,
    enviado: true,
    ...parte,
  };
}

/**
 * Returns an async function, not the answer itself, and it gives this same list at every call.
 * That lets a scene use it for both estado and atualizar.
 */
const comPedidos = (pedidos: PedidoLiberacao[]) => async () => ({
  pedidos,
  bloqueioPinAte: null,
  temFiscalComPin: true,
});

const VENDA: Roteiro = {
  venda: {
    estado: async () => vendaCom(ITENS_DA_VENDA, CLIENTE_NA_VENDA),
    cancelarItem: async () => ({ ok: false, erro: 'Precisa da liberação do fiscal.', liberacao: SUGESTAO }),
  },
  produtos: { foto: async () => FOTO_DO_LEITE },
};

const PENDENTE = pedido('pedido-1', {});

export const cenas: Cena[] = [
  { nome: 'liberacao', roteiro: VENDA, passos: ['F3', { digitar: '1234' }, { esperarMs: 4100 }] },
  {
    nome: 'liberacao-espera',
    roteiro: {
      ...VENDA,
      liberacao: {
        // The request handed back here is the same object that estado and atualizar list, so its
        // id matches in all three answers.
        pedir: async () => ({ ok: true, dados: PENDENTE }),
        estado: comPedidos([PENDENTE]),
        atualizar: comPedidos([PENDENTE]),
      },
    },
    passos: ['F3', 'F10', { esperarMs: 4100 }],
  },
  {
    nome: 'badges',
    roteiro: {
      ...VENDA,
      liberacao: {
        estado: comPedidos([
          PENDENTE,
          pedido('pedido-2', { status: 'APROVADO', decididoPor: 'Marcos', acao: 'CANCELAR_ITEM' }),
          pedido('pedido-3', { status: 'EXPIRADO', acao: 'PESO_MANUAL' }),
        ]),
        atualizar: comPedidos([PENDENTE]),
      },
    },
  },
  {
    nome: 'liberar-pin',
    roteiro: { ...VENDA, liberacao: { estado: comPedidos([PENDENTE]), atualizar: comPedidos([PENDENTE]) } },
    passos: ['Ctrl+F8', { digitar: '' }],
  },
  { nome: 'valor-quantidade', roteiro: VENDA, passos: ['F6'] },
  { nome: 'valor-preco', roteiro: VENDA, passos: ['Ctrl+P'] },
];
