import type { StatusPedido } from '../../../compartilhado/orcamentos';
import type { Banco } from '../../dados/conexao';
import { gravarConfiguracao, lerNumero } from '../../dados/configuracao';
import { comoRegistro, texto } from '../../util/leitura';
import { pedirRetaguarda } from '../ligacao-retaguarda/transporte';
import { lerConfigRede } from './configuracao';
import {
  comoDav,
  comoDavComSituacao,
  comoDavListado,
  comoSituacao,
  comoStatus,
  type DavComSituacao,
  type DavDaRede,
  type DavEnviado,
  type DavListado,
  type DavVendido,
  type SituacaoDoDav,
} from './registros';

const TEMPO_LIMITE_MS = 4000;
const ULTIMA_ORDEM = 'lojaUltimaOrdem';

/** The store server answered and said no. Every other failure means that it was not reached. */
export class ErroServidorLoja extends Error {
  override readonly name = 'ErroServidorLoja';
  constructor(
    mensagem: string,
    readonly status: number,
    /** What became of the quote, when the refusal tells. */
    readonly situacao: StatusPedido | null = null,
    readonly numeroIndisponivel = false,
  ) {
    super(mensagem);
  }
}

/** The calls of a terminal that points to a store server. It never tries again: each caller knows what a failure means. */
export class ClienteLoja {
  constructor(
    private readonly banco: Banco,
    private readonly organizacaoId: string,
    private readonly tempoLimiteMs = TEMPO_LIMITE_MS,
  ) {}

  configurado(): boolean {
    const { servidorAtivo, enderecoServidor, chaveServidor } = lerConfigRede(this.banco);
    return !servidorAtivo && enderecoServidor !== '' && chaveServidor !== '';
  }

  async chamar(
    metodo: 'GET' | 'POST',
    caminho: string,
    corpo?: object,
    signal?: AbortSignal,
  ): Promise<Record<string, unknown>> {
    const { status, ok, dados: recebido } = await this.pedir(metodo, caminho, corpo, signal);
    if (recebido === null) throw new Error('Quem respondeu neste endereço não é o servidor da loja');
    const dados = comoRegistro(recebido);
    if (ok) return dados;
    const { erro, situacao, numeroIndisponivel } = dados;
    throw new ErroServidorLoja(
      texto(erro) || `Servidor da loja respondeu ${status}`,
      status,
      comoStatus(situacao),
      numeroIndisponivel === true,
    );
  }

  async saude(): Promise<{ ok: boolean; servidor: string }> {
    const { ok, servidor } = await this.chamar('GET', '/saude');
    return { ok: ok === true, servidor: texto(servidor) };
  }

  reservarNumeroDav(terminalId: string, signal?: AbortSignal): Promise<number> {
    return this.numeracao('reservar', terminalId, signal);
  }

  espiarNumeroDav(terminalId: string): Promise<number> {
    return this.numeracao('espiar', terminalId);
  }

  async liberarNumeroDav(terminalId: string, signal?: AbortSignal): Promise<void> {
    await this.chamar('POST', '/davs/numeracao/liberar', { terminalId }, signal);
  }

  async renovarNumeroDav(terminalId: string): Promise<void> {
    await this.chamar('POST', '/davs/numeracao/renovar', { terminalId });
  }

  /** A quote counts as saved there only when the server said so. */
  async enviarDav(dav: DavEnviado, signal?: AbortSignal): Promise<void> {
    const { ok } = await this.chamar('POST', '/davs', { ...dav, ordem: this.proximaOrdem() }, signal);
    if (ok !== true) throw new Error('O caixa não confirmou a gravação do DAV.');
  }

  /** Several counters' quotes may carry the number, when some came from older history. */
  async porNumero(numero: number): Promise<DavComSituacao[]> {
    const { davs } = await this.chamar('GET', `/davs/numero/${numero}`);
    return comoLista(davs).map(comoDavComSituacao);
  }

  async listar(): Promise<DavListado[]> {
    const { davs } = await this.chamar('GET', '/davs');
    return comoLista(davs).map(comoDavListado);
  }

  async reservar(
    id: string,
    terminalId: string,
    terminalNome: string,
    signal?: AbortSignal,
  ): Promise<DavDaRede> {
    const corpo = { terminalId, terminalNome, ordem: this.proximaOrdem() };
    const { dav } = await this.chamar('POST', rotaDoDav(id, 'reservar'), corpo, signal);
    return comoDav(dav);
  }

  /** With its terminal the server checks that it may; a register that reports its own act names none. */
  async avisar(
    id: string,
    acao: 'finalizar' | 'descartar' | 'liberar',
    terminalId?: string,
    faturadoEm?: string | null,
    vendido?: DavVendido | null,
  ): Promise<void> {
    await this.chamar('POST', rotaDoDav(id, acao), {
      ...(terminalId && { terminalId, ordem: this.proximaOrdem() }),
      ...(faturadoEm && acao === 'finalizar' && { faturadoEm }),
      ...vendido,
    });
  }

  /** Cancels a quote that was never saved here, unless another terminal has changed it since. */
  async desistir(id: string, terminalId: string): Promise<void> {
    const corpo = { terminalId, ordem: this.proximaOrdem(), soSemMudanca: true };
    await this.chamar('POST', rotaDoDav(id, 'descartar'), corpo);
  }

  async situacoes(ids: string[]): Promise<SituacaoDoDav[]> {
    if (ids.length === 0) return [];
    const { situacoes } = await this.chamar('POST', '/davs/situacao', { ids });
    return comoLista(situacoes).map(comoSituacao);
  }

  /** Later than all before, also when the clock was set back: the server refuses what it gets after a newer one. */
  private proximaOrdem(): number {
    const ordem = Math.max(Date.now(), lerNumero(this.banco, ULTIMA_ORDEM, 0) + 1);
    gravarConfiguracao(this.banco, ULTIMA_ORDEM, String(ordem));
    return ordem;
  }

  private async numeracao(
    acao: 'reservar' | 'espiar',
    terminalId: string,
    signal?: AbortSignal,
  ): Promise<number> {
    const { numero } = await this.chamar('POST', `/davs/numeracao/${acao}`, { terminalId }, signal);
    if (!Number.isSafeInteger(numero)) throw new Error('O servidor da loja não informou o número do DAV.');
    return numero as number;
  }

  private async pedir(
    metodo: 'GET' | 'POST',
    rota: string,
    corpo: object | undefined,
    sinal: AbortSignal | undefined,
  ) {
    const { enderecoServidor, chaveServidor } = lerConfigRede(this.banco);
    try {
      return await pedirRetaguarda({
        urlBase: enderecoServidor,
        rota,
        metodo,
        corpo,
        cabecalhos: {
          'Content-Type': 'application/json',
          'x-chave-loja': chaveServidor,
          'x-organizacao': this.organizacaoId,
        },
        // The store's key would go along to whatever address is named.
        semDesvios: true,
        tempoLimiteMs: this.tempoLimiteMs,
        sinal,
      });
    } catch (cause) {
      throw new Error('Servidor da loja não respondeu', { cause });
    }
  }
}

const rotaDoDav = (id: string, acao: string) => `/davs/${encodeURIComponent(id)}/${acao}`;
const comoLista = (valor: unknown): unknown[] => (Array.isArray(valor) ? valor : []);
