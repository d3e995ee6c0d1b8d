/*
 * Starts a real store server on a test database and puts an HTTP front before it, through which
 * the tests reach it. The front notes each request, looks for a matching fault, passes the request
 * on and returns, delays or drops the answer. The returned object also reads and changes saved
 * orders directly in the database, restarts the server on the same data and closes everything.
 * `escutar` finds the port before the front is opened.
 */
import { createServer, type IncomingMessage } from 'node:http';
import type { AddressInfo } from 'node:net';
import { setTimeout as esperar } from 'node:timers/promises';
import { gravarConfiguracao } from '../../main/dados/configuracao';
import type { DavDaRede } from '../../main/servicos/loja-rede';
import { ServidorLoja } from '../../main/servicos/servidor-loja';
import { abrirBancoDeTeste } from '../apoio/banco';
import type { Chamada, Falha } from '../retaguarda/servidor';

export const CHAVE_DA_LOJA = 'A1B2C3';
/**
 * `escutar` recognises the server by this id.
 */
const TERMINAL = 'caixa-do-balcao';

export type ServidorDaLoja = Awaited<ReturnType<typeof iniciarServidorDaLoja>>;

type Outros = Partial<ConstructorParameters<typeof ServidorLoja>[0]>;

/**
 * The store server of a register of its own, and the cable to it: `url` leads through a front that notes every call
 * and can delay, refuse or lose answers. Its clock stands at noon of 2 March 2026.
 */
export async function iniciarServidorDaLoja(outros: Outros = {}) {
  const { banco, fechar } = abrirBancoDeTeste();
  gravarConfiguracao(banco, 'lojaServidorAtivo', '1');
  gravarConfiguracao(banco, 'lojaChave', CHAVE_DA_LOJA);
  // A function, because `reabrir` needs a second server over the same database. `outros` comes
  // last and can replace any option, but `terminalId` has to stay: `escutar` keeps trying until
  // this id answers.
  const criar = () =>
    new ServidorLoja({
      banco,
      organizacaoId: 'organizacao',
      terminalNome: 'Caixa do balcão',
      terminalId: TERMINAL,
      agora: () => new Date('2026-03-02T12:00:00.000Z'),
      ...outros,
    });
  let servidor = criar();
  // For each port tried, the setting is written first and `aplicar` called after it, so that the
  // server takes up the new port.
  const direto = await escutar(porta => {
    gravarConfiguracao(banco, 'lojaPorta', String(porta));
    servidor.aplicar();
  });

  const chamadas: Chamada[] = [];
  let falhas: Falha[] = [];
  const falhaDe = (rota: string): Falha => {
    // The first fault whose `rota` begins the route wins, such as 'GET /quem' for 'GET /quem-sou'.
    // A fault without `rota` fits every call.
    const falha = falhas.find(({ rota: inicio = '' }) => rota.startsWith(inicio));
    // With `vezes` 2 the first call lowers it to 1, and the second to 0, which removes the fault
    // but still suffers it. Without `vezes` it stays until `semFalhas`.
    if (falha?.vezes !== undefined && --falha.vezes <= 0) falhas = falhas.filter(outra => outra !== falha);
    return falha ?? {};
  };
  const cabo = createServer(async (requisicao, resposta) => {
    const rota = `${requisicao.method} ${requisicao.url}`;
    const corpo = await lerTexto(requisicao);
    // Noted before any fault is applied, so refused and lost calls appear in the list too.
    chamadas.push({ rota, token: '', corpo: corpo && JSON.parse(corpo) });
    const { atrasoMs, recusar, perderResposta } = falhaDe(rota);
    // These two headers belong to the incoming connection; `fetch` sets its own for the request it
    // makes.
    const { connection: _, 'content-length': __, ...headers } = requisicao.headers as Record<string, string>;
    // Three outcomes: false when the call is refused and the server is not asked, null when the
    // server gave no answer, otherwise its response. The lines below tell false and null apart.
    const doServidor =
      !recusar &&
      // It may be closed by now: whoever still asks then gets no answer.
      (await fetch(direto + requisicao.url, {
        method: requisicao.method!,
        headers,
        body: corpo || null,
      }).catch(() => null));
    // With `ref: false` a pending delay does not keep the process alive.
    if (atrasoMs) await esperar(atrasoMs, undefined, { ref: false });
    // By now the server has handled the request, so with `perderResposta` its changes stand
    // although the caller sees a broken connection.
    if (perderResposta || doServidor === null) return requisicao.socket.destroy();
    const dados = doServidor ? await doServidor.text() : recusar?.corpo;
    resposta.writeHead(doServidor ? doServidor.status : recusar!.status, recusar?.cabecalhos);
    // Text from the server passes unchanged; a refusal given as an object is written as JSON, and
    // a missing body becomes an empty object.
    resposta.end(typeof dados === 'string' ? dados : JSON.stringify(dados ?? {}));
  });
  await new Promise<void>(pronto => cabo.listen(0, '127.0.0.1', pronto));

  const ler = (id: string) =>
    banco
      .prepare(
        `SELECT status, em_uso_por_terminal_id AS emUsoPorTerminalId, total_centavos AS totalCentavos,
           encerrado_em AS encerradoEm FROM pedido_salvo WHERE id = ?`,
      )
      .get(id) as Record<string, unknown> | undefined;
  let aberto = true;
  return {
    url: `http://127.0.0.1:${(cabo.address() as AddressInfo).port}`,
    /** Past the cable. */
    direto,
    // A getter, since `reabrir` replaces the server and a plain property would go on showing the
    // first one.
    get servidor() {
      return servidor;
    },
    /** The program there ends and is opened again. */
    async reabrir() {
      // The old server has to stop before the new one asks for the same port, which is still in
      // the settings; `direto` therefore stays valid.
      servidor.parar();
      servidor = criar();
      servidor.aplicar();
      // Asks again until the new server answers, so callers can use it at once.
      while (!(await fetch(`${direto}/quem-sou`).catch(() => null)));
    },
    banco,
    chamadas,
    ler,
    falhar: (falha: Falha) => {
      // The newest fault goes first and wins over older ones. It is copied because `falhaDe`
      // counts `vezes` down in place.
      falhas = [{ ...falha }, ...falhas];
    },
    semFalhas: () => {
      falhas = [];
    },
    // `mudanca` is the SQL text of the SET clause, such as `total_centavos = 500`; the id alone is
    // bound as a parameter.
    mudar: (id: string, mudanca: string) =>
      banco.prepare(`UPDATE pedido_salvo SET ${mudanca} WHERE id = ?`).run(id),
    /** A quote that a counter has saved. */
    comDav(mudanca: Partial<DavDaRede> = {}): DavDaRede {
      const dav: DavDaRede = {
        id: 'dav-1',
        numero: 57,
        terminalOrigemId: 'balcao',
        terminalOrigemNome: 'Balcão 1',
        operadorId: 'vendedor',
        operadorNome: 'Rita',
        clienteId: null,
        apelido: 'Obra da rua A',
        itensJson: '{"itens":[]}',
        totalCentavos: 0,
        criadoEm: '2026-03-02T11:00:00.000Z',
        observacao: null,
        entregaSituacao: 'SEM_ENTREGA',
        ...mudanca,
      };
      // A second call with the same id replaces the row, so a test can save the quote anew with
      // other values.
      banco
        .prepare(
          `INSERT OR REPLACE INTO pedido_salvo (id, numero, terminal_origem_id, terminal_origem_nome, apelido,
             operador_id, operador_nome, cliente_id, itens_json, total_centavos, criado_em, origem, observacao)
           VALUES (@id, @numero, @terminalOrigemId, @terminalOrigemNome, @apelido, @operadorId, @operadorNome,
             @clienteId, @itensJson, @totalCentavos, @criadoEm, 'BALCAO', @observacao)`,
        )
        .run(dav);
      return dav;
    },
    async fechar() {
      if (!aberto) return;
      // Set before the first wait, so that a second call meanwhile returns at once.
      aberto = false;
      servidor.parar();
      // `close` waits for open connections to end; closing them right after keeps a kept-alive
      // client from holding this up.
      await new Promise(pronto => {
        cabo.close(pronto);
        cabo.closeAllConnections();
      });
      // The database goes last, once the server and the front that use it have stopped.
      fechar();
    },
  };
}

/** The settings name the port, so a free one is looked for first; another program may be quicker. */
async function escutar(tentar: (porta: number) => void): Promise<string> {
  for (;;) {
    const livre = createServer();
    await new Promise<void>(pronto => livre.listen(0, '0.0.0.0', pronto));
    const { port } = livre.address() as AddressInfo;
    // The port has to be released before `tentar`, or the store server could not take it.
    await new Promise(pronto => livre.close(pronto));
    tentar(port);
    const url = `http://127.0.0.1:${port}`;
    // Null means that nobody answered with JSON. Another program on the port may answer but lacks
    // the expected id, and the loop goes on with a new port.
    const quem = await fetch(`${url}/quem-sou`).then(
      async resposta => (await resposta.json()) as { terminalId?: string },
      () => null,
    );
    if (quem?.terminalId === TERMINAL) return url;
  }
}

async function lerTexto(requisicao: IncomingMessage): Promise<string> {
  const partes: Buffer[] = [];
  for await (const parte of requisicao) partes.push(parte);
  // Joined before decoding, as an accented letter may be split between two chunks.
  return Buffer.concat(partes).toString('utf8');
}
