import { useCallback, useEffect, useRef, useState } from 'react';
import type { FiltroOrcamentos, Orcamento, PaginaOrcamentos } from '../../compartilhado/api';
import { diaLocal } from '../../compartilhado/prazo-fixo';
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

const visivel = () => document.visibilityState === 'visible';

/**
 * The quotes of the applied filter. The list is never fetched whole: it is one window from the first row on, which
 * grows as its end comes near.
 */
export function useLista(versao: number) {
  const { pdv, executar } = usePrograma();
  const [filtro, setFiltro] = useState(filtroDeHoje);
  const [porPagina, setPorPagina] = useState(PASSO_LISTA_ORCAMENTOS);
  const [pagina, setPagina] = useState<PaginaOrcamentos | null>(null);
  const [selecionadoId, selecionar] = useState<string | null>(null);
  const grade = useRef<HTMLDivElement>(null);
  const geracao = useRef(0);
  /** The last row when an arrow key asked for the one after it. */
  const avancarDepoisDe = useRef<string | null>(null);

  const carregar = useCallback(async () => {
    const esta = ++geracao.current;
    const lida = await pdv.balcao.orcamentos({ ...filtro, situacao: 'TODAS', pagina: 1, porPagina });
    if (esta !== geracao.current) return;
    const ultima = lida.itens.findIndex(({ id }) => id === avancarDepoisDe.current);
    const seguinte = ultima < 0 ? undefined : lida.itens[ultima + 1];
    avancarDepoisDe.current = null;
    setPagina(lida);
    selecionar(anterior => {
      if (seguinte) return seguinte.id;
      return lida.itens.some(({ id }) => id === anterior) ? anterior : (lida.itens[0]?.id ?? null);
    });
  }, [pdv, filtro, porPagina]);
  // Each new version is a change of some quote.
  useEffect(() => void executar(carregar), [executar, carregar, versao]);
  useEffect(() => () => void geracao.current++, []);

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

  const itens = pagina?.itens ?? [];
  const temMais = pagina !== null && itens.length < pagina.total;
  const crescer = () => {
    // A larger window is already on its way.
    if (temMais && porPagina <= itens.length) setPorPagina(porPagina + PASSO_LISTA_ORCAMENTOS);
  };
  const crescerNoFim = () => {
    const { scrollTop, clientHeight, scrollHeight } = grade.current!;
    // Under the inactivity lock the grid has no height, and every row would seem to be in view.
    if (clientHeight > 0 && scrollTop + clientHeight >= scrollHeight - MARGEM_ROLAGEM_ORCAMENTOS_PX)
      crescer();
  };
  useEffect(crescerNoFim, [pagina]);

  const posicao = itens.findIndex(({ id }) => id === selecionadoId);
  return {
    filtro,
    pagina,
    temMais,
    grade,
    selecionado: itens[posicao] as Orcamento | undefined,
    selecionar,
    crescerNoFim,
    recarregar: () => executar(carregar),
    filtrar(novo: FiltroDaLista) {
      setPorPagina(PASSO_LISTA_ORCAMENTOS);
      setFiltro(novo);
      grade.current!.scrollTop = 0;
    },
    andar(passo: number) {
      if (itens.length === 0) return;
      const destino = posicao + passo;
      if (passo > 0 && destino >= itens.length && temMais) {
        avancarDepoisDe.current = itens.at(-1)!.id;
        crescer();
      }
      selecionar(itens[Math.max(0, Math.min(destino, itens.length - 1))]!.id);
    },
  };
}

export type Lista = ReturnType<typeof useLista>;
