import type { EstadoVenda, PagamentoVenda } from '../../../compartilhado/api';
import { teclaDa } from '../../../compartilhado/atalhos';
import { formatarReais } from '../../../compartilhado/dinheiro';
import { avisarAteVer } from '../../programa/avisar-ate-ver';
import type { PixPago } from '../../programa/estado';
import { type Encerrar, observar } from '../../programa/observar';
import type { Programa } from '../../programa/programa';

function comoPixPago(pagamento: PagamentoVenda): PixPago[] {
  const { cobrancaPixId, finalizadoraId, parcelas, valorRecebidoCentavos } = pagamento;
  if (!cobrancaPixId) return [];
  const valorCentavos = valorRecebidoCentavos ?? pagamento.valorCentavos;
  return [
    {
      cobranca: { id: cobrancaPixId, valorCentavos, pagadorNome: null },
      entrada: {
        finalizadoraId,
        valorCentavos,
        parcelas,
        cobrancaPixId,
        ...(valorRecebidoCentavos !== null && { valorRecebidoCentavos }),
      },
    },
  ];
}

/** Nobody can put it into a sale any more. */
function avisarSemVenda(p: Programa, pixPagos: PixPago[]): void {
  const valores = pixPagos.map(({ cobranca }) => formatarReais(cobranca.valorCentavos)).join(' e ');
  const texto = `PIX pago que ficou sem venda: ${valores}. O dinheiro está na conta da loja: peça ao responsável que o devolva ao cliente.`;
  const ids = pixPagos.map(({ cobranca }) => cobranca.id);
  avisarAteVer(p, texto, 'alerta', () => p.pdv.pixDinamico.confirmarAviso(ids));
}

/** The bank may tell it when the sale that was charged is over, and the next customer's has begun. */
export function receberPixPago(p: Programa, pix: PixPago, cobrada: EstadoVenda): void {
  const { pixPagos, estadoDaVenda, emFinalizacao } = p.ler();
  const continua = estadoDaVenda.itens.some(({ id }) => cobrada.itens.some(item => item.id === id));
  if (!continua) {
    avisarSemVenda(p, [pix]);
    return;
  }
  p.mudar({ pixPagos: [...pixPagos, pix] });
  if (emFinalizacao) return;
  const pago = `O PIX de ${formatarReais(pix.cobranca.valorCentavos)} foi pago`;
  p.avisarNaTela(`${pago}. ${teclaDa('finalizar')} volta ao pagamento, onde F8 o lança.`, 'alerta');
}

/** Of payments that left the sale, those that the bank has stay paid. */
export function guardarPixPagos(p: Programa, pagamentos: PagamentoVenda[]): void {
  const pagos = pagamentos.flatMap(comoPixPago);
  if (pagos.length > 0) p.mudar({ pixPagos: [...p.ler().pixPagos, ...pagos] });
}

/** What the sale holds is not outside it, and outside a sale that ended the customer's money is in the store's account. */
export function vigiarPixPagos(p: Programa): Encerrar {
  const fins = [
    observar(
      p,
      ({ pixPagos, estadoDaVenda }) =>
        pixPagos.find(({ cobranca }) =>
          estadoDaVenda.pagamentos.some(({ cobrancaPixId }) => cobrancaPixId === cobranca.id),
        ),
      naVenda => {
        if (naVenda) p.mudar({ pixPagos: p.ler().pixPagos.filter(pix => pix !== naVenda) });
        return undefined;
      },
    ),
    observar(
      p,
      ({ pixPagos, estadoDaVenda }) => pixPagos.length > 0 && estadoDaVenda.itens.length === 0,
      semVenda => {
        if (!semVenda) return undefined;
        const { pixPagos } = p.ler();
        p.mudar({ pixPagos: [] });
        // After the notice of the end itself, which would take its place.
        queueMicrotask(() => avisarSemVenda(p, pixPagos));
        return undefined;
      },
    ),
  ];
  return () => {
    for (const fim of fins) fim();
  };
}
