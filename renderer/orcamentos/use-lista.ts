import { useCallback, useEffect, useRef, useState } from 'react';
import type { FiltroOrcamentos, Orcamento, PaginaOrcamentos } from '../../compartilhado/api';
import { numeroProcurado, orcamentoDoNumero } from '../../compartilhado/orcamentos';
import { diaLocal } from '../../compartilhado/prazo-fixo';
import { segurarTeclas } from '../kit';
import { soCodigosLidos } from '../programa/codigo-lido';
import { usePrograma } from '../programa/programa';
import { lerPorTras } from '../programa/tentar';

export const PASSO_LISTA_ORCAMENTOS = 30;
const MARGEM_ROLAGEM_ORCAMENTOS_PX = 48;
const INTERVALO_SITUACOES_ORCAMENTOS_MS = 15_000;

export type FiltroDaLista = Required<
  Pick<FiltroOrcamentos, 'busca' | 'dataInicial' | 'dataFinal' | 'situacoes'>
>;

/** Today's, as of the moment when the list is opened. */
const filtroDeHoje = (): FiltroDaLista => {
  const hojeIso = diaLocal(new Date());
  return { busca: '', dataInicial: hojeIso, dataFinal: hojeIso, situacoes: [] };
};

/**
 * The quote that the keys are for: the one shown as chosen, which stays so for as long as it is listed. Typing into the
 * search lets go of it, and only what a search finds is chosen unasked.
 */
export type Escolha = { id: string | null } | 'PELA_BUSCA' | 'BUSCA_POR_CONFIRMAR';

/** A number means just its own quote: others are listed for their customers' documents. */
function achado({ itens }: PaginaOrcamentos, busca: string, semVer: boolean): Escolha | undefined {
  const numero = numeroProcurado(busca);
  if (numero !== null) return orcamentoDoNumero(itens, numero);
  // A key was pressed before anybody could see which of several it would be.
  return semVer && itens.length > 1 ? { id: null } : itens[0];
}

const visivel = () => document.visibilityState === 'visible';

/**
 * The quotes of the applied filter. The list is never fetched whole: it is one window from the first row on, which
 * grows as its end comes near.
 */
export function useLista(versao: number) {
  const { pdv, executar, ler } = usePrograma();
  const [pedida, pedir] = useState(() => ({ ...filtroDeHoje(), porPagina: PASSO_LISTA_ORCAMENTOS }));
  const [lida, setLida] = useState<{ pagina: PaginaOrcamentos; geracao: number } | null>(null);
  const [escolha, escolher] = useState<Escolha>(() => {
    const id = ler().orcamentoDeVolta;
    return id ? { id } : 'PELA_BUSCA';
  });
  const grade = useRef<HTMLDivElement>(null);
  const geracao = useRef(0);
  /** The last row when an arrow key asked for the one after it. */
  const avancarDepoisDe = useRef<string | null>(null);
  /** What a key asked of the quote that is being looked for. */
  const aoAchar = useRef<(() => void) | null>(null);

  const soltarTeclas = useRef<ReturnType<typeof segurarTeclas>>(() => {});
  /** What follows is for a row still on its way: until it is drawn, another customer's quote is the chosen one. */
  const segurarAteLer = () => {
    const soltar = soltarTeclas.current;
    soltarTeclas.current = segurarTeclas();
    soltar();
    // What was asked before knows nothing of it, and may have come without being drawn yet.
    geracao.current++;
  };

  const carregar = useCallback(async () => {
    const esta = ++geracao.current;
    try {
      const pagina = await pdv.balcao.orcamentos({ ...pedida, situacao: 'TODAS', pagina: 1 });
      if (esta !== geracao.current) return;
      const ultima = pagina.itens.findIndex(({ id }) => id === avancarDepoisDe.current);
      const seguinte = ultima < 0 ? undefined : pagina.itens[ultima + 1];
      avancarDepoisDe.current = null;
      setLida({ pagina, geracao: esta });
      const pelaBusca = achado(pagina, pedida.busca, aoAchar.current !== null);
      escolher(anterior => (anterior === 'PELA_BUSCA' ? pelaBusca : seguinte) ?? anterior);
    } catch (erro) {
      if (esta === geracao.current) {
        aoAchar.current = null;
        escolher(anterior => (anterior === 'PELA_BUSCA' ? 'BUSCA_POR_CONFIRMAR' : anterior));
        soltarTeclas.current(soCodigosLidos);
      }
      throw erro;
    }
  }, [pdv, pedida]);
  // Each new version is a change of some quote.
  useEffect(() => void executar(carregar), [executar, carregar, versao]);
  useEffect(() => {
    if (lida?.geracao !== geracao.current) return;
    const agir = aoAchar.current;
    aoAchar.current = null;
    agir?.();
    soltarTeclas.current();
  }, [lida]);
  useEffect(
    () => () => {
      geracao.current++;
      soltarTeclas.current(soCodigosLidos);
    },
    [],
  );

  const recarregar = useRef(carregar);
  useEffect(() => {
    recarregar.current = carregar;
  }, [carregar]);
  useEffect(() => {
    let atualizando = false;
    let aberta = true;
    const lerSeVisivel = () => {
      if (aberta && visivel()) lerPorTras(recarregar.current);
    };
    const atualizarSituacoes = async () => {
      if (atualizando || !visivel()) return;
      atualizando = true;
      await pdv.balcao.atualizarSituacoes().catch(() => {});
      atualizando = false;
      lerSeVisivel();
    };
    void atualizarSituacoes();
    const relogio = setInterval(atualizarSituacoes, INTERVALO_SITUACOES_ORCAMENTOS_MS);
    window.addEventListener('focus', lerSeVisivel);
    document.addEventListener('visibilitychange', lerSeVisivel);
    return () => {
      aberta = false;
      clearInterval(relogio);
      window.removeEventListener('focus', lerSeVisivel);
      document.removeEventListener('visibilitychange', lerSeVisivel);
    };
  }, [pdv]);

  const pagina = lida?.pagina ?? null;
  const itens = pagina?.itens ?? [];
  const temMais = pagina !== null && itens.length < pagina.total;
  /** False when a larger window was asked for before: it is on its way, or that reading failed. */
  const crescer = () => {
    if (!temMais || pedida.porPagina > itens.length) return false;
    pedir({ ...pedida, porPagina: pedida.porPagina + PASSO_LISTA_ORCAMENTOS });
    return true;
  };
  const crescerNoFim = () => {
    const { scrollTop, clientHeight, scrollHeight } = grade.current!;
    // Under the inactivity lock the grid has no height, and every row would seem to be in view.
    if (clientHeight > 0 && scrollTop + clientHeight >= scrollHeight - MARGEM_ROLAGEM_ORCAMENTOS_PX)
      crescer();
  };
  useEffect(crescerNoFim, [pagina]);

  const posicao = typeof escolha === 'string' ? -1 : itens.findIndex(({ id }) => id === escolha.id);
  const selecionar = (id: string) => {
    aoAchar.current = null;
    escolher({ id });
  };
  return {
    filtro: pedida,
    pagina,
    temMais,
    grade,
    selecionado: itens[posicao] as Orcamento | undefined,
    selecionar,
    escolha,
    escolher,
    crescerNoFim,
    recarregar: () => executar(carregar),
    filtrar(novo: FiltroDaLista, depois?: () => void) {
      segurarAteLer();
      avancarDepoisDe.current = null;
      aoAchar.current = depois ?? null;
      if (escolha === 'BUSCA_POR_CONFIRMAR' || novo.busca !== pedida.busca) escolher('PELA_BUSCA');
      pedir({ ...novo, porPagina: PASSO_LISTA_ORCAMENTOS });
      grade.current!.scrollTop = 0;
    },
    andar(passo: number) {
      if (itens.length === 0) return;
      const destino = posicao + passo;
      if (passo > 0 && destino >= itens.length && temMais) {
        avancarDepoisDe.current = itens.at(-1)!.id;
        segurarAteLer();
        if (!crescer()) void executar(carregar);
      }
      selecionar(itens[Math.max(0, Math.min(destino, itens.length - 1))]!.id);
    },
  };
}

export type Lista = ReturnType<typeof useLista>;
