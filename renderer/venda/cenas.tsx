import type { Cena } from '../apoio/cena';
import { CLIENTE_NA_VENDA, ITENS_DA_VENDA, vendaCom } from '../apoio/dados';
import { FOTO_DO_LEITE } from '../apoio/foto';
import { type Roteiro, SYNC_EM_DIA } from '../apoio/pdv-falso';

const venda = { estado: async () => vendaCom(ITENS_DA_VENDA, CLIENTE_NA_VENDA) };
/** A big basket, where every scan adds one line. */
function vendaDe300(): Roteiro {
  const itens = Array.from({ length: 300 }, (_, i) => ({
    ...ITENS_DA_VENDA[i % ITENS_DA_VENDA.length]!,
    id: `item-${i + 1}`,
    sequencia: i + 1,
  }));
  return {
    venda: {
      estado: async () => structuredClone(vendaCom(itens)),
      lancarEntrada: async () => {
        const sequencia = itens.length + 1;
        itens.push({ ...ITENS_DA_VENDA[0]!, id: `item-${sequencia}`, sequencia });
        return { ok: true, dados: { estado: vendaCom(itens), itemId: `item-${sequencia}`, descricao: '' } };
      },
    },
  };
}

const produtos = { foto: async () => FOTO_DO_LEITE };

export const cenas: Cena[] = [
  { nome: 'venda-vazia' },
  { nome: 'venda-300', roteiro: vendaDe300() },
  { nome: 'venda-cheia', roteiro: { venda, produtos } },
  {
    nome: 'venda-avisos',
    roteiro: {
      produtos,
      venda: {
        estado: async () => vendaCom(ITENS_DA_VENDA, { ...CLIENTE_NA_VENDA, origemPedidoNumero: 1042 }),
        cancelarItem: async () => ({
          ok: false,
          erro: 'O item já tem pagamento. Remova o pagamento primeiro.',
        }),
      },
      sync: { status: async () => ({ ...SYNC_EM_DIA, totalPendentes: 3 }) },
    },
    passos: ['ArrowUp', 'ArrowUp', 'ArrowUp', 'F3'],
  },
];
