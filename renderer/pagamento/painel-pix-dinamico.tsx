import { type ReactNode, type RefObject, useEffect, useLayoutEffect, useRef, useState } from 'react';
import type { CobrancaPix, Resposta } from '../../compartilhado/api';
import { formatarReais } from '../../compartilhado/dinheiro';
import { Botao, Faixa } from '../kit';
import { usePrograma } from '../programa/programa';
import { textoDaFalha } from '../programa/tentar';
import { CodigoQr, copiarTexto } from './codigo-qr';
import './painel-pix.css';

const INTERVALO_CONSULTA_MS = 2000;

interface PropsPainelPixDinamico {
  valorCentavos: number;
  vendaLocalId: string | null;
  descricao: string;
  /**
   * Once per charge, even when the bank's answer comes after the panel has gone: the money is there. False
   * when no sale can take it any more.
   */
  aoPagar: (cobranca: CobrancaPix) => boolean;
  aoDesistir: () => void;
  /** The button that asked for another code goes away with the keyboard's focus. */
  aoGerar: () => void;
  /** The paid charge was refused by the sale, and is offered to it again. */
  aoLancarDeNovo: () => void;
  /** What F8 does now; null while the bank or the customer has the turn. */
  acaoPrincipal: RefObject<(() => void) | null>;
}

interface CobrancaNaTela extends CobrancaPix {
  recebidaEm: number;
}

const responder = (chamada: Promise<Resposta<CobrancaPix>>): Promise<Resposta<CobrancaPix>> =>
  chamada.catch(erro => ({ ok: false, erro: textoDaFalha(erro) }));

export function PainelPixDinamico(props: PropsPainelPixDinamico) {
  const { valorCentavos, vendaLocalId, descricao, aoPagar, aoDesistir, acaoPrincipal } = props;
  const { pdv, avisarNaTela } = usePrograma();
  const { pixDinamico } = pdv;
  const [cobranca, setCobranca] = useState<CobrancaNaTela | null>(null);
  const [criando, setCriando] = useState(true);
  const [verificando, setVerificando] = useState(false);
  const [erro, setErro] = useState<string | null>(null);
  const avisada = useRef<string | null>(null);

  const receber = (resposta: Resposta<CobrancaPix>, nova = false) => {
    if (!resposta.ok) return setErro(resposta.erro);
    const { dados } = resposta;
    setErro(dados.erro);
    setCobranca(atual => {
      // An answer that was under way when the charge was decided, or replaced, is old.
      const velha = !nova && (atual?.id !== dados.id || atual.status !== 'PENDENTE');
      return velha ? atual : { ...dados, recebidaEm: Date.now() };
    });
    if (dados.status !== 'PAGA' || avisada.current === dados.id) return;
    avisada.current = dados.id;
    if (aoPagar(dados)) return;
    const valor = formatarReais(dados.valorCentavos);
    avisarNaTela(`O PIX de ${valor} foi pago depois de largado e ficou fora da venda.`, 'alerta');
  };

  const criar = async () => {
    props.aoGerar();
    setErro(null);
    setCobranca(null);
    setCriando(true);
    const resposta = await responder(pixDinamico.criar({ valorCentavos, descricao, vendaLocalId }));
    setCriando(false);
    receber(resposta, true);
  };
  const criarUmaVez = useRef(false);
  useEffect(() => {
    if (criarUmaVez.current) return;
    criarUmaVez.current = true;
    void criar();
  });

  const pendente = cobranca?.status === 'PENDENTE' ? cobranca.id : null;
  const consultar = async (id: string, forcar?: true) => {
    receber(await responder(pixDinamico.consultar(id, forcar)));
  };
  const verificar = async (id: string) => {
    setVerificando(true);
    await consultar(id, true);
    setVerificando(false);
  };
  const ultimaConsulta = useRef(consultar);
  useLayoutEffect(() => {
    ultimaConsulta.current = consultar;
  });
  useEffect(() => {
    if (!pendente) return;
    let esperando = false;
    const intervalo = setInterval(async () => {
      // Over a slow network the questions must not pile up.
      if (esperando) return;
      esperando = true;
      await ultimaConsulta.current(pendente);
      esperando = false;
    }, INTERVALO_CONSULTA_MS);
    return () => clearInterval(intervalo);
  }, [pendente]);

  const paga = cobranca?.status === 'PAGA';
  const acao = criando || pendente ? null : paga ? props.aoLancarDeNovo : criar;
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
          <Botao autoFocus onClick={criar}>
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
          <Botao tecla="F8" onClick={props.aoLancarDeNovo}>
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
          <Botao autoFocus onClick={criar}>
            Gerar outro QR
          </Botao>
          <Botao onClick={aoDesistir}>Usar outra forma</Botao>
        </div>
      </Mensagem>
    );
  }
  const { brcode } = cobranca;
  const cancelar = async () => {
    aoDesistir();
    const resposta = await pixDinamico.cancelar(cobranca.id).catch(() => null);
    // The customer has just paid: the money goes into the sale after all.
    if (resposta?.ok === false) await consultar(cobranca.id);
  };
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
          <Botao baixo onClick={() => brcode && copiarTexto(brcode)}>
            Copiar o código (copia e cola)
          </Botao>
          <Botao baixo disabled={verificando} onClick={() => verificar(cobranca.id)}>
            {verificando ? 'Verificando...' : 'Verificar agora'}
          </Botao>
          <Botao baixo onClick={cancelar}>
            Cancelar e usar outra forma
          </Botao>
        </div>
        {erro && <Faixa tom="alerta">{erro}</Faixa>}
      </div>
    </div>
  );
}

/** What the bank said about a paid charge; whether the sale took it is told by whoever asked the sale. */
export function confirmacaoDoBanco({ pagadorNome }: CobrancaPix): string {
  return `O banco confirmou.${pagadorNome ? ` Pagador: ${pagadorNome}.` : ''}`;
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
