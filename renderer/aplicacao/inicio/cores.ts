/*
 * Copies the colours chosen in the state into CSS custom properties on the document root, where
 * style sheets can pick them up. One observer follows the total strip, the other the theme, and
 * the returned function ends both.
 */
import { paletaPorNome } from '../../../compartilhado/cores-faixa';
import { temaDaCor, temaPorNome } from '../../../compartilhado/cores-tema';
import { type Encerrar, observar } from '../../programa/observar';
import type { Programa } from '../../programa/programa';

/**
 * Prefix and key make up the property name: 'tema' with forte sets --pdv-tema-forte.
 */
function aplicar(prefixo: string, cores: Record<string, string>): void {
  for (const [nome, cor] of Object.entries(cores)) {
    document.documentElement.style.setProperty(`--pdv-${prefixo}-${nome}`, cor);
  }
}

/** Keeps the page and the window's own title bar in the colours of this monitor. */
export function iniciarCores(p: Programa): Encerrar {
  const fimDaFaixa = observar(
    p,
    e => e.corFaixaTotal,
    cor => {
      const { fundo, borda, texto, valor } = paletaPorNome(cor);
      // The palette's texto goes out under another name, as --pdv-faixa-total-rotulo.
      aplicar('faixa-total', { fundo, borda, rotulo: texto, valor });
      return undefined;
    },
  );
  const fimDoTema = observar(
    p,
    e => temaDaCor(e.corRetaguarda)?.forte ?? e.corTema,
    () => {
      const { corRetaguarda, corTema } = p.ler();
      // A back office colour that yields a theme wins over the theme chosen by name.
      const { forte, escuro, tinta, borda, realce } = temaDaCor(corRetaguarda) ?? temaPorNome(corTema);
      aplicar('tema', { forte, escuro, tinta, borda, realce });
      // A failure here is dropped, since the page itself already has its colours.
      p.pdv.aparencia.corDaJanela(forte).catch(() => {});
      return undefined;
    },
  );
  return () => {
    fimDaFaixa();
    fimDoTema();
  };
}
