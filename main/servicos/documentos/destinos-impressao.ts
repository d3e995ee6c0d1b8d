/*
 * Keeps the format and the printer each kind of document goes to. DOCUMENTOS_IMPRESSAO names the
 * two configuration keys of a document, and reading and writing both look them up there, so they
 * agree on where a value lives. Formats are normalised in both directions, and a save is checked
 * in full before one transaction writes it.
 */
import {
  type DestinoImpressao,
  DOCUMENTOS_IMPRESSAO,
  type DocumentoImpressao,
  formatoValido,
  validarDestino,
} from '../../../compartilhado/impressao-documentos';
import { type Banco, emTransacao } from '../../dados/conexao';
import { gravarConfiguracao, lerConfiguracao } from '../../dados/configuracao';

function chavesDe(documento: DocumentoImpressao) {
  const chaves = DOCUMENTOS_IMPRESSAO.find(linha => linha.documento === documento);
  if (!chaves) throw new Error(`Documento de impressao desconhecido: ${documento}`);
  return chaves;
}

export function lerDestino(banco: Banco, documento: DocumentoImpressao): DestinoImpressao {
  const { chaveFormato, chaveImpressora } = chavesDe(documento);
  // Looked at raw, because formatoValido would turn "never chosen" into TERMICA and the voucher
  // could no longer tell the two apart.
  const gravado = lerConfiguracao(banco, chaveFormato, '');
  // A register may have no other printer than the quotes' one: a voucher sent elsewhere would never come out.
  if (documento === 'COMPROVANTE_CAIXA' && !gravado) return { ...lerDestino(banco, 'DAV'), documento };
  const formato = formatoValido(gravado);
  const impressora = formato === 'TERMICA' ? '' : lerConfiguracao(banco, chaveImpressora, '').trim();
  return { documento, formato, impressora };
}

export function lerDestinos(banco: Banco): DestinoImpressao[] {
  return DOCUMENTOS_IMPRESSAO.map(({ documento }) => lerDestino(banco, documento));
}

/** A destination as the window sends it. */
export function normalizarDestino(destino: DestinoImpressao): DestinoImpressao {
  return {
    documento: destino.documento,
    formato: formatoValido(destino.formato),
    impressora: String(destino.impressora ?? '').trim(),
  };
}

/** Null when stored; else the first refusal, with nothing written. */
export function gravarDestinos(banco: Banco, destinos: readonly DestinoImpressao[]): string | null {
  // The whole list is mapped before anything is written, so an unknown document throws here with
  // the store untouched.
  const linhas = destinos.map(destino => ({
    ...normalizarDestino(destino),
    ...chavesDe(destino.documento),
  }));
  const recusa = linhas.map(validarDestino).find(Boolean);
  if (recusa) return recusa;
  emTransacao(banco, () => {
    for (const { formato, impressora, chaveFormato, chaveImpressora } of linhas) {
      gravarConfiguracao(banco, chaveFormato, formato);
      // A document that goes back to TERMICA loses its old printer name.
      gravarConfiguracao(banco, chaveImpressora, formato === 'TERMICA' ? '' : impressora);
    }
  });
  return null;
}
