// The quotes in this computer's table, as the other terminals of the store see them.

import { situacaoEntregaDoBanco } from '../../../compartilhado/entrega';
import type { StatusPedido } from '../../../compartilhado/orcamentos';
import { type Banco, preparar } from '../../dados/conexao';
import { nomeOperador, nomeTerminal } from '../../dados/consultas';
import type { DavDaRede, SituacaoDoDav } from '../loja-rede/registros';
import { ehFinal, lockVivo } from '../pedidos/modelo';
import { resumoDosItens } from '../pedidos/versoes';

/** The table that the routes read and write, and the clock by which its locks run out. */
export interface RegistroDeDavs {
  banco: Banco;
  /**
   * Called anew whenever a lock is judged, so a quote can turn free between two requests without
   * anything being written.
   */
  agora: () => Date;
}

/**
 * A row as `COLUNAS` reads it. The two names may be null here, unlike in `DavDaRede`; `paraRede`
 * fills them in before the quote goes out.
 */
export interface LinhaDav extends Omit<DavDaRede, 'terminalOrigemNome' | 'operadorNome'> {
  terminalOrigemNome: string | null;
  operadorNome: string | null;
  origem: 'BALCAO' | 'CAIXA';
  /**
   * As stored, which may still say EM_USO after the lock ended. Ask `situacaoDaLinha` for what
   * holds now.
   */
  status: StatusPedido;
  emUsoPorTerminalId: string | null;
  lockExpiraEm: string | null;
  encerradoEm: string | null;
  entregaEntregador: string | null;
  entregaObservacao: string | null;
  entregaEndereco: string | null;
  entregaAlteradaEm: string | null;
  /** JSON: `resumoDosItens` by terminal, as it took or left them here. */
  vistos: string | null;
}

/** Sets `vistos`; takes the terminal and the digest. */
export const ANOTAR_VISTO = `vistos = json_patch(coalesce(vistos, '{}'), json_object(@remetente, @visto))`;

/**
 * The aliases must match the fields of `LinhaDav`, since rows are used as they come: a field added
 * there stays undefined until its column is added here. An origin other than BALCAO, null
 * included, reads as CAIXA.
 */
const COLUNAS = `id, numero, terminal_origem_id AS terminalOrigemId, terminal_origem_nome AS terminalOrigemNome,
  operador_id AS operadorId, operador_nome AS operadorNome, cliente_id AS clienteId, apelido,
  itens_json AS itensJson, total_centavos AS totalCentavos, criado_em AS criadoEm, observacao, status,
  CASE origem WHEN 'BALCAO' THEN origem ELSE 'CAIXA' END AS origem,
  em_uso_por_terminal_id AS emUsoPorTerminalId, lock_expira_em AS lockExpiraEm, encerrado_em AS encerradoEm,
  entrega_situacao AS entregaSituacao, entrega_entregador AS entregaEntregador,
  entrega_observacao AS entregaObservacao, entrega_endereco AS entregaEndereco,
  entrega_alterada_em AS entregaAlteradaEm, vistos`;

export function lerLinha({ banco }: RegistroDeDavs, id: string): LinhaDav | undefined {
  return preparar<LinhaDav>(banco, `SELECT ${COLUNAS} FROM pedido_salvo WHERE id = ?`).get(id);
}

/** A lock that ran out reads as free, whatever is stored. */
export function situacaoDaLinha({ agora }: RegistroDeDavs, linha: LinhaDav): StatusPedido {
  // Comes before the lock is looked at, so that a lock left on a sold or discarded quote can't
  // make it look in use.
  if (ehFinal(linha.status)) return linha.status;
  return lockVivo(linha, agora()) ? 'EM_USO' : 'SALVO';
}

/**
 * The part of the answer that `davsDoNumero` and `situacoes` share. The holder is named only while
 * its lock lives, even if the row still has the id. `faturadoEm` is absent, not null, unless the
 * quote is FINALIZADO.
 */
function usoDaLinha(registro: RegistroDeDavs, linha: LinhaDav) {
  const status = situacaoDaLinha(registro, linha);
  return {
    status,
    emUsoPorTerminalId: status === 'EM_USO' ? linha.emUsoPorTerminalId : null,
    ...(status === 'FINALIZADO' && { faturadoEm: faturadoEmDaLinha(registro, linha) }),
  };
}

/**
 * The newest finished sale made from this quote gives the time. With no such sale in this table
 * `max` still returns a row, holding null, and the time on the quote itself is taken.
 */
function faturadoEmDaLinha({ banco }: RegistroDeDavs, { id, encerradoEm }: LinhaDav): string | null {
  const venda = preparar<{ em: string | null }>(
    banco,
    `SELECT max(criada_em) AS em FROM venda WHERE origem_pedido_id = ? AND status = 'FINALIZADA'`,
  ).get(id);
  return venda?.em ?? encerradoEm;
}

/**
 * Names each field instead of spreading the row, so that the lock and `vistos` don't go out with
 * the quote.
 */
export function paraRede({ banco }: RegistroDeDavs, linha: LinhaDav): DavDaRede {
  return {
    id: linha.id,
    numero: linha.numero,
    terminalOrigemId: linha.terminalOrigemId,
    terminalOrigemNome: linha.terminalOrigemNome ?? nomeTerminal(banco, linha.terminalOrigemId),
    operadorId: linha.operadorId,
    operadorNome: linha.operadorNome ?? nomeOperador(banco, linha.operadorId),
    clienteId: linha.clienteId,
    apelido: linha.apelido,
    itensJson: linha.itensJson,
    totalCentavos: linha.totalCentavos,
    criadoEm: linha.criadoEm,
    observacao: linha.observacao,
    entregaSituacao: situacaoEntregaDoBanco(linha.entregaSituacao),
  };
}

/** Restored history may have brought several quotes of the same number. */
export function davsDoNumero(registro: RegistroDeDavs, numero: number) {
  // Newest first; quotes with an origin other than BALCAO are left out even if they carry the
  // number.
  return preparar<LinhaDav>(
    registro.banco,
    `SELECT ${COLUNAS} FROM pedido_salvo WHERE numero = ? AND origem = 'BALCAO' ORDER BY criado_em DESC`,
  )
    .all(numero)
    .map(linha => ({ ...paraRede(registro, linha), ...usoDaLinha(registro, linha) }));
}

/**
 * Each id costs a query of its own. Of 600 ids the first 500 are answered and the rest dropped
 * without an error.
 */
const MAXIMO_SITUACOES = 500;

/**
 * Anything but a list counts as an empty one. Ids that are no strings or have no row get no entry,
 * so the caller must match answers by `id`, not by position.
 */
export function situacoes(registro: RegistroDeDavs, ids: unknown): Partial<SituacaoDoDav>[] {
  const pedidos = Array.isArray(ids) ? ids.filter(id => typeof id === 'string') : [];
  return pedidos
    .slice(0, MAXIMO_SITUACOES)
    .flatMap(id => lerLinha(registro, id) ?? [])
    .map(linha => ({
      id: linha.id,
      ...usoDaLinha(registro, linha),
      ...(!ehFinal(linha.status) && { itens: resumoDosItens(linha.itensJson) }),
      entrega: {
        situacao: situacaoEntregaDoBanco(linha.entregaSituacao),
        entregador: linha.entregaEntregador,
        observacao: linha.entregaObservacao,
        endereco: linha.entregaEndereco,
        alteradaEm: linha.entregaAlteradaEm,
      },
    }));
}
