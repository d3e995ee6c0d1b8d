export type { RecebimentoNaGaveta } from './comprovantes';
export type { DependenciasCaixa } from './nucleo';
export { ServicoCaixa } from './servico';
