/*
 * Puts together what the connection screen shows: whose terminal this is, whether it is in
 * contact, when it last synchronised and what prevents a switch. The caller supplies the live
 * state, and the rest is read from the database. The edition picks one of two readers with the
 * same fields, one for a counter linked to a store server and one for a register that talks to the
 * back office.
 */
import type { DadosConexaoLoja, EstadoBalcaoLoja, StatusSincronizacao } from '../../../../compartilhado/api';
import type { Edicao } from '../../../../compartilhado/edicao';
import { type Banco, preparar } from '../../../dados/conexao';
import { lerConfiguracao } from '../../../dados/configuracao';
import { lerIdentidade } from '../../identidade/identidade';
import { listarFiscais } from '../../liberacao/fiscais';
import { lerConfigRede, semEsquema } from '../configuracao';
import { lerInicializacaoServidor } from '../inicio-com-windows';
import { impedimentosDaTroca } from './troca-de-loja';

/**
 * What the database cannot tell and the running program has to pass in.
 */
export interface SituacaoDaConexao {
  edicao: Edicao;
  vendaEmAndamento: boolean;
  sync: Pick<
    StatusSincronizacao,
    'online' | 'ultimoErro' | 'ultimoSucessoEm' | 'ultimaDescidaEm' | 'ultimaSubidaEm'
  >;
  /** Of a linked counter, which talks to its store server alone. */
  balcao: EstadoBalcaoLoja | null;
}

/** Whose terminal this is, as the store-connection screen shows it. */
export function lerConexaoLoja(banco: Banco, situacao: SituacaoDaConexao): DadosConexaoLoja {
  const { edicao, vendaEmAndamento } = situacao;
  const comum = {
    ...lerInicializacaoServidor(banco),
    edicao,
    temFiscal: listarFiscais(banco).length > 0,
  };
  // A counter gets an empty list even during a sale, since the obstacles are worked out for the
  // other edition only.
  return edicao === 'BALCAO'
    ? { ...comum, ...doBalcao(banco, situacao), impedimentos: [] }
    : {
        ...comum,
        ...doCaixa(banco, situacao),
        impedimentos: impedimentosDaTroca(banco, { vendaEmAndamento }),
      };
}

/**
 * With balcao null it reports OFFLINE and falls back to stored values. The || also skips empty
 * strings, so a blank server name gives way to the identity's store name.
 */
function doBalcao(banco: Banco, { balcao }: SituacaoDaConexao) {
  const identidade = lerIdentidade(banco);
  const conectado = balcao?.conectado === true;
  return {
    empresa: null,
    cnpj: null,
    loja: balcao?.servidor || identidade?.nomeLoja || null,
    terminal: identidade?.nomeTerminal ?? balcao?.nome ?? '',
    ...estadoDoContato(conectado, balcao?.erro, 'o caixa do balcão'),
    ultimaSincronizacaoEm:
      balcao?.ultimaCargaEm ?? (lerConfiguracao(banco, 'balcaoUltimaCargaEm', '') || null),
    endereco: balcao?.endereco || semEsquema(lerConfigRede(banco).enderecoServidor),
  };
}

/**
 * For the last sync the first time present wins, in the order listed. The times are not compared
 * with each other.
 */
function doCaixa(banco: Banco, { sync }: SituacaoDaConexao) {
  const identidade = lerIdentidade(banco);
  return {
    empresa: identidade?.nomeOrganizacao ?? null,
    cnpj: identidade?.cnpjOrganizacao ?? null,
    loja: identidade?.nomeLoja ?? null,
    terminal: identidade?.nomeTerminal ?? '',
    ...estadoDoContato(sync.online, sync.ultimoErro, 'a retaguarda'),
    ultimaSincronizacaoEm:
      sync.ultimoSucessoEm ??
      sync.ultimaDescidaEm ??
      sync.ultimaSubidaEm ??
      ultimoSucessoNoLog(banco) ??
      identidade?.ultimaConferenciaEm ??
      null,
    endereco: semEsquema(identidade?.urlRetaguarda ?? ''),
  };
}

/**
 * Without a recorded error, being offline is worded as no contact yet since the program opened.
 */
function estadoDoContato(conectado: boolean, erro: string | null | undefined, comQuem: string) {
  return conectado
    ? ({ status: 'CONECTADO', detalheStatus: null } as const)
    : ({
        status: 'OFFLINE',
        detalheStatus: erro ?? `Ainda sem contato com ${comQuem} desde que o programa abriu.`,
      } as const);
}

/**
 * An aggregate without GROUP BY yields one row even from an empty table, hence the non-null
 * assertion. With no successful entry, em is null and the caller moves on to its next source.
 */
function ultimoSucessoNoLog(banco: Banco): string | null {
  return preparar<{ em: string | null }>(
    banco,
    'SELECT max(executada_em) AS em FROM log_sincronizacao WHERE sucesso = 1',
  ).get()!.em;
}
