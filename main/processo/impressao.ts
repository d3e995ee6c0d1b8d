import { PONTE } from '../ipc';
import {
  lerLetraFx890,
  lerLetraNativaFx890,
  lerMargemSuperiorFx890,
  lerNegritoFx890,
} from '../servicos/documentos/config-dav';
import { lerDestinos } from '../servicos/documentos/destinos-impressao';
import { motivoDoErro } from '../servicos/documentos/fila-segundo-plano';
import { extrairFolhasDoHtml, montarEscpFx890 } from '../servicos/documentos/fx890/fx890-escp';
import { enviarBrutoParaImpressora } from '../servicos/documentos/impressao-windows';
import { bytesTermicaWindows } from '../servicos/documentos/pagina/pagina-texto';
import type { ImpressaoWindows, OpcoesImpressaoWindows } from '../servicos/documentos/saida';
import { esperarComTeto } from '../util/tempo-limite';
import { enviarParaJanela, type Processo } from './estado';

const ESPERA_DO_AQUECIMENTO_MS = 4000;

export function criarImpressaoWindows(processo: Processo): ImpressaoWindows {
  return {
    imprimirDocumento: (html, opcoes) => imprimirDocumentoDoPdv(processo, html, opcoes),
    enfileirarImpressao: processo.filaDeImpressao.enfileirar,
    avisarImpressao: texto => enviarParaJanela(processo, PONTE.impressaoDocumentos.aoAvisar, texto),
  };
}

/**
 * The one door to the printers of the system. A page may carry the same document in a printer's own language;
 * the thermal text has no other way out, the FX-890's sheets have the page itself.
 */
export async function imprimirDocumentoDoPdv(
  processo: Processo,
  html: string,
  opcoes: OpcoesImpressaoWindows,
  enviarBruto = enviarBrutoParaImpressora,
): Promise<void> {
  const termica = bytesTermicaWindows(html);
  if (termica) return enviarBruto(opcoes.impressora, termica);

  const banco = processo.ctx?.banco;
  const folhas = banco && lerLetraNativaFx890(banco) ? extrairFolhasDoHtml(html) : null;
  if (banco && folhas) {
    const letra = { letra: lerLetraFx890(banco), negrito: lerNegritoFx890(banco) };
    try {
      const bytes = montarEscpFx890(folhas, lerMargemSuperiorFx890(banco), letra);
      return await enviarBruto(opcoes.impressora, bytes);
    } catch (erro) {
      const motivo = motivoDoErro(erro, 'o Windows recusou');
      enviarParaJanela(
        processo,
        PONTE.impressaoDocumentos.aoAvisar,
        `A letra nativa da FX-890 não saiu (${motivo}). Saiu pelo modo comum.`,
      );
    }
  }
  await processo.plataforma.impressao.imprimir(html, opcoes);
}

/** The first document should not wait for the browser that prints it. Answers what calls it off. */
export function aquecerImpressao({ ctx, plataforma }: Processo): () => void {
  const relogio = setTimeout(() => {
    if (!ctx?.banco.open || lerLetraNativaFx890(ctx.banco)) return;
    if (lerDestinos(ctx.banco).some(({ formato }) => formato !== 'TERMICA'))
      void plataforma.impressao.aquecer();
  }, ESPERA_DO_AQUECIMENTO_MS).unref();
  return () => clearTimeout(relogio);
}

/** Lets the documents in line come out, as far as the limit allows. */
export async function encerrarImpressao(processo: Processo, limiteMs: number): Promise<void> {
  await esperarComTeto(processo.filaDeImpressao.aguardarVazia(), limiteMs);
  // Not waited for: its browser may hang while it starts, and ends with the program anyway.
  void processo.plataforma.impressao.encerrar();
}
