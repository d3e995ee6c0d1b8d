/*
 * Holds the choices offered for printer and scale, and converts between the stored device record
 * and the texts that stand in the form. Reading fills gaps with the usual values; writing starts
 * from the stored record and lays the form over it, so settings without a field survive. The same
 * stored record must therefore be given both when reading and when writing. The screens take their
 * lists from here, and comAEmUso builds those that depend on the computer.
 */
import type { ConexaoDispositivo, ConfiguracaoDispositivo } from '../../compartilhado/api';

/**
 * The values are texts, also for numbers, because the form keeps texts; the registro functions
 * turn them back into numbers.
 */
type Opcoes = readonly { valor: string; texto: string }[];

export const CONEXOES_IMPRESSORA: Opcoes = [
  { valor: 'SIMULADO', texto: 'Sem impressora (simulado)' },
  { valor: 'REDE', texto: 'Rede (TCP/IP, porta 9100)' },
  { valor: 'SERIAL', texto: 'Serial (COM)' },
  { valor: 'WINDOWS', texto: 'USB (impressora instalada no Windows)' },
  { valor: 'SPOOLER', texto: 'Compartilhada no Windows' },
  { valor: 'ARQUIVO', texto: 'Arquivo (conferência de layout)' },
];

export const CONEXOES_BALANCA: Opcoes = [
  { valor: 'SIMULADO', texto: 'Sem balança (simulado)' },
  { valor: 'SERIAL', texto: 'Serial (COM)' },
  { valor: 'REDE', texto: 'Rede (TCP/IP)' },
];

export const PROTOCOLOS_BALANCA: Opcoes = [
  { valor: 'TOLEDO_9091', texto: 'Toledo 9091 (pergunta e responde)' },
  { valor: 'TOLEDO_CONTINUO', texto: 'Toledo fluxo contínuo' },
  { valor: 'FILIZOLA', texto: 'Filizola' },
  { valor: 'GENERICO', texto: 'Genérico (peso entre STX e ETX)' },
];

export const VELOCIDADES_SERIAL: Opcoes = [2400, 4800, 9600, 19_200, 38_400, 57_600, 115_200].map(baud => ({
  valor: String(baud),
  texto: String(baud),
}));

export const COLUNAS: Opcoes = [
  { valor: '48', texto: '48 (bobina de 80 mm)' },
  { valor: '42', texto: '42 (80 mm que quebra a linha, como a Bematech TH 4200)' },
  { valor: '32', texto: '32 (bobina de 58 mm)' },
];

export const COLUNAS_CONDENSADA: Opcoes = [
  { valor: '64', texto: '64 (padrão, Epson 80 mm)' },
  { valor: '56', texto: '56 (Bematech TH 4200)' },
  { valor: '48', texto: '48' },
  { valor: '42', texto: '42' },
];

export const PAGINAS_DE_CODIGO: Opcoes = [
  { valor: 'CP860', texto: 'CP860 (português, padrão)' },
  { valor: 'CP850', texto: 'CP850 (multilíngue)' },
  { valor: 'CP858', texto: 'CP858 (multilíngue com euro)' },
  { valor: 'WPC1252', texto: 'WPC1252 (Windows)' },
];

export const AVANCOS: Opcoes = [
  { valor: '3', texto: '3 linhas' },
  { valor: '6', texto: '6 linhas (padrão)' },
  { valor: '9', texto: '9 linhas' },
  { valor: '12', texto: '12 linhas' },
];

export interface FormularioImpressora {
  conexao: ConexaoDispositivo;
  host: string;
  /**
   * Kept as typed, so it may be empty or no number until registroDaImpressora converts it.
   */
  porta: string;
  portaSerial: string;
  /**
   * Serves both WINDOWS, as the installed printer, and SPOOLER, as the share name.
   */
  fila: string;
  colunas: string;
  colunasCondensada: string;
  alturaDobrada: boolean;
  semAcentos: boolean;
  possuiGuilhotina: boolean;
  linhasAntesDoCorte: string;
  paginaDeCodigo: string;
  possuiGaveta: boolean;
}

export interface FormularioBalanca {
  conexao: ConexaoDispositivo;
  portaSerial: string;
  velocidade: string;
  protocolo: string;
  host: string;
  porta: string;
}

type Guardada = Partial<ConfiguracaoDispositivo> | null;

/** What a stored record lacks reads as the usual device. */
function leitorDe(guardada: Guardada) {
  // Object() turns a missing or null serial into an empty object, so lookups need no check. A
  // stored one comes back as the same object, not a copy, so callers must spread it and not change
  // it.
  const serial = Object(guardada?.serial) as Record<string, unknown>;
  return {
    // Only null and undefined give way to the default: a stored '' stays '' and a stored 0 reads
    // '0'.
    texto: (chave: string, padrao: string | number) => String(guardada?.[chave] ?? padrao),
    // Here an empty text or 0 gives way as well, so a serial port stored as '' reads as COM1 for
    // the printer.
    serial: (chave: string, padrao: string | number) => String(serial[chave] || padrao),
    outrasDaSerial: serial,
  };
}

/**
 * The switches differ in what a missing value means: accents off, cutter and drawer count as on
 * unless stored as false, while double height counts as off unless stored as true.
 */
export function lerImpressora(guardada: Guardada): FormularioImpressora {
  const { texto, serial } = leitorDe(guardada);
  return {
    conexao: guardada?.conexao ?? 'SIMULADO',
    host: texto('host', ''),
    porta: texto('porta', 9100),
    portaSerial: serial('porta', 'COM1'),
    fila: texto('fila', ''),
    colunas: texto('colunas', 48),
    colunasCondensada: texto('colunasCondensada', 64),
    alturaDobrada: guardada?.alturaDobrada === true,
    semAcentos: guardada?.semAcentos !== false,
    possuiGuilhotina: guardada?.possuiGuilhotina !== false,
    linhasAntesDoCorte: texto('linhasAntesDoCorte', 6),
    paginaDeCodigo: texto('paginaDeCodigo', 'CP860'),
    possuiGaveta: guardada?.possuiGaveta !== false,
  };
}

/**
 * Same reading as for the printer, with the scale's own defaults: COM2 instead of COM1, and 9001
 * instead of 9100.
 */
export function lerBalanca(guardada: Guardada): FormularioBalanca {
  const { texto, serial } = leitorDe(guardada);
  return {
    conexao: guardada?.conexao ?? 'SIMULADO',
    portaSerial: serial('porta', 'COM2'),
    velocidade: serial('baudRate', 9600),
    protocolo: texto('protocolo', 'TOLEDO_9091'),
    host: texto('host', ''),
    porta: texto('porta', 9001),
  };
}

/**
 * An empty text, a text that is no number and '0' all give the default: numero('abc', 9100) is
 * 9100, numero('9200', 9100) is 9200.
 */
const numero = (texto: string, padrao: number) => Number(texto) || padrao;

/** Settings that have no field here, as the drawer's pin, stay as they were. */
function semEstado(guardada: Guardada): Record<string, unknown> {
  // Connection and active flag are taken out because they are saved as arguments of their own,
  // beside the record. With nothing stored the result is an empty object.
  const { conexao, ativo, ...resto } = guardada ?? {};
  return resto;
}

/**
 * The stored settings are spread first so that the form wins. The serial part is merged
 * separately, since replacing it whole would lose keys such as paridade. Its speed is always
 * written as 9600, as the printer form has no field for it. The lines before the cut have no
 * default, so a stored 0 stays 0.
 */
export function registroDaImpressora(f: FormularioImpressora, guardada: Guardada): Record<string, unknown> {
  return {
    ...semEstado(guardada),
    host: f.host,
    porta: numero(f.porta, 9100),
    fila: f.fila,
    serial: { ...leitorDe(guardada).outrasDaSerial, porta: f.portaSerial, baudRate: 9600 },
    colunas: numero(f.colunas, 48),
    colunasCondensada: numero(f.colunasCondensada, 64),
    alturaDobrada: f.alturaDobrada,
    semAcentos: f.semAcentos,
    possuiGuilhotina: f.possuiGuilhotina,
    linhasAntesDoCorte: Number(f.linhasAntesDoCorte),
    paginaDeCodigo: f.paginaDeCodigo,
    possuiGaveta: f.possuiGaveta,
  };
}

/**
 * Unlike the printer's, the speed comes from the form: '19200' is stored as 19200.
 */
export function registroDaBalanca(f: FormularioBalanca, guardada: Guardada): Record<string, unknown> {
  return {
    ...semEstado(guardada),
    host: f.host,
    porta: numero(f.porta, 9001),
    serial: {
      ...leitorDe(guardada).outrasDaSerial,
      porta: f.portaSerial,
      baudRate: numero(f.velocidade, 9600),
    },
    protocolo: f.protocolo,
  };
}

/**
 * The one in use can always be chosen, also when the computer no longer lists it. The others keep their places:
 * the arrows go from one to the next.
 */
export function comAEmUso(
  emUso: string,
  listadas: string[],
  primeira?: string,
): { valor: string; texto: string }[] {
  // With COM7 in use and COM3 listed, the result is COM7, COM3; with COM3 in use, the list stays
  // as it is. An empty name adds nothing.
  const nomes = emUso === '' || listadas.includes(emUso) ? listadas : [emUso, ...listadas];
  const opcoes = nomes.map(nome => ({ valor: nome, texto: nome }));
  // The extra option has the empty value, so it is the one shown while nothing has been chosen.
  return primeira === undefined ? opcoes : [{ valor: '', texto: primeira }, ...opcoes];
}
