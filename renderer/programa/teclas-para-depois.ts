import { type EscolhaDeTeclas, segurarTeclas } from '../kit';
import { soCodigosLidos } from './codigo-lido';
import { mesmaTela } from './mesma-tela';
import type { TipoOverlay } from './overlays';
import type { Programa } from './programa';

/** They come up in place of what was asked for, and nobody has read them yet. */
const PERGUNTAS: TipoOverlay[] = [
  'pedir-liberacao',
  'produto-repetido',
  'precadastro-pesavel',
  'caixa-dia-anterior',
];

/** Esc still leaves the panel that has refused: else the next number would be typed there. */
const desdeOEsc =
  (aoSair: () => void): EscolhaDeTeclas =>
  teclas => {
    const esc = teclas.findIndex(({ key }) => key === 'Escape');
    if (esc < 0) return soCodigosLidos(teclas);
    aoSair();
    return [...soCodigosLidos(teclas.slice(0, esc)), ...teclas.slice(esc)];
  };

interface OpcoesDaEspera {
  /** Whether the keys were meant for what is there when the wait is over. */
  eraParaEla?: () => boolean;
  /** Of keys that were, those that go on. */
  escolher?: EscolhaDeTeclas;
  /** What only loads is left with Esc at once. The answer tells whether that was all that the key is for. */
  aoDesistir?: () => boolean;
  /** Nobody has read a refusal yet when an Esc that waited puts its panel away: it stays as a notice. */
  guardarRecusa?: boolean;
}

/**
 * What is typed while an answer is on its way gives the same as typed after it: the keys wait until the work is done or
 * the screen changes, and go on to what is there. After a refusal, which is a text, or when a question came up instead,
 * only the products scanned among them do.
 */
export async function comTeclasParaDepois<T>(
  p: Programa,
  trabalho: () => Promise<T>,
  { eraParaEla = () => true, escolher, aoDesistir, guardarRecusa }: OpcoesDaEspera = {},
): Promise<T> {
  const aindaAqui = mesmaTela(p);
  const { overlayAberto: antes } = p.ler();
  const perguntou = () => {
    const tipo = p.ler().overlayAberto?.tipo;
    return tipo !== undefined && tipo !== antes?.tipo && PERGUNTAS.includes(tipo);
  };
  let feito: T | undefined;
  const aoSair = () => {
    if (guardarRecusa && typeof feito === 'string') p.avisarNaTela(feito, 'erro');
  };
  const terminar = (foiParaEla: boolean) => {
    cancelar();
    if (foiParaEla) return soltar(escolher);
    soltar(p.ler().overlayAberto === null || perguntou() ? soCodigosLidos : desdeOEsc(aoSair));
  };
  const soltar = segurarTeclas(
    aoDesistir &&
      (() => {
        cancelar();
        soltar(soCodigosLidos, true);
        return aoDesistir();
      }),
  );
  const cancelar = p.assinar(() => {
    if (!aindaAqui()) terminar(eraParaEla() && !perguntou());
  });
  try {
    feito = await trabalho();
    return feito;
  } finally {
    terminar(typeof feito !== 'string' && eraParaEla() && !perguntou());
  }
}

/** Opens what a key asked for as soon as the wait is over, unless something else has opened meanwhile. */
export async function abrirDepois<T>(
  p: Programa,
  esperar: () => Promise<T>,
  abrir: (lido: T) => unknown,
): Promise<void> {
  const aindaAqui = mesmaTela(p);
  let abrindo = false;
  let desistiu = false;
  await comTeclasParaDepois(
    p,
    async () => {
      const lido = await esperar();
      abrindo = !desistiu && aindaAqui();
      if (abrindo) await abrir(lido);
    },
    {
      eraParaEla: () => abrindo && !aindaAqui(),
      aoDesistir() {
        desistiu = true;
        return true;
      },
    },
  );
}
