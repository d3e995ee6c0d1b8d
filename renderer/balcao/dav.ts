/*
 * Carries a counter quote from its number to its first product, and brings a saved quote back by
 * number. The operations share the state of `p`: `iniciarDavNaTela` takes the number, a seller is
 * confirmed or given up, and a code read too early waits in `codigoAntesDoVendedor` until that is
 * settled. They call one another through `p`, so they have to be installed on the program before
 * use. Refusals by the API are shown on the screen and answered as null or false.
 */
import type { DetalheProduto, Vendedor } from '../../compartilhado/api';
import { vendedorPeloCodigo } from '../../compartilhado/vendedores';
import { SEM_ORCAMENTO } from '../programa/estado';
import type { Programa } from '../programa/programa';

interface OperacoesDoDav {
  escolherProdutoDaLista(produto: Pick<DetalheProduto, 'id' | 'codigo' | 'pesavel' | 'permiteFracao'>): void;
  /**
   * 'vendedor' means that the number is taken and a seller is awaited, 'pesquisa' that products
   * can be entered, and null that no quote was opened.
   */
  iniciarDavNaTela(texto: string): Promise<'pesquisa' | 'vendedor' | null>;
  /**
   * 'lista' means that the code matched nobody and the list was opened; null means that the seller
   * was found but the API refused him.
   */
  confirmarVendedor(codigo: string): Promise<'pesquisa' | 'lista' | null>;
  escolherVendedorNaTela(vendedor: Vendedor): Promise<boolean>;
  desistirDoVendedor(): Promise<void>;
  recuperarOrcamentoPorNumero(numero: number): Promise<boolean>;
  /**
   * A product scanned beside the search line: where the number, the seller or a quantity was expected. Answers a text
   * when no quote opens for it.
   */
  receberCodigoNoBalcao(codigo: string, noVendedor?: boolean): Promise<unknown>;
}

/**
 * Merges the operations into the type of `Programa`. It adds nothing at run time.
 */
declare module '../programa/programa' {
  interface Programa extends OperacoesDoDav {}
}

/** How a counter quote begins: number, seller, first product. */
export function operacoesDoDav(p: Programa): OperacoesDoDav {
  /** Launches the code that was typed before the seller was known. */
  const confirmarCodigoEmEspera = async () => {
    // The code is taken out of the state before it is launched: `receberCodigoNoBalcao` looks at
    // the same field, and a code left there could enter twice.
    const codigo = p.ler().codigoAntesDoVendedor;
    p.mudar({ codigoAntesDoVendedor: '' });
    if (codigo) await p.receberCodigoNoBalcao(codigo);
  };

  // Runs twice for a quote with a seller: first without an id, to get the number, then with the
  // chosen id. Number and seller are taken from the answer each time.
  const iniciar = async (vendedorId?: string) => {
    const resposta = await p.pdv.balcao.iniciarDav(vendedorId);
    if (resposta.ok) p.mudar({ numeroDav: resposta.dados.numero, vendedorDav: resposta.dados.vendedor });
    else p.avisarNaTela(resposta.erro, 'erro');
    return resposta.ok;
  };

  return {
    escolherProdutoDaLista({ id, codigo, pesavel, permiteFracao }) {
      // `entrada` and the pending code hold the same text, because the entry recognises the
      // pending product by comparing them. The focus fields are counters: raising one is a new
      // request even if the last went to the same field.
      p.mudar({
        entrada: String(codigo),
        produtoPendente: { id, codigo: String(codigo), exigeQuantidade: pesavel || permiteFracao },
        quantidade: '1',
        focoQuantidade: p.ler().focoQuantidade + 1,
      });
    },

    async iniciarDavNaTela(texto) {
      if (!(await iniciar())) return null;
      // With sellers to choose from, the typed text waits for the choice; with none it is entered
      // at once.
      if ((await p.pdv.balcao.vendedores()).length > 0) {
        p.mudar({ codigoAntesDoVendedor: texto, focoVendedor: p.ler().focoVendedor + 1 });
        return 'vendedor';
      }
      if (texto) await p.confirmarEntrada(texto);
      return 'pesquisa';
    },

    async confirmarVendedor(codigo) {
      const vendedores = await p.pdv.balcao.vendedores();
      if (vendedores.length === 0) {
        await confirmarCodigoEmEspera();
        return 'pesquisa';
      }
      const vendedor = vendedorPeloCodigo(vendedores, codigo);
      if (vendedor) return (await p.escolherVendedorNaTela(vendedor)) ? 'pesquisa' : null;
      p.abrirOverlay({ tipo: 'vendedor', vendedores });
      return 'lista';
    },

    async escolherVendedorNaTela({ id }: Vendedor) {
      // When this is refused the waiting code stays in the state, so a second choice can still
      // launch it.
      if (!(await iniciar(id))) return false;
      p.mudar({ focoPesquisa: p.ler().focoPesquisa + 1 });
      await confirmarCodigoEmEspera();
      return true;
    },

    async desistirDoVendedor() {
      const { vendedorDav, numeroDav, estadoDaVenda, focoPesquisa } = p.ler();
      // Giving up the seller discards the quote only if it has a number and nothing else: no
      // seller, no items, no saved order behind it. With one item launched, the quote stays, the
      // focus returns to the search and the waiting code is entered.
      const davNovo =
        !vendedorDav &&
        numeroDav !== null &&
        estadoDaVenda.itens.length === 0 &&
        !estadoDaVenda.origemPedidoId;
      if (!davNovo) {
        p.mudar({ focoPesquisa: focoPesquisa + 1 });
        return confirmarCodigoEmEspera();
      }
      const resposta = await p.pdv.balcao.descartarEdicao();
      if (resposta.ok) p.mudar(SEM_ORCAMENTO);
      else p.avisarNaTela(resposta.erro, 'erro');
    },

    async recuperarOrcamentoPorNumero(numero) {
      const { estadoDaVenda, numeroDav } = p.ler();
      // A recovered quote takes the place of the open one, so even a number without items is
      // enough to refuse.
      if (estadoDaVenda.itens.length > 0 || estadoDaVenda.origemPedidoId || numeroDav !== null) {
        p.avisarNaTela('Grave (F2) ou cancele (F4) o orçamento aberto antes de recuperar outro.', 'alerta');
        return false;
      }
      p.avisarNaTela(`Buscando o orçamento ${numero}...`);
      const resposta = await p.pdv.balcao.recuperarNumero(numero);
      if (!resposta.ok) {
        p.avisarNaTela(resposta.erro, 'erro');
        return false;
      }
      const { origemPedidoId, ultimoItemId } = resposta.dados;
      const origem = origemPedidoId ? await p.pdv.balcao.orcamento(origemPedidoId) : null;
      // The reset comes first in the spread, so the seller's name read from the original order
      // survives it.
      p.mudar({
        ...SEM_ORCAMENTO,
        vendedorOrcamento: origem?.vendedorNome ?? null,
        entrada: '',
        quantidade: '',
      });
      // Runs before the selection is set, so that `ultimoItemId` is applied to the reloaded sale.
      await p.recarregarVenda();
      p.mudar({ itemSelecionadoId: ultimoItemId });
      p.avisarNaTela(
        `Orçamento ${numero} recuperado para alterar. F2 grava de novo no mesmo número; F4 desfaz a alteração.`,
        'sucesso',
      );
      return true;
    },

    // The checks go from the earliest stage to the latest: no quote yet, seller awaited, product
    // pending, and then plain entry. Each stage must be settled before the code may go on to the
    // next.
    async receberCodigoNoBalcao(codigo, noVendedor) {
      const { numeroDav, estadoDaVenda, codigoAntesDoVendedor, produtoPendente, quantidade } = p.ler();
      if (numeroDav === null && !estadoDaVenda.origemPedidoId) {
        if ((await p.iniciarDavNaTela(codigo)) !== null) return;
        // The notice is read afresh, since the failed opening has just written its reason there.
        // It has to be read before the next call replaces it.
        const motivo = `O código ${codigo} não entrou. ${p.ler().aviso?.texto ?? ''}`.trim();
        p.avisarNaTela(motivo, 'erro');
        return motivo;
      }
      if (noVendedor) {
        // Only one code can wait. A second is refused aloud instead of silently replacing the
        // first.
        if (codigoAntesDoVendedor) {
          return p.avisarNaTela(`O código ${codigo} não entrou: escolha antes o vendedor.`, 'alerta');
        }
        p.mudar({ codigoAntesDoVendedor: codigo });
        return p.avisarNaTela(`Código ${codigo} lido. Ele entra depois do vendedor.`);
      }
      if (produtoPendente) {
        if (produtoPendente.exigeQuantidade && quantidade.trim() === '') {
          return p.avisarNaTela(
            `O código ${codigo} não entrou: digite antes a quantidade do produto pendente.`,
            'alerta',
          );
        }
        // Entering the pending product's own code launches it with the quantity on screen, which
        // makes room for the new code.
        await p.confirmarEntrada(produtoPendente.codigo);
        // Its quantity was refused, and has the focus.
        if (p.ler().produtoPendente) return;
      }
      await p.confirmarEntrada(codigo);
    },
  };
}
