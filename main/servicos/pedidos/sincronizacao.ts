// Keeping the store server and this terminal of one mind about the quotes that they share.

import type { StatusPedido } from '../../../compartilhado/orcamentos';
import { preparar } from '../../dados/conexao';
import { type ClienteLoja, type DavVendido, ErroServidorLoja } from '../loja-rede';
import { descartarAbandonados } from './abandonados';
import { enviarPendentes } from './envio';
import { lojaConfigurada, type NucleoPedidos } from './nucleo';
import { renovarNumeroAberto } from './numeracao';
import { soltarDeNovo } from './reservas';
import { atualizarSituacoes } from './situacoes';

/** One pass of the store-network cycle. Whatever can't be told now is told by the next one; it never fails. */
export function sincronizarLoja(nucleo: NucleoPedidos): Promise<void> {
  nucleo.cicloEmAndamento ??= passarCiclo(nucleo).finally(() => {
    nucleo.cicloEmAndamento = null;
  });
  return nucleo.cicloEmAndamento;
}

async function passarCiclo(nucleo: NucleoPedidos): Promise<void> {
  await renovarNumeroAberto(nucleo).catch(() => {});
  await descartarAbandonados(nucleo).catch(() => {});
  await soltarDeNovo(nucleo).catch(() => {});
  await enviarPendentes(nucleo);
  await avisarServidor(nucleo);
  await atualizarSituacoes(nucleo).catch(() => {});
}

/** Tells the store server what became of the quotes that were taken from it. It never fails. */
export async function avisarServidor(nucleo: NucleoPedidos): Promise<void> {
  try {
    const loja = lojaConfigurada(nucleo);
    if (!loja) return;
    for (const fim of porAvisar(nucleo)) {
      await avisarFim(loja, fim);
      preparar(nucleo.banco, 'UPDATE pedido_salvo SET servidor_avisado = 1 WHERE id = ?').run(fim.id);
    }
  } catch {
    // Out of reach, or this program is ending: the rest waits.
  }
}

interface Fim extends DavVendido {
  id: string;
  status: StatusPedido;
  encerradoEm: string | null;
  /** Null when it was sold elsewhere. */
  vendidoEm: string | null;
}

function porAvisar({ banco }: NucleoPedidos): Fim[] {
  return preparar<Fim>(
    banco,
    `SELECT id, status, itens_json AS itensJson, total_centavos AS totalCentavos, cliente_id AS clienteId,
       encerrado_em AS encerradoEm, (SELECT max(criada_em) FROM venda
         WHERE origem_pedido_id = pedido_salvo.id AND status = 'FINALIZADA') AS vendidoEm
     FROM pedido_salvo
     WHERE servidor_remoto = 1 AND servidor_avisado = 0 AND status IN ('FINALIZADO', 'DESCARTADO')`,
  ).all();
}

async function avisarFim(
  loja: ClienteLoja,
  { id, status, encerradoEm, vendidoEm, itensJson, totalCentavos, clienteId }: Fim,
): Promise<void> {
  try {
    if (status === 'FINALIZADO') {
      const vendido = vendidoEm === null ? null : { itensJson, totalCentavos, clienteId };
      await loja.avisar(id, 'finalizar', undefined, vendidoEm ?? encerradoEm, vendido);
    } else await loja.avisar(id, 'descartar');
  } catch (erro) {
    // A server that no longer has the quote never will: it must not hold back the others.
    if (!(erro instanceof ErroServidorLoja && erro.status === 404)) throw erro;
  }
}
