/*
 * Shows a PIX charge made through the bank in each of its stages: being created, failed, waiting,
 * paid, or no longer valid. The charge and its state come from useCobrancaPix, and the panel only
 * picks the view and passes clicks on. At the same time it publishes, through a ref owned by the
 * parent, what F8 should do in the present stage. The countdown is kept in a component of its own,
 * so its ticks redraw nothing else.
 */
import { type ReactNode, type RefObject, useEffect, useLayoutEffect, useState } from 'react';
import { formatarReais } from '../../compartilhado/dinheiro';
import { Botao, Faixa } from '../kit';
import { CodigoQr, copiarTexto } from './codigo-qr';
import { confirmacaoDoBanco } from './pix-pago';
import { type CobrancaNaTela, type PropsCobrancaPix, useCobrancaPix } from './use-cobranca-pix';
import './painel-pix.css';

interface PropsPainelPixDinamico extends PropsCobrancaPix {
  /** Leaves the code, whatever becomes of it. */
  aoDesistir: () => void;
  /** The paid charge was refused by the sale, and is offered to it again. */
  aoLancarDeNovo: () => void;
  /** What F8 does now; null while the bank or the customer has the turn. */
  acaoPrincipal: RefObject<(() => void) | null>;
}

export function PainelPixDinamico(props: PropsPainelPixDinamico) {
  // The three props of the panel itself are split off, and the rest goes to the hook untouched.
  const { aoDesistir, aoLancarDeNovo, acaoPrincipal, ...cobrar } = props;
  const { cobranca, criando, verificando, erro, gerar, verificar } = useCobrancaPix(cobrar);

  const pendente = cobranca?.status === 'PENDENTE';
  const paga = cobranca?.status === 'PAGA';
  // Without a charge, or with one that ran out or was cancelled, F8 makes a new code. With a paid
  // one it enters the money instead of charging the customer twice.
  const acao = criando || pendente ? null : paga ? aoLancarDeNovo : gerar;
  // There is no dependency list on purpose: the ref is renewed after each render, before the
  // browser paints, so a key never meets the action of an earlier stage. The cleanup leaves null
  // behind once the panel is gone.
  useLayoutEffect(() => {
    acaoPrincipal.current = acao;
    return () => {
      acaoPrincipal.current = null;
    };
  });

  if (criando) return <Mensagem titulo="Gerando o QR Code no banco..." />;
  if (!cobranca) {
    return (
      <Mensagem titulo="O QR Code não foi gerado">
        <Faixa tom="erro" role="alert">
          {erro}
        </Faixa>
        <div className="pix-botoes">
          <Botao autoFocus onClick={gerar}>
            Tentar de novo
          </Botao>
          <Botao onClick={aoDesistir}>Usar outra forma de pagamento</Botao>
        </div>
      </Mensagem>
    );
  }
  if (paga) {
    return (
      <Mensagem titulo={`Pago: ${formatarReais(cobranca.valorCentavos)}`}>
        <p>{confirmacaoDoBanco(cobranca)}</p>
        <div className="pix-botoes">
          <Botao tecla="F8" onClick={aoLancarDeNovo}>
            Lançar na venda
          </Botao>
        </div>
      </Mensagem>
    );
  }
  // Neither pending nor paid: whatever isn't EXPIRADA is worded as cancelled.
  if (!pendente) {
    const motivo = cobranca.status === 'EXPIRADA' ? 'o tempo acabou' : 'cancelado';
    return (
      <Mensagem titulo={`Este QR não vale mais (${motivo}).`}>
        <p>Gere outro ou receba por outra forma de pagamento.</p>
        <div className="pix-botoes">
          <Botao autoFocus onClick={gerar}>
            Gerar outro QR
          </Botao>
          <Botao onClick={aoDesistir}>Usar outra forma</Botao>
        </div>
      </Mensagem>
    );
  }
  const { brcode } = cobranca;
  return (
    <div className="pix">
      {brcode && <CodigoQr texto={brcode} />}
      <div className="pix-texto">
        <h3>Aguardando pagamento</h3>
        <Contagem key={cobranca.recebidaEm} cobranca={cobranca} />
        <p>
          O cliente aponta a câmera do banco para o código. Quando o dinheiro cair, esta tela muda sozinha:
          não é preciso conferir comprovante.
        </p>
        <div className="pix-botoes">
          <Botao
            baixo
            onClick={() => {
              // Without a code nothing is copied, but the focus still returns to the amount, so
              // the keyboard doesn't stay on the button.
              if (brcode) void copiarTexto(brcode);
              cobrar.voltarAoValor();
            }}
          >
            Copiar o código (copia e cola)
          </Botao>
          <Botao baixo disabled={verificando} onClick={() => verificar(cobranca.id)}>
            {verificando ? 'Verificando...' : 'Verificar agora'}
          </Botao>
          <Botao baixo onClick={aoDesistir}>
            Cancelar e usar outra forma
          </Botao>
        </div>
        {erro && <Faixa tom="alerta">{erro}</Faixa>}
      </div>
    </div>
  );
}

function Mensagem({ titulo, children }: { titulo: string; children?: ReactNode }) {
  return (
    <div className="pix-mensagem">
      <h3>{titulo}</h3>
      {children}
    </div>
  );
}

/** The back office owns the clock: the seconds run from its last answer. */
function Contagem({ cobranca }: { cobranca: CobrancaNaTela }) {
  // Starts at zero for each answer, because the parent uses `recebidaEm` as the key and so mounts
  // a new countdown.
  const [passados, setPassados] = useState(0);
  useEffect(() => {
    // Measured against the clock instead of adding one per tick, so a late timer loses no seconds.
    const contar = () => setPassados(Math.floor((Date.now() - cobranca.recebidaEm) / 1000));
    const intervalo = setInterval(contar, 1000);
    return () => clearInterval(intervalo);
  }, [cobranca.recebidaEm]);
  // With 120 seconds left at the answer and 30.4 passed since, 120 - 30 shows 90. At zero or below
  // the text changes, and the status itself waits for the bank.
  const segundos = cobranca.segundosRestantes - passados;
  return (
    <p className="pix-contagem">{segundos > 0 ? `${segundos}s para o código expirar` : 'expirando...'}</p>
  );
}
