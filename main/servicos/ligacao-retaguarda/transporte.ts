import { ErroTempoEsgotado } from '../../util/tempo-limite';
import { normalizarUrl } from './identidade-ambiente';

/** Far above any batch that the back office sends; an answer without end must not fill the memory. */
const MAIOR_RESPOSTA_BYTES = 32 * 1024 * 1024;
const MAXIMO_DE_DESVIOS = 5;
const DESVIOS = [301, 302, 303, 307, 308];
/** After its battery died a computer starts in some old year, and no secure connection opens any more. */
const DATA_ERRADA = 'A conexão segura com a retaguarda não abriu: confira a data e a hora do Windows.';

const SEM_CONEXAO = 'Sem conexão com a retaguarda.';
const SEM_ENDERECO = 'O endereço da retaguarda não é válido.';
/** What an operator reads when nothing here can reach the office. */
export const SEM_ALCANCE: readonly string[] = [SEM_CONEXAO, SEM_ENDERECO];

/** Of a connection that was never made. */
const SEM_LIGACAO = /^(connect|getaddrinfo|ECONNREFUSED|UND_ERR_CONNECT_TIMEOUT)$|CERT/;

/** These mean "later". */
const ADIADO = [408, 423, 425, 429];

/** What was asked has surely not been done. Any other failure may hide that it was, and only its answer got lost. */
export class ErroSemEfeito extends Error {
  constructor(
    mensagem: string,
    /** Of the answer that refused it; null when the request never left. */
    readonly status: number | null = null,
    opcoes?: ErrorOptions,
  ) {
    super(mensagem, opcoes);
  }

  /** Nobody has decided about it: an earlier try may have been accepted, and the next one may be. */
  get semDecisao(): boolean {
    return this.status === null || ADIADO.includes(this.status);
  }
}

export interface PedidoRetaguarda {
  urlBase: string;
  /** Follows the base address immediately, as in "/api/pdv/terminal". */
  rota: string;
  /** GET, or POST where there is a body. */
  metodo?: 'GET' | 'POST' | 'DELETE';
  /** Absent or empty sends no credential. */
  token?: string;
  /** Sent as JSON. */
  corpo?: unknown;
  cabecalhos?: Record<string, string>;
  /** For answers that no other address may give or see: a redirect then is the answer. */
  semDesvios?: boolean;
  /** An answer from another server counts as none; on its own server it may still point elsewhere. */
  soDoMesmoServidor?: boolean;
}

export interface LimitesDoPedido {
  /** Covers the whole exchange, down to the last byte of the answer. */
  tempoLimiteMs: number;
  maiorRespostaBytes?: number;
  /** Breaks it off earlier. */
  sinal?: AbortSignal;
}

export interface RespostaRetaguarda {
  status: number;
  /** True from 200 to 299. */
  ok: boolean;
  cabecalhos: Headers;
  bytes: Buffer;
  /** The body as JSON, or null when it is not. */
  dados: unknown;
}

/**
 * One exchange with the back office, or with the store server, whatever its status. It fails when no whole answer
 * came, when the address is none, and when the answer points to another server that must not get what was sent.
 */
export async function pedirRetaguarda(
  pedido: PedidoRetaguarda & LimitesDoPedido,
): Promise<RespostaRetaguarda> {
  const limite = AbortSignal.timeout(pedido.tempoLimiteMs);
  const sinal = pedido.sinal ? AbortSignal.any([pedido.sinal, limite]) : limite;
  const resposta = await abrirResposta(pedido, sinal);
  const bytes = await comFalhaClara(lerBytes(resposta, pedido.maiorRespostaBytes ?? MAIOR_RESPOSTA_BYTES));
  const { status, ok, headers: cabecalhos } = resposta;
  return {
    status,
    ok,
    cabecalhos,
    bytes,
    get dados() {
      return comoJson(bytes.toString('utf8'));
    },
  };
}

/**
 * The answer with its body still to be read piece by piece, for streams that last. Neither token nor body ever
 * reaches a server that nobody entered here, wherever an answer points.
 */
export async function abrirResposta(pedido: PedidoRetaguarda, sinal: AbortSignal): Promise<Response> {
  const { urlBase, rota, corpo, token, cabecalhos } = pedido;
  const comCorpo = corpo !== undefined;
  const opcoes = {
    method: pedido.metodo ?? (comCorpo ? 'POST' : 'GET'),
    headers: {
      Accept: 'application/json',
      ...(comCorpo && { 'Content-Type': 'application/json' }),
      ...cabecalhos,
      ...(token && { Authorization: `Bearer ${token}` }),
    },
    ...(comCorpo && { body: JSON.stringify(corpo) }),
    redirect: 'manual',
    signal: sinal,
  } satisfies RequestInit;

  let url = new URL(enderecoDaRetaguarda(urlBase) + rota);
  for (let desvios = 0; ; desvios++) {
    const resposta = await comFalhaClara(fetch(url, opcoes));
    const destino =
      !pedido.semDesvios && DESVIOS.includes(resposta.status) && resposta.headers.get('location');
    if (!destino || desvios === MAXIMO_DE_DESVIOS) return resposta;
    await resposta.body?.cancel();
    const proxima = new URL(destino, url);
    if (!mesmoServidor(url, proxima)) {
      if (opcoes.method !== 'GET' || pedido.soDoMesmoServidor) {
        throw new Error(
          `A retaguarda mandou para outro endereço (${proxima.host}). Confira o endereço dela.`,
        );
      }
      opcoes.headers = { Accept: opcoes.headers.Accept };
    }
    url = proxima;
  }
}

/** Without a scheme an address means HTTPS; one that was entered with "http://" keeps working. */
export function enderecoDaRetaguarda(urlBase: string): string {
  const endereco = normalizarUrl(urlBase);
  if (!URL.canParse(endereco)) throw new ErroSemEfeito(SEM_ENDERECO);
  return endereco;
}

/** The way from HTTP to HTTPS stays on the server; the way back would show the token to the whole network. */
function mesmoServidor(de: URL, para: URL): boolean {
  return (
    para.origin === de.origin ||
    (para.hostname === de.hostname && de.protocol === 'http:' && para.protocol === 'https:')
  );
}

async function lerBytes({ body }: Response, maximo: number): Promise<Buffer> {
  const partes: Uint8Array[] = [];
  let total = 0;
  // Leaving the loop ends the connection too.
  for await (const parte of body ?? []) {
    total += parte.byteLength;
    if (total > maximo) throw new RespostaGrandeDemais();
    partes.push(parte);
  }
  return Buffer.concat(partes);
}

class RespostaGrandeDemais extends Error {
  override readonly message = 'A retaguarda mandou uma resposta grande demais.';
}

/** Texts for the operator; what the network itself said stays as the cause. */
async function comFalhaClara<T>(trabalho: Promise<T>): Promise<T> {
  try {
    return await trabalho;
  } catch (erro) {
    if (erro instanceof RespostaGrandeDemais) throw erro;
    if ((erro as Error).name === 'TimeoutError') {
      throw new ErroTempoEsgotado('A retaguarda não respondeu a tempo.');
    }
    const { code, syscall, errors } = Object(Object(erro).cause);
    if (/^CERT_(NOT_YET_VALID|HAS_EXPIRED)$/.test(code)) {
      throw new ErroSemEfeito(DATA_ERRADA, null, { cause: erro });
    }
    // A server with several addresses fails with one error for each, all of them of the connection.
    throw errors || [code, syscall].some(sinal => SEM_LIGACAO.test(sinal))
      ? new ErroSemEfeito(SEM_CONEXAO, null, { cause: erro })
      : new Error(SEM_CONEXAO, { cause: erro });
  }
}

function comoJson(texto: string): unknown {
  try {
    return JSON.parse(texto);
  } catch {
    return null;
  }
}
