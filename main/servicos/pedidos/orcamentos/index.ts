export { cancelarOrcamento } from './cancelamento';
export { detalheOrcamento } from './detalhe';
export { editarOrcamento } from './edicao';
export { listarOrcamentos } from './lista';
export { converterEmVenda, devolverOrcamento, enviarAoCaixa } from './no-caixa';
export { recuperarPorNumero } from './por-numero';
