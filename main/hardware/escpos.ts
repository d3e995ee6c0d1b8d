export type PaginaDeCodigo = 'CP860' | 'CP850' | 'CP858' | 'WPC1252';

export interface PerfilImpressora {
  /** Columns of the normal font and of the condensed one. */
  colunas: number;
  colunasCondensada: number;
  alturaDobrada: boolean;
  semAcentos: boolean;
  paginaDeCodigo: PaginaDeCodigo;
  possuiGuilhotina: boolean;
  corteParcial: boolean;
  linhasAntesDoCorte: number;
  possuiGaveta: boolean;
  pinoGaveta: number;
  duracaoPulsoMs: number;
}

export const PERFIL_PADRAO: PerfilImpressora = {
  colunas: 48,
  colunasCondensada: 64,
  alturaDobrada: false,
  semAcentos: false,
  paginaDeCodigo: 'CP860',
  possuiGuilhotina: true,
  corteParcial: true,
  linhasAntesDoCorte: 6,
  possuiGaveta: true,
  pinoGaveta: 2,
  duracaoPulsoMs: 120,
};

// Each counts only at the very start of a line.
export const MARCADOR_QRCODE = '<<QR>>';
export const MARCADOR_BARRAS = '<<BARRAS>>';
export const MARCADOR_FONTE_B = '<<FONTE_B>>';
export const MARCADOR_NEGRITO = '<<NEGRITO>>';
export const MARCADOR_GRANDE = '<<GRANDE>>';
