import type { Contexto } from '../contexto';
import { AVISAR } from '../ipc/pagina';
import type { Bandeja, Janela, Plataforma } from '../plataforma/contrato';
import {
  criarFilaDeImpressao,
  type FilaImpressaoSegundoPlano,
} from '../servicos/documentos/fila-segundo-plano';
import type { ServicoAtualizacao } from '../servicos/manutencao/atualizacao';
import type { ServicoBackupLocal } from '../servicos/manutencao/backup-local';
import type { Ambiente } from './ambiente';
import { Paradas } from './paradas';
import { criarPonte, type PonteDaJanela } from './ponte';

/** How far the program is on its way out. Only a close that the operator calls off leads back to the first. */
export type Fase =
  | 'ABERTO'
  /** A quit was asked for: the window closes where it would only hide. */
  | 'SAINDO'
  /** A quit from the tray, which ends the process itself once it gave back what this terminal reserved. */
  | 'LIBERANDO'
  /** The operator chose to lose the sale in progress. */
  | 'PERDENDO_VENDA'
  /** The window closes, and then all services stop. */
  | 'ENCERRANDO'
  /** The same for an update, whose installer opens the program again. */
  | 'ATUALIZANDO';

/** The one record of the running process. Whatever start-up, window and exit share stands here. */
export interface Processo {
  readonly ambiente: Ambiente;
  readonly plataforma: Plataforma;
  readonly ponte: PonteDaJanela;
  ctx: Contexto | null;
  /** Beside the context, which can be built and run without it. */
  atualizacao: ServicoAtualizacao | null;
  backupLocal: (() => Promise<ServicoBackupLocal>) | null;
  readonly paradas: Paradas;
  readonly filaDeImpressao: FilaImpressaoSegundoPlano;
  janela: Janela | null;
  bandeja: Bandeja | null;
  janelaJaCriada: boolean;
  iniciarOculto: boolean;
  fase: Fase;
  /** False where whoever asks for the end may be a set-up itself, or the computer going off. */
  atualizarAoSair: boolean;
  /** Somebody asked for the program while it was ending. */
  reabrirAoTerminar: boolean;
  encerramentoDosServicos: Promise<void> | null;
  ultimoRetornoPareamento: string | null;
}

export function criarProcesso(ambiente: Ambiente, plataforma: Plataforma): Processo {
  const processo: Processo = {
    ambiente,
    plataforma,
    ponte: criarPonte({
      corDaBarra: cor => processo.janela?.pintarBarra(cor),
      impressoras: () => plataforma.sistema.impressoras(),
    }),
    ctx: null,
    atualizacao: null,
    backupLocal: null,
    paradas: new Paradas(),
    filaDeImpressao: criarFilaDeImpressao({ registrar: console.log }),
    janela: null,
    bandeja: null,
    janelaJaCriada: false,
    iniciarOculto: ambiente.iniciarOculto,
    fase: 'ABERTO',
    atualizarAoSair: true,
    reabrirAoTerminar: false,
    encerramentoDosServicos: null,
    ultimoRetornoPareamento: null,
  };
  return processo;
}

/** An event without a window is lost: the page asks for the current state when it opens. */
export function enviarParaJanela(processo: Processo, canal: string, dados: unknown): void {
  processo.janela?.avisar(AVISAR, canal, dados);
}
