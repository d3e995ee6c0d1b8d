import type { EstadoVenda, Resposta } from '../../../../compartilhado/api';
import { acoesDoOrcamento } from '../../../../compartilhado/orcamentos';
import type { DavDaRede } from '../../loja-rede';
import { estaNaFila, porNaFila } from '../envio';
import { lojaConfigurada, type NucleoPedidos, recusar } from '../nucleo';
import { guardarCopia, recuperar } from '../recuperacao';
import { aguardarLiberacao, naVezDaLoja, reservarNaLoja, soltarNaLoja } from '../reservas';
import { naoConhecido, recusaDoServidor } from '../situacao';
import { naoEditandoAqui, orcamentoAtualizado, orcamentoDescricao } from './comum';

const SEM_CONTATO =
  'Sem contato com o caixa servidor. Para alterar, o caixa precisa saber, senão ele pode cobrar o DAV pela metade.';

/** Takes a quote back to the screen to change it. Where a store server keeps it, no register can charge it meanwhile. */
export async function editarOrcamento(nucleo: NucleoPedidos, id: string): Promise<Resposta<EstadoVenda>> {
  // Side by side: a server that hangs costs its time limit once.
  const [lido] = await Promise.all([orcamentoAtualizado(nucleo, id), aguardarLiberacao(nucleo)]);
  if (!lido.ok) return lido;
  const aberto = naoEditandoAqui(nucleo, id);
  if (aberto) return aberto;
  const { numero, situacao, vencido } = lido.dados;
  if (vencido) return recusar(`DAV ${numero} vencido: monte um novo (F2).`);
  if (!acoesDoOrcamento(lido.dados).editar) {
    return recusar(`DAV ${numero} está ${orcamentoDescricao(situacao)} e não pode mais ser alterado.`);
  }
  return naVezDaLoja(nucleo, async () => {
    const reserva = await reservar(nucleo, id);
    return reserva.ok ? abrirReservado(nucleo, id, reserva.dados) : reserva;
  });
}

/** Null when no other computer has it. */
async function reservar(nucleo: NucleoPedidos, id: string): Promise<Resposta<DavDaRede | null>> {
  const loja = lojaConfigurada(nucleo);
  if (!loja) return { ok: true, dados: null };
  try {
    return { ok: true, dados: await reservarNaLoja(nucleo, loja, id) };
  } catch (erro) {
    const recusa = recusaDoServidor(nucleo, id, erro);
    if (recusa) return recusa;
    // Once it is saved, the server gets it as a new one.
    if (naoConhecido(erro)) porNaFila(nucleo, id);
    else if (!estaNaFila(nucleo.banco, id)) return recusar(SEM_CONTATO);
    return { ok: true, dados: null };
  }
}

/** Opens the version of the store server: another counter may have changed it since this one wrote it. */
export function abrirReservado(
  nucleo: NucleoPedidos,
  id: string,
  reservado: DavDaRede | null,
): Resposta<EstadoVenda> {
  // Asked for twice, it is on screen by now: it must keep its locks.
  if (nucleo.venda.estadoInterno().origemPedidoId === id) return naoEditandoAqui(nucleo, id)!;
  let resposta: Resposta<EstadoVenda>;
  try {
    if (reservado) guardarCopia(nucleo, reservado, 0);
    resposta = recuperar(nucleo, id);
  } catch (erro) {
    const { numero } = reservado ?? {};
    resposta = recusar(`Não foi possível trazer o orçamento ${numero}: ${(erro as Error).message}`);
  }
  if (!resposta.ok && reservado) soltarNaLoja(nucleo, id);
  return resposta;
}
