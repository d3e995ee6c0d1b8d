export type { Transporte } from './contrato';
export { TransporteRede } from './rede';
export { type ConfiguracaoSerial, SERIAL_PADRAO, TransporteSerial } from './serial';
export { TransporteArquivo, TransporteMemoria, TransporteSemVolta } from './simples';
export { TransporteSpooler, TransporteWindows } from './windows';
