/**
 * The brands an operator may choose for a card paid on a stand-alone machine. The list is closed,
 * and the same in the back office: brands typed freely could never be reconciled.
 */
export const BANDEIRAS = [
  'VISA',
  'MASTERCARD',
  'ELO',
  'AMEX',
  'HIPERCARD',
  'CABAL',
  'SODEXO',
  'ALELO',
  'TICKET',
  'VR',
  'OUTRA',
] as const;

// `tBand` of the NFC-e card group.
const CODIGOS = new Map([
  ['VISA', '01'],
  ['MASTERCARD', '02'],
  ['AMEX', '03'],
  ['DINERS', '05'],
  ['ELO', '06'],
  ['HIPERCARD', '07'],
  ['CABAL', '09'],
]);
const CODIGO_OUTRAS = '99';

export function ehCartao(tipoPagamento: string): boolean {
  return tipoPagamento === 'CARTAO_DEBITO' || tipoPagamento === 'CARTAO_CREDITO';
}

export function codigoBandeira(bandeira: string | null | undefined): string | null {
  if (!bandeira) return null;
  return CODIGOS.get(bandeira.trim().toUpperCase()) ?? CODIGO_OUTRAS;
}
