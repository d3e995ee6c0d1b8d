/*
 * Takes at most one prepared load from the back office per call of `processar` and writes its
 * files into the folder that the scales read. After two guards it fetches what is waiting and
 * hands `Entregas` a callback that does the writing; `Entregas` then confirms the load or reports
 * why it failed, and writes the trail. `rodando` covers the call itself, while `escritas` counts
 * file writes that may outlive it.
 */
import type { Banco } from '../../dados/conexao';
import { mensagemDe } from '../../util/erros';
import { comoRegistro, inteiro, texto } from '../../util/leitura';
import { limitarTempo } from '../../util/tempo-limite';
import type { AcessoRetaguarda } from '../ligacao-retaguarda/acesso';
import { conteudoDe, deBase64, Entregas } from './entregas';
import { ARQUIVO_DE_ITENS, type ArquivoDaBalanca, gravarNaPasta } from './pasta-da-balanca';

export interface ResultadoCargaBalanca {
  entregue: boolean;
  mensagem: string;
  /**
   * Set, like `caminho`, only on a delivered load: `naoEntregue` leaves both out.
   */
  numero?: number;
  /** Of the item file. */
  caminho?: string;
}

/** Puts the products that the back office prepared for the store's scales where those look for them. */
export class ServicoCargaBalanca {
  private readonly entregas: Entregas;
  private rodando = false;
  /** Not ended yet, given up or not: a share that hangs may still take the file, over that of the next load. */
  private escritas = 0;

  constructor(
    banco: Banco,
    retaguarda: AcessoRetaguarda,
    tempoLimiteMs = 15_000,
    private readonly tempoLimiteGravacaoMs = 20_000,
  ) {
    const eventos = { entregue: 'CARGA_ENTREGUE', falhou: 'CARGA_FALHOU' };
    const tipo = { rota: '/api/pdv/balanca', chave: 'cargaId', dispositivo: 'balanca-carga', eventos };
    this.entregas = new Entregas(banco, retaguarda, tipo, tempoLimiteMs);
  }

  /** One load at most. Never fails. */
  async processar(): Promise<ResultadoCargaBalanca> {
    // No await lies between this test and the setting of `rodando`, so of two calls made together
    // the second is turned away.
    if (this.rodando || this.escritas > 0) return naoEntregue('Já havia uma entrega em andamento.');
    if (!this.entregas.temRetaguarda()) return naoEntregue('Caixa sem URL da retaguarda.');
    this.rodando = true;
    try {
      return await this.entregarPendente();
    } catch (erro) {
      return naoEntregue(mensagemDe(erro));
    } finally {
      this.rodando = false;
    }
  }

  private async entregarPendente(): Promise<ResultadoCargaBalanca> {
    const pendente = await this.entregas.buscar();
    // Only a strict `true` passes: a missing field or the text "true" counts as switched off.
    if (pendente.automaticaAtiva !== true) return naoEntregue('Entrega automática desligada na retaguarda.');
    if (!pendente.carga) return naoEntregue('Nenhuma carga esperando.');
    const carga = comoRegistro(pendente.carga);
    const destino = comoRegistro(pendente.destino);
    const numero = inteiro(carga.numero);
    // Filled by the callback, because `entregar` answers only null or a reason.
    let caminho = '';
    const falha = await this.entregas.entregar({
      id: texto(carga.id),
      motivo: `Carga ${numero}`,
      entregar: async () => {
        const pasta = texto(destino.caminhoPasta).trim();
        const nomeDe = (nome: unknown) => texto(nome).trim() || ARQUIVO_DE_ITENS;
        const dosItens = nomeDe(destino.nomeArquivo);
        const arquivo = (nome: string, conteudo: unknown): ArquivoDaBalanca => {
          // Nothing else may be in their place, not even until they come.
          const comItens = nome.toLowerCase() === dosItens.toLowerCase();
          // An extra file named `itensmgv.txt` beside `ITENSMGV.TXT` counts as the item file too,
          // so it may not be empty either.
          return { pasta, nome, bytes: comItens ? conteudoDe(conteudo) : deBase64(conteudo) };
        };
        // Decoded before the first write, so that an empty item file also keeps the extra one from
        // being written.
        const itens = arquivo(dosItens, carga.conteudoBase64);
        const extra = carga.extra ? comoRegistro(carga.extra) : null;
        // First: an item whose extra text is not there yet would print without it.
        if (extra) await this.gravar(arquivo(nomeDe(extra.nomeArquivo), extra.conteudoBase64));
        caminho = await this.gravar(itens);
        return `Gravada em ${caminho}`;
      },
    });
    if (falha !== null) return naoEntregue(`Não foi possível gravar a carga: ${falha}`);
    const quantos = inteiro(carga.quantidadeItens);
    return { entregue: true, mensagem: `Carga ${numero} gravada com ${quantos} itens.`, numero, caminho };
  }

  private async gravar(arquivo: ArquivoDaBalanca): Promise<string> {
    const desistencia = new AbortController();
    // Goes down when the write itself settles, not when the waiting for it ends.
    this.escritas++;
    const escrita = gravarNaPasta(arquivo, desistencia.signal).finally(() => {
      this.escritas--;
    });
    try {
      const demora = `A pasta da balança (${arquivo.pasta}) não respondeu a tempo.`;
      return await limitarTempo(escrita, this.tempoLimiteGravacaoMs, demora);
    } finally {
      // After a timeout this keeps the write still running from replacing the file; after a normal
      // end it changes nothing.
      desistencia.abort();
    }
  }
}

function naoEntregue(mensagem: string): ResultadoCargaBalanca {
  return { entregue: false, mensagem };
}
