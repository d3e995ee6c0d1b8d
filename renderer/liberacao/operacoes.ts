import type { PedidoLiberacao, Recusa } from '../../compartilhado/api';
import type { Repetir } from '../programa/estado';
import type { Programa } from '../programa/programa';
import { comTeclasParaDepois } from '../programa/teclas-para-depois';
import { lerPorTras } from '../programa/tentar';

interface OperacoesDaLiberacao {
  /** Shows the refusal; one that a supervisor may lift opens the prompt, and is repeated when released. */
  tratarLiberacao(recusa: Recusa, repetir: Repetir): void;
  /** The decision on this request counts from now on. */
  esperarPedidoLiberacao(pedidoId: string): void;
  largarLiberacao(): void;
  dispensarLiberacaoNaTela(pedidoId: string): Promise<void>;
  abrirPedidoLiberacao(pedido: PedidoLiberacao): void;
}

declare module '../programa/programa' {
  interface Programa extends OperacoesDaLiberacao {}
}

export function operacoesDaLiberacao(p: Programa): OperacoesDaLiberacao {
  return {
    tratarLiberacao({ erro, liberacao }, repetir) {
      // A slow answer may find the operator gone, and the login in this place.
      if (!p.ler().sessaoDoOperador) return;
      p.avisarNaTela(erro, 'alerta');
      if (!liberacao) return;
      p.mudar({
        liberacaoPendente: { repetir, pedidoId: null },
        overlayAberto: { tipo: 'pedir-liberacao', sugestao: liberacao },
      });
      lerPorTras(async () => p.mudar({ fiscais: await p.pdv.liberacao.fiscais() }));
      // A lock after wrong PINs may have ended since the last reading.
      lerPorTras(async () => p.mudar({ estadoLiberacao: await p.pdv.liberacao.estado() }));
    },

    // A second request takes the operation over from the first: the decision may come for either.
    esperarPedidoLiberacao: pedidoId =>
      p.mudar({ liberacaoPendente: { repetir: p.ler().liberacaoPendente?.repetir ?? null, pedidoId } }),

    largarLiberacao: () => p.mudar({ liberacaoPendente: null }),

    async dispensarLiberacaoNaTela(pedidoId) {
      p.mudar({ estadoLiberacao: await p.pdv.liberacao.dispensar(pedidoId) });
    },

    abrirPedidoLiberacao(pedido) {
      const quem = pedido.decididoPor || 'fiscal';
      if (pedido.status === 'PENDENTE' || pedido.status === 'EXPIRADO') {
        p.abrirOverlay({ tipo: 'liberar-pin', pedido });
      } else if (pedido.status === 'NEGADO') {
        p.avisarNaTela(`Negado por ${quem}: ${pedido.justificativa ?? ''}`, 'erro');
      } else {
        p.avisarNaTela(`Liberado por ${quem}`, 'sucesso');
      }
    },
  };
}

/** Repeats the refused operation as soon as its own request is approved. */
export function repetirQuandoLiberado(p: Programa): () => void {
  return p.assinar(() => {
    const { liberacaoPendente, estadoLiberacao, overlayAberto } = p.ler();
    const { repetir, pedidoId } = liberacaoPendente ?? {};
    const pedido = repetir && estadoLiberacao?.pedidos.find(({ id }) => id === pedidoId);
    if (!pedido || pedido.consumido || pedido.status === 'PENDENTE') return;
    if (pedido.status !== 'APROVADO') {
      // The PIN may still release the request; the operator repeats the operation then.
      return p.mudar({ liberacaoPendente: { repetir: null, pedidoId: pedido.id } });
    }
    // The repetition takes its place before the overlay closes: what was scanned after it must wait.
    p.largarLiberacao();
    const repeticao = p.executar(async () => {
      await repetir(pedido.id);
      // Used up by now: left in the state, its badge would come back after every payment.
      p.mudar({ estadoLiberacao: await p.pdv.liberacao.estado() });
    });
    if (overlayAberto?.tipo === 'pedir-liberacao') p.fecharOverlay();
    void comTeclasParaDepois(p, () => repeticao);
  });
}
