/*
 * Connects the counter's dialogs to the program: each component reads the shared state, fills its
 * dialog and turns the answers into program calls. Payment and saving form a chain, in which
 * accepted payment forms replace the stored sale and open the save dialog. Name, observation and
 * delivery mark travel inside the overlay objects, so they pass from one dialog to the next.
 */
import type { EstadoVenda, LinhaFormaOrcamento, Resposta } from '../../compartilhado/api';
import { nomeDaFormaComParcelas } from '../../compartilhado/parcelas';
import { caixaBalcao } from '../programa/estado';
import type { OverlayDoTipo } from '../programa/overlays';
import { type Resultado, useEstado, usePrograma } from '../programa/programa';
import { comTeclasParaDepois } from '../programa/teclas-para-depois';
import { useUmaPorVez } from '../programa/uma-por-vez';
import { OverlayClienteDaVenda } from '../venda/cliente-da-venda';
import { DescontoBalcao } from './desconto-balcao';
import { EscolherVendedor } from './escolher-vendedor';
import { OverlayFormaPagamentoDav } from './forma-pagamento-dav';
import { OverlayGravarDav } from './gravar-dav';

export function VendedorDoDav({ overlay }: { overlay: OverlayDoTipo<'vendedor'> }) {
  const p = usePrograma();
  return (
    <EscolherVendedor
      vendedores={overlay.vendedores}
      vendedorId={p.ler().vendedorDav?.id ?? null}
      onFechar={p.fecharOverlay}
      onEscolher={vendedor => {
        // The dialog closes before the request starts, so it does not stay open while the seller
        // is being changed.
        p.fecharOverlay();
        void p.executar(() => comTeclasParaDepois(p, () => p.escolherVendedorNaTela(vendedor)));
      }}
    />
  );
}

export function DescontoDoDav({ overlay }: { overlay: OverlayDoTipo<'desconto-balcao'> }) {
  const p = usePrograma();
  // With no operator session the discount limit passed below falls to 0 rather than to no limit.
  const { estadoDaVenda, itemSelecionadoId, sessaoDoOperador } = useEstado(
    'estadoDaVenda',
    'itemSelecionadoId',
    'sessaoDoOperador',
  );
  const umaPorVez = useUmaPorVez();
  const { itens, ultimoItemId, subtotalCentavos, descontoTotalCentavos } = estadoDaVenda;
  const porId = (id: string | null) => itens.find(item => item.id === id);
  // Uses the same order as the search row, selected item and then last added, so the dialog opens
  // on the item whose discount is shown there. An empty quote gives null, and null is then sent as
  // the item id.
  const item = porId(itemSelecionadoId) ?? porId(ultimoItemId) ?? null;
  return (
    <DescontoBalcao
      item={item}
      subtotalCentavos={subtotalCentavos}
      descontoTotalCentavos={descontoTotalCentavos}
      limitePctMil={sessaoDoOperador?.operador.limiteDescontoPctMil ?? 0}
      alvoInicial={overlay.alvo}
      onFechar={p.fecharOverlay}
      onConfirmar={desconto => umaPorVez(() => p.aplicarDescontoBalcao(desconto, item?.id ?? null))}
    />
  );
}

export function FormaDoDav({ overlay }: { overlay: OverlayDoTipo<'forma-dav'> }) {
  const p = usePrograma();
  const { estadoDaVenda, parametrosVenda, buscaClienteAberta } = useEstado(
    'estadoDaVenda',
    'parametrosVenda',
    'buscaClienteAberta',
  );
  const { apelido, observacao, entrega } = overlay;

  // Returns the refusal text for the dialog to show, or null when it has nothing to show. Null
  // covers both acceptance and a wait for a release, after which the function calls itself with
  // the release id.
  const confirmarFormaDav = async (linhas: LinhaFormaOrcamento[], liberacaoId?: string): Resultado => {
    // Only the listed fields are sent; name and type stay in the rest object and are dropped. A
    // missing first due date goes as null, while missing day counts become undefined.
    const entradas = linhas.map(({ finalizadoraId, valorCentavos, parcelas, ...prazos }) => ({
      finalizadoraId,
      valorCentavos,
      parcelas,
      primeiroVencimento: prazos.primeiroVencimento ?? null,
      primeiroVencimentoDias: prazos.primeiroVencimentoDias ?? undefined,
      intervaloDias: prazos.intervaloDias ?? undefined,
    }));
    const resposta = await p.pdv.balcao.formaPagamento(entradas, liberacaoId);
    if (resposta.ok) {
      // Runs even if the dialog was left in the meantime, because the payment forms are already
      // accepted and the screen must hold the sale that came back.
      p.receberVenda(resposta.dados);
      // Whoever went back meanwhile is writing on the quote again.
      if (liberacaoId || p.ler().overlayAberto === overlay) {
        // The overlay is compared by identity, so another payment dialog opened meanwhile does not
        // count as this one. A call with a release id skips that comparison.
        p.mudar({
          buscaClienteAberta: false,
          overlayAberto: { tipo: 'gravar-dav', apelido, observacao, entrega },
        });
      }
      return null;
    }
    if (!resposta.liberacao) return resposta.erro;
    p.tratarLiberacao(resposta, async id => {
      // The dialog already received null for the first attempt, so a refusal of the second one has
      // to be shown as a screen message.
      const recusa = await confirmarFormaDav(linhas, id);
      if (recusa !== null) p.avisarNaTela(recusa, 'erro');
    });
    return null;
  };

  const umaPorVez = useUmaPorVez();
  const mudarCliente = (pedido: () => Promise<Resposta<EstadoVenda>>) =>
    umaPorVez(async () => {
      const resposta = await pedido();
      // Leaves the customer search open after a refusal, so another customer or document can be
      // tried.
      if (!resposta.ok) return p.avisarNaTela(resposta.erro, 'erro');
      p.receberVenda(resposta.dados);
      p.mudar({ buscaClienteAberta: false });
    });

  // The payment dialog stays mounted under the customer search, so lines typed before asking for a
  // customer are kept.
  return (
    <>
      <OverlayFormaPagamentoDav
        finalizadoras={overlay.finalizadoras}
        formaAtual={estadoDaVenda.formaPagamento}
        avisoFormaPagamento={estadoDaVenda.avisoFormaPagamento}
        prazoPrimeiroVencimentoDias={parametrosVenda.prazoPrimeiroVencimentoDias}
        prazoIntervaloDias={parametrosVenda.prazoIntervaloDias}
        totalCentavos={estadoDaVenda.totalCentavos}
        clienteNome={estadoDaVenda.clienteNome}
        clienteLimiteDisponivelCentavos={estadoDaVenda.clienteLimiteDisponivelCentavos}
        buscandoCliente={buscaClienteAberta}
        onEscolher={linhas => comTeclasParaDepois(p, () => confirmarFormaDav(linhas))}
        onPedirCliente={() => p.mudar({ buscaClienteAberta: true })}
        onFechar={p.fecharOverlay}
      />
      {buscaClienteAberta && (
        <OverlayClienteDaVenda
          porCima
          clienteVinculadoId={estadoDaVenda.clienteId}
          enterVazioDesvincula
          onFechar={() => p.mudar({ buscaClienteAberta: false })}
          onVincular={id => mudarCliente(() => p.pdv.venda.vincularCliente(id))}
          onDefinirCpf={documento => mudarCliente(() => p.pdv.venda.definirCpfNaNota(documento))}
        />
      )}
    </>
  );
}

export function GravarDav({ overlay }: { overlay: OverlayDoTipo<'gravar-dav'> }) {
  const p = usePrograma();
  const { estadoDaVenda } = useEstado('estadoDaVenda');
  // The id decides whether a customer is linked: a name without an id is passed on as null and
  // leaves the name field open for typing.
  const { formaPagamento, clienteId, clienteNome } = estadoDaVenda;
  return (
    <OverlayGravarDav
      titulo={caixaBalcao(p.ler()) ? 'Gravar orçamento' : 'Gravar DAV'}
      apelidoInicial={overlay.apelido ?? ''}
      observacaoInicial={overlay.observacao ?? ''}
      entregaInicial={overlay.entrega ?? false}
      clienteNome={clienteId ? clienteNome : null}
      formaPagamento={formaPagamento && nomeDaFormaComParcelas(formaPagamento)}
      onFechar={p.fecharOverlay}
      onConfirmar={(...dados) => p.executar(() => comTeclasParaDepois(p, () => p.gravarDavNaTela(...dados)))}
    />
  );
}
