import type { StatusPedido } from '../../compartilhado/orcamentos';
import type { DavDaRede } from '../../main/servicos/loja-rede';
import { type Familia, iniciarServidor, type Pedido, Recusa } from '../retaguarda/servidor';

export const CHAVE_DA_LOJA = 'A1B2C3';

interface DavNoServidor extends DavDaRede {
  status: StatusPedido;
  emUsoPorTerminalId: string | null;
  faturadoEm: string | null;
}

export type ServidorDaLoja = Awaited<ReturnType<typeof iniciarServidorDaLoja>>;

/**
 * A stand-in of the cash register that serves a store: numbers, keeps and locks the counters' quotes, over real
 * HTTP. Locks don't run out by themselves here; `falhar` makes it slow, refuse or lose its answers.
 */
export async function iniciarServidorDaLoja() {
  const davs = new Map<string, DavNoServidor>();
  /** The number held by each terminal. */
  const numeros = new Map<string, number>();

  const proximoNumero = () => {
    const ocupados = new Set([...numeros.values(), ...[...davs.values()].map(({ numero }) => numero)]);
    let numero = 1;
    while (ocupados.has(numero)) numero += 1;
    return numero;
  };
  const recusar = ({ status }: DavNoServidor, erro: string) => new Recusa(409, erro, { situacao: status });

  const acoes: Record<string, (dav: DavNoServidor, corpo: Pedido['corpo']) => unknown> = {
    reservar: (dav, { terminalId }) => {
      if (dav.status === 'FINALIZADO' || dav.status === 'DESCARTADO') {
        throw recusar(dav, 'Este DAV já foi usado ou descartado');
      }
      if (dav.status === 'EM_USO' && dav.emUsoPorTerminalId !== terminalId) {
        throw recusar(dav, 'DAV em uso no outro caixa');
      }
      Object.assign(dav, { status: 'EM_USO', emUsoPorTerminalId: terminalId });
      return { dav };
    },
    liberar: dav => Object.assign(dav, { status: 'SALVO', emUsoPorTerminalId: null }) && { ok: true },
    descartar: dav => Object.assign(dav, { status: 'DESCARTADO', emUsoPorTerminalId: null }) && { ok: true },
    finalizar: (dav, { faturadoEm }) => {
      Object.assign(dav, { status: 'FINALIZADO', emUsoPorTerminalId: null, faturadoEm });
      return { ok: true };
    },
  };

  const familia: Familia = {
    rotas: {
      'GET /saude': () => ({ ok: true, servidor: 'Caixa do balcão' }),
      'POST /davs/numeracao/:acao': ({ corpo, parametros: { acao } }) => {
        const terminalId = String(corpo.terminalId);
        if (acao === 'liberar') numeros.delete(terminalId);
        if (acao === 'espiar') return { numero: proximoNumero() };
        if (acao !== 'reservar') return { numero: null };
        const numero = numeros.get(terminalId) ?? proximoNumero();
        numeros.set(terminalId, numero);
        return { numero };
      },
      'GET /davs': () => ({
        davs: [...davs.values()]
          .filter(({ status }) => status === 'SALVO' || status === 'EM_USO')
          .map(dav => ({
            ...dav,
            origem: 'BALCAO',
            quantidadeItens: JSON.parse(dav.itensJson).itens.length,
          })),
      }),
      'GET /davs/numero/:numero': ({ parametros: { numero } }) => ({
        davs: [...davs.values()].filter(dav => dav.numero === Number(numero)),
      }),
      'POST /davs': ({ corpo }) => {
        const { editadoPorTerminalId, ...dav } = corpo as unknown as DavDaRede & Record<string, unknown>;
        const atual = davs.get(dav.id);
        if (!atual && [...davs.values()].some(({ numero }) => numero === dav.numero)) {
          throw new Recusa(409, 'Número do orçamento indisponível', { numeroIndisponivel: true });
        }
        const dono = [dav.terminalOrigemId, editadoPorTerminalId].includes(atual?.emUsoPorTerminalId ?? '');
        if (atual && atual.status !== 'SALVO' && !dono) {
          throw recusar(atual, 'Este DAV está aberto num caixa agora');
        }
        davs.set(dav.id, { ...dav, status: 'SALVO', emUsoPorTerminalId: null, faturadoEm: null });
        return { ok: true };
      },
      'POST /davs/situacao': ({ corpo }) => ({
        situacoes: (corpo.ids as string[]).flatMap(id => davs.get(id) ?? []),
      }),
      'POST /davs/:id/:acao': ({ corpo, parametros: { id = '', acao = '' } }) => {
        const dav = davs.get(decodeURIComponent(id));
        if (!dav) throw new Recusa(404, 'DAV não encontrado no servidor da loja');
        return acoes[acao]?.(dav, corpo);
      },
    },
  };
  const conferir = (_: string, cabecalhos: Record<string, unknown>) => {
    if (cabecalhos['x-chave-loja'] !== CHAVE_DA_LOJA || cabecalhos['x-organizacao'] !== 'organizacao') {
      throw new Recusa(401, 'Chave da loja inválida');
    }
    return null;
  };
  const servidor = await iniciarServidor([familia], conferir, 0);
  return {
    ...servidor,
    davs,
    numeros,
    /** A quote that a counter has saved. */
    comDav(mudanca: Partial<DavNoServidor> = {}): DavNoServidor {
      const dav: DavNoServidor = {
        id: 'dav-1',
        numero: 57,
        terminalOrigemId: 'balcao',
        terminalOrigemNome: 'Balcão 1',
        operadorId: 'vendedor',
        operadorNome: 'Rita',
        clienteId: null,
        apelido: 'Obra da rua A',
        itensJson: '{"itens":[]}',
        totalCentavos: 0,
        criadoEm: new Date().toISOString(),
        observacao: null,
        entregaSituacao: 'SEM_ENTREGA',
        status: 'SALVO',
        emUsoPorTerminalId: null,
        faturadoEm: null,
        ...mudanca,
      };
      davs.set(dav.id, dav);
      return dav;
    },
  };
}
