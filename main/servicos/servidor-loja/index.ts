// The cash register that serves the store: counters and other registers ask it over the local network, and
// nothing here needs the internet.

import { createServer, type IncomingMessage, type Server, type ServerResponse } from 'node:http';
import type { Banco } from '../../dados/conexao';
import { lerConfiguracao } from '../../dados/configuracao';
import { texto } from '../../util/leitura';
import { lerConfigRede } from '../loja-rede/configuracao';
import { LeitorDePedidos } from '../pedidos/leitor';
import { TEXTO_SEGURANDO, TentativasDeChave } from './acesso';
import { CatalogoServidor } from './catalogo';
import { prepararVersaoCatalogo } from './catalogo/versao';
import { OrdensRecebidas } from './ordens';
import { lerCorpo, type RespostaDaRede, recusar, responder } from './resposta';
import { atenderCatalogo } from './rotas-catalogo';
import { atenderDavs } from './rotas-davs';
import { atenderLiberacoes, type LiberacoesDoBalcao } from './rotas-liberacoes';

export interface DependenciasServidorLoja {
  banco: Banco;
  organizacaoId: string;
  terminalNome: string;
  terminalId: string;
  liberacoes?: LiberacoesDoBalcao;
  agora?: () => Date;
}

/**
 * Keeps at most one HTTP server as its current one. `aplicar` brings it in line with the settings,
 * and each request then passes through `atender`, which measures and catches, and `responderA`,
 * which checks access and picks the route.
 */
export class ServidorLoja {
  private servidor: Server | null = null;
  private portaAtual: number | null = null;
  /**
   * Belongs to the instance and not to the HTTP server, so a change of port does not wipe the
   * failed attempts.
   */
  private readonly tentativas = new TentativasDeChave();
  private readonly ordens = new OrdensRecebidas();
  private readonly agora: () => Date;
  private readonly catalogo: CatalogoServidor;
  private readonly leitor: LeitorDePedidos;
  /**
   * Null until someone defines it; until then counters are told that no update is available.
   */
  private atualizarComRetaguarda: (() => Promise<boolean>) | null = null;

  constructor(private readonly dependencias: DependenciasServidorLoja) {
    this.agora = dependencias.agora ?? (() => new Date());
    const { banco, organizacaoId, terminalId, terminalNome: nome } = dependencias;
    // The catalogue does not get `agora`: it measures intervals with a clock of its own, while
    // this one gives the date.
    this.catalogo = new CatalogoServidor(banco, { organizacaoId, terminalId, nome });
    this.leitor = new LeitorDePedidos(banco);
  }

  /** What a counter may ask for before it reads the catalogue; it answers whether the back office was reached. */
  definirAtualizacaoComRetaguarda(atualizar: () => Promise<boolean>): void {
    this.atualizarComRetaguarda = atualizar;
  }

  /** Starts, stops or moves to another port, as the settings now say. A port that is taken is told to nobody. */
  aplicar(): { ligado: boolean; erro: null } {
    const { modo, servidorAtivo, chave, porta } = lerConfigRede(this.dependencias.banco);
    // Without a key nothing listens, even when the server is switched on.
    if (modo !== 'CAIXA' || !servidorAtivo || !chave) {
      this.parar();
      return { ligado: false, erro: null };
    }
    // Nothing restarts while the port stays the same. A new key needs no restart, as it is read at
    // each request.
    if (this.servidor && this.portaAtual === porta) return { ligado: true, erro: null };
    this.parar();
    // Must come before the first request, since the catalogue's version is read from the tables
    // created here.
    prepararVersaoCatalogo(this.dependencias.banco);
    const servidor = createServer((pedido, resposta) => void this.atender(pedido, resposta));
    // An error may arrive late, from a server already replaced; the comparison keeps it from
    // clearing the fields of the new one.
    servidor.on('error', () => {
      // The register goes on selling without it.
      if (this.servidor === servidor) this.esquecer();
    });
    servidor.listen(porta, '0.0.0.0');
    this.servidor = servidor;
    this.portaAtual = porta;
    // Listening is still under way at this point. If the port turns out to be taken, the error
    // handler runs later and `ligado()` becomes false.
    return { ligado: true, erro: null };
  }

  /**
   * Also runs when nothing is listening. The fields are cleared at once, without waiting for open
   * connections to end.
   */
  parar(): void {
    void this.catalogo.parar();
    void this.leitor.parar();
    this.servidor?.close();
    this.esquecer();
  }

  ligado(): boolean {
    return this.servidor !== null;
  }

  private esquecer(): void {
    this.servidor = null;
    this.portaAtual = null;
  }

  private async atender(pedido: IncomingMessage, resposta: ServerResponse): Promise<void> {
    const inicio = performance.now();
    // The query is cut off so that routes compare exactly: `/saude?x=1` becomes `GET /saude`.
    const [caminho = ''] = (pedido.url ?? '').split('?');
    const rota = `${pedido.method ?? 'GET'} ${caminho}`;
    if (process.env.PDV_MEDIR_REDE === '1') {
      resposta.once('finish', () => {
        const ms = (performance.now() - inicio).toFixed(1);
        console.log(`[rede loja] ${rota} ${resposta.statusCode} ${ms} ms`);
      });
    }
    try {
      responder(resposta, await this.responderA(pedido, rota));
    } catch {
      // The promise of `atender` is awaited by nobody, so a failing route has to end here, as an
      // answer without details.
      responder(resposta, recusar(500, 'Falha no servidor da loja'));
    }
  }

  private async responderA(pedido: IncomingMessage, rota: string): Promise<RespostaDaRede> {
    const { banco, organizacaoId, terminalNome: servidor, terminalId, liberacoes = null } = this.dependencias;
    // Answered before the access check, so a device can find out which register this is without
    // having the key.
    if (rota === 'GET /quem-sou') {
      const caixaDoBalcao = lerConfiguracao(banco, 'lojaPapelFixo', '') === 'SERVIDOR';
      return [200, { ok: true, servidor, terminalId, caixaDoBalcao }];
    }
    const recusa = this.recusaDeAcesso(pedido, rota);
    if (recusa) return recusa;
    // All that a counter knows before it is linked is the key.
    if (rota === 'GET /apresentar') return [200, { ok: true, servidor, organizacaoId, terminalId }];
    if (rota === 'GET /saude') return [200, { ok: true, servidor }];
    if (rota === 'POST /atualizar-retaguarda') return [200, await this.atualizar()];
    // Passed on as a function, so that the body is read only by a route that wants it.
    const corpo = () => lerCorpo(pedido);
    // Each group of routes gives a null answer to a route that is not its own, which hands it to
    // the next; 404 is left for what none of them took.
    return (
      (await atenderCatalogo(this.catalogo, rota, pedido)) ??
      (await atenderLiberacoes(liberacoes, rota, pedido.headers, corpo)) ??
      (await atenderDavs({ banco, agora: this.agora, leitor: this.leitor }, this.ordens, rota, corpo)) ??
      recusar(404, 'Caminho desconhecido')
    );
  }

  private recusaDeAcesso({ headers, socket }: IncomingMessage, rota: string): RespostaDaRede | null {
    const { banco, organizacaoId } = this.dependencias;
    const endereco = socket.remoteAddress ?? '';
    const agoraMs = this.agora().getTime();
    // Comes before the key is looked at: while an address is held back, even the right key gets
    // 429.
    if (this.tentativas.segurando(endereco, agoraMs)) return recusar(429, TEXTO_SEGURANDO);
    // Read at every request: a new key counts at once.
    const chave = lerConfiguracao(banco, 'lojaChave', '');
    // What the counter sends is put in capitals first, so `ab12` matches a stored `AB12`. An unset
    // key matches nothing.
    const chaveCerta = chave !== '' && texto(headers['x-chave-loja']).toUpperCase() === chave;
    if (!chaveCerta) this.tentativas.errou(endereco, agoraMs);
    // `GET /apresentar` is exempt because a counter learns the organization from its answer. The
    // right key with another organization is refused too, but does not count as a failed attempt.
    if (!chaveCerta || (rota !== 'GET /apresentar' && texto(headers['x-organizacao']) !== organizacaoId)) {
      return recusar(401, 'Chave da loja inválida');
    }
    this.tentativas.acertou(endereco);
    return null;
  }

  private async atualizar() {
    if (!this.atualizarComRetaguarda) return { disponivel: false, atualizada: false };
    // A failed update is reported as `atualizada: false` and not as an error, so the counter can
    // go on with the catalogue it gets.
    const atualizada = await this.atualizarComRetaguarda().catch(() => false);
    // Lifts the minimum interval, so that changes just fetched need not wait up to a minute. After
    // a failed update the interval stays as it was.
    if (atualizada) this.catalogo.liberarProximaMontagem();
    return { disponivel: true, atualizada };
  }
}
