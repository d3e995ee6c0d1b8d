/*
 * Keeps the state of a return or exchange and of the search for products taken in exchange. What
 * came back earlier is read first; each redraw then derives the lines, the totals and the form of
 * payment from the typed texts, and confirming turns them into one request. If it remains unclear
 * whether that request was registered, the quantities are dropped and read again before another
 * can go out. The second hook hands the products it finds to the first through `adicionar`.
 */
import { useLayoutEffect, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import type { DetalheOrcamento, Finalizadora } from '../../compartilhado/api';
import { semDobrada } from '../kit';
import { usePrograma } from '../programa/programa';
import { comTeclasParaDepois } from '../programa/teclas-para-depois';
import { textoDaFalha } from '../programa/tentar';
import {
  comProduto,
  type Devolucao,
  escreverQuantidade,
  FORMA_ESTORNO_CREDIARIO,
  formaDevolucaoPadrao,
  formasDaDevolucao,
  type LinhaDeTroca,
  type LinhaDevolvida,
  lerQuantidade,
  linhaDevolvida,
  montarDevolucao,
  TIPOS_OPERACAO_DEVOLUCAO,
  type TipoOperacao,
  totaisDaDevolucao,
} from './devolucao';

export interface Recado {
  tom: 'erro' | 'sucesso' | 'informacao';
  texto: string;
}

const AGUARDE: Recado = {
  tom: 'informacao',
  texto: 'Aguarde a confirmação. Se a venda estiver pendente, o caixa tentará sincronizar automaticamente.',
};

const LER_DE_NOVO = '"Já dev." não foi lido: aperte Confirmar para ler de novo.';
const NAO_SE_SABE =
  'Não deu para saber se a devolução foi registrada: confira "Já dev." antes de confirmar de novo.';

interface PropsDevolucao {
  orcamento: DetalheOrcamento;
  finalizadoras: Finalizadora[];
  onConcluido: (mensagem: string) => void;
}

/** What comes back of a sale, what is taken for it, and the one request that settles both. */
export function useDevolucao({ orcamento, finalizadoras, onConcluido }: PropsDevolucao) {
  const p = usePrograma();
  const { pdv, imprimirUmaVez } = p;
  /** Per item; null until it is known. */
  const [jaVoltou, setJaVoltou] = useState<ReadonlyMap<number, number> | null>(null);
  // True from the first render on, so nothing can be confirmed before the first reading has ended.
  const [lendo, setLendo] = useState(true);
  const [textos, setTextos] = useState<ReadonlyMap<number, string>>(new Map());
  const [operacao, setOperacao] = useState<TipoOperacao>(TIPOS_OPERACAO_DEVOLUCAO[0]);
  const [trocas, setTrocas] = useState<LinhaDeTroca[]>([]);
  const [escolhida, setForma] = useState('');
  const [observacao, setObservacao] = useState('');
  const [recado, setRecado] = useState<Recado | null>(null);
  const [enviando, setEnviando] = useState(false);
  // The `enviando` state shows only after a redraw; a second Enter before that would still find it
  // false, while this ref has already changed.
  const pendente = useRef(false);
  /** What was said of a return that may have been registered. */
  const semResposta = useRef('');

  /** Without it a return whose answer was lost would be registered again. `antes` is what the operator has to know. */
  const ler = async (antes = '') => {
    setLendo(true);
    // A call that throws takes the shape of a refused one, so both end in the message that offers
    // another reading.
    const perguntar = () =>
      pdv.balcao.devolvidos(orcamento.id).catch(falha => ({ ok: false, erro: textoDaFalha(falha) }) as const);
    const resposta = await comTeclasParaDepois(p, perguntar, {
      // It would lead past the first product.
      escolher: semDobrada(['Enter']),
      aoDesistir: () => false,
    });
    // The next key finds the field.
    flushSync(() => {
      setLendo(false);
      if (!resposta.ok) {
        return setRecado({ tom: 'erro', texto: `${antes || resposta.erro} ${LER_DE_NOVO}` });
      }
      setJaVoltou(new Map(resposta.dados.map(item => [item.sequencia, item.quantidadeMilesimos])));
      setRecado(antes ? { tom: 'erro', texto: antes } : null);
    });
  };
  const abriu = useRef(false);
  // In the same redraw: a quantity may be typed already.
  useLayoutEffect(() => {
    // The effect has no dependency list and runs after each redraw; this lets only the first one
    // read.
    if (abriu.current) return;
    abriu.current = true;
    void ler();
  });

  // Until the earlier returns are known they count as 0 here. That is good enough for display,
  // since `confirmar` sends nothing while they are null.
  const linhas = orcamento.itens.map(item =>
    linhaDevolvida(item, jaVoltou?.get(item.sequencia) ?? 0, textos.get(item.sequencia) ?? ''),
  );
  const operado = { orcamento, operacao, linhas, trocas, observacao };
  const totais = totaisDaDevolucao(operado);
  const formas = formasDaDevolucao(finalizadoras, totais.diferenca > 0);
  // The forms on offer depend on whether the difference is above zero, so a changed quantity can
  // take the chosen one away. The default then steps in, but the choice is kept and counts again
  // once it is offered.
  const vale = escolhida === FORMA_ESTORNO_CREDIARIO || formas.some(({ id }) => id === escolhida);
  const forma = vale ? escolhida : formaDevolucaoPadrao(formas, orcamento.formaDevolucaoId);
  const devolucao: Devolucao = { ...operado, forma };

  return {
    ...devolucao,
    totais,
    formas,
    recado: enviando ? AGUARDE : recado,
    lendo,
    enviando,
    /** Read at the moment of a key, before the screen shows it. */
    pendente,
    setOperacao,
    setForma,
    setObservacao,
    setRecado,
    mudarQuantidade({ item, resta, jaVoltou: devolvido }: LinhaDevolvida, texto: string) {
      // Sold 5000 thousandths with 2000 already back leaves 3000, so a typed 4 is too much. The
      // text is stored all the same and only the message warns.
      const demais = lerQuantidade(texto) > resta;
      setTextos(new Map(textos).set(item.sequencia, texto));
      const [restante, vendido, voltou] = [resta, item.quantidadeMilesimos, devolvido].map(
        escreverQuantidade,
      );
      setRecado(
        demais
          ? {
              tom: 'erro',
              texto: `Deste item só ${restante} ainda pode voltar (vendido ${vendido}, já devolvido ${voltou}).`,
            }
          : null,
      );
    },
    adicionar(produto: LinhaDeTroca['produto']) {
      setTrocas(antes => comProduto(antes, produto));
      setRecado(null);
    },
    mudarTroca: (id: string, texto: string) =>
      setTrocas(antes => antes.map(linha => (linha.produto.id === id ? { ...linha, texto } : linha))),
    remover: (id: string) => setTrocas(antes => antes.filter(({ produto }) => produto.id !== id)),

    async confirmar() {
      if (pendente.current || lendo) return;
      // The last reading failed, so here confirming means reading again. An earlier message about
      // an uncertain return is passed on so that it isn't lost.
      if (jaVoltou === null) return ler(semResposta.current);
      const pedido = montarDevolucao(devolucao);
      // A string is the reason why no request could be built; nothing has been sent and the typed
      // values stay.
      if (typeof pedido === 'string') return setRecado({ tom: 'erro', texto: pedido });
      pendente.current = true;
      setEnviando(true);
      setRecado(null);
      let devolvida = false;
      // A call that throws counts as perhaps done, because the request may have been carried out
      // before its answer was lost.
      const devolver = async () => {
        const resposta = await pdv.balcao
          .devolverVenda(...pedido)
          .catch(() => ({ ok: false, erro: NAO_SE_SABE, talvezFeito: true }) as const);
        devolvida = resposta.ok;
        return resposta;
      };
      // `eraParaEla` reads the variable when it is called, by which time `devolver` may have set
      // it; passing the value itself would fix it at false.
      const resposta = await comTeclasParaDepois(p, devolver, { eraParaEla: () => devolvida });
      pendente.current = false;
      setEnviando(false);
      if (resposta.ok) return onConcluido(resposta.dados.mensagem);
      setRecado({ tom: 'erro', texto: resposta.erro });
      // After a clear refusal the quantities stay in the fields for the operator to correct.
      if (!resposta.talvezFeito) return;
      semResposta.current = resposta.erro;
      setTextos(new Map());
      // Null bars any further request until a reading succeeds; with the old quantities the same
      // items could be sent twice.
      setJaVoltou(null);
      await ler(resposta.erro);
    },

    async imprimir() {
      try {
        const resposta = await imprimirUmaVez(`DAV ${orcamento.id}`, () =>
          pdv.pedidos.imprimir(orcamento.id, { comoDav: true }),
        );
        setRecado(
          resposta.ok
            ? { tom: 'sucesso', texto: 'DAV enviado para impressão.' }
            : { tom: 'erro', texto: resposta.erro },
        );
      } catch (erro) {
        setRecado({ tom: 'erro', texto: textoDaFalha(erro) });
      }
    },
  };
}

export type UsoDaDevolucao = ReturnType<typeof useDevolucao>;

/** The field for a new product; `consulta` is the text of the open search, null while it is closed. */
export function useProdutoNovo({ adicionar, setRecado }: UsoDaDevolucao) {
  const p = usePrograma();
  const [termo, setTermo] = useState('');
  const [consulta, setConsulta] = useState<string | null>(null);
  // A ref, so that a second call in the same moment is turned away before any redraw.
  const procurando = useRef(false);
  const incluir = (produto: LinhaDeTroca['produto']) => {
    adicionar(produto);
    setTermo('');
  };
  return {
    termo,
    setTermo,
    consulta,
    fecharConsulta: () => setConsulta(null),
    incluir,
    async procurar() {
      const codigo = termo.trim();
      if (procurando.current) return;
      procurando.current = true;
      const achar = async () => {
        try {
          // An empty field skips the lookup and opens the search at once; a code without a product
          // opens it with that code as its text.
          const produto = codigo ? await p.pdv.catalogo.detalheProdutoPorCodigo(codigo) : null;
          if (produto) incluir(produto);
          else setConsulta(codigo);
        } catch (erro) {
          setRecado({ tom: 'erro', texto: textoDaFalha(erro) });
        }
        // Reached after a failure too, since the error is turned into a message; otherwise the
        // field would stay blocked.
        procurando.current = false;
      };
      // The next scan waits for the field to be empty again; Enter pressed twice is one.
      await comTeclasParaDepois(p, achar, { escolher: semDobrada(['Enter']) });
    },
  };
}
