// What became of this terminal's quotes: the store server knows its registers, the back office the whole chain.

import type { DadosEntrega } from '../../../compartilhado/api';
import { combinarSituacoes, type StatusPedido } from '../../../compartilhado/orcamentos';
import { emTransacao, preparar } from '../../dados/conexao';
import { comoRegistro, texto } from '../../util/leitura';
import { comoStatus, lerConfigRede, type SituacaoDoDav } from '../loja-rede';
import { enviarPendentes, porNaFila } from './envio';
import { ehFinal } from './modelo';
import { lojaConfigurada, type NucleoPedidos } from './nucleo';
import { perguntarARetaguarda } from './pergunta-retaguarda';
import { aplicarSituacao } from './situacao';
import { foiTrocadaAqui } from './versoes';

const DIAS_CONFERINDO_SITUACAO = 90;
const MAXIMO_CONFERIDO = 500;
const TEMPO_LIMITE_RETAGUARDA_MS = 6000;

interface LinhaConferida extends DadosEntrega {
  id: string;
  status: StatusPedido;
  situacaoRemota: string | null;
  /** Written here, and taken by this store's server under its number. */
  aceita: 0 | 1;
}

/** Never twice at a time for all of them; a few named ones are always asked about. */
export async function atualizarSituacoes(nucleo: NucleoPedidos, somenteIds?: string[]): Promise<void> {
  if (somenteIds) return conferir(nucleo, somenteIds);
  if (nucleo.atualizandoSituacoes) return;
  nucleo.atualizandoSituacoes = true;
  try {
    await conferir(nucleo);
  } finally {
    nucleo.atualizandoSituacoes = false;
  }
}

async function conferir(nucleo: NucleoPedidos, somenteIds?: string[]): Promise<void> {
  const nomeadas = somenteIds ?? (lojaConfigurada(nucleo) ? null : abertasNaVez(nucleo));
  const linhas = nomeadas ? lerNomeadas(nucleo, nomeadas) : lerRecentes(nucleo);
  if (linhas.length === 0) return;
  const ids = linhas.map(({ id }) => id);
  const [daLoja, daRetaguarda] = await Promise.all([
    Promise.resolve(lojaConfigurada(nucleo)?.situacoes(ids)).catch(() => undefined),
    situacoesNaRetaguarda(nucleo, ids).catch(() => []),
  ]);
  const naLoja = new Map((daLoja ?? []).map(situacao => [situacao.id, situacao]));
  const naRetaguarda = new Map(daRetaguarda.map(({ id, status }) => [id, status]));
  // The store server is the one that delivers: its own record is not asked anybody.
  const adotaEntrega = !lerConfigRede(nucleo.banco).servidorFixo;

  let faltam = false;
  emTransacao(nucleo.banco, () => {
    for (const linha of linhas) {
      const loja = naLoja.get(linha.id);
      if (adotaEntrega && loja?.entrega) adotarEntrega(nucleo, linha, loja.entrega);
      if (ehFinal(linha.status)) continue;
      const situacao = combinarSituacoes(statusNaLoja(nucleo, loja), naRetaguarda.get(linha.id));
      // The store server has had it, or a later version: a copy was put back there.
      if (
        loja?.itens ? foiTrocadaAqui(nucleo.banco, linha.id, loja.itens) : daLoja && !loja && linha.aceita
      ) {
        porNaFila(nucleo, linha.id);
        faltam = true;
      }
      if (!situacao) continue;
      const remota = situacao === 'EM_USO' ? situacao : null;
      if (!ehFinal(situacao) && remota === linha.situacaoRemota) continue;
      aplicarSituacao(nucleo, linha.id, situacao, loja?.faturadoEm);
    }
  });
  // Before their numbers go to new ones.
  if (faltam) void enviarPendentes(nucleo);
}

/** Its own, and the open ones that it keeps of others: those end at any other terminal too. */
const CONFERIDAS = `SELECT id, status, situacao_remota AS situacaoRemota,
    terminal_origem_id = @terminalId AND servidor_avisado = 0 AS aceita,
    entrega_situacao AS situacao, entrega_entregador AS entregador, entrega_observacao AS observacao,
    entrega_endereco AS endereco, entrega_alterada_em AS alteradaEm
  FROM pedido_salvo WHERE origem = 'BALCAO'
    AND iif(terminal_origem_id = @terminalId, status <> 'DESCARTADO', status IN ('SALVO', 'EM_USO'))`;

function lerNomeadas({ banco, terminalId }: NucleoPedidos, ids: string[]): LinhaConferida[] {
  return preparar<LinhaConferida>(banco, `${CONFERIDAS} AND id IN (SELECT value FROM json_each(@ids))`).all({
    terminalId,
    ids: JSON.stringify(ids),
  });
}

function lerRecentes({ banco, terminalId, agora }: NucleoPedidos): LinhaConferida[] {
  const desde = new Date(agora().getTime() - DIAS_CONFERINDO_SITUACAO * 24 * 3_600_000).toISOString();
  return preparar<LinhaConferida>(
    banco,
    `${CONFERIDAS} AND criado_em > @desde ORDER BY criado_em DESC LIMIT ${MAXIMO_CONFERIDO}`,
  ).all({ terminalId, desde });
}

/**
 * Where the quotes are kept that all registers sell, each open one may be sold by now: a copy may have been put back,
 * or the answer to a note got lost. So many at a time, the newest first. An index holds all that this reads.
 */
function abertasNaVez(nucleo: NucleoPedidos): string[] {
  const ids = preparar<{ id: string }>(
    nucleo.banco,
    `SELECT id FROM pedido_salvo
     WHERE status IN ('SALVO', 'EM_USO') AND origem = 'BALCAO' AND (@ate IS NULL OR id < @ate)
     ORDER BY id DESC LIMIT ${MAXIMO_CONFERIDO}`,
  )
    .all({ ate: nucleo.conferidasAte })
    .map(({ id }) => id);
  nucleo.conferidasAte = ids.length < MAXIMO_CONFERIDO ? null : ids.at(-1)!;
  return ids;
}

/** Open on this very terminal is no register's business. */
function statusNaLoja({ terminalId }: NucleoPedidos, loja: SituacaoDoDav | undefined): StatusPedido | null {
  if (!loja) return null;
  return loja.status === 'EM_USO' && loja.emUsoPorTerminalId === terminalId ? 'SALVO' : loja.status;
}

export async function situacoesNaRetaguarda(
  nucleo: NucleoPedidos,
  ids: string[],
): Promise<{ id: string; status: StatusPedido }[]> {
  if (ids.length === 0) return [];
  const resposta = await perguntarARetaguarda(nucleo, { ids }, TEMPO_LIMITE_RETAGUARDA_MS);
  const situacoes = Array.isArray(resposta?.situacoes) ? resposta.situacoes.map(comoRegistro) : [];
  return situacoes.flatMap(({ id, status }) => {
    const lido = comoStatus(status);
    // It never learns when a lock ends: only the store server knows those.
    return lido ? { id: texto(id), status: lido === 'EM_USO' ? 'SALVO' : lido } : [];
  });
}

function adotarEntrega({ banco }: NucleoPedidos, linha: LinhaConferida, entrega: DadosEntrega): void {
  const campos = ['situacao', 'entregador', 'observacao', 'endereco', 'alteradaEm'] as const;
  if (campos.every(campo => linha[campo] === entrega[campo])) return;
  preparar(
    banco,
    `UPDATE pedido_salvo SET entrega_situacao = @situacao, entrega_entregador = @entregador,
       entrega_observacao = @observacao, entrega_endereco = @endereco, entrega_alterada_em = @alteradaEm
     WHERE id = @id`,
  ).run({ ...entrega, id: linha.id });
}
