import { numeroDoCodigoDoPedido, pedidosDoNumero } from '../../../compartilhado/pedido-codigo';
import { type EstadoDaTela, listaOrcamentosVisivel, modoBalcao } from '../../programa/estado';
import { quando } from '../../programa/observar';
import type { Programa } from '../../programa/programa';
import type { FilaDeLancamentos } from './fila-lancamentos';
import type { Lancamentos } from './lancamento';
import {
  comQuantidade,
  QUANTIDADE_INVALIDA,
  quantidadeValida,
  semBrancos,
  trazQuantidade,
} from './quantidade-da-entrada';

interface OperacoesDaEntrada {
  /** Text that is still being composed opens no search yet. */
  mudarEntrada(texto: string, incompleto?: boolean): void;
  mudarQuantidade(texto: string): void;
  enviarEntrada(): Promise<void>;
  confirmarEntrada(texto: string): Promise<void>;
  /** For a code scanned beside the entry line: it enters in its turn, as soon as the sale takes products. */
  lancarCodigoLido(codigo: string, noVendedor?: boolean): Promise<void>;
  /** Resolves when nothing that was confirmed so far is still on its way into the sale. */
  tudoLancado(): Promise<void>;
  /** For who can't wait for that: a panel that is open may be what holds it up. */
  faltaLancar(): boolean;
  /** So much of a product that was picked: its code alone may be another one's barcode. */
  lancarEntradaNaTela(texto: string, produtoId: string, precoBalcaoId?: string): Promise<void>;
  lancarProdutoNaTela: Lancamentos['lancarProduto'];
}

declare module '../../programa/programa' {
  interface Programa extends OperacoesDaEntrada {}
}

export const codigoDeFora = (codigo: string) =>
  `O código ${codigo} não entrou na venda. Volte a ela e passe de novo.`;

const COMECA_COM_LETRA = /^[A-Za-zÀ-ÿ]/;
/** "P", "PE", "PED" and "PED12" can still become the code of a saved order. */
const INICIO_DE_PEDIDO = /^p(?:e(?:d[0-9]{0,9})?)?$/i;
const CODIGO_DE_PEDIDO = /^ped([0-9]{1,9})$/i;
const SO_DIGITOS = /^[0-9]+$/;

export function operacoesDaEntrada(
  p: Programa,
  fila: FilaDeLancamentos,
  lancamentos: Lancamentos,
  confirmarNoBalcao: (texto: string) => Promise<void>,
): OperacoesDaEntrada {
  const pesquisar = (termo: string) => {
    p.mudar({ entrada: '', overlayAberto: { tipo: 'pesquisa', termo } });
  };

  const puxarPedidoNumero = async (numero: number) => {
    const lista = pedidosDoNumero(await p.pdv.pedidos.listar(), numero);
    const [pedido] = lista;
    if (!pedido) return p.avisarNaTela(`Pedido ${numero} não encontrado neste caixa.`, 'erro');
    if (lista.length === 1) return p.puxarPedido(pedido.id);
    p.avisarNaTela(`Mais de um pedido tem o número ${numero}. Escolha o do cliente.`, 'alerta');
    p.abrirOverlay({ tipo: 'pedidos', lista });
  };

  /** The text left the field already; what it means may take the catalogue to tell. */
  const lancarCodigo = async (texto: string, quantidade: string) => {
    const { catalogo } = p.pdv;
    const numeroDoPedido = numeroDoCodigoDoPedido(texto);
    const podePedirPeso = SO_DIGITOS.test(texto) && quantidade === '';
    if (numeroDoPedido !== null || podePedirPeso) {
      // Together, because every answer waits for the window to finish drawing.
      const [produto, etiqueta] = await Promise.all([
        catalogo.detalheProdutoPorCodigo(texto),
        texto.length === 13 && catalogo.etiquetaBalanca(texto),
      ]);
      if (numeroDoPedido !== null && !produto?.codigosBarras.includes(texto)) {
        return puxarPedidoNumero(numeroDoPedido);
      }
      if (podePedirPeso && !etiqueta && produto && (produto.pesavel || produto.permiteFracao)) {
        return p.abrirOverlay({ tipo: 'peso-produto', produto, codigo: texto });
      }
    }
    await lancamentos.lancarEntrada(comQuantidade(quantidade, texto));
  };

  /** Decides at once and empties the fields in the same step, so that the next scan finds them free. */
  const confirmarNoCaixa = async (texto: string) => {
    if (texto === '') return;
    const pedido = CODIGO_DE_PEDIDO.exec(texto);
    if (pedido) {
      p.mudar({ entrada: '' });
      return fila.naFila(() => puxarPedidoNumero(Number(pedido[1])));
    }
    if (!SO_DIGITOS.test(texto[0]!)) return pesquisar(texto);
    const quantidade = trazQuantidade(texto) ? '' : semBrancos(p.ler().quantidade);
    if (!quantidadeValida(quantidade)) return p.avisarNaTela(QUANTIDADE_INVALIDA, 'erro');
    p.mudar({ entrada: '', quantidade: '' });
    return fila.naFila(() => lancarCodigo(texto, quantidade));
  };

  /** Outside the queue, where it would keep the payment from opening again. */
  const lancarSemPagamento = async (codigo: string) => {
    const sessao = ({ sessaoDoOperador }: EstadoDaTela) => sessaoDoOperador?.iniciadaEm;
    const daSessao = sessao(p.ler());
    await quando(p, e => sessao(e) !== daSessao || e.estadoDaVenda.pagamentos.length === 0);
    if (sessao(p.ler()) === daSessao) await p.lancarCodigoLido(codigo);
  };

  return {
    mudarEntrada(entrada, incompleto = false) {
      const { produtoPendente, quantidade, focoPesquisa } = p.ler();
      if (produtoPendente && entrada.trim() !== produtoPendente.codigo) {
        // The quantity that came with it would launch the next product unasked.
        p.mudar({
          produtoPendente: null,
          quantidade: quantidade === '1' ? '' : quantidade,
          focoPesquisa: focoPesquisa + 1,
        });
      }
      const procura =
        !incompleto &&
        !modoBalcao(p.ler()) &&
        entrada.length >= 2 &&
        COMECA_COM_LETRA.test(entrada) &&
        !INICIO_DE_PEDIDO.test(entrada);
      if (procura) pesquisar(entrada);
      else p.mudar({ entrada });
    },

    mudarQuantidade: quantidade => p.mudar({ quantidade }),

    async enviarEntrada() {
      const { entrada, produtoPendente } = p.ler();
      const texto = entrada.trim();
      if (!modoBalcao(p.ler())) return p.confirmarEntrada(texto);
      // In line with what was scanned beside the field: a panel may open while this code is looked up, and end the wait.
      return fila.naFila(async () => {
        const { numeroDav, estadoDaVenda, produtoPendente: agora } = p.ler();
        // A scan before it has launched it already.
        if (produtoPendente && agora !== produtoPendente) return;
        const semDav = numeroDav === null && estadoDaVenda.origemPedidoId === null;
        if (!semDav) return p.confirmarEntrada(texto);
        return (await p.iniciarDavNaTela(texto)) === null ? 'Sem orçamento.' : null;
      });
    },

    confirmarEntrada: async texto =>
      modoBalcao(p.ler()) ? confirmarNoBalcao(texto) : confirmarNoCaixa(texto.trim()),

    lancarCodigoLido(codigo, noVendedor) {
      const doBalcao = modoBalcao(p.ler());
      // It may wait for the payment to be left, and is for the customer whose order was pulled.
      p.mudar({ vendaPuxada: null });
      return fila.naFila(async () => {
        const estado = p.ler();
        // The counter cash register goes back to its list by itself.
        if (listaOrcamentosVisivel(estado) || modoBalcao(estado) !== doBalcao) {
          return p.avisarNaTela(codigoDeFora(codigo), 'alerta');
        }
        if (doBalcao) return p.receberCodigoNoBalcao(codigo, noVendedor);
        if (estado.estadoDaVenda.pagamentos.length > 0) {
          const vez = 'Ele entra quando você remover o pagamento, ou na próxima venda.';
          p.avisarNaTela(`Código ${codigo} lido. ${vez}`, 'alerta');
          void p.executar(() => lancarSemPagamento(codigo));
          return;
        }
        const quantidade = semBrancos(estado.quantidade);
        if (!quantidadeValida(quantidade)) {
          p.mudar({ entrada: codigo });
          return p.avisarNaTela(QUANTIDADE_INVALIDA, 'erro');
        }
        p.mudar({ quantidade: '' });
        await lancarCodigo(codigo, quantidade);
      });
    },
    tudoLancado: fila.tudoLancado,
    faltaLancar: fila.faltaLancar,

    lancarEntradaNaTela: (texto, produtoId, precoBalcaoId) =>
      fila.naFila(() => lancamentos.lancarEntrada(texto, { produtoId, precoBalcaoId })),
    lancarProdutoNaTela: (...lancamento) => fila.naFila(() => lancamentos.lancarProduto(...lancamento)),
  };
}
