import tls from 'node:tls';
import { abrirTrabalhador } from './trabalhador';

/** Node.js 20 has only the first of them. */
export const listas: {
  rootCertificates: readonly string[];
  getCACertificates?(quais: 'default' | 'system'): string[];
  setDefaultCACertificates?(lista: string[]): void;
} = tls;

/** Whom secure connections trust. */
export const autoridades = (): readonly string[] =>
  listas.getCACertificates?.('default') ?? listas.rootCertificates;

/**
 * From soon on also those that this computer trusts, where an antivirus and the office put theirs. Reading them
 * takes a fifth of a second, and may fail: a thread of its own does it.
 */
export function confiarNoComputador(): void {
  const { getCACertificates, setDefaultCACertificates } = listas;
  if (!getCACertificates || !setDefaultCACertificates) return;
  const leitura = abrirTrabalhador(new URL('./autoridades.trabalhador', import.meta.url), null);
  leitura.once('message', (doComputador: string[]) =>
    setDefaultCACertificates([...getCACertificates('default'), ...doComputador]),
  );
  leitura.once('error', erro => console.error('As autoridades deste computador não foram lidas:', erro));
}
