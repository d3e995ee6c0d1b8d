// What the quotes list is asked for, as conditions over the stored rows (`p`).

import type { FiltroOrcamentos } from '../../../../compartilhado/api';
import {
  filtroPorFaturamento,
  OPCOES_SITUACAO,
  type OpcaoSituacao,
  ROTULO_SITUACAO_ORCAMENTO,
} from '../../../../compartilhado/orcamentos';
import { semAcento } from '../../../../compartilhado/texto';
import { apenasDigitos } from '../../../util/documento';
import { texto } from '../../../util/leitura';
import { NFE_EMITIDA, SITUACAO, TEM_CUPOM, VENDIDO_EM } from './linhas';

/**
 * Shared by the options below, so that a note filter cannot match a quote that is not sold.
 */
const FATURADO = `${SITUACAO} = 'FATURADO'`;

/** The same for the filter and for the counters beside it. */
export const CONDICAO_DA_OPCAO: Record<OpcaoSituacao['chave'], string> = {
  ABERTO: `${SITUACAO} = 'ABERTO'`,
  FATURADO,
  CANCELADO: `${SITUACAO} = 'CANCELADO'`,
  PENDENTE: `p.entrega_situacao = 'PENDENTE'`,
  EM_ROTA: `p.entrega_situacao = 'EM_ROTA'`,
  ENTREGUE: `p.entrega_situacao = 'ENTREGUE'`,
  NFCE: `${FATURADO} AND ${TEM_CUPOM}`,
  NFE: `${FATURADO} AND ${NFE_EMITIDA}`,
};

export interface Busca {
  condicoes: string[];
  /** Whether the registered customer has to be joined. */
  comCliente: boolean;
  parametros: { busca?: string | number; digitos?: string };
}

/**
 * Strips dots, dashes, slashes and spaces from the stored document, so that 982247 finds
 * 529.982.247-25. The document kept on the quote comes before the registered one.
 */
const CASA_DOCUMENTO = `instr(replace(replace(replace(replace(
  coalesce(p.cliente_documento, c.cpf_cnpj, ''), '.', ''), '-', ''), '/', ''), ' ', ''), @digitos)`;

/**
 * Picks the kind of search from the shape of the text: digits alone, digits with document
 * punctuation, or a name. Blank text gives no condition, which leaves the list whole.
 */
export function condicaoDaBusca(buscado: unknown): Busca {
  const busca = texto(buscado).trim();
  const digitos = apenasDigitos(busca);
  if (busca === '') return { condicoes: [], comCliente: false, parametros: {} };
  if (digitos === busca) {
    // One or two digits would turn up inside too many documents, so 12 looks for quote number 12
    // only, while 123 also looks for documents containing 123.
    const comCliente = digitos.length > 2;
    const condicao = comCliente ? `(p.numero = @busca OR ${CASA_DOCUMENTO})` : 'p.numero = @busca';
    return { condicoes: [condicao], comCliente, parametros: { busca: Number(busca), digitos } };
  }
  if (/^[0-9.\-/\s]+$/.test(busca)) {
    // With punctuation alone there is nothing to look for, and instr with an empty string finds a
    // match in any text; FALSE gives an empty list instead.
    const condicao = digitos === '' ? 'FALSE' : CASA_DOCUMENTO;
    return { condicoes: [condicao], comCliente: true, parametros: { digitos } };
  }
  // Both sides lose their accents through the same kind of folding, so "Jose" finds "José".
  // Customer name and nickname are both tried.
  const nomes = ["coalesce(p.cliente_nome, c.nome, '')", "coalesce(p.apelido, '')"];
  const condicao = `(${nomes.map(nome => `instr(sem_acento(${nome}), @busca)`).join(' OR ')})`;
  return { condicoes: [condicao], comCliente: true, parametros: { busca: semAcento(busca) } };
}

/** Options of one group widen the list, each further group narrows it. */
export function condicoesDoFiltro({ situacao, situacoes, entrega, nota }: FiltroOrcamentos): string[] {
  // Starting from the known options drops unknown keys, and keeps request text out of the SQL.
  const escolhidas = OPCOES_SITUACAO.filter(({ chave }) => situacoes?.includes(chave));
  // Two options of one group become (A OR B). The parentheses keep that OR from reaching into the
  // conditions of the other groups.
  const grupos = [...new Set(escolhidas.map(({ grupo }) => grupo))].map(
    grupo =>
      `(${escolhidas
        .filter(opcao => opcao.grupo === grupo)
        .map(({ chave }) => CONDICAO_DA_OPCAO[chave])
        .join(' OR ')})`,
  );
  return [
    ...grupos,
    ...(Object.hasOwn(ROTULO_SITUACAO_ORCAMENTO, situacao) ? [`${SITUACAO} = @situacao`] : []),
    ...(entrega && entrega !== 'TODAS' ? ['p.entrega_situacao = @entrega'] : []),
    ...(nota === 'COM' ? [CONDICAO_DA_OPCAO.NFCE] : []),
    // A quote sold at another register has its note there, out of this computer's sight.
    ...(nota === 'SEM' ? [`${FATURADO} AND ${VENDIDO_EM} IS NOT NULL AND NOT ${TEM_CUPOM}`] : []),
  ];
}

export function porFaturamento({ situacao, situacoes }: FiltroOrcamentos): boolean {
  return situacao === 'FATURADO' || filtroPorFaturamento(situacoes);
}
