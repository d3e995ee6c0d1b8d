import type { DocumentoImpressao } from '../../../compartilhado/impressao-documentos';
import type { NucleoCaixa } from './nucleo';

/** Never fails, not even when the text can't be made: what it tells of is already written. */
export async function imprimirPorDestino(
  { impressao }: NucleoCaixa,
  _documento: DocumentoImpressao,
  titulo: string,
  montarTexto: () => string,
): Promise<void> {
  try {
    await impressao.imprimir(titulo, montarTexto());
  } catch (erro) {
    console.error(`Não saiu: ${titulo}.`, erro);
  }
}
