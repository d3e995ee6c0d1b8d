/*
 * Gives actions their meaning on a computer that writes quotes instead of taking payment.
 * acoesDoBalcao maps action names to handlers that read the state afresh through p.ler(), call the
 * back end through p.pdv, and answer with p.mudar, an overlay or a warning. Finishing and saving
 * share one handler, and the register's own actions only explain where to go. Handlers that may
 * wait before the keyboard moves run through abrirDepois or comTeclasParaDepois.
 */
import type { ApiPdv, Resposta } from '../../compartilhado/api';
import type { TipoAviso } from '../kit';
import { caixaBalcao, itemSelecionado, SEM_ORCAMENTO } from '../programa/estado';
import type { DadosDoDav } from '../programa/overlays';
import type { Acoes, Programa } from '../programa/programa';
import { abrirDepois, comTeclasParaDepois } from '../programa/teclas-para-depois';

type Sincronizado = Extract<Awaited<ReturnType<ApiPdv['balcao']['sincronizar']>>, { ok: true }>['dados'];

/** The counter's own meaning of some actions; the others go on to the common rules. */
export function acoesDoBalcao(p: Programa): Acoes {
  const temItens = () => p.ler().estadoDaVenda.itens.length > 0;

  // Refills the save panel when the sale came from a saved quote. Without an origin, or when the
  // quote is not found, it gives an empty object and the panel opens without these values.
  const dadosDoOrcamento = async (): Promise<DadosDoDav> => {
    const { origemPedidoId } = p.ler().estadoDaVenda;
    const origem = origemPedidoId ? await p.pdv.balcao.orcamento(origemPedidoId) : null;
    if (!origem) return {};
    return {
      apelido: origem.apelido ?? '',
      observacao: origem.observacao ?? '',
      entrega: origem.entrega.situacao !== 'SEM_ENTREGA',
    };
  };

  const gravar = async () => {
    if (!temItens()) return p.avisarNaTela('Nenhum item no DAV', 'erro');
    // A chosen product has not been entered yet, so saving stops here. Raising the counter asks
    // again for the quantity field, where Enter or Esc settles it.
    if (p.ler().produtoPendente) {
      p.mudar({ focoQuantidade: p.ler().focoQuantidade + 1 });
      return p.avisarNaTela('Falta lançar o produto pendente: Enter lança, Esc deixa de fora.', 'alerta');
    }
    // Both requests run side by side, and the overlay needs both answers. With no payment forms it
    // goes straight to gravar-dav; otherwise forma-dav opens and carries the same data along.
    await abrirDepois(
      p,
      () => Promise.all([dadosDoOrcamento(), p.pdv.catalogo.finalizadoras()]),
      ([dados, finalizadoras]) =>
        finalizadoras.length === 0
          ? p.abrirOverlay({ tipo: 'gravar-dav', ...dados })
          : p.mudar({
              buscaClienteAberta: false,
              overlayAberto: { tipo: 'forma-dav', finalizadoras, ...dados },
            }),
    );
  };

  // The advice depends on the computer: a register working as a counter can go back to its list
  // and use these keys, while a plain counter has to leave them to the register.
  const funcaoDoCaixa = () =>
    p.avisarNaTela(
      caixaBalcao(p.ler())
        ? 'Grave ou cancele o orçamento e volte à lista (Esc) para usar as teclas do caixa.'
        : 'Este computador é balcão: pagamento e caixa ficam no caixa da loja.',
      'alerta',
    );

  const desconto = (alvo: 'ITEM' | 'VENDA') => {
    if (!temItens()) return p.avisarNaTela('Lance um item antes de dar desconto.');
    // An item discount needs an item: the selected one or, failing that, the last one entered.
    // With neither, the panel opens for the whole sale.
    const temAlvo = itemSelecionado(p.ler()) || p.ler().estadoDaVenda.ultimoItemId;
    p.abrirOverlay({ tipo: 'desconto-balcao', alvo: temAlvo ? alvo : 'VENDA' });
  };

  const trocarVendedor = async () => {
    const { numeroDav, estadoDaVenda } = p.ler();
    // Either sign is enough for an open quote: a number of its own or a saved quote it came from.
    if (numeroDav === null && !estadoDaVenda.origemPedidoId) {
      return p.avisarNaTela('Tecle Enter no Número para abrir o orçamento antes de escolher o vendedor.');
    }
    const vendedores = await p.pdv.balcao.vendedores();
    if (vendedores.length === 0) {
      return p.avisarNaTela('Nenhum vendedor no cadastro: o orçamento fica com o operador.');
    }
    // A counter and not a flag, so that asking a second time is again a change of state.
    p.mudar({ focoVendedor: p.ler().focoVendedor + 1 });
  };

  const novoDav = () =>
    temItens()
      ? p.avisarNaTela('Grave (F2) ou cancele (F4) o DAV aberto antes de começar outro.', 'alerta')
      : p.iniciarDavNaTela('');

  const sincronizar = async () => {
    p.avisarNaTela('Sincronizando com o caixa do balcão...');
    const resposta = await p.pdv.balcao.sincronizar();
    if (!resposta.ok) return p.avisarNaTela(resposta.erro, 'erro');
    // The network settings are read before mudar runs, so both values change together, and a
    // failed read changes neither.
    p.mudar({ estadoLoja: resposta.dados.estado, configRede: await p.pdv.redeLoja.ler() });
    p.avisarNaTela(...resultadoDaSincronizacao(resposta.dados));
  };

  const cancelarDav = async () => {
    const { estadoDaVenda, numeroDav } = p.ler();
    const { origemPedidoId, origemPedidoNumero } = estadoDaVenda;
    // Nothing entered, nothing recovered and no number started: there is nothing to cancel, so the
    // back end is not called.
    if (!temItens() && !origemPedidoId && numeroDav === null) return;
    // The back end goes first, so a refusal leaves the quote on the screen. The origin's id and
    // number were read before this, because the closing message needs them after the sale has been
    // reloaded.
    const resposta: Resposta = await p.pdv.balcao.descartarEdicao();
    if (!resposta.ok) return p.avisarNaTela(resposta.erro, 'erro');
    p.mudar({ ...SEM_ORCAMENTO, entrada: '', quantidade: '' });
    await p.recarregarVenda();
    p.avisarNaTela(
      origemPedidoId
        ? `Alteração desfeita: o orçamento ${origemPedidoNumero} continua como estava.`
        : 'DAV cancelado.',
      'alerta',
    );
  };

  return {
    finalizar: gravar,
    'salvar-pedido': gravar,
    sangria: funcaoDoCaixa,
    suprimento: funcaoDoCaixa,
    'fechar-caixa': funcaoDoCaixa,
    'abrir-gaveta': funcaoDoCaixa,
    'receber-crediario': funcaoDoCaixa,
    'resumo-diario': funcaoDoCaixa,
    reimprimir: funcaoDoCaixa,
    'desconto-item': () => desconto('ITEM'),
    'desconto-venda': () => desconto('VENDA'),
    'trocar-vendedor': () => comTeclasParaDepois(p, trocarVendedor),
    'novo-dav': () => {
      // Turns true only when novoDav gives a truthy result. eraParaEla reads it when it is called,
      // not when it is passed, and so sees how the opening ended.
      let aberto = false;
      const abrir = async () => {
        aberto = Boolean(await novoDav());
      };
      return comTeclasParaDepois(p, abrir, { eraParaEla: () => aberto });
    },
    sincronizar,
    'cancelar-dav': () => comTeclasParaDepois(p, cancelarDav),
  };
}

/**
 * Chooses by priority: a lost connection outranks the rest, then a catalogue held back by the open
 * quote, and only then how far the update reached.
 */
function resultadoDaSincronizacao(dados: Sincronizado): [texto: string, tipo: TipoAviso] {
  const { estado, catalogoEsperando, retaguarda, davsPendentes } = dados;
  if (!estado.conectado) {
    return ['Caixa do balcão sem resposta. Grave o orçamento quando a rede voltar.', 'alerta'];
  }
  const texto = catalogoEsperando
    ? 'Ligação com o caixa do balcão conferida. Produtos, clientes e operadores atualizam quando este orçamento for gravado ou cancelado.'
    : retaguarda === 'ok'
      ? 'Atualizado com a retaguarda e o caixa do balcão.'
      : retaguarda === 'sem-internet'
        ? 'Atualizado com o caixa do balcão (o caixa está sem internet agora).'
        : 'Sincronizado com o caixa do balcão: produtos, clientes e operadores em dia.';
  // Waiting quotes turn a success into an 'alerta': with davsPendentes at 2, the text gains "2
  // DAV(s) ainda na fila." The case without a connection has already returned above.
  return davsPendentes > 0
    ? [`${texto} ${davsPendentes} DAV(s) ainda na fila.`, 'alerta']
    : [texto, 'sucesso'];
}
