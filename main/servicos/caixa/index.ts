export type { RecebimentoNaGaveta } from './comprovantes';
export { ID_DINHEIRO_DEMONSTRACAO, type TipoMovimento } from './gaveta';
export type { DependenciasCaixa } from './nucleo';
export { ServicoCaixa } from './servico';
