/*
 * Lists scenes of the release screens, each with a name, a scripted fake back end and, for most,
 * the keys to play. In `VENDA` the cancelling of an item is refused with a suggestion, which is
 * what F3 turns into a question. The scenes spread `VENDA` and replace the `liberacao` part, so
 * the sale stays the same while the requests, the lock or the supervisors differ.
 */
import type { PedidoLiberacao, SugestaoLiberacao } from '../../compartilhado/api';
import type { Cena } from '../apoio/cena';
import { CLIENTE_NA_VENDA, ITENS_DA_VENDA, vendaCom } from '../apoio/dados';
import { FOTO_DO_LEITE } from '../apoio/foto';
import type { Roteiro } from '../apoio/pdv-falso';
import { ESTADO_FISCAL_VAZIO } from '../programa/estado';

/**
 * The same amount stands here in two units: `valorCentavos` 4107 is in cents, `valorItem` 41.07 in
 * reais.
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
 * The keys of `contexto` differ from those of the discount above, and `alvoItemId` holds the id of
 * a note here, not of an item.
 */
const DA_NOTA: SugestaoLiberacao = {
  acao: 'CANCELAR_NFCE_AUTORIZADA',
  titulo: 'Cancelar a NFC-e 4879',
  alvoItemId: 'nota-1',
  clienteId: null,
  valorCentavos: 18743,
  contexto: {
    numero: 4879,
    serie: 1,
    chaveAcesso: '35261212345678000195650010000048791483920715',
    justificativa: 'Cliente desistiu da compra no caixa',
    autorizadaEm: '2026-12-24T07:48:06-03:00',
  },
};

/**
 * `parte` is spread last, so it wins over each default, and a scene names just what makes its
 * request different.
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

/** The release service with these requests; the first one is the one that F10 raises. */
const comPedidos = (pedidos: PedidoLiberacao[], bloqueioPinAte: string | null = null) => {
  // One function serves both readings, so the state stays fixed while a scene plays. `pedir`
  // answers with the first request of the list, whose id the screen then finds in that same list:
  // with `NEGADO` first, F10 shows a refusal at once. The list must therefore have at least one
  // request.
  const estado = async () => ({ pedidos, bloqueioPinAte, temFiscalComPin: true });
  return { estado, atualizar: estado, pedir: async () => ({ ok: true, dados: pedidos[0]! }) as const };
};

const VENDA: Roteiro = {
  venda: {
    estado: async () => vendaCom(ITENS_DA_VENDA, CLIENTE_NA_VENDA),
    cancelarItem: async () => ({ ok: false, erro: 'Precisa da liberação do fiscal.', liberacao: SUGESTAO }),
  },
  produtos: { foto: async () => FOTO_DO_LEITE },
};

const PENDENTE = pedido('pedido-1', {});
/**
 * Shares its id with `PENDENTE` and `NEGADO`, which are alternatives for the first place. Where
 * two of them stand in one list, one gets another id, as in `badges-negado`, since the badges use
 * the id as key and for dismissal.
 */
const SEM_REDE = pedido('pedido-1', { enviado: false });
const NEGADO = pedido('pedido-1', {
  status: 'NEGADO',
  decididoPor: 'Marcos Vieira',
  justificativa: 'o desconto desta peça é de no máximo 8%',
});

/**
 * Comes last in the steps, once the keys are played; `liberacao-aviso` plays F3 without it.
 */
const SUMIR_AVISO = { esperarMs: 4100 };

export const cenas: Cena[] = [
  { nome: 'liberacao', roteiro: VENDA, passos: ['F3', { digitar: '1234' }, SUMIR_AVISO] },
  {
    nome: 'liberacao-nota',
    roteiro: {
      venda: { ...VENDA.venda, cancelarItem: async () => ({ ok: false, erro: '', liberacao: DA_NOTA }) },
    },
    passos: ['F3', SUMIR_AVISO],
  },
  { nome: 'liberacao-aviso', roteiro: VENDA, passos: ['F3'] },
  {
    nome: 'liberacao-espera',
    roteiro: { ...VENDA, liberacao: comPedidos([PENDENTE]) },
    passos: ['F3', 'F10', SUMIR_AVISO],
  },
  {
    nome: 'liberacao-negada',
    roteiro: { ...VENDA, liberacao: comPedidos([NEGADO]) },
    passos: ['F3', 'F10', SUMIR_AVISO],
  },
  {
    nome: 'liberacao-travada',
    roteiro: {
      ...VENDA,
      liberacao: {
        ...comPedidos([SEM_REDE], '2099-01-01T00:00:00Z'),
        porPin: async () => ({ ok: false, erro: 'Fiscal ou PIN não confere.' }),
      },
    },
    passos: ['F3', 'F10', SUMIR_AVISO],
  },
  {
    nome: 'liberacao-sem-fiscal',
    roteiro: { ...VENDA, liberacao: { fiscais: async () => [] } },
    passos: ['F3', { digitar: 'marcos' }, 'Enter', 'Enter', SUMIR_AVISO],
  },
  {
    nome: 'badges',
    roteiro: {
      ...VENDA,
      liberacao: comPedidos([
        PENDENTE,
        pedido('pedido-2', { status: 'APROVADO', decididoPor: 'Marcos', acao: 'CANCELAR_ITEM' }),
        pedido('pedido-3', { status: 'EXPIRADO', acao: 'PESO_MANUAL' }),
      ]),
    },
  },
  {
    nome: 'badges-juntos',
    roteiro: {
      ...VENDA,
      liberacao: comPedidos([PENDENTE, { ...PENDENTE, id: 'pedido-2' }, { ...PENDENTE, id: 'pedido-3' }]),
      fiscal: {
        // Stands beside three open requests, as many as the badges draw at most.
        estado: async () => ({
          ...ESTADO_FISCAL_VAZIO,
          configurado: true,
          emContingencia: true,
          pendentes: 12,
          contingenciaMaisAntiga: '2026-03-01T17:00:00Z',
        }),
      },
    },
  },
  {
    nome: 'badges-negado',
    roteiro: {
      ...VENDA,
      liberacao: comPedidos([
        { ...NEGADO, id: 'pedido-2' },
        { ...SEM_REDE, acao: 'ABRIR_GAVETA' },
      ]),
    },
  },
  {
    nome: 'liberar-pin',
    roteiro: { ...VENDA, liberacao: comPedidos([PENDENTE]) },
    passos: ['Ctrl+F8', { digitar: '123' }],
  },
  {
    nome: 'liberar-pin-travado',
    roteiro: {
      ...VENDA,
      liberacao: {
        ...comPedidos([PENDENTE], '2099-01-01T00:00:00Z'),
        // Shows both forms of the option text: 20_000 cents adds a limit of 200 reais to the name,
        // null leaves the name alone. With two supervisors the PIN field does not take the focus
        // by itself.
        fiscais: async () => [
          { id: 'fiscal-1', nome: 'Beatriz Nogueira', codigoOperador: 7, alcadaCentavos: 20_000 },
          { id: 'fiscal-2', nome: 'Marcos Vieira', codigoOperador: 9, alcadaCentavos: null },
        ],
      },
    },
    passos: ['Ctrl+F8'],
  },
];
