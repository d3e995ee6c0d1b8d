/*
 * Opens a cash session on this terminal. The checks come first and each one answers with a
 * message: an operator must be logged in, the amount must be valid, travaDiaAnterior must not
 * object and no session may be open. After them one transaction writes the session and its opening
 * movement and queues the event, and the new session is read back for the answer.
 */
import type { Resposta, SessaoCaixa } from '../../../compartilhado/api';
import { emTransacao, preparar } from '../../dados/conexao';
import { uuidV7 } from '../../util/identificadores';
import { gravarMovimento } from './gaveta';
import type { NucleoCaixa } from './nucleo';
import { sessaoAberta, travaDiaAnterior } from './sessao';

export function abrir(
  nucleo: NucleoCaixa,
  valorCentavos: number,
  observacao?: string | null,
): Resposta<SessaoCaixa> {
  const { banco, terminalId, sessao } = nucleo;
  const operador = sessao.atual()?.operador;
  if (!operador) return { ok: false, erro: 'Faça o login antes de abrir o caixa' };
  if (!Number.isSafeInteger(valorCentavos) || valorCentavos < 0) {
    return { ok: false, erro: 'O valor de abertura não pode ser negativo' };
  }
  const trava = travaDiaAnterior(nucleo);
  if (trava) return trava;
  if (sessaoAberta(nucleo)) return { ok: false, erro: 'Já existe um caixa aberto neste terminal' };

  // Id and time are fixed before the transaction, so that the row, the movement and the event
  // agree on them.
  const id = uuidV7();
  const abertoEm = nucleo.agora().toISOString();
  emTransacao(banco, () => {
    preparar(
      banco,
      `INSERT INTO sessao_caixa
         (id, terminal_id, operador_abertura_id, aberto_em, valor_abertura_centavos, observacao, status)
       VALUES (?, ?, ?, ?, ?, ?, 'ABERTA')`,
    ).run(id, terminalId, operador.id, abertoEm, valorCentavos, observacao || null);
    // An opening with 0 centavos leaves a session without an ABERTURA movement.
    if (valorCentavos > 0) {
      gravarMovimento(nucleo, {
        sessaoId: id,
        tipo: 'ABERTURA',
        direcao: 'ENTRADA',
        valorCentavos,
        motivo: 'Fundo de troco',
      });
    }
    nucleo.fila.enfileirar('CAIXA_ABERTO', {
      id,
      terminalId,
      operadorAberturaId: operador.id,
      abertoEm,
      valorAberturaCentavos: valorCentavos,
      observacao,
    });
  });
  return { ok: true, dados: sessaoAberta(nucleo)! };
}
