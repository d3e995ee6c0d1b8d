/*
 * Turns a SEFAZ status code, and the reason text that came with it, into wording for the operator
 * and a group that decides what follows. Code 225 is read first for the field its text names;
 * other codes, and a 225 whose text can't be read, fall to the dictionary, then to a generic
 * answer. The predicates at the end go through the same translation but pass the code alone, so no
 * reason text sways them.
 */
import { DICIONARIO, type GrupoRejeicao, type LinhaDicionario } from './dicionario-rejeicoes';
import { MENSAGENS_SEFAZ } from './mensagens-sefaz';

export type { GrupoRejeicao } from './dicionario-rejeicoes';

export const AUTORIZADO = 100;
export const INUTILIZACAO_HOMOLOGADA = 102;
export const SERVICO_EM_OPERACAO = 107;
export const CANCELAMENTO_HOMOLOGADO = 135;

export interface RejeicaoTraduzida {
  codigo: number;
  /** Decides what happens to the note; the code alone never does. */
  grupo: GrupoRejeicao;
  mensagemOperador: string;
  acaoSugerida: string;
  mensagemSefaz: string;
  /**
   * False only when neither the schema reader nor the dictionary had an answer and the generic
   * texts stand.
   */
  catalogada: boolean;
}

interface CampoDoSchema {
  onde: string;
  oQue: string;
  corrigir: string;
}

const FALHA_NO_SCHEMA = 225;

/**
 * Each value carries its article because it lands in mid-sentence, as in "Cadastro do cliente: o
 * CPF está vazio ou com caractere inválido."
 */
const CAMPOS_DO_DESTINATARIO: Record<string, string> = {
  xNome: 'o nome',
  CPF: 'o CPF',
  CNPJ: 'o CNPJ',
  IE: 'a inscrição estadual',
  email: 'o e-mail',
  xLgr: 'a rua (logradouro)',
  nro: 'o número',
  xCpl: 'o complemento',
  xBairro: 'o bairro',
  cMun: 'o código IBGE da cidade',
  xMun: 'a cidade',
  UF: 'o estado (UF)',
  CEP: 'o CEP',
  fone: 'o telefone',
};
const CAMPOS_DO_PRODUTO: Record<string, string> = {
  cProd: 'o código',
  cEAN: 'o código de barras',
  cEANTrib: 'o código de barras',
  xProd: 'a descrição',
  NCM: 'o NCM',
  CEST: 'o CEST',
  CFOP: 'o CFOP',
  uCom: 'a unidade',
  uTrib: 'a unidade',
};

/** What the operator reads and what becomes of the note, from the code and the reason that came with it. */
export function traduzirRejeicao(codigo: number, mensagemDaSefaz?: string | null): RejeicaoTraduzida {
  const mensagemSefaz = mensagemDaSefaz?.trim() || MENSAGENS_SEFAZ[codigo] || '';
  // The schema reader gives undefined for a text it can't place, so a 225 still gets its
  // dictionary row, if there is one.
  const linha = (codigo === FALHA_NO_SCHEMA && lerFalhaNoSchema(mensagemSefaz)) || DICIONARIO[codigo];
  return {
    codigo,
    // An unknown refusal comes again on every transmission: it must never drive the terminal into contingency.
    grupo: 'CORRIGIVEL_RETAGUARDA',
    mensagemOperador: mensagemSefaz || `A SEFAZ recusou a nota (código ${codigo}).`,
    acaoSugerida: `Rejeição não catalogada, chame o suporte. Código SEFAZ ${codigo}.`,
    ...linha,
    mensagemSefaz,
    catalogada: linha !== undefined,
  };
}

function lerFalhaNoSchema(mensagem: string): LinhaDicionario | undefined {
  const grupo = 'CORRIGIVEL_RETAGUARDA';
  // Tested before the path lookup, which knows only customer and product fields and would find
  // nothing in the tax group.
  if (/CSOSN|ICMSSN/.test(mensagem)) {
    const item = /det\[([0-9]+)\]/.exec(mensagem)?.[1];
    const qual = item ? `O item ${item} da nota` : 'Algum produto da nota';
    return {
      grupo,
      mensagemOperador: `${qual} está com o imposto no código do Simples Nacional (CSOSN), e a empresa é do regime normal.`,
      acaoSugerida: 'Confira o CST de ICMS e a categoria fiscal dos produtos da nota no cadastro e reenvie.',
    };
  }
  const campo = campoDoSchema(mensagem);
  return (
    campo && {
      grupo,
      mensagemOperador: `${campo.onde}: ${campo.oQue} está vazio ou com caractere inválido.`,
      acaoSugerida: `Corrija ${campo.corrigir} e transmita de novo.`,
    }
  );
}

/** Finds the field in the path that the refusal names, such as "Elemento: /NFe/infNFe/det[3]/prod/cEAN". */
function campoDoSchema(mensagem: string): CampoDoSchema | undefined {
  const caminho = /elemento:?\s*([A-Za-z0-9_/[\]]+)/i.exec(mensagem)?.[1];
  if (!caminho) return undefined;
  // Drops the index, so "det[3]" becomes "det" and steps compare by plain name. The item number
  // must therefore be read from the uncut path further down.
  const passos = caminho.split('/').map(passo => passo.replace(/\[[^[\]]*\]$/, ''));
  const campo = passos.at(-1)!;
  // Object.hasOwn keeps a step that matches an inherited name, such as "constructor", from passing
  // as a known field.
  if (passos.includes('dest') && Object.hasOwn(CAMPOS_DO_DESTINATARIO, campo)) {
    const oQue = CAMPOS_DO_DESTINATARIO[campo]!;
    return {
      onde: passos.includes('enderDest') ? 'Endereço do cliente' : 'Cadastro do cliente',
      oQue,
      corrigir: `${oQue} no cadastro do cliente (Clientes)`,
    };
  }
  if (passos.includes('prod') && Object.hasOwn(CAMPOS_DO_PRODUTO, campo)) {
    const oQue = CAMPOS_DO_PRODUTO[campo]!;
    const item = /det\[([0-9]+)\]/.exec(caminho)?.[1];
    return {
      onde: item ? `Produto do item ${item}` : 'Produto da nota',
      oQue,
      corrigir: `${oQue} no cadastro do produto`,
    };
  }
  return undefined;
}

/** The whole refusal, line by line, for a note's detail. */
export function textoMotivoNfce(codigo?: number | null, motivo?: string | null): string | null {
  const guardado = motivo?.trim() ?? '';
  // Without a code there is nothing to translate: the stored reason goes out as it is, and a blank
  // one becomes null.
  if (!codigo) return guardado || null;
  const { mensagemOperador, acaoSugerida, mensagemSefaz } = traduzirRejeicao(codigo, guardado);
  return [
    mensagemOperador,
    acaoSugerida,
    mensagemSefaz ? `SEFAZ ${codigo}: ${mensagemSefaz}` : `Código SEFAZ ${codigo}.`,
  ]
    .map(linha => linha.trim())
    .filter(Boolean)
    .join('\n');
}

export function pedeContingencia(codigo: number): boolean {
  // An uncatalogued code lands in CORRIGIVEL_RETAGUARDA, so it answers false here.
  return traduzirRejeicao(codigo).grupo === 'COMUNICACAO';
}

export function pedeConsultaDeProtocolo(codigo: number): boolean {
  return traduzirRejeicao(codigo).grupo === 'DUPLICIDADE_RECUPERAVEL';
}

export function quantidadeCatalogada(): number {
  return Object.keys(DICIONARIO).length;
}
