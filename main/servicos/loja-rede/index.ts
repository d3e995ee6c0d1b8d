export { ClienteLoja, ErroServidorLoja } from './cliente';
export {
  conferirConfigRede,
  enderecosLocais,
  fixarServidorDaLoja,
  gravarConfigRede,
  lerConfigRede,
  modoBalcao,
  normalizarEndereco,
  PORTA_PADRAO,
} from './configuracao';
export * from './inicio-com-windows';
export * from './registros';
