import { percentualEquivalente } from '../../../compartilhado/desconto';
import type { StatusPedido } from '../../../compartilhado/orcamentos';
import { type Banco, emTransacao, preparar } from '../../dados/conexao';
import { gravarConfiguracao, lerConfiguracao } from '../../dados/configuracao';
import { uuidV7 } from '../../util/identificadores';
import { comoRegistro } from '../../util/leitura';
import { type ItemLancado, totalDoItem } from '../venda';
import { somar } from '../venda/modelo';
import { type ConteudoPedido, ehFinal, lerPedido } from './modelo';
import { aplicarSituacao, guardarVendido } from './situacao';

/** A quote or order as the back office sends it back. */
export interface OrcamentoRestaurado {
  id: string;
  numero: number;
  terminalOrigemId: string;
  terminalOrigemNome?: string | null;
  apelido?: string | null;
  operadorId: string;
  operadorNome?: string | null;
  clienteId?: string | null;
  clienteNome?: string | null;
  clienteDocumento?: string | null;
  /** A list of `ItemRestaurado`, or a whole stored content with its list `itens`. */
  itensJson?: unknown;
  totalCentavos: number;
  status?: StatusPedido;
  criadoEm: string;
  encerradoEm?: string | null;
  origem?: string;
  observacao?: string | null;
  entregaSituacao?: string;
  entregador?: string | null;
  entregaObservacao?: string | null;
  entregaEndereco?: string | null;
  /** Name of a payment form. */
  formaPagamento?: string | null;
  notaFiscal?: { situacao: string } | null;
}

export interface ItemRestaurado {
  sequencia: number;
  produtoId: string;
  codigo?: number | null;
  codigoProduto?: number | null;
  codigoBarras?: string | null;
  descricao: string;
  unidade?: string | null;
  unidadeSigla?: string | null;
  quantidadeMilesimos: number;
  precoUnitarioCentavos: number;
  descontoCentavos?: number | null;
  pesavel?: boolean;
}

/**
 * Stores the quotes that are not here yet, all or nothing, and answers how many were new. What stands here is not
 * changed, since this terminal knows its own quotes better; but it may have come back from an old copy, and what is
 * sold or cancelled by now must not be sold again.
 */
export function aplicarOrcamentosRestaurados(banco: Banco, lista: OrcamentoRestaurado[]): number {
  return emTransacao(banco, () => lista.filter(orcamento => restaurar(banco, orcamento)).length);
}

function restaurar(banco: Banco, orcamento: OrcamentoRestaurado): boolean {
  const conteudo = montarConteudo(banco, orcamento);
  if (!conteudo) return false;
  const { changes } = preparar(
    banco,
    `INSERT INTO pedido_salvo (id, numero, terminal_origem_id, terminal_origem_nome, apelido, operador_id,
       operador_nome, cliente_id, cliente_nome, cliente_documento, itens_json, total_centavos, status, criado_em,
       encerrado_em, origem, observacao, entrega_situacao, entrega_entregador, entrega_observacao,
       entrega_endereco)
     SELECT @id, @numero, @terminalOrigemId, @terminalOrigemNome, @apelido, @operadorId,
       @operadorNome, @clienteId, @clienteNome, @clienteDocumento, @itensJson, @totalCentavos, @status, @criadoEm,
       @encerradoEm, @origem, @observacao, @entregaSituacao, @entregador, @entregaObservacao, @entregaEndereco
     WHERE NOT EXISTS (SELECT 1 FROM pedido_salvo WHERE id = @id)
       AND NOT EXISTS (SELECT 1 FROM pedido_salvo WHERE numero = @numero AND terminal_origem_id = @terminalOrigemId)`,
  ).run({
    ...OPCIONAIS,
    ...semAusentes(orcamento),
    itensJson: JSON.stringify(conteudo),
  });
  const novo = changes > 0;
  if (!novo && !encerrarAberto(banco, orcamento, conteudo)) return false;
  // A trigger has just marked it as news for the back office, where it comes from.
  preparar(banco, 'UPDATE pedido_salvo SET retaguarda_pendente = 0 WHERE id = ?').run(orcamento.id);
  guardarNota(banco, orcamento);
  return novo;
}

/** With the goods that were sold: it may have been changed after the copy too. False when nothing ended. */
function encerrarAberto(banco: Banco, orcamento: OrcamentoRestaurado, conteudo: ConteudoPedido): boolean {
  const { id, status = 'SALVO', encerradoEm, totalCentavos, clienteId = null } = orcamento;
  const daqui = lerPedido(banco, id);
  if (!daqui || ehFinal(daqui.status) || !ehFinal(status)) return false;
  if (status === 'FINALIZADO' && conteudo.itens.length > 0) {
    guardarVendido(banco, id, { itensJson: JSON.stringify(conteudo), totalCentavos, clienteId });
  }
  aplicarSituacao({ banco, agora: () => new Date() }, id, status, encerradoEm);
  return true;
}

const OPCIONAIS = {
  terminalOrigemNome: null,
  apelido: null,
  operadorNome: null,
  clienteId: null,
  clienteNome: null,
  clienteDocumento: null,
  status: 'SALVO',
  encerradoEm: null,
  origem: 'BALCAO',
  observacao: null,
  entregaSituacao: 'SEM_ENTREGA',
  entregador: null,
  entregaObservacao: null,
  entregaEndereco: null,
};

function semAusentes({ notaFiscal: _, ...campos }: OrcamentoRestaurado): Record<string, unknown> {
  return Object.fromEntries(
    Object.entries(campos).filter(([, valor]) => valor !== undefined && valor !== null),
  );
}

/** Null for an open quote without items, which nobody could take up. */
function montarConteudo(banco: Banco, orcamento: OrcamentoRestaurado): ConteudoPedido | null {
  const { itensJson, status = 'SALVO', formaPagamento } = orcamento;
  if (Array.isArray(comoRegistro(itensJson).itens)) return itensJson as ConteudoPedido;
  const itens = Array.isArray(itensJson) ? itensJson.map(item => montarItem(banco, item)) : [];
  if (itens.length === 0 && !ehFinal(status)) return null;
  const forma = preparar<ConteudoPedido['formaPagamento']>(
    banco,
    'SELECT id AS finalizadoraId, nome, tipo FROM finalizadora WHERE nome = ? AND ativa = 1',
  ).get(formaPagamento ?? null);
  return {
    itens,
    descontoVendaPctMil: descontoDaVenda(itens, orcamento.totalCentavos),
    cpfNaNota: null,
    proximaSequencia: Math.max(0, ...itens.map(({ sequencia }) => sequencia)) + 1,
    formaPagamento: forma ?? null,
  };
}

/** The items travel with their own discounts; the one on the whole sale is what the total lacks. */
function descontoDaVenda(itens: ItemLancado[], totalCentavos: number): number {
  const numeros = itens.flatMap(item => [item.quantidadeMilesimos, item.precoUnitarioCentavos]);
  // One that can't be added up is refused when somebody takes it up, and must not hold the others back.
  if (![...numeros, totalCentavos].every(Number.isSafeInteger)) return 0;
  const dosItens = somar(itens.map(totalDoItem));
  return percentualEquivalente(Math.min(dosItens, Math.max(0, dosItens - totalCentavos)), dosItens);
}

function montarItem(banco: Banco, item: ItemRestaurado): ItemLancado {
  const { sequencia, produtoId, descricao, quantidadeMilesimos, precoUnitarioCentavos } = item;
  const desconto = item.descontoCentavos ?? 0;
  const produto = preparar<{ pesavel: number }>(banco, 'SELECT pesavel FROM produto WHERE id = ?').get(
    produtoId,
  );
  return {
    id: uuidV7(),
    sequencia,
    produtoId,
    codigoProduto: item.codigo ?? item.codigoProduto ?? 0,
    codigoBarras: item.codigoBarras ?? null,
    descricao,
    unidadeSigla: item.unidade ?? item.unidadeSigla ?? '',
    quantidadeMilesimos,
    precoUnitarioCentavos,
    modoDesconto: desconto > 0 ? 'VALOR' : 'NENHUM',
    descontoPctMil: 0,
    descontoValorFixo: Math.max(0, desconto),
    pesavel: produto?.pesavel === 1 || item.pesavel === true,
    origemPeso: null,
    precoTabelaCentavos: null,
  };
}

/** A note that the back office issued for the quote must not be issued again. */
function guardarNota(banco: Banco, { id, notaFiscal }: OrcamentoRestaurado): void {
  if (!notaFiscal) return;
  const guardar = (chave: string, valor: string) => {
    if (!lerConfiguracao(banco, chave, '')) gravarConfiguracao(banco, chave, valor);
  };
  guardar(`orcamentoNfeHistorico:${id}`, JSON.stringify(notaFiscal));
  if (!['RASCUNHO', 'REJEITADA'].includes(notaFiscal.situacao)) {
    guardar(`orcamentoNfeEmitida:${id}`, notaFiscal.situacao);
  }
}
