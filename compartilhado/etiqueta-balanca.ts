/**
 * Decodes the 13-digit labels that scales print, with configurable masks giving the prefix, the
 * width of each field and the meaning of the value. The text passes three checks in order, for
 * shape, prefix and check digit, and the first failure decides the reason returned. After them the
 * digits are cut by position into an item code and a weight or price. Nothing is thrown for a bad
 * label: the result's `ok` tells the two outcomes apart.
 */
export const TAMANHO_EAN13 = 13;

export interface MascaraBalanca {
  id: string;
  nome: string;
  prefixo: string;
  formato: 'PESO' | 'VALOR';
  digitosCodigo: number;
  digitosValor: number;
  /**
   * Used only for weights; a price is always read as centavos.
   */
  casasDecimais: number;
  ativa: boolean;
}

export interface LeituraEtiqueta {
  mascaraId: string;
  mascaraNome: string;
  formato: 'PESO' | 'VALOR';
  codigoBalanca: number;
  /** The number as printed: grams only when the mask has three decimals. */
  pesoGramas: number | null;
  valorCentavos: number | null;
  /**
   * Null for a price label, which carries no weight: the caller has to work the quantity out from
   * the price.
   */
  quantidadeMilesimos: number | null;
}

const MENSAGENS = {
  FORMATO: 'A etiqueta de balança tem 13 dígitos.',
  SEM_MASCARA: 'Este código não começa com nenhum prefixo de balança configurado.',
  DIGITO_VERIFICADOR: 'Etiqueta ilegível, pese novamente.',
};

/**
 * Taken from the message table, so a reason can't exist without its text.
 */
export type MotivoRecusaEtiqueta = keyof typeof MENSAGENS;

export type ResultadoEtiqueta =
  { ok: true; leitura: LeituraEtiqueta } | { ok: false; motivo: MotivoRecusaEtiqueta; mensagem: string };

function recusar(motivo: MotivoRecusaEtiqueta): ResultadoEtiqueta {
  return { ok: false, motivo, mensagem: MENSAGENS[motivo] };
}

export function digitoVerificadorEan13(dozeDigitos: string): number | null {
  if (!/^[0-9]{12}$/.test(dozeDigitos)) return null;
  let soma = 0;
  // Weights alternate 1 and 3 from the left. For 200012301250 the sum is 12 + 4 * 3 = 24, so the
  // check digit is 6.
  for (let i = 0; i < 12; i++) soma += Number(dozeDigitos[i]) * (i % 2 === 0 ? 1 : 3);
  // The outer remainder turns 10 into 0 when the sum is already a multiple of ten.
  return (10 - (soma % 10)) % 10;
}

function emMilesimos(peso: number, casasDecimais: number): number {
  // 1255 with two decimals is 12.55, hence 12550; with four it is 125.5 thousandths and has to be
  // rounded to stay whole.
  return casasDecimais <= 3 ? peso * 10 ** (3 - casasDecimais) : Math.round(peso / 10 ** (casasDecimais - 3));
}

export function decodificarEtiqueta(codigo: string, mascaras: MascaraBalanca[]): ResultadoEtiqueta {
  const texto = codigo.trim();
  if (!/^[0-9]{13}$/.test(texto)) return recusar('FORMATO');

  // The longest prefix knows best: "21" is read before "2".
  const mascara = mascaras
    .filter(m => m.ativa && texto.startsWith(m.prefixo))
    .sort((a, b) => b.prefixo.length - a.prefixo.length)[0];
  if (!mascara) return recusar('SEM_MASCARA');

  // Only now: a code without a scale prefix is an ordinary barcode, whatever its last digit.
  if (digitoVerificadorEan13(texto.slice(0, 12)) !== Number(texto[12])) {
    return recusar('DIGITO_VERIFICADOR');
  }

  // The two fields follow the prefix without a gap, so a wrong width in the mask shifts the value
  // too.
  const inicioDoValor = mascara.prefixo.length + mascara.digitosCodigo;
  const codigoBalanca = Number(texto.slice(mascara.prefixo.length, inicioDoValor));
  const valor = Number(texto.slice(inicioDoValor, inicioDoValor + mascara.digitosValor));
  const porPeso = mascara.formato === 'PESO';
  return {
    ok: true,
    leitura: {
      mascaraId: mascara.id,
      mascaraNome: mascara.nome,
      formato: mascara.formato,
      codigoBalanca,
      pesoGramas: porPeso ? valor : null,
      valorCentavos: porPeso ? null : valor,
      quantidadeMilesimos: porPeso ? emMilesimos(valor, mascara.casasDecimais) : null,
    },
  };
}
