import type { StatusNfce, TipoEventoNfce } from '../../../compartilhado/api';
import { type Banco, preparar } from '../../dados/conexao';
import { uuidV7 } from '../../util/identificadores';
import type { AmbienteFiscal } from './pacote';

/** A consumer note (NFC-e) as the terminal keeps it. Instants are ISO texts. */
export interface NotaNfce {
  id: string;
  vendaId: string;
  terminalId: string;
  operadorId: string | null;
  ambiente: AmbienteFiscal;
  serie: number | null;
  numero: number | null;
  chaveAcesso: string | null;
  tpEmis: number | null;
  status: StatusNfce;
  valorTotalCentavos: number;
  cpfCnpjConsumidor: string | null;
  dhEmissao: string | null;
  dhContingencia: string | null;
  justContingencia: string | null;
  protocolo: string | null;
  dhAutorizacao: string | null;
  xmlAssinado: string | null;
  xmlProtocolo: string | null;
  codigoRejeicao: number | null;
  motivoRejeicao: string | null;
  qtdReimpressoes: number;
  danfeImpressoEm: string | null;
  tentativas: number;
  proximaTentativaEm: string | null;
  ultimoErro: string | null;
  sincronizadaEm: string | null;
  criadaEm: string;
  atualizadaEm: string;
  numeroVenda: number | null;
  clienteNome: string | null;
}

/** For a list: thousands of XMLs would stop the checkout. */
export type NotaListada = Omit<NotaNfce, 'xmlAssinado' | 'xmlProtocolo'>;

/** What the queue decides by. Read with their XML, the notes of some days offline would stop the checkout. */
export interface NotaPendente extends Pick<NotaNfce, 'id' | 'ambiente' | 'numero' | 'status' | 'tentativas'> {
  construida: 0 | 1;
}

const COLUNAS = {
  serie: 'serie',
  numero: 'numero',
  chaveAcesso: 'chave_acesso',
  tpEmis: 'tp_emis',
  status: 'status',
  cpfCnpjConsumidor: 'cpf_cnpj_consumidor',
  dhEmissao: 'dh_emissao',
  dhContingencia: 'dh_contingencia',
  justContingencia: 'just_contingencia',
  protocolo: 'protocolo',
  dhAutorizacao: 'dh_autorizacao',
  xmlAssinado: 'xml_assinado',
  xmlProtocolo: 'xml_protocolo',
  codigoRejeicao: 'codigo_rejeicao',
  motivoRejeicao: 'motivo_rejeicao',
  qtdReimpressoes: 'qtd_reimpressoes',
  danfeImpressoEm: 'danfe_impresso_em',
  tentativas: 'tentativas',
  proximaTentativaEm: 'proxima_tentativa_em',
  ultimoErro: 'ultimo_erro',
  sincronizadaEm: 'sincronizada_em',
} as const satisfies Partial<Record<keyof NotaNfce, string>>;

export type MudancaDaNota = Partial<Pick<NotaNfce, keyof typeof COLUNAS>>;

export interface EventoDaNota {
  operadorId?: string | null;
  codigoSefaz?: number | null;
  mensagemSefaz?: string | null;
  protocolo?: string | null;
  justificativa?: string | null;
}

const AMBIENTE = `CASE n.ambiente WHEN 'PRODUCAO' THEN 'PRODUCAO' ELSE 'HOMOLOGACAO' END AS ambiente`;
const campos = (
  colunas = Object.entries(COLUNAS),
) => `n.id, n.venda_id AS vendaId, n.terminal_id AS terminalId,
  n.operador_id AS operadorId, ${AMBIENTE}, ${colunas.map(([campo, coluna]) => `n.${coluna} AS ${campo}`)},
  n.valor_total_centavos AS valorTotalCentavos, n.criada_em AS criadaEm, n.atualizada_em AS atualizadaEm`;
const DA_VENDA = `v.numero_local AS numeroVenda, coalesce(v.cliente_nome, c.nome) AS clienteNome
  FROM nota_fiscal_consumidor n LEFT JOIN venda v ON v.id = n.venda_id LEFT JOIN cliente c ON c.id = v.cliente_id`;
const SEM_VENDA = `SELECT ${campos()}, NULL AS numeroVenda, NULL AS clienteNome FROM nota_fiscal_consumidor n`;
const COM_VENDA = `SELECT ${campos()}, ${DA_VENDA}`;
const LISTA = `SELECT ${campos(Object.entries(COLUNAS).filter(([campo]) => !campo.startsWith('xml')))}, ${DA_VENDA}`;
const PENDENTES = `status IN ('EM_FILA', 'ENVIADA_SEM_RESPOSTA', 'CONTINGENCIA_PENDENTE') AND historico_restaurado = 0`;
const RECUSADAS = `status IN ('REJEITADA', 'DENEGADA') AND historico_restaurado = 0`;

const NA_VEZ = '(proxima_tentativa_em IS NULL OR proxima_tentativa_em <= ? OR proxima_tentativa_em > ?)';
/** SEFAZ counts requests by the hour, and shuts a store out for one: by its clock, hence the minute more. */
export const MAIOR_ESPERA_MS = 61 * 60_000;

/** The terminal's notes and their history. It decides nothing: every state is the emission service's. */
export class RepositorioNotas {
  constructor(
    private readonly banco: Banco,
    private readonly agora = () => new Date(),
  ) {}

  /** Runs inside the sale's transaction. A sale has one note, however often it asks. */
  criarEmFila(
    entrada: Pick<
      NotaNfce,
      'vendaId' | 'terminalId' | 'operadorId' | 'ambiente' | 'valorTotalCentavos' | 'cpfCnpjConsumidor'
    >,
  ): string {
    const existente = preparar<{ id: string }>(
      this.banco,
      'SELECT id FROM nota_fiscal_consumidor WHERE venda_id = ?',
    ).get(entrada.vendaId);
    if (existente) return existente.id;
    const id = uuidV7();
    preparar(
      this.banco,
      `INSERT INTO nota_fiscal_consumidor (id, venda_id, terminal_id, operador_id, ambiente, status,
         valor_total_centavos, cpf_cnpj_consumidor, criada_em, atualizada_em)
       VALUES (@id, @vendaId, @terminalId, @operadorId, @ambiente, 'EM_FILA',
         @valorTotalCentavos, @cpfCnpjConsumidor, @agora, @agora)`,
    ).run({ ...entrada, id, agora: this.instante() });
    this.registrarEvento(id, 'EMISSAO', { mensagemSefaz: 'Nota criada na fila de emissão.' });
    return id;
  }

  porId(id: string): NotaNfce | null {
    return preparar<NotaNfce>(this.banco, `${COM_VENDA} WHERE n.id = ?`).get(id) ?? null;
  }

  porVenda(vendaId: string): NotaNfce | null {
    return preparar<NotaNfce>(this.banco, `${SEM_VENDA} WHERE n.venda_id = ?`).get(vendaId) ?? null;
  }

  /** A copy from the back office's history: it is shown and reprinted, and never worked on. */
  restaurada(id: string): boolean {
    return (
      preparar(
        this.banco,
        'SELECT 1 FROM nota_fiscal_consumidor WHERE id = ? AND historico_restaurado = 1',
      ).get(id) !== undefined
    );
  }

  atualizar(id: string, mudanca: MudancaDaNota): void {
    const campos = Object.keys(mudanca).filter(
      (campo): campo is keyof typeof COLUNAS =>
        Object.hasOwn(COLUNAS, campo) && mudanca[campo as keyof MudancaDaNota] !== undefined,
    );
    if (campos.length === 0) return;
    preparar(
      this.banco,
      `UPDATE nota_fiscal_consumidor SET ${campos.map(campo => `${COLUNAS[campo]} = ?`)}, atualizada_em = ? WHERE id = ?`,
    ).run(...campos.map(campo => mudanca[campo]), this.instante(), id);
  }

  registrarEvento(notaId: string, tipo: TipoEventoNfce, evento: EventoDaNota = {}): string {
    const id = uuidV7();
    preparar(
      this.banco,
      `INSERT INTO evento_nfce (id, nota_id, tipo, operador_id, codigo_sefaz, mensagem_sefaz, protocolo,
         justificativa, criado_em) VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?)`,
    ).run(
      id,
      notaId,
      tipo,
      evento.operadorId ?? null,
      evento.codigoSefaz ?? null,
      evento.mensagemSefaz ?? null,
      evento.protocolo ?? null,
      evento.justificativa ?? null,
      this.instante(),
    );
    return id;
  }

  eventos(notaId: string) {
    return preparar<{
      tipo: TipoEventoNfce;
      codigo_sefaz: number | null;
      mensagem_sefaz: string | null;
      protocolo: string | null;
      justificativa: string | null;
      criado_em: string;
    }>(
      this.banco,
      `SELECT tipo, codigo_sefaz, mensagem_sefaz, protocolo, justificativa, criado_em FROM evento_nfce
       WHERE nota_id = ? ORDER BY criado_em, rowid`,
    ).all(notaId);
  }

  /**
   * Whose turn has come, those tried longest ago first. A rejected note would be rejected again: it waits for a
   * person.
   */
  pendentes(ate = this.agora()): NotaPendente[] {
    return preparar<NotaPendente>(
      this.banco,
      `SELECT n.id, ${AMBIENTE}, n.numero, n.status, n.tentativas, n.xml_assinado IS NOT NULL AS construida
       FROM nota_fiscal_consumidor n WHERE ${PENDENTES} AND ${NA_VEZ}
       ORDER BY iif(n.proxima_tentativa_em > ?, NULL, n.proxima_tentativa_em), n.criada_em, n.rowid`,
    ).all(...this.vez(ate), this.vez(ate)[1]);
  }

  haPendentes(ate: Date): boolean {
    return (
      preparar(
        this.banco,
        `SELECT 1 FROM nota_fiscal_consumidor WHERE ${PENDENTES} AND ${NA_VEZ} LIMIT 1`,
      ).get(...this.vez(ate)) !== undefined
    );
  }

  /** Authorised notes whose turn has come to ask SEFAZ whether it took their cancellation. */
  comCancelamentoEmAberto(ate = this.agora()): NotaNfce[] {
    return preparar<NotaNfce>(
      this.banco,
      // Left to itself, the search would walk through every note that was ever authorised.
      `${SEM_VENDA} INDEXED BY idx_nfce_cancelamento_sem_resposta
       WHERE n.status = 'AUTORIZADA' AND n.proxima_tentativa_em IS NOT NULL AND ${NA_VEZ} ORDER BY n.criada_em`,
    ).all(...this.vez(ate));
  }

  /** Of an authorised note, the next attempt means that its cancellation has no answer yet. */
  abrirCancelamento(id: string): void {
    this.atualizar(id, { tentativas: 0, proximaTentativaEm: this.instante() });
  }

  temCancelamentoAberto(id: string): boolean {
    const nota = this.porId(id);
    return nota?.status === 'AUTORIZADA' && nota.proximaTentativaEm !== null;
  }

  encerrarCancelamento(id: string): void {
    this.atualizar(id, { proximaTentativaEm: null });
  }

  /** No note is ever put off for longer: a later instant was written before the clock was set back. */
  private vez(ate: Date): [string, string] {
    return [ate.toISOString(), new Date(this.agora().getTime() + MAIOR_ESPERA_MS).toISOString()];
  }

  /** Oldest first; the note itself is read when its turn comes. One from the history has news if cancelled here. */
  aSincronizar(limite = 20): Pick<NotaNfce, 'id'>[] {
    return preparar<Pick<NotaNfce, 'id'>>(
      this.banco,
      `SELECT n.id FROM nota_fiscal_consumidor n WHERE n.sincronizada_em IS NULL
         AND (n.historico_restaurado = 0 OR (n.status = 'CANCELADA'
           AND n.terminal_id = (SELECT terminal_id FROM identidade_terminal WHERE id = 1)))
         AND (n.status = 'REJEITADA' OR (n.chave_acesso IS NOT NULL AND n.xml_assinado IS NOT NULL))
       ORDER BY n.criada_em, n.rowid LIMIT ?`,
    ).all(limite);
  }

  marcarParaSincronizar(id: string): void {
    this.atualizar(id, { sincronizadaEm: null });
  }

  /** The last row and not the latest instant, since the clock may once have been ahead; copies come after. */
  ultimaEmitida(): NotaNfce | null {
    const buscar = (restaurada: 0 | 1, ordem: string) =>
      preparar<NotaNfce>(
        this.banco,
        `${SEM_VENDA} WHERE n.chave_acesso IS NOT NULL AND n.historico_restaurado = ? ORDER BY ${ordem} DESC LIMIT 1`,
      ).get(restaurada);
    return buscar(0, 'n.rowid') ?? buscar(1, 'n.criada_em') ?? null;
  }

  listar({
    status = [],
    desde,
    limite = 200,
  }: {
    status?: StatusNfce[];
    desde?: string;
    limite?: number;
  } = {}): NotaListada[] {
    const condicoes = [
      ...(status.length > 0 ? [`n.status IN (${status.map(() => '?')})`] : []),
      ...(desde ? ['n.criada_em >= ?'] : []),
    ];
    return preparar<NotaListada>(
      this.banco,
      `${LISTA} ${condicoes.length > 0 ? `WHERE ${condicoes.join(' AND ')}` : ''}
       ORDER BY n.criada_em DESC, n.rowid DESC LIMIT ?`,
    ).all(...status, ...(desde ? [desde] : []), limite);
  }

  /** The latest, and every older one that is refused or waits: only from the list can a person send it again. */
  listarComPendencias(limite: number): NotaListada[] {
    return preparar<NotaListada>(
      this.banco,
      `${LISTA} WHERE n.id IN (
         SELECT id FROM (SELECT id FROM nota_fiscal_consumidor ORDER BY criada_em DESC, rowid DESC LIMIT ?)
         UNION SELECT id FROM nota_fiscal_consumidor WHERE ${PENDENTES}
         UNION SELECT id FROM nota_fiscal_consumidor WHERE ${RECUSADAS})
       ORDER BY n.criada_em DESC, n.rowid DESC`,
    ).all(limite);
  }

  /** Asked for after every item of a sale: each count is a short walk along an index. */
  resumo(desde: string) {
    return preparar<{
      emitidasHoje: number;
      pendentes: number;
      rejeitadas: number;
      contingenciaMaisAntiga: string | null;
    }>(
      this.banco,
      `SELECT
         (SELECT count(*) FROM nota_fiscal_consumidor WHERE status = 'AUTORIZADA' AND criada_em >= ?) AS emitidasHoje,
         (SELECT count(*) FROM nota_fiscal_consumidor WHERE ${PENDENTES}) AS pendentes,
         (SELECT count(*) FROM nota_fiscal_consumidor WHERE ${RECUSADAS}) AS rejeitadas,
         (SELECT min(dh_contingencia) FROM nota_fiscal_consumidor
          WHERE tp_emis = 9 AND ${PENDENTES}) AS contingenciaMaisAntiga`,
    ).get(desde)!;
  }

  private instante(): string {
    return this.agora().toISOString();
  }
}
