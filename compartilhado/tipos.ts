// The credit of a returned sale pays part of the new one, but no money enters the drawer. It is no
// row of the payment forms; the back office knows it by this id.
export const ID_CREDITO_DEVOLUCAO = 'credito-devolucao';
export const NOME_CREDITO_DEVOLUCAO = 'Crédito de devolução';
