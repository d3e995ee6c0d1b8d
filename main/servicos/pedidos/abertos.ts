import { type Banco, preparar } from '../../dados/conexao';
import { nomeOperador, nomeTerminal } from '../../dados/consultas';
import type { DavListado } from '../loja-rede';
import { lockVivo } from './modelo';

interface LinhaAberta extends Omit<DavListado, 'operadorNome' | 'terminalOrigemNome' | 'status'> {
  operadorId: string;
  operadorNome: string | null;
  terminalOrigemId: string;
  terminalOrigemNome: string | null;
  lockExpiraEm: string | null;
}

/**
 * All that waits to be sold, oldest first. An index holds every column, and the number of items as it is written
 * here: the contents of thousands of orders stay unread.
 */
export function lerAbertos(banco: Banco, agora: Date): DavListado[] {
  return preparar<LinhaAberta>(
    banco,
    `SELECT id, numero, apelido, operador_id AS operadorId, operador_nome AS operadorNome,
       terminal_origem_id AS terminalOrigemId, terminal_origem_nome AS terminalOrigemNome,
       CASE WHEN json_valid(itens_json) THEN coalesce(json_array_length(itens_json, '$.itens'), 0) ELSE 0 END
         AS quantidadeItens,
       total_centavos AS totalCentavos, criado_em AS criadoEm, lock_expira_em AS lockExpiraEm,
       em_uso_por_terminal_id AS emUsoPorTerminalId,
       CASE origem WHEN 'BALCAO' THEN origem ELSE 'CAIXA' END AS origem
     FROM pedido_salvo WHERE status IN ('SALVO', 'EM_USO') ORDER BY criado_em, rowid`,
  )
    .all()
    .map(linha => {
      const emUso = lockVivo(linha, agora);
      // Each by its name: spreading thousands of rows takes longer than reading them.
      return {
        id: linha.id,
        numero: linha.numero,
        apelido: linha.apelido,
        operadorNome: linha.operadorNome ?? nomeOperador(banco, linha.operadorId),
        terminalOrigemNome: linha.terminalOrigemNome ?? nomeTerminal(banco, linha.terminalOrigemId),
        quantidadeItens: linha.quantidadeItens,
        totalCentavos: linha.totalCentavos,
        criadoEm: linha.criadoEm,
        status: emUso ? 'EM_USO' : 'SALVO',
        emUsoPorTerminalId: emUso ? linha.emUsoPorTerminalId : null,
        origem: linha.origem,
      };
    });
}
