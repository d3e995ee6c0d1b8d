import type { ClientRequest, IncomingMessage } from 'node:http';
import { Agent, request } from 'node:https';
import { createSecureContext, type SecureContext } from 'node:tls';
import type { CredenciaisTls } from '../certificado/tls';
import type { FalhaSefaz } from './provedor';

/** Far above any answer, and far below what would hurt the computer. */
const TAMANHO_MAXIMO = 4 * 1024 * 1024;
/** A byte every few seconds is traffic too, and would hold whoever waits for minutes. */
const LIMITE_MS = 20_000;

export interface Requisicao {
  endereco: string;
  corpo: string;
  cabecalhos: Record<string, string>;
  credenciais: CredenciaisTls;
  /** Trusted for this request beside those of the credentials. */
  raizesExtras: readonly string[];
  /** Without traffic. */
  timeoutMs: number;
  /** Of the whole exchange. */
  limiteMs?: number;
}

/** Sends one request on a connection of its own, and answers the body that came back, or the phase that failed. */
export function enviar({ limiteMs = LIMITE_MS, ...pedido }: Requisicao): Promise<string | FalhaSefaz> {
  const corpo = Buffer.from(pedido.corpo, 'utf8');
  return new Promise(resolver => {
    let conexaoSegura = false;
    const requisicao = request(pedido.endereco, {
      method: 'POST',
      headers: { ...pedido.cabecalhos, 'Content-Length': corpo.length },
      agent: new Agent({
        keepAlive: false,
        // Said here, no variable of the environment can switch it off.
        rejectUnauthorized: true,
        secureContext: contextoTls(pedido.credenciais, pedido.raizesExtras),
      }),
      timeout: pedido.timeoutMs,
    });
    const terminar = (resultado: string | FalhaSefaz) => {
      clearTimeout(limite);
      resolver(resultado);
      requisicao.destroy();
    };
    const falhar = (erro: string) =>
      terminar({ ok: false, fase: conexaoSegura && saiuInteira(requisicao) ? 'RESPOSTA' : 'CONEXAO', erro });
    const semResposta = (ms: number) => falhar(`A SEFAZ não respondeu em ${ms / 1000} segundos.`);
    const limite = setTimeout(semResposta, limiteMs, limiteMs);

    requisicao.on('socket', conexao => {
      conexao.once('secureConnect', () => {
        conexaoSegura = true;
      });
    });
    requisicao.on('timeout', () => semResposta(pedido.timeoutMs));
    requisicao.on('error', erro => falhar(descrever(erro)));
    requisicao.on('response', resposta => {
      receber(resposta).then(terminar, (erro: Error) =>
        terminar({ ok: false, fase: 'RESPOSTA', erro: descrever(erro) }),
      );
    });
    requisicao.end(corpo);
  });
}

/**
 * `writableEnded` only says that the program handed the request over: cut off then, the note would be taken for
 * sent. A handshake that breaks counts its bytes as written too, hence the question about the connection.
 */
const saiuInteira = (requisicao: ClientRequest) => requisicao.writableFinished;

async function receber(resposta: IncomingMessage): Promise<string> {
  const { statusCode = 0 } = resposta;
  if (statusCode >= 400) throw new Error(`A SEFAZ respondeu HTTP ${statusCode}.`);
  const partes: Buffer[] = [];
  let tamanho = 0;
  for await (const parte of resposta as AsyncIterable<Buffer>) {
    tamanho += parte.length;
    if (tamanho > TAMANHO_MAXIMO) throw new Error('A SEFAZ mandou uma resposta grande demais.');
    partes.push(parte);
  }
  return Buffer.concat(partes).toString('utf8');
}

/** Of several addresses that all failed, the error itself has no text. */
function descrever(erro: Error): string {
  return erro.message || (erro instanceof AggregateError ? String(erro.errors[0]?.message) : erro.name);
}

const contextos = new WeakMap<CredenciaisTls, SecureContext>();

/** Reading the long list of roots takes tens of milliseconds, in which the whole checkout would stand still. */
function contextoTls(credenciais: CredenciaisTls, raizesExtras: readonly string[]): SecureContext {
  const { key, cert, ca } = credenciais;
  if (raizesExtras.length > 0) return createSecureContext({ key, cert, ca: [...ca, ...raizesExtras] });
  let contexto = contextos.get(credenciais);
  if (!contexto) {
    contexto = createSecureContext({ key, cert, ca: [...ca] });
    contextos.set(credenciais, contexto);
  }
  return contexto;
}
