import type { Recusa } from '../../../compartilhado/api';
import type { StatusPedido } from '../../../compartilhado/orcamentos';
import { type Banco, emTransacao, preparar } from '../../dados/conexao';
import { type DavVendido, ErroServidorLoja } from '../loja-rede';
import { ehFinal } from './modelo';
import { type NucleoPedidos, recusar } from './nucleo';

/** Writes down what somebody else reports about a quote. What is over here stays as it is. */
export function aplicarSituacao(
  { banco, agora }: Pick<NucleoPedidos, 'banco' | 'agora'>,
  pedidoId: string,
  status: StatusPedido,
  faturadoEm: string | null = null,
): void {
  const quando = agora().toISOString();
  if (!ehFinal(status)) {
    // The lock itself lives on the store server and runs out there.
    preparar(
      banco,
      `UPDATE pedido_salvo SET situacao_remota = ?, situacao_conferida_em = ?
       WHERE id = ? AND status NOT IN ('FINALIZADO', 'DESCARTADO')`,
    ).run(status === 'EM_USO' ? status : null, quando, pedidoId);
    return;
  }
  emTransacao(banco, () => {
    preparar(
      banco,
      `UPDATE pedido_salvo SET status = @status, situacao_remota = @status, situacao_conferida_em = @quando,
         encerrado_em = coalesce(encerrado_em, @faturadoEm, @quando),
         em_uso_por_terminal_id = NULL, lock_expira_em = NULL
       WHERE id = @pedidoId AND status NOT IN ('FINALIZADO', 'DESCARTADO')`,
    ).run({ pedidoId, status, quando, faturadoEm: status === 'FINALIZADO' ? faturadoEm : null });
    preparar(banco, 'DELETE FROM dav_envio_pendente WHERE pedido_id = ?').run(pedidoId);
  });
}

/**
 * What was sold may differ from what was written. The first word counts, of this computer's own sale or of the
 * register that sold it; whoever else reported the end, as above, didn't tell the goods.
 */
export function guardarVendido(banco: Banco, pedidoId: string, vendido: DavVendido): void {
  preparar(
    banco,
    `UPDATE pedido_salvo SET itens_json = @itensJson, total_centavos = @totalCentavos, cliente_id = @clienteId,
       situacao_remota = NULL
     WHERE id = @pedidoId AND (status <> 'FINALIZADO' OR situacao_remota IS 'FINALIZADO')`,
  ).run({ ...vendido, pedidoId });
}

/** The server's own words, with what it reports written down; null when it decided nothing about the quote. */
export function recusaDoServidor(nucleo: NucleoPedidos, id: string, erro: unknown): Recusa | null {
  if (!(erro instanceof ErroServidorLoja && erro.status === 409)) return null;
  if (erro.situacao) aplicarSituacao(nucleo, id, erro.situacao);
  return recusar(erro.message);
}

export const naoConhecido = (erro: unknown) => erro instanceof ErroServidorLoja && erro.status === 404;
