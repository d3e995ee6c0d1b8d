/*
 * Asks for a new unit price, either for an item already in the sale or, when the overlay carries a
 * produto, for a product still to be launched. confirmarAlterarPreco checks the text and hands the
 * value to mudarPrecoDoItem or lancarComPreco, which run through umaPorVez. When the back end
 * refuses, both give p.tratarLiberacao a callback that repeats the same call with a release id.
 */
import {
  formatarPercentual,
  formatarReais,
  lerQuantidadeEmMilesimos,
  lerValorEmCentavos,
  paraCampoDecimal,
} from '../../compartilhado/dinheiro';
import { lancarPesquisaComPrecoBalcao } from '../../compartilhado/pesquisa-balcao';
import { OverlayValor } from '../kit';
import { modoBalcao } from '../programa/estado';
import type { OverlayDoTipo } from '../programa/overlays';
import { usePrograma } from '../programa/programa';
import { useRecusaDoPainel } from '../programa/recusa-do-painel';
import { useUmaPorVez } from '../programa/uma-por-vez';
import { quantidadeValida, semBrancos } from './operacoes/quantidade-da-entrada';
import { useItemSelecionado } from './paineis-de-valores';

/** The price of the selected item, or of the counter's product before it is launched. */
export function AlterarPreco({ overlay: { produto } }: { overlay: OverlayDoTipo<'alterar-preco'> }) {
  const p = usePrograma();
  // Hooks must run in the same order on each render, so the case goes in as an argument instead of
  // skipping the call.
  const item = useItemSelecionado(!produto);
  const umaPorVez = useUmaPorVez();
  const painel = useRecusaDoPainel();
  const alvo = produto ?? item;
  if (!alvo) return null;

  // Without a produto, alvo can only be the item, so item! holds after the null check above.
  const preco = produto ? produto.precoVendaCentavos : item!.precoUnitarioCentavos;
  // Only the hint uses this. An item with precoOriginalCentavos 1000 and precoUnitarioCentavos 900
  // opens the field at 9,00 while the hint still names 10,00.
  const base = produto ? preco : (item!.precoOriginalCentavos ?? preco);
  const balcao = modoBalcao(p.ler());
  const operador = p.ler().sessaoDoOperador?.operador;
  // Only text for the hint: whether a release is needed comes from the answer to the call.
  const regra = operador?.podeAlterarPreco
    ? `Baixar mais de ${formatarPercentual(operador.limiteDescontoPctMil)} pede o fiscal.`
    : 'Sem a permissão, a troca pede o fiscal.';

  const mudarPrecoDoItem = async (valor: number, liberacaoId?: string): Promise<void> => {
    const resposta = await p.pdv.venda.alterarPreco(alvo.id, valor, liberacaoId);
    if (!resposta.ok) return p.tratarLiberacao(resposta, id => mudarPrecoDoItem(valor, id));
    p.receberVenda(resposta.dados);
    // A counter, not a flag: each step is a new value, so focus can be asked for again and again.
    if (balcao) p.mudar({ focoPesquisa: p.ler().focoPesquisa + 1 });
    painel.fecharAceito();
  };

  const lancarComPreco = async (valor: number, quantidade: string, liberacaoId?: string): Promise<void> => {
    // The price is prepared first, because the launch below needs the id that comes back.
    const resposta = await p.pdv.venda.prepararPrecoBalcao(alvo.id, valor, liberacaoId);
    if (!resposta.ok) {
      return p.tratarLiberacao(resposta, id => lancarComPreco(valor, quantidade, id));
    }
    await lancarPesquisaComPrecoBalcao(produto!, quantidade, resposta.dados.id, {
      limparPesquisa: () =>
        p.mudar({
          entrada: '',
          quantidade: '',
          produtoPendente: null,
          focoPesquisa: p.ler().focoPesquisa + 1,
          overlayAberto: null,
        }),
      lancarTexto: (texto, precoId) => p.lancarEntradaNaTela(texto, alvo.id, precoId),
      lancarProduto: p.lancarProdutoNaTela,
    });
  };

  const confirmarAlterarPreco = (texto: string) => {
    const valor = lerValorEmCentavos(texto);
    if (valor === null || valor <= 0) return painel.recusar('Preço inválido');
    if (!produto) return umaPorVez(() => mudarPrecoDoItem(valor));
    // Read at confirmation, not at render. An empty quantity passes without being parsed; a zero
    // parses to a falsy value and is refused like unreadable text.
    const quantidade = semBrancos(p.ler().quantidade);
    if (!quantidadeValida(quantidade) || (quantidade !== '' && !lerQuantidadeEmMilesimos(quantidade))) {
      return p.avisarNaTela('Quantidade inválida. Use um valor maior que zero, com até três casas.', 'erro');
    }
    umaPorVez(() => lancarComPreco(valor, quantidade));
  };

  const { descricao, unidadeSigla } = alvo;
  return (
    <OverlayValor
      titulo={balcao ? 'Alterar valor unitário' : `Alterar preço: ${descricao}`}
      rotulo={`${balcao ? 'Novo valor' : 'Preço'} unitário por ${unidadeSigla} (R$)`}
      valorInicial={paraCampoDecimal(preco)}
      direita
      dica={`${
        balcao
          ? `Produto: ${descricao}. Valor de tabela: ${formatarReais(base)}.`
          : `Preço de antes: ${formatarReais(base)}.`
      } ${regra}`}
      onConfirmar={confirmarAlterarPreco}
      onFechar={p.fecharOverlay}
    />
  );
}
