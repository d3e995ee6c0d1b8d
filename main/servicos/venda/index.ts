export { type DadosEmissao, type EmissorNfce, EmissorNfceNaoConfigurado } from './emissor';
export type { VendaFinalizada } from './gravacao';
export {
  brutoDoItem,
  descontoDoItem,
  type ItemLancado,
  type ModoDesconto,
  totalDoItem,
  type VendaEmAndamento,
  vendaVazia,
} from './modelo';
export type { CaixaDaVenda, DependenciasVenda, GanchosVenda, LiberacoesDaVenda } from './nucleo';
export { lerPagamentos } from './reimpressao';
export { ServicoVenda } from './servico';
export type { EntradaTroca } from './troca';
