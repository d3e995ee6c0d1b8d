/*
 * Shows the side panel for the chosen note: its data, what is known of it at SEFAZ, and the
 * buttons for detail, reprint and cancellation. The panel stays in place when no note is chosen,
 * with the text helpers supplying what to show for null, and only the buttons go away. It also
 * supplies the validation text that the detail dialog reuses.
 */
import type { NotaUi } from '../../compartilhado/api';
import { formatarReais } from '../../compartilhado/dinheiro';
import { formatarNumeroNfce, formatarSerieNfce } from '../../compartilhado/fiscal/apresentacao';
import { dataHoraCurta } from '../../compartilhado/tempo';
import { Botao, BotaoDePerigo, Faixa, Icone } from '../kit';
import {
  type Explicacao,
  rotuloClienteNfceTela,
  statusNaSefaz,
  tipoDeContingencia,
  ultimaVerificacao,
  validacaoNaSefaz,
} from './textos';

interface PropsNotaEscolhida {
  nota: NotaUi | null;
  /**
   * Passed along with the note to work out the last verification; it may be absent.
   */
  ultimoEventoEm?: string;
  aoAbrirDetalhe: (nota: NotaUi) => void;
  aoReimprimir: (nota: NotaUi) => void;
  /**
   * Reached only from an authorised note, as the button is not drawn for any other status.
   */
  aoCancelar: (nota: NotaUi) => void;
}

export function NotaEscolhida(props: PropsNotaEscolhida) {
  const { nota } = props;
  // The helper is called for null too. The tone goes to the banner and the rest to the text inside
  // it, so both come from one answer and can't disagree.
  const { tom, ...explicacao } = validacaoNaSefaz(nota);
  // Each field copes with a missing note by itself, which keeps the layout still as the choice
  // comes and goes. The value needs its own check, since it reads a property of the note directly.
  return (
    <aside className="notas-escolhida">
      <div>
        <h3>
          Detalhes da NFC-e Selecionada <Icone nome="qr" />
        </h3>
        <dl className="notas-dados">
          <div className="numero">
            <dt>Número da NFC-e</dt>
            <dd>{formatarNumeroNfce(nota?.numero)}</dd>
          </div>
          <div>
            <dt>Série</dt>
            <dd>{formatarSerieNfce(nota?.serie)}</dd>
          </div>
          <div>
            <dt>Valor Total</dt>
            <dd>{nota ? formatarReais(nota.valorCentavos) : '-'}</dd>
          </div>
          <div className="emissao">
            <dt>Data e Hora de Emissão</dt>
            <dd>{dataHoraCurta(nota?.emitidaEm)}</dd>
          </div>
          <div>
            <dt>Tipo de Contingência</dt>
            <dd>{tipoDeContingencia(nota)}</dd>
          </div>
          <div className="cliente">
            <dt>Cliente</dt>
            <dd>{rotuloClienteNfceTela(nota)}</dd>
          </div>
        </dl>
        <h3>Validação na SEFAZ</h3>
        <p>
          Status da SEFAZ: <strong>{statusNaSefaz(nota)}</strong>
        </p>
        <p>
          Última Verificação: <strong>{ultimaVerificacao(nota, props.ultimoEventoEm)}</strong>
        </p>
        <Faixa tom={tom}>
          <TextoDaValidacao {...explicacao} />
        </Faixa>
      </div>
      {nota && (
        <footer>
          {nota.status === 'AUTORIZADA' && (
            <BotaoDePerigo onClick={() => props.aoCancelar(nota)}>Cancelar NFC-e</BotaoDePerigo>
          )}
          <Botao onClick={() => props.aoAbrirDetalhe(nota)}>Detalhe e Histórico</Botao>
          <Botao onClick={() => props.aoReimprimir(nota)}>Reimprimir</Botao>
        </footer>
      )}
    </aside>
  );
}

/**
 * The advice and the official message are left out when empty, so no blank element is drawn. It
 * returns a fragment, and the caller supplies the box and its tone.
 */
export function TextoDaValidacao({ texto, oQueFazer, oficial }: Explicacao) {
  return (
    <>
      <p>{texto}</p>
      {oQueFazer && <strong>{oQueFazer}</strong>}
      {oficial && <small>{oficial}</small>}
    </>
  );
}
