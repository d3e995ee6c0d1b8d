import { createHash } from 'node:crypto';
import type { Banco } from '../../../dados/conexao';
import { lerConfiguracao } from '../../../dados/configuracao';
import { lerLojaDoDav } from '../../documentos/loja-impressa';
import {
  CHAVE_HASH_TABELA,
  CONFIGS_DO_BALCAO,
  TABELAS_DO_BALCAO,
  type TabelaDoBalcao,
} from '../../loja-rede/balcao/catalogo';
import { lerRevisoesTabelasCatalogo, lerVersaoCatalogo } from './versao';

/** Empty, they say something too: no colour of the back office any more. */
const CONFIGS_QUE_DESCEM_VAZIAS = ['corRetaguarda'];
/** Most of a catalogue's size, and of no use where no note is issued. */
const COLUNAS_QUE_O_BALCAO_NAO_RECEBE: Partial<Record<TabelaDoBalcao, string[]>> = {
  produto: ['fiscal_snapshot_json'],
};

export interface QuemServe {
  organizacaoId: string;
  terminalId: string;
  nome: string;
}

/** Rows stay as the text in which they travel: it is what gets hashed, sent and kept. */
export interface TabelaMontada {
  /** Changes whenever something in the table may have. */
  assinatura: string;
  /** Null where rows have no key of their own. */
  ids: string[] | null;
  linhas: string[];
  /** Null for a table that this database lacks. */
  hashes: Record<string, string> | null;
}

export interface CatalogoMontado {
  comum: {
    versao: string;
    organizacaoId: string;
    terminalServidorId: string;
    servidor: string;
    config: Record<string, string>;
  };
  tabelas: Map<TabelaDoBalcao, TabelaMontada>;
}

/** The catalogue of one instant, with what did not change since the one before. */
export function montarCatalogo(
  banco: Banco,
  quem: QuemServe,
  anterior: CatalogoMontado | null,
): CatalogoMontado {
  return banco.transaction(() => {
    const versao = lerVersaoCatalogo(banco);
    if (anterior?.comum.versao === versao) return anterior;
    const revisoes = lerRevisoesTabelasCatalogo(banco);
    const assinar = (tabela: TabelaDoBalcao) =>
      // A customer's balance includes sales on credit that have not gone up yet.
      (tabela === 'cliente' ? [tabela, 'venda', 'venda_pagamento'] : [tabela])
        .map(nome => revisoes[nome] ?? 0)
        .join(':');
    const tabelas = TABELAS_DO_BALCAO.map((tabela): [TabelaDoBalcao, TabelaMontada] => {
      const assinatura = assinar(tabela);
      const antes = anterior?.tabelas.get(tabela);
      return [tabela, antes?.assinatura === assinatura ? antes : montarTabela(banco, tabela, assinatura)];
    });
    const { organizacaoId, terminalId: terminalServidorId, nome: servidor } = quem;
    return {
      comum: { versao, organizacaoId, terminalServidorId, servidor, config: lerConfigs(banco) },
      tabelas: new Map(tabelas),
    };
  })();
}

function montarTabela(banco: Banco, tabela: TabelaDoBalcao, assinatura: string): TabelaMontada {
  const fora = COLUNAS_QUE_O_BALCAO_NAO_RECEBE[tabela] ?? [];
  const colunas = banco.prepare('SELECT name, pk FROM pragma_table_info(?)').all(tabela) as {
    name: string;
    pk: number;
  }[];
  const linhas: string[] = [];
  if (colunas.length === 0) return { assinatura, ids: null, linhas, hashes: null };
  const chaves = colunas.filter(({ pk }) => pk > 0).map(({ name }) => name);
  const ids: string[] | null = chaves.length === 1 && chaves[0] === 'id' ? [] : null;
  const nomes = colunas.filter(({ name }) => !fora.includes(name)).map(({ name }) => `"${name}"`);
  const saldos = tabela === 'cliente' ? saldosPorSubir(banco) : null;
  const lidas = banco.prepare(`SELECT ${nomes} FROM ${tabela} ORDER BY rowid`).iterate();
  for (const linha of lidas as Iterable<Record<string, unknown>>) {
    const saldo = saldos?.get(String(linha.id));
    if (saldo) linha.saldo_devedor_centavos = Number(linha.saldo_devedor_centavos ?? 0) + saldo;
    linhas.push(JSON.stringify(linha));
    ids?.push(String(linha.id));
  }
  const hashes = ids
    ? Object.fromEntries(ids.map((id, i) => [id, hash(linhas[i]!)]))
    : { [CHAVE_HASH_TABELA]: hash(`[${linhas}]`) };
  return { assinatura, ids, linhas, hashes };
}

function hash(texto: string): string {
  return createHash('sha1').update(texto).digest('hex').slice(0, 12);
}

function saldosPorSubir(banco: Banco): Map<string, number> {
  const linhas = banco
    .prepare(
      `SELECT venda.cliente_id, sum(venda_pagamento.valor_centavos)
       FROM venda JOIN venda_pagamento ON venda_pagamento.venda_id = venda.id
       WHERE venda.status = 'FINALIZADA' AND venda.sincronizada_em IS NULL AND venda.cliente_id IS NOT NULL
         AND venda_pagamento.tipo = 'PRAZO'
       GROUP BY venda.cliente_id`,
    )
    .raw()
    .all() as [string, number][];
  return new Map(linhas);
}

function lerConfigs(banco: Banco): Record<string, string> {
  const config: Record<string, string> = {};
  for (const chave of CONFIGS_DO_BALCAO) {
    const valor = lerConfiguracao(banco, chave, '');
    if (valor !== '' || CONFIGS_QUE_DESCEM_VAZIAS.includes(chave)) config[chave] = valor;
  }
  // A counter has no fiscal package to read its shop's papers from.
  const loja = lerLojaDoDav(banco);
  if (loja?.cnpj) config.lojaDoDav = JSON.stringify(loja);
  return config;
}
