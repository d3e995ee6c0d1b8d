import { execFile, spawn } from 'node:child_process';
import {
  chmodSync,
  existsSync,
  mkdirSync,
  mkdtempSync,
  readFileSync,
  renameSync,
  rmSync,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { setTimeout } from 'node:timers/promises';
import { promisify } from 'node:util';

const executar = promisify(execFile);
const PPD = '/usr/share/ppd/cups-pdf/CUPS-PDF_noopt.ppd';

export interface Impresso {
  arquivo: string;
  paginas: number;
  /** Whole millimetres. */
  largura: number;
  altura: number;
  /** Of each page, with its columns where they stand on the paper. */
  textos: string[];
}

export type ImpressoraDoSistema = Awaited<ReturnType<typeof iniciarImpressoraDoSistema>>;

/**
 * A print system of its own, with one virtual printer that takes any paper size and keeps what it prints. The
 * programs of this process print there until it stops; nothing of the computer's own printers is touched.
 * Among the sizes that its driver lists, A5 measures as many points as `a5` says.
 */
export async function iniciarImpressoraDoSistema(nome = 'Papel', a5 = '421 595') {
  const pasta = mkdtempSync(path.join(tmpdir(), 'pdv-cups-'));
  // Its filters run as another user.
  chmodSync(pasta, 0o755);
  const em = (...partes: string[]) => path.join(pasta, ...partes);
  for (const parte of ['raiz', 'fila/tmp', 'cache', 'estado']) mkdirSync(em(parte), { recursive: true });
  writeFileSync(
    em('cupsd.conf'),
    `Listen ${em('cups.sock')}
Browsing No
DefaultAuthType None
<Location />
Allow all
</Location>
<Policy default>
<Limit All>
Allow all
</Limit>
</Policy>
`,
  );
  writeFileSync(
    em('cups-files.conf'),
    `FileDevice Yes
Sandboxing relaxed
ServerRoot ${em('raiz')}
RequestRoot ${em('fila')}
TempDir ${em('fila/tmp')}
CacheDir ${em('cache')}
StateDir ${em('estado')}
ErrorLog ${em('erros.log')}
AccessLog ${em('acessos.log')}
PageLog ${em('paginas.log')}
`,
  );
  // The driver's own PDF goes through PostScript, which loses the text.
  writeFileSync(
    em('papel.ppd'),
    `${readFileSync(PPD, 'latin1').replaceAll('421 595', a5)}\n*cupsFilter: "application/vnd.cups-pdf 0 -"\n`,
  );

  const servidor = spawn('/usr/sbin/cupsd', ['-f', '-c', em('cupsd.conf'), '-s', em('cups-files.conf')], {
    stdio: 'inherit',
  });
  const fim = new Promise(resolver => servidor.once('exit', resolver));
  const anterior = process.env.CUPS_SERVER;
  process.env.CUPS_SERVER = em('cups.sock');
  while (!existsSync(em('cups.sock')) && servidor.exitCode === null) await setTimeout(20);
  const saida = em('saida.pdf');
  await executar('lpadmin', ['-p', nome, '-E', '-v', `file://${saida}`, '-P', em('papel.ppd')]);
  let impressos = 0;

  return {
    nome,
    /** The one document that was handed to the printer since the last call. */
    async impresso(): Promise<Impresso> {
      // In this order: the file is there as soon as its job begins, and whole once no job is left.
      while (!existsSync(saida) || (await executar('lpstat', ['-o'])).stdout) await setTimeout(50);
      const arquivo = em(`${++impressos}.pdf`);
      renameSync(saida, arquivo);
      const { stdout: dados } = await executar('pdfinfo', [arquivo]);
      const { stdout: texto } = await executar('pdftotext', ['-layout', arquivo, '-']);
      const [, largura, altura] = /Page size: +([\d.]+) x ([\d.]+)/.exec(dados) ?? [];
      const milimetros = (pontos: string | undefined) => Math.round((Number(pontos) / 72) * 25.4);
      return {
        arquivo,
        paginas: Number(/Pages: +(\d+)/.exec(dados)?.[1]),
        largura: milimetros(largura),
        altura: milimetros(altura),
        textos: texto.split('\f').slice(0, -1),
      };
    },
    async parar(): Promise<void> {
      if (anterior === undefined) delete process.env.CUPS_SERVER;
      else process.env.CUPS_SERVER = anterior;
      servidor.kill();
      await fim;
      rmSync(pasta, { recursive: true, force: true });
    },
  };
}
