/*
 * Reads and saves the colours of the screen in the configuration table, with defaults for those
 * never set, and passes a colour for the window bar straight to the sender.
 */
import type { Aparencia } from '../../compartilhado/api';
import { COR_FAIXA_PADRAO, paletaPorNome } from '../../compartilhado/cores-faixa';
import { COR_TEMA_PADRAO, temaPorNome } from '../../compartilhado/cores-tema';
import type { Banco } from '../dados/conexao';
import { gravarConfiguracao, lerConfiguracao } from '../dados/configuracao';
import type { Tratadores } from './contrato';
import { protegido } from './protegido';

export function tratadoresDaAparencia(banco: Banco): Tratadores<'aparencia'> {
  const ler = (): Aparencia => ({
    corFaixaTotal: lerConfiguracao(banco, 'corFaixaTotal', COR_FAIXA_PADRAO),
    corTema: lerConfiguracao(banco, 'corTema', COR_TEMA_PADRAO),
    corRetaguarda: lerConfiguracao(banco, 'corRetaguarda', '') || null,
  });
  return {
    ler,
    salvar: (_, cor, tema) =>
      protegido(() => {
        // A null leaves that colour as it was. What is stored is the name of the palette found,
        // not the text received.
        if (cor !== null) gravarConfiguracao(banco, 'corFaixaTotal', paletaPorNome(cor).nome);
        if (tema !== null) gravarConfiguracao(banco, 'corTema', temaPorNome(tema).nome);
        return ler();
      }),
    corDaJanela: (remetente, cor) => {
      // Takes # and six hex digits, so "#1a2B3c" passes while "#fff" and "red" are silently
      // ignored.
      if (/^#[0-9a-f]{6}$/i.test(String(cor))) remetente.corDaBarra(cor);
    },
  };
}
