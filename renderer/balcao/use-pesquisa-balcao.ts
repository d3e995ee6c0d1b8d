import { type KeyboardEvent, useEffect, useRef, useState } from 'react';
import type { Produto } from '../../compartilhado/api';
import { ESPERA_PESQUISA_MS, PAGINA_PESQUISA_PRODUTO } from '../../compartilhado/pesquisa-balcao';
import { semDobrada } from '../kit';
import { usePrograma } from '../programa/programa';
import { comTeclasParaDepois } from '../programa/teclas-para-depois';
import { type Pagina, useConsulta } from '../venda/consulta';

const SALTO = 12;

interface Pesquisa {
  termo: string;
  /** The same text asked again is another search. */
  geracao: number;
}

/**
 * The products that the text in the search line finds, by themselves as soon as the typing rests. Neither a scan
 * nor an Enter waits for them: closing the list drops the search that waits and the answer on its way.
 */
export function usePesquisaDoBalcao(texto: string, podePesquisar: boolean) {
  const p = usePrograma();
  const { catalogo } = p.pdv;
  const [pedida, setPedida] = useState<Pesquisa | null>(null);
  const geracao = useRef(0);
  const espera = useRef<ReturnType<typeof setTimeout>>(undefined);
  /** The text whose rows the operator went through. */
  const [escolhida, setEscolhida] = useState<string | null>(null);

  const paginaDe = async (termo: string, posicao: number): Promise<Pagina<Produto>> => {
    const { produtos, total } = await catalogo.pesquisarProdutos(termo, posicao, PAGINA_PESQUISA_PRODUTO);
    return { linhas: produtos, total };
  };
  const consulta = useConsulta<Produto>({
    chave: pedida ? `${pedida.geracao}` : '',
    pausaMs: 0,
    buscar: async () => (pedida ? paginaDe(pedida.termo, 0) : { linhas: [], total: 0 }),
    buscarMais: posicao => pedida && paginaDe(pedida.termo, posicao),
  });

  const fechar = () => {
    clearTimeout(espera.current);
    setEscolhida(null);
    setPedida(null);
  };
  const abrir = (termo: string) => {
    clearTimeout(espera.current);
    setEscolhida(null);
    setPedida({ termo, geracao: ++geracao.current });
  };

  const termo = texto.trim();
  const mostraTodos = pedida?.termo === '';
  useEffect(() => {
    // An empty line lists everything only when Enter asked for it.
    if (!podePesquisar || (termo === '' && !mostraTodos)) return fechar();
    if (termo === '') return;
    espera.current = setTimeout(() => abrir(termo), ESPERA_PESQUISA_MS);
    return () => clearTimeout(espera.current);
  }, [termo, podePesquisar]);

  const marcar = (posicao: number) => {
    setEscolhida(texto);
    consulta.destacar(posicao);
  };
  const passos: Record<string, number> = { ArrowDown: 1, ArrowUp: -1, PageDown: SALTO, PageUp: -SALTO };

  return {
    ...consulta,
    aberta: pedida !== null,
    termo: pedida?.termo ?? '',
    /** Rows of an older text can't be chosen any more. */
    destacada: pedida?.termo === termo && consulta.emDia ? consulta.destacada : undefined,
    escolhaManual: escolhida === texto,
    fechar,
    /** Enter came before the rows: the first one is meant, as if it stood there. An empty text lists all products. */
    async procurar(pedido: string, escolher: (produto: Produto) => void): Promise<void> {
      let achado: Produto | undefined;
      const primeiro = async () => {
        if (pedido !== '') achado = (await paginaDe(pedido, 0)).linhas[0];
        if (achado) escolher(achado);
        else abrir(pedido);
      };
      // All products were asked for: what follows goes on there, but for one Enter too many, which would choose.
      const todos = pedido === '';
      const espera = {
        eraParaEla: () => todos || achado !== undefined,
        ...(todos && { escolher: semDobrada(['Enter']) }),
      };
      await p.executar(() => comTeclasParaDepois(p, primeiro, espera));
    },
    marcar,
    /** The arrows belong to the list while it is open. */
    aoTeclar(evento: KeyboardEvent) {
      const passo = passos[evento.key];
      if (!pedida || (!passo && evento.key !== 'Escape')) return;
      evento.preventDefault();
      if (passo) marcar(consulta.destaque + passo);
      else fechar();
    },
  };
}
