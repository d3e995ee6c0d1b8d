/**
 * Limits an edition to one of three fixed string values.
 */
export type Edicao = 'CAIXA' | 'BALCAO' | 'CAIXA_BALCAO';
