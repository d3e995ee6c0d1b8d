import { semAvisarBusca } from '../../../dados/busca-produtos';
import { encerrarSessoesAbertas } from '../../../dados/caixa-abandonado';
import type { Banco } from '../../../dados/conexao';
import { gravarConfiguracao } from '../../../dados/configuracao';
import { agoraIso } from '../../../util/identificadores';

/** What came from the company's back office. The history stays. */
const TABELAS_DA_EMPRESA = [
  'codigo_barras_produto',
  'produto_ingrediente',
  'produto',
  'regra_sem_produto',
  'produto_busca',
  'produto_busca_pendente',
  'balcao_hash_catalogo',
  'grupo_produto',
  'unidade_medida',
  'cliente',
  'finalizadora',
  'mascara_balanca',
  'foto_cache',
  'usuario_operador',
  'perfil_permissao',
  'fiscal_liberador',
  'liberacao_pedido',
  'liberacao_tentativa_pin',
  // Certificate and numbers belong to the company, and to the series of its terminal.
  'pacote_fiscal',
  'credencial_fiscal',
  'faixa_inutilizada',
  'faixa_numeracao',
  'cursor_sync',
  'log_sincronizacao',
];

const MOTIVO_OUTRA_EMPRESA =
  'Registro de outra empresa, em que este caixa esteve. Fica guardado e sobe se o caixa voltar a ser dela.';

export function temTabela(banco: Banco, nome: string): boolean {
  return (
    banco.prepare(`SELECT 1 FROM sqlite_master WHERE type = 'table' AND name = ?`).get(nome) !== undefined
  );
}

/** Call it inside the transaction that writes the new identity. Answers how many rows went. */
export function limparDadosDaEmpresa(banco: Banco): number {
  const apagadas = semAvisarBusca(banco, () =>
    TABELAS_DA_EMPRESA.filter(tabela => temTabela(banco, tabela)).reduce(
      (total, tabela) => total + banco.prepare(`DELETE FROM ${tabela}`).run().changes,
      0,
    ),
  );
  if (temTabela(banco, 'estado_contingencia')) {
    banco.exec(`UPDATE estado_contingencia SET em_contingencia = 0, falhas_consecutivas = 0,
      desde = NULL, motivo = NULL, ultima_verificacao = NULL`);
  }
  banco.exec('UPDATE pedido_salvo SET retaguarda_pendente = 0 WHERE retaguarda_pendente <> 0');
  gravarConfiguracao(banco, 'corRetaguarda', '');
  return apagadas;
}

/**
 * Whatever a company's terminal still had to tell or to finish stays here, and never reaches the next company:
 * to that one's services it looks like history.
 */
export function guardarPendencias(banco: Banco): void {
  banco
    .prepare(
      `UPDATE fila_envio SET status = 'QUARENTENA', erro = ? WHERE status NOT IN ('ENVIADO', 'QUARENTENA')`,
    )
    .run(MOTIVO_OUTRA_EMPRESA);
  // Without it, the next company would be asked which of these sales it lacks, and get them all.
  banco.exec('UPDATE venda SET historico_restaurado = 1 WHERE historico_restaurado = 0');
  banco.exec(`
    UPDATE nota_fiscal_consumidor SET sincronizada_em = NULL
      WHERE historico_restaurado = 0
        AND status IN ('EM_FILA', 'ENVIADA_SEM_RESPOSTA', 'CONTINGENCIA_PENDENTE');
    UPDATE nota_fiscal_consumidor SET historico_restaurado = 1 WHERE historico_restaurado = 0;`);
  encerrarSessoesAbertas(banco, 'o caixa passou a outra empresa');
  // The products in them are gone. The store server keeps its own copy.
  banco
    .prepare(
      `UPDATE pedido_salvo SET status = 'DESCARTADO', servidor_avisado = 1, encerrado_em = ?,
         em_uso_por_terminal_id = NULL, lock_expira_em = NULL
       WHERE status IN ('SALVO', 'EM_USO')`,
    )
    .run(agoraIso());
  banco.exec('DELETE FROM dav_envio_pendente');
}

/** Paired with the wrong company and back again: what waited for this one goes on. */
export function retomarPendencias(banco: Banco, organizacaoId: string): void {
  banco
    .prepare(
      `UPDATE fila_envio SET status = 'PENDENTE', erro = NULL
       WHERE status = 'QUARENTENA' AND erro = ? AND organizacao_id = ?`,
    )
    .run(MOTIVO_OUTRA_EMPRESA, organizacaoId);
  // Restored history always carries the time at which it came.
  for (const tabela of ['venda', 'nota_fiscal_consumidor']) {
    banco
      .prepare(
        `UPDATE ${tabela} SET historico_restaurado = 0
         WHERE historico_restaurado = 1 AND sincronizada_em IS NULL
           AND terminal_id IN (SELECT id FROM terminal WHERE organizacao_id = ?)`,
      )
      .run(organizacaoId);
  }
}
