/*
 * Builds the actions that the keys start on the current sale: choosing and cancelling items,
 * changing prices, discounts, orders and finishing. Actions that depend on what was just scanned
 * wait for the launch queue first and read the sale from the program's state afterwards. A refused
 * cancellation goes to p.tratarLiberacao with a callback that repeats the same request with a
 * release id.
 */
import type { ItemVenda } from '../../../compartilhado/api';
import { teclaDa } from '../../../compartilhado/atalhos';
import { buscarProdutoBalcao } from '../../../compartilhado/pesquisa-balcao';
import { caixaBalcao, itemSelecionado, modoBalcao } from '../../programa/estado';
import { mesmaTela } from '../../programa/mesma-tela';
import type { Acoes, Programa } from '../../programa/programa';
import { abrirDepois, comTeclasParaDepois } from '../../programa/teclas-para-depois';
import { criarLeituraDaBalanca } from './balanca';
import type { FilaDeLancamentos } from './fila-lancamentos';
import { guardarPixPagos } from './pix-pagos';
import { voltaALista } from './venda';

/** Keys that act on the sale and its items. */
export function acoesDaVenda(p: Programa, fila: FilaDeLancamentos): Acoes {
  // A function and not a value, because the sale may be replaced during each wait.
  const venda = () => p.ler().estadoDaVenda;
  // A product read just before the key is the one that the key is about.
  const noItem = (acao: (item: ItemVenda) => unknown) => {
    const item = itemSelecionado(p.ler());
    return item ? acao(item) : p.avisarNaTela('Selecione um item com as setas');
  };
  const comItem = (abrir: () => void) => () => abrirDepois(p, fila.tudoLancado, () => noItem(abrir));

  // The screen is remembered before the wait. If the operator has moved elsewhere by the time the
  // queue is empty, nothing is cancelled.
  const cancelarItemAtual = async () => {
    const aindaAqui = mesmaTela(p);
    await fila.tudoLancado();
    if (aindaAqui()) await noItem(item => cancelarItem(item));
  };
  // The retry keeps the item of the first attempt, even if the selection has moved while the
  // release was pending.
  const cancelarItem = async (item: ItemVenda, liberacaoId?: string): Promise<void> => {
    const resposta = await p.pdv.venda.cancelarItem(item.id, liberacaoId);
    if (!resposta.ok) return p.tratarLiberacao(resposta, id => cancelarItem(item, id));
    await p.recarregarVenda();
    p.avisarNaTela(`Item ${item.descricao} cancelado`, 'alerta');
  };

  const cancelarVenda = async (liberacaoId?: string): Promise<void> => {
    const resposta = await p.pdv.venda.cancelarVenda(liberacaoId);
    if (!resposta.ok) {
      // The retry passes through fila.continuar again, as the first attempt does in
      // cancelarVendaAtual.
      return p.tratarLiberacao(resposta, id => fila.continuar(() => cancelarVenda(id)));
    }
    // The payments must be read before receberVenda puts the cancelled sale's answer into the
    // state, since guardarPixPagos still needs the old ones.
    const { pagamentos } = venda();
    p.receberVenda(resposta.dados);
    guardarPixPagos(p, pagamentos);
    // After the sale is empty: one with items leaves the list by itself.
    p.mudar({ quantidade: '', ...(caixaBalcao(p.ler()) && voltaALista(p)) });
    p.avisarNaTela('Venda cancelada', 'alerta');
  };

  const cancelarVendaAtual = async () => {
    const aindaAqui = mesmaTela(p);
    await fila.tudoLancado();
    // What is scanned after the key belongs to the next sale.
    if (aindaAqui()) await fila.continuar(() => cancelarVenda());
  };

  // Off the counter, or with nothing but blanks in the entry line, this is about the selected
  // item. On the counter with a text, the product is looked up by that text, and the panel
  // receives both.
  const alterarPreco = async () => {
    const termo = p.ler().entrada.trim();
    if (!modoBalcao(p.ler()) || termo === '') {
      return comItem(() => p.abrirOverlay({ tipo: 'alterar-preco' }))();
    }
    await abrirDepois(
      p,
      () => buscarProdutoBalcao(p.pdv.catalogo, termo),
      produto =>
        produto
          ? p.abrirOverlay({ tipo: 'alterar-preco', produto, termo })
          : p.avisarNaTela('Aguarde encontrar o produto para alterar o valor.'),
    );
  };

  const selecionar = (passo: number) => {
    const { itens } = venda();
    if (itens.length === 0) return;
    // An unknown selection gives -1 and is treated as the first item, so a step of 1 then lands on
    // the second.
    const atual = Math.max(
      0,
      itens.findIndex(item => item.id === p.ler().itemSelecionadoId),
    );
    // The selection stops at the ends and doesn't wrap: with three items, a step of 1 from index 2
    // gives 3 and is cut back to 2. An empty list has to return earlier, as the limit would be -1.
    const destino = Math.min(Math.max(atual + passo, 0), itens.length - 1);
    p.mudar({ itemSelecionadoId: itens[destino]!.id });
  };

  /** A product read just before the key belongs to the sale that the key is about. */
  const comVendaCompleta = (vazia: string, abrir: () => void) => () =>
    abrirDepois(p, fila.tudoLancado, () =>
      venda().itens.length === 0 ? p.avisarNaTela(vazia, 'erro') : abrir(),
    );

  const listarPedidos = () =>
    abrirDepois(p, p.pdv.pedidos.listar, lista => p.abrirOverlay({ tipo: 'pedidos', lista }));

  // Without a linked customer this opens the customer panel and ends there; it doesn't go on to
  // the receipt itself.
  const receberCrediario = () => {
    const { clienteId, clienteNome } = venda();
    if (clienteId) {
      return p.abrirOverlay({ tipo: 'crediario', clienteId, clienteNome: clienteNome ?? 'Cliente' });
    }
    p.avisarNaTela(`Vincule o cliente (${teclaDa('cliente')}) para receber a caderneta.`);
    p.abrirOverlay({ tipo: 'cliente' });
  };

  const liberarComPin = () => {
    // The first match in list order is taken, and an expired request counts as much as a pending
    // one.
    const pedido = p
      .ler()
      .estadoLiberacao?.pedidos.find(({ status }) => status === 'PENDENTE' || status === 'EXPIRADO');
    if (pedido) p.abrirOverlay({ tipo: 'liberar-pin', pedido });
    else p.avisarNaTela('Nenhum pedido de liberação esperando neste caixa');
  };

  // comItem and comVendaCompleta are called once here and return the handlers; their waiting
  // happens at each key press. alterarPreco calls the handler itself, because it decides between
  // two cases only when the key comes.
  return {
    'pesquisa-produto': () => p.abrirOverlay({ tipo: 'pesquisa', termo: '' }),
    cliente: () => p.abrirOverlay({ tipo: 'cliente' }),
    'receber-crediario': receberCrediario,
    quantidade: comItem(() => p.abrirOverlay({ tipo: 'quantidade' })),
    'desconto-item': comItem(() => p.abrirOverlay({ tipo: 'desconto-item' })),
    'alterar-preco': alterarPreco,
    'desconto-venda': () => p.abrirOverlay({ tipo: 'desconto-venda' }),
    'ler-balanca': criarLeituraDaBalanca(p, fila),
    finalizar: comVendaCompleta('Nenhum item na venda', () => p.mudar({ emFinalizacao: true })),
    'salvar-pedido': comVendaCompleta('Nenhum item para salvar', () =>
      p.abrirOverlay({ tipo: 'salvar-pedido' }),
    ),
    'listar-pedidos': listarPedidos,
    'cancelar-item': () => comTeclasParaDepois(p, cancelarItemAtual),
    'cancelar-venda': () => comTeclasParaDepois(p, cancelarVendaAtual),
    'pedir-liberacao': liberarComPin,
    'item-anterior': () => selecionar(-1),
    'item-proximo': () => selecionar(1),
  };
}
