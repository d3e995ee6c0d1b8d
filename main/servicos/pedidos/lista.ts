import type { PedidoListado } from '../../../compartilhado/api';
import { preparar } from '../../dados/conexao';
import { nomeOperador, nomeTerminal } from '../../dados/consultas';
import { davVencido, lerValidadeDav } from '../documentos/config-dav';
import { type LinhaPedido, lockVivo } from './modelo';
import { lojaConfigurada, type NucleoPedidos } from './nucleo';

interface LinhaListada extends Pick<LinhaPedido, 'lockExpiraEm' | 'emUsoPorTerminalId'> {
  id: string;
  numero: number;
  apelido: string | null;
  operadorId: string;
  operadorNome: string | null;
  terminalOrigemId: string;
  terminalOrigemNome: string | null;
  quantidadeItens: number;
  totalCentavos: number;
  criadoEm: string;
  origem: 'BALCAO' | 'CAIXA';
}

/** The open orders of this computer, oldest first. */
export function listar(nucleo: NucleoPedidos): PedidoListado[] {
  const { banco, agora } = nucleo;
  const tempo = medirTempo(nucleo);
  return preparar<LinhaListada>(
    banco,
    `SELECT id, numero, apelido, operador_id AS operadorId, operador_nome AS operadorNome,
       terminal_origem_id AS terminalOrigemId, terminal_origem_nome AS terminalOrigemNome,
       CASE WHEN json_valid(itens_json) THEN coalesce(json_array_length(itens_json, '$.itens'), 0) ELSE 0 END
         AS quantidadeItens,
       total_centavos AS totalCentavos, criado_em AS criadoEm, lock_expira_em AS lockExpiraEm,
       em_uso_por_terminal_id AS emUsoPorTerminalId,
       CASE origem WHEN 'BALCAO' THEN origem ELSE 'CAIXA' END AS origem
     FROM pedido_salvo WHERE status IN ('SALVO', 'EM_USO') ORDER BY criado_em`,
  )
    .all()
    .map(({ operadorId, terminalOrigemId, lockExpiraEm, emUsoPorTerminalId, ...linha }) => {
      const emUso = lockVivo({ lockExpiraEm }, agora());
      return {
        ...linha,
        operadorNome: linha.operadorNome ?? nomeOperador(banco, operadorId),
        terminalOrigemNome: linha.terminalOrigemNome ?? nomeTerminal(banco, terminalOrigemId),
        status: emUso ? 'EM_USO' : 'SALVO',
        emUsoPorTerminalId: emUso ? emUsoPorTerminalId : null,
        remoto: false,
        ...tempo(linha),
      };
    });
}

/** Then the quotes that wait on the store server. Without it, a register still lists its own. */
export async function listarComLoja(nucleo: NucleoPedidos): Promise<PedidoListado[]> {
  const loja = lojaConfigurada(nucleo);
  const daLoja = (await loja?.listar().catch(() => [])) ?? [];
  const conhecido = preparar(nucleo.banco, 'SELECT 1 FROM pedido_salvo WHERE id = ?');
  const tempo = medirTempo(nucleo);
  const remotos = daLoja
    .filter(({ id }) => !conhecido.get(id))
    .map(dav => ({ ...dav, remoto: true, ...tempo(dav) }));
  return [...listar(nucleo), ...remotos];
}

function medirTempo({ banco, agora }: NucleoPedidos) {
  const agoraMs = agora().getTime();
  const validadeDias = lerValidadeDav(banco);
  return ({ criadoEm, origem }: { criadoEm: string; origem: string }) => ({
    // A quote may come from a computer whose clock is ahead.
    idadeMinutos: Math.max(0, Math.floor((agoraMs - Date.parse(criadoEm)) / 60_000)),
    vencido: origem === 'BALCAO' && davVencido(criadoEm, validadeDias, agoraMs),
  });
}
