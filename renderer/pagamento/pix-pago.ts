import type { EstadoVenda } from '../../compartilhado/api';
import { formatarReais } from '../../compartilhado/dinheiro';
import type { PixPago } from '../programa/estado';

/** What the bank said about a paid charge; whether the sale took it is told by whoever asked the sale. */
export function confirmacaoDoBanco({ pagadorNome }: PixPago['cobranca']): string {
  return `O banco confirmou.${pagadorNome ? ` Pagador: ${pagadorNome}.` : ''}`;
}

/** Forms that give change take more than what is due. */
export const cabe = ({ entrada }: PixPago, centavos: number): boolean =>
  centavos > 0 && (entrada.valorRecebidoCentavos !== undefined || entrada.valorCentavos <= centavos);

type VendaDoPix = Pick<EstadoVenda, 'restanteCentavos' | 'totalCentavos' | 'pagamentos'>;

/** Other payments can make way for it; what the bank has too would only change places with it. */
export const podeCaber = (pix: PixPago, { totalCentavos, pagamentos }: VendaDoPix): boolean =>
  cabe(
    pix,
    pagamentos.reduce(
      (livre, { cobrancaPixId, valorCentavos }) => livre - (cobrancaPixId ? valorCentavos : 0),
      totalCentavos,
    ),
  );

/** The paid charge that is nearest to getting into the sale. */
export const pixAOferecer = (pixPagos: PixPago[], venda: VendaDoPix): PixPago | undefined =>
  pixPagos.find(pix => cabe(pix, venda.restanteCentavos)) ??
  pixPagos.find(pix => podeCaber(pix, venda)) ??
  pixPagos[0];

/** Of a paid charge that the sale lacks, or is paid without; what else can be done may follow. */
export function avisoDoPixPago(pix: PixPago, venda: VendaDoPix): string {
  const saida = cabe(pix, venda.restanteCentavos)
    ? 'ainda não entrou na venda. F8 lança de novo'
    : podeCaber(pix, venda)
      ? 'está fora da venda. F6 exclui o outro pagamento, depois F8 lança o PIX'
      : 'não cabe na venda. Receba o que faltar, e o responsável devolve o PIX';
  return `O PIX de ${formatarReais(pix.cobranca.valorCentavos)} foi pago e ${saida}`;
}
