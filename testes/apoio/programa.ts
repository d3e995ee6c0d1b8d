import { mkdirSync, mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';
import type { Page } from 'puppeteer-core';
import { ALTURA_BARRA_JANELA } from '../../compartilhado/cores-tema';
import { abrirBanco } from '../../main/dados/conexao';
import { criarPlataforma } from '../../main/plataforma';
import type { JanelaDoNavegador } from '../../main/plataforma/janela';
import { type Ambiente, lerAmbiente } from '../../main/processo/ambiente';
import { criarProcesso } from '../../main/processo/estado';
import { iniciar } from '../../main/processo/partida';
import { encerrarServicos } from '../../main/processo/saida';
import { gravarIdentidade } from '../../main/servicos/identidade/identidade';
import { identidadePareada } from './retaguarda';

export type ProgramaAberto = Awaited<ReturnType<typeof abrirPrograma>>;

/**
 * The whole program in this process, with a real window on a data folder of its own. `pagina` presses real
 * keys and reads the screen; `ctx` is the terminal behind it. Give `pasta` to open the same terminal again.
 */
export async function abrirPrograma({ pasta = '', ...outros }: Partial<Ambiente> & { pasta?: string } = {}) {
  const pastaDeDados = pasta || mkdtempSync(path.join(tmpdir(), 'pdv-janela-'));
  const ambiente = {
    ...lerAmbiente({}, []),
    pastaDeDados,
    caminhoBanco: path.join(pastaDeDados, 'dados', 'pdv.sqlite'),
    ...outros,
  };
  const real = criarPlataforma({ pasta: pastaDeDados, alturaDaBarra: ALTURA_BARRA_JANELA });
  let terminou: (codigo: number) => void;
  const fim = new Promise<number>(resolver => {
    terminou = resolver;
  });
  const processo = criarProcesso(ambiente, {
    ...real,
    sistema: { ...real.sistema, documentos: async () => pastaDeDados },
    terminar: codigo => terminou(codigo),
  });
  await iniciar(processo);
  const janela = processo.janela as JanelaDoNavegador | null;
  if (!janela?.pagina || !processo.ctx) throw new Error('O programa não abriu a janela.');
  return {
    processo,
    janela,
    ctx: processo.ctx,
    pagina: janela.pagina as Page,
    pasta: pastaDeDados,
    /** The exit code, once the program has ended by itself. */
    fim,
    async fechar({ guardarPasta = false } = {}) {
      await janela.esconder();
      await encerrarServicos(processo);
      // Its browser would still write into the folder.
      await real.impressao.encerrar();
      real.instancia.soltar();
      if (!guardarPasta) rmSync(pastaDeDados, { recursive: true, force: true, maxRetries: 5 });
    },
  };
}

/** A register that was paired with this back office, with its catalogue. */
export async function abrirPareado(
  retaguarda: Parameters<typeof identidadePareada>[0],
  ambiente: Partial<Ambiente> = {},
): Promise<ProgramaAberto> {
  const pasta = mkdtempSync(path.join(tmpdir(), 'pdv-janela-'));
  mkdirSync(path.join(pasta, 'dados'));
  const banco = abrirBanco(path.join(pasta, 'dados', 'pdv.sqlite'));
  gravarIdentidade(banco, identidadePareada(retaguarda));
  banco.close();
  const programa = await abrirPrograma({ pasta, ...ambiente });
  await programa.ctx.sync.sincronizarAgora();
  return programa;
}
