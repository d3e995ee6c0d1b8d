import { createHash } from 'node:crypto';
import { createReadStream } from 'node:fs';
import { mkdir, open, readdir, rename, rm } from 'node:fs/promises';
import path from 'node:path';
import { ARQUIVO_DO_FEED, conferirEntrada, type EntradaDoFeed, nomeDoInstalador } from './entrada-do-feed';
import { ehMaisNova } from './versoes';

const MAIOR_ENTRADA_BYTES = 64 * 1024;
/** Of the server. A slow line may take as long as it needs. */
const SILENCIO_MAXIMO_MS = 60_000;

export interface EventosDoAtualizador {
  /** The download begins. */
  disponivel(versao: string): void;
  emDia(versao: string): void;
  progresso(percentual: number): void;
  /** Complete and as its owner signed it. Told again whenever a check finds the same release. */
  baixada(versao: string): void;
  erro(erro: unknown): void;
}

export interface DependenciasAtualizador {
  /** How the names of its set-ups begin. */
  programa: string;
  versaoInstalada: string;
  /** Of whoever publishes the releases. Without it nothing installs. */
  chavePublica: string;
  pasta: string;
  /** Starts a set-up that goes on when this process has ended; fails at once when it can't start. */
  executar(instalador: string, reabrir: boolean): void;
}

/** Looks for a newer release, brings its set-up and runs it: nothing that its owner did not sign. */
export class Atualizador {
  private feed = '';
  private eventos: EventosDoAtualizador | null = null;
  private baixando = false;
  private pronta: EntradaDoFeed | null = null;

  constructor(private readonly deps: DependenciasAtualizador) {}

  definirFeed(endereco: string): void {
    this.feed = '';
    if (!/^https?:/.test(endereco) || !URL.canParse(endereco)) {
      throw new Error(`O endereço das atualizações não é válido: ${endereco || 'vazio'}.`);
    }
    this.feed = endereco.replace(/\/*$/, '/');
  }

  ouvir(eventos: EventosDoAtualizador | null): void {
    this.eventos = eventos;
  }

  /** Answers the release that the feed offers, unless it is older. A newer one comes down by itself. */
  async verificar(): Promise<{ versao: string } | null> {
    const { versaoInstalada } = this.deps;
    const entrada = await this.lerEntrada();
    const { versao } = entrada;
    if (ehMaisNova(versao, versaoInstalada)) void this.baixar(entrada);
    else {
      this.eventos?.emDia(versao);
      // What the last update came with.
      if (!this.pronta) await rm(this.deps.pasta, { recursive: true, force: true }).catch(() => {});
    }
    return ehMaisNova(versaoInstalada, versao) ? null : { versao };
  }

  /** Looks at the downloaded set-up once more: it lay on the disk meanwhile. */
  async conferir(): Promise<string> {
    const { pronta } = this;
    const instalador = pronta && path.join(this.deps.pasta, pronta.arquivo);
    if (!instalador || !(await estaInteiro(instalador, pronta))) {
      throw new Error('O instalador baixado não está mais como veio. Ele será baixado de novo.');
    }
    return instalador;
  }

  async instalar(reabrir: boolean): Promise<void> {
    this.deps.executar(await this.conferir(), reabrir);
  }

  private async lerEntrada(): Promise<EntradaDoFeed> {
    const { chavePublica } = this.deps;
    if (!chavePublica) throw new Error('Este programa foi feito sem a chave que confere as atualizações.');
    if (!this.feed) throw new Error('O endereço das atualizações não é válido.');
    const partes: Uint8Array[] = [];
    let total = 0;
    await this.receber(ARQUIVO_DO_FEED, async parte => {
      total += parte.length;
      if (total > MAIOR_ENTRADA_BYTES) throw new Error('O servidor de atualizações mandou outra coisa.');
      partes.push(parte);
    });
    const entrada = conferirEntrada(comoJson(Buffer.concat(partes)), chavePublica);
    if (!entrada) throw new Error('A atualização oferecida não está assinada por quem faz este programa.');
    if (entrada.arquivo !== nomeDoInstalador(this.deps.programa, entrada.versao)) {
      throw new Error(`A atualização oferecida é de outro programa: ${entrada.arquivo}.`);
    }
    return entrada;
  }

  private async baixar(entrada: EntradaDoFeed): Promise<void> {
    const { versao, arquivo } = entrada;
    if (this.baixando) return;
    this.baixando = true;
    try {
      const instalador = path.join(this.deps.pasta, arquivo);
      if (!(await estaInteiro(instalador, entrada))) {
        this.eventos?.disponivel(versao);
        await this.trazer(entrada, instalador);
      }
      this.pronta = entrada;
      await this.apagarOutros(arquivo);
      this.eventos?.baixada(versao);
    } catch (erro) {
      this.eventos?.erro(erro);
    } finally {
      this.baixando = false;
    }
  }

  private async trazer({ arquivo, tamanho, sha512 }: EntradaDoFeed, instalador: string): Promise<void> {
    const parcial = `${instalador}.parcial`;
    await mkdir(this.deps.pasta, { recursive: true });
    const destino = await open(parcial, 'w', 0o755);
    try {
      const resumo = createHash('sha512');
      let recebidos = 0;
      let contados = 0;
      await this.receber(arquivo, async parte => {
        recebidos += parte.length;
        if (recebidos > tamanho) throw new Error('O instalador recebido é maior do que o anunciado.');
        resumo.update(parte);
        await destino.writeFile(parte);
        const percentual = Math.floor((100 * recebidos) / tamanho);
        if (percentual > contados) this.eventos?.progresso(percentual);
        contados = percentual;
      });
      if (recebidos !== tamanho || resumo.digest('hex') !== sha512) {
        throw new Error('O instalador recebido não é o que foi assinado.');
      }
      await destino.sync();
      await destino.close();
      await rename(parcial, instalador);
    } catch (erro) {
      await destino.close().catch(() => {});
      await rm(parcial, { force: true }).catch(() => {});
      throw erro;
    }
  }

  private async apagarOutros(arquivo: string): Promise<void> {
    const { pasta } = this.deps;
    for (const nome of await readdir(pasta)) {
      if (nome !== arquivo) await rm(path.join(pasta, nome), { force: true }).catch(() => {});
    }
  }

  private async receber(arquivo: string, usar: (parte: Uint8Array) => Promise<void>): Promise<void> {
    const aborto = new AbortController();
    const silencio = setTimeout(() => aborto.abort(), SILENCIO_MAXIMO_MS).unref();
    try {
      const resposta = await fetch(new URL(arquivo, this.feed), { signal: aborto.signal });
      if (!resposta.ok) throw new Error(`O servidor de atualizações respondeu ${resposta.status}.`);
      for await (const parte of resposta.body ?? []) {
        silencio.refresh();
        await usar(parte);
      }
    } catch (erro) {
      // What the network itself says is no text for an operator.
      const semConexao = erro instanceof TypeError || aborto.signal.aborted;
      throw semConexao ? new Error('Sem conexão com o servidor de atualizações.', { cause: erro }) : erro;
    } finally {
      clearTimeout(silencio);
    }
  }
}

/** Piece by piece, between which the sale goes on. */
async function estaInteiro(arquivo: string, { tamanho, sha512 }: EntradaDoFeed): Promise<boolean> {
  const resumo = createHash('sha512');
  let lidos = 0;
  try {
    for await (const parte of createReadStream(arquivo)) {
      lidos += parte.length;
      resumo.update(parte);
    }
  } catch {
    return false;
  }
  return lidos === tamanho && resumo.digest('hex') === sha512;
}

function comoJson(bytes: Buffer): unknown {
  try {
    return JSON.parse(bytes.toString('utf8'));
  } catch {
    return null;
  }
}
