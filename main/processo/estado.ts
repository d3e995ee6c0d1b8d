import type { Contexto } from '../contexto';
import type { Bandeja, Janela, Plataforma } from '../plataforma/contrato';
import {
  criarFilaDeImpressao,
  type FilaImpressaoSegundoPlano,
} from '../servicos/documentos/fila-segundo-plano';
import type { Ambiente } from './ambiente';
import { criarPonte, type PonteDaJanela } from './ponte';

/** The one record of the running process. Whatever start-up, window and exit share stands here. */
export interface Processo {
  readonly ambiente: Ambiente;
  readonly plataforma: Plataforma;
  readonly ponte: PonteDaJanela;
  ctx: Contexto | null;
  /** Each ends something that would wake by itself while the terminal is open. */
  readonly paradas: (() => void)[];
  readonly filaDeImpressao: FilaImpressaoSegundoPlano;
  janela: Janela | null;
  bandeja: Bandeja | null;
  janelaJaCriada: boolean;
  iniciarOculto: boolean;
  /** A quit is under way. */
  saindo: boolean;
  saindoParaAtualizar: boolean;
  /** What this terminal reserved is being given back before the quit. */
  liberandoAoSair: boolean;
  /** The last window has closed, or an update is being installed. */
  encerrando: boolean;
  /** The operator chose to lose the sale in progress. */
  fecharMesmoAssim: boolean;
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
    paradas: [],
    filaDeImpressao: criarFilaDeImpressao({ registrar: console.log }),
    janela: null,
    bandeja: null,
    janelaJaCriada: false,
    iniciarOculto: ambiente.iniciarOculto,
    saindo: false,
    saindoParaAtualizar: false,
    liberandoAoSair: false,
    encerrando: false,
    fecharMesmoAssim: false,
    encerramentoDosServicos: null,
    ultimoRetornoPareamento: null,
  };
  return processo;
}
