import { existsSync } from 'node:fs';
import { mensagemDe } from '../util/erros';
import { executar } from './executar';
import { ajudanteDoWindows } from './spooler';

export interface Medida {
  larguraMicrometros: number;
  alturaMicrometros: number;
}

/** Drivers round, and so does whoever creates a form. */
const TOLERANCIA_MICROMETROS = 2000;

/**
 * The number under which the driver of a printer of Windows offers paper of this size: the nearest, since the half
 * sheet and the FX-890's own differ by less than what counts as the same. Null where Windows can't be asked.
 */
export async function acharFormulario(
  impressora: string,
  medida: Medida,
  ajudante = ajudanteDoWindows(),
): Promise<number | 'FALTA' | null> {
  if (!existsSync(ajudante)) return null;
  let lista: string;
  try {
    lista = await executar(ajudante, ['FORMULARIOS'], { PDV_IMPRESSORA: impressora });
  } catch (erro) {
    console.error(`O Windows não informou os formulários de ${impressora}: ${mensagemDe(erro)}`);
    return null;
  }
  let achado: number | 'FALTA' = 'FALTA';
  let menor = TOLERANCIA_MICROMETROS;
  // Number, width and height, these in tenths of a millimetre.
  for (const [, numero, largura, altura] of lista.matchAll(/^(\d{1,5}) (\d{1,5}) (\d{1,5})$/gm)) {
    const diferenca = Math.max(
      Math.abs(Number(largura) * 100 - medida.larguraMicrometros),
      Math.abs(Number(altura) * 100 - medida.alturaMicrometros),
    );
    if (diferenca > menor) continue;
    achado = Number(numero);
    menor = diferenca;
  }
  return achado;
}
