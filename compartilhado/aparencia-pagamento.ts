// How a form of payment would look by its name and kind. No screen asks: they show the forms by name alone.

import { semAcento } from './texto';

export type IconePagamento =
  'cheque' | 'vale' | 'dinheiro' | 'pix' | 'debito' | 'credito' | 'crediario' | 'generico';

export interface AparenciaPagamento {
  icone: IconePagamento;
  descricao: string;
}

/** The name comes before the kind: stores register meal vouchers as card forms. */
export function aparenciaDaForma(forma: { nome: string; tipo: string }): AparenciaPagamento {
  const nome = semAcento(forma.nome);
  if (forma.tipo === 'CHEQUE' || /\bcheque\b/.test(nome)) {
    return { icone: 'cheque', descricao: 'Pagamento com cheque' };
  }
  if (/\bvale\b|ticket|voucher|refeicao|alimentacao/.test(nome)) {
    return { icone: 'vale', descricao: 'Pagamento com vale ou ticket' };
  }
  switch (forma.tipo) {
    case 'DINHEIRO':
      return { icone: 'dinheiro', descricao: 'Informe o valor recebido em dinheiro' };
    case 'PIX':
      return { icone: 'pix', descricao: 'Pagamento via chave ou QR Code' };
    case 'CARTAO_DEBITO':
      return { icone: 'debito', descricao: 'Pagamento com cartão de débito' };
    case 'CARTAO_CREDITO':
      return { icone: 'credito', descricao: 'Pagamento com cartão de crédito' };
    case 'PRAZO':
      return {
        icone: 'crediario',
        descricao: /duplicata|boleto/.test(nome)
          ? 'Venda a prazo em duplicata'
          : 'Venda a prazo no crediário do cliente',
      };
    default:
      return { icone: 'generico', descricao: 'Outra forma de pagamento' };
  }
}
