export { RepositorioFiscal } from './repositorio-fiscal';
export { ServicoFiscal } from './servico';
