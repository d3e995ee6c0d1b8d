/*
 * Connects the overlays of the sale screen to the running program: views receive their data and
 * callbacks here, and a choice made in them becomes a backend call or a step of the sale. Accepted
 * answers update the shared state, while refusals go to the panel, to a notice or back to the
 * form. The state can change while an answer is on its way, so handlers read it afresh after
 * waiting. Where another overlay may have taken the place of their own, they check that before
 * closing or replacing it.
 */
import type { EstadoVenda, Produto, Resposta } from '../../compartilhado/api';
import { formatarReais } from '../../compartilhado/dinheiro';
import { OverlayConfirmacao, semDobrada, TECLA_DOBRADA_MS } from '../kit';
import { PerguntaFaturar } from '../pagamento/perguntar-faturar';
import { ReceberCrediario } from '../pagamento/receber-crediario';
import { modoBalcao } from '../programa/estado';
import type { OverlayDoTipo } from '../programa/overlays';
import { type Programa, useEstado, usePrograma } from '../programa/programa';
import { useRecusaDoPainel } from '../programa/recusa-do-painel';
import { comTeclasParaDepois } from '../programa/teclas-para-depois';
import { lerPorTras, tentar } from '../programa/tentar';
import { useUmaPorVez } from '../programa/uma-por-vez';
import { OverlayClienteDaVenda } from './cliente-da-venda';
import { ConsultaProdutos } from './consulta-produtos';
import { guardarPixPagos } from './operacoes/pix-pagos';
import { PedidosSalvos } from './pedidos-salvos';
import { OverlayPrecadastroPesavel } from './precadastro-pesavel';
import { OverlayProdutoRepetido } from './produto-repetido';

/**
 * Quantities are counted in thousandths, so this is one whole unit.
 */
const UMA_UNIDADE = 1000;

/**
 * The decision goes to the escolher function carried by the overlay, so whoever asked the question
 * carries on from there.
 */
export function ProdutoRepetido({ overlay }: { overlay: OverlayDoTipo<'produto-repetido'> }) {
  const p = usePrograma();
  return (
    <OverlayProdutoRepetido
      descricao={overlay.descricao}
      onEscolher={decisao => void p.executar(() => overlay.escolher(decisao))}
      onFechar={p.fecharOverlay}
    />
  );
}

/**
 * Passes on the product chosen in the search. In counter mode it only fills in the entry and moves
 * the focus to the quantity; otherwise it launches the product, or asks for the weight first.
 */
async function lancarDaPesquisa(p: Programa, produto: Produto, quantidade: string): Promise<void> {
  const codigo = String(produto.codigo);
  const semQuantidade = quantidade === '';
  // Only a missing quantity makes the question necessary: a weighed product with "0,5" already
  // typed is launched directly.
  const exigeQuantidade = (produto.pesavel || produto.permiteFracao) && semQuantidade;
  // This has to come before the branches, because the weight prompt opened below would otherwise
  // be closed again.
  p.fecharOverlay();
  if (modoBalcao(p.ler())) {
    // Raising focoQuantidade by one makes each request for the focus a new value, even when the
    // rest of the state stays equal.
    p.mudar({
      entrada: codigo,
      produtoPendente: { id: produto.id, codigo, exigeQuantidade },
      quantidade,
      focoQuantidade: p.ler().focoQuantidade + 1,
    });
    return;
  }
  // The typed quantity is used up by this product; left standing, it would apply to the next one
  // too. The parameter still holds it for the steps below.
  p.mudar({ quantidade: '' });
  if (exigeQuantidade) {
    p.abrirOverlay({ tipo: 'peso-produto', produto, codigo });
  } else if (semQuantidade) {
    await p.lancarProdutoNaTela(produto.id, UMA_UNIDADE);
  } else {
    // The quantity is still text here: "2" with code 15 goes out as "2*15".
    await p.lancarEntradaNaTela(`${quantidade}*${codigo}`, produto.id);
  }
}

export function Pesquisa({ overlay }: { overlay: OverlayDoTipo<'pesquisa'> }) {
  const p = usePrograma();
  // Counter mode starts the search with an empty quantity; otherwise the quantity already typed is
  // carried into it.
  const balcao = modoBalcao(p.ler());
  return (
    <ConsultaProdutos
      termoInicial={overlay.termo}
      quantidadeInicial={balcao ? '' : p.ler().quantidade}
      balcao={balcao}
      onFechar={p.fecharOverlay}
      onSelecionar={(produto, quantidade) => void p.executar(() => lancarDaPesquisa(p, produto, quantidade))}
    />
  );
}

export function Cliente() {
  const p = usePrograma();
  const { estadoDaVenda } = useEstado('estadoDaVenda');
  const umaPorVez = useUmaPorVez();
  const painel = useRecusaDoPainel();
  // Linking a customer and setting the document on the receipt both answer with the whole sale, so
  // one path serves them. The guard lets one request run at a time.
  const mudar = (pedido: () => Promise<Resposta<EstadoVenda>>) =>
    umaPorVez(async () => {
      const resposta = await pedido();
      // A refusal returns before the close, which leaves the prompt open for another try.
      if (!resposta.ok) return painel.recusar(resposta.erro);
      p.receberVenda(resposta.dados);
      painel.fecharAceito();
    });
  return (
    <OverlayClienteDaVenda
      clienteVinculadoId={estadoDaVenda.clienteId}
      enterVazioDesvincula={modoBalcao(p.ler())}
      onFechar={p.fecharOverlay}
      onVincular={clienteId => mudar(() => p.pdv.venda.vincularCliente(clienteId))}
      onDefinirCpf={documento => mudar(() => p.pdv.venda.definirCpfNaNota(documento))}
    />
  );
}

export function Crediario({ overlay }: { overlay: OverlayDoTipo<'crediario'> }) {
  const p = usePrograma();
  const { finalizadoras, sessaoDeCaixa } = useEstado('finalizadoras', 'sessaoDeCaixa');
  // Whoever came to pay a debt alone must not stand on the next customer's note.
  const soltarCliente = async () => {
    // A sale with items keeps its customer. The state is read when this runs, so a product
    // launched in the meantime counts.
    if (p.ler().estadoDaVenda.itens.length > 0) return;
    const resposta = await p.pdv.venda.vincularCliente(null);
    if (resposta.ok) p.receberVenda(resposta.dados);
  };
  return (
    <ReceberCrediario
      clienteId={overlay.clienteId}
      clienteNome={overlay.clienteNome}
      finalizadoras={finalizadoras}
      sessaoCaixaId={sessaoDeCaixa?.id ?? null}
      onRecebido={texto => {
        p.avisarNaTela(texto, 'sucesso');
        // Unlinking the customer starts once the payment is reported and does not wait for the
        // panel to be closed.
        void p.executar(soltarCliente);
      }}
      onFechar={() => {
        // The panel closes at once, and the sale is reloaded without holding up the cashier.
        p.fecharOverlay();
        // With what the customer may buy on credit by now.
        lerPorTras(p.recarregarVenda);
      }}
    />
  );
}

export function Faturar({ overlay }: { overlay: OverlayDoTipo<'faturar'> }) {
  const p = usePrograma();
  return (
    <PerguntaFaturar
      padraoSim={overlay.padraoSim}
      onFechar={p.fecharOverlay}
      onEscolher={emitirFiscal => {
        // Closed before finalising, so that this close cannot remove an overlay opened by
        // finalizarVenda.
        p.fecharOverlay();
        void p.executar(() => p.finalizarVenda({ emitirFiscal }));
      }}
    />
  );
}

export function PrecadastroPesavel({ overlay }: { overlay: OverlayDoTipo<'precadastro-pesavel'> }) {
  const p = usePrograma();
  const { codigoBalanca } = overlay;
  // Answers with the text of the refusal for the form to show, or with null when the product was
  // registered.
  const cadastrar = async (descricao: string, precoVendaCentavos: number) => {
    const resposta = await p.pdv.precadastro.criar({ codigoBalanca, descricao, precoVendaCentavos });
    if (!resposta.ok) return resposta.erro;
    // Names its own overlay, because a different one may be open by the time the answer arrives.
    p.fecharSeAberto(overlay);
    p.avisarNaTela(`${resposta.dados.descricao} cadastrado. Bipe a etiqueta de novo para lançar.`, 'sucesso');
    return null;
  };
  return (
    <OverlayPrecadastroPesavel
      codigoBalanca={codigoBalanca}
      onConfirmar={(...dados) => comTeclasParaDepois(p, () => tentar(() => cadastrar(...dados)))}
      onFechar={p.fecharOverlay}
    />
  );
}

/** The next order stands in the place of the discarded one by then. */
const aindaDobrada = () => new Promise(passou => setTimeout(passou, TECLA_DOBRADA_MS));

export function Pedidos({ overlay }: { overlay: OverlayDoTipo<'pedidos'> }) {
  const p = usePrograma();
  const umaPorVez = useUmaPorVez({ respondeDeFora: true });
  /** Who left the list while the answer was on its way is already selling again. */
  const aindaAberto = () => p.ler().overlayAberto === overlay;
  const recuperar = async (pedidoId: string): Promise<void> => {
    const resposta = await p.pdv.pedidos.recuperar(pedidoId);
    // The retry repeats the recall of the same order, for refusals that can be settled on the
    // spot.
    if (!resposta.ok) return p.tratarRecusa(resposta, () => recuperar(pedidoId));
    p.receberVenda(resposta.dados);
    p.mudar({ vendaPuxada: resposta.dados });
    // The recalled sale is taken over even if the cashier has left the list; only the closing
    // depends on it, as it would otherwise hit whatever is open instead.
    if (aindaAberto()) p.fecharOverlay();
    p.avisarNaTela('Pedido recuperado. Continue a venda.', 'sucesso');
  };
  const estaNaVenda = (pedidoId: string) => p.ler().estadoDaVenda.origemPedidoId === pedidoId;
  const descartar = async (pedidoId: string) => {
    const resposta = await p.pdv.pedidos.descartar(pedidoId);
    if (!resposta.ok) return p.avisarNaTela(resposta.erro, 'erro');
    // The payments are taken out before voltarAosOrcamentos, since the sale that holds them may be
    // gone from the state afterwards.
    const { pagamentos } = p.ler().estadoDaVenda;
    // Also one that has come to the screen since.
    const naVenda = estaNaVenda(pedidoId);
    if (naVenda) await p.voltarAosOrcamentos();
    p.avisarNaTela('Pedido descartado', 'alerta');
    if (naVenda) guardarPixPagos(p, pagamentos);
    // The list is fetched again and opened as a new overlay. That ends aindaAberto for this one,
    // because the comparison is by identity.
    const lista = await p.pdv.pedidos.listar();
    if (aindaAberto()) p.abrirOverlay({ tipo: 'pedidos', lista });
  };
  const imprimir = async (pedidoId: string) => {
    const resposta = await p.pdv.pedidos.imprimir(pedidoId);
    if (!resposta.ok) return p.avisarNaTela(resposta.erro, 'erro');
    const { impressao } = resposta.dados;
    // The printed document takes the place of the list, so it is shown only while the list is
    // still there.
    if (aindaAberto()) p.abrirOverlay({ tipo: 'documento', titulo: 'Pedido salvo', conteudo: impressao });
  };
  // A discard is joined with aindaDobrada, which keeps the guard busy for at least
  // TECLA_DOBRADA_MS. Without it, a quick answer would let a doubled Delete reach the order that
  // moved up.
  return (
    <PedidosSalvos
      pedidos={overlay.lista}
      onRecuperar={id => umaPorVez(() => recuperar(id))}
      onDescartar={id =>
        umaPorVez(() => Promise.all([descartar(id), aindaDobrada()]), semDobrada(['Delete']))
      }
      onImprimir={id => umaPorVez(() => imprimir(id))}
      onFechar={p.fecharOverlay}
    />
  );
}

export function CancelarOrcamento({ overlay }: { overlay: OverlayDoTipo<'cancelar-orcamento'> }) {
  const p = usePrograma();
  const umaPorVez = useUmaPorVez();
  const { id, numero, totalCentavos } = overlay.orcamento;
  const cancelar = async () => {
    const resposta = await p.pdv.balcao.cancelar(id);
    // Runs for a refusal as well: the prompt closes either way, and the raised version number
    // signals that the quotes may have changed. The notice afterwards tells the two outcomes
    // apart.
    p.mudar({ overlayAberto: null, versaoOrcamentos: p.ler().versaoOrcamentos + 1 });
    if (resposta.ok) p.avisarNaTela(`Orçamento ${numero} cancelado.`, 'alerta');
    else p.avisarNaTela(resposta.erro, 'erro');
  };
  return (
    <OverlayConfirmacao
      titulo={`Cancelar o orçamento ${numero}`}
      mensagem={`O orçamento ${numero} (${formatarReais(totalCentavos)}) será cancelado e o caixa não poderá mais cobrá-lo. Confirma?`}
      rotuloConfirmar="Sim, cancelar o orçamento"
      onConfirmar={() => umaPorVez(cancelar)}
      onFechar={p.fecharOverlay}
    />
  );
}
