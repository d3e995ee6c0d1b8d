import type { EntradaPagamento, Finalizadora } from '../../compartilhado/api';
import { ehCartao } from '../../compartilhado/cartoes';

export const ehParcelavel = ({ tipo }: Finalizadora) => tipo === 'PRAZO' || tipo === 'CARTAO_CREDITO';

export const temPrazoFixo = ({ tipo, prazoDias }: Finalizadora) => tipo === 'PRAZO' && prazoDias !== null;

export const pedeCliente = ({ tipo, exigeCliente }: Finalizadora) => exigeCliente || tipo === 'PRAZO';

export const ehPixDinamico = ({ tipo, pixDinamico }: Finalizadora) => tipo === 'PIX' && pixDinamico;

export const temQr = (forma: Finalizadora) =>
  ehPixDinamico(forma) || (forma.tipo === 'PIX' && forma.pix !== null);

/** What the operator is typing. Without a form only the number counts. */
export interface Digitacao {
  numero: string;
  /** Typed since the last payment, and not only left there by it. */
  numeroDigitado: boolean;
  forma: Finalizadora | null;
  valor: string;
  parcelas: string;
  bandeira: string;
  nsu: string;
  autorizacao: string;
  mostrarDetalhes: boolean;
  /** The value of the dynamic PIX charge under way. */
  cobrancaCentavos: number | null;
}

export function quantasParcelas({ forma, parcelas }: Digitacao): number {
  return forma && ehParcelavel(forma) ? Number(parcelas) || 1 : 1;
}

export function montarEntrada(
  digitacao: Digitacao,
  forma: Finalizadora,
  valorCentavos: number,
  recebidoCentavos = valorCentavos,
): EntradaPagamento {
  const { bandeira, nsu, autorizacao } = digitacao;
  return {
    finalizadoraId: forma.id,
    valorCentavos,
    parcelas: quantasParcelas(digitacao),
    cobrancaPixId: null,
    ...(forma.permiteTroco && { valorRecebidoCentavos: recebidoCentavos }),
    ...(ehCartao(forma.tipo) && { bandeira, nsu, autorizacao }),
  };
}
