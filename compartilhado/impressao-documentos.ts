/**
 * Decides how a printed document leaves the store: through the thermal printer, through a named
 * Windows printer, or not at all, with a warning that tells the user what to configure. The tables
 * supply the labels and the accepted formats, and unknown input falls back to a default instead of
 * failing. Checking a choice before it is stored reuses the decision made for printing, so the two
 * cannot disagree.
 */
export type DocumentoImpressao =
  'CUPOM' | 'DAV' | 'RECIBO_QUITACAO' | 'RESUMO_FECHAMENTO' | 'COMPROVANTE_CAIXA';

/** Every format but "TERMICA" goes out through a printer of Windows. */
export type FormatoImpressao = 'TERMICA' | 'TERMICA_WINDOWS' | 'MATRICIAL_FX890' | 'MATRICIAL' | 'A4';

export interface DestinoImpressao {
  documento: DocumentoImpressao;
  formato: FormatoImpressao;
  /**
   * Blank when no Windows printer was chosen; not looked at when the format is "TERMICA".
   */
  impressora: string;
}

/**
 * The field via tells the cases apart; the printer name exists only for "WINDOWS", already trimmed
 * and not empty.
 */
export type SaidaImpressao =
  | { via: 'TERMICA' }
  | { via: 'SEM_IMPRESSORA'; aviso: string }
  | { via: 'WINDOWS'; impressora: string; formato: FormatoImpressao };

interface LinhaDocumento {
  documento: DocumentoImpressao;
  rotulo: string;
  /** Configuration keys that hold the store's choice. */
  chaveFormato: string;
  chaveImpressora: string;
}

/**
 * The type does not force a row for each document. Without one, messages would show the raw code
 * instead of a label.
 */
export const DOCUMENTOS_IMPRESSAO: readonly LinhaDocumento[] = [
  {
    documento: 'CUPOM',
    rotulo: 'Cupom da venda',
    chaveFormato: 'cupomImpressao',
    chaveImpressora: 'cupomImpressora',
  },
  {
    documento: 'DAV',
    rotulo: 'DAV / orçamento',
    chaveFormato: 'davImpressao',
    chaveImpressora: 'davImpressora',
  },
  {
    documento: 'RECIBO_QUITACAO',
    rotulo: 'Recibo de quitação do caixa',
    chaveFormato: 'reciboQuitacaoImpressao',
    chaveImpressora: 'reciboQuitacaoImpressora',
  },
  {
    documento: 'RESUMO_FECHAMENTO',
    rotulo: 'Resumo do fechamento',
    chaveFormato: 'resumoFechamentoImpressao',
    chaveImpressora: 'resumoFechamentoImpressora',
  },
  {
    documento: 'COMPROVANTE_CAIXA',
    rotulo: 'Comprovante de retirada e suprimento',
    chaveFormato: 'comprovanteCaixaImpressao',
    chaveImpressora: 'comprovanteCaixaImpressora',
  },
];

/**
 * Also the list of what formatoValido accepts: a format that is added to the type but not here
 * would be read as "TERMICA".
 */
export const FORMATOS_IMPRESSAO: readonly { valor: FormatoImpressao; rotulo: string }[] = [
  { valor: 'TERMICA', rotulo: 'Térmica configurada neste computador (Ctrl+H)' },
  {
    valor: 'TERMICA_WINDOWS',
    rotulo: 'Térmica 80 mm pela impressora do Windows (inclusive compartilhada)',
  },
  { valor: 'MATRICIAL_FX890', rotulo: 'FX-890' },
  { valor: 'MATRICIAL', rotulo: 'Matricial meia folha' },
  { valor: 'A4', rotulo: 'A4' },
];

export function rotuloDoDocumento(documento: string): string {
  return DOCUMENTOS_IMPRESSAO.find(linha => linha.documento === documento)?.rotulo ?? documento;
}

/**
 * Takes a value of any type, compares it strictly and returns the table's own value, so null or
 * "a4" gives "TERMICA".
 */
export function formatoValido(texto: unknown): FormatoImpressao {
  return FORMATOS_IMPRESSAO.find(formato => formato.valor === texto)?.valor ?? 'TERMICA';
}

/** A missing choice never falls back to the default printer of Windows: nobody would find the paper. */
export function decidirSaida(destino: DestinoImpressao): SaidaImpressao {
  if (destino.formato === 'TERMICA') return { via: 'TERMICA' };
  const impressora = destino.impressora.trim();
  if (impressora) return { via: 'WINDOWS', impressora, formato: destino.formato };
  const rotulo = rotuloDoDocumento(destino.documento).toLowerCase();
  return {
    via: 'SEM_IMPRESSORA',
    aviso: `Nenhuma impressora configurada para ${rotulo}. Abra Impressoras (Ctrl+I) e escolha a impressora do Windows.`,
  };
}

/** The reason why a choice can't be stored, or null. */
export function validarDestino(destino: DestinoImpressao): string | null {
  // Only a missing Windows printer is refused; "TERMICA" passes with a blank name.
  if (decidirSaida(destino).via !== 'SEM_IMPRESSORA') return null;
  const rotulo = rotuloDoDocumento(destino.documento).toLowerCase();
  return `Escolha a impressora do Windows onde ${rotulo} vai sair.`;
}
