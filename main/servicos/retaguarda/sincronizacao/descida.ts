/*
 * Fetches the catalogue in rounds: each sends the cursors stored in the database, hands the unread
 * answer to the `Gravador` and reads the cursors again for the next. One `Gravador` serves all
 * rounds and is closed however they end. Counts are summed by entity across rounds and logged once
 * at the end, but not when ownership is lost or a round throws.
 */
import { agoraIso } from '../../../util/identificadores';
import {
  contarNoSaldo,
  saldosGravados,
  vendasAPrazoNaRetaguarda,
} from '../../ligacao-retaguarda/saldo-devedor';
import { lerCursores, type ResultadoLoteEntidade } from '../catalogo';
import { Gravador } from '../gravador';
import { RESPOSTA_CORTADA } from '../gravador-tarefas';
import { type NucleoSincronizacao, vigente } from './nucleo';
import { postarSemLer } from './pedidos';
import { registrarLog } from './status';

/**
 * Ends a descent that never finishes; the next call starts from the cursors stored by then.
 */
const MAXIMO_RODADAS_DESCIDA = 100;

/** The back office sent something that this terminal could not store. Nothing of that round is here. */
export class ErroAplicacaoCatalogo extends Error {
  override readonly name = 'ErroAplicacaoCatalogo';
}

/** Brings the catalogue up to date, round by round; answers how many rows changed here. */
export async function descer(nucleo: NucleoSincronizacao, geracao: number): Promise<number> {
  const gravador = new Gravador(nucleo.banco, nucleo.dispositivoId);
  try {
    return await descerRodadas(nucleo, geracao, gravador);
  } finally {
    await gravador.fechar();
  }
}

async function descerRodadas(nucleo: NucleoSincronizacao, geracao: number, gravador: Gravador) {
  const { banco, dispositivoId, organizacaoId } = nucleo;
  const porEntidade = new Map<string, ResultadoLoteEntidade>();
  // Taken before the first request and used only after the last page, so it shows the state the
  // descent began with.
  const vendasAPrazo = vendasAPrazoNaRetaguarda(banco);
  let aplicados = 0;
  let anteriores = JSON.stringify(lerCursores(banco));
  for (let rodada = 0; rodada < MAXIMO_RODADAS_DESCIDA; rodada++) {
    const corpo = { versaoContrato: 1, dispositivoId, organizacaoId, cursores: lerCursores(banco) };
    // Read before the request goes out, since balances may change here while the answer is
    // awaited.
    const saldosAntes = saldosGravados(banco);
    const resposta = await postarSemLer(nucleo, '/api/pdv/sync/descida', corpo);
    if (!vigente(nucleo, geracao)) return aplicados;
    const contexto = { organizacaoId, agora: agoraIso(), saldosAntes };
    // A cut-off answer is passed on as it came, because it says nothing about the data; other
    // failures become `ErroAplicacaoCatalogo` with the cause kept.
    const resultado = await gravador.gravar('descida', resposta, contexto).catch(cause => {
      const { message } = cause as Error;
      throw message === RESPOSTA_CORTADA ? cause : new ErroAplicacaoCatalogo(message, { cause });
    });
    // A round without a result still counts towards the limit.
    if (!resultado) continue;
    aplicados += resultado.aplicados;
    for (const lote of resultado.porEntidade) somar(porEntidade, lote);
    // Written while another cycle took over: what comes next is that one's.
    if (!vigente(nucleo, geracao)) return aplicados;
    // Balances are settled only once the back office has no more to send; leaving by the stall
    // check or the round limit skips this.
    if (!resultado.temMais) {
      contarNoSaldo(banco, vendasAPrazo);
      break;
    }
    // Announcing more without ever sending it must not keep the terminal busy.
    const atuais = JSON.stringify(lerCursores(banco));
    // Both must hold: an empty page that moves a cursor is progress, and so is a page with rows
    // under unchanged cursors.
    if (resultado.recebidos === 0 && atuais === anteriores) break;
    anteriores = atuais;
  }
  nucleo.ultimaDescidaEm = agoraIso();
  // A descent that brought nothing still leaves one line in the log.
  if (porEntidade.size === 0) registrarLog(nucleo, 'DESCIDA', 'catalogo', 0, true);
  for (const { entidade, gravados, removidos, ignorados } of porEntidade.values()) {
    const detalhe = ignorados > 0 ? `${ignorados} item(ns) ignorado(s)` : null;
    registrarLog(nucleo, 'DESCIDA', entidade, gravados + removidos, true, detalhe);
  }
  return aplicados;
}

function somar(porEntidade: Map<string, ResultadoLoteEntidade>, lote: ResultadoLoteEntidade): void {
  const { entidade, gravados, removidos, ignorados } = lote;
  const total = porEntidade.get(entidade) ?? { entidade, gravados: 0, removidos: 0, ignorados: 0 };
  total.gravados += gravados;
  total.removidos += removidos;
  total.ignorados += ignorados;
  porEntidade.set(entidade, total);
}
