import { useEffect } from 'react';
import type { OverlayDoTipo } from '../programa/overlays';
import { type Programa, useDerivado, useEstado, usePrograma } from '../programa/programa';
import { comTeclasParaDepois } from '../programa/teclas-para-depois';
import { tentar } from '../programa/tentar';
import { OverlayLiberarComPin } from './liberar-com-pin';
import { PedirLiberacao } from './pedir-liberacao';

const MOTIVO_LIBERACAO_NO_CAIXA = 'Liberado no caixa com a senha do fiscal';
const MENOR_MOTIVO = 5;

type DoPedido = OverlayDoTipo<'pedir-liberacao'>;

/** The supervisor must not answer what nobody waits for any more. */
async function retirarPedido(p: Programa, pedidoId: string): Promise<void> {
  p.avisarNaTela('Pedido ao fiscal cancelado. A venda segue sem a liberação.');
  await p.pdv.liberacao.cancelar(pedidoId);
  p.mudar({ estadoLiberacao: await p.pdv.liberacao.estado() });
}

const SAIU = '';

/** Raises the request and ties the refused operation to it. The answer is the refusal's text, or null. */
async function criarPedido(p: Programa, overlay: DoPedido, motivo: string): Promise<string | null> {
  const { acao, valorCentavos, alvoItemId, clienteId, contexto } = overlay.sugestao;
  const resposta = await p.pdv.liberacao.pedir({
    acao,
    motivo,
    valorCentavos,
    alvoItemId,
    clienteId,
    contexto,
  });
  if (!resposta.ok) return resposta.erro;
  if (p.ler().overlayAberto !== overlay) {
    await retirarPedido(p, resposta.dados.id);
    return SAIU;
  }
  p.esperarPedidoLiberacao(resposta.dados.id);
  return null;
}

/**
 * Asks with the PIN and shows at once what the attempt changed: the approval, or a lock. The answer may wait
 * for the back office; by then the operator may have left, or the next question may stand in this place.
 */
async function liberarComPin(
  p: Programa,
  pedidoId: string,
  fiscal: string,
  pin: string,
  aindaAberto: () => boolean,
) {
  const resposta = await p.pdv.liberacao.porPin(pedidoId, fiscal, pin);
  const estadoLiberacao = await p.pdv.liberacao.estado();
  if (!resposta.ok) {
    p.mudar({ estadoLiberacao });
    return resposta.erro;
  }
  // Closed in the same step: what the repeated operation asks next must find the place free.
  if (aindaAberto()) p.fecharOverlay();
  p.avisarNaTela('Liberado pelo fiscal no caixa.', 'sucesso');
  p.mudar({ estadoLiberacao });
  return null;
}

export function LigarPedirLiberacao({ overlay }: { overlay: DoPedido }) {
  const p = usePrograma();
  const { fiscais, estadoLiberacao } = useEstado('fiscais', 'estadoLiberacao');
  const { balcao } = useDerivado(e => ({ balcao: e.configRede?.modo === 'BALCAO' }));

  const pedidoDaTela = () => p.ler().liberacaoPendente?.pedidoId ?? null;

  const liberarAqui = async (motivo: string, fiscal: string, pin: string) => {
    if (pedidoDaTela() === null) {
      const texto = motivo.trim().length >= MENOR_MOTIVO ? motivo : MOTIVO_LIBERACAO_NO_CAIXA;
      const recusa = await criarPedido(p, overlay, texto);
      if (recusa !== null) return recusa;
    }
    const pedidoId = pedidoDaTela()!;
    const aindaAberto = () =>
      p.ler().overlayAberto?.tipo === 'pedir-liberacao' && pedidoDaTela() === pedidoId;
    return liberarComPin(p, pedidoId, fiscal, pin, aindaAberto);
  };
  const enviar = async (motivo: string) => {
    const anterior = pedidoDaTela();
    const recusa = await criarPedido(p, overlay, motivo);
    if (recusa !== null) return recusa;
    // The supervisor must not see the same question twice, and answer the one that nobody waits for.
    if (anterior) p.pdv.liberacao.cancelar(anterior).catch(() => {});
    const pedidoId = pedidoDaTela()!;
    const estadoLiberacao = await p.pdv.liberacao.estado();
    if (p.ler().overlayAberto !== overlay) {
      await retirarPedido(p, pedidoId);
      return SAIU;
    }
    p.mudar({ estadoLiberacao, overlayAberto: { ...overlay, pedidoId } });
    return null;
  };
  const desistir = () => {
    const { pedidoId } = overlay;
    p.largarLiberacao();
    p.fecharOverlay();
    if (pedidoId) void p.executar(() => retirarPedido(p, pedidoId));
  };
  const fechar = () => {
    const { pedidoId } = overlay;
    if (pedidoId) void p.executar(() => p.dispensarLiberacaoNaTela(pedidoId));
    p.largarLiberacao();
    p.fecharOverlay();
  };

  return (
    <PedirLiberacao
      sugestao={overlay.sugestao}
      fiscais={fiscais}
      balcao={balcao}
      bloqueadoAte={estadoLiberacao?.bloqueioPinAte ?? null}
      aguardando={estadoLiberacao?.pedidos.find(({ id }) => id === overlay.pedidoId) ?? null}
      onLiberarAqui={(...dados) => comTeclasParaDepois(p, () => tentar(() => liberarAqui(...dados)))}
      onEnviar={motivo =>
        comTeclasParaDepois(p, () => tentar(() => enviar(motivo)), { aoDesistir: () => false })
      }
      onDesistir={desistir}
      onFechar={fechar}
    />
  );
}

export function LigarLiberarComPin({ overlay }: { overlay: OverlayDoTipo<'liberar-pin'> }) {
  const p = usePrograma();
  const { fiscais, estadoLiberacao } = useEstado('fiscais', 'estadoLiberacao');
  useEffect(() => {
    // Since the last reading a lock after wrong PINs may have ended, and supervisors may have arrived.
    const { estado, fiscais } = p.pdv.liberacao;
    estado().then(
      estadoLiberacao => p.mudar({ estadoLiberacao }),
      () => {},
    );
    fiscais().then(
      conhecidos => p.mudar({ fiscais: conhecidos }),
      () => {},
    );
  }, [p]);
  const aindaAberto = () => p.ler().overlayAberto === overlay;
  return (
    <OverlayLiberarComPin
      pedido={overlay.pedido}
      fiscais={fiscais}
      bloqueadoAte={estadoLiberacao?.bloqueioPinAte ?? null}
      onConfirmar={(fiscal, pin) =>
        comTeclasParaDepois(p, () =>
          tentar(() => liberarComPin(p, overlay.pedido.id, fiscal, pin, aindaAberto)),
        )
      }
      onFechar={p.fecharOverlay}
    />
  );
}
