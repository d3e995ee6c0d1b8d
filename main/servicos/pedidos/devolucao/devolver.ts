// Goods of a billed quote come back. Until the back office confirms, nothing is written here; from then on the
// return is a fact, and whatever fails afterwards is told, never undone.

import type {
  OpcoesDevolucao,
  QuantidadeDevolvida,
  Resposta,
  ResultadoFinalizacao,
} from '../../../../compartilhado/api';
import { centavos, comoRegistro } from '../../../util/leitura';
import { esperarComTeto } from '../../../util/tempo-limite';
import { modoBalcao } from '../../loja-rede';
import { imprimir } from '../impressao';
import { lerPedido } from '../modelo';
import { type NucleoPedidos, recusar } from '../nucleo';
import { chamarDevolucao } from './chamada';
import { clienteDaVenda, type FormaEscolhida, resolverFormaDaDevolucao } from './formas';
import {
  type DevolucaoDaRetaguarda,
  marcarDevolucao,
  registrarDevolucaoNoCaixa,
  sessaoCaixaAberta,
} from './registro';
import { resumoDaDevolucao, resumoDaTrocaQueFalhou, resumoSemResposta } from './resumo';
import { type ItemTroca, normalizarTroca, totalEstimadoDaTroca, valorLocalDevolvido } from './troca';

/**
 * The longest wait for a sale to go up before the office is asked a second time.
 */
const TEMPO_LIMITE_SUBIDA_DEVOLUCAO_MS = 10_000;
const VENDA_AINDA_SUBINDO =
  'A venda ainda está subindo para a retaguarda. Confira a internet do caixa e tente de novo em instantes.';
const ESTORNO_NAO_PAGA = 'Estorno no crediário não paga a diferença. Escolha Dinheiro, PIX ou cartão.';

export interface EntradaDevolucao {
  orcamentoId: string;
  itens: QuantidadeDevolvida[];
  motivo: string;
  finalizadoraId: string;
  opcoes: OpcoesDevolucao | undefined;
}

/**
 * What conferir hands on: itens without the lines of zero or less, the form already resolved, and
 * an estimate that is 0 when nothing is exchanged.
 */
interface DevolucaoConferida {
  orcamentoId: string;
  itens: QuantidadeDevolvida[];
  motivo: string;
  estorno: boolean;
  troca: ItemTroca[];
  trocaEstimadaCentavos: number;
  clienteId: string | null;
  forma: FormaEscolhida;
}

/**
 * Checks, asks the office, sells the exchange, then settles the drawer and prints. The exchange
 * has to be sold before money is handed back, because its total decides how much is left over.
 */
export async function devolverVenda(
  nucleo: NucleoPedidos,
  entrada: EntradaDevolucao,
  /** Brings what waits here to the back office. */
  sincronizar?: () => Promise<unknown>,
): Promise<Resposta<{ mensagem: string }>> {
  const conferida = conferir(nucleo, entrada);
  if (!conferida.ok) return conferida;
  const pedido = conferida.dados;
  const { orcamentoId, estorno, forma, troca } = pedido;
  const noCaixa = sessaoCaixaAberta(nucleo) !== null;
  const resposta = await pedirDevolucao(nucleo, pedido, sincronizar);
  if (!resposta.ok) return resposta;

  const devolucao = resposta.dados;
  // An answer that doesn't say whether the return was total leaves the mark on the quote as it
  // was.
  if (typeof devolucao.total === 'boolean') marcarDevolucao(nucleo.banco, orcamentoId, devolucao.total);
  const valorCentavos = centavos(devolucao.valor);
  const abatidoCentavos = Math.max(0, centavos(devolucao.abatido));
  const devolverCentavos = Math.max(0, centavos(devolucao.devolver));

  const vendida = troca.length > 0 ? await venderTroca(nucleo, pedido, valorCentavos) : null;
  const novaVenda = vendida?.ok ? vendida.dados : null;
  // With 8000 returned and an exchange of 5000 the credit is 5000 and 3000 is left over. With one
  // of 15000 the credit stops at 8000 and nothing is left. When the sale failed the credit is 0,
  // so all that the office said to hand back stays due.
  const creditoCentavos = Math.min(valorCentavos, novaVenda?.totalCentavos ?? 0);
  const sobraCentavos = estorno ? 0 : Math.max(0, devolverCentavos - creditoCentavos);
  // Not awaited, because a printer that doesn't answer would hold up the record and the message.
  // The id of the form goes along, since a form such as pix doesn't open the drawer.
  if (noCaixa && sobraCentavos > 0) void nucleo.abrirGaveta('devolução', [forma.id]);
  // The amounts go back to reais, the unit of the office's answer: 3000 becomes 30. On a reversal
  // the whole value counts as taken off the debt and none as handed out.
  registrarNoCaixa(nucleo, pedido, {
    ...devolucao,
    abatido: (estorno ? valorCentavos : abatidoCentavos) / 100,
    devolver: sobraCentavos / 100,
  });

  const feita = {
    numero: devolucao.numero,
    valorCentavos,
    abatidoCentavos,
    devolverCentavos,
    estorno,
    forma: forma.nome,
    noCaixa,
    papel: await reimprimir(nucleo, orcamentoId),
  };
  // The return stays valid although the exchange failed, so talvezFeito is set: confirming again
  // would return the goods twice.
  if (vendida && !vendida.ok) {
    return { ...recusar(resumoDaTrocaQueFalhou(feita, vendida.erro)), talvezFeito: true };
  }
  const mensagem = resumoDaDevolucao(feita, sobraCentavos, novaVenda, creditoCentavos);
  return { ok: true, dados: { mensagem } };
}

/** All that can be refused before anything moves. */
function conferir(nucleo: NucleoPedidos, entrada: EntradaDevolucao): Resposta<DevolucaoConferida> {
  const { banco } = nucleo;
  const { orcamentoId, motivo } = entrada;
  const orcamento = lerPedido(banco, orcamentoId);
  if (!orcamento) return recusar('Orçamento não encontrado.');
  if (orcamento.status !== 'FINALIZADO') {
    return recusar(`Orçamento ${orcamento.numero} ainda não virou venda: não há o que devolver.`);
  }
  const itens = entrada.itens.filter(({ quantidadeMilesimos }) => quantidadeMilesimos > 0);
  if (itens.length === 0) return recusar('Informe a quantidade que voltou em pelo menos um item.');
  // The options may be missing altogether. Only a literal true asks for the reversal on credit.
  const opcoes = comoRegistro(entrada.opcoes);
  const estorno = opcoes.estornarNoCrediario === true;
  const troca = normalizarTroca(opcoes.troca);
  const clienteId = clienteDaVenda(banco, orcamentoId);
  if (estorno && !clienteId) return recusar('Estorno no crediário exige cliente na venda.');

  let trocaEstimadaCentavos = 0;
  if (troca.length > 0) {
    if (!sessaoCaixaAberta(nucleo)) return recusar('Abra o caixa desta máquina para registrar a troca.');
    if (modoBalcao(banco)) return recusar('O balcão não registra troca. Faça a troca no caixa.');
    // The new products are a sale, which would be refused with the return already made.
    const trava = nucleo.travaDiaAnterior();
    if (trava) return trava;
    // The exchange is worked out here already, so that a quantity the sale wouldn't take, such as
    // 1500 thousandths of a UN, is refused while there is no return yet.
    const estimada = totalEstimadoDaTroca(banco, troca);
    if (!estimada.ok) return estimada;
    trocaEstimadaCentavos = estimada.dados;
    const devolvido = valorLocalDevolvido(banco, orcamentoId, itens);
    // When the value can't be worked out here devolvido is null and this check is passed over.
    // venderTroca compares again with the amount that the office confirmed.
    if (estorno && devolvido !== null && trocaEstimadaCentavos > devolvido) return recusar(ESTORNO_NAO_PAGA);
  }
  // A reversal moves no money, so it needs no form from the register and gets a fixed one of type
  // PRAZO, whose name appears in the message.
  const forma: Resposta<FormaEscolhida> = estorno
    ? { ok: true, dados: { id: '', nome: 'Estorno no crediário', tipo: 'PRAZO' } }
    : resolverFormaDaDevolucao(banco, orcamentoId, entrada.finalizadoraId);
  if (!forma.ok) return forma;
  return {
    ok: true,
    dados: {
      orcamentoId,
      itens,
      motivo,
      estorno,
      troca,
      trocaEstimadaCentavos,
      clienteId,
      forma: forma.dados,
    },
  };
}

/** Only a sale that the back office doesn't have yet is asked about again: any other failure may hide a return. */
async function pedirDevolucao(
  nucleo: NucleoPedidos,
  { orcamentoId, itens, motivo, estorno, troca }: DevolucaoConferida,
  sincronizar: (() => Promise<unknown>) | undefined,
): Promise<Resposta<DevolucaoDaRetaguarda>> {
  const operador = nucleo.sessao.atual()?.operador.nome;
  // Gives 'Joana - Caixa 1', or the terminal's name alone when no operator is in session, or
  // 'Caixa' when there is neither.
  const autor = [operador, nucleo.terminalNome].filter(Boolean).join(' - ') || 'Caixa';
  const devolucao = { orcamentoId, itens, motivo, autor, ...(estorno && { estornarNoCrediario: true }) };
  const pedir = () => chamarDevolucao(nucleo, 'devolverVenda', devolucao);
  let resposta = await pedir();
  if (vendaNaoChegou(resposta) && sincronizar) {
    // Gives the sale the time to go up, but no longer than the cap, and then asks just once more.
    await esperarComTeto(sincronizar(), TEMPO_LIMITE_SUBIDA_DEVOLUCAO_MS);
    resposta = await pedir();
  }
  if (vendaNaoChegou(resposta)) return recusar(VENDA_AINDA_SUBINDO);
  // A plain refusal goes back untouched. What passes this line is either an answer or a failure
  // that may hide a return.
  if (!resposta.ok && !resposta.talvezFeito) return resposta;
  const confirmada: DevolucaoDaRetaguarda = resposta.ok ? comoRegistro(resposta.dados.devolucao) : {};
  // The presence of valor is what counts as a confirmation. An answer of success without it is
  // treated like a lost one, so the operator is warned instead of being told that all went well.
  if ('valor' in confirmada) return { ok: true, dados: confirmada };
  const falha = resposta.ok ? 'A retaguarda não confirmou a devolução.' : resposta.erro;
  return { ...recusar(resumoSemResposta(falha, troca.length > 0)), talvezFeito: true };
}

function vendaNaoChegou(resposta: Resposta<unknown>): boolean {
  // Recognised by the wording of the office's refusal, such as 'A venda ainda não chegou à
  // retaguarda.' With other words the second attempt would not take place.
  return !resposta.ok && resposta.erro.includes('ainda não chegou à retaguarda');
}

async function venderTroca(
  { venda }: NucleoPedidos,
  { estorno, trocaEstimadaCentavos, clienteId, troca, forma }: DevolucaoConferida,
  creditoCentavos: number,
): Promise<Resposta<ResultadoFinalizacao>> {
  // Second check, now against the confirmed value. The return already exists, so a refusal here is
  // reported as a failed exchange.
  if (estorno && trocaEstimadaCentavos > creditoCentavos) return recusar(ESTORNO_NAO_PAGA);
  try {
    // Null on a reversal, which has no form that could pay a difference.
    const formaComplementoId = estorno ? null : forma.id;
    return await venda.venderTroca({ clienteId, itens: troca, creditoCentavos, formaComplementoId });
  } catch (erro) {
    // An exception becomes a refusal, because devolverVenda still has to record the return and
    // tell the operator about it.
    return recusar((erro as Error).message || 'falha ao gravar a venda da troca');
  }
}

function registrarNoCaixa(
  nucleo: NucleoPedidos,
  { orcamentoId, forma }: DevolucaoConferida,
  devolucao: DevolucaoDaRetaguarda,
): void {
  // A failure here is only logged: the office already has the return, and the printing and the
  // message must still follow.
  try {
    registrarDevolucaoNoCaixa(nucleo, orcamentoId, devolucao, forma);
  } catch (erro) {
    const detalhe = (erro as Error).message;
    console.warn(
      `Devolução ${devolucao.numero} ficou na retaguarda, mas não entrou no caixa desta máquina: ${detalhe}`,
    );
  }
}

async function reimprimir(nucleo: NucleoPedidos, id: string): Promise<string> {
  // A rejected print is turned into a refusal, so both outcomes end as a sentence for the message
  // and paper trouble never makes the return look failed.
  const impresso = await imprimir(nucleo, id, { comoDav: true }).catch((erro: Error) =>
    recusar(erro.message),
  );
  return impresso.ok
    ? 'DAV atualizado enviado para impressão, para o cliente assinar.'
    : `O DAV não imprimiu: ${impresso.erro}`;
}
