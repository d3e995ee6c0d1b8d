/*
 * Connects the sale and payment screens to the program: state goes down as props, and what the
 * user does goes back as calls on `p`. The screens get no results from here directly; they see
 * them when the state changes. Both areas also pass on whether something covers them, so that the
 * screen underneath can hold still.
 */
import { memo, useMemo } from 'react';
import type { AcaoAtalho } from '../../compartilhado/atalhos';
import { TelaFinalizacao } from '../pagamento/tela-finalizacao';
import { caixaBalcao, estaCoberta } from '../programa/estado';
import { useDerivado, useEstado, usePrograma } from '../programa/programa';
import { receberPixPago } from '../venda/operacoes/pix-pagos';
import { TelaVenda } from '../venda/tela-venda';

/** The sale screen with what it shows; what changes per key redraws nothing outside. */
export const AreaDeVenda = memo(function AreaDeVenda() {
  const p = usePrograma();
  // A field the screen needs has to be named in this list, which decides both what is read and
  // which changes redraw the area.
  const estado = useEstado(
    'estadoDaVenda',
    'entrada',
    'quantidade',
    'itemSelecionadoId',
    'davsEsperando',
    'fotoUltimoItem',
    'aviso',
    'statusSync',
    'atualizacao',
  );
  const { noCaixaBalcao, coberta } = useDerivado(e => ({
    noCaixaBalcao: caixaBalcao(e),
    coberta: estaCoberta(e),
  }));
  // The same functions on every key press, so that the list of items stays as it is.
  const acoes = useMemo(
    () => ({
      onEntrada: p.mudarEntrada,
      onQuantidade: p.mudarQuantidade,
      // `enviarEntrada` is handed over as a bare function, so it must work without `p` as its
      // `this`; the same goes for the two handlers above.
      onConfirmarEntrada: () => p.executar(p.enviarEntrada),
      // Selecting only changes state, so unlike the operations around it, it does not go through
      // `executar`.
      onSelecionarItem: (itemSelecionadoId: string) => p.mudar({ itemSelecionadoId }),
      onSincronizar: () => p.executar(p.sincronizarNaTela),
      // Shortcuts and buttons share this one route by action name; the way back to the quotes
      // below uses it with 'voltar-orcamentos'.
      onAcao: (acao: AcaoAtalho) => p.executar(() => p.executarAcao(acao)),
      onPuxarDav: (pedidoId: string) => p.executar(() => p.puxarPedido(pedidoId)),
    }),
    [p],
  );
  return (
    <TelaVenda
      {...acoes}
      estado={estado.estadoDaVenda}
      entrada={estado.entrada}
      quantidade={estado.quantidade}
      entradaBloqueada={coberta}
      itemSelecionadoId={estado.itemSelecionadoId}
      davs={estado.davsEsperando}
      fotoUltimoItem={estado.fotoUltimoItem}
      aviso={estado.aviso}
      sync={estado.statusSync}
      atualizacao={estado.atualizacao}
      onVoltarOrcamentos={noCaixaBalcao ? () => acoes.onAcao('voltar-orcamentos') : undefined}
    />
  );
});

/**
 * The payment that `onPixPago` reports is handed on with the sale as last drawn here.
 */
export function AreaDePagamento() {
  const p = usePrograma();
  const { estadoDaVenda, pixPagos, finalizadoras, finalizando, parametrosVenda } = useEstado(
    'estadoDaVenda',
    'pixPagos',
    'finalizadoras',
    'finalizando',
    'parametrosVenda',
  );
  const { coberta } = useDerivado(e => ({ coberta: estaCoberta(e) }));
  // A sale may carry no payment form, and then all three suggestions become `null`.
  const { formaPagamento } = estadoDaVenda;
  return (
    <TelaFinalizacao
      estado={estadoDaVenda}
      finalizadoras={finalizadoras}
      formaSugeridaId={formaPagamento?.finalizadoraId ?? null}
      parcelasSugeridas={formaPagamento?.parcelas ?? null}
      intervaloDiasSugerido={formaPagamento?.intervaloDias ?? null}
      onAdicionar={p.adicionarPagamentoNaTela}
      onRemover={p.removerPagamentoNaTela}
      onFinalizar={() => p.executar(p.concluirVenda)}
      onVoltar={() => p.executar(p.voltarDaFinalizacao)}
      pixPagos={pixPagos}
      onPixPago={pix => receberPixPago(p, pix, estadoDaVenda)}
      onPedirCliente={() => p.abrirOverlay({ tipo: 'cliente' })}
      pausada={coberta}
      finalizando={finalizando}
      prazoPrimeiroVencimentoDias={parametrosVenda.prazoPrimeiroVencimentoDias}
      prazoIntervaloDias={parametrosVenda.prazoIntervaloDias}
    />
  );
}
