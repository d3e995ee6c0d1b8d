/*
 * Talks to the back office about who this terminal is: one request trades a pairing code for an
 * identity, the other checks an identity that exists. Both go through chamar, and both treat the
 * answer as unknown data that texto, inteiro, cnpjEmDigitos and cor turn into a usable value or a
 * missing one. Network failures and refusals come back as results with a message for the operator,
 * not as exceptions. Nothing is stored here: the caller has to save the new identity or apply the
 * changes.
 */
import type { Resposta } from '../../../compartilhado/api';
import { agoraIso } from '../../util/identificadores';
import { comoRegistro } from '../../util/leitura';
import {
  apelidoDoDispositivo,
  descricaoDoSistema,
  normalizarUrl,
} from '../ligacao-retaguarda/identidade-ambiente';
import { pedirRetaguarda } from '../ligacao-retaguarda/transporte';
import type { IdentidadeTerminal } from './identidade';

/**
 * Covers both requests, as chamar passes it on: after 15 seconds without an answer the back office
 * counts as unreachable.
 */
const TEMPO_LIMITE_MS = 15_000;
const MAXIMO_MINUTOS_DE_INATIVIDADE = 120;

export const MENSAGEM_REVOGADO =
  'Este caixa foi revogado na retaguarda e não pode mais vender. Procure o responsável pela loja para liberar o terminal de novo ou gerar um novo código de pareamento.';

/**
 * What a check may change. The ids, the token, the address and the origin are left out, so a check
 * can rename a terminal but not turn it into another; that takes a new pairing.
 */
type Atualizacao = Partial<
  Pick<
    IdentidadeTerminal,
    | 'numeroCaixa'
    | 'serieNfce'
    | 'nomeTerminal'
    | 'nomeLoja'
    | 'nomeOrganizacao'
    | 'cnpjOrganizacao'
    | 'tetoSangriaCentavos'
  >
>;

export interface ResultadoConferencia {
  /**
   * ServicoIdentidade blocks on REVOGADO and TOKEN_INVALIDO, once no sale is open. INACESSIVEL
   * leaves the stored identity as it was.
   */
  situacao: 'OK' | 'REVOGADO' | 'TOKEN_INVALIDO' | 'INACESSIVEL';
  detalhe: string;
  /** What the back office may have changed since; only with "OK". */
  atualizacao: Atualizacao | null;
  /** Null switches the brand colour off; absent leaves it. */
  corRetaguarda?: string | null;
  /**
   * Between 0 and 120. Absent when the answer holds no readable number, and the stored setting
   * then stays.
   */
  bloqueioInatividadeMinutos?: number;
}

/** Trades a code that serves once for an identity. It writes nothing: the code is used up all the same. */
export async function parearComRetaguarda(entrada: {
  urlRetaguarda: string;
  codigo: string;
}): Promise<Resposta<IdentidadeTerminal>> {
  const urlRetaguarda = normalizarUrl(entrada.urlRetaguarda);
  // Codes are sent in upper case, so an operator may type them either way.
  const codigo = entrada.codigo.trim().toUpperCase();
  if (!urlRetaguarda) return recusar('Informe o endereço da retaguarda.');
  if (!codigo) return recusar('Informe o código de pareamento gerado na retaguarda.');
  let resposta: RespostaDaChamada;
  try {
    resposta = await chamar(`${urlRetaguarda}/api/pdv/parear`, {
      metodo: 'POST',
      corpo: { codigo, apelidoDispositivo: apelidoDoDispositivo(), sistema: descricaoDoSistema() },
    });
  } catch (erro) {
    return recusar(textoDaRede(erro));
  }
  const { status } = resposta;
  const dados = comoRegistro(resposta.dados);
  if (!teveSucesso(status)) {
    // The reason given by the back office goes first; this text appears only when the body has no
    // usable erro.
    const padrao = `A retaguarda recusou o pareamento (código ${status}). Gere um código novo e tente outra vez.`;
    return recusar(texto(dados.erro) ?? padrao);
  }
  const numeroCaixa = inteiro(dados.numeroCaixa);
  const terminalId = texto(dados.terminalId);
  const nomeTerminal = texto(dados.nomeTerminal);
  const organizacaoId = texto(dados.organizacaoId);
  const dispositivoId = texto(dados.dispositivoId);
  const token = texto(dados.token);
  // These six have no sensible default, so one missing value refuses the whole answer. The till
  // number is compared with undefined because 0 would be a valid number.
  if (
    numeroCaixa === undefined ||
    !terminalId ||
    !nomeTerminal ||
    !organizacaoId ||
    !dispositivoId ||
    !token
  ) {
    return recusar(
      'A retaguarda respondeu sem os dados do caixa. Avise o suporte antes de usar este terminal.',
    );
  }
  // One instant for both times. foiPareadoDeNovo later compares pareadoEm to tell this pairing
  // from another one of the same device.
  const agora = agoraIso();
  // The optional fields get their defaults here: the series takes the till number, the amounts and
  // highest numbers take 0, and the rest become null.
  return {
    ok: true,
    dados: {
      terminalId,
      numeroCaixa,
      nomeTerminal,
      serieNfce: inteiro(dados.serieNfce) ?? numeroCaixa,
      tetoSangriaCentavos: inteiro(dados.tetoSangriaCentavos) ?? 0,
      lojaId: texto(dados.lojaId) ?? null,
      nomeLoja: texto(dados.nomeLoja) ?? null,
      organizacaoId,
      nomeOrganizacao: texto(dados.nomeOrganizacao) ?? null,
      cnpjOrganizacao: cnpjEmDigitos(dados.cnpjOrganizacao) ?? null,
      dispositivoId,
      token,
      urlRetaguarda,
      origem: 'PAREAMENTO',
      pareadoEm: agora,
      revogadoEm: null,
      ultimaConferenciaEm: agora,
      maiorNumeroVenda: inteiro(dados.maiorNumeroVenda) ?? 0,
      maiorNumeroPedido: inteiro(dados.maiorNumeroPedido) ?? 0,
    },
  };
}

/** Asks whether this terminal still is who it is. Only a clear no counts as one: a store without internet sells on. */
export async function conferirNaRetaguarda(
  urlRetaguarda: string,
  token: string,
): Promise<ResultadoConferencia> {
  const urlBase = normalizarUrl(urlRetaguarda);
  // Without an address or a token no request goes out, and the result is INACESSIVEL rather than a
  // verdict, so the terminal is not blocked for it.
  if (!urlBase || !token) return inacessivel('Sem endereço ou sem token para conferir.');
  let resposta: RespostaDaChamada;
  try {
    resposta = await chamar(`${urlBase}/api/pdv/terminal`, { metodo: 'GET', token });
  } catch (erro) {
    return inacessivel(textoDaRede(erro));
  }
  const { status } = resposta;
  const dados = comoRegistro(resposta.dados);
  const erro = texto(dados.erro);
  // A bare 403 may come from something other than a revocation, so the body has to say so with the
  // boolean true. Any other 403 falls through to INACESSIVEL.
  if (status === 403 && dados.revogado === true) {
    return { situacao: 'REVOGADO', detalhe: erro ?? MENSAGEM_REVOGADO, atualizacao: null };
  }
  // Here the status is enough, whatever the body says.
  if (status === 401) {
    const detalhe = erro ?? 'A retaguarda não reconheceu mais este terminal. Será preciso parear de novo.';
    return { situacao: 'TOKEN_INVALIDO', detalhe, atualizacao: null };
  }
  if (!teveSucesso(status)) return inacessivel(erro ?? `A retaguarda respondeu ${status}.`);
  const minutos = inteiro(comoRegistro(dados.seguranca).bloqueioInatividadeMinutos);
  // A missing tema leaves the colour key out and the stored colour stays. A tema without a valid
  // colour gives null, which clears it. The minutes are clamped: 500 becomes 120 and -3 becomes 0.
  return {
    situacao: 'OK',
    detalhe: 'Identidade confirmada pela retaguarda.',
    atualizacao: soPresentes({
      numeroCaixa: inteiro(dados.numeroCaixa),
      serieNfce: inteiro(dados.serieNfce),
      nomeTerminal: texto(dados.nomeTerminal),
      nomeLoja: texto(dados.nomeLoja),
      nomeOrganizacao: texto(dados.nomeOrganizacao),
      cnpjOrganizacao: cnpjEmDigitos(dados.cnpjOrganizacao),
      tetoSangriaCentavos: inteiro(dados.tetoSangriaCentavos),
    }),
    ...(dados.tema !== undefined && { corRetaguarda: cor(comoRegistro(dados.tema).corMarca) }),
    ...(minutos !== undefined && {
      bloqueioInatividadeMinutos: Math.min(Math.max(minutos, 0), MAXIMO_MINUTOS_DE_INATIVIDADE),
    }),
  };
}

interface RespostaDaChamada {
  status: number;
  dados: unknown;
}

/** It fails when the network does, or past the limit. */
async function chamar(
  url: string,
  opcoes: { metodo: 'GET' | 'POST'; corpo?: object; token?: string },
): Promise<RespostaDaChamada> {
  // The verdict on this terminal must come from its own back office, not from a page that stands in the way.
  const pedido = { ...opcoes, urlBase: url, rota: '', soDoMesmoServidor: true };
  const { status, dados } = await pedirRetaguarda({ ...pedido, tempoLimiteMs: TEMPO_LIMITE_MS });
  return { status, dados };
}

/**
 * Redirects are no success: a 302 ends as a refusal when pairing and as INACESSIVEL in a check.
 */
const teveSucesso = (status: number) => status >= 200 && status <= 299;
const recusar = (erro: string) => ({ ok: false, erro }) as const;
const inacessivel = (detalhe: string): ResultadoConferencia => ({
  situacao: 'INACESSIVEL',
  detalhe,
  atualizacao: null,
});

function textoDaRede(erro: unknown): string {
  const detalhe = `Detalhe técnico: ${motivoDaRede(erro)}`;
  return `Não foi possível falar com a retaguarda. Confira o endereço digitado e a internet da loja. ${detalhe}`;
}

/** What the system itself said stands innermost, such as a name that nobody knows. */
function motivoDaRede(erro: unknown): string {
  // Object() makes an empty object of null or undefined, so that taking the fields apart cannot
  // throw whatever was thrown.
  const { message, code, cause } = Object(erro) as { message?: string; code?: string; cause?: unknown };
  // Goes down the chain of causes first and uses the outer message only when the inner ones say
  // nothing. A "fetch failed" caused by "getaddrinfo ENOTFOUND loja" gives the second text.
  return (cause ? motivoDaRede(cause) : '') || message || code || '';
}

/**
 * ServicoIdentidade copies the result over the identity with Object.assign, which would also copy
 * undefined and wipe good values. Null is kept, as it is a value.
 */
function soPresentes<T extends object>(campos: T): { [C in keyof T]?: Exclude<T[C], undefined> } {
  const presentes = Object.entries(campos).filter(([, valor]) => valor !== undefined);
  return Object.fromEntries(presentes) as { [C in keyof T]?: Exclude<T[C], undefined> };
}

/**
 * Blank text and other types both give undefined, so the callers can put a default after it with
 * ??.
 */
function texto(valor: unknown): string | undefined {
  return typeof valor === 'string' ? valor.trim() || undefined : undefined;
}

/**
 * Accepts a number or a text of digits: '07' gives 7 and 12.9 gives 12, while '1a', '-3' and ''
 * give undefined. A negative number that comes as a number passes, so a caller that needs a range
 * must set it.
 */
function inteiro(valor: unknown): number | undefined {
  if (typeof valor === 'string' && /^\d+$/.test(valor.trim())) return Number(valor);
  return typeof valor === 'number' && Number.isFinite(valor) ? Math.trunc(valor) : undefined;
}

/**
 * Drops the punctuation and then checks the length alone: '11.222.333/0001-81' becomes
 * '11222333000181', while 13 digits give undefined. The check digits are not verified, and a CNPJ
 * sent as a number is not accepted.
 */
function cnpjEmDigitos(valor: unknown): string | undefined {
  const digitos = typeof valor === 'string' ? valor.replace(/\D/g, '') : '';
  return digitos.length === 14 ? digitos : undefined;
}

/**
 * Only the form with six hexadecimal digits passes, in either case and unchanged: '#00aaFF' stays,
 * '#fff' gives null.
 */
function cor(valor: unknown): string | null {
  return typeof valor === 'string' && /^#[\da-f]{6}$/i.test(valor) ? valor : null;
}
