import type { Banco } from '../../../dados/conexao';
import { gravarConfiguracao, lerConfiguracao } from '../../../dados/configuracao';

const CHAVE_VERSAO_VISTA = 'versaoVistaPeloOperador';

/** The version that ran before the update which nobody acknowledged yet; a first installation is no news. */
export function detectarVersaoNova(banco: Banco, versaoInstalada: string): string | null {
  const vista = lerConfiguracao(banco, CHAVE_VERSAO_VISTA, '');
  if (!vista) confirmarVersaoNova(banco, versaoInstalada);
  return vista && vista !== versaoInstalada ? vista : null;
}

export function confirmarVersaoNova(banco: Banco, versaoInstalada: string): void {
  gravarConfiguracao(banco, CHAVE_VERSAO_VISTA, versaoInstalada);
}
