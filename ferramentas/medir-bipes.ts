/*
 * Sells without pause while a given promise is pending, then makes 50 more sales as the baseline.
 * `abrirCaixa` logs in, opens the cash session and returns a function that makes one whole sale
 * and adds its times to the lists it is given. The work must already be running when it is passed
 * in, and both share one process, so whatever blocks the event loop shows up in the scans.
 */
import { setTimeout } from 'node:timers/promises';
import type { Contexto } from '../main/contexto';
import type { Linha } from './medir-linha';

const RITMO_MS = 20;
const ITENS = 10;

interface Tempos {
  /** From the scan that is due to its answer. */
  bipes: number[];
  /** How long the storing of a sale holds everything else up. */
  gravacoes: number[];
}

/** A cashier who sells while something else goes on, and then in peace. */
export async function venderDurante(
  ctx: Contexto,
  nome: string,
  trabalho: Promise<unknown>,
): Promise<Linha[]> {
  let trabalhando = true;
  // Success and failure both end the loop, and awaiting `fim` later passes a failure on. The flag
  // is read between sales, so the last one is always completed.
  const fim = trabalho.finally(() => {
    trabalhando = false;
  });
  const vender = await abrirCaixa(ctx);
  const tempos: Tempos = { bipes: [], gravacoes: [] };
  while (trabalhando) await vender(tempos);
  await fim;
  const emPaz: Tempos = { bipes: [], gravacoes: [] };
  while (emPaz.gravacoes.length < 50) await vender(emPaz);
  ctx.banco.exec(`UPDATE sessao_caixa SET status = 'FECHADA' WHERE status = 'ABERTA'`);

  // The worst single time, whereas the table judges the p95.
  const pior = ({ bipes, gravacoes }: Tempos) =>
    `um bipe ${Math.max(...bipes).toFixed(1)} ms, gravar uma venda ${Math.max(...gravacoes).toFixed(1)} ms`;
  console.log(`No pior caso, durante ${nome}: ${pior(tempos)}; em paz: ${pior(emPaz)}.`);
  const linha = (oQue: string, medida: keyof Tempos): Linha => ({
    nome: `${oQue} durante ${nome}`,
    tempos: tempos[medida],
    referencia: { nome: 'o mesmo, em paz', tempos: emPaz[medida] },
    limite: { ms: 50 },
  });
  return [linha('bipe', 'bipes'), linha('gravar venda', 'gravacoes')];
}

async function abrirCaixa({ banco, caixa, sessao, venda }: Contexto) {
  // A new terminal gets its operators with the first piece of its catalogue.
  while (!sessao.entrar(2, '4862').ok) await setTimeout(RITMO_MS);
  await caixa.abrir(0);
  const dinheiro = banco.prepare(`SELECT id FROM finalizadora WHERE tipo = 'DINHEIRO'`).pluck().get();
  return async ({ bipes, gravacoes }: Tempos) => {
    for (let item = 0; item < ITENS; item++) {
      // Taken before the wait, so a late timer counts: a scan due at 20 ms that starts at 75 and
      // takes 2 is recorded as 57.
      const devido = performance.now() + RITMO_MS;
      await setTimeout(RITMO_MS);
      venda.lancarEntrada('7891000100103');
      bipes.push(performance.now() - devido);
    }
    const { totalCentavos } = venda.estado();
    venda.adicionarPagamento({ finalizadoraId: dinheiro as string, valorCentavos: totalCentavos });
    const inicio = performance.now();
    const resposta = venda.finalizar({ emitirFiscal: false });
    // Stops the clock when the call returns, before its promise settles: only the synchronous part
    // holds up the rest.
    gravacoes.push(performance.now() - inicio);
    const finalizada = await resposta;
    if (!finalizada.ok) throw new Error(finalizada.erro);
  };
}
