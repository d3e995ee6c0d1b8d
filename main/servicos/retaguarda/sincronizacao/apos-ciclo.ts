import { esperarComTeto } from '../../../util/tempo-limite';
import type { EtapaAposCiclo, NucleoSincronizacao } from './nucleo';
import { avisar, registrarLog } from './status';

const FOLGA_DA_RODADA_MS = 5_000;

/** Starts a round without waiting for it: the next cycle must not wait for a printer or the tax authority. */
export function dispararAposCiclo(nucleo: NucleoSincronizacao): void {
  const { etapasAposCiclo, tempoLimiteAposCicloMs } = nucleo.opcoes;
  if (etapasAposCiclo.length === 0 || nucleo.encerrando) return;
  const correndoHa = Date.now() - nucleo.aposCicloIniciadoEm;
  if (nucleo.aposCicloEmAndamento && correndoHa < tempoLimiteAposCicloMs + FOLGA_DA_RODADA_MS) return;
  nucleo.aposCicloEmAndamento = true;
  nucleo.aposCicloIniciadoEm = Date.now();
  const numero = ++nucleo.aposCicloNumero;
  void rodarEtapasAposCiclo(nucleo).finally(() => {
    // One that was replaced as stale has nothing more to say.
    if (numero !== nucleo.aposCicloNumero) return;
    nucleo.aposCicloEmAndamento = false;
    avisar(nucleo);
  });
}

async function rodarEtapasAposCiclo(nucleo: NucleoSincronizacao): Promise<void> {
  const { etapasAposCiclo, tempoLimiteEtapaMs, tempoLimiteAposCicloMs } = nucleo.opcoes;
  const inicio = Date.now();
  const avisos: string[] = [];
  for (const etapa of etapasAposCiclo) {
    if (nucleo.encerrando) return;
    const restante = tempoLimiteAposCicloMs - (Date.now() - inicio);
    if (nucleo.etapasPresas.has(etapa.nome)) {
      avisos.push(`Etapa ${etapa.nome} continua presa desde a rodada anterior e foi pulada.`);
    } else if (restante <= 0) {
      avisos.push(`Etapa ${etapa.nome} foi pulada: o tempo do pós-ciclo acabou.`);
    } else if (!(await rodarEtapa(nucleo, etapa, Math.min(tempoLimiteEtapaMs, restante)))) {
      const aviso = `Etapa ${etapa.nome} demorou demais e foi pulada.`;
      avisos.push(aviso);
      registrarLog(nucleo, 'AGENDAMENTO', 'etapa-pulada', 0, false, aviso);
    }
  }
  nucleo.avisosEtapas = avisos;
}

/** False when it outlives its limit: it goes on by itself then. Whether it failed is its own service's record. */
async function rodarEtapa(
  { etapasPresas }: NucleoSincronizacao,
  { nome, rodar }: EtapaAposCiclo,
  limiteMs: number,
): Promise<boolean> {
  etapasPresas.add(nome);
  const trabalho = (async () => rodar())()
    .catch(() => {})
    .finally(() => etapasPresas.delete(nome));
  await esperarComTeto(trabalho, limiteMs);
  return !etapasPresas.has(nome);
}
