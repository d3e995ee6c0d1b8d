import type { Contexto } from '../contexto';
import { LIMITE_ENCERRAMENTO_MS } from '../servicos/saida-do-programa';
import type { Processo } from './estado';

/** The one stop sequence: later calls wait for the first. */
export function encerrarServicos(processo: Processo): Promise<void> {
  processo.encerramentoDosServicos ??= encerrar(processo);
  return processo.encerramentoDosServicos;
}

async function encerrar({ ctx, paradas }: Processo): Promise<void> {
  if (!ctx) return;
  // What wakes by itself stops first; the database closes last.
  for (const parar of paradas) await passo('um trabalho que se repete', parar);
  await passo('a fila de impressão', () => ctx.impressao.encerrar());
  await devolverReservas(ctx);
  await passo('os dispositivos', () => ctx.dispositivos.fecharTodos());
  await passo('a sessão do operador', () => ctx.sessao.encerrar());
  await passo('o banco de dados', () => ctx.banco.close());
}

/** The order on screen and the number of a quote must not wait for their reservations to run out. */
async function devolverReservas({ pedidos }: Contexto): Promise<void> {
  await passo('a venda em andamento', () => pedidos.descartarEdicao());
  await passo('o número do orçamento', () => pedidos.liberarNumeroAberto(true));
}

/** One step that fails must not keep the others, down to the database's close, from running. */
async function passo(nome: string, parar: () => unknown): Promise<void> {
  try {
    await parar();
  } catch (erro) {
    console.error(`Ao encerrar, falhou ${nome}:`, erro);
  }
}

/** The quit that the tray menu asks for: gives back what this terminal reserved, then closes. */
export async function sair(processo: Processo): Promise<void> {
  const { ctx, plataforma } = processo;
  processo.saindo = true;
  let relogio: NodeJS.Timeout | undefined;
  if (ctx && !processo.encerrando && !processo.liberandoAoSair) {
    processo.liberandoAoSair = true;
    relogio = setTimeout(() => plataforma.terminar(0), LIMITE_ENCERRAMENTO_MS).unref();
    await devolverReservas(ctx);
  }
  if (processo.janela && !(await processo.janela.fechar())) {
    // Called off: the program goes on as if nothing had been asked.
    clearTimeout(relogio);
    processo.liberandoAoSair = false;
    return;
  }
  plataforma.terminar(0);
}
