// What a counter gets, written out as bytes: a large catalogue is read, hashed and written where no cashier waits.

import type { Banco } from '../../../dados/conexao';
import { comoRegistro, texto } from '../../../util/leitura';
import { CHAVE_HASH_TABELA, type TabelaDoBalcao } from '../../loja-rede/balcao/catalogo';
import { type CatalogoMontado, montarCatalogo, type QuemServe, type TabelaMontada } from './montagem';

/** In pieces, so that one copy of the rows serves every kind of answer. */
export interface CatalogoPronto {
  versao: string;
  /** All that is neither rows nor hashes, without the closing brace. */
  comum: string;
  hashes: Uint8Array;
  tabelas: [TabelaDoBalcao, Uint8Array][];
}

export interface PedidoCatalogo {
  /** The version that the counter holds; empty when none. */
  versao: string;
  /** What the counter sent with its hashes, unread: only the changes go back. */
  corpo?: Uint8Array;
  /** Answers from what was assembled before, if anything was. */
  somenteCache?: boolean;
}

export interface RespostaCatalogo {
  /** The request could not be read. */
  invalido?: boolean;
  /** Null stands for the whole catalogue, as it was assembled last: also for a counter that knows none of it. */
  json: Uint8Array | null;
  /** Only when this request assembled it. */
  pronto: CatalogoPronto | null;
  montagemMs: number;
}

export interface GuardaCatalogo {
  montado: CatalogoMontado | null;
}

const codificar = (json: string) => new TextEncoder().encode(json);
const igual = (versao: string) => codificar(JSON.stringify({ igual: true, versao }));

/** One assembly serves every request for its version. */
export function responderCatalogo(
  banco: Banco,
  quem: QuemServe,
  guarda: GuardaCatalogo,
  pedido: PedidoCatalogo,
): RespostaCatalogo {
  const recebido = lerPedido(pedido.corpo);
  if (!recebido) return { invalido: true, json: null, pronto: null, montagemMs: 0 };
  const inicio = performance.now();
  const anterior = guarda.montado;
  const montado = pedido.somenteCache && anterior ? anterior : montarCatalogo(banco, quem, anterior);
  guarda.montado = montado;
  const { versao } = montado.comum;
  const pronto = montado === anterior ? null : escrever(montado);
  const montagemMs = performance.now() - inicio;
  if ((texto(recebido.versao) || pedido.versao) === versao)
    return { json: igual(versao), pronto, montagemMs };
  const conhecidas = comoRegistro(recebido.hashes);
  const json = Object.keys(conhecidas).length > 0 ? codificar(escreverDelta(montado, conhecidas)) : null;
  return { json, pronto, montagemMs };
}

function lerPedido(corpo: Uint8Array | undefined): Record<string, unknown> | null {
  try {
    return comoRegistro(corpo?.length && JSON.parse(Buffer.from(corpo).toString()));
  } catch {
    return null;
  }
}

export function responderIgual(versao: string): Uint8Array[] {
  return [igual(versao)];
}

export function catalogoInteiro({ comum, tabelas }: CatalogoPronto): Uint8Array[] {
  const partes = tabelas.flatMap(([tabela, linhas], i) => [
    codificar(`${i > 0 ? ',' : ''}"${tabela}":`),
    linhas,
  ]);
  return [codificar(`${comum},"tabelas":{`), ...partes, codificar('}}')];
}

/** For a counter that is behind, when nobody can compare its hashes just now. */
export function inteiroEmDelta({ comum, hashes, tabelas }: CatalogoPronto): Uint8Array[] {
  const partes = tabelas.flatMap(([tabela, linhas], i) => [
    codificar(`${i > 0 ? '},' : ''}"${tabela}":{"completa":`),
    linhas,
  ]);
  return [codificar(`${comum},"hashes":`), hashes, codificar(',"tabelas":{'), ...partes, codificar('}}}')];
}

function escrever({ comum, tabelas }: CatalogoMontado): CatalogoPronto {
  return {
    versao: comum.versao,
    comum: JSON.stringify(comum).slice(0, -1),
    hashes: codificar(JSON.stringify(todosOsHashes(tabelas))),
    tabelas: [...tabelas].map(([tabela, { linhas }]) => [tabela, codificar(`[${linhas}]`)]),
  };
}

function todosOsHashes(tabelas: CatalogoMontado['tabelas']) {
  const existentes = [...tabelas].filter(([, { hashes }]) => hashes !== null);
  return Object.fromEntries(existentes.map(([tabela, { hashes }]) => [tabela, hashes]));
}

function escreverDelta({ comum, tabelas }: CatalogoMontado, conhecidas: Record<string, unknown>): string {
  const mudancas = [...tabelas].flatMap(([tabela, montada]) => {
    const mudanca = mudancaDaTabela(montada, conhecidas[tabela]);
    return mudanca ? `"${tabela}":${mudanca}` : [];
  });
  const inicio = JSON.stringify({ ...comum, hashes: todosOsHashes(tabelas) }).slice(0, -1);
  return `${inicio},"tabelas":{${mudancas}}}`;
}

function mudancaDaTabela({ ids, linhas, hashes }: TabelaMontada, conhecida: unknown): string | null {
  const inteira = `{"completa":[${linhas}]}`;
  if (!hashes) return inteira;
  const sabidas = comoRegistro(conhecida);
  if (!ids) return sabidas[CHAVE_HASH_TABELA] === hashes[CHAVE_HASH_TABELA] ? null : inteira;
  if (!conhecida) return inteira;
  const alteradas = linhas.filter((_, i) => sabidas[ids[i]!] !== hashes[ids[i]!]);
  const removidas = Object.keys(sabidas).filter(id => !Object.hasOwn(hashes, id));
  if (alteradas.length === 0 && removidas.length === 0) return null;
  return `{"alteradas":[${alteradas}],"removidas":${JSON.stringify(removidas)}}`;
}
