/*
 * Holds the three dialogs of the notes screen: the detail with its history, the cancellation with
 * its reason, and the confirmation before sending. They receive the note or the count as props and
 * hand the decision back through callbacks, without calling the backend themselves. Only the
 * cancellation keeps state, the text of the reason. The busy flag from the parent disables the
 * button that would start the work a second time.
 */
import { useState } from 'react';
import type { NotaUi } from '../../compartilhado/api';
import { formatarReais } from '../../compartilhado/dinheiro';
import { formatarNumeroNfce, formatarSerieNfce } from '../../compartilhado/fiscal/apresentacao';
import { horaCurta } from '../../compartilhado/tempo';
import { Acoes, AreaDeTexto, Botao, BotaoDePerigo, Faixa, Overlay, Tecla, useSemEnterDobrado } from '../kit';
import { TextoDaValidacao } from './nota-escolhida';
import { descreverNota, ehOffline, explicarRejeicao, ROTULO_STATUS_NFCE_TELA, tomDaFaixa } from './textos';
import type { DetalheDaNota } from './use-notas';

/**
 * Compared with the trimmed length, so fifteen spaces count as zero. The field's label spells out
 * the same number and has to change with it.
 */
const MENOR_MOTIVO = 15;
/**
 * Limits the raw text in the field, while the counter shows the trimmed length: ten letters and
 * two trailing spaces show as 10/255.
 */
const MAIOR_MOTIVO = 255;

export function DetalheEHistorico({
  detalhe: { nota, eventos },
  aoFechar,
}: {
  detalhe: DetalheDaNota;
  aoFechar: () => void;
}) {
  // Without an explanation the banner shows the status alone.
  const rejeicao = explicarRejeicao(nota);
  // Missing values get a dash or a phrase, so the table has the same five rows for any note. The
  // labels also serve as React keys and must stay different from each other.
  const dados = [
    ['Chave de acesso', nota.chaveAcesso ?? 'ainda não gerada'],
    ['Valor', formatarReais(nota.valorCentavos)],
    ['Emissão', `${horaCurta(nota.emitidaEm) ?? '-'}${ehOffline(nota) ? ' (contingência)' : ''}`],
    ['Protocolo', nota.protocolo ?? '-'],
    ['Enviada para a retaguarda', nota.sincronizada ? 'sim' : 'ainda não'],
  ];
  // Events are drawn in the order received, with their position as key because no id is used here.
  // Empty parts are dropped before joining, so a message without a code has no stray space in
  // front.
  return (
    <Overlay
      titulo={`NFC-e ${formatarNumeroNfce(nota.numero)} série ${formatarSerieNfce(nota.serie)}`}
      aoFechar={aoFechar}
      largura={760}
      acaoCabecalho={<Tecla>Esc</Tecla>}
    >
      <Faixa tom={tomDaFaixa(nota)} className="notas-situacao">
        <strong>{ROTULO_STATUS_NFCE_TELA[nota.status]}</strong>
        {rejeicao && <TextoDaValidacao {...rejeicao} />}
      </Faixa>
      <table className="tabela notas-detalhe">
        <tbody>
          {dados.map(([rotulo, valor]) => (
            <tr key={rotulo}>
              <th>{rotulo}</th>
              <td className="forte">{valor}</td>
            </tr>
          ))}
        </tbody>
      </table>
      <h3 className="notas-historico">Histórico</h3>
      <table className="tabela notas-detalhe">
        <tbody>
          {eventos.map((evento, i) => (
            <tr key={i}>
              <td className="quieto">{horaCurta(evento.criadoEm) ?? '-'}</td>
              <td>{evento.tipo}</td>
              <td>{[evento.codigoSefaz, evento.mensagem].filter(Boolean).join(' ')}</td>
            </tr>
          ))}
        </tbody>
      </table>
    </Overlay>
  );
}

interface PropsCancelarNota {
  nota: NotaUi;
  ocupado: boolean;
  /**
   * Receives the reason already trimmed and at least fifteen characters long, since the button
   * stays disabled below that.
   */
  aoCancelar: (motivo: string) => void;
  aoFechar: () => void;
}

export function CancelarNota({ nota, ocupado, aoCancelar, aoFechar }: PropsCancelarNota) {
  const [motivo, setMotivo] = useState('');
  // Worked out on each render from the text, so the counter, the minimum and the reason sent all
  // ignore outer spaces alike.
  const tamanho = motivo.trim().length;
  return (
    <Overlay titulo={`Cancelar a NFC-e ${formatarNumeroNfce(nota.numero)}`} aoFechar={aoFechar} largura={620}>
      <Faixa>{descreverNota(nota)} O cancelamento é enviado à SEFAZ e não tem volta.</Faixa>
      <div className="notas-motivo">
        <AreaDeTexto
          rotulo="Motivo do cancelamento (mínimo 15 letras, é o que fica registrado na SEFAZ)"
          rows={3}
          maxLength={MAIOR_MOTIVO}
          autoFocus
          valor={motivo}
          aoMudar={setMotivo}
        />
        <small>
          {tamanho}/{MAIOR_MOTIVO}
        </small>
      </div>
      <Acoes>
        <BotaoDePerigo
          largo
          disabled={ocupado || tamanho < MENOR_MOTIVO}
          onClick={() => aoCancelar(motivo.trim())}
        >
          Cancelar a nota
        </BotaoDePerigo>
        <Botao tecla="Esc" onClick={aoFechar}>
          Voltar
        </Botao>
      </Acoes>
    </Overlay>
  );
}

interface PropsConfirmarTransmissao {
  /**
   * Changes the wording only. The confirm callback takes no arguments, so the parent must know
   * which notes go out.
   */
  quais: 'TODAS' | 'SELECIONADAS';
  /**
   * Shown in the question and again on the button. It is not checked here, so zero would be shown
   * as it is.
   */
  quantas: number;
  ocupado: boolean;
  aoConfirmar: () => void;
  aoFechar: () => void;
}

export function ConfirmarTransmissao(props: PropsConfirmarTransmissao) {
  const { quais, quantas, aoFechar } = props;
  useSemEnterDobrado();
  const tipo = quais === 'TODAS' ? 'pendente(s)' : 'selecionada(s)';
  return (
    <Overlay titulo="Confirmar Transmissão Fiscal" aoFechar={aoFechar} largura={540}>
      <Faixa tom="alerta">
        Confirma a transmissão imediata de {quantas} nota(s) fiscal(is) {tipo} para a SEFAZ?
      </Faixa>
      <p>Esta operação realiza emissão fiscal real na SEFAZ. Verifique a conexão antes de prosseguir.</p>
      <Acoes>
        <Botao tipo="primario" largo disabled={props.ocupado} onClick={props.aoConfirmar}>
          Confirmar transmissão ({quantas})
        </Botao>
        <Botao tecla="Esc" onClick={aoFechar}>
          Cancelar
        </Botao>
      </Acoes>
    </Overlay>
  );
}
