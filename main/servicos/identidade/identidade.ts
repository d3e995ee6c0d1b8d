/*
 * Keeps the identity of this terminal in the database, as the one row with id 1 of
 * identidade_terminal plus a few configuration keys. lerIdentidade joins both sources into one
 * record and deciphers the token; gravarIdentidade takes such a record apart again inside a single
 * transaction and brings the terminal table in line. guardarToken and abrirToken are the two
 * halves of the token cipher and must agree on prefix and key. paraUi narrows the record for the
 * window, and foiPareadoDeNovo lets a slow caller find out that its record is out of date before
 * it writes.
 */
import type { IdentidadeUi, OrigemIdentidade } from '../../../compartilhado/api';
import { type Banco, emTransacao } from '../../dados/conexao';
import {
  elevarContador,
  elevarNumeracaoPedido,
  gravarConfiguracao,
  lerConfiguracao,
} from '../../dados/configuracao';
import { CifraLocal } from '../../util/cofre';
import { agoraIso } from '../../util/identificadores';
import { urlSugerida } from '../ligacao-retaguarda/identidade-ambiente';

export interface IdentidadeTerminal extends IdentidadeUi {
  /**
   * Lives in the configuration, not in the identity row, so lerIdentidade and gravarIdentidade
   * each handle it apart; a missing key reads as 0.
   */
  tetoSangriaCentavos: number;
  /** Left out when writing: the stored CNPJ stays as it is. */
  cnpjOrganizacao?: string | null;
  /** Credential of the back-office calls; it never reaches the window or a log. */
  token: string;
  /** Highest numbers that the back office knows of this terminal; they only matter when writing. */
  maiorNumeroVenda?: number;
  maiorNumeroPedido?: number;
}

export class TerminalNaoPareado extends Error {
  override readonly name = 'TerminalNaoPareado';
  constructor() {
    super('Este terminal ainda não foi pareado com a retaguarda');
  }
}

/** Tells an enciphered token from the plain ones that earlier versions stored. */
const PREFIXO_CIFRADO = 'cofre1:';

/**
 * Configuration keys that gravarIdentidade deletes when the terminal or the device changes. A
 * further restoration mark belongs in this list, or a newly paired terminal would keep the mark of
 * the one before it.
 */
const MARCAS_DE_RESTAURACAO = [
  'historicoRestauradoEm',
  'historicoRestauracaoCursor',
  'orcamentosRestauradosEm',
];

/**
 * The raw row, before any conversion. Here token is the text as stored, enciphered or plain, and
 * origem may be any text; only lerIdentidade turns them into usable values.
 */
interface LinhaIdentidade {
  terminal_id: string;
  numero_caixa: number;
  nome_terminal: string;
  serie_nfce: number;
  loja_id: string | null;
  nome_loja: string | null;
  organizacao_id: string;
  nome_organizacao: string | null;
  dispositivo_id: string;
  token: string;
  url_retaguarda: string;
  origem: string;
  pareado_em: string;
  revogado_em: string | null;
  ultima_conferencia_em: string | null;
}

export function lerIdentidade(banco: Banco): IdentidadeTerminal | null {
  const linha = banco.prepare('SELECT * FROM identidade_terminal WHERE id = 1').get() as
    | LinhaIdentidade
    | undefined;
  if (!linha) return null;
  // The two highest numbers are left out on purpose of this record: they are never read back, so
  // saving it again does not touch the numbering.
  return {
    terminalId: linha.terminal_id,
    numeroCaixa: linha.numero_caixa,
    nomeTerminal: linha.nome_terminal,
    serieNfce: linha.serie_nfce,
    tetoSangriaCentavos: Number(lerConfiguracao(banco, 'tetoSangriaCentavos', '0')),
    lojaId: linha.loja_id,
    nomeLoja: linha.nome_loja,
    organizacaoId: linha.organizacao_id,
    nomeOrganizacao: linha.nome_organizacao,
    cnpjOrganizacao: lerConfiguracao(banco, 'organizacaoCnpj', '') || null,
    dispositivoId: linha.dispositivo_id,
    token: abrirToken(banco, linha.token, linha.dispositivo_id),
    urlRetaguarda: linha.url_retaguarda,
    origem: comoOrigem(linha.origem),
    pareadoEm: linha.pareado_em,
    revogadoEm: linha.revogado_em,
    ultimaConferenciaEm: linha.ultima_conferencia_em,
  };
}

/**
 * Replaces the whole identity, so the caller must pass a complete record and not just the changed
 * fields. ServicoIdentidade.gravar calls this within a transaction of its own, so emTransacao has
 * to go on working when nested.
 */
export function gravarIdentidade(banco: Banco, identidade: IdentidadeTerminal): void {
  const agora = agoraIso();
  emTransacao(banco, () => {
    // Must be read before the INSERT OR REPLACE below, which overwrites the row that this
    // comparison needs. On the first pairing there is no row, and the terminal counts as new.
    const anterior = banco
      .prepare('SELECT terminal_id, dispositivo_id FROM identidade_terminal WHERE id = 1')
      .get() as Pick<LinhaIdentidade, 'terminal_id' | 'dispositivo_id'> | undefined;
    // Both ids have to match. The same terminal paired on another device is new here, while a
    // routine check that only changes the name or the series keeps the restoration marks.
    const mesmoTerminal =
      anterior?.terminal_id === identidade.terminalId && anterior.dispositivo_id === identidade.dispositivoId;
    // A new terminal has a history of its own to bring back, once.
    if (!mesmoTerminal) {
      const apagar = banco.prepare('DELETE FROM configuracao WHERE chave = ?');
      for (const chave of MARCAS_DE_RESTAURACAO) apagar.run(chave);
    }
    // Undefined means that the caller knows no number, as with a record from lerIdentidade. A
    // number of 0, which parearComRetaguarda gives by default, is still passed on.
    if (identidade.maiorNumeroVenda !== undefined)
      elevarContador(banco, 'numero_venda', identidade.maiorNumeroVenda);
    if (identidade.maiorNumeroPedido !== undefined)
      elevarNumeracaoPedido(banco, identidade.maiorNumeroPedido);

    // The fixed id 1 makes a second pairing replace the first instead of adding a row. Token and
    // dispositivo_id go in together, because the device id is part of what deciphers the token.
    banco
      .prepare(
        `INSERT OR REPLACE INTO identidade_terminal
           (id, terminal_id, numero_caixa, nome_terminal, serie_nfce, loja_id, nome_loja, organizacao_id,
            nome_organizacao, dispositivo_id, token, url_retaguarda, origem, pareado_em, revogado_em,
            ultima_conferencia_em)
         VALUES (1, @terminalId, @numeroCaixa, @nomeTerminal, @serieNfce, @lojaId, @nomeLoja, @organizacaoId,
            @nomeOrganizacao, @dispositivoId, @token, @urlRetaguarda, @origem, @pareadoEm, @revogadoEm,
            @ultimaConferenciaEm)`,
      )
      .run({ ...identidade, token: guardarToken(banco, identidade) });
    // An existing terminal keeps its config_json and ativo: '{}' and 1 only serve a row that is
    // inserted for the first time. paraUi supplies the values, so the token is not among them.
    banco
      .prepare(
        `INSERT INTO terminal (id, organizacao_id, nome, serie_nfce, config_json, ativo, atualizado_em)
         VALUES (@terminalId, @organizacaoId, @nomeTerminal, @serieNfce, '{}', 1, @agora)
         ON CONFLICT (id) DO UPDATE SET organizacao_id = excluded.organizacao_id, nome = excluded.nome,
           serie_nfce = excluded.serie_nfce, atualizado_em = excluded.atualizado_em`,
      )
      .run({ ...paraUi(identidade), agora });

    // The fallback also catches NaN, which lerIdentidade yields when the stored text is not a
    // number; without it the text "NaN" would be written back.
    gravarConfiguracao(banco, 'tetoSangriaCentavos', String(identidade.tetoSangriaCentavos || 0));
    gravarConfiguracao(banco, 'terminalId', identidade.terminalId);
    gravarConfiguracao(banco, 'organizacaoId', identidade.organizacaoId);
    // Undefined skips the write, while null clears the stored value and reads back as null.
    if (identidade.cnpjOrganizacao !== undefined)
      gravarConfiguracao(banco, 'organizacaoCnpj', identidade.cnpjOrganizacao ?? '');
    // ServicoIdentidade.gravar may overwrite this key right afterwards with the address given to
    // the current run. The address in the identity row is not affected by that.
    gravarConfiguracao(banco, 'urlRetaguarda', identidade.urlRetaguarda);
  });
}

/** True when the terminal was paired anew since this identity was read. */
export function foiPareadoDeNovo(banco: Banco, { dispositivoId, pareadoEm }: IdentidadeTerminal): boolean {
  const guardada = banco
    .prepare('SELECT dispositivo_id, pareado_em FROM identidade_terminal WHERE id = 1')
    .get() as Pick<LinhaIdentidade, 'dispositivo_id' | 'pareado_em'> | undefined;
  // The pairing time is compared as well, because the same device can be paired twice. A missing
  // row does not count as a new pairing, so the caller may then write its own record.
  return (
    guardada !== undefined && (guardada.dispositivo_id !== dispositivoId || guardada.pareado_em !== pareadoEm)
  );
}

/** The identity as the window receives it: a list of what may leave, never the record itself. */
export function paraUi(identidade: IdentidadeTerminal): IdentidadeUi {
  // IdentidadeTerminal extends IdentidadeUi, so the type checker would accept the record itself
  // here, token included. Hence the copy field by field: a new field reaches the window only when
  // it is added to this list.
  return {
    terminalId: identidade.terminalId,
    numeroCaixa: identidade.numeroCaixa,
    nomeTerminal: identidade.nomeTerminal,
    serieNfce: identidade.serieNfce,
    lojaId: identidade.lojaId,
    nomeLoja: identidade.nomeLoja,
    organizacaoId: identidade.organizacaoId,
    nomeOrganizacao: identidade.nomeOrganizacao,
    dispositivoId: identidade.dispositivoId,
    urlRetaguarda: identidade.urlRetaguarda,
    origem: identidade.origem,
    pareadoEm: identidade.pareadoEm,
    revogadoEm: identidade.revogadoEm,
    ultimaConferenciaEm: identidade.ultimaConferenciaEm,
  };
}

/**
 * Each call takes a new pareadoEm, so two results of this function pass for two different pairings
 * in foiPareadoDeNovo. Keep using the object that was stored.
 */
export function identidadeDeDesenvolvimento(): IdentidadeTerminal {
  return {
    terminalId: 'terminal-desenvolvimento',
    numeroCaixa: 99,
    nomeTerminal: 'CAIXA 99 (DESENVOLVIMENTO)',
    serieNfce: 99,
    tetoSangriaCentavos: 0,
    lojaId: null,
    nomeLoja: 'Loja de desenvolvimento',
    organizacaoId: 'org-demo-mercado',
    nomeOrganizacao: 'Mercado de demonstração',
    dispositivoId: 'dispositivo-desenvolvimento',
    token: '',
    urlRetaguarda: urlSugerida(),
    origem: 'DESENVOLVIMENTO',
    pareadoEm: agoraIso(),
    revogadoEm: null,
    ultimaConferenciaEm: null,
  };
}

/** The stored identity, or the development one, stored first, where it is allowed. */
export function garantirIdentidade(
  banco: Banco,
  permitirDesenvolvimento: boolean,
): IdentidadeTerminal | null {
  const guardada = lerIdentidade(banco);
  // A stored identity wins even where development is allowed, so a paired terminal is not
  // replaced. Null comes back only when nothing is stored and development is not allowed.
  if (guardada || !permitirDesenvolvimento) return guardada;
  const nova = identidadeDeDesenvolvimento();
  gravarIdentidade(banco, nova);
  return nova;
}

/**
 * A text that is not recognised becomes PAREAMENTO, the one origin that ServicoIdentidade checks
 * with the back office, so an unknown value does not exempt a terminal from the check.
 */
function comoOrigem(texto: string): OrigemIdentidade {
  return texto === 'DESENVOLVIMENTO' || texto === 'BALCAO_LOJA' ? texto : 'PAREAMENTO';
}

/**
 * The key depends on the database name and the device id, the same pair that abrirToken uses. An
 * empty token is stored as it is, without the prefix.
 */
function guardarToken(banco: Banco, { token, dispositivoId }: IdentidadeTerminal): string {
  return token && PREFIXO_CIFRADO + new CifraLocal(banco.name, dispositivoId).cifrarTexto(token);
}

/** A token that does not decipher counts as absent: the terminal goes on selling and asks to be paired. */
function abrirToken(banco: Banco, guardado: string, dispositivoId: string): string {
  // A plain token is returned unchanged and stays plain in the database until the next
  // gravarIdentidade, which writes it enciphered.
  if (!guardado.startsWith(PREFIXO_CIFRADO)) return guardado;
  // Outside the try: a key file that cannot be read just now must not pass for a lost token.
  const cifra = new CifraLocal(banco.name, dispositivoId);
  try {
    // Only what follows the prefix was enciphered: from "cofre1:abc" the first 7 characters go and
    // "abc" is deciphered.
    return cifra.decifrarTexto(guardado.slice(PREFIXO_CIFRADO.length));
  } catch {
    return '';
  }
}
