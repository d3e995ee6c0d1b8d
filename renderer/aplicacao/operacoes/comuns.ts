import type { Programa } from '../programa';

type Comuns = Pick<
  Programa,
  | 'recarregarVenda'
  | 'recarregarCaixa'
  | 'tratarLiberacao'
  | 'avisarCaixaDiaAnterior'
  | 'dispensarLiberacaoNaTela'
  | 'abrirPedidoLiberacao'
>;

export function operacoesComuns(p: Programa): Comuns {
  let leituraDaVenda = 0;

  const lerEstados = async () => {
    p.mudar({ statusSync: await p.pdv.sync.status() });
    p.mudar({ estadoFiscal: await p.pdv.fiscal.estado() });
  };

  return {
    async recarregarVenda() {
      const leitura = ++leituraDaVenda;
      const estadoDaVenda = await p.pdv.venda.estado();
      if (leitura !== leituraDaVenda) return;
      const { itemSelecionadoId } = p.ler();
      const aindaExiste = estadoDaVenda.itens.some(item => item.id === itemSelecionadoId);
      p.mudar({
        estadoDaVenda,
        itemSelecionadoId: aindaExiste ? itemSelecionadoId : estadoDaVenda.ultimoItemId,
      });
      // The next scan doesn't wait for these two.
      p.executar(lerEstados);
    },

    async recarregarCaixa() {
      p.mudar({ sessaoDeCaixa: await p.pdv.caixa.sessaoAberta() });
    },

    tratarLiberacao({ erro, liberacao }, repetir) {
      p.avisarNaTela(erro, 'alerta');
      if (!liberacao) return;
      p.mudar({
        repeticaoLiberacao: null,
        pedidoDaTela: null,
        repetirSemPedido: repetir,
        overlayAberto: { tipo: 'pedir-liberacao', sugestao: liberacao },
      });
      p.executar(async () => p.mudar({ fiscais: await p.pdv.liberacao.fiscais() }));
      // A lock after wrong PINs may have ended since the last reading.
      p.executar(async () => p.mudar({ estadoLiberacao: await p.pdv.liberacao.estado() }));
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
