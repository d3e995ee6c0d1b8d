// Every way out of the program: the close button, a quit, an update, a fresh start.

import type { Resposta } from '../../compartilhado/api';
import type { Contexto } from '../contexto';
import { causaDoErro } from '../ipc/protegido';
import type { DecisaoDeFechamento } from '../plataforma/contrato';
import { modoBalcao } from '../servicos/loja-rede';
import {
  decidirFechamento,
  ESPERA_FILA_IMPRESSAO_MS,
  LIMITE_ENCERRAMENTO_MS,
  TETO_SAIDA_ATUALIZACAO_MS,
} from '../servicos/saida-do-programa';
import { esperarComTeto } from '../util/tempo-limite';
import type { Processo } from './estado';
import { encerrarImpressao } from './impressao';
import { caixaServidor } from './segundo-plano';

/** A sale that waits for its note still has a receipt to print. */
const ESPERA_VENDA_MS = 4000;
/** A document should not be cut in the middle. */
const ESPERA_DOCUMENTOS_MS = 5000;
/** Long enough to read the answer that announces it. */
export const SEGUNDOS_ATE_REABRIR = 3;

/** The close button: hides a store server, and never lets a sale in progress vanish unasked. */
export function aoPedirFechamento(processo: Processo): DecisaoDeFechamento {
  const { ctx, fase } = processo;
  const decisao = decidirFechamento({
    saindo: fase !== 'ABERTO',
    saindoParaAtualizar: fase === 'ATUALIZANDO',
    caixaServidor: caixaServidor(processo),
    temBandeja: processo.bandeja !== null,
  });
  if (decisao === 'ESCONDER') return 'ESCONDER';
  if (ctx && fase !== 'ATUALIZANDO' && fase !== 'PERDENDO_VENDA' && temVendaAGuardar(ctx)) {
    const guardada = guardar(ctx);
    if (!guardada.ok) {
      processo.fase = 'ABERTO';
      processo.reabrirAoTerminar = false;
      processo.atualizarAoSair = true;
      void perguntarSobreAVenda(processo, guardada.erro).catch(erro => console.error(erro));
      return 'MANTER';
    }
  }
  if (fase !== 'LIBERANDO' && fase !== 'ATUALIZANDO') processo.fase = 'ENCERRANDO';
  return 'FECHAR';
}

/** A counter's document keeps its reserved number instead of becoming an order. */
function temVendaAGuardar(ctx: Contexto): boolean {
  if (modoBalcao(ctx.banco) || ctx.pedidos.davAberto()) return false;
  return ctx.venda.estado().itens.length > 0 && !ctx.venda.finalizando;
}

function guardar(ctx: Contexto): Resposta<unknown> {
  try {
    return ctx.guardarVendaInterrompida();
  } catch (erro) {
    console.error('Não foi possível guardar a venda interrompida:', erro);
    return { ok: false, erro: causaDoErro(erro) };
  }
}

/** Before a fresh start, which neither asks nor stays: as much of the sale as can be kept. */
export async function guardarSemPerguntar(processo: Processo): Promise<void> {
  const { ctx } = processo;
  await esperarVendas(processo);
  if (!ctx?.banco.open || !temVendaAGuardar(ctx)) return;
  const guardada = guardar(ctx);
  if (!guardada.ok) console.error('A venda aberta não foi guardada:', guardada.erro);
}

async function perguntarSobreAVenda(processo: Processo, motivo: string): Promise<void> {
  const comPagamento = (processo.ctx?.venda.estado().pagamentos.length ?? 0) > 0;
  const saida = comPagamento ? 'remova o pagamento' : 'cancele-a';
  const botao = await processo.janela?.perguntar({
    titulo: 'Venda em andamento',
    mensagem: comPagamento ? 'Há uma venda com pagamento lançado.' : 'A venda aberta não pôde ser guardada.',
    detalhe: `${motivo.replace(/\.$/, '')}. Volte para finalizar a venda ou ${saida} antes de fechar.`,
    botoes: ['Voltar para a venda', 'Fechar e perder esta venda'],
  });
  if (botao !== 1) return;
  processo.fase = 'PERDENDO_VENDA';
  await processo.janela?.fechar();
}

/** The window is gone: everything stops, within a ceiling, and the process ends. */
export async function aoFecharJanela(processo: Processo): Promise<void> {
  processo.janela = null;
  // These end the process themselves.
  if (processo.fase === 'LIBERANDO' || processo.fase === 'ATUALIZANDO') return;
  processo.fase = 'ENCERRANDO';
  tirarIcone(processo);
  await esperarVendas(processo);
  if (!processo.reabrirAoTerminar) {
    await encerrarImpressao(processo, ESPERA_DOCUMENTOS_MS);
    setTimeout(() => terminar(processo), LIMITE_ENCERRAMENTO_MS).unref();
    await encerrarServicos(processo);
    await atualizarAoSair(processo);
  }
  terminar(processo);
}

/** The system or the terminal asks the program to end: as the close button, but never only hidden. */
export async function fecharPrograma(processo: Processo): Promise<void> {
  if (processo.fase === 'ABERTO') processo.fase = 'SAINDO';
  processo.atualizarAoSair = false;
  if (processo.janela) await processo.janela.fechar();
  else if (processo.fase === 'SAINDO') await aoFecharJanela(processo);
}

/** The quit that the tray menu asks for: gives back what this terminal reserved, then closes. */
export async function sair(processo: Processo): Promise<void> {
  let relogio: NodeJS.Timeout | undefined;
  if (processo.ctx && (processo.fase === 'ABERTO' || processo.fase === 'SAINDO')) {
    processo.fase = 'LIBERANDO';
    relogio = setTimeout(() => terminar(processo), LIMITE_ENCERRAMENTO_MS).unref();
    await esperarVendas(processo);
    await processo.paradas.parar(['edicao', 'numeroDav']);
  }
  if (processo.janela && !(await processo.janela.fechar())) {
    // Called off: the program goes on as if nothing had been asked.
    clearTimeout(relogio);
    return;
  }
  await atualizarAoSair(processo);
  terminar(processo);
}

/** A release that waits enters once the operator has closed the program. */
async function atualizarAoSair(processo: Processo): Promise<void> {
  const { atualizarAoSair, reabrirAoTerminar, atualizacao } = processo;
  if (atualizarAoSair && !reabrirAoTerminar) await atualizacao?.instalarAoSair();
}

/** What the updater calls around its installer, which waits for this process to end. */
export function ganchosDaAtualizacao(processo: Processo) {
  return {
    antes: () => prepararSaidaParaAtualizar(processo),
    depois() {
      setTimeout(() => terminar(processo), TETO_SAIDA_ATUALIZACAO_MS).unref();
      void sair(processo);
    },
    /** With its services stopped, this process can't sell any more. */
    aoFalhar: () => reabrirAgora(processo),
  };
}

async function prepararSaidaParaAtualizar(processo: Processo): Promise<void> {
  processo.fase = 'ATUALIZANDO';
  tirarIcone(processo);
  await esperarVendas(processo);
  await encerrarImpressao(processo, ESPERA_FILA_IMPRESSAO_MS);
  await esperarComTeto(encerrarServicos(processo), LIMITE_ENCERRAMENTO_MS);
}

/** A new identity, store or store server never reaches services that are already built. */
export function reabrirPrograma(processo: Processo): void {
  setTimeout(() => void reabrirAgora(processo), SEGUNDOS_ATE_REABRIR * 1000);
}

/** Without stopping the services, which may be what hangs. All that is pending stands in the database. */
export async function reabrirAgora(processo: Processo): Promise<void> {
  processo.reabrirAoTerminar = true;
  await guardarSemPerguntar(processo);
  terminar(processo);
}

/** The one stop sequence: later calls wait for the first. */
export function encerrarServicos(processo: Processo): Promise<void> {
  processo.encerramentoDosServicos ??= processo.paradas.parar();
  return processo.encerramentoDosServicos;
}

export async function esperarVendas({ ctx }: Processo): Promise<void> {
  if (ctx) await esperarComTeto(ctx.venda.aguardarConclusao(), ESPERA_VENDA_MS);
}

function tirarIcone(processo: Processo): void {
  processo.bandeja?.remover();
  processo.bandeja = null;
}

function terminar({ ctx, plataforma, reabrirAoTerminar }: Processo): void {
  // The exit itself may wait for a silent name server. A program that is started meanwhile needs the counters' port.
  ctx?.servidorLoja.parar();
  if (reabrirAoTerminar) plataforma.reabrir();
  plataforma.terminar(0);
}
