/*
 * Reads the selected quote whole and works out what its returned items were worth. The quote is
 * stored as soon as it arrives; for an invoiced one the returned quantities are then asked for and
 * the result is stored again with the sum. A stored result is handed out only while its id is the
 * selected one.
 */
import { useEffect, useState } from 'react';
import type { DetalheOrcamento, Orcamento, QuantidadeDevolvida } from '../../compartilhado/api';
import { multiplicarEDividir } from '../../compartilhado/dinheiro';
import { usePrograma } from '../programa/programa';

/** What came back, at the price that was paid for it. */
export function valorDevolvido({ itens }: DetalheOrcamento, devolvidos: QuantidadeDevolvida[]): number {
  const quantidades = new Map(devolvidos.map(item => [item.sequencia, item.quantidadeMilesimos]));
  return itens
    .filter(({ quantidadeMilesimos }) => quantidadeMilesimos > 0)
    .reduce((soma, { sequencia, totalCentavos, quantidadeMilesimos }) => {
      const voltou = quantidades.get(sequencia) ?? 0;
      // 2000 returned of 3000 sold for 900 cents gives 600. Lines without a quantity were filtered
      // out, so the divisor is above zero.
      return soma + multiplicarEDividir(voltou, totalCentavos, quantidadeMilesimos);
    }, 0);
}

interface Lido {
  id: string;
  detalhe: DetalheOrcamento | null;
  devolvidoCentavos: number;
}

/** The selected quote whole, read again when something in its row changed. Undefined until it was read. */
export function useDetalhe(linha: Orcamento | undefined, versao: number) {
  const { pdv } = usePrograma();
  const [lido, setLido] = useState<Lido | null>(null);
  const id = linha?.id;
  // Joined into text to be compared by value: a reload brings new row objects, but equal fields
  // don't cause another reading.
  const estado =
    linha && [linha.situacao, linha.devolucao, linha.totalCentavos, linha.entrega.alteradaEm].join();
  useEffect(() => {
    if (!id) return setLido(null);
    let atual = true;
    const ler = async () => {
      const detalhe = await pdv.balcao.orcamento(id);
      if (!atual) return;
      setLido({ id, detalhe, devolvidoCentavos: 0 });
      if (detalhe?.situacao !== 'FATURADO') return;
      const devolvidos = await pdv.balcao.devolvidos(id);
      // When this reading fails, the detail stays on screen with a returned sum of 0.
      if (!atual || !devolvidos.ok) return;
      setLido({ id, detalhe, devolvidoCentavos: valorDevolvido(detalhe, devolvidos.dados) });
    };
    ler().catch(() => {});
    return () => {
      atual = false;
    };
  }, [pdv, id, estado, versao]);
  const deste = lido?.id === id ? lido : null;
  return { detalhe: deste?.detalhe, devolvidoCentavos: deste?.devolvidoCentavos ?? 0 };
}
