import type { ContagensOrcamentos, FiltroOrcamentos, PaginaOrcamentos } from '../../../../compartilhado/api';
import { numeroProcurado, POR_PAGINA_PADRAO } from '../../../../compartilhado/orcamentos';
import { texto } from '../../../util/leitura';
import { CONDICAO_DA_OPCAO, condicaoDaBusca, condicoesDoFiltro, porFaturamento } from './condicoes';
import { lerOrcamentos, parametrosDaSituacao, type QuemLe, VENDIDO_EM } from './linhas';

/** When a quote became a sale, as far as this computer knows. */
const FATURADO_EM = `coalesce(${VENDIDO_EM}, p.encerrado_em, p.criado_em)`;

/** Those of the first list count by the day on which the quote was written, the others by that of its sale. */
const CONTADAS_POR_CRIACAO = ['ABERTO', 'CANCELADO', 'PENDENTE', 'EM_ROTA', 'ENTREGUE'] as const;
const CONTADAS_POR_VENDA = ['FATURADO', 'NFCE', 'NFE'] as const;

/** One page of the quotes, and beside it how many of each kind the search and the period hold. */
export function listarOrcamentos(nucleo: QuemLe, filtro: FiltroOrcamentos): PaginaOrcamentos {
  const busca = condicaoDaBusca(filtro.busca);
  const inicio = meiaNoite(filtro.dataInicial);
  const fim = meiaNoite(filtro.dataFinal, 1);
  const parametros = {
    ...parametrosDaSituacao(nucleo),
    ...busca.parametros,
    inicio,
    fim,
    situacao: filtro.situacao,
    entrega: filtro.entrega,
  };
  const escopo = [
    `p.origem = 'BALCAO'`,
    ...(parametros.daLoja ? [] : ['p.terminal_origem_id = @terminalId']),
    ...busca.condicoes,
  ];
  const noPeriodo = (instante: string) =>
    [...(inicio ? [`${instante} >= @inicio`] : []), ...(fim ? [`${instante} < @fim`] : [])].join(' AND ') ||
    'TRUE';
  // The ids only narrow the search down to what indexes find; the instant decides.
  const vendidosNoPeriodo =
    inicio || fim
      ? `p.id IN (SELECT id FROM pedido_salvo WHERE origem = 'BALCAO' AND ${noPeriodo('encerrado_em')}
          UNION SELECT id FROM pedido_salvo
            WHERE origem = 'BALCAO' AND encerrado_em IS NULL AND ${noPeriodo('criado_em')}
          UNION SELECT origem_pedido_id FROM venda WHERE ${noPeriodo('criada_em')})
        AND ${noPeriodo(FATURADO_EM)}`
      : 'TRUE';
  const consultar = <Linha>(colunas: string, condicoes: string[], final = '', pagina = {}) =>
    nucleo.banco
      .prepare<unknown[], Linha>(
        `SELECT ${colunas} FROM pedido_salvo p ${busca.comCliente ? 'LEFT JOIN cliente c ON c.id = p.cliente_id' : ''}
         WHERE ${[...escopo, ...condicoes].join(' AND ')} ${final}`,
      )
      .all({ ...parametros, ...pagina });
  const contar = (chaves: readonly (keyof ContagensOrcamentos)[], condicoes: string[]) =>
    consultar<ContagensOrcamentos>(
      chaves.map(chave => `coalesce(sum(${CONDICAO_DA_OPCAO[chave]}), 0) AS ${chave}`).join(', '),
      condicoes,
    )[0]!;

  const daVenda = porFaturamento(filtro);
  const condicoes = [...condicoesDoFiltro(filtro), daVenda ? vendidosNoPeriodo : noPeriodo('p.criado_em')];
  const { total } = consultar<{ total: number }>('count(*) AS total', condicoes)[0]!;
  const { porPagina: pedido } = filtro;
  const porPagina = Number.isSafeInteger(pedido) && pedido! > 0 ? pedido! : POR_PAGINA_PADRAO;
  const paginas = Math.max(1, Math.ceil(total / porPagina));
  const pagina = Math.min(Math.max(1, Math.floor(filtro.pagina) || 1), paginas);
  const numero = numeroProcurado(texto(filtro.busca));
  // The quote of a typed number comes first: hundreds of newer ones may hold it in their customers' documents.
  const doNumero = numero === null ? '' : 'p.numero = @numero DESC,';
  const ids = consultar<{ id: string }>(
    'p.id',
    condicoes,
    `ORDER BY ${doNumero} ${daVenda ? FATURADO_EM : 'p.criado_em'} DESC, p.numero DESC
     LIMIT @porPagina OFFSET @pular`,
    { porPagina, pular: (pagina - 1) * porPagina, numero },
  ).map(({ id }) => id);
  return {
    contagens: {
      ...contar(CONTADAS_POR_CRIACAO, [noPeriodo('p.criado_em')]),
      ...contar(CONTADAS_POR_VENDA, [CONDICAO_DA_OPCAO.FATURADO, vendidosNoPeriodo]),
    },
    itens: lerOrcamentos(nucleo, ids),
    total,
    pagina,
    paginas,
    porPagina,
  };
}

/** A local day's first instant; what is no day sets no bound. */
function meiaNoite(dia: string | null | undefined, diasDepois = 0): string | null {
  const data = new Date(`${dia}T00:00:00`);
  data.setDate(data.getDate() + diasDepois);
  return Number.isNaN(data.getTime()) ? null : data.toISOString();
}
