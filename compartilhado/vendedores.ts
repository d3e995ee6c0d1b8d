/*
 * Finds salespeople from typed text: digits are compared with the code, anything else with the
 * name, ignoring accents and case. Blank text keeps the whole list when filtering but finds nobody
 * by code.
 */
import type { Vendedor } from './api';
import { semAcento } from './texto';

const SO_DIGITOS = /^[0-9]+$/;

export function filtrarVendedores(vendedores: Vendedor[], digitado: string): Vendedor[] {
  const texto = digitado.trim();
  if (texto === '') return vendedores;
  if (SO_DIGITOS.test(texto)) {
    const codigo = Number(texto);
    // The exact code goes first and is left out of the second filter, so it isn't listed twice.
    return [
      ...vendedores.filter(v => v.codigo === codigo),
      ...vendedores.filter(v => v.codigo !== codigo && String(v.codigo).startsWith(texto)),
    ];
  }
  const procurado = semAcento(texto);
  return vendedores.filter(v => semAcento(v.nome).includes(procurado));
}

export function vendedorPeloCodigo(vendedores: Vendedor[], digitado: string): Vendedor | null {
  const texto = digitado.trim();
  if (!/^[0-9]{1,9}$/.test(texto)) return null;
  return vendedores.find(v => v.codigo === Number(texto)) ?? null;
}
