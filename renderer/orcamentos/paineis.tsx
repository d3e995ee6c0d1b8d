/*
 * Joins three dialogs to the running program: each component takes the data of the open overlay,
 * hands it to a dialog and turns the dialog's callbacks into actions of the program. Closing goes
 * through fecharOverlay in all three. Only the delivery calls the back end here and updates the
 * shared state itself.
 */
import { ROTULO_SITUACAO_ENTREGA } from '../../compartilhado/entrega';
import type { OverlayDoTipo } from '../programa/overlays';
import { usePrograma } from '../programa/programa';
import { tentar } from '../programa/tentar';
import { OverlayEntregaOrcamento } from './entrega-orcamento';
import { OverlayNfeReferenciada } from './nfe-referenciada';
import { OrcamentoA4 } from './orcamento-a4';

export function FolhaDoOrcamento({ overlay }: { overlay: OverlayDoTipo<'orcamento-a4'> }) {
  const p = usePrograma();
  const { orcamento } = overlay;
  return (
    <OrcamentoA4
      orcamento={orcamento}
      onFechar={p.fecharOverlay}
      onImprimir={() => void p.executar(() => p.reimprimirDavNaTela(orcamento))}
    />
  );
}

export function NfeReferenciada({ overlay }: { overlay: OverlayDoTipo<'nfe-referenciada'> }) {
  const p = usePrograma();
  return (
    <OverlayNfeReferenciada
      dados={overlay.dados}
      onFechar={p.fecharOverlay}
      onEmitir={clienteId => p.emitirNfeReferenciadaNaTela(overlay, clienteId)}
    />
  );
}

export function EntregaDoOrcamento({ overlay }: { overlay: OverlayDoTipo<'entrega-orcamento'> }) {
  const p = usePrograma();
  const { id, numero, entrega } = overlay.orcamento;
  return (
    <OverlayEntregaOrcamento
      orcamento={overlay.orcamento}
      onFechar={p.fecharOverlay}
      onSalvar={entrada =>
        tentar(async () => {
          // The address isn't asked for here, and stays.
          const resposta = await p.pdv.balcao.entrega(id, { ...entrada, endereco: entrega.endereco });
          // The returned text is the error for the dialog, which stays open because overlayAberto
          // is not touched; null stands for success.
          if (!resposta.ok) return resposta.erro;
          // Closing and raising the version happen in one change. The version is read at this
          // moment, after the wait, so an increase made meanwhile is not lost.
          p.mudar({ overlayAberto: null, versaoOrcamentos: p.ler().versaoOrcamentos + 1 });
          // The label comes from the answer, so the notice names the situation that was stored.
          const rotulo = ROTULO_SITUACAO_ENTREGA[resposta.dados.entrega.situacao];
          p.avisarNaTela(`Entrega do orçamento ${numero}: ${rotulo}.`, 'sucesso');
          return null;
        })
      }
    />
  );
}
