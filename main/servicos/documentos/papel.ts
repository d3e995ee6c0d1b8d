/*
 * Maps a print format to the sheet size in micrometres, 10 000 to the centimetre.
 */
import type { FormatoImpressao } from '../../../compartilhado/impressao-documentos';

/** "A4", or a sheet's width and height. */
export type PapelImpressao = 'A4' | { larguraMicrometros: number; alturaMicrometros: number };

export function papelDoDav(formato: FormatoImpressao): PapelImpressao {
  switch (formato) {
    case 'A4':
      return 'A4';
    case 'TERMICA_WINDOWS':
      return { larguraMicrometros: 80_000, alturaMicrometros: 297_000 };
    case 'MATRICIAL_FX890':
      return { larguraMicrometros: 240_000, alturaMicrometros: 140_000 };
    // `MATRICIAL` lands here: 24.13 x 13.97 cm, close to but not the same form as
    // `MATRICIAL_FX890`.
    default:
      return { larguraMicrometros: 241_300, alturaMicrometros: 139_700 };
  }
}
