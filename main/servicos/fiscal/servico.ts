import type { EstadoFiscal, ResultadoEmissao } from '../../../compartilhado/api';
import { horaCurta } from '../../../compartilhado/tempo';
import type { Banco } from '../../dados/conexao';
import { mensagemDe } from '../../util/erros';
import { ErroTempoEsgotado, limitarTempo } from '../../util/tempo-limite';
import type { ServicoImpressao } from '../documentos/impressao';
import type { DadosEmissao, EmissorNfce } from '../venda/emissor';
import { cancelar, conferirCancelamentos, type ResultadoCancelamento } from './cancelamento';
import { reimprimir } from './danfe-da-nota';
import { EnviosDasNotas } from './envios';
import { proximaPergunta } from './existencia';
import { FilaDeEmissao, type Passada, PRIMEIRA_PASSADA_MS } from './fila';
import type { NucleoFiscal, ResultadoNota } from './nucleo';
import type { PacoteFiscal } from './pacote';
import { processarNota } from './passe';
import type { RepositorioFiscal } from './repositorio-fiscal';
import { RepositorioNotas } from './repositorio-notas';
import { baixarConfiguracao, garantirNumeracao, type IdentidadeDaEmissao, subirNotas } from './retaguarda';
import { type ProvedorSefaz, ProvedorSefazHttp, type SefazDeTeste } from './sefaz';

export const JANELA_SINCRONA_MS = 3000;
const DESVIO_MAXIMO_SEG = 300;
const SEM_NUMEROS =
  'Sem numeração disponível para NFC-e. Conecte à rede: o caixa pede numeração nova sozinho.';

export interface OpcoesFiscais {
  janelaSincronaMs?: number;
  /** Takes the place of the SEFAZ client that each pass builds from the package. */
  provedor?: ProvedorSefaz;
  /** Where notes without fiscal value go instead of to the state; those of production never do. */
  sefazDeTeste?: () => SefazDeTeste | null;
  /** Off, nothing starts by itself. */
  ritmoAutomatico?: boolean;
  agora?: () => Date;
}

/**
 * Issues the consumer notes. A sale waits for SEFAZ three seconds at most, and no failure of SEFAZ or of the
 * back office ever stops one: it becomes a state of the note, or a text for the operator.
 */
export class ServicoFiscal implements EmissorNfce {
  private readonly nucleo: NucleoFiscal;
  private readonly fila: FilaDeEmissao;
  private readonly janelaMs: number;
  private provedorInjetado: ProvedorSefaz | undefined;
  private readonly notasEmVoo = new Map<string, Promise<ResultadoNota>>();
  private readonly cancelamentos = new Map<string, Promise<ResultadoCancelamento>>();

  constructor(
    banco: Banco,
    repositorio: RepositorioFiscal,
    impressao: Pick<ServicoImpressao, 'guardar'>,
    private readonly identidade: IdentidadeDaEmissao,
    opcoes: OpcoesFiscais = {},
  ) {
    const agora = opcoes.agora ?? (() => new Date());
    this.janelaMs = opcoes.janelaSincronaMs ?? JANELA_SINCRONA_MS;
    this.provedorInjetado = opcoes.provedor;
    const notas = new RepositorioNotas(banco, agora);
    // A clock that was given tells both; the computer's own time of day may jump.
    const cronometro = opcoes.agora ? () => agora().getTime() : () => performance.now();
    this.nucleo = {
      banco,
      repositorio,
      notas,
      envios: new EnviosDasNotas(banco, notas, cronometro),
      impressao,
      terminalId: identidade.terminalId,
      agora,
      criarProvedor: ({ ambiente, emitente }, { pfx, senha }) => {
        if (this.provedorInjetado) return this.provedorInjetado;
        const credenciais = { uf: emitente.uf, ambiente, pfx, senhaPfx: senha };
        const deTeste = ambiente === 'HOMOLOGACAO' && opcoes.sefazDeTeste?.();
        if (!deTeste) return new ProvedorSefazHttp(credenciais);
        return new ProvedorSefazHttp({ ...credenciais, enderecos: deTeste.enderecos }, undefined, [
          deTeste.raiz,
        ]);
      },
    };
    const subidasEmVao = new Map<string, number>();
    this.fila = new FilaDeEmissao(this.nucleo, {
      emVoo: notaId => this.notasEmVoo.has(notaId),
      processarNota: notaId => this.processarNota(notaId),
      conferirCancelamentos: () =>
        conferirCancelamentos(this.nucleo, notaId => this.cancelamentos.has(notaId)),
      impedimento: () => this.impedimento(),
      subirNotas: () => subirNotas(this.nucleo, identidade, subidasEmVao),
    });
    if (opcoes.ritmoAutomatico !== false) this.fila.agendar(PRIMEIRA_PASSADA_MS);
  }

  repositorioDeNotas(): RepositorioNotas {
    return this.nucleo.notas;
  }

  usarProvedor(provedor: ProvedorSefaz): void {
    this.provedorInjetado = provedor;
  }

  encerrar(): void {
    this.fila.encerrar();
  }

  /** A note takes no number yet: it is queued whenever a package is here, and waits until it can be issued. */
  registrarNaFila({ vendaId, totalCentavos, operadorId, cpfNaNota }: DadosEmissao): string | null {
    const pacote = this.nucleo.repositorio.pacote();
    if (!pacote || totalCentavos <= 0) return null;
    return this.nucleo.notas.criarEmFila({
      vendaId,
      terminalId: this.nucleo.terminalId,
      operadorId: operadorId ?? null,
      ambiente: pacote.ambiente,
      valorTotalCentavos: totalCentavos,
      cpfCnpjConsumidor: cpfNaNota,
    });
  }

  async emitir({ vendaId }: DadosEmissao): Promise<ResultadoEmissao> {
    const naoSaiu = (motivo: string, serie: number | null = null, numero: number | null = null) => ({
      emitido: false,
      motivo,
      serie,
      numero,
    });
    try {
      const indisponivel = this.motivoIndisponivel();
      if (indisponivel) return naoSaiu(indisponivel);
      const nota = this.nucleo.notas.porVenda(vendaId);
      if (!nota) return naoSaiu('A nota não foi criada na fila desta venda.');
      const resultado = await this.dentroDaJanela(() => this.processarNota(nota.id));
      if (!resultado) {
        this.fila.agendar(500);
        return naoSaiu(
          'Emitindo em segundo plano. O cupom sai assim que a SEFAZ responder.',
          nota.serie,
          nota.numero,
        );
      }
      const { status, mensagem, acaoSugerida, serie, numero } = resultado;
      const emitido = status === 'AUTORIZADA' || status === 'CONTINGENCIA_PENDENTE';
      if (!emitido) this.fila.agendar(1000);
      return { emitido, motivo: acaoSugerida ? `${mensagem} ${acaoSugerida}` : mensagem, serie, numero };
    } catch (erro) {
      this.fila.agendar(5000);
      return naoSaiu(mensagemDe(erro));
    }
  }

  /** Null when the time is up: the pass goes on, and writes the note's state when it ends. */
  private async dentroDaJanela(iniciar: () => Promise<ResultadoNota>): Promise<ResultadoNota | null> {
    try {
      return await limitarTempo(iniciar(), this.janelaMs, '');
    } catch (erro) {
      if (erro instanceof ErroTempoEsgotado) return null;
      throw erro;
    }
  }

  /** One pass at a time for each note: whoever asks meanwhile gets its answer. */
  processarNota(notaId: string): Promise<ResultadoNota> {
    const emCurso = this.notasEmVoo.get(notaId);
    if (emCurso) return emCurso;
    const passe = processarNota(this.nucleo, notaId).finally(() => this.notasEmVoo.delete(notaId));
    // Whoever stopped waiting must not leave its failure to nobody.
    passe.catch(() => {});
    this.notasEmVoo.set(notaId, passe);
    return passe;
  }

  /** For a person, who may ask at any time. Sent by a clock astray, the note would be issued offline with its date. */
  async reenviar(notaId: string): Promise<ResultadoNota> {
    this.recusarComImpedimento();
    const resultado = await this.processarNota(notaId);
    const espera = resultado.status === 'ENVIADA_SEM_RESPOSTA' ? proximaPergunta(this.nucleo, notaId) : null;
    if (espera === null) return resultado;
    throw new Error(
      `A nota pode já estar autorizada, mas a SEFAZ só pode ser consultada de novo às ${horaCurta(espera)?.slice(0, 5)}. O caixa consulta sozinho: nada a fazer aqui.`,
    );
  }

  /** For a person too, who would take a queue that may not work, or already does, for one without notes. */
  async transmitirPendentes(): Promise<Passada> {
    this.recusarComImpedimento();
    if (this.fila.ocupada)
      throw new Error('O caixa já está transmitindo as notas. Espere um instante e confira a lista.');
    return this.fila.processar(true);
  }

  private recusarComImpedimento(): void {
    const impedimento = this.impedimento();
    if (impedimento) throw new Error(impedimento);
  }

  processarFila(): Promise<Passada> {
    return this.fila.processar();
  }

  reimprimir(notaId: string, operadorId: string | null): string | null {
    return reimprimir(this.nucleo, notaId, operadorId);
  }

  cancelar(notaId: string, justificativa: string, operadorId: string | null): Promise<ResultadoCancelamento> {
    const emCurso = this.cancelamentos.get(notaId);
    if (emCurso) return emCurso;
    const pedido = cancelar(this.nucleo, notaId, justificativa, operadorId).finally(() =>
      this.cancelamentos.delete(notaId),
    );
    this.cancelamentos.set(notaId, pedido);
    return pedido;
  }

  baixarConfiguracao(forcar = false): Promise<boolean> {
    return baixarConfiguracao(this.nucleo, this.identidade, forcar);
  }

  garantirNumeracao(forcar = false): Promise<boolean> {
    return garantirNumeracao(this.nucleo, this.identidade, forcar);
  }

  motivoIndisponivel(): string | null {
    return this.disponibilidade().motivo;
  }

  /** What stops every note. Without numbers, those that have theirs still go to SEFAZ. */
  private impedimento(): string | null {
    return this.disponibilidade().impedimento;
  }

  /** Asked for after every item of a sale: package and credentials are read once. */
  private disponibilidade() {
    const { repositorio } = this.nucleo;
    const pacote = repositorio.pacote();
    const configurado = pacote !== null && repositorio.credenciais() !== null;
    const numeros = pacote ? repositorio.numerosDisponiveis(pacote.ambiente, pacote.serie) : 0;
    const impedimento = impedimentoDe(pacote, configurado, repositorio.desvioDeRelogioSeg());
    const motivo = impedimento ?? (numeros > 0 ? null : SEM_NUMEROS);
    return { pacote, configurado, numeros, impedimento, motivo };
  }

  estado(): EstadoFiscal {
    const { repositorio, notas, agora } = this.nucleo;
    const { pacote, configurado, numeros, motivo } = this.disponibilidade();
    const meiaNoite = new Date(agora());
    meiaNoite.setHours(0, 0, 0, 0);
    return {
      configurado,
      ambiente: pacote?.ambiente ?? null,
      serie: pacote?.serie ?? null,
      emContingencia: repositorio.estadoContingencia().emContingencia,
      ...notas.resumo(meiaNoite.toISOString()),
      certificadoDiasParaVencer: pacote?.certificado?.diasParaVencer ?? null,
      numerosDisponiveis: numeros,
      motivoIndisponivel: motivo,
    };
  }
}

function impedimentoDe(pacote: PacoteFiscal | null, comCredenciais: boolean, desvioSeg: number) {
  if (!pacote) return 'A configuração fiscal ainda não desceu para este caixa. Sincronize com Ctrl+F9.';
  if (!comCredenciais)
    return 'Este caixa está sem o certificado digital. Sincronize com Ctrl+F9 ou chame o administrador.';
  if (pacote.certificado?.bloqueiaEmissao)
    return 'Certificado digital vencido, procure o administrador. Nem a emissão normal nem a contingência funcionam sem ele.';
  if (pacote.ambiente === 'PRODUCAO' && pacote.configuracao.testeHomologacaoOk !== true)
    return 'A emissão em produção exige um teste em homologação antes. Abra Fiscal > NFC-e na retaguarda.';
  const desvio = Math.abs(desvioSeg);
  if (desvio > DESVIO_MAXIMO_SEG)
    return `O relógio deste computador está ${Math.round(desvio / 60)} minutos fora do horário do servidor. Acerte a hora antes de emitir.`;
  return null;
}
