// The store as its printed documents name it.

import { apenasDigitos, documentoFormatado } from '../../../compartilhado/fiscal/documento';
import { type Banco, preparar } from '../../dados/conexao';
import { lerConfiguracao } from '../../dados/configuracao';
import { comoRegistro, texto } from '../../util/leitura';
import { lerIdentidade } from '../identidade/identidade';

/** A text is empty when unknown. */
export interface DadosDaLoja {
  nome: string;
  cnpj: string;
  inscricaoEstadual: string;
  endereco: string;
  telefone: string;
}

/** From the issuer of the notes, else what a counter received from its cash register, else the bare name. */
export function lerLojaDoDav(banco: Banco): DadosDaLoja | null {
  const pacote = preparar<{ json: string }>(
    banco,
    'SELECT conteudo_json AS json FROM pacote_fiscal WHERE id = 1',
  ).get();
  // Without a row the argument is undefined, which lerJson turns into an empty record, so emitente
  // is undefined and the next source gets its turn.
  const { emitente } = lerJson(pacote?.json);
  // An issuer wins outright: fields it leaves blank are not filled from the sources below.
  if (emitente) return lojaDoEmitente(comoRegistro(emitente));

  const guardada = lerJson(lerConfiguracao(banco, 'lojaDoDav', ''));
  // The name alone decides whether the stored data count; the other fields may be empty.
  if (texto(guardada.nome)) {
    return {
      nome: texto(guardada.nome),
      cnpj: texto(guardada.cnpj),
      inscricaoEstadual: texto(guardada.inscricaoEstadual),
      endereco: texto(guardada.endereco),
      telefone: texto(guardada.telefone),
    };
  }
  const nome = nomeDaIdentidade(banco);
  return nome ? { nome, cnpj: '', inscricaoEstadual: '', endereco: '', telefone: '' } : null;
}

function lojaDoEmitente(emitente: Record<string, unknown>): DadosDaLoja {
  const campo = (nome: string) => texto(emitente[nome]);
  // Blank parts are dropped before joining, so no separator is left hanging: without a number and
  // a complement, 'Rua A' and 'Centro' give 'Rua A - Centro'.
  const juntar = (separador: string, ...partes: string[]) =>
    partes.filter(parte => parte.trim() !== '').join(separador);
  const endereco = juntar(
    ' - ',
    juntar(', ', campo('logradouro'), campo('numero')),
    campo('complemento'),
    campo('bairro'),
    juntar('/', campo('municipio'), campo('uf')),
  );
  return {
    nome: campo('nomeFantasia').trim() || campo('razaoSocial').trim(),
    cnpj: formatarCnpjDav(campo('cnpj')),
    inscricaoEstadual: campo('inscricaoEstadual'),
    endereco: campo('cep') ? `${endereco} - CEP ${campo('cep')}` : endereco,
    telefone: formatarFoneDav(campo('telefone')),
  };
}

/**
 * Formats only a text with exactly 14 digits, as 11222333000181 into 11.222.333/0001-81; anything
 * else, the empty text included, comes back as it was.
 */
export function formatarCnpjDav(cnpj: string): string {
  return apenasDigitos(cnpj).length === 14 ? documentoFormatado(cnpj) : cnpj;
}

/**
 * Splits off two digits, then four or five, then the last four: 84999998888 becomes (84)
 * 99999-8888 and 8433334444 becomes (84) 3333-4444. Any other count of digits is only trimmed.
 */
export function formatarFoneDav(telefone: string): string {
  const partes = /^(\d{2})(\d{4,5})(\d{4})$/.exec(apenasDigitos(telefone));
  return partes ? `(${partes[1]}) ${partes[2]}-${partes[3]}` : telefone.trim();
}

/**
 * An identity that cannot be read counts as no name, so a failure here does not stop the document.
 */
function nomeDaIdentidade(banco: Banco): string {
  try {
    const identidade = lerIdentidade(banco);
    return identidade?.nomeLoja ?? identidade?.nomeOrganizacao ?? '';
  } catch {
    return '';
  }
}

/**
 * Missing, empty and malformed text all end as an empty record, so callers can take fields from
 * the result without checking it.
 */
function lerJson(json: string | undefined): Record<string, unknown> {
  try {
    return comoRegistro(JSON.parse(json || '{}'));
  } catch {
    return {};
  }
}
