/*
 * Runs one sync cycle over the shared record: the outbox goes up first, then the catalogue comes
 * down, the sales are checked, history and quotes are restored, and the later stages are set off.
 * `exigirVigente` stands between the steps and throws as soon as a newer generation owns the sync.
 * Every failure ends up in `executarCiclo`, which records it and turns it into an answer the
 * operator can read.
 */
import type { Resposta, ResultadoSincronizacao } from '../../../../compartilhado/api';
import { dispararAposCiclo } from './apos-ciclo';
import { conferirVendasSeVenceu } from './conferencia';
import { descer, ErroAplicacaoCatalogo } from './descida';
import { registrarFalha, registrarSucesso } from './espera';
import { exigirVigente, type NucleoSincronizacao, type OrigemCiclo } from './nucleo';
import { ErroIdentidade } from './pedidos';
import { restaurarHistoricoUmaVez, restaurarOrcamentosUmaVez } from './restauracoes';
import { registrarLog } from './status';
import { subir } from './subida';

/** The steps of one cycle, in order. It never fails: what went wrong is its answer. */
export async function executarCiclo(
  nucleo: NucleoSincronizacao,
  origem: OrigemCiclo,
  geracao: number,
): Promise<Resposta<ResultadoSincronizacao>> {
  // An object, so that the catch block can see how far `passos` had come when it threw.
  const andamento = { descendo: false };
  try {
    return { ok: true, dados: await passos(nucleo, origem, geracao, andamento) };
  } catch (erro) {
    // A newer cycle owns the record by now, so nothing here may touch its state. The generation
    // decides, not the class of the error, since a late network error of the old cycle lands here
    // as well.
    if (geracao !== nucleo.geracao) {
      return { ok: false, erro: 'Ciclo abandonado: um ciclo mais novo assumiu a sincronização.' };
    }
    const mensagem = (erro as Error).message;
    nucleo.online = false;
    nucleo.ultimoErro = mensagem;
    if (andamento.descendo) registrarLog(nucleo, 'DESCIDA', 'catalogo', 0, false, mensagem);
    else registrarLog(nucleo, 'SUBIDA', 'eventos', 0, false, mensagem);
    registrarFalha(nucleo, origem);
    return { ok: false, erro: explicar(nucleo, erro as Error) };
  }
}

async function passos(
  nucleo: NucleoSincronizacao,
  origem: OrigemCiclo,
  geracao: number,
  andamento: { descendo: boolean },
): Promise<ResultadoSincronizacao> {
  const { opcoes } = nucleo;
  // Without a token the upload is still tried; only the steps guarded by `temToken` are left out.
  const temToken = conferirToken(nucleo);
  const aplicarCatalogo = origem === 'MANUAL' || !opcoes.vendaEmAndamento();
  nucleo.catalogoAdiado = !aplicarCatalogo;

  const enviados = await subir(nucleo, opcoes.tempoLimiteMs, geracao);
  exigirVigente(nucleo, geracao);
  // Switched off meanwhile, as before a change of store: nothing new may come down.
  const descerAgora = aplicarCatalogo && (origem === 'MANUAL' || nucleo.ligado);
  let recebidos = 0;
  // One damaged item would otherwise keep sales from being checked, and notes from getting their numbers, for days.
  let catalogoRecusado: ErroAplicacaoCatalogo | null = null;
  if (descerAgora) {
    andamento.descendo = true;
    try {
      recebidos = await descer(nucleo, geracao);
    } catch (erro) {
      // Any other error ends the cycle here. Only a refused item is kept until the remaining steps
      // are through.
      if (!(erro instanceof ErroAplicacaoCatalogo)) throw erro;
      catalogoRecusado = erro;
    }
    exigirVigente(nucleo, geracao);
  }
  if (temToken) {
    await conferirVendasSeVenceu(nucleo, geracao);
    exigirVigente(nucleo, geracao);
  }
  // `exigirVigente` compares generations only, so the exit needs a check of its own.
  if (temToken && descerAgora && !nucleo.encerrando) {
    await restaurarHistoricoUmaVez(nucleo, geracao);
    exigirVigente(nucleo, geracao);
  }
  // After the catalogue, in which the quotes look up their payment forms.
  if (temToken && aplicarCatalogo && !catalogoRecusado) {
    await restaurarOrcamentosUmaVez(nucleo, geracao);
    exigirVigente(nucleo, geracao);
  }

  // Getting this far clears an earlier refusal. Without a token, the 'SEM_TOKEN' set at the start
  // has to stay.
  if (temToken) {
    nucleo.situacaoIdentidade = 'OK';
    nucleo.avisoIdentidade = null;
  }
  // Stands before the throw, so a refused catalogue does not hold these stages back. It is not
  // awaited either: the cycle's answer does not depend on them.
  dispararAposCiclo(nucleo);
  if (catalogoRecusado) throw catalogoRecusado;
  nucleo.online = true;
  nucleo.ultimoErro = null;
  registrarSucesso(nucleo);
  const mensagem = aplicarCatalogo
    ? `Sincronização concluída: ${enviados} evento(s) enviado(s), ${recebidos} item(ns) de catálogo aplicado(s).`
    : `Sincronização concluída: ${enviados} evento(s) enviado(s). O catálogo entra assim que esta venda terminar.`;
  return { enviados, recebidos, mensagem };
}

/**
 * Also called by the service's constructor, before any cycle. It only ever sets the warning:
 * having a token does not prove that it is accepted, so `passos` clears the warning later.
 */
export function conferirToken(nucleo: NucleoSincronizacao): boolean {
  const temToken = Boolean(nucleo.identidade.token());
  if (!temToken) {
    nucleo.situacaoIdentidade = 'SEM_TOKEN';
    nucleo.avisoIdentidade =
      'Este caixa não tem o token do pareamento gravado. A retaguarda vai recusar a sincronização: pareie o terminal outra vez. A venda continua liberada.';
  }
  return temToken;
}

/** What whoever asked reads; a refused identity leaves its mark too. */
function explicar(nucleo: NucleoSincronizacao, erro: Error): string {
  const { message: mensagem } = erro;
  // Other errors leave `situacaoIdentidade` as it was, because an unreachable server says nothing
  // about the pairing.
  if (erro instanceof ErroIdentidade) {
    nucleo.situacaoIdentidade = erro.situacao;
    nucleo.avisoIdentidade = mensagem;
    if (erro.situacao === 'REVOGADO') {
      nucleo.identidade?.marcarRevogado(mensagem);
      return `Este caixa foi revogado na retaguarda. ${mensagem}`;
    }
    return `A retaguarda não aceitou a identidade deste caixa (${mensagem}). A venda continua liberada e a fila está guardada: pareie o terminal outra vez.`;
  }
  if (erro instanceof ErroAplicacaoCatalogo) {
    return `A retaguarda enviou um item de catálogo que o caixa não conseguiu gravar (${mensagem}). Nada foi aplicado pela metade e a próxima sincronização recomeça do mesmo ponto.`;
  }
  return `Retaguarda indisponível (${mensagem}). O caixa segue operando offline e a fila está guardada.`;
}
