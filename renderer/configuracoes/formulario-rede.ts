/*
 * Converts the stored network and DAV settings into one flat form and back into the two entries
 * that are saved. lerFormulario joins both sources and turns days and margin into text;
 * entradaDaRede and entradaDoDav each pick out their own part again. A linked counter uses
 * entradaDoDavNoBalcao, which sends less. mudouLigacao compares the form with the stored settings,
 * so it needs the stored ones, not the edited ones. The lists are the choices offered on the
 * screen.
 */
import type {
  ConfigRede,
  ConfiguracaoDav,
  EntradaConfigRede,
  EntradaConfiguracaoDav,
  FormatoImpressao,
  LetraFx890,
  PerguntaFaturar,
} from '../../compartilhado/api';
import { teclaDa } from '../../compartilhado/atalhos';

/**
 * One choice on the screen for two stored settings, modo and servidorAtivo.
 */
export type PapelNaRede = 'SERVIDOR' | 'CAIXA' | 'BALCAO';

interface Papel {
  valor: PapelNaRede;
  titulo: string;
  texto: string;
}

const SERVIDOR_FIXO: Papel = {
  valor: 'SERVIDOR',
  titulo: 'Caixa do balcão (servidor da loja)',
  texto: 'Este programa é sempre o servidor da loja: recebe os orçamentos dos balcões e cobra aqui.',
};

const PAPEIS: readonly Papel[] = [
  {
    valor: 'SERVIDOR',
    titulo: 'Caixa servidor da loja',
    texto: 'Vende e recebe os DAVs dos balcões pela rede da loja.',
  },
  {
    valor: 'CAIXA',
    titulo: 'Caixa',
    texto: `Vende e puxa os DAVs do caixa servidor (${teclaDa('listar-pedidos')}).`,
  },
  {
    valor: 'BALCAO',
    titulo: 'Balcão',
    texto: 'Monta a pré-venda (DAV), imprime e manda ao caixa. Não recebe pagamento.',
  },
];

/**
 * With a fixed server there is a single role to show, with a text of its own; otherwise all three
 * can be chosen.
 */
export const papeisPossiveis = ({ servidorFixo }: ConfigRede): readonly Papel[] =>
  servidorFixo ? [SERVIDOR_FIXO] : PAPEIS;

export const FORMATOS: readonly { valor: FormatoImpressao; texto: string }[] = [
  { valor: 'TERMICA', texto: 'Térmica configurada neste computador (Hardware / Ctrl+H)' },
  {
    valor: 'TERMICA_WINDOWS',
    texto: 'Térmica 80 mm pela impressora do Windows (inclusive compartilhada)',
  },
  { valor: 'MATRICIAL', texto: 'Matricial, meia folha (ex.: Epson FX-890)' },
  {
    valor: 'MATRICIAL_FX890',
    texto: 'Matricial FX-890, formulário 240 x 140 mm (modelo do Talmoret)',
  },
  { valor: 'A4', texto: 'Folha A4' },
];

export const LETRAS: readonly { valor: LetraFx890; texto: string }[] = [
  { valor: 'roman', texto: 'Roman (qualidade carta)' },
  { valor: 'sans', texto: 'Sans Serif (qualidade carta)' },
  { valor: 'rascunho', texto: 'Rascunho (draft)' },
  { valor: 'painel', texto: 'Letra do painel da impressora' },
];

export const PERGUNTAS_FATURAR: readonly { valor: PerguntaFaturar; texto: string }[] = [
  { valor: 'NUNCA', texto: 'Não perguntar: emite o cupom fiscal como sempre' },
  { valor: 'PADRAO_NAO', texto: 'Perguntar, com "não" marcado (só comprovante não fiscal)' },
  { valor: 'PADRAO_SIM', texto: 'Perguntar, com "sim" marcado (emite o cupom fiscal)' },
];

/** What stands in the fields. */
export interface FormularioRede extends Omit<ConfiguracaoDav, 'validadeDias' | 'margemSuperiorFx890Mm'> {
  papel: PapelNaRede;
  endereco: string;
  chave: string;
  nome: string;
  /**
   * The text of validadeDias, as margem is that of margemSuperiorFx890Mm. The numeric originals
   * are omitted from the interface so that the form does not hold the same value twice.
   */
  validade: string;
  margem: string;
}

const semEsquema = (endereco: string) => endereco.replace(/^https?:\/\//i, '');

/**
 * BALCAO is looked at first, so servidorAtivo counts only in the other mode: CAIXA with
 * servidorAtivo true reads as SERVIDOR, with false as CAIXA.
 */
export function lerFormulario(config: ConfigRede, dav: ConfiguracaoDav): FormularioRede {
  const { validadeDias, margemSuperiorFx890Mm, ...resto } = dav;
  return {
    ...resto,
    papel: config.modo === 'BALCAO' ? 'BALCAO' : config.servidorAtivo ? 'SERVIDOR' : 'CAIXA',
    endereco: semEsquema(config.enderecoServidor),
    chave: config.chaveServidor,
    nome: config.nomeBalcao,
    validade: String(validadeDias),
    margem: String(margemSuperiorFx890Mm),
  };
}

/**
 * The reverse of the role reading in lerFormulario: SERVIDOR becomes modo CAIXA with servidorAtivo
 * true. A server links to no other till, so address and key go out empty even if the fields hold
 * text. The name is not part of this entry.
 */
export function entradaDaRede({ papel, endereco, chave }: FormularioRede): EntradaConfigRede {
  const servidor = papel === 'SERVIDOR';
  return {
    modo: papel === 'BALCAO' ? 'BALCAO' : 'CAIXA',
    servidorAtivo: servidor,
    enderecoServidor: servidor ? '' : endereco,
    chaveServidor: servidor ? '' : chave,
  };
}

/**
 * The stored address loses its scheme before comparing, as the field never showed it; otherwise an
 * untouched form would count as changed. Spaces around the typed texts do not count. The role is
 * not compared.
 */
export function mudouLigacao(formulario: FormularioRede, config: ConfigRede): boolean {
  const { endereco, chave, nome } = formulario;
  return (
    endereco.trim() !== semEsquema(config.enderecoServidor) ||
    chave.trim() !== config.chaveServidor ||
    nome.trim() !== config.nomeBalcao
  );
}

/**
 * Takes out the network fields, so that only DAV settings are sent, and turns the two texts into
 * numbers again: '7' becomes validadeDias 7.
 */
export function entradaDoDav(formulario: FormularioRede): EntradaConfiguracaoDav {
  const { papel: _papel, endereco: _endereco, chave: _chave, nome: _nome, ...resto } = formulario;
  const { validade, margem, ...dav } = resto;
  return { ...dav, validadeDias: Number(validade), margemSuperiorFx890Mm: Number(margem) };
}

/** A linked counter takes no payment: what belongs to the sale stays as it is stored. */
export function entradaDoDavNoBalcao(
  formulario: FormularioRede,
  { validadeDias }: ConfiguracaoDav,
): EntradaConfiguracaoDav {
  const {
    cupomImpressao: _formato,
    cupomImpressora: _impressora,
    perguntarFaturar: _pergunta,
    ...dav
  } = entradaDoDav(formulario);
  // These come after the spread so that they win over the form: with 15 typed and 7 stored, 7 is
  // sent.
  return { ...dav, mostrarNaVenda: false, validadeDias };
}
