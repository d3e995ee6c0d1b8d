import { useLayoutEffect, useRef, useState } from 'react';
import { usePrograma } from '../programa/programa';
import { comTeclasParaDepois } from '../programa/teclas-para-depois';
import { textoDaFalha } from '../programa/tentar';

export interface Pagina<T> {
  linhas: T[];
  total: number;
}

interface Lista<T> extends Pagina<T> {
  destaque: number;
  /** The request that these rows answer. */
  de: string | null;
  erro: string | null;
}

interface Pedido<T> {
  agora(): Promise<T[] | null>;
  escolhendo: boolean;
  trazendoMais: boolean;
}

interface PropsConsulta<T> {
  /** Changes with whatever changes the answer. */
  chave: string;
  pausaMs: number;
  buscar: () => Promise<Pagina<T>>;
  /** The rows after the ones already listed; null when there are none to ask for. */
  buscarMais?: (jaListadas: number) => Promise<Pagina<T>> | null;
}

const LINHAS_ATE_O_FIM = 5;

/** Rows that answer the latest request, and the highlighted one. Answers to older requests are dropped. */
export function useConsulta<T>({ chave, pausaMs, buscar, buscarMais }: PropsConsulta<T>) {
  const p = usePrograma();
  const [lista, setLista] = useState<Lista<T>>({ linhas: [], total: 0, destaque: 0, de: null, erro: null });
  const pedido = useRef<Pedido<T>>(null);

  // The key stands for everything that `buscar` reads.
  useLayoutEffect(() => {
    let resposta: Promise<T[] | null> | undefined;
    const este: Pedido<T> = {
      escolhendo: false,
      trazendoMais: false,
      agora() {
        resposta ??= buscar()
          .then(
            pagina => ({ ...pagina, erro: null }),
            erro => ({ linhas: [] as T[], total: 0, erro: textoDaFalha(erro) }),
          )
          .then(pagina => {
            if (pedido.current !== este) return null;
            setLista({ ...pagina, destaque: 0, de: chave });
            return pagina.erro ? null : pagina.linhas;
          });
        return resposta;
      },
    };
    pedido.current = este;
    const pausa = pausaMs > 0 ? setTimeout(este.agora, pausaMs) : void este.agora();
    return () => {
      clearTimeout(pausa);
      pedido.current = null;
    };
  }, [chave]);

  const emDia = lista.de === chave;

  const carregarMais = async () => {
    const este = pedido.current;
    const ja = lista.linhas.length;
    if (!este || este.trazendoMais || !emDia || ja === 0 || ja >= lista.total) return;
    const mais = buscarMais?.(ja);
    if (!mais) return;
    este.trazendoMais = true;
    try {
      const { linhas, total } = await mais;
      if (pedido.current !== este) return;
      // A key pressed before these rows are drawn asks for them again.
      setLista(l => (l.linhas.length === ja ? { ...l, linhas: [...l.linhas, ...linhas], total } : l));
    } catch (erro) {
      if (pedido.current === este) setLista(l => ({ ...l, erro: textoDaFalha(erro) }));
    } finally {
      este.trazendoMais = false;
    }
  };

  /** Right after typing the rows still answer an older text: what a key is for comes with the answer, fetched at once. */
  const comResposta = async (agir: (linhas: T[]) => void) => {
    const este = pedido.current;
    if (!este || este.escolhendo) return;
    este.escolhendo = true;
    let achou = false;
    const responder = async () => {
      const linhas = await este.agora();
      este.escolhendo = false;
      if (!linhas) return;
      achou = linhas.length > 0;
      agir(linhas);
    };
    await comTeclasParaDepois(p, responder, { eraParaEla: () => achou });
  };

  const destacar = (posicao: number) => {
    if (!emDia) {
      const passo = posicao - lista.destaque;
      return void comResposta(linhas =>
        setLista(l => ({ ...l, destaque: Math.max(0, Math.min(passo, linhas.length - 1)) })),
      );
    }
    const ultima = lista.linhas.length - 1;
    setLista(l => ({ ...l, destaque: Math.max(0, Math.min(posicao, ultima)) }));
    if (posicao > lista.destaque && posicao >= ultima - LINHAS_ATE_O_FIM) void carregarMais();
  };

  return {
    ...lista,
    emDia,
    destacada: lista.linhas[lista.destaque] as T | undefined,
    destacar,
    carregarMais,
    /** Acts on the highlighted row, which is the first one of a new answer. */
    async escolher(agir: (linha: T | undefined) => void): Promise<void> {
      if (emDia) return agir(lista.linhas[lista.destaque]);
      await comResposta(linhas => agir(linhas[0]));
    },
  };
}
