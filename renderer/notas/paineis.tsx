/*
 * Connects the fiscal notes screen to the program, which supplies its state and takes its notices
 * and its requests for a release.
 */
import { ESTADO_FISCAL_VAZIO } from '../programa/estado';
import { useEstado, usePrograma } from '../programa/programa';
import { TelaNotasFiscais } from './tela-notas-fiscais';

export function NotasFiscais() {
  const p = usePrograma();
  const { estadoFiscal } = useEstado('estadoFiscal');
  return (
    <TelaNotasFiscais
      estado={estadoFiscal ?? ESTADO_FISCAL_VAZIO}
      aoAvisar={p.avisarNaTela}
      aoPedirLiberacao={(liberacao, repetir) =>
        p.tratarLiberacao({ ok: false, erro: liberacao.titulo, liberacao }, repetir)
      }
      aoFechar={() => {
        // Work in the monitor may have changed the counts, so the fiscal state is read again on
        // closing.
        p.fecharOverlay();
        void p.executar(async () => p.mudar({ estadoFiscal: await p.pdv.fiscal.estado() }));
      }}
    />
  );
}
