import type { EstadoIdentidade, FaseIdentidade } from '../../../compartilhado/api';
import { type Banco, emTransacao } from '../../dados/conexao';
import { gravarConfiguracao } from '../../dados/configuracao';
import { agoraIso } from '../../util/identificadores';
import type { AcessoRetaguarda } from '../ligacao-retaguarda/acesso';
import {
  apelidoDoDispositivo,
  descricaoDoSistema,
  urlDestaExecucao,
  urlSugerida,
} from '../ligacao-retaguarda/identidade-ambiente';
import { foiPareadoDeNovo, gravarIdentidade, type IdentidadeTerminal, paraUi } from './identidade';
import { conferirNaRetaguarda, MENSAGEM_REVOGADO, type ResultadoConferencia } from './pareamento';

export const ATRASO_PRIMEIRA_CONFERENCIA_MS = 15_000;
export const INTERVALO_CONFERENCIA_MS = 21_600_000;
export const INTERVALO_REAVALIAR_BLOQUEIO_MS = 20_000;

export const MENSAGEM_NAO_RECONHECIDO =
  'A retaguarda não reconhece mais este caixa (o cadastro dele foi refeito). Para voltar a vender, gere um novo código em Cadastros > Caixas, na linha deste caixa, e use "Tenho um código de pareamento novo".';

/** Identities that no back office knows, and what a check of them answers. */
const NAO_CONFERIDAS: Partial<Record<IdentidadeTerminal['origem'], string>> = {
  DESENVOLVIMENTO: 'Identidade de desenvolvimento: nada é conferido na retaguarda.',
  BALCAO_LOJA: 'Balcão da loja: fala só com o caixa do balcão.',
};

/**
 * The identity of this terminal while the program runs, and the screen that it calls for. Only a revocation and a
 * token that the back office no longer knows change what the terminal may do, and neither cuts a sale.
 */
export class ServicoIdentidade {
  private ultimoRetorno: string | null = null;
  /** The block comes from an unknown token, not from a revocation. */
  private naoReconhecido = false;
  private primeira: NodeJS.Timeout | undefined;
  private relogio: NodeJS.Timeout | undefined;
  private reavaliacao: NodeJS.Timeout | undefined;
  private aoMudar: ((estado: EstadoIdentidade) => void) | null = null;

  constructor(
    private readonly banco: Banco,
    private readonly identidade: IdentidadeTerminal,
    private readonly retaguarda: AcessoRetaguarda,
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
  marcarRevogado(detalhe: string): void {
    if (this.revogado()) return;
    this.ultimoRetorno = detalhe;
    this.revogar();
  }

  fase(): FaseIdentidade {
    return this.revogado() && this.seguroParaBloquear() ? 'BLOQUEADO' : 'PRONTO';
  }

  estado(): EstadoIdentidade {
    const fase = this.fase();
    const motivo = this.naoReconhecido ? MENSAGEM_NAO_RECONHECIDO : MENSAGEM_REVOGADO;
    return {
      ...estadoSemIdentidade(this.versao, this.ultimoRetorno),
      fase,
      identidade: paraUi(this.identidade),
      urlRetaguardaSugerida: this.identidade.urlRetaguarda || urlSugerida(),
      motivoBloqueio: fase === 'BLOQUEADO' ? motivo : null,
    };
  }

  /** Starts the checks; `aoMudar` hears of every new state. */
  iniciar(aoMudar: (estado: EstadoIdentidade) => void): void {
    this.aoMudar = aoMudar;
    if (this.identidade.origem !== 'PAREAMENTO') return;
    if (this.revogado()) this.agendarReavaliacao();
    this.primeira = setTimeout(() => void this.conferir(), ATRASO_PRIMEIRA_CONFERENCIA_MS).unref();
    this.relogio = setInterval(() => void this.conferir(), INTERVALO_CONFERENCIA_MS).unref();
  }

  /** A check under way still counts, but tells nobody. */
  parar(): void {
    clearTimeout(this.primeira);
    clearInterval(this.relogio);
    this.pararReavaliacao();
    this.aoMudar = null;
  }

  async conferir(): Promise<EstadoIdentidade> {
    const semConferencia = NAO_CONFERIDAS[this.identidade.origem];
    if (semConferencia) {
      this.ultimoRetorno = semConferencia;
      return this.estado();
    }
    const resultado = await conferirNaRetaguarda(this.retaguarda.urlRetaguarda(), this.retaguarda.token());
    this.ultimoRetorno = resultado.detalhe;
    switch (resultado.situacao) {
      case 'REVOGADO':
        this.revogar();
        break;
      case 'TOKEN_INVALIDO':
        this.naoReconhecido = true;
        if (this.revogado()) this.aguardarBloqueio();
        else this.revogar();
        break;
      case 'OK':
        this.confirmar(resultado);
        break;
      case 'INACESSIVEL':
        this.avisar();
    }
    return this.estado();
  }

  private revogar(): void {
    const agora = agoraIso();
    Object.assign(this.identidade, { revogadoEm: agora, ultimaConferenciaEm: agora });
    this.gravar();
    this.aguardarBloqueio();
  }

  private confirmar({ atualizacao, corRetaguarda, bloqueioInatividadeMinutos }: ResultadoConferencia): void {
    this.naoReconhecido = false;
    Object.assign(this.identidade, atualizacao, { revogadoEm: null, ultimaConferenciaEm: agoraIso() });
    this.gravar({
      ...(corRetaguarda !== undefined && { corRetaguarda: corRetaguarda ?? '' }),
      ...(bloqueioInatividadeMinutos !== undefined && {
        bloqueioInatividadeMinutos: String(bloqueioInatividadeMinutos),
      }),
    });
    this.avisar();
  }

  /** What could not be stored holds until the program ends: no sale is disturbed by it. */
  private gravar(configuracoes: Record<string, string> = {}): void {
    const { banco, identidade } = this;
    const doAmbiente = urlDestaExecucao();
    try {
      emTransacao(banco, () => {
        // An answer to who this terminal was must not undo who it is.
        if (foiPareadoDeNovo(banco, identidade)) return;
        gravarIdentidade(banco, identidade);
        if (doAmbiente) gravarConfiguracao(banco, 'urlRetaguarda', doAmbiente);
        for (const [chave, valor] of Object.entries(configuracoes)) gravarConfiguracao(banco, chave, valor);
      });
    } catch (erro) {
      console.error('A identidade do caixa não foi gravada:', erro);
    }
  }

  private aguardarBloqueio(): void {
    this.agendarReavaliacao();
    this.avisar();
  }

  /** The screen blocks, or comes back, once no sale is open. */
  private agendarReavaliacao(): void {
    if (!this.aoMudar) return;
    this.reavaliacao ??= setInterval(() => {
      if (this.revogado() && !this.seguroParaBloquear()) return;
      this.pararReavaliacao();
      this.avisar();
    }, INTERVALO_REAVALIAR_BLOQUEIO_MS).unref();
  }

  private pararReavaliacao(): void {
    clearInterval(this.reavaliacao);
    this.reavaliacao = undefined;
  }

  private avisar(): void {
    try {
      this.aoMudar?.(this.estado());
    } catch {
      // The window is closing.
    }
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
