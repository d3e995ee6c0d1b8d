import type { DocumentoImpressao } from '../../../compartilhado/impressao-documentos';
import { imprimirTextoPorDestino } from '../documentos/saida';
import type { NucleoCaixa } from './nucleo';

/** Never fails, not even when the text can't be made: what it tells of is already written. */
export async function imprimirPorDestino(
  { banco, impressao, impressaoWindows = null }: NucleoCaixa,
  documento: DocumentoImpressao,
  titulo: string,
  montarTexto: () => string,
): Promise<void> {
  try {
    await imprimirTextoPorDestino(banco, {
      documento,
      titulo,
      texto: montarTexto(),
      termica: (nome, texto) => impressao.imprimir(nome, texto),
      windows: impressaoWindows,
    });
  } catch (erro) {
    console.error(`Não saiu: ${titulo}.`, erro);
  }
}
