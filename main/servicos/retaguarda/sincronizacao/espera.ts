/*
 * Sets how long the automatic cycle waits: success brings the base interval back, and failures in
 * a row double it up to a maximum. Only the number changes here; the timer is armed with it after
 * the automatic run ends.
 */
import { agoraIso } from '../../../util/identificadores';
import type { NucleoSincronizacao, OrigemCiclo } from './nucleo';
import { descreverIntervalo, registrarLog } from './status';

export function registrarSucesso(nucleo: NucleoSincronizacao): void {
  const { falhasSeguidas, opcoes } = nucleo;
  nucleo.ultimoSucessoEm = agoraIso();
  if (falhasSeguidas > 0) {
    const segundos = Math.round(opcoes.intervaloBaseMs / 1000);
    const detalhe = `Retaguarda respondeu depois de ${falhasSeguidas} falha(s): envio automático de volta a cada ${segundos}s.`;
    registrarLog(nucleo, 'AGENDAMENTO', 'agendamento', 0, true, detalhe);
  }
  nucleo.falhasSeguidas = 0;
  nucleo.intervaloAtualMs = opcoes.intervaloBaseMs;
}

/** An impatient operator must not make the automatic cycle wait longer. */
export function registrarFalha(nucleo: NucleoSincronizacao, origem: OrigemCiclo): void {
  if (origem === 'MANUAL') return;
  const { intervaloBaseMs, intervaloMaximoMs } = nucleo.opcoes;
  const falhas = ++nucleo.falhasSeguidas;
  // With a base of 30 s and a maximum of 300 s, the waits are 30, 60, 120, 240 and then 300 s.
  const intervalo = Math.min(intervaloBaseMs * 2 ** (falhas - 1), intervaloMaximoMs);
  // The failure is counted all the same; only an unchanged wait, as at the maximum, isn't logged
  // again.
  if (intervalo === nucleo.intervaloAtualMs) return;
  nucleo.intervaloAtualMs = intervalo;
  const detalhe = `Retaguarda fora do ar (${falhas} falha(s) seguidas): próxima tentativa automática em ${descreverIntervalo(intervalo)}.`;
  registrarLog(nucleo, 'AGENDAMENTO', 'agendamento', 0, false, detalhe);
}
