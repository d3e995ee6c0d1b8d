import type {
  CadernetaCliente,
  RecebimentoCaderneta,
  ResultadoRecebimento,
  TituloCaderneta,
} from '../../../compartilhado/api';
import type { Banco } from '../../dados/conexao';
import { clientePorId } from '../../dados/consultas';
import { uuidV7 } from '../../util/identificadores';
import { centavos, comoRegistro, texto } from '../../util/leitura';
import { ErroTempoEsgotado } from '../../util/tempo-limite';
import type { ServicoCaixa } from '../caixa';
import { formatarIdentificacaoCliente } from '../documentos/pagina/documento-dav';
import type { AcessoRetaguarda } from '../ligacao-retaguarda/acesso';
import { type ChamadaRetaguarda, ligarRetaguarda } from '../ligacao-retaguarda/chamada-retaguarda';

const TEMPO_LIMITE_REDE_MS = 15_000;
const ROTA = '/api/pdv/receber';
const FORA_DA_GAVETA = 'O recebimento foi gravado na retaguarda, mas não entrou na gaveta deste caixa.';

/**
 * Payments of what customers owe. Always through the back office, never offline: the debt changes in
 * several places at once.
 */
export class ServicoCrediario {
  private readonly retaguarda: ChamadaRetaguarda;

  constructor(
    private readonly banco: Banco,
    retaguarda: AcessoRetaguarda,
    private readonly caixa?: Pick<ServicoCaixa, 'registrarRecebimentoTitulo'>,
    tempoLimiteMs = TEMPO_LIMITE_REDE_MS,
  ) {
    this.retaguarda = ligarRetaguarda(retaguarda, tempoLimiteMs);
  }

  async consultar(clienteId: string): Promise<CadernetaCliente | { erro: string }> {
    try {
      const resposta = await this.chamar('GET', `${ROTA}?clienteId=${encodeURIComponent(clienteId)}`);
      const cliente = comoRegistro(resposta.cliente);
      return {
        clienteId: texto(cliente.id) || clienteId,
        nome: texto(cliente.nome) || 'Cliente',
        documento: texto(cliente.documento) || null,
        saldoDevedorCentavos: centavos(cliente.saldoDevedor),
        titulos: Array.isArray(resposta.titulos) ? resposta.titulos.map(lerTitulo) : [],
      };
    } catch (erro) {
      return {
        erro: motivo(
          erro,
          'A retaguarda não respondeu. Sem conexão, o recebimento da caderneta é feito no escritório.',
          'Não foi possível consultar a caderneta.',
        ),
      };
    }
  }

  async receber(recebimento: RecebimentoCaderneta): Promise<ResultadoRecebimento> {
    let resposta: Record<string, unknown>;
    try {
      resposta = await this.chamar('POST', ROTA, {
        clienteId: recebimento.clienteId,
        chaveIdempotencia: recebimento.chaveIdempotencia || uuidV7(),
        titulosIds: recebimento.tituloIds,
        valorRecebido: recebimento.valorRecebidoCentavos / 100,
        desconto: recebimento.descontoCentavos / 100,
        pagamentos: recebimento.pagamentos.map(({ finalizadoraId, valorCentavos }) => ({
          finalizadoraId,
          valor: valorCentavos / 100,
        })),
        observacao: recebimento.observacao ?? '',
        sessaoCaixaId: recebimento.sessaoCaixaId,
      });
    } catch (erro) {
      return {
        ok: false,
        erro: motivo(
          erro,
          'A retaguarda não respondeu. NADA foi gravado: confira com o escritório antes de receber de novo.',
          'Não foi possível registrar o recebimento.',
        ),
      };
    }
    const trocoCentavos = centavos(resposta.troco);
    const baixaId = texto(resposta.baixaId);
    const aviso = await this.espelharNaGaveta(recebimento, trocoCentavos);
    return { ok: true, ...(baixaId && { baixaId }), trocoCentavos, ...(aviso && { aviso }) };
  }

  /** The debt is settled by now: a drawer that fails is a warning, or the customer would pay twice. */
  private async espelharNaGaveta(
    { clienteId, clienteNome, pagamentos, tituloIds }: RecebimentoCaderneta,
    trocoCentavos: number,
  ): Promise<string | null> {
    if (!this.caixa) return null;
    try {
      const cliente = clientePorId(this.banco, clienteId);
      const { codigo, apelido } = cliente ?? {};
      const espelho = await this.caixa.registrarRecebimentoTitulo({
        clienteNome: formatarIdentificacaoCliente({ nome: clienteNome, codigo, apelido }) || clienteNome,
        pagamentos,
        trocoCentavos,
        quantidadeTitulos: tituloIds.length,
      });
      return espelho.ok ? null : espelho.erro || FORA_DA_GAVETA;
    } catch (erro) {
      console.error('O recebimento não entrou na gaveta:', erro);
      return FORA_DA_GAVETA;
    }
  }

  private async chamar(...pedido: Parameters<ChamadaRetaguarda>) {
    const resposta = await this.retaguarda(...pedido);
    // Some other page in between answered, such as the log-in of a public network: nothing was settled.
    if (resposta === null) throw new Error('A retaguarda respondeu sem os dados da caderneta.');
    return comoRegistro(resposta);
  }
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

function motivo(erro: unknown, semResposta: string, semMensagem: string): string {
  if (erro instanceof ErroTempoEsgotado) return semResposta;
  return (erro instanceof Error && erro.message) || semMensagem;
}
