/*
 * Reads and writes the settings for printing quotes and sale receipts, kept as texts under string
 * keys. Reading turns a text into a typed value and falls back to a default where it doesn't fit;
 * writing checks the entry first and then stores it in one transaction. The readers of single
 * settings are also what lerConfigDav is built from, so both give the same answer. davVencido
 * applies the validity in days to the date of a quote.
 */
import type {
  ConfiguracaoDav,
  EntradaConfiguracaoDav,
  LetraFx890,
  PerguntaFaturar,
} from '../../../compartilhado/api';
import { type FormatoImpressao, formatoValido } from '../../../compartilhado/impressao-documentos';
import { type Banco, emTransacao } from '../../dados/conexao';
import { gravarConfiguracao, lerConfiguracao } from '../../dados/configuracao';

export const MARGEM_SUPERIOR_FX890_PADRAO_MM = 10;
export const MARGEM_SUPERIOR_FX890_MAXIMA_MM = 12;
const VALIDADE_MAXIMA_DIAS = 365;
const LETRAS: readonly LetraFx890[] = ['roman', 'sans', 'rascunho', 'painel'];
const PERGUNTAS: readonly PerguntaFaturar[] = ['NUNCA', 'PADRAO_NAO', 'PADRAO_SIM'];

/** A value outside its domain reads as the default, whoever wrote it. */
export function lerConfigDav(banco: Banco): ConfiguracaoDav {
  const ler = (chave: string) => lerConfiguracao(banco, chave, '');
  // The two display flags treat odd texts differently: mostrarNaVenda is on only for '1', while
  // mostrarCopiaDav is off only for '0'.
  return {
    mostrarNaVenda: lerConfiguracao(banco, 'davMostrarNaVenda', '1') === '1',
    validadeDias: lerValidadeDav(banco),
    impressao: formatoValido(ler('davImpressao')),
    impressora: ler('davImpressora'),
    margemSuperiorFx890Mm: lerMargemSuperiorFx890(banco),
    letraNativaFx890: lerLetraNativaFx890(banco),
    letraFx890: lerLetraFx890(banco),
    negritoFx890: lerNegritoFx890(banco),
    perguntarFaturar: lerPerguntarFaturar(banco),
    mostrarCopiaDav: ler('davMostrarCopia') !== '0',
    cupomImpressao: formatoValido(ler('cupomImpressao')),
    cupomImpressora: ler('cupomImpressora'),
  };
}

export function lerPerguntarFaturar(banco: Banco): PerguntaFaturar {
  const texto = lerConfiguracao(banco, 'perguntarFaturar', 'NUNCA');
  return PERGUNTAS.find(pergunta => pergunta === texto) ?? 'NUNCA';
}

export function lerMargemSuperiorFx890(banco: Banco): number {
  const texto = lerConfiguracao(banco, 'davMargemSuperiorFx890Mm', '').trim();
  // Number('') is 0, a valid margin, so an empty text has to be ruled out before the conversion.
  // '13' gives the default 10, '0' gives 0.
  return texto !== '' && margemValida(Number(texto)) ? Number(texto) : MARGEM_SUPERIOR_FX890_PADRAO_MM;
}

/** Whether the FX-890 prints in its own letter, from text, instead of the letter of the system's driver. */
export function lerLetraNativaFx890(banco: Banco): boolean {
  return lerConfiguracao(banco, 'davLetraNativaFx890', '0') === '1';
}

export function lerLetraFx890(banco: Banco): LetraFx890 {
  return letraFx890Gravada(lerConfiguracao(banco, 'davLetraFx890', 'roman'));
}

export function lerNegritoFx890(banco: Banco): boolean {
  return lerConfiguracao(banco, 'davNegritoFx890', '0') === '1';
}

/**
 * Returns the member found in the list, so the result has the right type without a cast; 'arial'
 * gives 'roman'.
 */
function letraFx890Gravada(texto: unknown): LetraFx890 {
  return LETRAS.find(letra => letra === texto) ?? 'roman';
}

/**
 * isInteger also turns down NaN, so a text that isn't a number fails here like a fraction does.
 */
function margemValida(mm: number): boolean {
  return Number.isInteger(mm) && mm >= 0 && mm <= MARGEM_SUPERIOR_FX890_MAXIMA_MM;
}

/** Null when stored; else the first refusal, with nothing changed. What the entry leaves out stays as it was. */
export function gravarConfigDav(banco: Banco, entrada: EntradaConfiguracaoDav): string | null {
  const recusa = conferir(entrada);
  if (recusa) return recusa;
  const { cupomImpressao, margemSuperiorFx890Mm } = entrada;
  emTransacao(banco, () => {
    // Undefined skips the key and its stored value stays; an empty string is written like any
    // other text.
    const gravar = (chave: string, valor: string | undefined) => {
      if (valor !== undefined) gravarConfiguracao(banco, chave, valor);
    };
    // Format and printer are stored as a pair, since the first decides whether the second is kept.
    // A receipt printer sent without its format is ignored.
    if (cupomImpressao !== undefined) {
      gravar('cupomImpressao', formatoValido(cupomImpressao));
      gravar('cupomImpressora', impressoraDe(cupomImpressao, entrada.cupomImpressora));
    }
    gravar('perguntarFaturar', entrada.perguntarFaturar);
    gravar('davMostrarCopia', comoOpcao(entrada.mostrarCopiaDav));
    gravar('davLetraNativaFx890', comoOpcao(entrada.letraNativaFx890));
    // An unknown letter isn't refused as a bad margin is: it is stored as roman.
    gravar('davLetraFx890', entrada.letraFx890 && letraFx890Gravada(entrada.letraFx890));
    gravar('davNegritoFx890', comoOpcao(entrada.negritoFx890));
    gravar('davMargemSuperiorFx890Mm', margemSuperiorFx890Mm?.toString());
    // Written on each save, unlike the settings above: an entry without mostrarNaVenda turns it
    // off.
    gravar('davMostrarNaVenda', comoOpcao(Boolean(entrada.mostrarNaVenda)));
    gravar('davValidadeDias', String(entrada.validadeDias));
    gravar('davImpressao', String(entrada.impressao));
    gravar('davImpressora', impressoraDe(entrada.impressao, entrada.impressora));
  });
  return null;
}

function conferir(entrada: EntradaConfiguracaoDav): string | null {
  const { validadeDias, impressao, cupomImpressao, perguntarFaturar, margemSuperiorFx890Mm } = entrada;
  if (!Number.isInteger(validadeDias) || validadeDias < 0 || validadeDias > VALIDADE_MAXIMA_DIAS) {
    return `A validade do DAV vai de 0 (sem validade) a ${VALIDADE_MAXIMA_DIAS} dias.`;
  }
  // impressoraDe trims, so a name made of blanks counts as no printer.
  if (impressao !== 'TERMICA' && !impressoraDe(impressao, entrada.impressora)) {
    return 'Escolha a impressora do Windows onde o DAV vai sair.';
  }
  if (
    cupomImpressao &&
    cupomImpressao !== 'TERMICA' &&
    !impressoraDe(cupomImpressao, entrada.cupomImpressora)
  ) {
    return 'Escolha a impressora do Windows onde o cupom da venda vai sair.';
  }
  if (perguntarFaturar !== undefined && !PERGUNTAS.includes(perguntarFaturar)) {
    return 'Escolha uma das opções da pergunta de faturar.';
  }
  if (margemSuperiorFx890Mm !== undefined && !margemValida(margemSuperiorFx890Mm)) {
    return `A margem de cima do formulário vai de 0 a ${MARGEM_SUPERIOR_FX890_MAXIMA_MM} mm.`;
  }
  return null;
}

/**
 * TERMICA gives '' even when a printer was sent, so no stale name is stored beside that format.
 */
function impressoraDe(formato: FormatoImpressao, impressora: string | undefined): string {
  return formato === 'TERMICA' ? '' : String(impressora ?? '').trim();
}

/**
 * Undefined has to stay undefined: gravar takes it as "leave alone", whereas '0' would switch the
 * option off.
 */
function comoOpcao(ligada: boolean | undefined): '0' | '1' | undefined {
  return ligada === undefined ? undefined : ligada ? '1' : '0';
}

/** In days; 0 means that a quote never expires. */
export function lerValidadeDav(banco: Banco): number {
  const texto = lerConfiguracao(banco, 'davValidadeDias', '0').trim();
  return /^\d+$/.test(texto) ? Number(texto) : 0;
}

/**
 * Counts periods of 24 hours from the moment of creation, not calendar days. With a validity of 1,
 * a quote exactly 24 hours old still holds and one millisecond more expires it. A date that can't
 * be parsed gives NaN, which compares false, so that quote counts as not expired.
 */
export function davVencido(criadoEm: string, validadeDias: number, agoraMs = Date.now()): boolean {
  return validadeDias > 0 && agoraMs - Date.parse(criadoEm) > validadeDias * 24 * 3_600_000;
}
