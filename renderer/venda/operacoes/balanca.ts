import type { ItemVenda, Produto } from '../../../compartilhado/api';
import { formatarQuantidade } from '../../../compartilhado/dinheiro';
import { TECLA_DOBRADA_MS, teclasApertadas } from '../../kit';
import { itemSelecionado } from '../../programa/estado';
import { mesmaTela } from '../../programa/mesma-tela';
import { quando } from '../../programa/observar';
import type { Programa } from '../../programa/programa';
import { comTeclasParaDepois } from '../../programa/teclas-para-depois';
import type { FilaDeLancamentos } from './fila-lancamentos';

const pesoLido = (peso: number) => `Peso lido: ${formatarQuantidade(peso)} kg`;

/** By the clock of the keys. */
const agora = () => new Event('agora').timeStamp;

/** The scale's key: it weighs the product whose weight is being asked for, or else the selected item. */
export function criarLeituraDaBalanca(
  p: Programa,
  fila: FilaDeLancamentos,
): (evento?: KeyboardEvent) => Promise<void> {
  /** Still to come while it weighs. */
  let pesouEm = Number.NEGATIVE_INFINITY;
  let vez = 0;

  /**
   * The same key pressed twice, with no code in between: the first goods still lie there, and by now another product
   * may ask for its weight. It counts when it was pressed, as it waits while a slow scale weighs.
   */
  const ehDobrada = (apertadaEm: number) => {
    const seguida = teclasApertadas() - vez <= 1;
    vez = teclasApertadas();
    return seguida && apertadaEm - pesouEm < TECLA_DOBRADA_MS;
  };

  const pesar = async (
    alvo: Pick<ItemVenda, 'id' | 'pesavel'> | undefined,
    usar: (id: string, peso: number) => Promise<void>,
  ): Promise<string | undefined> => {
    if (!alvo?.pesavel) {
      p.avisarNaTela('Selecione o item pesável antes de ler a balança');
      return;
    }
    pesouEm = Number.POSITIVE_INFINITY;
    const leitura = await p.pdv.hardware.lerPesoBalanca().finally(() => {
      // Without a weight the key may come again at once.
      pesouEm = Number.NEGATIVE_INFINITY;
    });
    if (!leitura.ok) {
      p.avisarNaTela(leitura.erro, 'erro');
      return leitura.erro;
    }
    pesouEm = agora();
    await usar(alvo.id, leitura.dados.pesoMilesimos);
  };

  const usarNoItem = async (itemId: string, peso: number, liberacaoId?: string): Promise<void> => {
    const resposta = await p.pdv.venda.alterarQuantidade(itemId, peso, 'BALANCA_CHECKOUT', liberacaoId);
    if (!resposta.ok) return p.tratarRecusa(resposta, id => usarNoItem(itemId, peso, id));
    await p.recarregarVenda();
    p.avisarNaTela(pesoLido(peso), 'sucesso');
  };

  const pesarItem = async () => {
    const { itemSelecionadoId, itemAntesDaRecusa } = p.ler();
    if (itemAntesDaRecusa !== null && itemAntesDaRecusa === itemSelecionadoId) {
      p.mudar({ itemAntesDaRecusa: null });
      return p.avisarNaTela('O último código não entrou na venda: nada foi pesado.', 'erro');
    }
    // The item is taken now: a slow scale must not put its weight on a product scanned meanwhile.
    await pesar(itemSelecionado(p.ler()), usarNoItem);
  };

  const lancarPesando = async (produto: Produto) => {
    const aindaAqui = mesmaTela(p);
    return pesar(produto, async (id, peso) => {
      if (!aindaAqui()) return;
      p.fecharOverlay();
      // In place of an earlier refusal, which would look like this product's.
      p.avisarNaTela(pesoLido(peso), 'sucesso');
      await p.lancarProdutoNaTela(id, peso, null, 'BALANCA_CHECKOUT');
    });
  };

  /** Resolves when all that was entered so far is in the sale, or something of it asks a question. */
  const entrouOuPerguntou = () => {
    const aindaAqui = mesmaTela(p);
    return Promise.race([fila.tudoLancado(), quando(p, () => !aindaAqui() || !fila.faltaLancar())]);
  };

  return async evento => {
    if (ehDobrada(evento?.timeStamp ?? agora())) return;
    const aindaAqui = mesmaTela(p);
    if (!p.ler().overlayAberto) {
      if (p.ler().entrada.trim() !== '') {
        return p.avisarNaTela('Confirme o código com Enter antes de ler a balança');
      }
      // Pressed right after a code, the key comes before the panel that asks for the weight.
      await comTeclasParaDepois(p, entrouOuPerguntou);
    }
    const { overlayAberto } = p.ler();
    if (overlayAberto?.tipo === 'peso-produto') {
      await comTeclasParaDepois(p, () => lancarPesando(overlayAberto.produto), { aoDesistir: () => false });
    } else if (aindaAqui()) await pesarItem();
  };
}
