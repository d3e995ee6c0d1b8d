import type { Resposta } from '../../compartilhado/api';
import type { Contexto } from '../contexto';
import { mensagemDoErro } from '../ipc/protegido';
import type { DecisaoDeFechamento } from '../plataforma/contrato';
import { modoBalcao } from '../servicos/loja-rede';
import { decidirFechamento, LIMITE_ENCERRAMENTO_MS } from '../servicos/saida-do-programa';
import { encerrarServicos } from './encerramento';
import type { Processo } from './estado';
import { encerrarImpressao } from './impressao';
import { caixaServidor } from './segundo-plano';

/** A document should not be cut in the middle. */
const ESPERA_FILA_IMPRESSAO_MS = 5000;

/** The close button: hides a store server, and never lets a sale in progress vanish unasked. */
export function aoPedirFechamento(processo: Processo): DecisaoDeFechamento {
  const decisao = decidirFechamento({
    saindo: processo.saindo,
    saindoParaAtualizar: processo.saindoParaAtualizar,
    caixaServidor: caixaServidor(processo),
    temBandeja: processo.bandeja !== null,
  });
  if (decisao === 'ESCONDER') return 'ESCONDER';
  const { ctx } = processo;
  if (!ctx || processo.saindoParaAtualizar || processo.fecharMesmoAssim || !temVendaAGuardar(ctx))
    return 'FECHAR';

  const guardada = guardar(ctx);
  if (guardada.ok) return 'FECHAR';
  processo.saindo = false;
  void perguntarSobreAVenda(processo, guardada.erro).catch(erro => console.error(erro));
  return 'MANTER';
}

/** A counter's document keeps its reserved number instead of becoming an order. */
function temVendaAGuardar(ctx: Contexto): boolean {
  if (modoBalcao(ctx.banco) || ctx.pedidos.temDavAberto()) return false;
  return ctx.venda.estado().itens.length > 0 && !ctx.venda.finalizando;
}

function guardar(ctx: Contexto): Resposta<unknown> {
  try {
    return ctx.guardarVendaInterrompida();
  } catch (erro) {
    console.error('Não foi possível guardar a venda interrompida:', erro);
    return { ok: false, erro: mensagemDoErro(erro) };
  }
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
  processo.fecharMesmoAssim = true;
  processo.saindo = true;
  await processo.janela?.fechar();
}

/** The window is gone: everything stops, within a ceiling, and the process ends. */
export async function aoFecharJanela(processo: Processo): Promise<void> {
  processo.janela = null;
  // A quit that was asked for ends the process itself.
  if (processo.liberandoAoSair) return;
  processo.encerrando = true;
  processo.bandeja?.remover();
  processo.bandeja = null;
  await encerrarImpressao(processo, ESPERA_FILA_IMPRESSAO_MS);
  setTimeout(() => processo.plataforma.terminar(0), LIMITE_ENCERRAMENTO_MS).unref();
  await encerrarServicos(processo);
  processo.plataforma.terminar(0);
}

/** The system or the terminal asks the program to end: as the close button, but never only hidden. */
export async function fecharPrograma(processo: Processo): Promise<void> {
  processo.saindo = true;
  await (processo.janela ? processo.janela.fechar() : aoFecharJanela(processo));
}
