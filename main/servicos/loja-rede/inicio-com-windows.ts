// The counters depend on the store-server cash register also while nobody sits at it: it starts with Windows,
// out of sight.

import type { Banco } from '../../dados/conexao';
import { lerConfiguracao } from '../../dados/configuracao';
import { lerConfigRede } from './configuracao';

/** Starts a store-server cash register in its tray icon, without a window. */
export const ARGUMENTO_SEGUNDO_PLANO = '--segundo-plano';

export interface InicializacaoServidor {
  caixaServidor: boolean;
  iniciarComWindows: boolean;
}

export function lerInicializacaoServidor(banco: Banco): InicializacaoServidor {
  const { modo, servidorAtivo, chave } = lerConfigRede(banco);
  return {
    caixaServidor: modo === 'CAIXA' && servidorAtivo && chave.trim() !== '',
    iniciarComWindows: lerConfiguracao(banco, 'iniciarComWindows', '1') !== '0',
  };
}

/** Brings the entry in line with the settings, also to take it away; a run from the sources never gets one. */
export async function configurarInicioComWindows(
  { caixaServidor, iniciarComWindows }: InicializacaoServidor,
  { plataforma, empacotado, nome }: { plataforma: string; empacotado: boolean; nome: string },
  registrar: (entrada: { ligado: boolean; nome: string; argumentos: string[] }) => Promise<void>,
): Promise<void> {
  if (plataforma !== 'win32' || !empacotado) return;
  const ligado = caixaServidor && iniciarComWindows;
  await registrar({ ligado, nome, argumentos: [ARGUMENTO_SEGUNDO_PLANO] });
}
