/*
 * Fetches at most one waiting label job per call of `processar` and sends its bytes unchanged to
 * the printer that the job names. `imprimir` reads the job's fields and gives `Entregas` a
 * callback that decodes the content, gets a transport from `fabrica`, opens it and writes within a
 * time limit. `Entregas` confirms the job or reports the reason of the failure, and only then is
 * the transport closed. `rodando` turns away a call that comes while another is under way.
 */
import type { Banco } from '../../dados/conexao';
import {
  type Transporte,
  TransporteRede,
  TransporteSemVolta,
  TransporteSpooler,
} from '../../hardware/transportes';
import { mensagemDe } from '../../util/erros';
import { comoRegistro, inteiro, texto } from '../../util/leitura';
import { esperarComTeto, limitarTempo } from '../../util/tempo-limite';
import { enviarBrutoParaImpressora } from '../documentos/impressao-windows';
import type { AcessoRetaguarda } from '../ligacao-retaguarda/acesso';
import { conteudoDe, Entregas } from './entregas';

/**
 * Limits the wait for closing, during which `rodando` is still set and further calls are turned
 * away.
 */
const TEMPO_LIMITE_FECHAMENTO_MS = 5000;

export interface TrabalhoEtiqueta {
  id: string;
  /** Names the job for people. */
  descricao: string;
  /** "REDE" for a printer with an address of its own in the network. */
  transporte: string;
  /** A host, `\\computer\share`, or the name of a printer of this computer. */
  endereco: string;
  /** 0 for the usual one. */
  porta: number;
}

export interface ResultadoEtiquetadora {
  impresso: boolean;
  mensagem: string;
  /**
   * Present once a job was received, printed or not; absent when there was none or the fetching
   * failed.
   */
  trabalhoId?: string;
}

/**
 * "REDE" decides first; with anything else the form of the address does. `\\caixa-2\zebra` is
 * taken as a share, `Zebra do balcão` as a printer of this computer.
 */
export function transportePadrao({ transporte, endereco, porta }: TrabalhoEtiqueta): Transporte {
  if (!endereco.trim()) throw new Error('A etiquetadora não tem endereço na retaguarda.');
  // A port of 0 becomes undefined, which leaves the choice to `TransporteRede`.
  if (transporte === 'REDE') return new TransporteRede(endereco, porta || undefined);
  return endereco.startsWith('\\\\')
    ? new TransporteSpooler(endereco)
    : new TransporteImpressoraDoWindows(endereco);
}

/** A printer of this computer, by its name: it need not be shared. */
export class TransporteImpressoraDoWindows extends TransporteSemVolta {
  readonly descricao: string;

  constructor(private readonly impressora: string) {
    super();
    this.descricao = `impressora ${impressora}`;
  }

  escrever(bytes: Uint8Array): Promise<void> {
    return enviarBrutoParaImpressora(this.impressora, bytes);
  }
}

/** Prints the labels that the back office prepared, in their printer's own language. */
export class ServicoEtiquetadora {
  private readonly entregas: Entregas;
  private rodando = false;

  constructor(
    banco: Banco,
    retaguarda: AcessoRetaguarda,
    private readonly fabrica: (trabalho: TrabalhoEtiqueta) => Transporte = transportePadrao,
    tempoLimiteMs = 15_000,
    private readonly tempoLimiteImpressaoMs = 25_000,
  ) {
    const eventos = { entregue: 'ETIQUETAS_IMPRESSAS', falhou: 'ETIQUETAS_FALHARAM' };
    const tipo = { rota: '/api/pdv/etiquetas', chave: 'trabalhoId', dispositivo: 'etiquetadora', eventos };
    this.entregas = new Entregas(banco, retaguarda, tipo, tempoLimiteMs);
  }

  /** One job at most. Never fails. */
  async processar(): Promise<ResultadoEtiquetadora> {
    if (this.rodando) return naoImpresso('Já havia uma impressão em andamento.');
    if (!this.entregas.temRetaguarda()) return naoImpresso('Caixa sem URL da retaguarda.');
    this.rodando = true;
    try {
      const { trabalho } = await this.entregas.buscar();
      return trabalho
        ? await this.imprimir(comoRegistro(trabalho))
        : naoImpresso('Nenhuma etiqueta esperando.');
    } catch (erro) {
      return naoImpresso(mensagemDe(erro));
    } finally {
      this.rodando = false;
    }
  }

  private async imprimir(recebido: Record<string, unknown>): Promise<ResultadoEtiquetadora> {
    const trabalho: TrabalhoEtiqueta = {
      id: texto(recebido.id),
      descricao: texto(recebido.descricao),
      transporte: texto(recebido.transporte),
      endereco: texto(recebido.endereco),
      porta: inteiro(recebido.porta),
    };
    // The cast keeps TypeScript from taking this for null at the end of the method: it doesn't
    // follow the assignment inside the callback.
    let transporte = null as Transporte | null;
    const falha = await this.entregas.entregar({
      id: trabalho.id,
      motivo: trabalho.descricao,
      entregar: async () => {
        // Comes before the transport is made, so an empty content is reported without touching a
        // printer.
        const bytes = conteudoDe(recebido.conteudoBase64);
        transporte = this.fabrica(trabalho);
        const { descricao } = transporte;
        // One promise for both steps, so that the limit covers opening and writing together.
        const impressao = transporte.abrir().then(() => transporte!.escrever(bytes));
        await limitarTempo(
          impressao,
          this.tempoLimiteImpressaoMs,
          `A etiquetadora (${descricao}) não respondeu a tempo.`,
        );
        return descricao;
      },
    });
    // Runs after success, failure and timeout alike. Still null if the content was empty or
    // `fabrica` threw, as there is nothing to close then.
    if (transporte) await esperarComTeto(transporte.fechar(), TEMPO_LIMITE_FECHAMENTO_MS);
    const { id: trabalhoId } = trabalho;
    return falha === null
      ? { impresso: true, mensagem: `Etiquetas enviadas: ${transporte?.descricao}.`, trabalhoId }
      : { impresso: false, mensagem: `Não foi possível imprimir as etiquetas: ${falha}`, trabalhoId };
  }
}

function naoImpresso(mensagem: string): ResultadoEtiquetadora {
  return { impresso: false, mensagem };
}
