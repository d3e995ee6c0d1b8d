import { setTimeout as esperar } from 'node:timers/promises';
import type { EstadoDispositivo } from '../../compartilhado/api';
import { mensagemDe } from '../util/erros';
import { agoraIso } from '../util/identificadores';
import {
  explicarFalha,
  interpretarQuadro,
  type LeituraQuadro,
  type ProtocoloBalanca,
  pedidoDePeso,
  quadroPelaMetade,
  recortarQuadro,
} from './balanca-protocolo';
import {
  type Balanca,
  type ComandoBalanca,
  ID_BALANCA,
  type LeituraPeso,
  type StatusDispositivo,
} from './dispositivos';
import type { Transporte } from './transportes';

const ESPERA_RESPOSTA_MS = 1200;
const ENTRE_TENTATIVAS_MS = 250;

/** The checkout scale. An unstable weight never becomes zero: it fails, and the operator reads again. */
export class BalancaSerial implements Balanca {
  readonly id = ID_BALANCA;
  readonly tipo = 'BALANCA';
  estado: EstadoDispositivo = 'FECHADO';
  detalhe = 'Balança fechada.';
  private anterior: Promise<unknown> = Promise.resolve();
  private fechamentos = 0;

  constructor(
    private readonly transporte: Transporte,
    private readonly protocolo: ProtocoloBalanca = 'TOLEDO_9091',
    private readonly casasDecimais = 3,
    private readonly tentativas = 3,
    readonly nome = `Balança (${transporte.descricao})`,
  ) {}

  async abrir(): Promise<void> {
    const { fechamentos } = this;
    let estado: EstadoDispositivo = 'PRONTO';
    let detalhe = `Conectada por ${this.transporte.descricao}, protocolo ${this.protocolo}.`;
    try {
      await this.transporte.abrir();
    } catch (erro) {
      estado = 'ERRO';
      detalhe = mensagemDe(erro);
    }
    if (fechamentos !== this.fechamentos) return;
    this.estado = estado;
    this.detalhe = detalhe;
  }

  async status(): Promise<StatusDispositivo> {
    return { estado: this.estado, detalhe: this.detalhe, verificadoEm: agoraIso() };
  }

  /** One command after the other: two readings at once would take each other's answers. */
  executar(comando: ComandoBalanca): Promise<LeituraPeso> {
    const { fechamentos } = this;
    const vez = this.anterior.then(() => {
      // Closed while it waited: it would open the port again, which may belong to another scale by now.
      if (fechamentos !== this.fechamentos) throw new Error('Balança fechada.');
      return this.cumprir(comando);
    });
    this.anterior = vez.catch(() => {});
    return vez;
  }

  private async cumprir(comando: ComandoBalanca): Promise<LeituraPeso> {
    if (this.estado === 'FECHADO') await this.abrir();
    if (this.estado === 'ERRO' || this.estado === 'FECHADO') throw new Error(this.detalhe);
    if (comando.tipo === 'zerar') {
      // The scale has a button of its own for it; this only confirms that it answers.
      const { ok } = await this.lerUmaVez();
      return { pesoMilesimos: 0, estavel: ok, lidoEm: agoraIso() };
    }

    let falha = '';
    for (let i = 0; i < this.tentativas; i++) {
      const leitura = await this.lerUmaVez();
      this.exigirAberta();
      if (leitura.ok) {
        this.estado = 'PRONTO';
        this.detalhe = 'Pronta.';
        return { pesoMilesimos: leitura.pesoMilesimos, estavel: true, lidoEm: agoraIso() };
      }
      falha = explicarFalha(leitura.motivo);
      if (leitura.motivo === 'SOBRECARGA') break;
      await esperar(ENTRE_TENTATIVAS_MS);
      this.exigirAberta();
    }
    this.detalhe = falha;
    throw new Error(falha);
  }

  /** Closed while a reading went on: another one would open the port again. */
  private exigirAberta(): void {
    if (this.estado === 'FECHADO') throw new Error(this.detalhe);
  }

  async lerUmaVez(): Promise<LeituraQuadro> {
    const { fechamentos } = this;
    // What is still there weighs the previous customer's goods.
    this.transporte.descartarRecebido?.();
    const pedido = pedidoDePeso(this.protocolo);
    if (pedido.length > 0) await this.transporte.escrever(pedido);
    const fim = performance.now() + ESPERA_RESPOSTA_MS;
    let resposta = await this.transporte.ler(ESPERA_RESPOSTA_MS);
    // A scale that talks all the time is mostly caught in the middle of a frame; others may pause in one.
    const incompleta = () => quadroPelaMetade(resposta) || (pedido.length === 0 && !recortarQuadro(resposta));
    while (fechamentos === this.fechamentos && incompleta()) {
      const resto = await this.transporte.ler(fim - performance.now());
      if (resto.length === 0) break;
      resposta = Buffer.concat([resposta, resto]);
    }
    return interpretarQuadro(resposta, this.protocolo, this.casasDecimais);
  }

  async fechar(): Promise<void> {
    this.fechamentos++;
    this.estado = 'FECHADO';
    this.detalhe = 'Balança fechada.';
    await this.transporte.fechar().catch(() => {});
  }
}
