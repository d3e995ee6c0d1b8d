/*
 * Stores the quote that is on the screen and then empties the screen for the next one. A refusal
 * comes back as its message and success as null, and what the inner function throws is turned into
 * a message as well, so the caller can rely on the result. After the store, one mode returns to
 * the list of quotes, while the other may show a copy of the paper and reloads the sale.
 */
import { caixaBalcao, ESTADO_VENDA_VAZIO, SEM_ORCAMENTO } from '../programa/estado';
import type { Programa, Resultado } from '../programa/programa';
import { lerPorTras } from '../programa/tentar';

interface OperacoesDaGravacao {
  gravarDavNaTela(apelido: string, observacao: string, entrega: boolean): Resultado;
}

declare module '../programa/programa' {
  // Declaration merging puts the operation on the Programa type; the object returned by
  // operacoesDaGravacao is what implements it.
  interface Programa extends OperacoesDaGravacao {}
}

const FALTA_PRODUTO =
  'Falta incluir o produto que foi lido agora: Esc volta ao orçamento e ele entra. Depois grave de novo (F2).';
const FALHOU = 'Não foi possível confirmar o DAV. Tente novamente.';

export function operacoesDaGravacao(p: Programa): OperacoesDaGravacao {
  /** Without a printer the paper shows on the screen. */
  const copiaNaTela = async (numero: number, conteudo: string) => {
    // Only an explicit false turns the copy off: with no configDav loaded the comparison is
    // against undefined and the copy goes on.
    if (!conteudo || p.ler().configDav?.mostrarCopiaDav === false) return null;
    const { impressoraReal } = await p.pdv.hardware.configuracao();
    return impressoraReal ? null : ({ tipo: 'documento', titulo: `DAV ${numero}`, conteudo } as const);
  };

  const gravar = async (apelido: string, observacao: string, entrega: boolean): Resultado => {
    // It would begin the next customer's quote.
    if (p.faltaLancar()) {
      p.avisarNaTela(FALTA_PRODUTO, 'alerta');
      return FALTA_PRODUTO;
    }
    const resposta = await p.pdv.balcao.gravarDav(apelido, observacao, entrega);
    if (!resposta.ok) {
      p.avisarNaTela(resposta.erro, 'erro');
      return resposta.erro;
    }
    const { numero, impressao } = resposta.dados;
    const noCaixaBalcao = caixaBalcao(p.ler());
    // Has to be read before the state is emptied below, because voltarAosOrcamentos needs it
    // afterwards.
    const { origemPedidoId } = p.ler().estadoDaVenda;
    // A failure while preparing the copy counts as no copy, since the quote is already stored and
    // must not be reported as failed.
    const copia = noCaixaBalcao ? null : await copiaNaTela(numero, impressao).catch(() => null);
    // The quote is stored: the screen lets go of it before anything else may fail.
    p.mudar({
      estadoDaVenda: ESTADO_VENDA_VAZIO,
      itemSelecionadoId: null,
      ...SEM_ORCAMENTO,
      entrada: '',
      quantidade: '',
      overlayAberto: copia,
    });
    p.avisarNaTela(
      noCaixaBalcao
        ? `Orçamento ${numero} gravado. Ele já está na lista para a venda.`
        : `DAV ${numero} gravado e enviado ao caixa.`,
      'sucesso',
    );
    if (noCaixaBalcao) {
      await p.voltarAosOrcamentos(origemPedidoId);
      return null;
    }
    // Not awaited, so the reload of the sale does not wait for the network settings.
    lerPorTras(async () => p.mudar({ configRede: await p.pdv.redeLoja.ler() }));
    await p.recarregarVenda();
    return null;
  };

  return {
    async gravarDavNaTela(...dados) {
      try {
        return await gravar(...dados);
      } catch (erro) {
        // A thrown value that is not an Error, or an Error with an empty message, ends up as the
        // general text.
        const motivo = (erro instanceof Error && erro.message) || FALHOU;
        p.avisarNaTela(motivo, 'erro');
        return motivo;
      }
    },
  };
}
