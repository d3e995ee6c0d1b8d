import type { EstadoVenda, Recusa } from '../../../compartilhado/api';
import { TECLA_DOBRADA_MS } from '../../kit';
import type { Repetir } from '../../programa/estado';
import type { AvisoDiaAnterior } from '../../programa/overlays';
import type { Programa } from '../../programa/programa';
import { lerPorTras } from '../../programa/tentar';

interface OperacoesComuns {
  /** Shows the sale that an operation answered. */
  receberVenda(venda: EstadoVenda): void;
  recarregarVenda(): Promise<void>;
  recarregarCaixa(): Promise<void>;
  /** A refusal that leads to a question asks it; any other is read. */
  tratarRecusa(recusa: Recusa, repetir?: Repetir): void;
  avisarCaixaDiaAnterior(aviso: AvisoDiaAnterior): void;
  /** Asked for twice, as by a key pressed twice, the same document comes out once; both get the one answer. */
  imprimirUmaVez<T>(documento: string, imprimir: () => Promise<T>): Promise<T>;
}

declare module '../../programa/programa' {
  interface Programa extends OperacoesComuns {}
}

export function operacoesComuns(p: Programa): OperacoesComuns {
  let leituraDaVenda = 0;
  let lendoEstados = false;
  const impressoes = new Map<string, Promise<unknown>>();

  /** After each change of the sale; the next scan doesn't wait for it. */
  const lerEstados = async () => {
    if (lendoEstados) return;
    lendoEstados = true;
    try {
      p.mudar({ statusSync: await p.pdv.sync.status() });
      p.mudar({ estadoFiscal: await p.pdv.fiscal.estado() });
    } finally {
      lendoEstados = false;
    }
  };

  return {
    receberVenda(estadoDaVenda) {
      // Whatever was asked before is older than this.
      leituraDaVenda++;
      const { itemSelecionadoId } = p.ler();
      const aindaExiste = estadoDaVenda.itens.some(item => item.id === itemSelecionadoId);
      p.mudar({
        estadoDaVenda,
        // F5 may have come while the sale was being saved or cancelled: there is nothing left to pay.
        ...(estadoDaVenda.itens.length === 0 && { emFinalizacao: false }),
        itemSelecionadoId: aindaExiste ? itemSelecionadoId : estadoDaVenda.ultimoItemId,
      });
      lerPorTras(lerEstados);
    },

    async recarregarVenda() {
      const leitura = ++leituraDaVenda;
      const estadoDaVenda = await p.pdv.venda.estado();
      if (leitura === leituraDaVenda) p.receberVenda(estadoDaVenda);
    },

    async recarregarCaixa() {
      p.mudar({ sessaoDeCaixa: await p.pdv.caixa.sessaoAberta() });
    },

    tratarRecusa(recusa, repetir) {
      const { erro, caixaDiaAnterior, liberacao } = recusa;
      if (caixaDiaAnterior) p.avisarCaixaDiaAnterior({ ...caixaDiaAnterior, mensagem: erro });
      else if (liberacao && repetir) p.tratarLiberacao(recusa, repetir);
      else p.avisarNaTela(erro, 'erro');
    },

    avisarCaixaDiaAnterior(aviso) {
      p.avisarNaTela(aviso.mensagem, 'alerta');
      p.abrirOverlay({ tipo: 'caixa-dia-anterior', aviso });
    },

    imprimirUmaVez<T>(documento: string, imprimir: () => Promise<T>) {
      const pedida = impressoes.get(documento) as Promise<T> | undefined;
      if (pedida) return pedida;
      const resposta = imprimir();
      impressoes.set(documento, resposta);
      const dobrada = new Promise(passou => setTimeout(passou, TECLA_DOBRADA_MS));
      void Promise.allSettled([resposta, dobrada]).then(() => impressoes.delete(documento));
      return resposta;
    },
  };
}
