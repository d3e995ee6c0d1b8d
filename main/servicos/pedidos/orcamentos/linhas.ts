// A counter quote as the screens see it, read from its stored row.

import type { Orcamento, SituacaoOrcamento } from '../../../../compartilhado/api';
import { situacaoEntregaDoBanco } from '../../../../compartilhado/entrega';
import { preparar } from '../../../dados/conexao';
import { nomeOperador } from '../../../dados/consultas';
import { formatarDocumento } from '../../../util/documento';
import { davVencido, lerValidadeDav } from '../../documentos/config-dav';
import { lerConfigRede } from '../../loja-rede';
import { fimDoLock } from '../modelo';
import type { NucleoPedidos } from '../nucleo';

/** All that a reading asks of its terminal, so that a thread can be told it. */
export interface QuemLe extends Pick<NucleoPedidos, 'banco' | 'terminalId' | 'agora'> {
  venda: { estadoInterno(): { origemPedidoId: string | null } };
}

/** True on the register that keeps the quotes of every counter; any other computer lists its own. */
export function orcamentosDaLoja({ banco }: Pick<QuemLe, 'banco'>): boolean {
  return lerConfigRede(banco).servidorFixo;
}

/**
 * What is over on either side is over. Where the locks live they run out by themselves; elsewhere the last report
 * counts. A lock of this terminal without the quote in its sale keeps nobody from taking it up.
 */
export const SITUACAO = `CASE
  WHEN p.status = 'FINALIZADO' OR p.situacao_remota IS 'FINALIZADO' THEN 'FATURADO'
  WHEN p.status = 'DESCARTADO' OR p.situacao_remota IS 'DESCARTADO' THEN 'CANCELADO'
  WHEN iif(@daLoja, p.status = 'EM_USO' AND p.lock_expira_em > @agora AND p.lock_expira_em <= @fimDoLock,
      p.situacao_remota IS 'EM_USO')
    AND NOT (p.em_uso_por_terminal_id IS @terminalId AND p.id IS NOT @naVenda) THEN 'NO_CAIXA'
  ELSE 'ABERTO' END`;

export const VENDIDO_EM = `(SELECT max(v.criada_em) FROM venda v
  WHERE v.origem_pedido_id = p.id AND v.status = 'FINALIZADA')`;

export const NFE_EMITIDA = `EXISTS (SELECT 1 FROM configuracao f
  WHERE f.chave = 'orcamentoNfeEmitida:' || p.id AND f.valor <> '')`;

const CUPOM_CHAVE = `(SELECT n.chave_acesso FROM venda v JOIN nota_fiscal_consumidor n ON n.venda_id = v.id
  WHERE v.origem_pedido_id = p.id AND v.status = 'FINALIZADA' AND n.status = 'AUTORIZADA' AND n.chave_acesso <> ''
  ORDER BY v.criada_em DESC LIMIT 1)`;

export const TEM_CUPOM = `${CUPOM_CHAVE} IS NOT NULL`;

const SELECIONAR = `SELECT p.id, p.numero, p.criado_em AS criadoEm, p.operador_id AS operadorId,
    p.operador_nome AS operadorNome, p.terminal_origem_nome AS balcaoNome, p.apelido, p.cliente_id AS clienteId,
    coalesce(p.cliente_nome, c.nome) AS clienteNome, coalesce(p.cliente_documento, c.cpf_cnpj) AS documento,
    c.endereco_texto AS clienteEndereco, p.itens_json AS itensJson, p.observacao,
    CASE WHEN json_valid(p.itens_json) THEN coalesce(json_array_length(p.itens_json, '$.itens'), 0) ELSE 0 END
      AS quantidadeItens,
    p.total_centavos AS totalCentavos, p.devolucao, p.encerrado_em AS encerradoEm,
    p.entrega_situacao AS entregaSituacao, p.entrega_entregador AS entregador,
    p.entrega_observacao AS entregaObservacao, p.entrega_endereco AS endereco,
    p.entrega_alterada_em AS alteradaEm, ${SITUACAO} AS situacao, ${VENDIDO_EM} AS vendidoEm,
    ${CUPOM_CHAVE} AS cupomChave, ${NFE_EMITIDA} AS comNfe,
    EXISTS (SELECT 1 FROM dav_envio_pendente e WHERE e.pedido_id = p.id) AS naFila
  FROM pedido_salvo p LEFT JOIN cliente c ON c.id = p.cliente_id`;

export interface LinhaOrcamento {
  id: string;
  numero: number;
  criadoEm: string;
  operadorId: string;
  operadorNome: string | null;
  balcaoNome: string | null;
  apelido: string | null;
  clienteId: string | null;
  clienteNome: string | null;
  documento: string | null;
  clienteEndereco: string | null;
  itensJson: string;
  observacao: string | null;
  quantidadeItens: number;
  totalCentavos: number;
  devolucao: Orcamento['devolucao'];
  encerradoEm: string | null;
  entregaSituacao: string;
  entregador: string | null;
  entregaObservacao: string | null;
  endereco: string | null;
  alteradaEm: string | null;
  situacao: SituacaoOrcamento;
  vendidoEm: string | null;
  cupomChave: string | null;
  comNfe: 0 | 1;
  naFila: 0 | 1;
}

/** What the expressions above ask about this terminal at this moment. */
export function parametrosDaSituacao(nucleo: QuemLe) {
  const agora = nucleo.agora();
  return {
    daLoja: orcamentosDaLoja(nucleo) ? 1 : 0,
    agora: agora.toISOString(),
    fimDoLock: fimDoLock(agora),
    terminalId: nucleo.terminalId,
    naVenda: nucleo.venda.estadoInterno().origemPedidoId,
  };
}

/** Any counter's quote: one that was reopened by its number may come from another. */
export function lerLinha(nucleo: QuemLe, id: string): LinhaOrcamento | undefined {
  return preparar<LinhaOrcamento>(nucleo.banco, `${SELECIONAR} WHERE p.id = @id AND p.origem = 'BALCAO'`).get(
    {
      ...parametrosDaSituacao(nucleo),
      id,
    },
  );
}

/** In the order of the ids. */
export function lerOrcamentos(nucleo: QuemLe, ids: string[]): Orcamento[] {
  const montar = paraOrcamento(nucleo);
  return ids
    .flatMap(id => lerLinha(nucleo, id) ?? [])
    .map(linha => ({
      ...montar(linha),
      ...(linha.situacao === 'FATURADO' && {
        cupomChave: linha.cupomChave,
        vendaLocal: linha.vendidoEm !== null,
      }),
    }));
}

/** One validity and one clock for all the rows of an answer. */
export function paraOrcamento({ banco, agora }: QuemLe): (linha: LinhaOrcamento) => Orcamento {
  const validade = lerValidadeDav(banco);
  const agoraMs = agora().getTime();
  return linha => {
    const { situacao, vendidoEm, encerradoEm } = linha;
    const faturado = situacao === 'FATURADO';
    return {
      id: linha.id,
      numero: linha.numero,
      criadoEm: linha.criadoEm,
      vendedorNome: linha.operadorNome ?? nomeOperador(banco, linha.operadorId),
      balcaoNome: linha.balcaoNome,
      clienteNome: linha.clienteNome?.trim() || linha.apelido?.trim() || null,
      clienteDocumento: formatarDocumento(linha.documento) || null,
      apelido: linha.apelido,
      quantidadeItens: linha.quantidadeItens,
      totalCentavos: linha.totalCentavos,
      situacao,
      devolucao: linha.devolucao,
      faturadoEm: faturado ? (vendidoEm ?? encerradoEm) : null,
      vencido: situacao === 'ABERTO' && davVencido(linha.criadoEm, validade, agoraMs),
      pendenteEnvio: linha.naFila === 1,
      nfeEmitida: faturado && linha.comNfe === 1,
      entrega: {
        situacao: situacaoEntregaDoBanco(linha.entregaSituacao),
        entregador: linha.entregador,
        observacao: linha.entregaObservacao,
        endereco: linha.endereco,
        alteradaEm: linha.alteradaEm,
      },
    };
  };
}
