/*
 * Adds up one cash session from its records, for the supervisor's look at the day and for the
 * summary seen before a closing. `resumir` picks the session and hands it to `montarResumo`, which
 * gathers the counts, the cash balance and the payment forms. The two exported summaries then
 * fetch the movements made after the closing, and join them to the answer or to the printed text.
 * A session that cannot be found comes back as a refusal with `ok: false`, which callers must
 * check before they read `dados`.
 */
import type {
  Resposta,
  ResumoComMovimentos,
  ResumoDeCaixa,
  SessaoCaixa,
  TotaisDoDia,
} from '../../../compartilhado/api';
import { preparar } from '../../dados/conexao';
import { listarFinalizadoras } from '../../dados/consultas';
import { buscarMovimentosAposFechamento } from '../documentos/movimentos-apos-fechamento';
import { anexarMovimentosAposFechamento, LARGURA } from '../documentos/termico/texto-termico';
import { formasDaSessao } from './formas-do-resumo';
import { saldoDinheiro, saldoDinheiroDaSessao } from './gaveta';
import { imprimirPorDestino } from './impressao';
import type { NucleoCaixa } from './nucleo';
import { type LinhaSessao, montar, sessaoAberta } from './sessao';
import { dinheiroRestaurado, textoResumoFechamento } from './texto-resumo';
import { devolucoesDaSessao, movimentosDaSessao, totaisDoSistema, vendasDaSessao } from './totais';

/** For the supervisor: it shows what a blind count hides from the operator. */
export function resumoDoDia(nucleo: NucleoCaixa): Resposta<TotaisDoDia> {
  const sessao = sessaoAberta(nucleo);
  if (!sessao) return { ok: false, erro: 'Nenhum caixa aberto neste terminal' };
  // Returns are not taken off this total, while `montarResumo` subtracts them from the same sum.
  const vendas = vendasDaSessao(nucleo, sessao.id, 'FINALIZADA');
  const canceladas = vendasDaSessao(nucleo, sessao.id, 'CANCELADA');
  const sangrias = movimentosDaSessao(nucleo, sessao.id, 'SANGRIA');
  const suprimentos = movimentosDaSessao(nucleo, sessao.id, 'SUPRIMENTO');
  // The float is passed in because `totaisDoSistema` skips the opening movement. A float of
  // 10,000, a cash entry of 5,000 and a cash exit of 2,000 give 13,000 for cash. Forms that end at
  // zero are left out of the list below, negative ones stay.
  const esperado = totaisDoSistema(nucleo, sessao.id, sessao.valorAberturaCentavos);
  return {
    ok: true,
    dados: {
      abertoEm: sessao.abertoEm,
      valorAberturaCentavos: sessao.valorAberturaCentavos,
      quantidadeVendas: vendas.quantidade,
      totalVendasCentavos: vendas.total,
      quantidadeCanceladas: canceladas.quantidade,
      totalCanceladasCentavos: canceladas.total,
      porFinalizadora: listarFinalizadoras(nucleo.banco)
        .map(({ id, nome }) => ({ nome, totalCentavos: esperado.get(id) ?? 0 }))
        .filter(forma => forma.totalCentavos !== 0),
      quantidadeSangrias: sangrias.quantidade,
      totalSangriasCentavos: sangrias.total,
      quantidadeSuprimentos: suprimentos.quantidade,
      totalSuprimentosCentavos: suprimentos.total,
      dinheiroEmCaixaCentavos: saldoDinheiro(nucleo),
    },
  };
}

/**
 * Callers need the session beside its figures: its id finds the later movements, and the printed
 * header is made from it.
 */
interface SessaoResumida {
  sessao: SessaoCaixa;
  resumo: ResumoDeCaixa;
}

/** Of the open session, or of a closed one of this terminal when an id is given. */
function resumir(nucleo: NucleoCaixa, sessaoId?: string): Resposta<SessaoResumida> {
  // Only a missing id means the open session. An empty string goes on to the query below.
  if (sessaoId === undefined) {
    const sessao = sessaoAberta(nucleo);
    if (!sessao) return { ok: false, erro: 'Nenhum caixa aberto para fechar' };
    // Names whoever is logged in now, and the one who opened the session when nobody is.
    const operadorNome = nucleo.sessao.atual()?.operador.nome ?? sessao.operadorAberturaNome;
    // An open session has no closing time yet, so the present moment fills `fechamentoEm`.
    const agora = nucleo.agora().toISOString();
    return { ok: true, dados: { sessao, resumo: montarResumo(nucleo, sessao, operadorNome, agora) } };
  }
  // The terminal and the status are part of the search, so a session of another terminal, or one
  // still open, is answered as not found.
  const linha = preparar<LinhaSessao>(
    nucleo.banco,
    `SELECT * FROM sessao_caixa WHERE id = ? AND terminal_id = ? AND status = 'FECHADA'`,
  ).get(sessaoId, nucleo.terminalId);
  // Covers a missing row and an empty closing time at once, and leaves `fechado_em` a string for
  // the call below.
  if (!linha?.fechado_em) return { ok: false, erro: 'Caixa anterior não encontrado neste terminal' };
  const sessao = montar(nucleo, linha);
  const resumo = montarResumo(nucleo, sessao, sessao.operadorAberturaNome, linha.fechado_em);
  return { ok: true, dados: { sessao, resumo } };
}

/**
 * The sales total is net of returns, but the number of sales is not: three sales of 10,000 with
 * 2,000 returned give 3 and 28,000.
 */
function montarResumo(
  nucleo: NucleoCaixa,
  sessao: SessaoCaixa,
  operadorNome: string,
  fechamentoEm: string,
): ResumoDeCaixa {
  const vendas = vendasDaSessao(nucleo, sessao.id, 'FINALIZADA');
  const devolucoes = devolucoesDaSessao(nucleo, sessao.id);
  const sangrias = movimentosDaSessao(nucleo, sessao.id, 'SANGRIA');
  const suprimentos = movimentosDaSessao(nucleo, sessao.id, 'SUPRIMENTO');
  // Tested by type further down, so a restored total of zero still wins over the balance of the
  // local movements.
  const { sistemaCentavos } = dinheiroRestaurado(nucleo, sessao.id);
  return {
    terminalNome: nucleo.terminalNome,
    operadorNome,
    operadorAberturaNome: sessao.operadorAberturaNome,
    fechamentoEm,
    abertoEm: sessao.abertoEm,
    quantidadeVendas: vendas.quantidade,
    totalVendasCentavos: vendas.total - devolucoes.total,
    quantidadeDevolucoes: devolucoes.quantidade,
    totalDevolucoesCentavos: devolucoes.total,
    quantidadeSangrias: sangrias.quantidade,
    totalSangriasCentavos: sangrias.total,
    quantidadeSuprimentos: suprimentos.quantidade,
    totalSuprimentosCentavos: suprimentos.total,
    saldoEmCaixaCentavos:
      typeof sistemaCentavos === 'number' ? sistemaCentavos : saldoDinheiroDaSessao(nucleo, sessao.id),
    ...formasDaSessao(nucleo, sessao.id),
  };
}

export async function resumoParaFechamentoComMovimentos(
  nucleo: NucleoCaixa,
  sessaoId?: string,
): Promise<Resposta<ResumoComMovimentos>> {
  const resposta = resumir(nucleo, sessaoId);
  if (!resposta.ok) return resposta;
  const { sessao, resumo } = resposta.dados;
  // The figures were taken before this wait, so a sale made meanwhile is not in them.
  const movimentosAposFechamento = await buscarMovimentosAposFechamento(nucleo, sessao.id);
  return { ok: true, dados: { ...resumo, movimentosAposFechamento } };
}

export async function imprimirResumoFechamento(nucleo: NucleoCaixa): Promise<Resposta<string>> {
  const resposta = resumir(nucleo);
  if (!resposta.ok) return resposta;
  const { sessao, resumo } = resposta.dados;
  const resumido = textoResumoFechamento(nucleo, resumo, sessao);
  const movimentos = await buscarMovimentosAposFechamento(nucleo, sessao.id);
  const texto = anexarMovimentosAposFechamento(resumido, movimentos, LARGURA);
  // The text is already finished here, so the string given to the printer is the one answered to
  // the caller.
  await imprimirPorDestino(nucleo, 'RESUMO_FECHAMENTO', 'Resumo de caixa', () => texto);
  return { ok: true, dados: texto };
}
