export { cancelarOrcamento } from './cancelamento';
export { detalheOrcamento } from './detalhe';
export { editarOrcamento } from './edicao';
export { entregadoresSugeridos, registrarEntrega } from './entrega';
export { emitirNfe } from './nfe';
export { dadosNfeReferenciada, emitirNfeReferenciada } from './nfe-referenciada';
export { converterEmVenda, devolverOrcamento, enviarAoCaixa } from './no-caixa';
export { recuperarPorNumero } from './por-numero';
