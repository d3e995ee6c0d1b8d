/*
 * Holds the state of the form where a quote's payment is split into lines. The operator picks a
 * form by number, pedirValor opens the value with what is left, adicionar turns it into a line,
 * and confirmar hands the lines over once they add up to the total. The remaining amount and the
 * typed line are worked out again on each render, so they can't drift from the lines. While the
 * answer to a confirmation is awaited, the methods that change the lines or the form by position
 * do nothing.
 */
import { useLayoutEffect, useRef, useState } from 'react';
import type { Finalizadora, FormaPagamentoOrcamento, LinhaFormaOrcamento } from '../../compartilhado/api';
import { formatarReais, lerValorEmCentavos, paraCampoDecimal } from '../../compartilhado/dinheiro';
import { diaLocal, INTERVALO_PADRAO_DIAS } from '../../compartilhado/prazo-fixo';
import { ehParcelavel, pedeCliente, temPrazoFixo } from '../pagamento/formas';
import { type PrazosDaLoja, prever } from '../pagamento/linhas-da-grade';
import type { Resultado } from '../programa/programa';

export interface PropsFormasDoDav extends PrazosDaLoja {
  finalizadoras: Finalizadora[];
  formaAtual: FormaPagamentoOrcamento | null;
  totalCentavos: number;
  clienteNome: string | null;
  /**
   * Gives null when the lines were accepted, or the text of the refusal to show.
   */
  onEscolher: (linhas: LinhaFormaOrcamento[]) => Resultado;
}

export type CampoDasFormas = 'numero' | 'valor' | 'parcelas' | 'grade' | 'confirmar';

/**
 * Also turns away NaN, which is what Number makes of letters typed as a count; an empty text
 * becomes 0.
 */
const inteiroEntre = (valor: number, minimo: number, maximo: number) =>
  Number.isInteger(valor) && valor >= minimo && valor <= maximo;

const somar = (linhas: LinhaFormaOrcamento[]) =>
  linhas.reduce((soma, { valorCentavos }) => soma + valorCentavos, 0);

/** How a quote will be paid: lines that add up to its total, typed one at a time. */
export function useFormasDoDav(props: PropsFormasDoDav) {
  const { finalizadoras, formaAtual, totalCentavos, clienteNome } = props;
  const [marcada, setMarcada] = useState(() =>
    Math.max(
      0,
      finalizadoras.findIndex(({ id }) => id === formaAtual?.finalizadoraId),
    ),
  );
  const [numero, setNumero] = useState(String(marcada + 1));
  const [linhas, setLinhas] = useState(formaAtual?.pagamentos ?? []);
  const [linhaMarcada, setLinhaMarcada] = useState(0);
  /** The value being typed is for a new line, or takes the place of this one. */
  const [digitando, setDigitando] = useState<{ troca: number | null } | null>(null);
  const [valor, setValor] = useState('');
  const [parcelas, setParcelas] = useState('1');
  const [erro, setErro] = useState<string | null>(null);
  const [conferindo, setConferindo] = useState(false);
  // Doubles conferindo because state changes only with the next render, and a second Enter before
  // that would confirm twice.
  const emConferencia = useRef(false);

  const campos = useRef<Partial<Record<CampoDasFormas, HTMLElement | null>>>({});
  // After the redraw: the value's field is off until there is a value to type.
  const [foco, setFoco] = useState<{ campo: CampoDasFormas } | null>(null);
  // A new object each time, so the effect runs even when the same field is asked for again.
  const focar = (campo: CampoDasFormas) => setFoco({ campo });
  useLayoutEffect(() => {
    const campo = foco && campos.current[foco.campo];
    campo?.focus();
    if (campo instanceof HTMLInputElement) campo.select();
  }, [foco]);

  // An empty number means the marked form. "3" gives index 2, while "0" or a number past the end
  // gives null.
  const forma = (numero === '' ? finalizadoras[marcada] : finalizadoras[Number(numero) - 1]) ?? null;
  const fixa = forma !== null && temPrazoFixo(forma);
  const parcelavel = forma !== null && ehParcelavel(forma);
  const restanteCentavos = totalCentavos - somar(linhas);
  // The loose comparison covers both nothing being typed and a new line, and still lets index 0
  // through as a line to replace.
  const trocada = digitando?.troca == null ? null : linhas[digitando.troca];
  // A replaced line gives its value back: with a total of 10000 and lines of 6000 and 4000,
  // nothing remains, but replacing the second allows up to 4000.
  const maximoCentavos = restanteCentavos + (trocada?.valorCentavos ?? 0);
  const valorCentavos = digitando ? (lerValorEmCentavos(valor) ?? 0) : 0;
  const quantas = fixa ? (forma.parcelas ?? 1) : parcelavel && digitando ? Number(parcelas) : 1;

  /** The line as typed; null while its terms don't hold. */
  const montarLinha = (): LinhaFormaOrcamento | null => {
    // An instalment needs at least one cent, so 3 instalments of 2 cents are refused.
    if (!forma || valorCentavos <= 0 || !inteiroEntre(quantas, 1, 99) || quantas > valorCentavos) return null;
    if (forma.maximoParcelas !== null && quantas > forma.maximoParcelas) return null;
    // Uses ?? so that a form with 0 days keeps them instead of taking the shop's term.
    const primeiroVencimentoDias = (fixa ? forma.prazoDias : null) ?? props.prazoPrimeiroVencimentoDias;
    const intervaloDias = fixa ? (forma.intervaloDias ?? INTERVALO_PADRAO_DIAS) : props.prazoIntervaloDias;
    const prazosValidos =
      inteiroEntre(primeiroVencimentoDias, 0, 3650) && inteiroEntre(intervaloDias, 1, 3650);
    if (pedeCliente(forma) && !prazosValidos) return null;
    const { id: finalizadoraId, nome, tipo } = forma;
    const linha = { finalizadoraId, nome, tipo, valorCentavos, parcelas: quantas };
    if (tipo !== 'PRAZO') return linha;
    const prazos = { primeiroVencimentoDias, intervaloDias };
    // The same forecast that splits the value gives the first due date, which is stored with the
    // line as a local day.
    const [primeira] = prever({
      totalCentavos: valorCentavos,
      parcelas: quantas,
      ...prazos,
      sobraNaUltima: true,
    });
    return { ...linha, ...prazos, primeiroVencimento: primeira ? diaLocal(primeira.vencimento) : null };
  };
  const linhaDigitada = digitando && montarLinha();

  const largar = () => {
    setErro(null);
    setDigitando(null);
  };
  const marcar = (posicao: number) => {
    if (conferindo) return;
    // Stops at both ends; with no forms at all the result is still 0, not -1.
    const nova = Math.max(0, Math.min(posicao, finalizadoras.length - 1));
    setMarcada(nova);
    setNumero(String(nova + 1));
    largar();
    focar('numero');
  };

  return {
    forma,
    fixa,
    parcelavel,
    quantas,
    numero,
    valor,
    parcelas,
    linhas,
    linhaMarcada,
    digitando: digitando !== null,
    linhaDigitada,
    valorCentavos,
    restanteCentavos,
    erro,
    conferindo,
    faltaCliente: forma !== null && pedeCliente(forma) && clienteNome === null,
    campo: (nome: CampoDasFormas) => (elemento: HTMLElement | null) => {
      campos.current[nome] = elemento;
    },
    focar,
    /** At once: the key under way is typed there. */
    digitarNoNumero: () => campos.current.numero?.focus(),
    setValor,
    setParcelas,
    marcar,
    mover: (passo: number) => marcar(marcada + passo),
    marcarLinha: (posicao: number) => setLinhaMarcada(Math.max(0, Math.min(posicao, linhas.length - 1))),

    // Any text is accepted here, and the mark moves only when it names a form. A value being typed
    // is dropped, since it belonged to the previous form.
    digitarNumero(texto: string) {
      setNumero(texto);
      largar();
      if (finalizadoras[Number(texto) - 1]) setMarcada(Number(texto) - 1);
    },

    pedirValor() {
      if (conferindo) return;
      if (!forma) return setErro(`Escolha uma forma de 1 a ${finalizadoras.length}.`);
      if (pedeCliente(forma) && clienteNome === null) return;
      // With nothing left to pay, another form takes over the marked line's value.
      const troca = restanteCentavos <= 0 && linhas.length > 0 ? linhaMarcada : null;
      const anterior = troca === null ? null : linhas[troca]!;
      // The marked line already uses this form, so there is nothing to take over.
      if (anterior?.finalizadoraId === forma.id) return focar('confirmar');
      // The quote's saved count of instalments is offered again just for the form it was saved
      // with.
      const daAtual = forma.id === formaAtual?.finalizadoraId ? formaAtual.parcelas : null;
      // Suggests the largest value allowed, so accepting it unchanged completes the total.
      setValor(paraCampoDecimal(restanteCentavos + (anterior?.valorCentavos ?? 0)));
      setParcelas(String((temPrazoFixo(forma) ? forma.parcelas : daAtual) ?? 1));
      setErro(null);
      setDigitando({ troca });
      focar('valor');
    },

    adicionar() {
      if (conferindo || !forma || !digitando) return;
      // Checked before the line itself, which is also null for a zero value and would bring up the
      // message about terms instead.
      if (valorCentavos <= 0 || valorCentavos > maximoCentavos) {
        setErro(
          `Informe um valor maior que zero e até ${formatarReais(maximoCentavos)}. No balcão não há troco.`,
        );
        return focar('valor');
      }
      if (!linhaDigitada) {
        setErro('Confira as parcelas, o prazo e o intervalo da forma selecionada.');
        return focar(parcelavel && !fixa ? 'parcelas' : 'valor');
      }
      const posicao = digitando.troca ?? linhas.length;
      // At the position after the last line nothing is removed and the new one is appended; at an
      // earlier one it replaces. The array held in state stays untouched.
      const novas = linhas.toSpliced(posicao, 1, linhaDigitada);
      setLinhas(novas);
      setLinhaMarcada(posicao);
      largar();
      // Adds up novas, because linhas keeps its old content until the next render.
      focar(somar(novas) < totalCentavos ? 'numero' : 'confirmar');
    },

    remover() {
      if (conferindo || linhas.length === 0) return;
      setLinhas(linhas.toSpliced(linhaMarcada, 1));
      // linhas still counts the removed line here, so length - 2 is the new last index: of 3
      // lines, removing index 2 marks index 1.
      setLinhaMarcada(Math.max(0, Math.min(linhaMarcada, linhas.length - 2)));
      largar();
      focar('numero');
    },

    async confirmar() {
      if (emConferencia.current) return;
      if (digitando) {
        setErro('Adicione o valor da forma selecionada antes de confirmar.');
        return focar('valor');
      }
      if (linhas.length === 0 || restanteCentavos !== 0) {
        setErro('Complete as formas de pagamento até zerar o restante.');
        return focar('numero');
      }
      emConferencia.current = true;
      setErro(null);
      setConferindo(true);
      let recusa: string | null;
      try {
        // A failed call becomes a refusal text in the catch, so the lock below is released in that
        // case too.
        recusa = await props.onEscolher(linhas);
      } catch {
        recusa = 'Não foi possível conferir as formas de pagamento. Tente novamente.';
      }
      emConferencia.current = false;
      setConferindo(false);
      if (recusa === null) return;
      setErro(recusa);
      // After a refusal the lines are kept, and the operator goes on from the number.
      focar('numero');
    },
  };
}
