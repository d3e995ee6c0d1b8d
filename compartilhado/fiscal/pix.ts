import { paraCampoDecimal } from '../dinheiro';
import { apenasDigitos, cnpjValido, cpfValido } from './documento';

/** Chosen by the store owner: a CPF and a mobile number both have 11 digits, so a guess could pay a stranger. */
export type TipoChavePix = 'CPF' | 'CNPJ' | 'TELEFONE' | 'EMAIL' | 'ALEATORIA';

export const ROTULO_TIPO_CHAVE: Record<TipoChavePix, string> = {
  CPF: 'CPF',
  CNPJ: 'CNPJ',
  TELEFONE: 'Telefone',
  EMAIL: 'E-mail',
  ALEATORIA: 'Chave aleatória',
};

export const LIMITE_NOME = 25;
export const LIMITE_CIDADE = 15;
export const LIMITE_TXID = 25;

export interface DadosBrCode {
  chave: string;
  /** A `TipoChavePix`; any other text, as it may come from the back office, makes the key invalid. */
  tipoChave: string;
  nome: string;
  cidade: string;
  /** In reais. */
  valor?: number | null;
  txid?: string | null;
}

export interface ChavePix {
  tipo: TipoChavePix;
  valor: string;
}

export interface ProblemaBrCode {
  campo: 'chave' | 'nome' | 'cidade' | 'valor';
  mensagem: string;
}

/** CRC-16/CCITT-FALSE. */
export function crc16(texto: string): string {
  let crc = 0xffff;
  for (let i = 0; i < texto.length; i++) {
    crc ^= (texto.charCodeAt(i) & 0xff) << 8;
    for (let bit = 0; bit < 8; bit++) {
      crc = crc & 0x8000 ? ((crc << 1) ^ 0x1021) & 0xffff : crc << 1;
    }
  }
  return crc.toString(16).toUpperCase().padStart(4, '0');
}

const EMAIL = /^[^\s@]+@[^\s@]+\.[^\s@]{2,}$/;
const UUID = /^[0-9a-f]{8}(?:-[0-9a-f]{4}){3}-[0-9a-f]{12}$/i;

function telefoneComPais(chave: string): string | null {
  const digitos = apenasDigitos(chave);
  // 55 is also an area code: only a number too long without the country has it in front.
  const nacional = digitos.length > 11 && digitos.startsWith('55') ? digitos.slice(2) : digitos;
  return /^[1-9]{2}[0-9]{8,9}$/.test(nacional) ? `+55${nacional}` : null;
}

const NORMALIZAR: Record<TipoChavePix, (chave: string) => string | null> = {
  CPF: chave => (cpfValido(chave) ? apenasDigitos(chave) : null),
  CNPJ: chave => (cnpjValido(chave) ? apenasDigitos(chave) : null),
  TELEFONE: telefoneComPais,
  EMAIL: chave => (EMAIL.test(chave) ? chave.toLowerCase() : null),
  ALEATORIA: chave => (UUID.test(chave) ? chave.toLowerCase() : null),
};

const ehTipoDeChave = (tipo: string): tipo is TipoChavePix => Object.hasOwn(NORMALIZAR, tipo);

export function normalizarChavePix(chave: string, tipo: string): ChavePix | null {
  if (!ehTipoDeChave(tipo)) return null;
  const valor = NORMALIZAR[tipo](chave.trim());
  return valor === null ? null : { tipo, valor };
}

/** Only pre-selects the field of a form; the owner's choice decides. */
export function sugerirTipoChavePix(digitada: string): TipoChavePix | null {
  const chave = digitada.trim();
  const digitos = apenasDigitos(chave);
  if (EMAIL.test(chave)) return 'EMAIL';
  if (UUID.test(chave)) return 'ALEATORIA';
  if (chave.startsWith('+') || digitos.length === 10) return 'TELEFONE';
  if (digitos.length === 14) return 'CNPJ';
  if (digitos.length === 11) return cpfValido(digitos) ? 'CPF' : 'TELEFONE';
  return null;
}

/** Banks show accents as broken characters, or refuse the code. */
function ascii(texto: string, limite: number): string {
  return texto
    .normalize('NFD')
    .replace(/[^\x20-\x7e]/g, '')
    .trim()
    .toUpperCase()
    .slice(0, limite);
}

const normalizarTxid = (txid: string | null | undefined) =>
  (txid ?? '').replace(/[^A-Za-z0-9]/g, '').slice(0, LIMITE_TXID) || '***';

/** The two-digit length of the account object leaves this much for the key, one byte per character. */
const CHAVE_GRAVAVEL = /^[\x21-\x7e]{1,77}$/;

function chaveDoCodigo(dados: DadosBrCode): string | null {
  const chave = normalizarChavePix(dados.chave, dados.tipoChave);
  return chave && CHAVE_GRAVAVEL.test(chave.valor) ? chave.valor : null;
}

const emCentavos = (reais: number) => Math.round(reais * 100);

export function validarBrCode(dados: DadosBrCode): ProblemaBrCode[] {
  const problemas: ProblemaBrCode[] = [];
  if (chaveDoCodigo(dados) === null) {
    const rotulo = ehTipoDeChave(dados.tipoChave) ? ROTULO_TIPO_CHAVE[dados.tipoChave] : dados.tipoChave;
    problemas.push({ campo: 'chave', mensagem: `Chave PIX inválida para o tipo ${rotulo}.` });
  }
  if (!ascii(dados.nome, LIMITE_NOME)) {
    problemas.push({ campo: 'nome', mensagem: 'Informe o nome de quem recebe.' });
  }
  if (!ascii(dados.cidade, LIMITE_CIDADE)) {
    problemas.push({ campo: 'cidade', mensagem: 'Informe a cidade de quem recebe.' });
  }
  // Less than half a centavo would be written as 0.00, which lets the customer choose the amount.
  if (dados.valor != null && !(Number.isFinite(dados.valor) && emCentavos(dados.valor) > 0)) {
    problemas.push({ campo: 'valor', mensagem: 'O valor do PIX precisa ser maior que zero.' });
  }
  return problemas;
}

const objeto = (id: string, valor: string) => `${id}${String(valor.length).padStart(2, '0')}${valor}`;

/** One text for the QR code and for "copia e cola", so both pay exactly the same. */
export function montarBrCode(dados: DadosBrCode): string {
  const [problema] = validarBrCode(dados);
  if (problema) throw new Error(problema.mensagem);

  const conta = objeto('00', 'br.gov.bcb.pix') + objeto('01', chaveDoCodigo(dados)!);
  const comValor = dados.valor != null;
  const semCrc = [
    objeto('00', '01'),
    // For one payment: a photo of yesterday's code can't be paid again.
    comValor ? objeto('01', '12') : '',
    objeto('26', conta),
    objeto('52', '0000'),
    objeto('53', '986'),
    comValor ? objeto('54', paraCampoDecimal(emCentavos(dados.valor!)).replace(',', '.')) : '',
    objeto('58', 'BR'),
    objeto('59', ascii(dados.nome, LIMITE_NOME)),
    objeto('60', ascii(dados.cidade, LIMITE_CIDADE)),
    objeto('62', objeto('05', normalizarTxid(dados.txid))),
    '6304',
  ].join('');
  return semCrc + crc16(semCrc);
}

export function brCodeValido(texto: string): boolean {
  const codigo = texto.trim();
  const semCrc = codigo.slice(0, -4);
  return semCrc.endsWith('6304') && crc16(semCrc) === codigo.slice(-4).toUpperCase();
}
