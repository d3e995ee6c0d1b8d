/*
 * Builds, checks, splits and prints the 44-digit access key of a fiscal note. montarChaveAcesso
 * validates fields, writes them at fixed widths, draws a random code if none is given and appends
 * the modulo 11 digit. decomporChave cuts at the same positions, so a change of width or order in
 * one must be made in the other. It checks the length alone; chaveValida is what compares the
 * check digit.
 */
import { apenasDigitos } from './documento';
import { dataHoraFiscal } from './xml';

export const MODELO_NFCE = 65;
export const MODELO_NFE = 55;

export interface DadosChave {
  /** IBGE code of the issuer's state. */
  codigoUf: number;
  emitidaEm: Date;
  /** Offset at which the note writes its emission; the key's month must be the one written there. */
  minutosDeFuso?: number | null;
  cnpj: string;
  modelo: number;
  serie: number;
  numero: number;
  /** 1 normal, 9 offline contingency. */
  tipoEmissao: number;
  /** Drawn when absent. */
  codigoNumerico?: number | null;
}

export interface ChaveDecomposta {
  codigoUf: number;
  ano: number;
  mes: number;
  cnpj: string;
  modelo: number;
  serie: number;
  numero: number;
  tipoEmissao: number;
  codigoNumerico: number;
  digito: number;
}

const LARGURA = 44;

/**
 * Too long a value loses its leading digits and a sign disappears, so ranges have to be checked
 * beforehand.
 */
const zeros = (valor: number | string, largura: number) =>
  apenasDigitos(String(valor)).padStart(largura, '0').slice(-largura);

/** Modulo 11, weights 2 to 9 from the right. */
export function digitoVerificador(chaveSemDv: string): number {
  const digitos = apenasDigitos(chaveSemDv);
  let soma = 0;
  for (let i = 0; i < digitos.length; i++) {
    soma += Number(digitos[digitos.length - 1 - i]) * (2 + (i % 8));
  }
  const resto = soma % 11;
  // Remainders 0 and 1 would give 11 and 10, two figures, so both become 0; a remainder of 4 gives
  // 7.
  return resto < 2 ? 0 : 11 - resto;
}

/**
 * As many codes as eight digits can write. 42 whole blocks of them fit into 32 bits, so draws from
 * 4,200,000,000 up are repeated.
 */
const CODIGOS = 100_000_000;
/** Draws from here up are thrown away: they would make the low codes likelier. */
const LIMITE_SORTEIO = Math.floor(2 ** 32 / CODIGOS) * CODIGOS;

function sortear(): number {
  const sorteado = new Uint32Array(1);
  do crypto.getRandomValues(sorteado);
  while (sorteado[0]! >= LIMITE_SORTEIO);
  return sorteado[0]! % CODIGOS;
}

/** The tax authority refuses a code equal to the note's number. */
export function sortearCodigoNumerico(numero: number): number {
  for (let vez = 0; vez < 16; vez++) {
    const codigo = sortear();
    if (codigo !== numero) return codigo;
  }
  // Reached after sixteen collisions: the neighbour below differs from the number, and 0 takes 1
  // to stay out of the negatives.
  return numero === 0 ? 1 : numero - 1;
}

export function montarChaveAcesso(dados: DadosChave): string {
  const { serie, numero } = dados;
  // Negated as a whole so that NaN is refused too.
  if (!(serie >= 0 && serie <= 999)) throw new Error(`Série fora da faixa 0 a 999: ${serie}`);
  if (!(numero >= 1 && numero <= 999_999_999)) {
    throw new Error(`Número fora da faixa 1 a 999999999: ${numero}`);
  }
  const cnpj = apenasDigitos(dados.cnpj);
  if (cnpj.length !== 14) throw new Error('CNPJ do emitente precisa ter 14 dígitos.');

  // Year and month are cut from the written text, not read from the Date, whose local month
  // depends on the computer's zone.
  const emissao = dataHoraFiscal(dados.emitidaEm, dados.minutosDeFuso ?? undefined);
  const semDv = [
    zeros(dados.codigoUf, 2),
    emissao.slice(2, 4),
    emissao.slice(5, 7),
    cnpj,
    zeros(dados.modelo, 2),
    zeros(serie, 3),
    zeros(numero, 9),
    String(dados.tipoEmissao),
    zeros(dados.codigoNumerico ?? sortearCodigoNumerico(numero), 8),
  ].join('');
  // tipoEmissao goes in unpadded, so 10 makes 44 digits and is stopped here.
  if (semDv.length !== LARGURA - 1) {
    throw new Error(`Chave montada com ${semDv.length} dígitos, esperado 43.`);
  }
  return `${semDv}${digitoVerificador(semDv)}`;
}

export function chaveValida(chave: string): boolean {
  const digitos = apenasDigitos(chave);
  return digitos.length === LARGURA && Number(digitos.at(-1)) === digitoVerificador(digitos.slice(0, -1));
}

export function decomporChave(chave: string): ChaveDecomposta {
  const digitos = apenasDigitos(chave);
  if (digitos.length !== LARGURA) throw new Error('A chave de acesso tem 44 dígitos.');
  const campo = (inicio: number, fim: number) => Number(digitos.slice(inicio, fim));
  return {
    codigoUf: campo(0, 2),
    ano: campo(2, 4),
    mes: campo(4, 6),
    cnpj: digitos.slice(6, 20),
    modelo: campo(20, 22),
    serie: campo(22, 25),
    numero: campo(25, 34),
    tipoEmissao: campo(34, 35),
    codigoNumerico: campo(35, 43),
    digito: campo(43, 44),
  };
}

/** In groups of four, as printed. */
export function chaveFormatada(chave: string): string {
  // match gives null when there are no digits, hence the fallback to empty text.
  return (
    apenasDigitos(chave)
      .match(/.{1,4}/g)
      ?.join(' ') ?? ''
  );
}
