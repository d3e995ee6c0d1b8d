import type { Programa } from '../programa';

type Comuns = Pick<
  Programa,
  | 'receberVenda'
  | 'recarregarVenda'
  | 'recarregarCaixa'
  | 'tratarLiberacao'
  | 'avisarCaixaDiaAnterior'
  | 'dispensarLiberacaoNaTela'
  | 'abrirPedidoLiberacao'
>;

/** A reading that nobody asked for: when it fails, the screen keeps what it had. */
function lerPorTras(leitura: () => Promise<void>): void {
  leitura().catch(() => {});
}

export function operacoesComuns(p: Programa): Comuns {
  let leituraDaVenda = 0;
  let lendoEstados = false;

  /** After each change of the sale; the next scan doesn't wait for it. */
  const lerEstados = async () => {
    if (lendoEstados) return;
    lendoEstados = true;
    try {
      p.mudar({ statusSync: await p.pdv.sync.status() });
      p.mudar({ estadoFiscal: await p.pdv.fiscal.estado() });
    } finally {
      lendoEstados = false;
    }
  };

  return {
    receberVenda(estadoDaVenda) {
      // Whatever was asked before is older than this.
      leituraDaVenda++;
      const { itemSelecionadoId } = p.ler();
      const aindaExiste = estadoDaVenda.itens.some(item => item.id === itemSelecionadoId);
      p.mudar({
        estadoDaVenda,
        // F5 may have come while the sale was being saved or cancelled: there is nothing left to pay.
        ...(estadoDaVenda.itens.length === 0 && { emFinalizacao: false }),
        itemSelecionadoId: aindaExiste ? itemSelecionadoId : estadoDaVenda.ultimoItemId,
      });
      lerPorTras(lerEstados);
    },

    async recarregarVenda() {
      const leitura = ++leituraDaVenda;
      const estadoDaVenda = await p.pdv.venda.estado();
      if (leitura === leituraDaVenda) p.receberVenda(estadoDaVenda);
    },

    async recarregarCaixa() {
      p.mudar({ sessaoDeCaixa: await p.pdv.caixa.sessaoAberta() });
    },

    tratarLiberacao({ erro, liberacao }, repetir) {
      // A slow answer may find the operator gone, and the login in this place.
      if (!p.ler().sessaoDoOperador) return;
      p.avisarNaTela(erro, 'alerta');
      if (!liberacao) return;
      p.mudar({
        repeticaoLiberacao: null,
        pedidoDaTela: null,
        repetirSemPedido: repetir,
        overlayAberto: { tipo: 'pedir-liberacao', sugestao: liberacao },
      });
      lerPorTras(async () => p.mudar({ fiscais: await p.pdv.liberacao.fiscais() }));
      // A lock after wrong PINs may have ended since the last reading.
      lerPorTras(async () => p.mudar({ estadoLiberacao: await p.pdv.liberacao.estado() }));
    },

    avisarCaixaDiaAnterior(aviso) {
      p.avisarNaTela(aviso.mensagem, 'alerta');
      p.abrirOverlay({ tipo: 'caixa-dia-anterior', aviso });
    },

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
