import type {
  AvisoDeRecebimento,
  CadernetaCliente,
  RecebimentoCaderneta,
  ResultadoRecebimento,
  TituloCaderneta,
} from '../../../compartilhado/api';
import { formatarReais } from '../../../compartilhado/dinheiro';
import type { Banco } from '../../dados/conexao';
import { clientePorId } from '../../dados/consultas';
import { uuidV7 } from '../../util/identificadores';
import { centavos, comoRegistro, texto } from '../../util/leitura';
import { ErroTempoEsgotado, esperarComTeto } from '../../util/tempo-limite';
import { Vez } from '../../util/vez';
import type { ServicoCaixa } from '../caixa';
import { formatarIdentificacaoCliente } from '../documentos/pagina/documento-dav';
import type { AcessoRetaguarda } from '../ligacao-retaguarda/acesso';
import { type ChamadaRetaguarda, ligarRetaguarda } from '../ligacao-retaguarda/chamada-retaguarda';
import { gravarSaldo, saldosGravados, vendasAPrazoNaRetaguarda } from '../ligacao-retaguarda/saldo-devedor';
import { ErroSemEfeito, SEM_ALCANCE } from '../ligacao-retaguarda/transporte';
import {
  chavesPorContar,
  chavesSemResposta,
  esquecerEnviado,
  guardarEnviado,
  guardarResultado,
  lerEnviado,
  type RecebimentoEnviado,
} from './recebimento-enviado';

const TEMPO_LIMITE_REDE_MS = 15_000;
const TEMPO_LIMITE_SALDO_MS = 5_000;
/** Asked again when another balance was written meanwhile. */
const MAXIMO_DE_PERGUNTAS = 3;
const ROTA = '/api/pdv/receber';
const FORA_DA_GAVETA = 'O recebimento foi gravado na retaguarda, mas não entrou na gaveta deste caixa.';
const SEM_RESPOSTA = {
  ok: false,
  erro: 'A retaguarda não respondeu. O recebimento pode ter sido gravado: fique com o dinheiro e não receba de novo.',
  talvezFeito: true,
} as const;
/** These speak of who asks, and not of the receipt. */
const ACESSO_NEGADO: readonly (number | null)[] = [401, 403];

/**
 * Payments of what customers owe. Always through the back office, never offline: the debt changes in
 * several places at once. Each is kept here until the office has said what became of it.
 */
export class ServicoCrediario {
  private readonly retaguarda: ChamadaRetaguarda;
  private readonly vez = new Vez();
  /** Told of every receipt that was sent again. */
  avisar: (aviso: AvisoDeRecebimento) => void = () => {};

  constructor(
    private readonly banco: Banco,
    private readonly acesso: AcessoRetaguarda,
    private readonly caixa?: Pick<
      ServicoCaixa,
      'registrarRecebimentoTitulo' | 'sessaoAberta' | 'abrirGaveta'
    >,
    tempoLimiteMs = TEMPO_LIMITE_REDE_MS,
  ) {
    this.retaguarda = ligarRetaguarda(acesso, tempoLimiteMs);
  }

  async consultar(clienteId: string): Promise<CadernetaCliente | { erro: string }> {
    // What the customer paid already may still stand among the titles.
    if (!(await this.repetirDe(clienteId, this.retaguarda))) return { erro: SEM_RESPOSTA.erro };
    try {
      return await this.lerCaderneta(clienteId, this.retaguarda);
    } catch (erro) {
      if (erro instanceof ErroTempoEsgotado) {
        return {
          erro: 'A retaguarda não respondeu. Sem conexão, o recebimento da caderneta é feito no escritório.',
        };
      }
      return { erro: comOndePagar((erro as Error).message) || 'Não foi possível consultar a caderneta.' };
    }
  }

  /**
   * Keeps the balance as well: the catalogue brings it only after the open sale, and until then whoever has just paid
   * could buy nothing on credit.
   */
  private async lerCaderneta(
    clienteId: string,
    retaguarda: ChamadaRetaguarda,
    perguntas = 1,
  ): Promise<CadernetaCliente> {
    const antes = {
      gravados: saldosGravados(this.banco),
      vendas: vendasAPrazoNaRetaguarda(this.banco, clienteId),
    };
    const rota = `${ROTA}?clienteId=${encodeURIComponent(clienteId)}`;
    const resposta = lerResposta(await retaguarda('GET', rota));
    const cliente = comoRegistro(resposta.cliente);
    const caderneta = {
      clienteId: texto(cliente.id) || clienteId,
      nome: texto(cliente.nome) || 'Cliente',
      documento: texto(cliente.documento) || null,
      saldoDevedorCentavos: centavos(cliente.saldoDevedor),
      titulos: Array.isArray(resposta.titulos) ? resposta.titulos.map(lerTitulo) : [],
    };
    // Anything else would read as a customer who owes nothing.
    const saldo = texto(cliente.saldoDevedor).trim();
    const temSaldo = caderneta.clienteId === clienteId && saldo !== '' && Number.isFinite(Number(saldo));
    const atual = !temSaldo || gravarSaldo(this.banco, clienteId, caderneta.saldoDevedorCentavos, antes);
    return atual || perguntas === MAXIMO_DE_PERGUNTAS
      ? caderneta
      : this.lerCaderneta(clienteId, retaguarda, perguntas + 1);
  }

  /** After a payment. It never fails: the next catalogue brings the balance too. */
  private async atualizarSaldo(clienteId: string): Promise<void> {
    const retaguarda = ligarRetaguarda(this.acesso, TEMPO_LIMITE_SALDO_MS);
    await esperarComTeto(this.lerCaderneta(clienteId, retaguarda), TEMPO_LIMITE_SALDO_MS);
  }

  /** Under a key that nobody answered yet the same receipt goes again, whatever the page sends with it. */
  receber(recebimento: RecebimentoCaderneta): Promise<ResultadoRecebimento> {
    const chave = recebimento.chaveIdempotencia || uuidV7();
    return this.vez.fazer([chave], async () => {
      const anterior = lerEnviado(this.banco, chave);
      if (anterior?.resultado) return anterior.resultado;
      const sessaoId = this.caixa?.sessaoAberta()?.id ?? null;
      const enviado = anterior ?? guardarEnviado(this.banco, recebimento, chave, sessaoId);
      const resposta = await this.enviar(enviado, this.retaguarda, anterior === null);
      this.abrirGaveta(enviado, resposta, anterior === null);
      const resultado = await this.porNaGaveta(enviado, resposta);
      // The customer's next purchase may follow at once.
      if (resultado.ok) await this.atualizarSaldo(enviado.corpo.clienteId);
      // The panel tells it.
      this.confirmarAviso(chave);
      return resultado;
    });
  }

  /** For a window that has just opened: what the last one was told, and nobody has read. */
  avisarDeNovo(): void {
    for (const chave of chavesPorContar(this.banco)) {
      const enviado = lerEnviado(this.banco, chave);
      if (enviado?.resultado) this.avisar(avisoDe(enviado, enviado.resultado));
    }
  }

  /** An operator has read what became of it. */
  confirmarAviso(chave: string): void {
    if (lerEnviado(this.banco, chave)?.resultado) esquecerEnviado(this.banco, chave);
  }

  /** Sends every receipt again that nobody answered. It never fails: the drawer is counted right after. */
  async repetir(tempoLimiteMs = TEMPO_LIMITE_REDE_MS): Promise<void> {
    const repetidos = this.repetirDe(null, ligarRetaguarda(this.acesso, tempoLimiteMs)).catch(erro =>
      console.error('Um recebimento sem resposta não foi repetido:', erro),
    );
    // The panel may be asking already, and has more time.
    await esperarComTeto(repetidos, tempoLimiteMs);
  }

  /** False while one of them has no answer. */
  private async repetirDe(clienteId: string | null, retaguarda: ChamadaRetaguarda): Promise<boolean> {
    let respondeu = true;
    const saldos: Promise<void>[] = [];
    for (const chave of chavesSemResposta(this.banco, clienteId)) {
      const respondido = await this.vez.fazer(['repetir', chave], async () => {
        const enviado = lerEnviado(this.banco, chave);
        // It was only on its way, and has been answered by now.
        if (!enviado || enviado.resultado) return true;
        // A back office that is away is waited for once, not for each.
        const resposta = respondeu ? await this.enviar(enviado, retaguarda) : SEM_RESPOSTA;
        const resultado = await this.porNaGaveta(enviado, resposta);
        this.avisar(avisoDe(enviado, resultado));
        if (resultado.ok) saldos.push(this.atualizarSaldo(enviado.corpo.clienteId));
        return resultado.ok || !resultado.talvezFeito;
      });
      respondeu &&= respondido;
    }
    await Promise.all(saldos);
    return respondeu;
  }

  private async enviar(
    enviado: RecebimentoEnviado,
    retaguarda: ChamadaRetaguarda,
    primeiraVez = false,
  ): Promise<ResultadoRecebimento> {
    const { corpo } = enviado;
    let resposta: Record<string, unknown>;
    try {
      resposta = lerResposta(await retaguarda('POST', ROTA, corpo));
    } catch (erro) {
      if (!(erro instanceof ErroSemEfeito)) return SEM_RESPOSTA;
      const { status, message, semDecisao } = erro;
      if (semDecisao ? !primeiraVez : ACESSO_NEGADO.includes(status)) return SEM_RESPOSTA;
      return guardarResultado(this.banco, corpo.chaveIdempotencia, {
        ok: false,
        erro: comOndePagar(message),
      });
    }
    const baixaId = texto(resposta.baixaId);
    const trocoCentavos = centavos(resposta.troco);
    return { ok: true, ...(baixaId && { baixaId }), trocoCentavos };
  }

  /**
   * For whoever stands there with the money. What may be settled is in the drawer already when it is sent again: then
   * only change comes out, or all of it after a refusal.
   */
  private abrirGaveta(
    { corpo }: RecebimentoEnviado,
    resposta: ResultadoRecebimento,
    primeiraVez: boolean,
  ): void {
    const fica = resposta.ok || resposta.talvezFeito === true;
    const comTroco = resposta.ok && resposta.trocoCentavos > 0;
    if (fica !== primeiraVez && !comTroco) return;
    const formas = corpo.pagamentos.map(({ finalizadoraId }) => finalizadoraId);
    void this.caixa?.abrirGaveta('crediário', formas);
  }

  /**
   * The debt is settled by now: a drawer that fails is a warning, or the customer would pay twice. The receipt then
   * stays, and enters the drawer when it is repeated.
   */
  private async porNaGaveta(
    { clienteNome, sessaoId, corpo }: RecebimentoEnviado,
    baixado: ResultadoRecebimento,
  ): Promise<ResultadoRecebimento> {
    if (!baixado.ok) return baixado;
    const responder = (resultado: ResultadoRecebimento) =>
      guardarResultado(this.banco, corpo.chaveIdempotencia, resultado);
    try {
      const { codigo, apelido } = clientePorId(this.banco, corpo.clienteId) ?? {};
      const recebimento = {
        sessaoId,
        clienteNome: formatarIdentificacaoCliente({ nome: clienteNome, codigo, apelido }) || clienteNome,
        pagamentos: corpo.pagamentos.map(({ finalizadoraId, valor }) => ({
          finalizadoraId,
          valorCentavos: centavos(valor),
        })),
        trocoCentavos: baixado.trocoCentavos,
        quantidadeTitulos: corpo.titulosIds.length,
      };
      const naGaveta = await this.caixa?.registrarRecebimentoTitulo(recebimento, () => responder(baixado));
      if (naGaveta?.ok) return baixado;
      return responder(naGaveta ? { ...baixado, aviso: naGaveta.erro || FORA_DA_GAVETA } : baixado);
    } catch (erro) {
      console.error('O recebimento não entrou na gaveta:', erro);
      return { ...baixado, aviso: FORA_DA_GAVETA };
    }
  }
}

const comOndePagar = (erro: string) =>
  SEM_ALCANCE.includes(erro) ? `${erro} O recebimento da caderneta é feito no escritório.` : erro;

/** Some other page in between may answer, such as the log-in of a public network. */
function lerResposta(resposta: unknown): Record<string, unknown> {
  if (resposta === null) throw new Error('A retaguarda respondeu sem os dados da caderneta.');
  return comoRegistro(resposta);
}

function avisoDe(
  { clienteNome, corpo }: RecebimentoEnviado,
  resultado: ResultadoRecebimento,
): AvisoDeRecebimento {
  const qual = `${formatarReais(centavos(corpo.valorRecebido))} de ${clienteNome}`;
  if (!resultado.ok) {
    const texto = resultado.talvezFeito
      ? `${qual}: ${resultado.erro}`
      : `A retaguarda recusou o recebimento de ${qual}: ${resultado.erro} Devolva o dinheiro ao cliente ou receba de novo.`;
    return { chave: resultado.talvezFeito ? null : corpo.chaveIdempotencia, texto, resolvido: false };
  }
  const { trocoCentavos, aviso } = resultado;
  const texto = [
    `O recebimento de ${qual} foi gravado na retaguarda.`,
    trocoCentavos > 0 && `Troco ${formatarReais(trocoCentavos)}.`,
    aviso && `ATENÇÃO: ${aviso}`,
  ];
  return {
    chave: corpo.chaveIdempotencia,
    texto: texto.filter(Boolean).join(' '),
    resolvido: !aviso,
  };
}

function lerTitulo(titulo: unknown): TituloCaderneta {
  const campos = comoRegistro(titulo);
  const diasAtraso = Math.trunc(Number(campos.diasAtraso));
  return {
    id: texto(campos.id),
    numero: texto(campos.numero),
    descricao: texto(campos.descricao),
    vencimento: texto(campos.vencimento),
    saldoCentavos: centavos(campos.saldo),
    encargosCentavos: centavos(campos.encargos),
    diasAtraso: Number.isFinite(diasAtraso) ? diasAtraso : 0,
  };
}
