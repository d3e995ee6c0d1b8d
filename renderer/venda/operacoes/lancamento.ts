/*
 * Sends a text or a known product to the back end and brings the answer to the screen. Both
 * entries share `receber`, which shows the changed sale or turns a refusal into an overlay, a
 * notice or the general handling of refusals. What a decision or a release leads to runs through
 * `fila.continuar`: the queue waits for it before its next launch, so a repeat goes in ahead of
 * what was scanned meanwhile. The repeat is the same launch again, and a second refusal is handled
 * like the first.
 */
import type { EntradaLancada, OrigemPeso, Resposta } from '../../../compartilhado/api';
import type { Programa } from '../../programa/programa';
import type { FilaDeLancamentos } from './fila-lancamentos';

export interface Lancamentos {
  /** `produtoId` when the product is known already, and the text only says how much of it. */
  lancarEntrada(
    texto: string,
    opcoes?: { produtoId?: string; precoBalcaoId?: string; liberacaoId?: string },
  ): Promise<void>;
  lancarProduto(
    produtoId: string,
    quantidadeMilesimos: number,
    precoBalcaoId?: string | null,
    origemPeso?: OrigemPeso,
  ): Promise<void>;
}

/** The two ways into the sale, with every question that a refusal may lead to. */
export function criarLancamentos(p: Programa, fila: FilaDeLancamentos): Lancamentos {
  // False comes back once the refusal has been handed on; it doesn't wait for the operator's
  // answer.
  const receber = async (
    resposta: Resposta<EntradaLancada>,
    repetir: (liberacaoId?: string) => Promise<void>,
  ): Promise<boolean> => {
    if (resposta.ok) {
      p.mudar({ itemSelecionadoId: resposta.dados.itemId, itemAntesDaRecusa: null });
      p.receberVenda(resposta.dados.estado);
      return true;
    }
    p.mudar({ itemAntesDaRecusa: p.ler().itemSelecionadoId });
    const { erro, produtoRepetido, precadastroPesavel } = resposta;
    if (produtoRepetido) {
      p.abrirOverlay({
        tipo: 'produto-repetido',
        descricao: produtoRepetido.descricao,
        escolher(decisao) {
          p.fecharOverlay();
          // The decision must be stored before the repeat, and one continuation holds both, so no
          // queued product gets between them.
          return fila.continuar(async () => {
            await p.pdv.venda.decidirProdutoRepetido(decisao);
            await repetir();
          });
        },
      });
    } else if (precadastroPesavel && (await p.pdv.precadastro.disponivel()).pode) {
      p.avisarNaTela(erro, 'alerta');
      p.abrirOverlay({ tipo: 'precadastro-pesavel', ...precadastroPesavel });
    } else {
      p.tratarRecusa(resposta, id => fila.continuar(() => repetir(id)));
    }
    return false;
  };

  const lancamentos: Lancamentos = {
    async lancarEntrada(texto, opcoes = {}) {
      const { produtoId = null, precoBalcaoId = null, liberacaoId = null } = opcoes;
      const resposta = await p.pdv.venda.lancarEntrada(texto, liberacaoId, precoBalcaoId, produtoId);
      // A new release replaces the one in `opcoes`; after a repeated product there is none, and
      // the same options go again.
      const entrou = await receber(resposta, novaLiberacao =>
        lancamentos.lancarEntrada(texto, novaLiberacao ? { ...opcoes, liberacaoId: novaLiberacao } : opcoes),
      );
      if (entrou && resposta.ok && resposta.dados.aviso) p.avisarNaTela(resposta.dados.aviso, 'alerta');
    },

    // The back end finds the release of a product launch by itself.
    async lancarProduto(produtoId, quantidadeMilesimos, precoBalcaoId = null, origemPeso = 'MANUAL') {
      const lancamento = [produtoId, quantidadeMilesimos, precoBalcaoId, origemPeso] as const;
      const resposta = await p.pdv.venda.lancarProduto(...lancamento);
      await receber(resposta, () => lancamentos.lancarProduto(...lancamento));
    },
  };
  return lancamentos;
}
