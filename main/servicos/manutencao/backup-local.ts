import { randomUUID } from 'node:crypto';
import { readdir, rename, rm, stat, statfs } from 'node:fs/promises';
import path from 'node:path';
import type { EstadoBackup } from '../../../compartilhado/api';
import type { Banco } from '../../dados/conexao';
import { mensagemDe } from '../../util/erros';
import { criarPasta } from '../../util/pasta';
import { apagarMeiaCopia, copiarBanco } from './copia-do-banco';

const HORA = 60 * 60 * 1000;
const MB = 1024 * 1024;
const MINIMO_LIVRE = 200 * MB;
const COPIAS_QUE_FICAM = 14;
const PRIMEIRA_CONFERENCIA_MS = 30_000;
/** The program is ending: past this, the process would go in the middle and leave half a copy for ever. */
const TETO_AO_PARAR_MS = 6000;
const NOME_BACKUP = /^pdv-\d{4}-\d{2}-\d{2}-\d{4}\.sqlite$/;
const MEIA_COPIA = /^\.[\da-f-]{36}\.parcial/;

export interface OpcoesBackup {
  /** In bytes, on the disk of that folder. */
  espacoLivre?(pasta: string): Promise<number>;
  agora?(): Date;
  log?(linha: string): void;
}

/** Whole copies of the database in the user's documents. Whatever fails shows in the state, never in a sale. */
export class ServicoBackupLocal {
  readonly pasta: string;
  private ultimaCopiaEm: string | null = null;
  private erro: string | null = null;
  private emAndamento: Promise<EstadoBackup> | null = null;
  private primeiro: NodeJS.Timeout | undefined;
  private periodico: NodeJS.Timeout | undefined;
  private parado = false;
  private desistencia = new AbortController();
  private readonly opcoes: Required<OpcoesBackup>;

  constructor(
    private readonly banco: Banco,
    documentos: string,
    terminal: string,
    opcoes: OpcoesBackup = {},
  ) {
    this.pasta = path.join(documentos, 'PDV-Backups', nomeDaPasta(terminal));
    this.opcoes = { espacoLivre, agora: () => new Date(), log: console.warn, ...opcoes };
  }

  retrato(): EstadoBackup {
    const { ultimaCopiaEm, pasta, erro } = this;
    return { ultimaCopiaEm, pasta, erro, emAndamento: this.emAndamento !== null };
  }

  /** By name, which from the oldest to the newest is also the order of their dates. */
  async listar(): Promise<string[]> {
    const nomes = await readdir(this.pasta).catch(erro => {
      if (erro.code === 'ENOENT') return [];
      throw erro;
    });
    return nomes.filter(nome => NOME_BACKUP.test(nome)).sort();
  }

  async estado(): Promise<EstadoBackup> {
    try {
      const ultima = (await this.emOrdem(nomeDaCopia(this.opcoes.agora()))).at(-1);
      this.ultimaCopiaEm = ultima ? await this.gravadaEm(ultima) : null;
    } catch (erro) {
      this.falhou(erro);
    }
    return this.retrato();
  }

  /** Whoever asks during a copy gets the end of that one. */
  fazerAgora(): Promise<EstadoBackup> {
    if (this.emAndamento) return this.emAndamento;
    if (this.parado) return Promise.resolve(this.retrato());
    this.emAndamento = this.copiar().then(() => {
      this.emAndamento = null;
      return this.retrato();
    });
    return this.emAndamento;
  }

  /** A copy under way may have read the database before the closing was in it: then another one follows. */
  aposFechamento(): void {
    if (this.emAndamento) void this.emAndamento.then(() => this.fazerAgora());
    else void this.fazerAgora();
  }

  iniciar(): void {
    if (this.primeiro || this.periodico) return;
    this.parado = false;
    this.desistencia = new AbortController();
    this.primeiro = setTimeout(() => void this.conferirIdade(), PRIMEIRA_CONFERENCIA_MS).unref();
    this.periodico = setInterval(() => void this.fazerAgora(), 6 * HORA).unref();
  }

  async parar(): Promise<void> {
    this.parado = true;
    clearTimeout(this.primeiro);
    clearInterval(this.periodico);
    this.primeiro = undefined;
    this.periodico = undefined;
    const teto = setTimeout(() => this.desistencia.abort(), TETO_AO_PARAR_MS);
    await this.emAndamento;
    clearTimeout(teto);
  }

  private async conferirIdade(): Promise<void> {
    this.primeiro = undefined;
    const { ultimaCopiaEm } = await this.estado();
    const idade = this.opcoes.agora().getTime() - Date.parse(ultimaCopiaEm ?? '');
    // A copy from the future says nothing about its age.
    if (!(Math.abs(idade) <= 12 * HORA)) await this.fazerAgora();
  }

  private async copiar(): Promise<void> {
    const parcial = path.join(this.pasta, `.${randomUUID()}.parcial`);
    try {
      await criarPasta(this.pasta);
      await this.abrirEspaco();
      if (this.parado) return;
      const nome = nomeDaCopia(this.opcoes.agora());
      await copiarBanco(this.banco.name, parcial, this.desistencia.signal);
      await rename(parcial, path.join(this.pasta, nome));
      this.ultimaCopiaEm = await this.gravadaEm(nome);
      this.erro = null;
      const antigas = (await this.emOrdem(nome)).slice(0, -COPIAS_QUE_FICAM);
      for (const antiga of antigas) await rm(path.join(this.pasta, antiga));
    } catch (erro) {
      this.falhou(erro);
    }
    await apagarMeiaCopia(parcial).catch(erro => this.falhou(erro));
  }

  /**
   * The disk must not fill up during the copy: the sales need it too. What a power cut left goes first, then the
   * oldest copies, never the newest one.
   */
  private async abrirEspaco(): Promise<void> {
    const { size } = await stat(this.banco.name);
    const minimo = Math.max(MINIMO_LIVRE, size + MINIMO_LIVRE / 2);
    const falta = async () => (await this.opcoes.espacoLivre(this.pasta)) < minimo;
    if (!(await falta())) return;
    const meias = (await readdir(this.pasta)).filter(nome => MEIA_COPIA.test(nome));
    const antigas = (await this.emOrdem(nomeDaCopia(this.opcoes.agora()))).slice(0, -1);
    for (const nome of [...meias, ...antigas]) {
      await apagarMeiaCopia(path.join(this.pasta, nome));
      if (!(await falta())) return;
    }
    throw new Error(`Espaço livre insuficiente para backup (mínimo de ${Math.ceil(minimo / MB)} MB).`);
  }

  /**
   * Oldest first, up to this name. What bears a later date was made before the clock was set back: a copy just
   * made comes last whatever the clock says.
   */
  private async emOrdem(ate: string): Promise<string[]> {
    const nomes = await this.listar();
    return [...nomes.filter(nome => nome > ate), ...nomes.filter(nome => nome <= ate)];
  }

  private async gravadaEm(nome: string): Promise<string> {
    return (await stat(path.join(this.pasta, nome))).mtime.toISOString();
  }

  private falhou(falha: unknown): void {
    this.erro = mensagemDe(falha);
    try {
      this.opcoes.log(`Backup local: ${this.erro}`);
    } catch {
      // The state tells it too.
    }
  }
}

async function espacoLivre(pasta: string): Promise<number> {
  const { bavail, bsize } = await statfs(pasta);
  return bavail * bsize;
}

function nomeDaPasta(terminal: string): string {
  const nome = terminal
    .replace(/[<>:"/\\|?*\0-\x1f]/g, '_')
    .replace(/[. ]+$/, '')
    .slice(0, 120);
  return ['', '.', '..'].includes(nome) ? 'terminal' : nome;
}

function nomeDaCopia(quando: Date): string {
  const doisDigitos = (valor: number) => String(valor).padStart(2, '0');
  const dia = [quando.getFullYear(), quando.getMonth() + 1, quando.getDate()].map(doisDigitos).join('-');
  return `pdv-${dia}-${doisDigitos(quando.getHours())}${doisDigitos(quando.getMinutes())}.sqlite`;
}
