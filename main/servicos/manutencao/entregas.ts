// What the back office prepared for a device of the store: it waits there until a register has delivered it.

import { randomBytes } from 'node:crypto';
import type { Banco } from '../../dados/conexao';
import { registrarEventoHardware } from '../../hardware/configuracao';
import { mensagemDe } from '../../util/erros';
import { comoRegistro, texto } from '../../util/leitura';
import type { AcessoRetaguarda } from '../ligacao-retaguarda/acesso';
import { type ChamadaRetaguarda, ligarRetaguarda } from '../ligacao-retaguarda/chamada-retaguarda';

export interface TipoDeEntrega {
  rota: string;
  /** Names the piece in its confirmation. */
  chave: string;
  dispositivo: string;
  eventos: { entregue: string; falhou: string };
}

export interface Peca {
  id: string;
  /** Written into the trail of the device. */
  motivo: string;
  /** Answers where it went. */
  entregar(): Promise<string>;
}

export class Entregas {
  private readonly retaguarda: ChamadaRetaguarda;

  constructor(
    private readonly banco: Banco,
    private readonly acesso: AcessoRetaguarda,
    private readonly tipo: TipoDeEntrega,
    tempoLimiteMs: number,
  ) {
    this.retaguarda = ligarRetaguarda(acesso, tempoLimiteMs);
  }

  temRetaguarda(): boolean {
    return this.acesso.urlRetaguarda() !== '';
  }

  async buscar(): Promise<Record<string, unknown>> {
    return comoRegistro(await this.chamar('GET'));
  }

  /** Never fails. Answers why the piece was not delivered, or null when it was. */
  async entregar({ id, motivo, entregar }: Peca): Promise<string | null> {
    const { chave, eventos } = this.tipo;
    try {
      const destino = await entregar();
      await this.chamar('POST', { [chave]: id, ok: true });
      this.registrar(eventos.entregue, motivo, destino);
      return null;
    } catch (erro) {
      const razao = mensagemDe(erro);
      // Otherwise it would wait there for ever, with nobody knowing why.
      await this.chamar('POST', { [chave]: id, ok: false, erro: razao }).catch(() => {});
      this.registrar(eventos.falhou, motivo, razao);
      return razao;
    }
  }

  private async chamar(metodo: 'GET' | 'POST', corpo?: unknown): Promise<unknown> {
    const resposta = await this.retaguarda(metodo, this.tipo.rota, corpo);
    if (resposta === null) throw new Error('A retaguarda respondeu algo que não se entende.');
    return resposta;
  }

  /** A trail that can't be written changes nothing of what was delivered. */
  private registrar(evento: string, motivo: string, detalhe: string): void {
    try {
      registrarEventoHardware(this.banco, {
        id: randomBytes(16).toString('hex'),
        dispositivo: this.tipo.dispositivo,
        evento,
        motivo: motivo.slice(0, 120),
        detalhe: detalhe.slice(0, 300),
      });
    } catch (erro) {
      console.error(`Não foi possível registrar ${evento}:`, erro);
    }
  }
}

export function deBase64(conteudo: unknown): Buffer {
  return Buffer.from(texto(conteudo), 'base64');
}

/** An empty file would take every product off a scale. */
export function conteudoDe(base64: unknown): Buffer {
  const bytes = deBase64(base64);
  if (bytes.length === 0) throw new Error('O conteúdo veio vazio da retaguarda.');
  return bytes;
}
