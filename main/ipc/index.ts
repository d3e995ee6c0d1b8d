import type { Contexto } from '../contexto';
import { tratadoresDaAparencia } from './aparencia';
import { tratadoresDoApp } from './app';
import { type Ponte, registrarFamilia } from './contrato';

export { CANAIS, PONTE } from './canais';
export type { Ponte, Remetente } from './contrato';
export { type PontesIdentidade, registrarIpcIdentidade } from './identidade';
export { protegido } from './protegido';

/** Registers every family whose service exists; a call to any other fails at once. */
export function registrarIpc(ponte: Ponte, ctx: Contexto): void {
  registrarFamilia(ponte, 'app', tratadoresDoApp(ctx));
  registrarFamilia(ponte, 'aparencia', tratadoresDaAparencia(ctx.banco));
}
