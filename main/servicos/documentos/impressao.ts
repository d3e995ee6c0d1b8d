import { type Banco, emTransacao, preparar } from '../../dados/conexao';
import type { RegistroDispositivos } from '../../hardware/registro';
import { mensagemDe } from '../../util/erros';
import { agoraIso, uuidV7 } from '../../util/identificadores';
import { esperarComTeto } from '../../util/tempo-limite';
import type { AcessoRetaguarda } from '../ligacao-retaguarda/acesso';
import type { ServicoFilaEnvio } from '../ligacao-retaguarda/fila-envio';
import { buscarMovimentosAposFechamento } from './movimentos-apos-fechamento';
import * as termico from './termico/texto-termico';

const RECUOS_SEGUNDOS = [5, 15, 30, 60];
const RECUO_FINAL_SEGUNDOS = 120;
const MAXIMO_TENTATIVAS = 20;
/** Whoever printed waits this long to see it happen; the queue goes on without them. */
const ESPERA_DE_QUEM_IMPRIME_MS = 3000;
const ESPERA_APOS_ERRO_MS = 5000;
const MARCA_REIMPRESSAO = '*** REIMPRESSÃO ***';

interface Trabalho {
  id: string;
  documento: string;
  conteudo: string;
  tentativas: number;
  criadoEm: string;
}

function recuoMs(falhasAnteriores: number): number {
  return (RECUOS_SEGUNDOS[falhasAnteriores] ?? RECUO_FINAL_SEGUNDOS) * 1000;
}

/**
 * The documents of the thermal printer. Each is stored before it prints and comes back until it has:
 * no paper, no printer and no power cut loses one, and none of them stops a sale.
 */
export class ServicoImpressao {
  private trabalhando = false;
  private encerrado = false;
  private relogio: NodeJS.Timeout | undefined;
  private tentativa: Promise<void> = Promise.resolve();
  /** On paper, but not yet written down as such: after a database error they must not print again. */
  private readonly noPapel = new Map<Trabalho, string>();

  constructor(
    private readonly banco: Banco,
    private readonly dispositivos: Pick<RegistroDispositivos, 'impressora'>,
    private readonly fila?: Pick<ServicoFilaEnvio, 'enfileirar'>,
    private readonly retaguarda?: AcessoRetaguarda,
  ) {}

  /** Takes up what an earlier run left. */
  iniciar(): void {
    this.encerrado = false;
    void this.processarFila();
  }

  /** Waits for the document at the printer: not noted as printed, it would come out again at the next start. */
  async encerrar(): Promise<void> {
    this.encerrado = true;
    clearTimeout(this.relogio);
    await esperarComTeto(this.tentativa, ESPERA_DE_QUEM_IMPRIME_MS);
  }

  /**
   * Stores the document on the caller's transaction, so that it exists together with what it tells of. It
   * prints after that, and nobody waits for it.
   */
  guardar(documento: string, conteudo: string): void {
    this.inserir(documento, conteudo);
    // A transaction never lasts beyond the turn in which it began.
    queueMicrotask(() => void this.processarFila());
  }

  /** Answers the text it was given. A printer that fails is the queue's matter, never the caller's. */
  async imprimir(documento: string, conteudo: string): Promise<string> {
    this.inserir(documento, conteudo);
    await esperarComTeto(this.processarFila(), ESPERA_DE_QUEM_IMPRIME_MS);
    return conteudo;
  }

  private inserir(documento: string, conteudo: string): void {
    const agora = agoraIso();
    preparar(
      this.banco,
      `INSERT INTO fila_impressao (id, documento, conteudo, status, tentativas, criado_em, proxima_tentativa_em)
       VALUES (?, ?, ?, 'PENDENTE', 0, ?, ?)`,
    ).run(uuidV7(), documento, conteudo, agora, agora);
  }

  /** The newest row, whatever its instant: the clock may have been ahead when an earlier one was stored. */
  ultimoDocumento(): { documento: string; conteudo: string } | null {
    return (
      preparar<{ documento: string; conteudo: string }>(
        this.banco,
        'SELECT documento, conteudo FROM fila_impressao ORDER BY rowid DESC LIMIT 1',
      ).get() ?? null
    );
  }

  /** Null when nothing was ever printed here. */
  async reimprimirUltimo(): Promise<string | null> {
    const ultimo = this.ultimoDocumento();
    if (!ultimo) return null;
    const texto = `${await this.textoAtual(ultimo.conteudo)}\n${MARCA_REIMPRESSAO}`;
    return this.imprimir(`${ultimo.documento} (reimpressão)`, texto);
  }

  /** A closing tells of the money moved since then, as it stands today. */
  private async textoAtual(texto: string): Promise<string> {
    const sessao = termico.sessaoDoTextoFechamento(texto);
    if (!sessao) return texto;
    const fechamento = termico
      .semMovimentosAposFechamento(texto)
      .split('\n')
      .filter(linha => linha !== MARCA_REIMPRESSAO)
      .join('\n');
    const { banco, retaguarda } = this;
    const movimentos = await buscarMovimentosAposFechamento({ banco, retaguarda }, sessao);
    return termico.anexarMovimentosAposFechamento(fechamento, movimentos, termico.LARGURA);
  }

  /** One pass at a time, hence one document: two sent together would come out interleaved. */
  private async processarFila(): Promise<void> {
    if (this.trabalhando || !this.podeTrabalhar()) return;
    this.trabalhando = true;
    let espera: number | null;
    try {
      this.anotarImpressos();
      // Looked up afresh each time, so that what is stored meanwhile prints in the same pass.
      for (let trabalho = this.proximo(); trabalho; trabalho = this.proximo()) {
        this.tentativa = this.tentar(trabalho);
        await this.tentativa;
      }
      espera = this.esperaAteProxima();
    } catch (erro) {
      console.error('[impressao] a fila parou por um erro e tenta de novo em instantes:', erro);
      espera = ESPERA_APOS_ERRO_MS;
    } finally {
      this.trabalhando = false;
    }
    clearTimeout(this.relogio);
    if (espera === null || !this.podeTrabalhar()) return;
    this.relogio = setTimeout(() => void this.processarFila(), espera).unref();
  }

  private podeTrabalhar(): boolean {
    return !this.encerrado && this.banco.open;
  }

  private proximo(): Trabalho | undefined {
    if (!this.podeTrabalhar()) return undefined;
    // Nothing is ever put off for longer: a later instant was written before the clock was set back.
    const maisTarde = new Date(Date.now() + RECUO_FINAL_SEGUNDOS * 1000).toISOString();
    return preparar<Trabalho>(
      this.banco,
      `SELECT id, documento, conteudo, tentativas, criado_em AS criadoEm FROM fila_impressao
       WHERE status = 'PENDENTE' AND (proxima_tentativa_em <= ? OR proxima_tentativa_em > ?)
       ORDER BY criado_em, rowid LIMIT 1`,
    ).get(agoraIso(), maisTarde);
  }

  private esperaAteProxima(): number | null {
    if (!this.podeTrabalhar()) return null;
    const { proxima } = preparar<{ proxima: string | null }>(
      this.banco,
      `SELECT min(proxima_tentativa_em) AS proxima FROM fila_impressao WHERE status = 'PENDENTE'`,
    ).get()!;
    return proxima === null ? null : Math.max(0, Date.parse(proxima) - Date.now());
  }

  private async tentar(trabalho: Trabalho): Promise<void> {
    const { documento, conteudo } = trabalho;
    try {
      await this.dispositivos.impressora.executar({ tipo: 'imprimir', documento, conteudo });
    } catch (erro) {
      this.anotarFalha(trabalho, mensagemDe(erro));
      return;
    }
    this.noPapel.set(trabalho, agoraIso());
    this.anotarImpressos();
  }

  private anotarImpressos(): void {
    for (const [trabalho, impressoEm] of this.noPapel) {
      emTransacao(this.banco, () => {
        preparar(
          this.banco,
          `UPDATE fila_impressao SET status = 'IMPRESSO', impresso_em = ? WHERE id = ?`,
        ).run(impressoEm, trabalho.id);
        if (trabalho.tentativas > 0) {
          this.avisarRetaguarda(trabalho, 'IMPRESSO', trabalho.tentativas, null, impressoEm);
        }
      });
      this.noPapel.delete(trabalho);
    }
  }

  private anotarFalha(trabalho: Trabalho, erro: string): void {
    const tentativas = trabalho.tentativas + 1;
    const status = tentativas >= MAXIMO_TENTATIVAS ? 'ERRO' : 'PENDENTE';
    const proxima = new Date(Date.now() + recuoMs(trabalho.tentativas)).toISOString();
    emTransacao(this.banco, () => {
      preparar(
        this.banco,
        `UPDATE fila_impressao SET status = ?, tentativas = ?, erro = ?, proxima_tentativa_em = ? WHERE id = ?`,
      ).run(status, tentativas, erro, proxima, trabalho.id);
      // From the first failure on: the office should not learn of a dead printer after twenty.
      this.avisarRetaguarda(trabalho, status, tentativas, erro, null);
    });
  }

  private avisarRetaguarda(
    { id, documento, conteudo, criadoEm }: Trabalho,
    status: 'PENDENTE' | 'ERRO' | 'IMPRESSO',
    tentativas: number,
    erro: string | null,
    impressoEm: string | null,
  ): void {
    this.fila?.enfileirar('TRABALHO_IMPRESSAO', {
      id,
      documento,
      conteudo,
      status,
      tentativas,
      erro,
      criadoEm,
      impressoEm,
    });
  }
}
