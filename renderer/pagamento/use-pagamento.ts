import { type RefObject, useEffect, useLayoutEffect, useRef, useState } from 'react';
import type { CobrancaPix, EntradaPagamento, Finalizadora } from '../../compartilhado/api';
import { formatarReais, lerValorEmCentavos } from '../../compartilhado/dinheiro';
import { type EscolhaDeTeclas, semDobrada, TECLA_DOBRADA_MS } from '../kit';
import type { PixPago } from '../programa/estado';
import { type Resultado, usePrograma } from '../programa/programa';
import { comTeclasParaDepois } from '../programa/teclas-para-depois';
import { textoDaFalha } from '../programa/tentar';
import { ehParcelavel, ehPixDinamico, montarEntrada, pedeCliente } from './formas';
import { proximaLinhaDoDav } from './linhas-do-dav';
import { avisoDoPixPago, cabe, confirmacaoDoBanco, pixAOferecer, podeCaber } from './pix-pago';
import { numeroInicial, useDigitacao, type VendaAPagar } from './use-digitacao';

export interface PropsPagamento extends VendaAPagar {
  onAdicionar: (entrada: EntradaPagamento) => Resultado;
  onRemover: (pagamentoId: string | null) => Promise<void>;
  onFinalizar: () => Promise<void>;
  onVoltar: () => void;
  onPedirCliente: () => void;
  pixPagos: PixPago[];
  /** The bank may tell it when the screen has gone. */
  onPixPago: (pix: PixPago) => void;
  /** An overlay is open over the screen. */
  pausada: boolean;
  /** The sale is being stored: no key acts, and the screen says "Finalizando...". */
  finalizando: boolean;
}

/** The paid value is what the change window starts with; what is due stands still while it finishes. */
interface TrocoAberto {
  devidoCentavos: number;
  pagoCentavos: number;
}

/** Pressed twice, they take out one payment. */
const semRemoverDeNovo = semDobrada(['F5', 'F6', 'Delete'], TECLA_DOBRADA_MS);

/** What the payment screen holds and does. Payments themselves live in the sale. */
export function usePagamento(props: PropsPagamento, acaoDoPix: RefObject<(() => void) | null>) {
  const p = usePrograma();
  const { estado, finalizadoras, finalizando, pixPagos } = props;
  const { pagamentos, restanteCentavos } = estado;
  const campos = useDigitacao(props);
  const { digitacao, recado, mudar, setRecado, recusar, largar, escolher } = campos;
  const [marcadoId, setMarcadoId] = useState<string | null>(null);
  const [troco, setTroco] = useState<TrocoAberto | null>(null);
  const [esperandoCliente, setEsperandoCliente] = useState<Finalizadora | null>(null);
  /** A payment is being added or removed: a second key press must not do it again. */
  const ocupado = useRef(false);
  const naTela = useRef(true);
  /** The last paid charge that was given to the sale. */
  const lancado = useRef<PixPago | null>(null);
  const atual = useRef(props);
  useLayoutEffect(() => {
    atual.current = props;
  });
  useEffect(
    () => () => {
      naTela.current = false;
    },
    [],
  );

  const { forma } = digitacao;
  const pixFora = pixAOferecer(pixPagos, estado);
  /** The next form may be typed already: without its number, its amount would go to this one. */
  const ocupar = async <T>(trabalho: () => Promise<T>, escolher?: EscolhaDeTeclas) => {
    ocupado.current = true;
    const feito = async () => {
      try {
        return await trabalho();
      } finally {
        ocupado.current = false;
      }
    };
    return comTeclasParaDepois(p, feito, { escolher });
  };

  const lancar = (entrada: EntradaPagamento): Resultado =>
    ocupar(async () => {
      const { estado: antes } = atual.current;
      const recusa = await props.onAdicionar(entrada);
      if (recusa !== null) recusar(recusa);
      // Usually the payment has been seen in the sale by now, and has cleared what was typed.
      else if (atual.current.estado === antes) largar();
      return recusa;
    });

  const remover = (pagamentoId: string | null, depois: () => void) =>
    ocupar(async () => {
      try {
        await props.onRemover(pagamentoId);
        setMarcadoId(null);
        // It may speak of this very payment.
        setRecado(null);
        depois();
      } catch (erro) {
        // What follows still is for the payments.
        recusar(textoDaFalha(erro));
      }
    }, semRemoverDeNovo);

  // Opening: the payment that came with an order is offered, or entered, right away.
  const aberta = useRef(false);
  useLayoutEffect(() => {
    if (aberta.current || finalizadoras.length === 0) return;
    aberta.current = true;
    const { formaSugeridaId, parcelasSugeridas } = props;
    const temLinhas = Boolean(estado.formaPagamento?.pagamentos);
    if (temLinhas || pagamentos.length > 0 || restanteCentavos <= 0) return;
    mudar({ numero: numeroInicial(props) });
    const sugerida = finalizadoras.find(({ id }) => id === formaSugeridaId);
    if (!sugerida || parcelasSugeridas === null) return;
    if (sugerida.tipo === 'CARTAO_CREDITO') return escolher(sugerida, restanteCentavos);
    if (sugerida.tipo !== 'PRAZO' || (sugerida.exigeCliente && !estado.clienteId)) return;
    void lancar({
      finalizadoraId: sugerida.id,
      valorCentavos: restanteCentavos,
      parcelas: parcelasSugeridas,
      cobrancaPixId: null,
    }).then(recusa => {
      if (recusa === null) return;
      escolher(sugerida, restanteCentavos);
      recusar(recusa);
    });
  });

  // A payment that entered the sale ends what was typed for it, also when a supervisor had to release it.
  const conhecidos = useRef(new Set(pagamentos.map(({ id }) => id)));
  useLayoutEffect(() => {
    const novos = pagamentos.filter(({ id }) => !conhecidos.current.has(id));
    conhecidos.current = new Set(pagamentos.map(({ id }) => id));
    if (novos.length === 0) return;
    largar();
    // One Enter too many would take the same form again, and the next form's number for its amount.
    if (restanteCentavos > 0 && !digitacao.numeroDigitado) mudar({ numero: '' });
    setMarcadoId(null);
    const entrou = lancado.current;
    if (!entrou || novos.every(({ cobrancaPixId }) => cobrancaPixId !== entrou.cobranca.id)) return;
    // Another form was in hand: the Enter meant for it must not confirm a sale that this PIX has paid.
    mudar({ numeroDigitado: forma ? !ehPixDinamico(forma) : digitacao.numeroDigitado });
    setTroco(null);
    setRecado({
      tipo: 'sucesso',
      texto: `Pago: ${formatarReais(entrou.cobranca.valorCentavos)}. ${confirmacaoDoBanco(entrou.cobranca)} Este valor já entrou na venda.`,
    });
  }, [pagamentos]);

  // While they are kept to, the agreed lines of an order are confirmed one after the other.
  const linhaDoDav = proximaLinhaDoDav(estado);
  const chaveDaLinha = linhaDoDav && JSON.stringify([pagamentos.map(({ id }) => id), linhaDoDav]);
  useLayoutEffect(() => {
    const daLinha = linhaDoDav && finalizadoras.find(({ id }) => id === linhaDoDav.finalizadoraId);
    if (daLinha) escolher(daLinha, linhaDoDav.valorCentavos, linhaDoDav.parcelas);
  }, [chaveDaLinha, finalizadoras]);

  // The search for the customer closed: the form that asked for one goes on, or says why not.
  const estavaPausada = useRef(props.pausada);
  useLayoutEffect(() => {
    const voltou = estavaPausada.current && !props.pausada;
    estavaPausada.current = props.pausada;
    if (!voltou || !esperandoCliente) return;
    setEsperandoCliente(null);
    if (estado.clienteId) escolher(esperandoCliente, restanteCentavos);
    else recusar(`${esperandoCliente.nome} precisa de cliente. Aperte F2 para incluir.`);
  }, [props.pausada]);

  const pegar = (escolhida: Finalizadora) => {
    if (restanteCentavos <= 0) {
      return recusar('A venda já está totalmente paga. Aperte F8, F10 ou Enter em Confirmar para concluir.');
    }
    if (!pedeCliente(escolhida) || estado.clienteId) return escolher(escolhida, restanteCentavos);
    setRecado(null);
    setEsperandoCliente(escolhida);
    props.onPedirCliente();
  };

  /** Who gave the charge up has paid in some other way too: only F10, pressed again, closes the sale over that. */
  const concluir = (comF10 = false) => {
    const paga = { ...atual.current.estado, restanteCentavos: 0 };
    const fora = pixAOferecer(atual.current.pixPagos, paga);
    if (!fora) return props.onFinalizar();
    const pergunta = `${avisoDoPixPago(fora, paga)}; F10 outra vez fecha sem ele.`;
    if (comF10 && recado?.texto === pergunta) return props.onFinalizar();
    recusar(pergunta);
  };

  const lancarPix = (pix: PixPago) => {
    const { estado: agora } = atual.current;
    // The sale's refusal would read as if nothing had been paid.
    if (!cabe(pix, agora.restanteCentavos)) return recusar(`${avisoDoPixPago(pix, agora)}.`);
    lancado.current = pix;
    void lancar(pix.entrada);
  };

  const gerarPix = (escolhida: Finalizadora) => {
    const valor = lerValorEmCentavos(digitacao.valor) ?? 0;
    if (valor <= 0) return recusar('Informe um valor válido');
    // Once the customer has paid, a refusal comes too late.
    if (valor > restanteCentavos && !escolhida.permiteTroco) {
      const restante = formatarReais(restanteCentavos);
      return recusar(`${escolhida.nome} não aceita valor acima do restante (${restante})`);
    }
    setRecado(null);
    mudar({ cobrancaCentavos: valor, mostrarDetalhes: true });
  };

  const confirmar = () => {
    if (!forma) {
      if (restanteCentavos <= 0) return void concluir();
      if (pixFora) return lancarPix(pixFora);
      return recusar(
        `Falta receber ${formatarReais(restanteCentavos)}. Digite o número da forma de pagamento.`,
      );
    }
    if (ehPixDinamico(forma)) {
      if (pixFora && podeCaber(pixFora, estado)) return lancarPix(pixFora);
      if (digitacao.cobrancaCentavos !== null) return acaoDoPix.current?.();
      return gerarPix(forma);
    }
    const valor = lerValorEmCentavos(digitacao.valor);
    if (valor === null || valor <= 0) return recusar('Informe um valor válido');
    if (forma.permiteTroco && valor > restanteCentavos) {
      setRecado(null);
      return setTroco({ devidoCentavos: restanteCentavos, pagoCentavos: valor });
    }
    void lancar(montarEntrada(digitacao, forma, valor));
  };

  /** Enter takes the form in hand; F8 is what the screen says that it is. */
  const confirmarComF8 = () =>
    pixFora && cabe(pixFora, restanteCentavos) ? lancarPix(pixFora) : confirmar();

  // Unasked, no key takes out what the customer can't be handed back here.
  const doMarcado = () =>
    pagamentos.find(({ id }) => id === marcadoId) ??
    pagamentos.findLast(({ cobrancaPixId }) => !cobrancaPixId) ??
    pagamentos.at(-1);

  /** On a quote the form in hand goes first, unless its QR code shows or another payment is marked. */
  const excluir = () => {
    const noOrcamento = digitacao.cobrancaCentavos === null && Boolean(estado.formaPagamento?.pagamentos);
    const pagamento = noOrcamento && forma && marcadoId === null ? null : doMarcado();
    if (pagamento === undefined) return recusar('Nenhuma forma lançada para excluir.');
    return remover(pagamento?.id ?? null, () => {
      // What the customer pays with instead is typed next: not as the amount of a form in hand.
      if (noOrcamento) largar();
    });
  };

  const alterar = () => {
    const pagamento = doMarcado();
    if (!pagamento) return recusar('Nenhuma forma lançada para alterar.');
    if (pagamento.cobrancaPixId) {
      return recusar('PIX já pago no banco não se altera. Exclua (F6) só se for estornar.');
    }
    const daForma = finalizadoras.find(({ id }) => id === pagamento.finalizadoraId);
    if (!daForma) return recusar('A forma desta parcela não está mais no caixa. Exclua com F6.');
    return remover(pagamento.id, () => escolher(daForma, pagamento.valorCentavos, pagamento.parcelas));
  };

  const voltar = () => {
    if (forma) return largar();
    if (pixFora) {
      const pergunta = `${avisoDoPixPago(pixFora, estado)}; Esc outra vez sai sem ele.`;
      if (recado?.texto !== pergunta) return recusar(pergunta);
    }
    props.onVoltar();
  };

  /** Everything that acts waits for what is already being stored. */
  const seLivre =
    <A extends unknown[]>(acao: (...argumentos: A) => unknown) =>
    (...argumentos: A): void => {
      if (!finalizando && !ocupado.current) void acao(...argumentos);
    };

  return {
    ...campos,
    marcadoId: doMarcado()?.id ?? null,
    troco,
    pixFora,
    marcar: setMarcadoId,
    pegar: seLivre(pegar),
    confirmar: seLivre(confirmar),
    confirmarComF8: seLivre(confirmarComF8),
    alterar: seLivre(alterar),
    excluir: seLivre(excluir),
    voltar: seLivre(voltar),
    pedirCliente: seLivre(props.onPedirCliente),
    finalizar: seLivre(() => {
      if (restanteCentavos <= 0) return concluir(true);
      recusar(`Falta receber ${formatarReais(restanteCentavos)}. Complete as formas de pagamento.`);
    }),
    podeParcelar(): boolean {
      if (forma && ehParcelavel(forma)) return true;
      recusar(forma ? `${forma.nome} não parcela.` : 'Escolha primeiro a forma que vai parcelar.');
      return false;
    },
    pixPago(escolhida: Finalizadora, cobranca: CobrancaPix) {
      const entrada = {
        ...montarEntrada(digitacao, escolhida, cobranca.valorCentavos),
        cobrancaPixId: cobranca.id,
      };
      const pix = { cobranca, entrada };
      props.onPixPago(pix);
      if (!naTela.current) return;
      // The panel may have gone since: only here is known what has been paid, and whether the sale is closing.
      const { estado: agora, finalizando: fechando } = atual.current;
      if (agora.restanteCentavos > 0 && !fechando && !ocupado.current) lancarPix(pix);
    },
    lancarPixDeNovo: seLivre(() => pixFora && lancarPix(pixFora)),
    fecharTroco: () => setTroco(null),
    async finalizarComTroco(pagoCentavos: number) {
      if (!forma || !troco) return;
      const recusa = await lancar(montarEntrada(digitacao, forma, troco.devidoCentavos, pagoCentavos));
      setTroco(null);
      if (recusa === null) await concluir();
    },
  };
}
