/*
 * Connects the cash overlays to the program object. The components here take their actions from
 * usePrograma and hand them down as callbacks, so the overlays do not need to know how a movement
 * is sent or how the cash is closed. Outcomes travel as null for done or a text to show the
 * operator. The longest paths are a withdrawal that needs a release, which is sent again with the
 * id it gets, and the closing from the summary, which either opens a blind count or sends the
 * expected values at once.
 */
import type { LancamentoCaixa, Resposta } from '../../compartilhado/api';
import { formatarReais } from '../../compartilhado/dinheiro';
import type { OverlayDoTipo } from '../programa/overlays';
import { type Resultado, useEstado, usePrograma } from '../programa/programa';
import { tentar } from '../programa/tentar';
import { OverlayCaixaDiaAnterior } from './caixa-dia-anterior';
import { OverlayFechamentoCaixa } from './fechamento-caixa';
import { OverlayMovimentoCaixa } from './movimento-caixa';
import { OverlayResumoDoDia } from './resumo-do-dia';
import { OverlayResumoFechamento } from './resumo-fechamento';

export function ResumoDiario() {
  const p = usePrograma();
  const { fiscais } = useEstado('fiscais');
  return (
    <OverlayResumoDoDia fiscais={fiscais} onConsultar={p.pdv.caixa.resumoDoDia} onFechar={p.fecharOverlay} />
  );
}

/**
 * Taken from the overlay's own props, so the parameters of the handler below are checked against
 * what the overlay passes.
 */
type Confirmar = Parameters<typeof OverlayMovimentoCaixa>[0]['onConfirmar'];

export function Movimento({ overlay }: { overlay: OverlayDoTipo<'movimento'> }) {
  const p = usePrograma();

  const confirmarMovimentoCaixa: Confirmar = (
    tipo,
    valor,
    motivo,
    observacao,
    imprimir,
    funcionarioId,
    conta,
  ) => {
    // Only a SANGRIA can carry a release id and an employee. The suprimento call drops both, and
    // its arguments stand in another order.
    const registrar = (liberacaoId?: string): Promise<Resposta<LancamentoCaixa>> =>
      tipo === 'SANGRIA'
        ? p.pdv.caixa.sangria(valor, motivo, observacao, liberacaoId, imprimir, funcionarioId, conta)
        : p.pdv.caixa.suprimento(valor, motivo, observacao, imprimir, conta);
    // Runs once without an id and, if the answer asks for a release, again with the id obtained.
    // The closure keeps the typed values, so the retry sends the same movement after the form is
    // gone.
    const concluir = async (liberacaoId?: string): Resultado => {
      const resposta = await registrar(liberacaoId);
      if (resposta.ok) {
        p.fecharSeAberto(overlay);
        const feito = tipo === 'SANGRIA' ? ['Retirada', 'registrada'] : ['Suprimento', 'registrado'];
        const comprovante = imprimir ? ' Comprovante impresso.' : '';
        const vale = funcionarioId ? ' Vale lançado no contas a receber do funcionário.' : '';
        p.avisarNaTela(`${feito[0]} de ${formatarReais(valor)} ${feito[1]}.${comprovante}${vale}`, 'sucesso');
        return null;
      }
      if (!resposta.liberacao) return resposta.erro;
      // The form closes before the release is handled. A refusal of the retry therefore has no
      // form to appear in and goes to avisarNaTela.
      p.fecharOverlay();
      p.tratarLiberacao(resposta, async id => {
        const recusa = await concluir(id);
        if (recusa !== null) p.avisarNaTela(recusa, 'erro');
      });
      return null;
    };
    return tentar(concluir);
  };

  return (
    <OverlayMovimentoCaixa
      tipo={overlay.movimento}
      saldoDinheiroCentavos={overlay.saldo}
      onConfirmar={confirmarMovimentoCaixa}
      onFechar={p.fecharOverlay}
    />
  );
}

export function CaixaDiaAnterior({ overlay }: { overlay: OverlayDoTipo<'caixa-dia-anterior'> }) {
  const p = usePrograma();
  return (
    <OverlayCaixaDiaAnterior
      aviso={overlay.aviso}
      onFecharCaixa={() => void p.executar(p.iniciarFechamento)}
      onDepois={p.fecharOverlay}
    />
  );
}

const erroDe = (resposta: Resposta<unknown>) => (resposta.ok ? null : resposta.erro);

export function ResumoFechamento({ overlay }: { overlay: OverlayDoTipo<'resumo-fechamento'> }) {
  const p = usePrograma();
  const { resumo, fechamento } = overlay;
  const fechar = async () => {
    // The expected amounts are sent as the counted ones, and a missing amount counts as zero:
    // 15000 and null become 15000 and 0.
    const contados = fechamento.finalizadoras.map(({ finalizadoraId, esperadoCentavos }) => ({
      finalizadoraId,
      valorCentavos: esperadoCentavos ?? 0,
    }));
    const recusa = await p.fecharCaixaNaTela(contados, '');
    if (recusa === null) return;
    p.avisarNaTela(recusa, 'erro');
    // A return that the office made since the summary changes what is expected: the same values never close it.
    await p.iniciarFechamento();
  };
  return (
    <OverlayResumoFechamento
      resumo={resumo}
      onImprimir={async () => erroDe(await p.imprimirUmaVez('resumo', p.pdv.caixa.imprimirResumoFechamento))}
      onReimprimirFechamento={async id =>
        erroDe(await p.imprimirUmaVez(`fechamento ${id}`, () => p.pdv.caixa.reimprimirFechamento(id)))
      }
      onFecharCaixa={() =>
        fechamento.asCegas ? p.abrirOverlay({ tipo: 'fechamento', resumo: fechamento }) : p.executar(fechar)
      }
      onCancelar={p.fecharOverlay}
    />
  );
}

/**
 * The blind branch of ResumoFechamento leads here, where the operator's own count goes to
 * fecharCaixaNaTela.
 */
export function Fechamento({ overlay }: { overlay: OverlayDoTipo<'fechamento'> }) {
  const p = usePrograma();
  return (
    <OverlayFechamentoCaixa
      resumo={overlay.resumo}
      onConfirmar={p.fecharCaixaNaTela}
      onFechar={p.fecharOverlay}
    />
  );
}
