import { setTimeout } from 'node:timers/promises';
import { criarContexto } from '../main/contexto';
import { gravarConfiguracao } from '../main/dados/configuracao';
import type { Base } from './medir-base';

const PORTA = 17_410;
const CHAVE = 'A1B2C3';

/** The terminal as the store's server, with a cashier who scans: each scan answers how long it took since it was due. */
export function abrirServidor({ banco, caminho }: Base) {
  gravarConfiguracao(banco, 'lojaServidorAtivo', '1');
  gravarConfiguracao(banco, 'lojaChave', CHAVE);
  gravarConfiguracao(banco, 'lojaPorta', String(PORTA));
  const ctx = criarContexto({ caminhoBanco: caminho, versao: '', identidadeDesenvolvimento: true });
  ctx.servidorLoja.aplicar();
  return {
    ctx,
    endereco: { endereco: `http://127.0.0.1:${PORTA}`, chave: CHAVE, organizacaoId: ctx.organizacaoId },
    async bipar(ritmoMs: number): Promise<number> {
      const devido = performance.now() + ritmoMs;
      await setTimeout(ritmoMs);
      ctx.venda.lancarEntrada('7891000100103');
      const tempo = performance.now() - devido;
      ctx.venda.substituirEstado({ ...ctx.venda.estadoInterno(), itens: [] });
      return tempo;
    },
    async fechar(): Promise<void> {
      ctx.servidorLoja.parar();
      await ctx.pedidos.encerrar();
      // What is measured next sells alone.
      ctx.banco.exec(`DELETE FROM configuracao WHERE chave IN ('lojaServidorAtivo', 'lojaPapelFixo')`);
      ctx.banco.close();
    },
  };
}
