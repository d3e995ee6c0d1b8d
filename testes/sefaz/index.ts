import type { IncomingMessage } from 'node:http';
import { createServer } from 'node:https';
import type { AddressInfo, Socket } from 'node:net';
import { OPERACOES_SEFAZ } from '../../compartilhado/fiscal/autorizadores-nfce';
import type { OperacaoSefaz } from '../../compartilhado/fiscal/webservices-nfce';
import { type FalhaSefaz, ProvedorSefazHttp } from '../../main/servicos/fiscal/sefaz';
import { AutoridadeDeTeste } from './autoridade';
import { type CertificadosDeTeste, criarCertificados } from './certificados';
import {
  respostaDaAutorizacao,
  respostaDaConsulta,
  respostaDaInutilizacao,
  respostaDoEvento,
  respostaDoStatus,
} from './respostas';
import type { ComportamentoSefaz } from './simulado';

/**
 * What meets one connection. PERDE_PEDIDO reads the request and does nothing with it: from outside it looks like
 * ENVIA_E_SOME, where the note is authorised. `calado` leaves the client waiting in place of hanging up.
 */
export type FalhaDeRede = (ComportamentoSefaz | { tipo: 'PERDE_PEDIDO' }) & { calado?: boolean };

export interface ChamadaSefaz {
  operacao: OperacaoSefaz;
  cabecalhos: IncomingMessage['headers'];
  /** What stood in the envelope. */
  mensagem: string;
  /** The document that went back; null when the answer was lost. */
  resposta: string | null;
}

export interface SefazDeTeste {
  /** Its behaviour, and its own record of what it authorised and cancelled. */
  autoridade: AutoridadeDeTeste;
  enderecos: Record<OperacaoSefaz, string>;
  certificados: CertificadosDeTeste;
  chamadas: ChamadaSefaz[];
  /** Asked for every connection that arrives; without an answer the authority's own behaviour holds. */
  roteiro: (() => FalhaDeRede | null) | null;
  /** Comes when all was done; a promise holds the answer back. */
  antesDeResponder: () => unknown;
  /** A client of the program for this server, with a certificate that it accepts. */
  novoProvedor(timeoutMs?: number): ProvedorSefazHttp;
  fechar(): Promise<void>;
}

export interface OpcoesSefaz {
  porta?: number;
  /** Of an earlier start, so that terminals that hold them still get in. */
  certificados?: CertificadosDeTeste;
  /** Refuses notes of another time. */
  relogio?: () => Date;
}

/** A tax authority on this computer: SOAP over HTTPS, for those alone who show a certificate of its root. */
export async function iniciarSefaz(opcoes: OpcoesSefaz = {}): Promise<SefazDeTeste> {
  const { porta = 0, certificados = criarCertificados(), relogio } = opcoes;
  const autoridade = new AutoridadeDeTeste(relogio);
  const chamadas: ChamadaSefaz[] = [];
  const falhas = new Map<number | undefined, FalhaDeRede>();

  const servidor = createServer(
    { ...certificados.servidor, ca: certificados.raiz, requestCert: true, rejectUnauthorized: true },
    async (requisicao, resposta) => {
      const operacao = OPERACOES_SEFAZ.find(nome => requisicao.url === `/${nome}`);
      // A client that dies halfway has asked for nothing.
      const corpo = await lerCorpo(requisicao).catch(() => '');
      const mensagem = /<nfeDadosMsg xmlns="[^"]+">(.*)<\/nfeDadosMsg>/s.exec(corpo)?.[1];
      if (!operacao || !mensagem) return resposta.writeHead(400).end();

      const falha = falhas.get(requisicao.socket.remotePort) ?? autoridade.comportamento;
      const documento =
        falha.tipo === 'PERDE_PEDIDO'
          ? null
          : await enquanto(autoridade, falha, () => atender(autoridade, operacao, mensagem));
      chamadas.push({ operacao, cabecalhos: requisicao.headers, mensagem, resposta: documento });
      await sefaz.antesDeResponder();
      if (documento !== null) {
        resposta.writeHead(200, { 'Content-Type': 'application/soap+xml; charset=utf-8' });
        return resposta.end(envelopar(documento));
      }
      if (!('calado' in falha && falha.calado)) requisicao.socket.destroy();
    },
  );
  const sefaz: SefazDeTeste = {
    autoridade,
    enderecos: {} as Record<OperacaoSefaz, string>,
    certificados,
    chamadas,
    roteiro: null,
    antesDeResponder: () => {},
    novoProvedor: timeoutMs =>
      new ProvedorSefazHttp(
        {
          uf: 'SP',
          ambiente: 'HOMOLOGACAO',
          pfx: certificados.pfx,
          senhaPfx: certificados.senha,
          enderecos: sefaz.enderecos,
        },
        timeoutMs,
        [certificados.raiz],
      ),
    fechar: () =>
      new Promise(pronto => {
        servidor.close(() => pronto());
        servidor.closeAllConnections();
      }),
  };

  // Before the handshake: whoever is cut off here has sent nothing.
  servidor.prependListener('connection', (conexao: Socket) => {
    const falha = sefaz.roteiro?.();
    if ((falha ?? autoridade.comportamento).tipo === 'SEM_CONEXAO') return conexao.destroy();
    const { remotePort } = conexao;
    if (!falha) return;
    falhas.set(remotePort, falha);
    conexao.once('close', () => falhas.delete(remotePort));
  });
  servidor.on('tlsClientError', () => {});
  await new Promise<void>((pronto, falhou) => {
    servidor.once('error', falhou).listen(porta, '127.0.0.1', pronto);
  });
  const url = `https://127.0.0.1:${(servidor.address() as AddressInfo).port}`;
  for (const operacao of OPERACOES_SEFAZ) sefaz.enderecos[operacao] = `${url}/${operacao}`;
  return sefaz;
}

/** The authority reads its behaviour at once, before it waits for anything. */
function enquanto<T>(autoridade: AutoridadeDeTeste, comportamento: ComportamentoSefaz, operacao: () => T): T {
  const anterior = autoridade.comportamento;
  autoridade.definirComportamento(comportamento);
  try {
    return operacao();
  } finally {
    autoridade.definirComportamento(anterior);
  }
}

const entre = (xml: string, nome: string) => new RegExp(`<${nome}[ >].*</${nome}>`, 's').exec(xml)?.[0] ?? '';
const valor = (xml: string, nome: string) => new RegExp(`<${nome}>([^<]*)</`).exec(xml)?.[1] ?? '';

/** Null when the answer gets lost. */
async function atender(
  autoridade: AutoridadeDeTeste,
  operacao: OperacaoSefaz,
  mensagem: string,
): Promise<string | null> {
  const idLote = valor(mensagem, 'idLote');
  const chave = valor(mensagem, 'chNFe');
  const escrever = async <T extends { ok: true }>(
    resposta: Promise<T | FalhaSefaz>,
    escrita: (resposta: T) => string,
  ) => {
    const dada = await resposta;
    return dada.ok ? escrita(dada) : null;
  };
  switch (operacao) {
    case 'autorizacao':
      return escrever(autoridade.transmitir(entre(mensagem, 'NFe'), idLote), respostaDaAutorizacao);
    case 'statusServico':
      return escrever(autoridade.consultarStatus(), respostaDoStatus);
    case 'consultaProtocolo':
      return escrever(autoridade.consultarProtocolo(chave), resposta =>
        respostaDaConsulta(
          resposta,
          chave,
          resposta.protocolo ? autoridade.cancelamentoNaConsulta(chave) : null,
        ),
      );
    case 'recepcaoEvento':
      return escrever(autoridade.enviarEvento(entre(mensagem, 'evento'), idLote), resposta =>
        respostaDoEvento(resposta, idLote, chave),
      );
    case 'inutilizacao':
      return escrever(autoridade.inutilizar(mensagem), respostaDaInutilizacao);
    case 'retAutorizacao':
      return null;
  }
}

const envelopar = (documento: string) =>
  '<?xml version="1.0" encoding="utf-8"?><soap:Envelope xmlns:soap="http://www.w3.org/2003/05/soap-envelope">' +
  `<soap:Body><nfeResultMsg xmlns="http://www.portalfiscal.inf.br/nfe/wsdl">${documento}</nfeResultMsg></soap:Body></soap:Envelope>`;

async function lerCorpo(requisicao: IncomingMessage): Promise<string> {
  const partes: Buffer[] = [];
  for await (const parte of requisicao) partes.push(parte);
  return Buffer.concat(partes).toString('utf8');
}
