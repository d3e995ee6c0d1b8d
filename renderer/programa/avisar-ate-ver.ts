import type { TipoAviso } from '../kit';
import type { Programa } from './programa';

/**
 * For what is told only once: the notice comes back until it has stood its time before an operator, and not made
 * way for another.
 */
export function avisarAteVer(p: Programa, texto: string, tipo: TipoAviso): void {
  const avisar = () => p.avisarNaTela(texto, tipo);
  avisar();
  let inteiro = p.ler().sessaoDoOperador !== null;
  const parar = p.assinar(() => {
    const { aviso, sessaoDoOperador } = p.ler();
    if (aviso) {
      if (aviso.texto !== texto) inteiro = false;
    } else if (inteiro) {
      parar();
    } else if (sessaoDoOperador) {
      inteiro = true;
      avisar();
    }
  });
}
