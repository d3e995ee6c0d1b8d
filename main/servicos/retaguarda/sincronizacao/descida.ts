import { agoraIso } from '../../../util/identificadores';
import { comoRegistro } from '../../../util/leitura';
import { aplicarDescida, lerCursores, type ResultadoLoteEntidade } from '../catalogo';
import { type NucleoSincronizacao, vigente } from './nucleo';
import { postar } from './pedidos';
import { registrarLog } from './status';

const MAXIMO_RODADAS_DESCIDA = 100;
const SINAIS_DE_MAIS = ['temMais', 'haMais', 'hasMore', 'maisPendentes'];

/** The back office sent something that this terminal could not store. Nothing of that round is here. */
export class ErroAplicacaoCatalogo extends Error {
  override readonly name = 'ErroAplicacaoCatalogo';
}

/** Brings the catalogue up to date, round by round; answers how many rows changed here. */
export async function descer(nucleo: NucleoSincronizacao, geracao: number): Promise<number> {
  const { banco, dispositivoId, organizacaoId } = nucleo;
  const porEntidade = new Map<string, ResultadoLoteEntidade>();
  let aplicados = 0;
  let anteriores = JSON.stringify(lerCursores(banco));
  for (let rodada = 0; rodada < MAXIMO_RODADAS_DESCIDA; rodada++) {
    const corpo = { versaoContrato: 1, dispositivoId, organizacaoId, cursores: lerCursores(banco) };
    const resposta = comoRegistro(await postar(nucleo, '/api/pdv/sync/descida', corpo));
    if (!vigente(nucleo, geracao)) return aplicados;
    const resultado = aplicarRodada(nucleo, resposta);
    aplicados += resultado.aplicados;
    for (const lote of resultado.porEntidade) somar(porEntidade, lote);
    if (!temMais(resposta)) break;
    // Announcing more without ever sending it must not keep the terminal busy.
    const atuais = JSON.stringify(lerCursores(banco));
    if (resultado.recebidos === 0 && atuais === anteriores) break;
    anteriores = atuais;
  }
  nucleo.ultimaDescidaEm = agoraIso();
  if (porEntidade.size === 0) registrarLog(nucleo, 'DESCIDA', 'catalogo', 0, true);
  for (const { entidade, gravados, removidos, ignorados } of porEntidade.values()) {
    const detalhe = ignorados > 0 ? `${ignorados} item(ns) ignorado(s)` : null;
    registrarLog(nucleo, 'DESCIDA', entidade, gravados + removidos, true, detalhe);
  }
  return aplicados;
}

function aplicarRodada({ banco, organizacaoId }: NucleoSincronizacao, resposta: Record<string, unknown>) {
  const { lotes, cursores } = resposta;
  try {
    const contexto = { organizacaoId, agora: agoraIso() };
    return aplicarDescida(banco, comoRegistro(lotes), comoRegistro(cursores), contexto);
  } catch (cause) {
    throw new ErroAplicacaoCatalogo((cause as Error).message, { cause });
  }
}

function somar(porEntidade: Map<string, ResultadoLoteEntidade>, lote: ResultadoLoteEntidade): void {
  const { entidade, gravados, removidos, ignorados } = lote;
  const total = porEntidade.get(entidade) ?? { entidade, gravados: 0, removidos: 0, ignorados: 0 };
  total.gravados += gravados;
  total.removidos += removidos;
  total.ignorados += ignorados;
  porEntidade.set(entidade, total);
}

/** Back offices of several ages say it in several ways. */
export function temMais(resposta: Record<string, unknown>): boolean {
  const anunciado = SINAIS_DE_MAIS.some(sinal => {
    const valor = resposta[sinal];
    return valor === true || (typeof valor === 'object' && Object.values(valor ?? {}).includes(true));
  });
  if (anunciado) return true;
  const { limiteLote, lotes } = resposta;
  return (
    typeof limiteLote === 'number' &&
    limiteLote > 0 &&
    Object.values(comoRegistro(lotes)).some(lote => Array.isArray(lote) && lote.length >= limiteLote)
  );
}
