import type { AvisoNaTela, TipoAviso } from '../kit';
import type { AvisoAteVer, EstadoDaTela } from './estado';
import { type Encerrar, observar } from './observar';
import type { Programa } from './programa';

/** For what nobody may miss: it counts as told once it has stood its whole time before an operator. */
export function avisarAteVer(p: Programa, texto: string, tipo: TipoAviso, aoVer: AvisoAteVer['aoVer']): void {
  p.mudar({ avisosAteVer: [...p.ler().avisosAteVer, { texto, tipo, aoVer }] });
}

const temQuemLeia = ({ sessaoDoOperador, bloqueadoPorInatividade }: EstadoDaTela) =>
  sessaoDoOperador !== null && !bloqueadoPorInatividade;

/** One after the other: whatever came later is the last word. */
export const vigiarAvisosAteVer = (p: Programa): Encerrar =>
  observar(
    p,
    e => e.avisosAteVer[0],
    primeiro => {
      if (!primeiro) return undefined;
      const { texto, tipo, aoVer } = primeiro;
      let naTela: AvisoNaTela | null = null;
      /** Since it was last shown, nothing has come between it and an operator. */
      let inteiro = false;
      let contado = false;
      const mostrar = () => {
        p.avisarNaTela(texto, tipo);
        naTela = p.ler().aviso;
        inteiro = temQuemLeia(p.ler());
        contado ||= inteiro;
      };
      mostrar();
      return p.assinar(() => {
        const { aviso, avisosAteVer } = p.ler();
        if (avisosAteVer[0] !== primeiro) return;
        if (!temQuemLeia(p.ler()) || (aviso && aviso !== naTela)) {
          inteiro = false;
        } else if (!inteiro && (aoVer || !contado)) {
          // Whoever comes finds it there with all its time.
          mostrar();
        } else if (!aviso) {
          p.mudar({ avisosAteVer: avisosAteVer.slice(1) });
          // What could not be confirmed is told again at the next start.
          aoVer?.().catch(() => {});
        }
      });
    },
  );
