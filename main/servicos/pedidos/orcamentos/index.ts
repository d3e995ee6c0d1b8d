export { detalheOrcamento } from './detalhe';
export { listarOrcamentos } from './lista';
