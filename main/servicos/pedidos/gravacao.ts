/*
 * Turns the sale on screen into a row of pedido_salvo, either a new order or the rewritten one
 * being edited. salvar runs the checks of conferirVenda, settles id and number, writes the row and
 * queues a PEDIDO_SALVO entry in one transaction, and then clears the sale. The quote path of a
 * counter calls conferirVenda and conteudoDaVenda earlier, to send the sale to the store server,
 * and comes here with what was accepted. The shared state lives in nucleo: the number, id and
 * unanswered edit kept there survive a refusal and are reset after the transaction.
 */
import type { EstadoVenda, OperadorLogado, Resposta, Vendedor } from '../../../compartilhado/api';
import { emTransacao, preparar } from '../../dados/conexao';
import { finalizadoraPorId } from '../../dados/consultas';
import { uuidV7 } from '../../util/identificadores';
import { modoBalcao } from '../loja-rede';
import { formaExigeCliente } from '../venda/credito';
import { somar } from '../venda/modelo';
import { esquecerEnvio } from './abandonados';
import { enviarPendentes, porNaFila } from './envio';
import { type ConteudoPedido, ehFinal, lerPedido } from './modelo';
import { type NucleoPedidos, recusar } from './nucleo';
import { consumirNumeroDav, ERRO_GRAVAR_DAV, reservarNumeroDav, validarNumeroDav } from './numeros-dav';
import { anotarTrocada } from './versoes';

/** The observation, and the delivery address that the counter folds into it. */
const LIMITE_OBSERVACAO = 820;

export interface PedidoGravado {
  numero: number;
  id: string;
}

export interface OpcoesGravacao {
  /**
   * Also decides whether the chosen salesperson counts and which key a refusal names. An edit
   * leaves the origem stored on the row as it was.
   */
  origem?: 'CAIXA' | 'BALCAO';
  /** Null keeps the stored one; an empty text clears it. */
  observacao?: string | null;
  /** Left out, the delivery stays as it is. */
  entrega?: boolean | undefined;
  /** What the store server has accepted already; a counter saves nothing without it. */
  confirmado?: PedidoGravado | undefined;
}

/** Freezes the sale on screen as an order and empties the screen for the next customer. */
export function salvar(
  nucleo: NucleoPedidos,
  apelido: string | null,
  { origem = 'CAIXA', observacao = null, entrega, confirmado }: OpcoesGravacao = {},
): Resposta<PedidoGravado> {
  const { banco, venda, fila, terminalId } = nucleo;
  if (venda.finalizando) return recusar('A venda está sendo finalizada. Aguarde a conclusão.');
  if (modoBalcao(banco) && !confirmado) return recusar(ERRO_GRAVAR_DAV);
  const conferida = conferirVenda(nucleo, origem);
  if (!conferida.ok) return conferida;
  const { operador, estado } = conferida.dados;
  const editado = lerPedido(banco, venda.estadoInterno().origemPedidoId);
  // This has to come before the write: atualizar sets the status back to SALVO and would reopen an
  // order already sold or cancelled.
  if (editado && ehFinal(editado.status)) {
    const fim = editado.status === 'FINALIZADO' ? 'virou venda no caixa' : 'foi cancelado';
    return recusar(`Este DAV ${fim} enquanto era editado. Descarte a edição (F4).`);
  }
  const perdido = venda.pedidoPerdido();
  if (perdido) return recusar(`${perdido.erro} Descarte a edição (F4).`);

  // One instant serves the number reservation, the new row, the delivery mark and the queue entry,
  // so their times agree.
  const agora = nucleo.agora();
  // Whoever takes it up next gets the store server's copy, so that one has to follow.
  const daLoja = editado?.servidorRemoto === 1 && !confirmado;
  // Null means that nobody was chosen: a new row then falls back to the operator, and an edit
  // keeps the stored salesperson.
  const vendedor = origem === 'BALCAO' ? nucleo.vendedorDav : null;
  // An edit keeps its id, and a new quote taken by the server keeps the id it was sent with. A
  // fresh id is made when there is neither.
  const id = editado?.id ?? confirmado?.id ?? uuidV7();
  // Number, row, marks and queue entry belong to one transaction, so that a throw halfway does not
  // use up a number or announce an order without its row.
  const numero = emTransacao(banco, () => {
    // If the server made an edited quote change its number, trocarNumero has already written the
    // new one to the row, so the stored number is right here too.
    let numero = editado?.numero ?? confirmado?.numero;
    // Taken before the assignment below, after which numero is never undefined. A number that came
    // from the row or the server must not be consumed here.
    const numerarAqui = numero === undefined;
    if (numero === undefined) {
      numero = reservarNumeroDav(banco, terminalId, agora);
      validarNumeroDav(banco, numero, terminalId, agora);
    }
    const linha: LinhaAGravar = {
      id,
      apelido: apelido || null,
      clienteId: estado.clienteId,
      itensJson: JSON.stringify(conteudoDaVenda(nucleo)),
      totalCentavos: estado.totalCentavos,
      observacao: limparObservacao(observacao),
    };
    // editado was read before the update, so its itensJson is still the content being replaced.
    // The flag looks at the raw observacao: an empty text is not null, so it clears the stored
    // one, although limparObservacao turns both into null.
    if (editado) {
      anotarTrocada(banco, id, editado.itensJson);
      atualizar(nucleo, linha, vendedor, observacao !== null);
    } else inserir(nucleo, linha, vendedor ?? operador, { numero, origem, criadoEm: agora.toISOString() });
    // Updates by id, so a new order must have been inserted by now.
    if (entrega !== undefined) marcarEntrega(nucleo, id, entrega, agora);
    if (numerarAqui) consumirNumeroDav(banco, numero, terminalId);
    if (daLoja) porNaFila(nucleo, id);
    if (confirmado) esquecerEnvio(banco, id);
    fila.enfileirar('PEDIDO_SALVO', {
      id,
      numero,
      terminalOrigemId: terminalId,
      apelido,
      operadorId: (vendedor ?? operador).id,
      clienteId: estado.clienteId,
      totalCentavos: estado.totalCentavos,
      itens: estado.itens,
      criadoEm: agora.toISOString(),
      origem,
      formaPagamento: estado.formaPagamento,
    });
    return numero;
  });
  // Reached once the transaction has gone through: after a throw the same id and number are still
  // there for the next try.
  nucleo.numeroDavIniciado = null;
  nucleo.idDavPendente = null;
  nucleo.envioSemResposta = null;
  void venda.descartarVenda();
  // Waits for the transaction to end, since the queue row written in it is what gets sent. The
  // answer to the operator does not wait for the sending.
  if (daLoja) void enviarPendentes(nucleo);
  return { ok: true, dados: { numero, id } };
}

export function limparObservacao(observacao: string | null): string | null {
  // Blank text becomes null as well, so the column holds either real text or nothing.
  return observacao?.trim().slice(0, LIMITE_OBSERVACAO) || null;
}

/** What must hold before a sale becomes an order, here or on the store server. */
export function conferirVenda(
  nucleo: NucleoPedidos,
  origem: OpcoesGravacao['origem'],
): Resposta<{ operador: OperadorLogado; estado: EstadoVenda }> {
  const { venda } = nucleo;
  const operador = nucleo.sessao.atual()?.operador;
  if (!operador) return recusar('Nenhum operador autenticado');
  const estado = venda.estado();
  if (estado.itens.length === 0) return recusar('Nenhum item para salvar');
  const semCliente = recusaFormaSemCliente(nucleo, origem === 'CAIXA' ? 'F2' : 'F8');
  if (semCliente) return recusar(semCliente);
  const linhas = estado.formaPagamento?.pagamentos ?? [];
  // Planned payments of 1000 and 800 fit a total of 1800; one more item of 200 makes it 2000 and
  // the save is refused. Without payment lines there is nothing to compare.
  if (linhas.length > 0 && somar(linhas.map(linha => linha.valorCentavos)) !== estado.totalCentavos) {
    return recusar('O total mudou. Confira as formas de pagamento antes de gravar o DAV.');
  }
  // These are payments already entered, not the planned ones above. conteudoDaVenda leaves them
  // out, so they would vanish with the screen.
  if (estado.pagamentos.length > 0) return recusar('Remova os pagamentos antes de salvar o pedido');
  return { ok: true, dados: { operador, estado } };
}

function recusaFormaSemCliente({ banco, venda }: NucleoPedidos, tecla: string): string | null {
  const { clienteId, formaPagamento } = venda.estadoInterno();
  if (clienteId || !formaPagamento) return null;
  // A plan without a list of payments is itself the one line to check.
  const linhas = formaPagamento.pagamentos?.length ? formaPagamento.pagamentos : [formaPagamento];
  // PRAZO needs a customer even if the form is no longer found; other types depend on the stored
  // form.
  const exige = linhas.some(({ finalizadoraId, tipo }) => {
    const forma = finalizadoraPorId(banco, finalizadoraId);
    return tipo === 'PRAZO' || (forma !== null && formaExigeCliente(forma));
  });
  return exige ? `Esta forma exige cliente: escolha o cliente (${tecla}) antes de gravar.` : null;
}

export function conteudoDaVenda({ venda }: NucleoPedidos): ConteudoPedido {
  // The same content goes to itens_json, to the store server and into the comparison that notices
  // a sale changed during sending. A field added here counts in all three; the customer is kept
  // apart, in its own column.
  const { itens, descontoVendaPctMil, cpfNaNota, proximaSequencia, formaPagamento } = venda.estadoInterno();
  return { itens, descontoVendaPctMil, cpfNaNota, proximaSequencia, formaPagamento };
}

/**
 * The field names are the @ parameters of both statements below, which receive this object spread
 * out: renaming one means changing the SQL.
 */
interface LinhaAGravar {
  id: string;
  apelido: string | null;
  clienteId: string | null;
  itensJson: string;
  totalCentavos: number;
  observacao: string | null;
}

function inserir(
  { banco, terminalId, terminalNome }: NucleoPedidos,
  linha: LinhaAGravar,
  vendedor: Pick<Vendedor, 'id' | 'nome'>,
  nova: { numero: number; origem: string; criadoEm: string },
): void {
  preparar(
    banco,
    `INSERT INTO pedido_salvo (id, numero, terminal_origem_id, terminal_origem_nome, apelido, operador_id,
       operador_nome, cliente_id, itens_json, total_centavos, status, criado_em, origem, observacao)
     VALUES (@id, @numero, @terminalId, @terminalNome, @apelido, @operadorId, @operadorNome, @clienteId,
       @itensJson, @totalCentavos, 'SALVO', @criadoEm, @origem, @observacao)`,
  ).run({
    ...linha,
    ...nova,
    terminalId,
    terminalNome: terminalNome || null,
    operadorId: vendedor.id,
    operadorNome: vendedor.nome,
  });
}

/** Without a newly chosen salesperson the stored one stays, whoever saves the edit. */
function atualizar(
  { banco }: NucleoPedidos,
  linha: LinhaAGravar,
  vendedor: Vendedor | null,
  trocarObservacao: boolean,
): void {
  // Number, creation time, origem and terminal of origin are left alone. Saving also ends the
  // edit: the lock is cleared and the order can be taken up again.
  preparar(
    banco,
    `UPDATE pedido_salvo SET apelido = @apelido, cliente_id = @clienteId, itens_json = @itensJson,
       total_centavos = @totalCentavos, situacao_remota = NULL,
       observacao = CASE WHEN @trocarObservacao THEN @observacao ELSE observacao END,
       operador_id = coalesce(@vendedorId, operador_id), operador_nome = coalesce(@vendedorNome, operador_nome),
       status = 'SALVO', em_uso_por_terminal_id = NULL, lock_expira_em = NULL
     WHERE id = @id`,
  ).run({
    ...linha,
    trocarObservacao: trocarObservacao ? 1 : 0,
    vendedorId: vendedor?.id ?? null,
    vendedorNome: vendedor?.nome ?? null,
  });
}

/** The address stays, also without a delivery: it may be wanted again. */
function marcarEntrega({ banco }: NucleoPedidos, id: string, entrega: boolean, agora: Date): void {
  // The right-hand sides read the row as it was before the update. From SEM_ENTREGA with entrega
  // true, 0 = 1 fails, so the time is set and the state becomes PENDENTE; from PENDENTE, 1 = 1
  // keeps both. Without a delivery the CASEs lacking ELSE clear courier and note.
  preparar(
    banco,
    `UPDATE pedido_salvo SET
       entrega_alterada_em = CASE WHEN (entrega_situacao <> 'SEM_ENTREGA') = @entrega THEN entrega_alterada_em
         ELSE @agora END,
       entrega_situacao = CASE WHEN NOT @entrega THEN 'SEM_ENTREGA'
         WHEN entrega_situacao = 'SEM_ENTREGA' THEN 'PENDENTE' ELSE entrega_situacao END,
       entrega_entregador = CASE WHEN @entrega THEN entrega_entregador END,
       entrega_observacao = CASE WHEN @entrega THEN entrega_observacao END
     WHERE id = @id`,
  ).run({ id, entrega: entrega ? 1 : 0, agora: agora.toISOString() });
}
