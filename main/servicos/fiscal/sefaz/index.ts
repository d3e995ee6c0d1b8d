export { type CredenciaisSefaz, ProvedorSefazHttp } from './http';
export type * from './provedor';
