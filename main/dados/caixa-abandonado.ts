import { agoraIso } from '../util/identificadores';
import type { Banco } from './banco';

/** For drawers that nobody will count any more, as those of another company. */
export function encerrarSessoesAbertas(banco: Banco, motivo: string): void {
  banco
    .prepare(
      `UPDATE sessao_caixa SET status = 'FECHADA', fechado_em = ?,
         observacao = trim(coalesce(observacao, '') || ?)
       WHERE status = 'ABERTA'`,
    )
    .run(agoraIso(), ` [encerrada: ${motivo}]`);
}
