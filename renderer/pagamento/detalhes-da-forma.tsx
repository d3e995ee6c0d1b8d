/*
 * Shows what a payment form needs besides its value: card data or a PIX code, under a button that
 * hides and shows them. No typed data is kept here: the fields come from digitacao, and each edit
 * goes up through onMudar as a partial change for the parent to merge. DetalhesDaForma chooses
 * between the two, and CodigoPix then separates a fixed account from a charge made at the bank.
 */
import { type ReactNode, useRef } from 'react';
import type { Finalizadora } from '../../compartilhado/api';
import { BANDEIRAS, ehCartao } from '../../compartilhado/cartoes';
import { Botao, Campo, Faixa, Selecao, Tecla } from '../kit';
import { type Digitacao, ehPixDinamico, temQr } from './formas';
import { PainelPixEstatico } from './painel-pix-estatico';

const OPCOES_DE_BANDEIRA = BANDEIRAS.map(bandeira => ({ valor: bandeira, texto: bandeira }));
/**
 * Removes inner spaces too, so a pasted '004 519' becomes '004519'. A field with nothing but
 * spaces ends up empty and counts as missing.
 */
const semEspacos = (texto: string) => texto.replace(/\s/g, '');

interface PropsDetalhesDaForma {
  forma: Finalizadora;
  digitacao: Digitacao;
  valorCentavos: number;
  onMudar: (parte: Partial<Digitacao>) => void;
  onConfirmar: () => void;
  /** The charge at the bank, while one is under way. */
  cobranca: ReactNode;
}

/** Card data or the PIX code of the chosen form; other forms have none. */
export function DetalhesDaForma(props: PropsDetalhesDaForma) {
  const { forma, digitacao, onMudar } = props;
  const cartao = ehCartao(forma.tipo);
  // Past this line, a form that is not a card is sure to have a QR. The label below and CodigoPix
  // rely on that.
  if (!cartao && !temQr(forma)) return null;
  const { mostrarDetalhes } = digitacao;
  // The caller must pass null when there is no charge. undefined is a valid ReactNode too, but
  // here it would count as a charge and lock the button.
  const noBanco = props.cobranca !== null;
  const oQue = cartao ? 'dados do cartão' : 'QR do PIX';
  return (
    <section className="pagamento-detalhes">
      {mostrarDetalhes && (cartao ? <DadosDoCartao {...props} /> : <CodigoPix {...props} />)}
      <Botao
        baixo
        semFoco
        className="pagamento-alternar"
        disabled={noBanco}
        onClick={() => onMudar({ mostrarDetalhes: !mostrarDetalhes })}
      >
        {noBanco ? 'QR do PIX no banco' : `${mostrarDetalhes ? 'Ocultar' : 'Mostrar'} ${oQue}`}
      </Botao>
    </section>
  );
}

function DadosDoCartao({ forma, digitacao, onMudar, onConfirmar }: PropsDetalhesDaForma) {
  const campoAutorizacao = useRef<HTMLInputElement>(null);
  const { nsu, autorizacao } = digitacao;
  // Enter in the NSU field moves on to the authorization only when that is the one thing missing.
  // With the NSU missing as well, or with nothing missing, it calls onConfirmar and leaves the
  // verdict to the parent.
  const faltaNsu = forma.exigeNsu && nsu === '';
  const faltaAutorizacao = forma.exigeAutorizacao && autorizacao === '';
  return (
    <div className="pagamento-cartao">
      <Selecao
        rotulo="Bandeira"
        medida="denso"
        valor={digitacao.bandeira}
        opcoes={OPCOES_DE_BANDEIRA}
        aoMudar={bandeira => onMudar({ bandeira })}
      />
      <Campo
        rotulo={forma.exigeNsu ? 'NSU (obrigatório)' : 'NSU (opcional)'}
        medida="denso"
        inputMode="numeric"
        valor={nsu}
        aoMudar={texto => onMudar({ nsu: semEspacos(texto) })}
        aoEnter={() => (faltaAutorizacao && !faltaNsu ? campoAutorizacao.current?.focus() : onConfirmar())}
      />
      <Campo
        ref={campoAutorizacao}
        rotulo={forma.exigeAutorizacao ? 'Autorização (obrigatória)' : 'Autorização (opcional)'}
        medida="denso"
        valor={autorizacao}
        aoMudar={texto => onMudar({ autorizacao: semEspacos(texto) })}
        aoEnter={onConfirmar}
      />
    </div>
  );
}

function CodigoPix({ forma, valorCentavos, cobranca }: PropsDetalhesDaForma) {
  // The assertion holds because temQr has let this form through: a PIX form that is not dynamic
  // gets here only with its pix filled in.
  if (!ehPixDinamico(forma)) return <PainelPixEstatico conta={forma.pix!} valorCentavos={valorCentavos} />;
  return (
    cobranca ?? (
      <Faixa tom="informacao">
        Aperte <Tecla>F8</Tecla> ou <Tecla>Enter</Tecla> para gerar o QR no banco.
      </Faixa>
    )
  );
}
