export { ClienteLoja, ErroServidorLoja } from './cliente';
export {
  enderecosLocais,
  fixarServidorDaLoja,
  gravarConfigRede,
  lerConfigRede,
  modoBalcao,
  normalizarEndereco,
  PORTA_PADRAO,
} from './configuracao';
export * from './registros';
