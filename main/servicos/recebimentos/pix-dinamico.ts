import type { CobrancaPix, EntradaCobrancaPix, Resposta } from '../../../compartilhado/api';
import { type Banco, preparar } from '../../dados/conexao';
import { agoraIso, uuidV7 } from '../../util/identificadores';
import { comoRegistro } from '../../util/leitura';
import type { AcessoRetaguarda } from '../ligacao-retaguarda/acesso';
import { type ChamadaRetaguarda, ligarRetaguarda } from '../ligacao-retaguarda/chamada-retaguarda';
import { ErroSemEfeito } from '../ligacao-retaguarda/transporte';

const TEMPO_LIMITE_REDE_MS = 12_000;
const VALIDADE_DA_DISPONIBILIDADE_MS = 300_000;
/** When the back office tells no expiry: short, so that the operator makes a new code rather than waits. */
const EXPIRACAO_PRESUMIDA_MS = 60_000;
const ROTA = '/api/pdv/pix/cobrancas';
/** By itself the database would rather read every charge that was ever paid. */
const POR_CONFERIR = 'cobranca_pix INDEXED BY idx_cobranca_pix_por_conferir WHERE conferida = 0';

interface LinhaCobranca {
  id: string;
  valor_centavos: number;
  status: string;
  txid: string | null;
  brcode: string | null;
  expira_em: string;
  paga_em: string | null;
  pagador_nome: string | null;
  ultimo_erro: string | null;
}

/**
 * PIX charges that the store's bank issues through the back office. Each is a local row, under an id made
 * here, before any call: one that was left open is found again, and asking twice makes no second QR code.
 */
export class ServicoPixDinamico {
  private ligado: { resposta: boolean; em: number } | null = null;
  private readonly retaguarda: ChamadaRetaguarda;

  constructor(
    private readonly banco: Banco,
    retaguarda: AcessoRetaguarda,
    tempoLimiteMs = TEMPO_LIMITE_REDE_MS,
    private readonly agora = () => Date.now(),
    /** Of the payments that the sale in memory holds. */
    private readonly cobrancasNaVenda: () => (string | null)[] = () => [],
  ) {
    this.retaguarda = ligarRetaguarda(retaguarda, tempoLimiteMs);
  }

  /** Without a network this way of paying does not exist. */
  async disponivel(): Promise<boolean> {
    if (this.ligado && Math.abs(this.agora() - this.ligado.em) < VALIDADE_DA_DISPONIBILIDADE_MS) {
      return this.ligado.resposta;
    }
    const resposta = await this.chamar('GET', ROTA).then(
      ({ ligado }) => ligado === true,
      () => false,
    );
    this.ligado = { resposta, em: this.agora() };
    return resposta;
  }

  async criar(entrada: EntradaCobrancaPix): Promise<Resposta<CobrancaPix>> {
    const { valorCentavos, descricao, vendaLocalId = null } = entrada;
    if (!Number.isSafeInteger(valorCentavos) || valorCentavos <= 0) {
      return { ok: false, erro: 'Informe um valor maior que zero.' };
    }
    const id = uuidV7();
    const criadaEm = agoraIso();
    preparar(
      this.banco,
      `INSERT INTO cobranca_pix (id, venda_local_id, valor_centavos, status, criada_em, expira_em)
       VALUES (?, ?, ?, 'PENDENTE', ?, ?)`,
    ).run(id, vendaLocalId, valorCentavos, criadaEm, criadaEm);
    try {
      const corpo = { cobrancaLocalId: id, valor: valorCentavos / 100, descricao, vendaLocalId };
      this.gravarResposta(id, (await this.chamar('POST', ROTA, corpo)).cobranca);
    } catch (erro) {
      const motivo = (erro as Error).message || 'Falha ao falar com a retaguarda.';
      preparar(
        this.banco,
        `UPDATE cobranca_pix SET status = 'CANCELADA', conferida = 1, ultimo_erro = ? WHERE id = ?`,
      ).run(motivo, id);
      return {
        ok: false,
        erro: `Não foi possível gerar o PIX: ${motivo} Receba por outra forma de pagamento.`,
      };
    }
    return this.responder(id, 'Não foi possível registrar a cobrança no caixa.');
  }

  /** A failure changes nothing: the customer may have paid, and a charge given up here would be nobody's. */
  async consultar(id: string, forcar = false): Promise<Resposta<CobrancaPix>> {
    const linha = this.linha(id);
    if (!linha) return { ok: false, erro: 'Esta cobrança não existe neste caixa.' };
    if (linha.status === 'PENDENTE') {
      try {
        const rota = `${ROTA}/${encodeURIComponent(id)}${forcar ? '?forcar=1' : ''}`;
        this.gravarResposta(id, (await this.chamar('GET', rota)).cobranca);
      } catch (erro) {
        preparar(this.banco, 'UPDATE cobranca_pix SET ultimo_erro = ? WHERE id = ?').run(
          (erro as Error).message || 'sem resposta da retaguarda',
          id,
        );
      }
    }
    return this.responder(id, 'Esta cobrança sumiu do caixa.');
  }

  /** Until the back office has answered, a charge that was given up is looked after at every start. */
  async cancelar(id: string): Promise<Resposta> {
    const linha = this.linha(id);
    if (linha && linha.status !== 'PAGA') await this.desistir(id);
    return this.linha(id)?.status === 'PAGA'
      ? { ok: false, erro: 'Este PIX já foi pago. Não dá para cancelar aqui.' }
      : { ok: true, dados: null };
  }

  /**
   * Charges that were paid and belong to no sale, until somebody was told of them. Those still open are given up:
   * nobody sees their codes any more. Expired ones too, as the bank takes their money for some minutes longer.
   */
  async resolverPendencias(): Promise<CobrancaPix[]> {
    const foraDaVenda = this.pagasForaDaVenda();
    const abertas = preparar<{ id: string }>(
      this.banco,
      `SELECT id FROM ${POR_CONFERIR} AND status IN ('PENDENTE', 'EXPIRADA')
       ORDER BY criada_em, rowid`,
    ).all();
    for (const { id } of abertas) {
      await this.desistir(id);
      if (this.linha(id)?.status === 'PAGA') foraDaVenda.push(id);
    }
    return foraDaVenda.flatMap(id => {
      const resposta = this.responder(id, '');
      return resposta.ok ? [resposta.dados] : [];
    });
  }

  /** At once: a day has thousands, and the first screen waits. */
  marcarConferidas(ids: string[]): void {
    preparar(
      this.banco,
      'UPDATE cobranca_pix SET conferida = 1 WHERE id IN (SELECT value FROM json_each(?))',
    ).run(JSON.stringify(ids));
  }

  private async desistir(id: string): Promise<void> {
    // Open again, so that the answer counts: what ran out here may have been paid since.
    preparar(
      this.banco,
      `UPDATE cobranca_pix SET status = 'PENDENTE' WHERE id = ? AND status = 'EXPIRADA'`,
    ).run(id);
    const rota = `${ROTA}/${encodeURIComponent(id)}`;
    const respondeu = await this.chamar('DELETE', rota).then(
      () => true,
      erro => erro instanceof ErroSemEfeito && !erro.semDecisao,
    );
    try {
      // The customer may have paid since the last question, and would pay a second time.
      const { cobranca } = await this.chamar('GET', `${rota}?forcar=1`);
      // Nobody has told the bank, which may still take money for the code.
      if (!respondeu && comoRegistro(cobranca).status === 'EXPIRADA') return;
      this.gravarResposta(id, cobranca);
      const { status } = this.linha(id) ?? {};
      if (status === 'CANCELADA' || status === 'EXPIRADA') this.marcarConferidas([id]);
    } catch {
      // Asked again at the next start.
    }
  }

  /** The power may have gone between the payment and the sale. */
  private pagasForaDaVenda(): string[] {
    const pagas = preparar<{ id: string; temVenda: number }>(
      this.banco,
      `SELECT id, EXISTS (SELECT 1 FROM venda WHERE venda.id = venda_local_id) AS temVenda
       FROM ${POR_CONFERIR} AND status = 'PAGA' AND id NOT IN (SELECT value FROM json_each(?))
       ORDER BY criada_em, cobranca_pix.rowid`,
    ).all(JSON.stringify(this.cobrancasNaVenda().filter(id => id !== null)));
    const quais = (temVenda: number) => pagas.filter(paga => paga.temVenda === temVenda).map(({ id }) => id);
    this.marcarConferidas(quais(1));
    return quais(0);
  }

  private async chamar(...pedido: Parameters<ChamadaRetaguarda>) {
    return comoRegistro(await this.retaguarda(...pedido));
  }

  /** Answers may overtake each other: one that comes late reopens nothing, but money that arrived is a fact. */
  private gravarResposta(id: string, cobranca: unknown): void {
    // Some other page in between answered: the code on the screen is still the customer's.
    if (!cobranca) throw new Error('A retaguarda respondeu sem os dados da cobrança.');
    const campos = comoRegistro(cobranca);
    const texto = (campo: string) => (typeof campos[campo] === 'string' && campos[campo]) || null;
    preparar(
      this.banco,
      `UPDATE cobranca_pix SET status = @status, txid = @txid, brcode = @brcode, expira_em = @expiraEm,
         paga_em = @pagaEm, e2e_id = @e2eId, pagador_nome = @pagadorNome, ultimo_erro = NULL, conferida = 0
       WHERE id = @id AND (status = 'PENDENTE' OR (status <> 'PAGA' AND @status = 'PAGA'))`,
    ).run({
      id,
      status: texto('status') ?? 'PENDENTE',
      txid: texto('txid'),
      brcode: texto('brcode'),
      expiraEm: texto('expiraEm') ?? new Date(this.agora() + EXPIRACAO_PRESUMIDA_MS).toISOString(),
      pagaEm: texto('pagaEm'),
      e2eId: texto('e2eId'),
      pagadorNome: texto('pagadorNome'),
    });
  }

  private linha(id: string): LinhaCobranca | undefined {
    return preparar<LinhaCobranca>(this.banco, 'SELECT * FROM cobranca_pix WHERE id = ?').get(id);
  }

  private responder(id: string, erro: string): Resposta<CobrancaPix> {
    const linha = this.linha(id);
    if (!linha) return { ok: false, erro };
    const restante = Math.round((Date.parse(linha.expira_em) - this.agora()) / 1000);
    return {
      ok: true,
      dados: {
        id: linha.id,
        status: linha.status,
        valorCentavos: linha.valor_centavos,
        brcode: linha.brcode,
        txid: linha.txid,
        segundosRestantes: linha.status === 'PENDENTE' && restante > 0 ? restante : 0,
        pagoEm: linha.paga_em,
        pagadorNome: linha.pagador_nome,
        erro: linha.ultimo_erro,
      },
    };
  }
}
