import { existsSync, readFileSync } from 'node:fs';
import path from 'node:path';
import { fileURLToPath } from 'node:url';
import type { Edicao } from '../compartilhado/edicao';

export const NOME_DA_EDICAO: Record<Edicao, string> = {
  CAIXA: 'Trelvo Mercado',
  BALCAO: 'Trelvo Balcao',
  CAIXA_BALCAO: 'Trelvo Caixa Balcao',
};

export const TITULO_DA_EDICAO: Record<Edicao, string> = {
  CAIXA: 'PDV TRELVO',
  BALCAO: 'PDV TRELVO Balcão',
  CAIXA_BALCAO: 'PDV TRELVO Caixa Balcão',
};

export const NOME_HOMOLOGACAO = 'trelvo-mercado-homologacao';

/** The folder of the nearest manifest above this module, whether it runs from the sources or from the build. */
export function pastaDoPrograma(): string {
  let pasta = path.dirname(fileURLToPath(import.meta.url));
  while (!existsSync(path.join(pasta, 'package.json')) && path.dirname(pasta) !== pasta) {
    pasta = path.dirname(pasta);
  }
  return pasta;
}

/** Read anew at every call; a missing or broken manifest makes a plain cashier. */
export function metadadosDoPrograma(
  arquivo = path.join(pastaDoPrograma(), 'package.json'),
): Record<string, unknown> {
  try {
    const lido: unknown = JSON.parse(readFileSync(arquivo, 'utf8'));
    return typeof lido === 'object' && lido !== null ? { ...lido } : {};
  } catch {
    return {};
  }
}

export function homologacaoDoPrograma(): boolean {
  return metadadosDoPrograma().name === NOME_HOMOLOGACAO;
}

export function edicaoDosMetadados(metadados: Record<string, unknown>): Edicao {
  const { edicao } = metadados;
  return edicao === 'BALCAO' || edicao === 'CAIXA_BALCAO' ? edicao : 'CAIXA';
}

let edicaoLida: Edicao | undefined;

/** Held for the life of the process: what was opened as one edition never goes on as another. */
export function edicaoDoPrograma(): Edicao {
  edicaoLida ??= edicaoDosMetadados(metadadosDoPrograma());
  return edicaoLida;
}

export function feedDaEdicao(feedDoCaixa: string, edicao: Edicao): string {
  if (edicao === 'CAIXA') return feedDoCaixa;
  const canal = edicao === 'BALCAO' ? 'balcao' : 'caixa-balcao';
  return feedDoCaixa.replace(/canal\/[^/]+\/$/, `canal/${canal}/`);
}
