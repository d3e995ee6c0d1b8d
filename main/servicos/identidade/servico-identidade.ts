import type { EstadoIdentidade, FaseIdentidade } from '../../../compartilhado/api';
import type { Banco } from '../../dados/conexao';
import { agoraIso } from '../../util/identificadores';
import { gravarIdentidade, type IdentidadeTerminal, paraUi } from './identidade';
import { apelidoDoDispositivo, descricaoDoSistema, urlSugerida } from './identidade-ambiente';

export const MENSAGEM_REVOGADO =
  'Este caixa foi revogado na retaguarda e não pode mais vender. Procure o responsável pela loja para liberar o terminal de novo ou gerar um novo código de pareamento.';

/** The identity of this terminal while the program runs, and the screen that it calls for. */
export class ServicoIdentidade {
  constructor(
    private readonly banco: Banco,
    private readonly identidade: IdentidadeTerminal,
    private readonly versao: string,
    /** False while blocking would cut a sale. */
    private readonly seguroParaBloquear: () => boolean = () => true,
  ) {}

  atual(): IdentidadeTerminal {
    return this.identidade;
  }

  token(): string {
    return this.identidade.token;
  }

  revogado(): boolean {
    return this.identidade.origem !== 'BALCAO_LOJA' && this.identidade.revogadoEm !== null;
  }

  /** Reported by the sync. Stored at once, so that the next start is blocked too. */
  marcarRevogado(_detalhe: string): void {
    if (this.revogado()) return;
    const agora = agoraIso();
    Object.assign(this.identidade, { revogadoEm: agora, ultimaConferenciaEm: agora });
    try {
      gravarIdentidade(this.banco, this.identidade);
    } catch (erro) {
      console.error('A revogação do caixa não foi gravada:', erro);
    }
  }

  fase(): FaseIdentidade {
    return this.revogado() && this.seguroParaBloquear() ? 'BLOQUEADO' : 'PRONTO';
  }

  estado(): EstadoIdentidade {
    const fase = this.fase();
    return {
      ...estadoSemIdentidade(this.versao),
      fase,
      identidade: paraUi(this.identidade),
      urlRetaguardaSugerida: this.identidade.urlRetaguarda || urlSugerida(),
      motivoBloqueio: fase === 'BLOQUEADO' ? MENSAGEM_REVOGADO : null,
    };
  }
}

export function estadoSemIdentidade(versao: string, ultimoRetorno: string | null = null): EstadoIdentidade {
  return {
    fase: 'PAREAMENTO',
    identidade: null,
    urlRetaguardaSugerida: urlSugerida(),
    apelidoDispositivo: apelidoDoDispositivo(),
    sistema: descricaoDoSistema(),
    motivoBloqueio: null,
    ultimoRetorno,
    versao,
  };
}
