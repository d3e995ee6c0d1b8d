export { RepositorioFiscal } from './repositorio-fiscal';
export { lerSefazDeTeste } from './sefaz';
export { ServicoFiscal } from './servico';
