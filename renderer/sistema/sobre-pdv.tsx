/*
 * Shows the installed and available versions and lets the operator check for an update or apply
 * it. The panel starts from the state it is handed, then keeps its own copy, renewed by change
 * notices, by a manual check and after an attempt to apply. Applying takes two steps: a button
 * switches the panel to a confirmation, and the answer there calls onAplicar. The outcome of a
 * check or an attempt is kept in mensagem, apart from the update state.
 */
import { useEffect, useState } from 'react';
import type { EstadoAtualizacao, SituacaoAtualizacao } from '../../compartilhado/api';
import { rotuloCanalAtualizacao, rotuloResultadoAtualizacao } from '../../compartilhado/rotulos';
import { Acoes, Botao, Faixa, Overlay, useSemEnterDobrado } from '../kit';
import { type Resultado, usePrograma } from '../programa/programa';
import { textoDaFalha } from '../programa/tentar';
import './paineis.css';

/**
 * The Record type demands a label for each situacao, so a new one does not compile without its
 * text.
 */
const ROTULO_SITUACAO_ATUALIZACAO: Record<SituacaoAtualizacao, string> = {
  DESLIGADA: 'Desligada (modo desenvolvimento)',
  OCIOSA: 'Aguardando a primeira verificação',
  VERIFICANDO: 'Verificando se existe versão nova...',
  EM_DIA: 'Esta é a versão mais nova',
  BAIXANDO: 'Baixando a versão nova em segundo plano',
  PRONTA: 'Versão nova baixada, esperando o caixa liberar',
  APLICANDO: 'Aplicando agora: o PDV vai fechar e reabrir',
  INDISPONIVEL: 'Não deu para consultar (a venda segue normal)',
};

/**
 * Counted from the start of the log, which is shown in the order it comes.
 */
const LINHAS_DO_LOG = 10;

const dataHoraOuNunca = (instante: string | null) =>
  instante ? new Date(instante).toLocaleString('pt-BR') : 'nunca';

interface PropsSobrePdv {
  /**
   * Just the starting value: later changes of this prop are ignored, and updates arrive through
   * aoMudar.
   */
  estadoInicial: EstadoAtualizacao;
  terminalNome: string;
  numeroCaixa: number;
  /** Opened to apply the update at once. */
  iniciarConfirmando: boolean;
  /**
   * Gives a refusal as text, or null when accepted. Failures must come back as text too, because
   * aplicar has no catch and a rejection would leave its button disabled.
   */
  onAplicar: (forcar: boolean) => Resultado;
  onFechar: () => void;
}

/**
 * The first match wins, from the most to the least pressing. A failed check is told even if an
 * older download is ready, and "ready" comes before "found" because a ready version normally has
 * its number in versaoDisponivel too.
 */
function resultadoDaVerificacao(estado: EstadoAtualizacao): string {
  if (estado.ultimoErro) {
    // The sentence adds its own full stop: "Sem rede." becomes "Sem rede" and does not end in two.
    const motivo = estado.ultimoErro.replace(/\.$/, '');
    return `Não foi possível consultar o servidor de atualização: ${motivo}. O caixa continua vendendo normalmente.`;
  }
  if (estado.prontaParaAplicar) {
    return `Versão ${estado.versaoDisponivel ?? ''} baixada e pronta para aplicar.`;
  }
  if (estado.versaoDisponivel) {
    return `Versão ${estado.versaoDisponivel} encontrada. O download acontece em segundo plano.`;
  }
  return 'Nenhuma versão nova: este caixa já está atualizado.';
}

export function SobrePdv(props: PropsSobrePdv) {
  const { atualizacao } = usePrograma().pdv;
  const [estado, setEstado] = useState(props.estadoInicial);
  const [mensagem, setMensagem] = useState<string | null>(null);
  const [verificando, setVerificando] = useState(false);
  const [aplicando, setAplicando] = useState(false);
  // Opens on the confirmation only if a version is ready. Otherwise the request is dropped and the
  // normal buttons show, even if a download ends later.
  const [confirmando, setConfirmando] = useState(props.iniciarConfirmando && estado.prontaParaAplicar);
  // What aoMudar returns becomes the cleanup of the effect, so it has to be the function that ends
  // the subscription.
  useEffect(() => atualizacao.aoMudar(setEstado), [atualizacao]);
  useSemEnterDobrado(confirmando);

  const verificar = async () => {
    setVerificando(true);
    // Clears the last answer, so that an old result is not read as the new one.
    setMensagem(null);
    try {
      const novo = await atualizacao.verificarAgora();
      // Set from the answer itself, so the data and the message describe the same check.
      setEstado(novo);
      setMensagem(resultadoDaVerificacao(novo));
    } catch (erro) {
      setMensagem(textoDaFalha(erro));
    } finally {
      // Runs after a failure as well, or the button would stay disabled.
      setVerificando(false);
    }
  };

  const aplicar = async () => {
    // Drops a second press while the first is still being answered.
    if (aplicando) return;
    setAplicando(true);
    const recusa = await props.onAplicar(true);
    // A null answer means that the restart is on its way.
    setMensagem(recusa ?? 'Aplicando a atualização. O PDV vai fechar e reabrir sozinho.');
    // Leaves the confirmation in either case; after a refusal the operator has to ask again, with
    // the reason in view.
    setConfirmando(false);
    setAplicando(false);
    // Reads the state again without waiting for it. If that fails, for instance because the
    // program is closing, the last known state stays.
    atualizacao.estado().then(setEstado, () => {});
  };

  const versaoNova = estado.versaoDisponivel ?? 'nova';
  // The two button rows have different keys, so switching between them mounts new buttons and
  // autoFocus works again. With the same key React would reuse the row and could leave the focus
  // where it was.
  return (
    <Overlay titulo="Sobre o PDV" aoFechar={props.onFechar} largura={760}>
      <DadosDaVersao {...props} estado={estado} />
      {estado.situacao === 'BAIXANDO' && (
        <Faixa>
          Baixando a versão {versaoNova}: {estado.progressoPct}% concluído. Você pode continuar vendendo.
        </Faixa>
      )}
      {estado.prontaParaAplicar && (
        <Faixa tom="sucesso">
          Versão {estado.versaoDisponivel} baixada e pronta.{' '}
          {estado.motivoAdiamento
            ? `Ainda não dá para aplicar: ${estado.motivoAdiamento}. Ela entra sozinha quando o caixa estiver livre.`
            : 'O caixa está livre: pode aplicar agora.'}
        </Faixa>
      )}
      {mensagem && <Faixa role="status">{mensagem}</Faixa>}
      {confirmando && (
        <Faixa tom="erro">
          O PDV vai fechar e reabrir para instalar a versão {estado.versaoDisponivel}. Leva menos de um minuto
          e nenhuma venda é perdida. Confirma?
        </Faixa>
      )}
      {estado.log.length > 0 && <LogDeAtualizacao estado={estado} />}
      <p className="painel-rodape">
        Atualização nunca interrompe venda: sem internet ou com o servidor fora do ar, o caixa segue vendendo.
      </p>
      {confirmando ? (
        <Acoes key="confirmar">
          <Botao tipo="primario" largo disabled={aplicando} autoFocus onClick={aplicar}>
            {aplicando ? 'Aplicando...' : 'Sim, atualizar agora'}
          </Botao>
          <Botao onClick={() => setConfirmando(false)}>Não, continuar vendendo</Botao>
        </Acoes>
      ) : (
        <Acoes key="acoes">
          <Botao tipo="primario" largo autoFocus disabled={verificando} onClick={verificar}>
            {verificando ? 'Verificando...' : 'Verificar agora'}
          </Botao>
          {estado.prontaParaAplicar && (
            <Botao onClick={() => setConfirmando(true)}>Aplicar atualização</Botao>
          )}
          <Botao tecla="Esc" onClick={props.onFechar}>
            Fechar
          </Botao>
        </Acoes>
      )}
    </Overlay>
  );
}

type PropsDados = Pick<PropsSobrePdv, 'numeroCaixa' | 'terminalNome'> & { estado: EstadoAtualizacao };

function DadosDaVersao({ estado, numeroCaixa, terminalNome }: PropsDados) {
  // 7 gives "CAIXA 07 | " before the terminal name. 0 stands for a number not known, and nothing
  // is put there.
  const numero = numeroCaixa > 0 ? `CAIXA ${String(numeroCaixa).padStart(2, '0')} | ` : '';
  // Joined to the available version, as in "1.5.0 (baixando: 40%)".
  const baixando = estado.situacao === 'BAIXANDO' ? ` (baixando: ${estado.progressoPct}%)` : '';
  return (
    <dl className="painel-dados">
      <dt>Caixa</dt>
      <dd>
        {numero}
        {terminalNome}
      </dd>
      <dt>Versão instalada (a que está rodando)</dt>
      <dd>{estado.versaoInstalada}</dd>
      <dt>Versão disponível no servidor</dt>
      <dd>
        {estado.versaoDisponivel ?? 'nenhuma mais nova'}
        {baixando}
      </dd>
      <dt>Situação</dt>
      <dd>{ROTULO_SITUACAO_ATUALIZACAO[estado.situacao]}</dd>
      <dt>Última verificação</dt>
      <dd>{dataHoraOuNunca(estado.ultimaVerificacaoEm)}</dd>
      <dt>Canal de atualização</dt>
      <dd>{rotuloCanalAtualizacao(estado.canal)}</dd>
      <dt>Endereço consultado</dt>
      <dd>{estado.feed || 'não configurado'}</dd>
    </dl>
  );
}

/**
 * An entry without a found version shows "-", and its detail follows the result in brackets when
 * there is one.
 */
function LogDeAtualizacao({ estado }: { estado: EstadoAtualizacao }) {
  return (
    <table className="tabela painel-tabela">
      <thead>
        <tr>
          <th>Quando</th>
          <th>Instalada</th>
          <th>Encontrada</th>
          <th>Resultado</th>
        </tr>
      </thead>
      <tbody>
        {estado.log.slice(0, LINHAS_DO_LOG).map((linha, i) => (
          <tr key={i}>
            <td className="quieto">{dataHoraOuNunca(linha.registradoEm)}</td>
            <td>{linha.versaoInstalada}</td>
            <td>{linha.versaoEncontrada ?? '-'}</td>
            <td>
              {rotuloResultadoAtualizacao(linha.resultado)}
              {linha.detalhe && ` (${linha.detalhe})`}
            </td>
          </tr>
        ))}
      </tbody>
    </table>
  );
}
