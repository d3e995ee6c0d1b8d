import { hostname, release, type } from 'node:os';
import { metadadosDoPrograma } from '../../edicao';

/** Last default of the address offered at pairing; the manifest's `enderecoRetaguarda` comes before it. */
export const URL_RETAGUARDA_PADRAO = 'https://retaguarda-4.invalid';

export function normalizarUrl(url: string): string {
  const endereco = url.trim();
  if (!endereco) return '';
  return (/^https?:\/\//i.test(endereco) ? endereco : `https://${endereco}`).replace(/\/+$/, '');
}

/** An address given to this run holds until it ends, whatever gets stored meanwhile. */
export function urlDestaExecucao(): string {
  return process.env.PDV_URL_RETAGUARDA?.trim() ?? '';
}

export function urlSugerida(): string {
  const doManifesto = metadadosDoPrograma().enderecoRetaguarda;
  return normalizarUrl(
    urlDestaExecucao() || (typeof doManifesto === 'string' && doManifesto.trim()) || URL_RETAGUARDA_PADRAO,
  );
}

/** The name by which the store's owner recognises this computer in the back office. */
export function apelidoDoDispositivo(): string {
  return hostname().trim() || 'Computador sem nome';
}

export function descricaoDoSistema(): string {
  return `${type()} ${release()}`;
}
