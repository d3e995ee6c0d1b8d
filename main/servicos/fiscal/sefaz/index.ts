export { type CredenciaisSefaz, ProvedorSefazHttp } from './http';
export type * from './provedor';
export { gravarSefazDeTeste, lerSefazDeTeste, type SefazDeTeste } from './sefaz-de-teste';
