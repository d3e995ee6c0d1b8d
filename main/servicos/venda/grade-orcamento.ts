// The payment grid of a counter quote: up to 99 lines that add up to the total.

import type {
  EntradaFormaOrcamento,
  EstadoVenda,
  FormaPagamentoOrcamento,
  LinhaFormaOrcamento,
  Resposta,
} from '../../../compartilhado/api';
import {
  calcularParcelasPrazoFixo,
  diaLocal,
  INTERVALO_PADRAO_DIAS,
} from '../../../compartilhado/prazo-fixo';
import { lerNumero } from '../../dados/configuracao';
import { finalizadoraPorId } from '../../dados/consultas';
import { reciboConfirmado } from './conciliacao-orcamento';
import { clienteComCredito, formaExigeCliente, liberarLimite, recusarLimite } from './credito';
import { comEstado, lerEstado } from './estado';
import { acimaDoMaximo, trocarFormaOrcamento } from './formas-orcamento';
import { somar } from './modelo';
import type { NucleoVenda } from './nucleo';
import { MAXIMO_PARCELAS, temPrazoFixo } from './prazo';
import { recusar } from './recusas';

/**
 * The refusal text spells out the same number and has to change along with it.
 */
const MAXIMO_LINHAS = 99;

/**
 * Reads the lines one by one, then judges them together: sum first, credit last. The quote changes
 * only in trocarFormaOrcamento, so one bad line leaves the earlier agreement in place.
 */
export function escolherPagamentosOrcamento(
  nucleo: NucleoVenda,
  entradas: EntradaFormaOrcamento[],
  liberacaoId?: string | null,
): Resposta<EstadoVenda> {
  const { itens, totalCentavos, pagamentos } = lerEstado(nucleo);
  if (itens.length === 0) return recusar('Nenhum item no orçamento');
  if (pagamentos.some(reciboConfirmado)) {
    return recusar('Remova os recebimentos confirmados antes de trocar as formas do DAV.');
  }
  if (entradas.length < 1 || entradas.length > MAXIMO_LINHAS) {
    return recusar('Lance de 1 a 99 formas de pagamento.');
  }
  const linhas: LinhaFormaOrcamento[] = [];
  // Credit is summed over the lines and judged once. Lines of 40_000 and 80_000 ask for a single
  // release of 120_000, where line by line each might seem to fit.
  let creditoCentavos = 0;
  for (const entrada of entradas) {
    const lida = lerLinha(nucleo, entrada);
    if (!lida.ok) return lida;
    const { linha, aPrazo } = lida.dados;
    linhas.push(linha);
    if (aPrazo) creditoCentavos += linha.valorCentavos;
  }
  // Exact equality, in cents: one cent too many is refused just like one too few.
  if (somar(linhas.map(linha => linha.valorCentavos)) !== totalCentavos) {
    return recusar('A soma das formas deve ser igual ao total do orçamento. No balcão não há troco.');
  }
  // Null when no line is on credit; the spread below then adds nothing.
  const liberado = creditoCentavos > 0 ? liberarCredito(nucleo, creditoCentavos, liberacaoId) : null;
  if (liberado && !liberado.ok) return liberado;
  // The first line doubles as the form of the quote, its amount included, while the full agreement
  // is in pagamentos.
  trocarFormaOrcamento(nucleo, { ...linhas[0]!, pagamentos: linhas, ...liberado?.dados });
  return comEstado(nucleo);
}

function lerLinha(
  nucleo: NucleoVenda,
  entrada: EntradaFormaOrcamento | null,
): Resposta<{ linha: LinhaFormaOrcamento; aPrazo: boolean }> {
  // A null entry becomes zero here and is refused below with the same message as a missing amount.
  const valorCentavos = entrada?.valorCentavos ?? 0;
  if (!entrada || !Number.isSafeInteger(valorCentavos) || valorCentavos <= 0) {
    return recusar('Informe um valor maior que zero em cada forma.');
  }
  const forma = finalizadoraPorId(nucleo.banco, entrada.finalizadoraId);
  if (!forma) return recusar('Forma de pagamento não encontrada. Sincronize e tente de novo.');
  const fixo = temPrazoFixo(forma);
  const parcelado = forma.tipo === 'PRAZO' || forma.tipo === 'CARTAO_CREDITO';
  // A fixed-term form ignores the count in the entry, unlike the choice of one form for the whole
  // quote. Forms that do not split get 1 whatever was sent.
  const parcelas = (fixo ? forma.parcelas : parcelado ? entrada.parcelas : 1) ?? 1;
  const validas = Number.isInteger(parcelas) && parcelas >= 1 && parcelas <= MAXIMO_PARCELAS;
  // Each instalment needs at least one cent: 2 cents in 3 instalments are refused.
  if (!validas || parcelas > valorCentavos) {
    return recusar('Informe de 1 a 99 parcelas, com pelo menos um centavo por parcela.');
  }
  const recusa = acimaDoMaximo(forma, parcelas);
  if (recusa) return recusa;

  const linha: LinhaFormaOrcamento = {
    finalizadoraId: forma.id,
    nome: forma.nome,
    tipo: forma.tipo,
    valorCentavos,
    parcelas,
  };
  // Credit cards may have instalments but get no due dates here.
  if (forma.tipo === 'PRAZO') {
    const { banco, agora } = nucleo;
    // For an open term the entry comes before the setting. A zero in the entry counts as given and
    // does not fall through to the default.
    const prazoDias = fixo
      ? forma.prazoDias
      : (entrada.primeiroVencimentoDias ?? lerNumero(banco, 'prazoPrimeiroVencimentoDias', 30));
    const intervaloDias = fixo
      ? (forma.intervaloDias ?? INTERVALO_PADRAO_DIAS)
      : (entrada.intervaloDias ?? lerNumero(banco, 'prazoIntervaloDias', 30));
    // The calculation throws on a term or interval it does not accept, such as an interval of 0;
    // the operator must get a refusal and not an exception.
    try {
      // Each line is scheduled over its own amount, not over the total of the quote.
      linha.primeiroVencimento = calcularParcelasPrazoFixo({
        totalCentavos: valorCentavos,
        dataVenda: diaLocal(agora()),
        prazoDias,
        parcelas,
        intervaloDias,
        primeiroVencimento: entrada.primeiroVencimento || null,
      })[0]!.vencimento;
    } catch {
      return recusar('Informe prazo de 0 a 3650 dias e intervalo de 1 a 3650 dias.');
    }
    linha.intervaloDias = intervaloDias;
  }
  return { ok: true, dados: { linha, aPrazo: formaExigeCliente(forma) } };
}

type LimiteLiberado = Pick<
  FormaPagamentoOrcamento,
  'limiteLiberadoPor' | 'limiteLiberadoClienteId' | 'limiteLiberadoCentavos'
>;

/** What the quote has to remember, so that the register does not ask the supervisor again. */
function liberarCredito(
  nucleo: NucleoVenda,
  creditoCentavos: number,
  liberacaoId: string | null | undefined,
): Resposta<LimiteLiberado> {
  // Comes before the limit, so credit without a customer is refused however small it is.
  const achado = clienteComCredito(
    nucleo,
    'Esta forma exige cliente: escolha o cliente (F8) antes de gravar.',
  );
  if (!achado.ok) return achado;
  const cliente = achado.dados;
  // Nothing to remember: the empty object also means that an earlier release is not carried into
  // the new form.
  if (creditoCentavos <= cliente.limiteDisponivelCentavos) return { ok: true, dados: {} };

  const atual = nucleo.venda.formaPagamento;
  // The form is not compared here, because the release covers the sum of the credit lines, however
  // they are split among forms.
  const jaLiberado =
    atual?.limiteLiberadoClienteId === cliente.id && creditoCentavos <= (atual.limiteLiberadoCentavos ?? 0);
  // A release that still holds keeps the name of whoever gave it; a new one gets its name below.
  let limiteLiberadoPor = jaLiberado ? (atual.limiteLiberadoPor ?? null) : null;
  if (!jaLiberado) {
    const aprovacao = liberarLimite(nucleo, cliente, creditoCentavos, liberacaoId);
    if (!aprovacao) {
      const titulo = 'Orçamento a prazo acima do limite';
      return recusarLimite(nucleo, cliente, creditoCentavos, { titulo, comEstouro: false, comTotal: true });
    }
    limiteLiberadoPor = nucleo.liberacao?.decididoPor(aprovacao) ?? null;
  }
  // Records the credit of this grid, even under a larger earlier release. After 120_000 released
  // and a new grid with 80_000, going back to 120_000 needs approval again if the limit is still
  // short.
  return {
    ok: true,
    dados: {
      limiteLiberadoPor,
      limiteLiberadoClienteId: cliente.id,
      limiteLiberadoCentavos: creditoCentavos,
    },
  };
}
