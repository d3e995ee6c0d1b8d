/*
 * Simulates a sale whose payments change as the page adds and removes them. The payments and the
 * undone flag live in the closure, and estado rebuilds the sale from them for each answer. The
 * result is a Roteiro with both the sale and its payment forms.
 */
import type { EntradaPagamento, EstadoVenda, Finalizadora, Resposta } from '../../compartilhado/api';
import { FINALIZADORAS, ITENS_DA_VENDA, pagamento, vendaCom } from './dados';
import type { Roteiro } from './pdv-falso';

interface Opcoes {
  inicial?: Partial<EstadoVenda>;
  finalizadoras?: Finalizadora[];
  /** Refuses a payment in place of the sale's own rules. */
  recusar?: (entrada: EntradaPagamento) => Extract<Resposta, { ok: false }> | null;
}

/** A sale of R$ 187,43 that takes and gives back payments as the back end would. */
export function vendaQueRecebe({ inicial = {}, finalizadoras = FINALIZADORAS, recusar }: Opcoes = {}) {
  let pagamentos = inicial.pagamentos ?? [];
  let combinadoDesfeito = false;
  const estado = () => {
    // Summed anew from the payments, so removing one takes its change away too.
    const trocoCentavos = pagamentos.reduce((soma, { trocoCentavos: troco }) => soma + troco, 0);
    return vendaCom(ITENS_DA_VENDA, { ...inicial, pagamentos, trocoCentavos, combinadoDesfeito });
  };
  const venda: Roteiro['venda'] = {
    estado: async () => estado(),
    async adicionarPagamento(entrada) {
      const recusa = recusar?.(entrada);
      if (recusa) return recusa;
      // The id must be one of finalizadoras; another would fail at forma.id.
      const forma = finalizadoras.find(({ id }) => id === entrada.finalizadoraId)!;
      const recebido = entrada.valorRecebidoCentavos ?? null;
      // A payment covers at most what is left. With 18_743 due and 20_000 received it counts for
      // 18_743, and the other 1_257 become its change; without a received amount the change is 0.
      const valorCentavos = Math.min(recebido ?? entrada.valorCentavos, estado().restanteCentavos);
      // The random part keeps ids apart when one payment is removed and another is added at the
      // same count.
      pagamentos = [
        ...pagamentos,
        pagamento({
          id: `pagamento-${pagamentos.length + 1}-${Math.random()}`,
          finalizadoraId: forma.id,
          finalizadoraNome: forma.nome,
          tipo: forma.tipo,
          valorCentavos,
          valorRecebidoCentavos: recebido,
          trocoCentavos: recebido === null ? 0 : recebido - valorCentavos,
          parcelas: entrada.parcelas ?? 1,
          bandeira: entrada.bandeira || null,
          nsu: entrada.nsu || null,
          cobrancaPixId: entrada.cobrancaPixId ?? null,
        }),
      ];
      return { ok: true, dados: estado() };
    },
    // Once set here, the flag stays on in all later answers.
    async removerPagamento(id) {
      pagamentos = pagamentos.filter(outro => outro.id !== id);
      combinadoDesfeito = true;
      return { ok: true, dados: estado() };
    },
  };
  return { venda, catalogo: { finalizadoras: async () => finalizadoras } } satisfies Roteiro;
}
