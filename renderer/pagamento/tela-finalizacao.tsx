import { useLayoutEffect, useRef } from 'react';
import type { Finalizadora } from '../../compartilhado/api';
import { lerValorEmCentavos, paraCampoDecimal } from '../../compartilhado/dinheiro';
import { Aviso, Botao, Campo, classes, Dado, Faixa, useTeclas } from '../kit';
import { DetalhesDaForma } from './detalhes-da-forma';
import { ehParcelavel, quantasParcelas } from './formas';
import { GradeDePagamentos } from './grade-de-pagamentos';
import { JanelaTroco } from './janela-troco';
import { linhasDaPrevia, linhasDosPagamentos } from './linhas-da-grade';
import { ListaDeFormas } from './lista-de-formas';
import { PainelPixDinamico } from './painel-pix-dinamico';
import { avisoDoPixPago } from './pix-pago';
import { TotaisDoPagamento } from './totais-do-pagamento';
import { type PropsPagamento, usePagamento } from './use-pagamento';
import './tela-finalizacao.css';

interface PropsTelaFinalizacao extends PropsPagamento {
  intervaloDiasSugerido: number | null;
  prazoPrimeiroVencimentoDias: number;
  prazoIntervaloDias: number;
}

const soDigitos = (texto: string) => texto.replace(/\D/g, '');

export function TelaFinalizacao(props: PropsTelaFinalizacao) {
  const { estado, finalizadoras, pausada, finalizando } = props;
  const acaoDoPix = useRef<(() => void) | null>(null);
  const p = usePagamento(props, acaoDoPix);
  const { digitacao, troco, pixFora } = p;
  const { forma } = digitacao;
  const campoNumero = useRef<HTMLInputElement>(null);
  const campoValor = useRef<HTMLInputElement>(null);
  const campoParcelas = useRef<HTMLInputElement>(null);
  const botaoConfirmar = useRef<HTMLButtonElement>(null);

  const falta = estado.restanteCentavos > 0;
  const parcelavel = forma !== null && ehParcelavel(forma);
  const valorCentavos = Math.max(0, lerValorEmCentavos(digitacao.valor) ?? 0);
  const quantas = Math.min(99, quantasParcelas(digitacao));
  const doNumero = finalizadoras[Number(digitacao.numero) - 1] ?? null;
  const ativa = forma ?? (falta ? doNumero : null);
  const intervaloSugerido = forma?.id === props.formaSugeridaId ? props.intervaloDiasSugerido : null;

  const focar = (campo: HTMLInputElement | null) => {
    campo?.focus();
    campo?.select();
  };
  useLayoutEffect(() => {
    if (pausada || troco || finalizando) return;
    if (forma) focar(campoValor.current);
    else if (falta || digitacao.numeroDigitado) focar(campoNumero.current);
    else botaoConfirmar.current?.focus();
  }, [p.focar, pausada, troco, finalizando, estado.restanteCentavos]);

  const pegarPeloNumero = () => {
    // A cashier who types another form by habit must not confirm the sale with the one that was paid before.
    if (!falta && !digitacao.numeroDigitado) return botaoConfirmar.current?.focus();
    if (digitacao.numero === '') return p.confirmar();
    if (doNumero) return p.pegar(doNumero);
    p.recusar(`Não existe a forma ${digitacao.numero}. Escolha de 1 a ${finalizadoras.length}.`);
    campoNumero.current?.select();
  };
  const parcelar = () => {
    if (p.podeParcelar()) focar(campoParcelas.current);
  };
  const numeroDeFora = (digito: string) => {
    const campo = campoNumero.current!;
    campo.focus();
    // The next digit goes after this one, not over it.
    campo.setSelectionRange(campo.value.length, campo.value.length);
    p.digitarNumero(digito);
  };

  useTeclas(evento => {
    if (evento.ctrlKey || evento.altKey || evento.metaKey || evento.shiftKey) return false;
    const alvo = evento.target instanceof Element ? evento.target : document.body;
    const acao = acaoDaTecla(evento.key, alvo);
    if (!acao) return false;
    if (!evento.repeat && !finalizando) acao();
    return true;
  }, !pausada && !troco);
  const acaoDaTecla = (tecla: string, alvo: Element): (() => void) | undefined => {
    const daTela: Record<string, () => void> = {
      F2: p.pedirCliente,
      F5: p.alterar,
      F6: p.excluir,
      F7: parcelar,
      F8: p.confirmarComF8,
      F9: p.voltar,
      F10: p.finalizar,
      Escape: p.voltar,
    };
    if (daTela[tecla]) return daTela[tecla];
    if (alvo.matches('input, select, textarea')) return undefined;
    if (/^[0-9]$/.test(tecla)) return () => numeroDeFora(tecla);
    if (tecla === 'Delete') return p.excluir;
    // The buttons beside the PIX code are pressed by the Enter that they have the focus for.
    return tecla === 'Enter' && !alvo.closest('.pagamento-detalhes') ? p.confirmar : undefined;
  };

  const linhas = [
    ...linhasDosPagamentos(estado.pagamentos, props),
    ...(parcelavel ? linhasDaPrevia(forma, valorCentavos, quantas, intervaloSugerido, props) : []),
  ];
  const cobranca =
    forma && digitacao.cobrancaCentavos !== null ? (
      <PainelPixDinamico
        valorCentavos={digitacao.cobrancaCentavos}
        vendaLocalId={estado.origemPedidoId}
        descricao={`Venda no ${forma.nome}`}
        aoPagar={paga => p.pixPago(forma, paga)}
        aoDesistir={p.largar}
        voltarAoValor={() => focar(campoValor.current)}
        aoLancarDeNovo={p.lancarPixDeNovo}
        acaoPrincipal={acaoDoPix}
      />
    ) : null;

  return (
    <>
      <div className="pagamento ampliada">
        <div className="pagamento-painel" role="dialog" aria-label="Formas de pagamento">
          <header>
            <h2>Formas de pagamento</h2>
            <p>Cliente: {estado.clienteNome ?? 'Não informado'}</p>
          </header>
          <ListaDeFormas
            finalizadoras={finalizadoras}
            ativa={ativa}
            escolhida={forma !== null}
            onPegar={p.pegar}
          />
          <div className="pagamento-trabalho">
            <div className="pagamento-campos">
              <Campo
                ref={campoNumero}
                rotulo="Nº"
                medida="grande"
                inputMode="numeric"
                data-sem-codigo
                valor={digitacao.numero}
                aoMudar={texto => p.digitarNumero(soDigitos(texto))}
                aoEnter={pegarPeloNumero}
                substituir
              />
              <Dado rotulo="Forma" medida="grande">
                <span className="pagamento-nome">{ativa?.nome}</span>
              </Dado>
              <Campo
                ref={campoValor}
                rotulo="Valor"
                medida="grande"
                direita
                className="pagamento-valor"
                inputMode="decimal"
                disabled={!forma}
                readOnly={digitacao.cobrancaCentavos !== null}
                valor={digitacao.valor}
                aoMudar={valor => p.mudar({ valor })}
                aoEnter={p.confirmar}
              />
              {parcelavel ? (
                <Campo
                  ref={campoParcelas}
                  rotulo={rotuloDasParcelas(forma)}
                  medida="grande"
                  direita
                  inputMode="numeric"
                  maxLength={2}
                  valor={digitacao.parcelas}
                  aoMudar={texto => p.mudar({ parcelas: soDigitos(texto) })}
                  aoEnter={() => focar(campoValor.current)}
                />
              ) : (
                <Dado rotulo="Parcelas" medida="grande" direita>
                  1
                </Dado>
              )}
              <Dado rotulo="Valor da parcela" medida="grande" direita>
                {forma && valorCentavos > 0 && paraCampoDecimal(Math.floor(valorCentavos / quantas))}
              </Dado>
            </div>
            {forma && (
              <DetalhesDaForma
                forma={forma}
                digitacao={digitacao}
                valorCentavos={valorCentavos}
                onMudar={p.mudar}
                onConfirmar={p.confirmar}
                cobranca={cobranca}
              />
            )}
            <GradeDePagamentos
              linhas={linhas}
              semForma={!forma}
              marcadoId={p.marcadoId}
              onMarcar={p.marcar}
            />
            {p.recado && <Aviso aviso={p.recado} />}
            {!p.recado && pixFora && digitacao.cobrancaCentavos === null && (
              <Faixa tom="alerta" role="status">
                {avisoDoPixPago(pixFora, estado)}.
              </Faixa>
            )}
          </div>
          <footer>
            <TotaisDoPagamento
              totalCentavos={estado.totalCentavos}
              recebidoCentavos={estado.pagamentos.reduce(
                (soma, { valorRecebidoCentavos, valorCentavos }) =>
                  soma + (valorRecebidoCentavos ?? valorCentavos),
                0,
              )}
              restanteCentavos={Math.max(0, estado.restanteCentavos)}
              trocoCentavos={estado.trocoCentavos}
            />
            <div className={classes('pagamento-botoes', !forma && !falta && 'quitada')}>
              <Botao semFoco disabled={finalizando} tecla="F2" onClick={p.pedirCliente}>
                Cliente
              </Botao>
              <Botao semFoco disabled={finalizando} tecla="F5" onClick={p.alterar}>
                Alterar
              </Botao>
              <Botao semFoco disabled={finalizando} tecla="F6" onClick={p.excluir}>
                Excluir
              </Botao>
              <Botao semFoco disabled={finalizando} tecla="F7" onClick={parcelar}>
                Parcelar
              </Botao>
              {finalizando ? (
                <Botao tipo="primario" disabled>
                  Finalizando...
                </Botao>
              ) : (
                <Botao
                  ref={botaoConfirmar}
                  tipo="primario"
                  semFoco
                  tecla={forma || falta ? 'F8' : 'F8/F10'}
                  onClick={p.confirmarComF8}
                >
                  {forma || falta ? 'Confirmar' : 'Confirmar venda'}
                </Botao>
              )}
              <Botao semFoco disabled={finalizando} tecla="F9" onClick={p.voltar}>
                Cancelar
              </Botao>
            </div>
          </footer>
        </div>
      </div>
      {troco && (
        <JanelaTroco
          devidoCentavos={troco.devidoCentavos}
          descontoCentavos={estado.descontoTotalCentavos}
          pagoInicialCentavos={troco.pagoCentavos}
          onFinalizar={p.finalizarComTroco}
          onVoltar={p.fecharTroco}
        />
      )}
    </>
  );
}

function rotuloDasParcelas({ tipo, maximoParcelas }: Finalizadora): string {
  return tipo === 'CARTAO_CREDITO' && maximoParcelas ? `Parcelas (até ${maximoParcelas})` : 'Parcelas';
}
