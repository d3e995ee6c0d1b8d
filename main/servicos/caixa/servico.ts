import type { CaixaDiaAnterior, Recusa, Resposta, SessaoCaixa } from '../../../compartilhado/api';
import { abrir } from './abertura';
import { gravarMovimento, saldoDinheiro, type TipoMovimento } from './gaveta';
import type { DependenciasCaixa, NucleoCaixa } from './nucleo';
import { sessaoAberta, sessaoDeOutroDia, travaDiaAnterior } from './sessao';
import { Vez } from './vez';

/** The cash drawer of this terminal, from its opening to the count that closes it. */
export class ServicoCaixa {
  private readonly nucleo: NucleoCaixa;
  private readonly vez = new Vez();

  constructor(dependencias: DependenciasCaixa) {
    this.nucleo = { agora: () => new Date(), ...dependencias };
  }

  sessaoAberta(): SessaoCaixa | null {
    return sessaoAberta(this.nucleo);
  }

  sessaoDeOutroDia(): CaixaDiaAnterior | null {
    return sessaoDeOutroDia(this.nucleo);
  }

  /** Null, or the refusal of whatever may not go on while a session of another day is open. */
  travaDiaAnterior(): Recusa | null {
    return travaDiaAnterior(this.nucleo);
  }

  abrir(valorCentavos: number, observacao?: string | null): Promise<Resposta<SessaoCaixa>> {
    return this.vez.fazer(['abrir', valorCentavos, observacao], () =>
      abrir(this.nucleo, valorCentavos, observacao),
    );
  }

  /** Answers the movement's id. Call it inside the transaction of the fact that moves the money. */
  gravarMovimento(
    sessaoId: string,
    tipo: TipoMovimento,
    direcao: 'ENTRADA' | 'SAIDA',
    valorCentavos: number,
    motivo: string,
    vendaId: string | null,
    finalizadoraId: string | null,
    observacao?: string | null,
  ): string {
    return gravarMovimento(this.nucleo, {
      sessaoId,
      tipo,
      direcao,
      valorCentavos,
      motivo,
      vendaId,
      finalizadoraId,
      observacao,
    }).id;
  }

  saldoDinheiro(): number {
    return saldoDinheiro(this.nucleo);
  }
}
