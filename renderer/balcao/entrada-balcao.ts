/*
 * Decides what the counter does with a confirmed text. A plain code is looked up and left pending
 * at the quantity field; the same code confirmed again launches the product with the quantity
 * typed there. A text that needs no such stop goes straight to `lancamentos`. The pending product
 * lives in the state of `p`, so other operations can set it or see whether it was launched.
 */
import { lerQuantidadeEmMilesimos } from '../../compartilhado/dinheiro';
import { produtoParaQuantidadeNoBalcao } from '../../compartilhado/pesquisa-balcao';
import type { Programa } from '../programa/programa';
import type { Lancamentos } from '../venda/operacoes/lancamento';
import {
  comQuantidade,
  QUANTIDADE_INVALIDA,
  quantidadeValida,
  semBrancos,
  trazQuantidade,
} from '../venda/operacoes/quantidade-da-entrada';

/**
 * Quantities are counted in thousandths: 1000 is one unit.
 */
const UMA_UNIDADE = 1000;

/** On the counter a product stops at the quantity field first; the Enter there launches it. */
export function entradaDoBalcao(p: Programa, lancamentos: Lancamentos): (texto: string) => Promise<void> {
  const esvaziar = () => p.mudar({ produtoPendente: null, entrada: '', quantidade: '' });

  // Leaves the product pending and asks for the focus again. Callers rely on this: a product still
  // pending after its confirmation is one whose quantity was refused.
  const recusarQuantidade = (motivo: string) => {
    p.avisarNaTela(motivo, 'erro');
    p.mudar({ focoQuantidade: p.ler().focoQuantidade + 1 });
  };

  const lancarPendente = async (pendente: { id: string; codigo: string }) => {
    const quantidade = semBrancos(p.ler().quantidade);
    if (!quantidadeValida(quantidade)) return recusarQuantidade(QUANTIDADE_INVALIDA);
    if (quantidade !== '' && lerQuantidadeEmMilesimos(quantidade) === 0) {
      return recusarQuantidade('Quantidade deve ser maior que zero.');
    }
    // Code and quantity are already in hand, so the fields are free for the next product while the
    // launch is awaited.
    esvaziar();
    const { id: produtoId, codigo } = pendente;
    // An empty quantity launches one unit. A typed one is joined to the code, and the known id
    // goes along with it.
    if (quantidade === '') await lancamentos.lancarProduto(produtoId, UMA_UNIDADE);
    else await lancamentos.lancarEntrada(comQuantidade(quantidade, codigo), { produtoId });
  };

  return async digitado => {
    const texto = digitado.trim();
    const { produtoPendente } = p.ler();
    // The comparison is by text, so the code must be confirmed just as it was stored. Another code
    // goes on below as a new entry.
    if (produtoPendente?.codigo === texto) return lancarPendente(produtoPendente);
    // Only a text that begins with a digit is an entry here; a name typed for the search does
    // nothing.
    if (texto === '' || !/^[0-9]/.test(texto)) return;

    // A quantity inside the text takes precedence, and the one in the field is then ignored.
    const quantidade = trazQuantidade(texto) ? '' : semBrancos(p.ler().quantidade);
    if (!quantidadeValida(quantidade)) return recusarQuantidade(QUANTIDADE_INVALIDA);
    // Only a bare code without a quantity stops at the quantity field. With a quantity already
    // given, or when the lookup finds nothing, the text is launched directly below.
    if (/^[0-9]+$/.test(texto) && quantidade === '') {
      const achado = await produtoParaQuantidadeNoBalcao(p.pdv.catalogo, texto, quantidade);
      if (achado) {
        const { produto, exigeQuantidade, quantidadeInicial } = achado;
        p.mudar({
          // It may have been scanned elsewhere, or before there was a quote.
          entrada: texto,
          produtoPendente: { id: produto.id, codigo: texto, exigeQuantidade },
          quantidade: quantidadeInicial,
          focoQuantidade: p.ler().focoQuantidade + 1,
        });
        if (exigeQuantidade) {
          p.avisarNaTela('Digite o peso na Quantidade, ou tecle Enter para lançar 1.');
        }
        return;
      }
    }
    esvaziar();
    await lancamentos.lancarEntrada(comQuantidade(quantidade, texto));
  };
}
