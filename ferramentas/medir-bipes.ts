import { setTimeout } from 'node:timers/promises';
import type { Contexto } from '../main/contexto';
import type { Linha } from './medir-linha';

const RITMO_MS = 20;

/** A cashier who sells while something else goes on, and then in peace: from the scan that is due to its answer. */
export async function biparDurante(
  { venda }: Contexto,
  nome: string,
  trabalho: Promise<unknown>,
): Promise<Linha> {
  const bipar = async () => {
    const devido = performance.now() + RITMO_MS;
    await setTimeout(RITMO_MS);
    venda.lancarEntrada('7891000100103');
    const tempo = performance.now() - devido;
    venda.substituirEstado({ ...venda.estadoInterno(), itens: [] });
    return tempo;
  };
  let trabalhando = true;
  const fim = trabalho.finally(() => {
    trabalhando = false;
  });
  const tempos: number[] = [];
  while (trabalhando) tempos.push(await bipar());
  await fim;
  const emPaz: number[] = [];
  while (emPaz.length < 200) emPaz.push(await bipar());
  const [pior, semTrabalho] = [tempos, emPaz].map(lista => Math.max(...lista).toFixed(1));
  console.log(`Um bipe durante ${nome} esperou no máximo ${pior} ms; em paz, ${semTrabalho} ms.`);
  return {
    nome: `bipe durante ${nome}`,
    tempos,
    referencia: { nome: 'o mesmo, em paz', tempos: emPaz },
    limite: { ms: 50 },
  };
}
