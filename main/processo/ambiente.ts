import { existsSync } from 'node:fs';
import { homedir } from 'node:os';
import path from 'node:path';
import { pathToFileURL } from 'node:url';
import type { Edicao } from '../../compartilhado/edicao';
import {
  edicaoDoPrograma,
  homologacaoDoPrograma,
  metadadosDoPrograma,
  NOME_DA_EDICAO,
  pastaDoPrograma,
  TITULO_DA_EDICAO,
} from '../edicao';
import { ARGUMENTO_SEGUNDO_PLANO } from '../servicos/loja-rede';

/** What this run was started with: decided once, before anything else. */
export interface Ambiente {
  edicao: Edicao;
  versao: string;
  titulo: string;
  /** Name of this copy in the system: its data folder, its start-at-login entry. */
  nome: string;
  /** Everything that this copy keeps. Two copies with one folder are one program. */
  pastaDeDados: string;
  caminhoBanco: string;
  identidadeDesenvolvimento: boolean;
  /** True for an installed copy, false for the source tree. */
  empacotado: boolean;
  enderecoDaPagina: string;
  iniciarOculto: boolean;
  /** Not to open the program, but to end the one that runs: the installer replaces its files. */
  fechar: boolean;
  /** Where to write a picture of the first screen before ending; for diagnosis. */
  captura: string | null;
}

export function lerAmbiente(env = process.env, argumentos = process.argv): Ambiente {
  const edicao = edicaoDoPrograma();
  const homologacao = homologacaoDoPrograma();
  const { name, version } = metadadosDoPrograma();
  const versao = String(version ?? '');
  const proprio =
    homologacao || edicao === 'CAIXA' ? String(name ?? 'trelvo-mercado') : NOME_DA_EDICAO[edicao];
  const pastaDeDados = path.join(pastaDoUsuario(env), proprio);
  const empacotado = !existsSync(path.join(pastaDoPrograma(), 'vite.config.ts'));
  const paginaLocal = pathToFileURL(path.join(pastaDoPrograma(), 'dist/renderer/index.html')).href;
  return {
    edicao,
    versao,
    titulo: `${TITULO_DA_EDICAO[edicao]} ${versao}${homologacao ? ' - HOMOLOGAÇÃO' : ''}`,
    nome: proprio,
    pastaDeDados,
    caminhoBanco: (!homologacao && env.PDV_BANCO) || path.join(pastaDeDados, 'dados', 'pdv.sqlite'),
    identidadeDesenvolvimento: !empacotado && env.PDV_EXIGIR_PAREAMENTO !== '1',
    empacotado,
    enderecoDaPagina: (!empacotado && env.PDV_URL_DEV) || paginaLocal,
    iniciarOculto: argumentos.includes(ARGUMENTO_SEGUNDO_PLANO),
    fechar: argumentos.includes('--fechar'),
    captura: env.PDV_CAPTURA || null,
  };
}

function pastaDoUsuario(env: NodeJS.ProcessEnv): string {
  if (process.platform === 'win32') return env.APPDATA || path.join(homedir(), 'AppData', 'Roaming');
  if (process.platform === 'darwin') return path.join(homedir(), 'Library', 'Application Support');
  return env.XDG_CONFIG_HOME || path.join(homedir(), '.config');
}
