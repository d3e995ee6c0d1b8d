// A counter's quote counts as saved once the store server has it: the number on the paper is the one that the
// registers see.

import type { OperadorLogado, Recusa, Resposta } from '../../../compartilhado/api';
import type { SituacaoEntrega } from '../../../compartilhado/entrega';
import { preparar } from '../../dados/conexao';
import { uuidV7 } from '../../util/identificadores';
import { type ClienteLoja, type DavEnviado, ErroServidorLoja, lerConfigRede, modoBalcao } from '../loja-rede';
import { anotarEnvio } from './abandonados';
import { porNaFila } from './envio';
import { conferirVenda, conteudoDaVenda, limparObservacao, type PedidoGravado, salvar } from './gravacao';
import { imprimir } from './impressao';
import { type DavGravado, lerPedido } from './modelo';
import { lojaConfigurada, type NucleoPedidos, recusar } from './nucleo';
import { iniciarDav } from './numeracao';
import { ERRO_GRAVAR_DAV, ERRO_NUMERO_DAV } from './numeros-dav';
import { recusaDoServidor } from './situacao';

const TEMPO_LIMITE_MS = 6000;

export interface EntradaDav {
  apelido: string | null;
  observacao: string;
  /** Left out, the delivery stays as it is. */
  entrega?: boolean | undefined;
}

/** The save key pressed twice is one save. */
export function gravarDav(nucleo: NucleoPedidos, entrada: EntradaDav): Promise<Resposta<DavGravado>> {
  nucleo.gravacaoEmAndamento ??= gravarDavConfirmado(nucleo, entrada).finally(() => {
    nucleo.gravacaoEmAndamento = null;
  });
  return nucleo.gravacaoEmAndamento;
}

async function gravarDavConfirmado(
  nucleo: NucleoPedidos,
  entrada: EntradaDav,
): Promise<Resposta<DavGravado>> {
  const conferida = conferirVenda(nucleo, 'BALCAO');
  if (!conferida.ok) return conferida;
  const signal = AbortSignal.timeout(TEMPO_LIMITE_MS);
  let confirmado: PedidoGravado | undefined;
  if (modoBalcao(nucleo.banco)) {
    const { estado, operador } = conferida.dados;
    const antes = retratoDaVenda(nucleo);
    const aceito = await enviarAoServidor(nucleo, entrada, estado.totalCentavos, operador, signal);
    if (!aceito.ok) return aceito;
    confirmado = aceito.dados;
    // A product scanned meanwhile is not in what the registers will charge.
    if (retratoDaVenda(nucleo) !== antes) {
      const mudou = recusar('O orçamento mudou enquanto era gravado. Confira e grave de novo.');
      return retomarAceito(nucleo, confirmado.id, mudou, signal);
    }
  }
  const { apelido, observacao, entrega } = entrada;
  const salvo = salvar(nucleo, apelido, { origem: 'BALCAO', observacao, entrega, confirmado });
  if (!salvo.ok) return confirmado ? retomarAceito(nucleo, confirmado.id, salvo, signal) : salvo;
  const { id, numero } = salvo.dados;
  // The register that keeps the counters' quotes prints from its own list.
  const semPapel = lerConfigRede(nucleo.banco).servidorFixo;
  const impresso = semPapel ? null : await imprimir(nucleo, id).catch(() => null);
  return {
    ok: true,
    dados: { numero, enviado: true, impressao: impresso?.ok ? impresso.dados.impressao : '' },
  };
}

const retratoDaVenda = (nucleo: NucleoPedidos) => {
  const { clienteId, origemPedidoId } = nucleo.venda.estadoInterno();
  return JSON.stringify([conteudoDaVenda(nucleo), clienteId, origemPedidoId]);
};

/**
 * The server let go of what it took, and here it goes on being written: it is reserved again, before a register sells
 * it as it was sent. Answers why it was not saved.
 */
async function retomarAceito(
  nucleo: NucleoPedidos,
  id: string,
  recusa: Recusa,
  signal: AbortSignal,
): Promise<Recusa> {
  desfazerEdicaoAceita(nucleo, id);
  const { venda, idDavPendente, terminalId, terminalNome } = nucleo;
  if (id !== venda.estadoInterno().origemPedidoId && id !== idDavPendente) return recusa;
  try {
    await lojaConfigurada(nucleo)?.reservar(id, terminalId, terminalNome, signal);
    return recusa;
  } catch (erro) {
    return recusaDoServidor(nucleo, id, erro) ?? recusa;
  }
}

/** The server gets this terminal's copy again: at once, or when the edit on screen is let go. */
function desfazerEdicaoAceita(nucleo: NucleoPedidos, id: string): void {
  if (nucleo.venda.estadoInterno().origemPedidoId === id) nucleo.envioSemResposta = id;
  else if (lerPedido(nucleo.banco, id)) porNaFila(nucleo, id);
}

async function enviarAoServidor(
  nucleo: NucleoPedidos,
  entrada: EntradaDav,
  totalCentavos: number,
  operador: OperadorLogado,
  signal: AbortSignal,
): Promise<Resposta<PedidoGravado>> {
  const loja = lojaConfigurada(nucleo);
  if (!loja) return recusar(ERRO_GRAVAR_DAV);
  const { origemPedidoId } = nucleo.venda.estadoInterno();
  const editado = lerPedido(nucleo.banco, origemPedidoId);
  if (!editado && nucleo.numeroDavIniciado === null) {
    const iniciado = await iniciarDav(nucleo, null, signal);
    if (!iniciado.ok) return iniciado.erro === ERRO_NUMERO_DAV ? recusar(ERRO_GRAVAR_DAV) : iniciado;
  }
  // One id until it is saved: what was sent without an answer is sent again as the same quote.
  if (!editado) nucleo.idDavPendente ??= uuidV7();
  const id = editado?.id ?? nucleo.idDavPendente!;
  const numero = editado?.numero ?? nucleo.numeroDavIniciado!;
  const vendedor = nucleo.vendedorDav ?? operador;
  const dav: DavEnviado = {
    id,
    numero,
    terminalOrigemId: nucleo.terminalId,
    terminalOrigemNome: nucleo.terminalNome,
    operadorId: vendedor.id,
    operadorNome: vendedor.nome,
    clienteId: nucleo.venda.estadoInterno().clienteId,
    apelido: entrada.apelido || null,
    itensJson: JSON.stringify(conteudoDaVenda(nucleo)),
    totalCentavos,
    criadoEm: nucleo.agora().toISOString(),
    observacao: limparObservacao(entrada.observacao),
    entregaSituacao: situacaoDaEntrega(nucleo, editado?.id, entrada.entrega),
    editadoPorTerminalId: editado ? nucleo.terminalId : null,
    jaGravado: editado !== undefined,
  };
  if (!editado) anotarEnvio(nucleo.banco, id);
  try {
    const aceito = await enviar(nucleo, loja, dav, signal);
    nucleo.envioSemResposta = null;
    return { ok: true, dados: { id, numero: aceito } };
  } catch (erro) {
    if (erro instanceof ErroServidorLoja) return recusar(erro.message);
    // It may have arrived all the same: whoever abandons the edit has to undo it there.
    if (editado) nucleo.envioSemResposta = id;
    return recusar(ERRO_GRAVAR_DAV);
  }
}

/** Answers the number under which it was taken. A quote whose number is gone gets another one, once. */
async function enviar(
  nucleo: NucleoPedidos,
  loja: ClienteLoja,
  dav: DavEnviado,
  signal: AbortSignal,
): Promise<number> {
  try {
    await loja.enviarDav(dav, signal);
    return dav.numero;
  } catch (erro) {
    const perdeuNumero = erro instanceof ErroServidorLoja && erro.numeroIndisponivel;
    if (!perdeuNumero) throw erro;
    await loja.liberarNumeroDav(nucleo.terminalId, signal);
    const numero = await loja.reservarNumeroDav(nucleo.terminalId, signal);
    // What is sent next may arrive, and nobody say so.
    if (dav.editadoPorTerminalId) trocarNumero(nucleo, dav.id, numero);
    else nucleo.numeroDavIniciado = numero;
    await loja.enviarDav({ ...dav, numero }, signal);
    return numero;
  }
}

function trocarNumero({ banco }: NucleoPedidos, id: string, numero: number): void {
  preparar(banco, 'UPDATE pedido_salvo SET numero = ?, servidor_avisado = 0 WHERE id = ?').run(numero, id);
}

function situacaoDaEntrega(
  { banco }: NucleoPedidos,
  editadoId: string | undefined,
  entrega: boolean | undefined,
): SituacaoEntrega {
  const atual =
    preparar<{ situacao: SituacaoEntrega }>(
      banco,
      'SELECT entrega_situacao AS situacao FROM pedido_salvo WHERE id = ?',
    ).get(editadoId ?? null)?.situacao ?? 'SEM_ENTREGA';
  if (entrega === undefined) return atual;
  if (!entrega) return 'SEM_ENTREGA';
  return atual === 'SEM_ENTREGA' ? 'PENDENTE' : atual;
}
