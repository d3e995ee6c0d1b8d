import { type ReactNode, type RefObject, useEffect, useLayoutEffect, useState } from 'react';
import type { EstadoVenda } from '../../compartilhado/api';
import { formatarReais } from '../../compartilhado/dinheiro';
import { Botao, Faixa } from '../kit';
import type { PixPago } from '../programa/estado';
import { CodigoQr, copiarTexto } from './codigo-qr';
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
  const { aoDesistir, aoLancarDeNovo, acaoPrincipal, ...cobrar } = props;
  const { cobranca, criando, verificando, erro, gerar, verificar } = useCobrancaPix(cobrar);

  const pendente = cobranca?.status === 'PENDENTE';
  const paga = cobranca?.status === 'PAGA';
  const acao = criando || pendente ? null : paga ? aoLancarDeNovo : gerar;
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

/** What the bank said about a paid charge; whether the sale took it is told by whoever asked the sale. */
export function confirmacaoDoBanco({ pagadorNome }: PixPago['cobranca']): string {
  return `O banco confirmou.${pagadorNome ? ` Pagador: ${pagadorNome}.` : ''}`;
}

/** Forms that give change take more than what is due. */
export const cabe = ({ entrada }: PixPago, centavos: number): boolean =>
  centavos > 0 && (entrada.valorRecebidoCentavos !== undefined || entrada.valorCentavos <= centavos);

type VendaDoPix = Pick<EstadoVenda, 'restanteCentavos' | 'totalCentavos' | 'pagamentos'>;

/** Other payments can make way for it; what the bank has too would only change places with it. */
export const podeCaber = (pix: PixPago, { totalCentavos, pagamentos }: VendaDoPix): boolean =>
  cabe(
    pix,
    pagamentos.reduce(
      (livre, { cobrancaPixId, valorCentavos }) => livre - (cobrancaPixId ? valorCentavos : 0),
      totalCentavos,
    ),
  );

/** The paid charge that is nearest to getting into the sale. */
export const pixAOferecer = (pixPagos: PixPago[], venda: VendaDoPix): PixPago | undefined =>
  pixPagos.find(pix => cabe(pix, venda.restanteCentavos)) ??
  pixPagos.find(pix => podeCaber(pix, venda)) ??
  pixPagos[0];

/** Of a paid charge that the sale lacks, or is paid without; what else can be done may follow. */
export function avisoDoPixPago(pix: PixPago, venda: VendaDoPix): string {
  const saida = cabe(pix, venda.restanteCentavos)
    ? 'ainda não entrou na venda. F8 lança de novo'
    : podeCaber(pix, venda)
      ? 'está fora da venda. F6 exclui o outro pagamento, depois F8 lança o PIX'
      : 'não cabe na venda. Receba o que faltar, e o responsável devolve o PIX';
  return `O PIX de ${formatarReais(pix.cobranca.valorCentavos)} foi pago e ${saida}`;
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
  const [passados, setPassados] = useState(0);
  useEffect(() => {
    const contar = () => setPassados(Math.floor((Date.now() - cobranca.recebidaEm) / 1000));
    const intervalo = setInterval(contar, 1000);
    return () => clearInterval(intervalo);
  }, [cobranca.recebidaEm]);
  const segundos = cobranca.segundosRestantes - passados;
  return (
    <p className="pix-contagem">{segundos > 0 ? `${segundos}s para o código expirar` : 'expirando...'}</p>
  );
}
