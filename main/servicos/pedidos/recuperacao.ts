import type { EstadoVenda, Recusa, Resposta } from '../../../compartilhado/api';
import { type Banco, preparar } from '../../dados/conexao';
import { nomeTerminal } from '../../dados/consultas';
import { davVencido, lerValidadeDav } from '../documentos/config-dav';
import { type ClienteLoja, type DavDaRede, ErroServidorLoja, modoBalcao } from '../loja-rede';
import { type ItemLancado, vendaVazia } from '../venda';
import { estaNaFila } from './envio';
import { ehFinal, fimDoLock, type LinhaPedido, lerConteudo, lerPedido, lockVivo, podeVender } from './modelo';
import { lojaConfigurada, type NucleoPedidos, recusar } from './nucleo';
import type { ItemRestaurado } from './orcamentos-restaurados';
import {
  aguardarLiberacao,
  liberarNumeroAberto,
  liberarPedido,
  naVezDaLoja,
  reservarNaLoja,
  SEM_SERVIDOR,
  soltarNaLoja,
} from './reservas';
import { aplicarSituacao } from './situacao';

const HA_VENDA_ABERTA = 'Finalize, cancele ou salve a venda atual antes de recuperar um pedido';
export const INDISPONIVEL = 'Este pedido não está mais disponível';

/** Brings an order of this computer back to the screen, locked for this terminal. */
export function recuperar(nucleo: NucleoPedidos, pedidoId: string): Resposta<EstadoVenda> {
  const { banco, venda, terminalId } = nucleo;
  const agora = nucleo.agora();
  if (venda.estado().itens.length > 0) return recusar(HA_VENDA_ABERTA);
  const pedido = lerPedido(banco, pedidoId);
  if (!pedido) return recusar('Pedido não encontrado');
  if (ehFinal(pedido.status)) return recusar(INDISPONIVEL);
  const validade = lerValidadeDav(banco);
  if (pedido.origem === 'BALCAO' && davVencido(pedido.criadoEm, validade, agora.getTime())) {
    return recusar(`DAV ${pedido.numero} vencido (validade de ${validade} dia(s)). Monte um novo no balcão.`);
  }
  const emUso = recusaDeEmUso(nucleo, pedido);
  if (emUso) return emUso;
  const conteudo = lerConteudo(pedido.itensJson);
  if (!conteudo || (pedido.origem === 'BALCAO' && !podeVender(conteudo))) {
    return recusar('Não foi possível ler os itens deste pedido');
  }

  preparar(
    banco,
    `UPDATE pedido_salvo SET status = 'EM_USO', em_uso_por_terminal_id = ?, lock_expira_em = ? WHERE id = ?`,
  ).run(terminalId, fimDoLock(agora), pedidoId);
  // An order whose items were all cancelled is still on the empty screen.
  const anterior = venda.estadoInterno().origemPedidoId;
  if (anterior !== pedidoId) liberarPedido(nucleo, anterior);
  // A quote that was begun and left empty gives back its number, and its salesperson doesn't take this one over.
  void liberarNumeroAberto(nucleo);
  venda.substituirEstado({
    ...vendaVazia(),
    ...conteudo,
    itens: completar(banco, conteudo.itens),
    clienteId: pedido.clienteId,
    ultimoItemId: conteudo.itens.at(-1)?.id ?? null,
    origemPedidoId: pedido.id,
    origemPedidoNumero: pedido.numero,
  });
  return { ok: true, dados: venda.estado() };
}

/** What other computers wrote may lack what no sale can be stored without: nobody should find out after paying. */
function completar(banco: Banco, itens: (ItemLancado & Partial<ItemRestaurado>)[]): ItemLancado[] {
  return itens.map((item, lugar) => {
    const produto = preparar<{ codigo: number; unidade: string }>(
      banco,
      'SELECT codigo, unidade_sigla AS unidade FROM produto WHERE id = ?',
    ).get(item.produtoId);
    return {
      ...item,
      sequencia: item.sequencia ?? lugar + 1,
      codigoProduto: item.codigoProduto ?? produto?.codigo ?? item.codigo ?? 0,
      unidadeSigla: item.unidadeSigla ?? produto?.unidade ?? item.unidade ?? '',
    };
  });
}

/** While another terminal has it on screen, it is that one's, also when this one had it before. */
export function recusaDeEmUso(
  { banco, terminalId, agora }: NucleoPedidos,
  pedido: LinhaPedido,
): Recusa | null {
  const dono = lockVivo(pedido, agora()) ? pedido.emUsoPorTerminalId : null;
  return dono && dono !== terminalId
    ? recusar(`Pedido em uso no terminal ${nomeTerminal(banco, dono)}`)
    : null;
}

/** As `recuperar`, also for the quotes of the store server: that one says who may have them. */
export async function recuperarComLoja(
  nucleo: NucleoPedidos,
  pedidoId: string,
): Promise<Resposta<EstadoVenda>> {
  const { venda } = nucleo;
  const local = lerPedido(nucleo.banco, pedidoId);
  // An order of the sale screen is only taken up again: no other computer has to agree.
  if (local?.origem === 'CAIXA') return recuperar(nucleo, pedidoId);
  await aguardarLiberacao(nucleo);
  // To ring up a quote is to sell.
  const trava = nucleo.travaDiaAnterior();
  if (trava) return trava;
  const loja = lojaConfigurada(nucleo);
  if (local ? !local.servidorRemoto || ehFinal(local.status) : !loja) {
    return aplicarFormasDoDav(nucleo, recuperar(nucleo, pedidoId));
  }

  if (venda.estado().itens.length > 0) return recusar(HA_VENDA_ABERTA);
  if (!loja) return recusar(SEM_SERVIDOR);
  const puxado = await naVezDaLoja(nucleo, () => puxarDaLoja(nucleo, loja, pedidoId));
  return aplicarFormasDoDav(nucleo, puxado);
}

async function puxarDaLoja(
  nucleo: NucleoPedidos,
  loja: ClienteLoja,
  pedidoId: string,
): Promise<Resposta<EstadoVenda>> {
  const { venda } = nucleo;
  let dav: DavDaRede;
  try {
    dav = await reservarNaLoja(nucleo, loja, pedidoId);
  } catch (erro) {
    // Otherwise what was sold or cancelled elsewhere would stay in this register's list.
    if (erro instanceof ErroServidorLoja && erro.situacao) aplicarSituacao(nucleo, pedidoId, erro.situacao);
    return recusar((erro as Error).message || SEM_SERVIDOR);
  }
  // Asked for twice, it is on screen by now: it must keep its locks.
  if (venda.estado().itens.length > 0 && venda.estadoInterno().origemPedidoId === pedidoId) {
    return recusar(HA_VENDA_ABERTA);
  }
  guardarCopia(nucleo, dav, 1);
  const resposta = recuperar(nucleo, pedidoId);
  if (!resposta.ok) soltarNaLoja(nucleo, pedidoId);
  return resposta;
}

/**
 * The store server's version becomes the local one, unless what was changed here has not reached it yet. What a
 * register takes from there (`servidorRemoto`) it has to report on.
 */
export function guardarCopia({ banco }: NucleoPedidos, dav: DavDaRede, servidorRemoto: 0 | 1): void {
  if (estaNaFila(banco, dav.id)) return;
  preparar(
    banco,
    `INSERT INTO pedido_salvo (id, numero, terminal_origem_id, terminal_origem_nome, apelido, operador_id,
       operador_nome, cliente_id, itens_json, total_centavos, status, criado_em, origem, observacao,
       entrega_situacao, servidor_remoto)
     VALUES (@id, @numero, @terminalOrigemId, @terminalOrigemNome, @apelido, @operadorId, @operadorNome,
       @clienteId, @itensJson, @totalCentavos, 'SALVO', @criadoEm, 'BALCAO', @observacao, @entregaSituacao,
       @servidorRemoto)
     ON CONFLICT (id) DO UPDATE SET numero = excluded.numero, apelido = excluded.apelido,
       operador_id = excluded.operador_id, operador_nome = excluded.operador_nome,
       cliente_id = excluded.cliente_id, itens_json = excluded.itens_json, total_centavos = excluded.total_centavos,
       observacao = excluded.observacao, entrega_situacao = excluded.entrega_situacao, status = 'SALVO',
       situacao_remota = NULL, em_uso_por_terminal_id = NULL, lock_expira_em = NULL
     WHERE status NOT IN ('FINALIZADO', 'DESCARTADO')`,
  ).run({ ...dav, servidorRemoto });
}

/** What was agreed at the counter is entered as payments; a quote that can't be charged so goes back. */
async function aplicarFormasDoDav(
  nucleo: NucleoPedidos,
  recuperado: Resposta<EstadoVenda>,
): Promise<Resposta<EstadoVenda>> {
  if (!recuperado.ok || modoBalcao(nucleo.banco)) return recuperado;
  const resposta = nucleo.venda.aplicarPagamentosOrcamento();
  if (!resposta.ok) await nucleo.venda.descartarVenda();
  return resposta;
}
