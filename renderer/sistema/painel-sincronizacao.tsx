/*
 * Shows how the till's exchange with the back office is going: the link, the queue, the next
 * attempt, warnings, pending records and the latest log entries. The panel holds no state; all of
 * it is derived from status and ocupado at each render, so it is as fresh as the status it is
 * given. Its buttons just call back to the owner, which runs the sync and passes new props.
 */
import type { StatusSincronizacao } from '../../compartilhado/api';
import {
  rotuloDirecaoSync,
  rotuloEntidadeSync,
  rotuloSituacaoIdentidadeSync,
  rotuloTipoEvento,
} from '../../compartilhado/rotulos';
import { daquiA, desdeQuando, horaCurta } from '../../compartilhado/tempo';
import { Acoes, Botao, Faixa, Overlay } from '../kit';
import './paineis.css';

/**
 * The table takes this many from the start of the log and does not sort, so the log must come
 * newest first for the latest ones to show.
 */
const LINHAS_DO_LOG = 12;

interface PropsPainelSincronizacao {
  /**
   * The texts in avisosEtapas and the tipo values in pendentes serve as React keys, so each must
   * be unique within its list.
   */
  status: StatusSincronizacao;
  /** A sync asked from the window is running. */
  ocupado: boolean;
  /**
   * The button is disabled by ocupado alone. A sync that started by itself, seen in
   * status.emAndamento, changes the next attempt text but leaves the button enabled.
   */
  onSincronizar: () => void;
  /** Given while another pairing is what helps, and no sale is open. */
  onParear?: () => void;
  onFechar: () => void;
}

/**
 * The order of the tests matters: a running sync hides any planned time, and switched-off sending
 * hides a time that may still be in the status.
 */
function proximaTentativa(status: StatusSincronizacao, ocupado: boolean): string {
  if (ocupado || status.emAndamento) return 'sincronizando agora';
  if (!status.automatica) return 'envio automático desligado nesta execução';
  // Without a planned time there is nothing to count down to, and the text says that the next
  // record to send will start the attempt.
  const hora = horaCurta(status.proximaTentativaEm);
  return hora ? `${hora} (${daquiA(status.proximaTentativaEm)})` : 'assim que houver o que enviar';
}

export function PainelSincronizacao(props: PropsPainelSincronizacao) {
  const { status, ocupado, onSincronizar, onParear, onFechar } = props;
  // The row of failures appears from the first one on. Its wait is intervaloAtualMs rounded to
  // whole seconds and never below 1: 60000 gives 60s, and 400 would round to 0 but shows 1s.
  const { ultimoSucessoEm, totalPendentes, falhasSeguidas } = status;
  // Empty when there has been no success, and the row then says so instead of printing an age.
  const ultimoSucesso = horaCurta(ultimoSucessoEm);
  return (
    <Overlay titulo="Sincronização" aoFechar={onFechar} largura={720}>
      <EstadoDaLigacao status={status} />
      <dl className="painel-dados">
        <dt>Última sincronização com sucesso</dt>
        <dd>
          {ultimoSucesso
            ? `${ultimoSucesso} (${desdeQuando(ultimoSucessoEm)})`
            : 'nenhuma desde que o caixa abriu'}
        </dd>
        <dt>Esperando na fila</dt>
        <dd>{totalPendentes === 0 ? 'nada' : `${totalPendentes} registro(s)`}</dd>
        <dt>Próxima tentativa automática</dt>
        <dd>{proximaTentativa(status, ocupado)}</dd>
        {falhasSeguidas > 0 && (
          <>
            <dt>Tentativas seguidas sem sucesso</dt>
            <dd>
              {falhasSeguidas}, esperando {Math.max(1, Math.round(status.intervaloAtualMs / 1000))}s entre
              elas
            </dd>
          </>
        )}
      </dl>
      {status.catalogoAdiado && (
        <Faixa>
          Há venda em andamento: as vendas e os movimentos continuam subindo, e o catálogo novo entra assim
          que esta venda terminar (preço não muda no meio do atendimento).
        </Faixa>
      )}
      {status.avisoRelogio && <Faixa tom="alerta">{status.avisoRelogio}</Faixa>}
      {status.avisosEtapas.map(aviso => (
        <Faixa key={aviso} tom="alerta">
          {aviso}
        </Faixa>
      ))}
      {status.situacaoIdentidade !== 'OK' && (
        <Faixa tom="alerta">
          {rotuloSituacaoIdentidadeSync(status.situacaoIdentidade)}
          {status.avisoIdentidade && <small className="painel-abaixo">{status.avisoIdentidade}</small>}
        </Faixa>
      )}
      <table className="tabela painel-tabela">
        <thead>
          <tr>
            <th>Pendências por tipo</th>
            <th className="direita">Quantidade</th>
          </tr>
        </thead>
        <tbody>
          {status.pendentes.map(({ tipo, quantidade }) => (
            <tr key={tipo}>
              <td>{rotuloTipoEvento(tipo)}</td>
              <td className="direita forte">{quantidade}</td>
            </tr>
          ))}
          {status.pendentes.length === 0 && (
            <tr>
              <td colSpan={2} className="quieto">
                Nada pendente.
              </td>
            </tr>
          )}
        </tbody>
      </table>
      <p className="painel-rodape">
        <span>Última subida: {horaCurta(status.ultimaSubidaEm) ?? 'nunca'}</span>
        <span>Última descida: {horaCurta(status.ultimaDescidaEm) ?? 'nunca'}</span>
      </p>
      {status.log.length > 0 && <LogDeSincronizacao status={status} />}
      <Acoes>
        <Botao tipo="primario" largo disabled={ocupado} onClick={onSincronizar}>
          {ocupado ? 'Sincronizando...' : 'Sincronizar agora'}
        </Botao>
        {onParear && <Botao onClick={onParear}>Parear de novo</Botao>}
        <Botao tecla="Esc" onClick={onFechar}>
          Fechar
        </Botao>
      </Acoes>
    </Overlay>
  );
}

/**
 * A worrying delay comes before the online flag: the till may reach the back office at this moment
 * and still have sales that did not arrive, so the alert must not be replaced by the green banner.
 */
function EstadoDaLigacao({ status }: { status: StatusSincronizacao }) {
  // With a null ultimoSucessoEm the alert falls back to "desde que ele abriu" in place of an age.
  const { atrasoPreocupante, online, ultimoSucessoEm, urlRetaguarda } = status;
  return (
    <Faixa tom={atrasoPreocupante ? 'alerta' : online ? 'sucesso' : 'neutro'}>
      {atrasoPreocupante
        ? `O escritório não recebe as vendas deste caixa ${desdeQuando(ultimoSucessoEm) ?? 'desde que ele abriu'}. O caixa continua vendendo e nada foi perdido, mas avise o responsável pela loja.`
        : online
          ? 'Retaguarda alcançável.'
          : 'Offline. O caixa opera normalmente e a fila sobe quando a retaguarda responder.'}
      <small className="painel-abaixo">Rota configurada: {urlRetaguarda}</small>
    </Faixa>
  );
}

/**
 * Rendered just when the log has entries. The colour follows sucesso, while the text prefers
 * detalheErro: a failed row without a reason, null or empty, reads "falha", and a good one reads
 * "ok". Rows are keyed by position, as nothing in an entry is sure to be unique.
 */
function LogDeSincronizacao({ status }: { status: StatusSincronizacao }) {
  return (
    <table className="tabela painel-tabela">
      <thead>
        <tr>
          <th>Quando</th>
          <th>Direção</th>
          <th>Entidade</th>
          <th className="direita">Qtd</th>
          <th>Resultado</th>
        </tr>
      </thead>
      <tbody>
        {status.log.slice(0, LINHAS_DO_LOG).map((linha, i) => (
          <tr key={i}>
            <td className="quieto">{horaCurta(linha.executadaEm)}</td>
            <td className="inteira">{rotuloDirecaoSync(linha.direcao)}</td>
            <td className="inteira">{rotuloEntidadeSync(linha.entidade)}</td>
            <td className="direita">{linha.quantidade}</td>
            <td className={linha.sucesso ? 'positivo' : 'negativo'}>
              {linha.detalheErro || (linha.sucesso ? 'ok' : 'falha')}
            </td>
          </tr>
        ))}
      </tbody>
    </table>
  );
}
