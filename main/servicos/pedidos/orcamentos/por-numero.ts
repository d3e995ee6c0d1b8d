// Reopening a quote by the number on its paper, which another counter may have written.

import type {
  EstadoVenda,
  Orcamento,
  Recusa,
  Resposta,
  SituacaoOrcamento,
} from '../../../../compartilhado/api';
import { preparar } from '../../../dados/conexao';
import { davVencido, lerValidadeDav } from '../../documentos/config-dav';
import type { ClienteLoja, DavComSituacao, DavDaRede } from '../../loja-rede';
import { estaNaFila, porNaFila } from '../envio';
import { ehFinal } from '../modelo';
import { lojaConfigurada, type NucleoPedidos, recusar } from '../nucleo';
import { LIMITE_NUMERO_DAV } from '../numeros-dav';
import { aguardarLiberacao, naVezDaLoja, reservarNaLoja } from '../reservas';
import { aplicarSituacao, naoConhecido, recusaDoServidor } from '../situacao';
import { foiTrocadaAqui, resumoDosItens } from '../versoes';
import { orcamentoParaAcao } from './comum';
import { abrirReservado, editarOrcamento } from './edicao';
import { orcamentosDaLoja } from './linhas';

/**
 * Where the quotes are kept here, the local rows decide alone. Elsewhere the store is asked, and
 * the local copy serves only when the store isn't needed or has nothing under the number. A
 * missing connection refuses even if a copy exists, as it may be out of date.
 */
export async function recuperarPorNumero(
  nucleo: NucleoPedidos,
  numero: unknown,
): Promise<Resposta<EstadoVenda>> {
  if (!nucleo.sessao.atual()) return recusar('Nenhum operador autenticado');
  // The input is untyped, so text, NaN, fractions, zero and numbers past the safe integer range
  // all stop here, before any query.
  if (typeof numero !== 'number' || !Number.isSafeInteger(numero) || numero <= 0) {
    return recusar('Digite o número do orçamento e tecle Enter.');
  }
  // An order on screen blocks even with no items left, because its origin is still set.
  const { origemPedidoId, itens } = nucleo.venda.estadoInterno();
  if (origemPedidoId || itens.length > 0) {
    return recusar('Grave (F2) ou cancele (F4) o orçamento aberto antes de recuperar outro.');
  }
  if (orcamentosDaLoja(nucleo)) return editarAchado(nucleo, numero, lerDoNumero(nucleo, numero));

  // Sorted newest first, so this is the latest of this terminal's own quotes under the number.
  const [local] = lerDoNumero(nucleo, numero, nucleo.terminalId);
  const editarLocal = () => editarAchado(nucleo, numero, local ? [local] : []);
  const loja = lojaConfigurada(nucleo);
  // A copy still waiting to be sent is opened through editarOrcamento, since the store's list may
  // not have it yet.
  if (!loja || numero > LIMITE_NUMERO_DAV || (local && estaNaFila(nucleo.banco, local.id))) {
    return editarLocal();
  }
  let davs: DavComSituacao[];
  try {
    davs = await loja.porNumero(numero);
  } catch (erro) {
    if (!naoConhecido(erro)) return recusar(semConexao(numero));
    // A store server of an earlier version has no such list.
    if (local) return editarLocal();
    return recusar('O caixa do balcão está numa versão anterior: atualize-o para recuperar pelo número.');
  }
  // The store may have lost a quote that this terminal still has. With no local copy either, the
  // empty list ends in the refusal for a number not found.
  if (davs.length === 0) return editarLocal();
  return recuperarDaLoja(nucleo, loja, numero, davs);
}

const semConexao = (numero: number) =>
  `Sem conexão com o caixa do balcão. Para recuperar o orçamento ${numero}, este balcão precisa estar conectado a ele (F6 confere a ligação).`;

/** Newest first. */
function lerDoNumero(nucleo: NucleoPedidos, numero: number, terminalId?: string): Orcamento[] {
  // Without a terminal, coalesce compares the column with itself and lets the quotes of all
  // terminals through.
  return preparar<{ id: string }>(
    nucleo.banco,
    `SELECT id FROM pedido_salvo
     WHERE numero = ? AND origem = 'BALCAO' AND terminal_origem_id = coalesce(?, terminal_origem_id)
     ORDER BY criado_em DESC`,
  )
    .all(numero, terminalId ?? null)
    .flatMap(({ id }) => {
      // Rows that can't be taken as a quote are dropped, so one of them doesn't block the others
      // of the same number.
      const lido = orcamentoParaAcao(nucleo, id);
      return lido.ok ? [lido.dados] : [];
    });
}

async function editarAchado(
  nucleo: NucleoPedidos,
  numero: number,
  candidatos: Orcamento[],
): Promise<Resposta<EstadoVenda>> {
  const escolha = escolherPorNumero(
    numero,
    candidatos.map(dados => ({ dados, aberto: dados.situacao === 'ABERTO', balcaoNome: dados.balcaoNome })),
  );
  if (!escolha.ok) return escolha;
  const { id, situacao, vencido } = escolha.dados;
  const recusa = recusaDoNumero(numero, situacao, vencido);
  if (recusa) return recusa;
  return editarOrcamento(nucleo, id);
}

async function recuperarDaLoja(
  nucleo: NucleoPedidos,
  loja: ClienteLoja,
  numero: number,
  davs: DavComSituacao[],
): Promise<Resposta<EstadoVenda>> {
  const daqui = davs.filter(dav => dav.terminalOrigemId === nucleo.terminalId);
  // Its own quotes shut out the others even when closed. If its number 3 is FINALIZADO and another
  // counter's 3 is open, the choice is its own and the answer is a refusal.
  const escolha = escolherPorNumero(
    numero,
    (daqui.length > 0 ? daqui : davs).map(dados => ({
      dados,
      aberto: dados.status === 'SALVO',
      balcaoNome: dados.terminalOrigemNome,
    })),
  );
  if (!escolha.ok) return escolha;
  const dav = escolha.dados;
  // Done before the refusal below, so that the local row learns of the sale or the cancellation
  // too.
  if (ehFinal(dav.status)) aplicarSituacao(nucleo, dav.id, dav.status, dav.faturadoEm);
  const vencido = davVencido(dav.criadoEm, lerValidadeDav(nucleo.banco), nucleo.agora().getTime());
  const recusa = recusaDoNumero(numero, situacaoNaLoja(nucleo, dav), vencido);
  if (recusa) return recusa;

  await aguardarLiberacao(nucleo);
  return naVezDaLoja(nucleo, async () => {
    let reservado: DavDaRede;
    // What was put in its place here goes there first.
    if (foiTrocadaAqui(nucleo.banco, dav.id, resumoDosItens(dav.itensJson))) porNaFila(nucleo, dav.id);
    try {
      reservado = await reservarNaLoja(nucleo, loja, dav.id);
    } catch (erro) {
      // A refusal by the server is passed on as such. What isn't one counts as a missing
      // connection.
      return recusaDoServidor(nucleo, dav.id, erro) ?? recusar(semConexao(numero));
    }
    // Opens what the reservation returned. dav was read before the wait and may be older by now.
    return abrirReservado(nucleo, dav.id, reservado);
  });
}

/**
 * A quote held by this same terminal counts as open, so that it can be taken up again here. Held
 * by another, it is at the register.
 */
function situacaoNaLoja({ terminalId }: NucleoPedidos, dav: DavComSituacao): SituacaoOrcamento {
  if (dav.status === 'FINALIZADO') return 'FATURADO';
  if (dav.status === 'DESCARTADO') return 'CANCELADO';
  return dav.status === 'EM_USO' && dav.emUsoPorTerminalId !== terminalId ? 'NO_CAIXA' : 'ABERTO';
}

/**
 * The common shape in which local quotes and those of the store go through one choice.
 */
interface Candidato<T> {
  dados: T;
  aberto: boolean;
  balcaoNome: string | null;
}

/** Older history may have brought several quotes of one number: the open one is meant, when there is just one. */
export function escolherPorNumero<T>(numero: number, candidatos: Candidato<T>[]): Resposta<T> {
  const abertos = candidatos.filter(({ aberto }) => aberto);
  if (abertos.length > 1) {
    // Several quotes of one counter name it once, and a missing or empty name shows as "sem nome".
    const balcoes = [...new Set(abertos.map(({ balcaoNome }) => balcaoNome || 'sem nome'))].join(', ');
    return recusar(
      `Há ${abertos.length} orçamentos em aberto com o número ${numero} (${balcoes}). Recupere no balcão que gravou o orçamento.`,
    );
  }
  // With none open, the first candidate is still returned, so that the caller can say why it can't
  // be changed. "Not found" is kept for an empty list.
  const escolhido = abertos[0] ?? candidatos[0];
  return escolhido ? { ok: true, dados: escolhido.dados } : recusar(`Orçamento ${numero} não encontrado.`);
}

export function recusaDoNumero(numero: number, situacao: SituacaoOrcamento, vencido: boolean): Recusa | null {
  // Expiry matters for an open quote alone: one that is both invoiced and past its validity is
  // refused as invoiced.
  const motivo = {
    FATURADO: 'já foi faturado (virou venda ou nota) e não pode ser alterado.',
    CANCELADO: 'foi cancelado e não pode ser alterado.',
    NO_CAIXA:
      'está aberto no caixa agora e não pode ser alterado. Peça ao caixa para devolver o orçamento à lista.',
    ABERTO: vencido ? 'vencido: monte um novo.' : null,
  }[situacao];
  return motivo === null ? null : recusar(`Orçamento ${numero} ${motivo}`);
}
