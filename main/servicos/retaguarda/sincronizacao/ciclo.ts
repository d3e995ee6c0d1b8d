/*
 * Decides when a synchronisation cycle runs and lets only one at a time own the shared state in
 * `nucleo`. The periodic timer and the queue's events both lead to `rodarAutomatico`, which runs
 * `executar` and then arms the timer again. Each cycle draws a number from `geracao`, and raising
 * that number takes ownership away from the cycle before. `ligar` has to come first, as no timer
 * or event starts anything while `ligado` is false.
 */
import type { Resposta, ResultadoSincronizacao } from '../../../../compartilhado/api';
import { registrarFalha } from './espera';
import type { NucleoSincronizacao, OrigemCiclo } from './nucleo';
import { executarCiclo } from './passos';
import { avisar, registrarLog } from './status';

type RespostaDoCiclo = Resposta<ResultadoSincronizacao>;

export function ligar(nucleo: NucleoSincronizacao): void {
  if (nucleo.ligado) return;
  nucleo.ligado = true;
  nucleo.encerrando = false;
  nucleo.desinscreverFila = nucleo.fila.aoEnfileirar(() => dispararPorEvento(nucleo));
  agendar(nucleo, nucleo.opcoes.atrasoPrimeiroCicloMs);
}

/** A cycle in flight goes on; an automatic one leaves the catalogue out. */
export function desligar(nucleo: NucleoSincronizacao): void {
  nucleo.ligado = false;
  clearTimeout(nucleo.relogio ?? undefined);
  clearTimeout(nucleo.gatilhoEvento ?? undefined);
  nucleo.relogio = null;
  nucleo.gatilhoEvento = null;
  nucleo.proximaTentativaEm = null;
  nucleo.desinscreverFila?.();
  nucleo.desinscreverFila = null;
}

function agendar(nucleo: NucleoSincronizacao, atrasoMs: number): void {
  if (!nucleo.ligado) return;
  // Replaces the timer still waiting, so an event run pushes the periodic one back instead of
  // adding a second chain.
  clearTimeout(nucleo.relogio ?? undefined);
  nucleo.proximaTentativaEm = new Date(Date.now() + atrasoMs).toISOString();
  nucleo.relogio = setTimeout(() => {
    nucleo.relogio = null;
    void rodarAutomatico(nucleo, 'PERIODICO');
  }, atrasoMs).unref();
}

/** One run covers every event until it begins. Called inside the fact's transaction: it only arms a timer. */
function dispararPorEvento(nucleo: NucleoSincronizacao): void {
  if (!nucleo.ligado || nucleo.gatilhoEvento) return;
  nucleo.gatilhoEvento = setTimeout(() => {
    nucleo.gatilhoEvento = null;
    void rodarAutomatico(nucleo, 'EVENTO');
  }, nucleo.opcoes.atrasoAposEventoMs).unref();
}

async function rodarAutomatico(nucleo: NucleoSincronizacao, origem: OrigemCiclo): Promise<void> {
  if (!nucleo.ligado) return;
  // An event that meets a running cycle may come too late for it, so it is kept until `soltar`
  // arms a new run.
  if (!nucleo.emAndamento || cicloEstourou(nucleo)) await executar(nucleo, origem);
  else if (origem === 'EVENTO') nucleo.eventoPendente = true;
  // From the end of this run, so that a slow back office gets its rest too.
  agendar(nucleo, nucleo.intervaloAtualMs);
  avisar(nucleo);
}

function cicloEstourou({ cicloIniciadoEm, opcoes }: NucleoSincronizacao): boolean {
  return Date.now() - cicloIniciadoEm >= opcoes.tempoLimiteCicloMs;
}

/** One cycle at a time: two would send the same batch twice. */
export async function executar(nucleo: NucleoSincronizacao, origem: OrigemCiclo): Promise<RespostaDoCiclo> {
  if (nucleo.emAndamento) {
    if (!cicloEstourou(nucleo)) return { ok: false, erro: 'Sincronização já em andamento' };
    // Ownership is taken from the overdue cycle before a new number is drawn; its own time limit
    // then finds another `geracao` and changes nothing.
    abandonarCiclo(nucleo, nucleo.geracao, origem);
  }
  nucleo.emAndamento = true;
  const geracao = ++nucleo.geracao;
  nucleo.cicloIniciadoEm = Date.now();
  let cao: NodeJS.Timeout | undefined;
  const abandono = new Promise<RespostaDoCiclo>(responder => {
    const abandonar = () => responder(abandonarCiclo(nucleo, geracao, origem));
    cao = setTimeout(abandonar, nucleo.opcoes.tempoLimiteCicloMs).unref();
  });
  // A cycle that ends after being given up must not release the flag its successor holds.
  const ciclo = executarCiclo(nucleo, origem, geracao).finally(() => {
    if (geracao === nucleo.geracao) soltar(nucleo);
  });
  try {
    return await Promise.race([ciclo, abandono]);
  } finally {
    // Left armed, it would go off after a cycle that ended well and, with `geracao` unchanged,
    // record it as lost.
    clearTimeout(cao);
  }
}

function soltar(nucleo: NucleoSincronizacao): void {
  nucleo.emAndamento = false;
  if (!nucleo.eventoPendente) return;
  nucleo.eventoPendente = false;
  dispararPorEvento(nucleo);
}

/** Its late answers will find another owner, and write nothing. */
function abandonarCiclo(nucleo: NucleoSincronizacao, geracao: number, origem: OrigemCiclo): RespostaDoCiclo {
  // At least 1, for the message only: 20 000 ms rounds to 0 and is shown as 1, 90 000 ms is shown
  // as 2.
  const minutos = Math.max(1, Math.round(nucleo.opcoes.tempoLimiteCicloMs / 60_000));
  const erro = `O ciclo de sincronização passou de ${minutos} minuto(s) sem terminar e foi dado como perdido. A fila está guardada e o próximo ciclo já pode rodar.`;
  // Somebody else owns the state by now, so only the answer is given.
  if (geracao !== nucleo.geracao) return { ok: false, erro };
  nucleo.geracao++;
  nucleo.online = false;
  nucleo.ultimoErro = erro;
  registrarLog(nucleo, 'AGENDAMENTO', 'ciclo-preso', 0, false, erro);
  registrarFalha(nucleo, origem);
  // The cycle's own `finally` no longer matches `geracao`, so the release has to happen here.
  soltar(nucleo);
  return { ok: false, erro };
}
