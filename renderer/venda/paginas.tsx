/*
 * Keeps page and page size for a listing and draws the bar that changes them. The hook loads
 * nothing: the listing reads `pagina` and `porPagina` and passes in its total, from which the
 * number of pages is worked out.
 */
import { useState } from 'react';
import { Botao, Selecao, Tecla } from '../kit';

const CHAVE = 'consulta-por-pagina';
const TAMANHOS = [10, 20, 30, 100];

function tamanhoGuardado(): number {
  // Nothing stored gives 0 and a broken text NaN; neither is among the sizes, so 20 is used, as it
  // is for a stored 25.
  const guardado = Number(localStorage.getItem(CHAVE));
  return TAMANHOS.includes(guardado) ? guardado : 20;
}

/** Page and page size of a full listing; the size is shared by all of them and kept. */
export function usePaginas() {
  const [pagina, setPagina] = useState(1);
  const [porPagina, setPorPagina] = useState(tamanhoGuardado);
  return {
    pagina,
    porPagina,
    irPara: setPagina,
    mudarTamanho(tamanho: number) {
      localStorage.setItem(CHAVE, String(tamanho));
      setPorPagina(tamanho);
      // The old page may lie past the new end: page 5 of 45 products at 10 each doesn't exist at
      // 20.
      setPagina(1);
    },
    /** One page on or back, within what there is. */
    virar(passo: number, total: number) {
      // With 45 products at 20 there are 3 pages, so going on from page 3 stays at 3.
      setPagina(Math.max(1, Math.min(pagina + passo, contarPaginas(total, porPagina))));
    },
  };
}

/**
 * An empty listing still has one page.
 */
const contarPaginas = (total: number, porPagina: number) => Math.max(1, Math.ceil(total / porPagina));

interface PropsBarraDePaginas {
  paginas: ReturnType<typeof usePaginas>;
  total: number;
  /** What is counted, as "produtos". */
  nome: string;
  aoMudarTamanho: () => void;
}

export function BarraDePaginas({ paginas, total, nome, aoMudarTamanho }: PropsBarraDePaginas) {
  const { pagina, porPagina } = paginas;
  const quantas = contarPaginas(total, porPagina);
  return (
    <nav className="consulta-paginas">
      <Botao baixo semFoco disabled={pagina <= 1} onClick={() => paginas.virar(-1, total)}>
        Anterior <Tecla>PgUp</Tecla>
      </Botao>
      <span>
        Página {pagina} de {quantas} ({total} {nome})
      </span>
      <Botao baixo semFoco disabled={pagina >= quantas} onClick={() => paginas.virar(1, total)}>
        Próxima <Tecla>PgDn</Tecla>
      </Botao>
      <Selecao
        className="consulta-tamanho"
        rotulo="Por página"
        valor={String(porPagina)}
        opcoes={TAMANHOS.map(String).map(valor => ({ valor, texto: valor }))}
        aoMudar={valor => {
          paginas.mudarTamanho(Number(valor));
          aoMudarTamanho();
        }}
      />
    </nav>
  );
}
