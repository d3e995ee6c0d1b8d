// What a terminal does with a quote that is here already: takes it, sells it, cancels it or lets it go.

import { emTransacao, preparar } from '../../dados/conexao';
import { nomeTerminal } from '../../dados/consultas';
import { comoRegistro, inteiro, texto, textoOuNulo } from '../../util/leitura';
import { ehFinal, fimDoLock, lockVivo } from '../pedidos/modelo';
import { guardarVendido } from '../pedidos/situacao';
import { resumoDosItens } from '../pedidos/versoes';
import { recusaDoAlterado, recusarPelaSituacao, temItens } from './aceite';
import {
  ANOTAR_VISTO,
  type LinhaDav,
  lerLinha,
  paraRede,
  type RegistroDeDavs,
  situacaoDaLinha,
} from './linhas';
import { type RespostaDaRede, recusar } from './resposta';

export type AcaoDoDav = 'reservar' | 'finalizar' | 'descartar' | 'liberar';

/**
 * Reserving and finalizing branch off early with rules of their own. Only discarding and releasing
 * reach the shared checks below, which is why recusaDe accepts just these two.
 */
export function agirNoDav(
  registro: RegistroDeDavs,
  id: string,
  acao: AcaoDoDav,
  corpo: unknown,
): RespostaDaRede {
  const linha = lerLinha(registro, id);
  if (!linha) return recusar(404, 'DAV não encontrado no servidor da loja');
  const { terminalId, soSemMudanca } = comoRegistro(corpo);
  if (acao === 'reservar') return reservar(registro, linha, texto(terminalId));
  // Goes through no check of holder or state: the sale is recorded even when another terminal
  // holds the quote or it was discarded before.
  if (acao === 'finalizar') {
    finalizar(registro, id, comoRegistro(corpo));
    return [200, { ok: true }];
  }
  // Without a terminalId in the body this is false and both checks are skipped. With soSemMudanca
  // the action is also refused when the items differ from those this terminal last saw.
  const recusa =
    typeof terminalId === 'string' &&
    (recusaDe(registro, linha, acao, terminalId) ??
      (soSemMudanca === true ? recusaDoAlterado(linha, terminalId) : null));
  if (recusa) return recusa;
  // A late report must not bring back what was sold or cancelled.
  if (!ehFinal(linha.status)) {
    if (acao === 'liberar') soltar(registro, id);
    else encerrar(registro, id, 'DESCARTADO');
  }
  return [200, { ok: true }];
}

function reservar(registro: RegistroDeDavs, linha: LinhaDav, terminalId: string): RespostaDaRede {
  const { banco, agora } = registro;
  if (ehFinal(linha.status)) {
    return recusar(409, 'Este DAV já foi usado ou descartado', { situacao: linha.status });
  }
  // An expired lock counts as no owner. The terminal that already holds the quote passes as well,
  // and so renews its lock.
  const dono = lockVivo(linha, agora()) ? linha.emUsoPorTerminalId : null;
  if (dono !== null && dono !== terminalId) {
    const nome = nomeTerminal(banco, dono);
    // A name equal to the id tells the user nothing, so the message then speaks of another
    // register.
    return recusar(409, `DAV em uso no ${nome === dono ? 'outro caixa' : nome}`, { situacao: 'EM_USO' });
  }
  // Besides taking the lock, this stores the digest of the items under the terminal's id.
  // recusaDoAlterado compares against it when the terminal later saves or discards.
  preparar(
    banco,
    `UPDATE pedido_salvo SET status = 'EM_USO', em_uso_por_terminal_id = @remetente, lock_expira_em = @ate,
       ${ANOTAR_VISTO} WHERE id = @id`,
  ).run({
    id: linha.id,
    remetente: terminalId,
    ate: fimDoLock(agora()),
    visto: resumoDosItens(linha.itensJson),
  });
  return [200, { dav: paraRede(registro, linha) }];
}

/** Only of a terminal that names itself: a register that reports its own act may always. */
function recusaDe(
  registro: RegistroDeDavs,
  linha: LinhaDav,
  acao: 'descartar' | 'liberar',
  terminalId: string,
): RespostaDaRede | null {
  const situacao = situacaoDaLinha(registro, linha);
  if (situacao === 'SALVO') return null;
  if (situacao === 'EM_USO' && linha.emUsoPorTerminalId === terminalId) return null;
  // A repeated discard is answered as a success, so a terminal that lost the first answer can send
  // it again.
  if (situacao === 'DESCARTADO' && acao === 'descartar') return null;
  return recusarPelaSituacao(situacao);
}

/**
 * A register may have changed the quote: its list, returns and the back office speak of what was sold. One that only
 * heard of the sale tells no goods, and leaves room for them.
 */
function finalizar(
  registro: RegistroDeDavs,
  id: string,
  { faturadoEm, totalCentavos, clienteId, ...corpo }: Record<string, unknown>,
): void {
  const itensJson = texto(corpo.itensJson);
  // Goods and closing are written together or not at all.
  emTransacao(registro.banco, () => {
    if (temItens(itensJson)) {
      const vendido = { itensJson, totalCentavos: inteiro(totalCentavos), clienteId: textoOuNulo(clienteId) };
      guardarVendido(registro.banco, id, vendido);
    } else {
      // Has to run before encerrar, which sets the status to FINALIZADO: after it the WHERE would
      // match nothing and the mark would be lost. For the same reason a sale already recorded here
      // isn't marked by a late report.
      preparar(
        registro.banco,
        `UPDATE pedido_salvo SET situacao_remota = 'FINALIZADO' WHERE id = ? AND status <> 'FINALIZADO'`,
      ).run(id);
    }
    encerrar(registro, id, 'FINALIZADO', texto(faturadoEm).trim());
  });
}

/**
 * Doesn't look at the status itself; the ehFinal check in agirNoDav is what keeps a sold quote
 * from becoming SALVO again.
 */
function soltar({ banco }: RegistroDeDavs, id: string): void {
  preparar(
    banco,
    `UPDATE pedido_salvo SET status = 'SALVO', em_uso_por_terminal_id = NULL, lock_expira_em = NULL WHERE id = ?`,
  ).run(id);
}

function encerrar(
  { banco, agora }: RegistroDeDavs,
  id: string,
  status: 'FINALIZADO' | 'DESCARTADO',
  em = '',
): void {
  // The first closing time stays: a sale reported at 10:00 and again at 10:05 keeps 10:00. When no
  // time was sent, this computer's clock supplies it.
  preparar(
    banco,
    `UPDATE pedido_salvo SET status = ?, em_uso_por_terminal_id = NULL, lock_expira_em = NULL,
       encerrado_em = coalesce(encerrado_em, ?) WHERE id = ?`,
  ).run(status, em || agora().toISOString(), id);
}
