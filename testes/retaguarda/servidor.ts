import { createServer, type IncomingHttpHeaders, type IncomingMessage } from 'node:http';
import type { AddressInfo } from 'node:net';
import { setTimeout as esperar } from 'node:timers/promises';
import { Bytes, Fluxo } from './respostas';

export interface TerminalPareado {
  organizacaoId: string;
  terminalId: string;
  dispositivoId: string;
}

export interface Pedido {
  /** Empty on the routes that need none. */
  token: string;
  /** Whose token it is; nobody's on the routes that need none. */
  terminal: TerminalPareado | null;
  corpo: Record<string, unknown>;
  /** What stood in the place of each `:name` of the route, and what followed the question mark. */
  parametros: Record<string, string>;
}

/**
 * What a route answers goes out as JSON, unless it is `Bytes` or a `Fluxo`. Named by "METHOD /path", where `:name` stands for one piece of the path. An endpoint that answers several questions
 * has one entry for each value of `acao` in its body: "POST /api/pdv/pedidos/situacao#contasTesouraria".
 */
export type Rotas = Record<string, (pedido: Pedido) => unknown>;

/** Endpoints that belong together, with the state behind them. */
export interface Familia {
  rotas: Rotas;
  /** Routes that work before a terminal is paired. */
  abertas?: string[];
  /** What somebody at the keyboard can make the back office do; each answers what to show. */
  comandos?: Record<string, (argumento: string) => string>;
}

/** Thrown by a route to answer with this status. */
export class Recusa extends Error {
  constructor(
    readonly status: number,
    erro: string,
    readonly corpo: Record<string, unknown> = {},
  ) {
    super(erro);
  }
}

export interface Falha {
  /** Beginning of "METHOD /path"; absent meets every call. */
  rota?: string;
  atrasoMs?: number;
  /** Comes between doing what was asked and answering; a promise holds the answer back. */
  antesDeResponder?: () => unknown;
  /** Answers this without doing anything. A body that is text goes out as it is. */
  recusar?: { status: number; corpo?: unknown; cabecalhos?: Record<string, string> };
  /** What was asked is done, and the answer never arrives. */
  perderResposta?: boolean;
  /** What the answer's "Date" says, in place of this computer's time. */
  data?: Date;
  /** How many calls it meets; absent means every one until `semFalhas`. */
  vezes?: number;
}

export interface Chamada {
  rota: string;
  token: string;
  corpo: unknown;
}

export interface ServidorRetaguarda {
  url: string;
  /** Every call that arrived, oldest first. */
  chamadas: Chamada[];
  falhar(falha: Falha): void;
  semFalhas(): void;
  fechar(): Promise<void>;
}

interface RotaPronta {
  forma: RegExp;
  acao: string | undefined;
  aberta: boolean;
  tratar: (pedido: Pedido) => unknown;
}

export async function iniciarServidor(
  familias: Familia[],
  aceitar: (token: string, cabecalhos: IncomingHttpHeaders) => TerminalPareado | null,
  porta: number,
): Promise<ServidorRetaguarda> {
  const rotas = familias.flatMap(familia => prepararRotas(familia));
  const chamadas: Chamada[] = [];
  let falhas: Falha[] = [];

  const falhaDe = (rota: string): Falha => {
    const falha = falhas.find(({ rota: inicio = '' }) => rota.startsWith(inicio));
    if (falha?.vezes !== undefined && --falha.vezes <= 0) falhas = falhas.filter(outra => outra !== falha);
    return falha ?? {};
  };

  const atender = (
    rota: string,
    busca: URLSearchParams,
    cabecalhos: IncomingHttpHeaders,
    token: string,
    corpo: unknown,
  ): unknown => {
    const registro = typeof corpo === 'object' && corpo !== null ? (corpo as Record<string, unknown>) : {};
    const achada = rotas.find(({ forma, acao }) => forma.test(rota) && (!acao || acao === registro.acao));
    if (!achada) throw new Recusa(404, `Nada atende ${rota} nesta retaguarda.`);
    const terminal = achada.aberta ? null : aceitar(token, cabecalhos);
    const parametros = { ...Object.fromEntries(busca), ...achada.forma.exec(rota)?.groups };
    return achada.tratar({ token, terminal, corpo: registro, parametros });
  };

  const servidor = createServer(async (requisicao, resposta) => {
    const { pathname, searchParams } = new URL(requisicao.url ?? '/', 'http://local');
    const rota = `${requisicao.method} ${pathname}`;
    const token = requisicao.headers.authorization?.replace(/^Bearer /, '') ?? '';
    const recebido = await lerCorpo(requisicao).catch(() => null);
    // Whoever asked hung up in the middle of it.
    if (recebido === null) return;
    const corpo = comoJson(recebido);
    chamadas.push({ rota, token, corpo });
    const { atrasoMs, antesDeResponder, recusar, perderResposta, data } = falhaDe(rota);

    let status = recusar?.status ?? 200;
    let dados = recusar?.corpo;
    if (!recusar) {
      try {
        dados = atender(rota, searchParams, requisicao.headers, token, corpo);
      } catch (erro) {
        status = erro instanceof Recusa ? erro.status : 500;
        dados = { erro: String((erro as Error).message), ...(erro instanceof Recusa && erro.corpo) };
      }
    }
    if (atrasoMs) await esperar(atrasoMs, undefined, { ref: false });
    await antesDeResponder?.();
    if (perderResposta) return requisicao.socket.destroy();
    if (data) resposta.setHeader('Date', data.toUTCString());
    if (dados instanceof Bytes || dados instanceof Fluxo) return dados.responder(resposta);
    resposta.writeHead(status, { 'Content-Type': 'application/json', ...recusar?.cabecalhos });
    resposta.end(typeof dados === 'string' ? dados : JSON.stringify(dados ?? {}));
  });
  await new Promise<void>((pronto, falhou) => {
    servidor.once('error', falhou).listen(porta, '127.0.0.1', pronto);
  });

  return {
    url: `http://127.0.0.1:${(servidor.address() as AddressInfo).port}`,
    chamadas,
    falhar: falha => {
      falhas = [{ ...falha }, ...falhas];
    },
    semFalhas: () => {
      falhas = [];
    },
    fechar: () =>
      new Promise(pronto => {
        servidor.close(() => pronto());
        servidor.closeAllConnections();
      }),
  };
}

function prepararRotas({ rotas, abertas = [] }: Familia): RotaPronta[] {
  return Object.entries(rotas).map(([nome, tratar]) => {
    const [caminho = '', acao] = nome.split('#');
    const forma = new RegExp(`^${caminho.replace(/:(\w+)/g, '(?<$1>[^/]+)')}$`);
    return { forma, acao, aberta: abertas.includes(nome), tratar };
  });
}

async function lerCorpo(requisicao: IncomingMessage): Promise<string> {
  const partes: Buffer[] = [];
  for await (const parte of requisicao) partes.push(parte);
  return Buffer.concat(partes).toString('utf8');
}

function comoJson(texto: string): unknown {
  try {
    return JSON.parse(texto);
  } catch {
    return null;
  }
}
