/*
 * Drives a receipt printer over a transport, keeping a state and a message about it for the
 * operator. Commands open the connection first when the state is FECHADO, become bytes through
 * escpos and are written; status questions write a request and read the reply on the same
 * transport. Opening and status readings check a count of closings before they change the state,
 * so a late answer leaves a closed printer closed.
 */
import type { EstadoDispositivo } from '../../compartilhado/api';
import { mensagemDe } from '../util/erros';
import { agoraIso } from '../util/identificadores';
import {
  type ComandoImpressora,
  ID_IMPRESSORA,
  type Impressora,
  type ResultadoImpressora,
  type StatusDispositivo,
  type UltimoDocumento,
} from './dispositivos';
import * as escpos from './escpos';
import type { Transporte } from './transportes';

/** The receipt printer, on whatever carries its bytes. */
export class ImpressoraEscPos implements Impressora {
  readonly id = ID_IMPRESSORA;
  readonly tipo = 'IMPRESSORA_TERMICA';
  estado: EstadoDispositivo = 'FECHADO';
  detalhe = 'Impressora fechada.';
  private ultimoDocumento: UltimoDocumento = { documento: '', conteudo: '' };
  private leitura: Promise<void> | null = null;
  /**
   * A count and not a flag: closed and opened again must still differ from never closed.
   */
  private fechamentos = 0;

  constructor(
    private readonly transporte: Transporte,
    private readonly perfil = escpos.PERFIL_PADRAO,
    readonly nome = `Impressora térmica (${transporte.descricao})`,
  ) {}

  async abrir(): Promise<void> {
    // Taken before the first await, so that a close during the opening is noticed.
    const vigente = this.enquantoNaoFechar();
    try {
      await this.transporte.abrir();
    } catch (erro) {
      // A failed opening shows in the state and is not thrown: abrir resolves all the same.
      if (vigente()) this.mudar('ERRO', mensagemDe(erro));
      return;
    }
    if (!vigente()) return;
    this.mudar('PRONTO', `Conectada por ${this.transporte.descricao}.`);
    // PRONTO holds only until this reading, which may turn it into SEM_PAPEL or ERRO.
    await this.atualizarStatusDoPapel();
  }

  async status(): Promise<StatusDispositivo> {
    // A closed printer is not asked, since the question itself would write to the transport.
    if (this.estado !== 'FECHADO') await this.atualizarStatusDoPapel();
    return { estado: this.estado, detalhe: this.detalhe, verificadoEm: agoraIso() };
  }

  /** Callers that ask at the same moment share one reading, or they would take each other's answers. */
  atualizarStatusDoPapel(): Promise<void> {
    // lerStatus turns its failures into a state, so nobody who shares the reading gets a rejection
    // from the printer.
    this.leitura ??= this.lerStatus().finally(() => {
      this.leitura = null;
    });
    return this.leitura;
  }

  private async lerStatus(): Promise<void> {
    const vigente = this.enquantoNaoFechar();
    try {
      const papel = await this.perguntar(escpos.STATUS_DO_PAPEL, 600);
      if (!vigente()) return;
      if (papel === undefined) {
        // Many connections never answer. A lost answer must not wipe out the "no paper" read before.
        if (this.estado === 'ERRO' || this.estado === 'FECHADO') {
          // The request was written without an error, so silence still counts as connected.
          this.mudar('PRONTO', `Conectada por ${this.transporte.descricao} (sem retorno de status).`);
        }
        return;
      }
      const causa = await this.perguntar(escpos.STATUS_DA_IMPRESSORA, 400);
      if (!vigente()) return;
      const { poucoPapel, semPapel } = escpos.lerStatusPapel(papel);
      // A missing second answer is read as 0, so that the paper reading is still used.
      const { tampaAberta, comErro } = escpos.lerStatusImpressora(causa ?? 0);
      // One state has to stand for several conditions, the first match winning: no paper with the
      // cover open shows SEM_PAPEL. Paper running low stays PRONTO and changes only the message.
      if (semPapel) this.mudar('SEM_PAPEL', 'Acabou o papel. Troque a bobina.');
      else if (tampaAberta) this.mudar('ERRO', 'A tampa da impressora está aberta.');
      else if (comErro) this.mudar('ERRO', 'A impressora acusou erro. Desligue e ligue de novo.');
      else this.mudar('PRONTO', poucoPapel ? 'Papel acabando: deixe uma bobina à mão.' : 'Pronta.');
    } catch (erro) {
      if (vigente()) this.mudar('ERRO', mensagemDe(erro));
    }
  }

  /** The last byte counts: earlier ones may answer an older request. */
  private async perguntar(n: number, espera: number): Promise<number | undefined> {
    this.transporte.descartarRecebido?.();
    await this.transporte.escrever(escpos.pedirStatus(n));
    // An empty buffer gives undefined here, which lerStatus takes for no answer.
    return (await this.transporte.ler(espera)).at(-1);
  }

  async executar(comando: ComandoImpressora): Promise<ResultadoImpressora> {
    await this.abrirSeFechada();
    try {
      return await this.cumprir(comando);
    } catch (erro) {
      const mensagem = mensagemDe(erro);
      // A close during the command may be what made it fail, and FECHADO must then stand.
      if (this.estado !== 'FECHADO') this.mudar('ERRO', mensagem);
      throw new Error(mensagem, { cause: erro });
    }
  }

  private async cumprir(comando: ComandoImpressora): Promise<ResultadoImpressora> {
    if (comando.tipo === 'imprimir') {
      const { documento, conteudo } = comando;
      await this.transporte.escrever(escpos.renderizar(conteudo, this.perfil));
      // Set only after the write went through: a failed print leaves the previous document here.
      this.ultimoDocumento = { documento, conteudo };
      return { impresso: true, documento, detalhe: `Impresso em ${this.transporte.descricao}` };
    }
    if (comando.tipo === 'abrir_gaveta') {
      // Answered with impresso false and not thrown, and no byte is sent.
      if (!this.perfil.possuiGaveta) {
        return { impresso: false, documento: 'gaveta', detalhe: 'Este caixa não tem gaveta.' };
      }
      await this.transporte.escrever(escpos.pulsoGaveta(this.perfil));
      return { impresso: true, documento: 'gaveta', detalhe: 'Gaveta aberta.' };
    }
    await this.transporte.escrever(escpos.avancarLinhas(comando.linhas));
    return { impresso: true, documento: 'avanco', detalhe: `Avançou ${comando.linhas} linhas` };
  }

  async imprimirTeste(): Promise<void> {
    await this.abrirSeFechada();
    try {
      await this.transporte.escrever(escpos.paginaDeTeste(this.perfil, this.nome));
    } catch (erro) {
      // Without the system's code, which would read as trouble with the program's own folder.
      throw new Error(mensagemDe(erro), { cause: erro });
    }
  }

  /** For a document that prints in parts. */
  async cortarPapel(): Promise<void> {
    await this.transporte.escrever(escpos.cortar(this.perfil));
  }

  async fechar(): Promise<void> {
    // Count and state change before the await, so work that wakes while the transport closes
    // already finds both.
    this.fechamentos++;
    this.mudar('FECHADO', 'Impressora fechada.');
    await this.transporte.fechar().catch(() => {});
  }

  lerUltimoDocumento(): UltimoDocumento {
    return this.ultimoDocumento;
  }

  private async abrirSeFechada(): Promise<void> {
    if (this.estado !== 'FECHADO') return;
    await this.abrir();
    // The cast undoes the narrowing from the first line, which the compiler keeps across abrir.
    // FECHADO here means that somebody closed the printer during the opening; ERRO passes, and the
    // write that follows reports its own failure.
    if ((this.estado as EstadoDispositivo) === 'FECHADO') throw new Error(this.detalhe);
  }

  /**
   * Work under way when the printer is closed must neither speak for it nor connect again: the port
   * may already belong to the device that took its place.
   */
  private enquantoNaoFechar(): () => boolean {
    // Copies the number as it is now: taken at 0, the check turns false once a close makes it 1,
    // and stays false after a new opening.
    const { fechamentos } = this;
    return () => this.fechamentos === fechamentos;
  }

  private mudar(estado: EstadoDispositivo, detalhe: string): void {
    this.estado = estado;
    this.detalhe = detalhe;
  }
}
