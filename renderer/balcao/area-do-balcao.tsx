/*
 * Connects the program's state to the counter's screen. The component subscribes to the fields the
 * screen shows, derives three more, and hands down callbacks that act on the program. Where a
 * field must know how its request ended, the callback goes through responder, which gives the
 * outcome back as a promise.
 */
import { memo, useMemo } from 'react';
import type { Produto } from '../../compartilhado/api';
import type { AcaoAtalho } from '../../compartilhado/atalhos';
import { estaCoberta } from '../programa/estado';
import { useDerivado, useEstado, usePrograma } from '../programa/programa';
import { comTeclasParaDepois } from '../programa/teclas-para-depois';
import { TelaBalcao } from './tela-balcao';

/** The counter's screen with what it shows, and what its fields lead to. */
export const AreaDoBalcao = memo(function AreaDoBalcao() {
  const p = usePrograma();
  const { estadoDaVenda, sessaoDoOperador, produtoPendente, ...estado } = useEstado(
    'estadoDaVenda',
    'sessaoDoOperador',
    'produtoPendente',
    'numeroDav',
    'entrada',
    'quantidade',
    'itemSelecionadoId',
    'aviso',
    'focoPesquisa',
    'focoVendedor',
    'focoQuantidade',
  );
  // The seller chosen for this DAV comes first, then the one saved with a recovered quote. With
  // null the header falls back to the operator's name.
  const { coberta, naCopia, vendedorNome } = useDerivado(e => ({
    coberta: estaCoberta(e),
    naCopia: e.overlayAberto?.tipo === 'documento',
    vendedorNome: e.vendedorDav?.nome ?? (e.estadoDaVenda.origemPedidoId ? e.vendedorOrcamento : null),
  }));
  // Depends on p alone, so the callbacks keep their identity while the state changes.
  const acoes = useMemo(() => {
    /** The field waits for the answer, also when the call breaks off. */
    const responder = async <T,>(trabalho: () => Promise<T>, seFalhar: T, pediuLista = false) => {
      // Keeps seFalhar unless trabalho finishes, so a failed call and a refusal look the same to
      // the field.
      let resposta = seFalhar;
      const responderAgora = async () => {
        resposta = await trabalho();
      };
      // It opens before the answer is here.
      const naLista = () => pediuLista && p.ler().overlayAberto?.tipo === 'vendedor';
      // Evaluated when asked, after resposta may have changed. A result equal to seFalhar counts
      // as not done, except when an empty seller code asked for the list and the 'vendedor'
      // overlay is already open.
      const eraParaEla = () => resposta !== seFalhar || naLista();
      await p.executar(() => comTeclasParaDepois(p, responderAgora, { eraParaEla }));
      return resposta;
    };
    return {
      onEntrada: (texto: string) => p.mudarEntrada(texto),
      onQuantidade: p.mudarQuantidade,
      onConfirmarEntrada: () => void p.executar(p.enviarEntrada),
      onLancarProduto: (produto: Produto) => p.escolherProdutoDaLista(produto),
      onSelecionarItem: (itemSelecionadoId: string) => p.mudar({ itemSelecionadoId }),
      onAcao: (acao: AcaoAtalho) => void p.executar(() => p.executarAcao(acao)),
      // The empty text stands for a start without a typed number; null is the answer when nothing
      // was started.
      onIniciarNumero: () => responder(() => p.iniciarDavNaTela(''), null),
      onRecuperarNumero: (numero: number) => responder(() => p.recuperarOrcamentoPorNumero(numero), false),
      onConfirmarVendedor: (codigo: string) =>
        responder(() => p.confirmarVendedor(codigo), null, codigo === ''),
    };
  }, [p]);
  // Leaving, the session ends before the screen goes.
  if (!sessaoDoOperador) return null;
  return (
    <TelaBalcao
      {...acoes}
      {...estado}
      estado={estadoDaVenda}
      operador={sessaoDoOperador}
      vendedorNome={vendedorNome}
      entradaBloqueada={coberta}
      naCopia={naCopia}
      entradaPendente={produtoPendente !== null}
    />
  );
});
