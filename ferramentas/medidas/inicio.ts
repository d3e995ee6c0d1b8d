import { spawn } from 'node:child_process';
import path from 'node:path';
import { abrirJanelaDoNavegador } from '../../main/plataforma/janela';
import type { Medida } from '../medir-linha';

const VEZES = 12;

/** Tells when the program answers the window for the first time, from outside of the program. */
const ESCUTA = `import { Socket } from 'node:net';
const { write } = Socket.prototype;
Socket.prototype.write = function (dados, ...resto) {
  if (String(dados).includes('__janelaResponder')) process.kill(process.pid, 'SIGKILL');
  return write.call(this, dados, ...resto);
};`;

/** From the process's start to the page's first answer, beside the same browser that opens an empty page. */
const medir: Medida = async ({ caminho, pasta }) => {
  const env = { ...process.env, XDG_CONFIG_HOME: pasta, APPDATA: pasta, PDV_BANCO: caminho };
  const programa = path.resolve(import.meta.dirname, '../../dist/main/index.js');
  const abrirPrograma = () =>
    new Promise<void>((resolver, recusar) => {
      const escuta = `data:text/javascript,${encodeURIComponent(ESCUTA)}`;
      const filho = spawn(process.execPath, ['--import', escuta, programa], { env, stdio: 'inherit' });
      filho.once('exit', (codigo, sinal) =>
        sinal === 'SIGKILL' ? resolver() : recusar(new Error(`O programa terminou com ${codigo ?? sinal}`)),
      );
    });
  const abrirVazia = async () => {
    const navegador = await abrirJanelaDoNavegador(path.join(pasta, 'navegador'));
    await navegador.pagina.waitForFunction(() => document.readyState === 'complete');
    return navegador;
  };

  const tempos: number[] = [];
  const vazias: number[] = [];
  for (let vez = 0; vez <= VEZES; vez++) {
    let inicio = performance.now();
    await abrirPrograma();
    tempos.push(performance.now() - inicio);
    inicio = performance.now();
    const navegador = await abrirVazia();
    vazias.push(performance.now() - inicio);
    await navegador.matar();
  }
  // The first run of each writes the browser's profile.
  return [
    {
      nome: 'do início à primeira resposta na janela',
      tempos: tempos.slice(1),
      referencia: { nome: 'navegador com página vazia', tempos: vazias.slice(1) },
      limite: { vezes: 2 },
    },
  ];
};
export default medir;
