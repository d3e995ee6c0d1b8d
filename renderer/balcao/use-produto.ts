import { useEffect, useState } from 'react';
import type { DetalheProduto } from '../../compartilhado/api';
import {
  bipagemLancaDireto,
  buscarProdutoBalcao,
  type ConsultaBalcao,
  ESPERA_PESQUISA_MS,
} from '../../compartilhado/pesquisa-balcao';
import { usePrograma } from '../programa/programa';

/** Asks once the input has rested that long, and keeps the latest answer. Whoever reads it checks what it is for. */
function useResposta<T>(chave: string | null, pausaMs: number, perguntar: () => Promise<T | null>): T | null {
  const [resposta, setResposta] = useState<T | null>(null);
  useEffect(() => {
    if (chave === null) return;
    let atual = true;
    const responder = (valor: T | null) => atual && setResposta(valor);
    const espera = setTimeout(() => perguntar().then(responder, () => responder(null)), pausaMs);
    return () => {
      atual = false;
      clearTimeout(espera);
    };
  }, [chave]);
  return resposta;
}

/** What a typed code means, before Enter launches it. Null while that isn't known, and for plain text. */
export function useProdutoDigitado(termo: string, itens: number): ConsultaBalcao | null {
  const { catalogo } = usePrograma().pdv;
  const resposta = useResposta<ConsultaBalcao>(
    termo !== '' && bipagemLancaDireto(termo) ? `${itens} ${termo}` : null,
    ESPERA_PESQUISA_MS,
    async () => ({ termo, produto: await buscarProdutoBalcao(catalogo, termo) }),
  );
  return resposta?.termo === termo ? resposta : null;
}

/** `vez` asks again for the same product: its stock may have changed. */
export function useDetalheDoProduto(
  produtoId: string | undefined,
  pausaMs: number,
  vez = 0,
): DetalheProduto | null {
  const { catalogo } = usePrograma().pdv;
  const detalhe = useResposta(produtoId ? `${vez} ${produtoId}` : null, pausaMs, () =>
    catalogo.detalheProduto(produtoId!),
  );
  return detalhe?.id === produtoId ? detalhe : null;
}
