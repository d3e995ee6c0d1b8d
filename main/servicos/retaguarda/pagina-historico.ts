import { type Banco, emTransacao, preparar } from '../../dados/conexao';
import { elevarContador, elevarNumeracaoPedido, gravarConfiguracao } from '../../dados/configuracao';
import { agoraIso, uuidV7 } from '../../util/identificadores';
import { comoRegistro } from '../../util/leitura';
import { INEXISTENTE } from '../fiscal/envios';
import { contarPedidoDoHistorico } from '../identidade/copia-restaurada';
import { aplicarOrcamentosRestaurados, type OrcamentoRestaurado } from '../pedidos/orcamentos-restaurados';
import { movimentosDoPagamento } from '../venda/gravacao';
import { type Registro, RegistrosRestaurados } from './registros-restaurados';

interface VendaDoHistorico {
  registro: Registro;
  itens: Registro[];
  pagamentos: Registro[];
  nota?: Registro | null;
}

interface TurnoDoHistorico {
  registro: Registro;
  conferencia?: Registro | null;
  itens: Registro[];
}

interface PaginaHistoricoTerminal {
  versao: 1;
  terminalId: string;
  vendas: VendaDoHistorico[];
  pedidos: OrcamentoRestaurado[];
  sessoes: TurnoDoHistorico[];
  temMais: boolean;
  /** Goes back unchanged with the next request. */
  cursor: object;
  maiorNumeroVenda: number;
  maiorNumeroPedido?: number;
}

/**
 * Writes a page whole or not at all. What it brings is for reading and reprinting: its marks keep it from ever being
 * sent, issued, checked or printed by itself.
 */
export function aplicarHistoricoRestaurado(
  banco: Banco,
  recebida: unknown,
  terminalId: string,
  /** Called before each sale; it may throw to have the page undone. */
  ceder = () => {},
): number {
  const pagina = conferirPagina(recebida, terminalId);
  const agora = agoraIso();
  const registros = new RegistrosRestaurados(banco);
  return emTransacao(banco, () => {
    elevarContador(banco, 'numero_venda', pagina.maiorNumeroVenda);
    if (pagina.maiorNumeroPedido !== undefined) elevarNumeracaoPedido(banco, pagina.maiorNumeroPedido);
    let novos = 0;
    for (const venda of pagina.vendas) {
      ceder();
      const { terminal_id, status, numero_local } = venda.registro;
      if (terminal_id !== terminalId || (status !== 'FINALIZADA' && status !== 'CANCELADA')) {
        throw new Error('Venda fora do terminal ou da situação permitida.');
      }
      elevarContador(banco, 'numero_venda', Number(numero_local));
      if (inserirVenda(banco, registros, venda, terminalId, agora)) novos++;
    }
    for (const { terminalOrigemId, numero } of pagina.pedidos) {
      if (terminalOrigemId !== terminalId) throw new Error('Pedido fora do terminal.');
      elevarNumeracaoPedido(banco, numero);
    }
    novos += aplicarOrcamentosRestaurados(banco, pagina.pedidos);
    for (const turno of pagina.sessoes) {
      const { terminal_id, status } = turno.registro;
      if (terminal_id !== terminalId || status !== 'FECHADA') {
        throw new Error('Turno fora do terminal ou ainda aberto.');
      }
      if (inserirTurno(banco, registros, turno)) novos++;
    }
    gravarConfiguracao(banco, 'historicoRestauracaoCursor', JSON.stringify(pagina.cursor));
    if (!pagina.temMais) gravarConfiguracao(banco, 'historicoRestauradoEm', agora);
    contarPedidoDoHistorico(banco, 0);
    return novos;
  });
}

function conferirPagina(recebida: unknown, terminalId: string): PaginaHistoricoTerminal {
  const pagina = comoRegistro(recebida);
  const cursor = comoRegistro(pagina.cursor);
  const lista = (valor: unknown, maximo: number) => Array.isArray(valor) && valor.length <= maximo;
  const valida =
    pagina.versao === 1 &&
    pagina.terminalId === terminalId &&
    lista(pagina.vendas, 500) &&
    lista(pagina.pedidos, 500) &&
    lista(pagina.sessoes, 50) &&
    typeof pagina.temMais === 'boolean' &&
    ['vendas', 'pedidos', 'sessoes', 'ate'].every(parte => typeof cursor[parte] === 'string');
  if (!valida) throw new Error('Página de histórico inválida ou de outro terminal.');
  return recebida as PaginaHistoricoTerminal;
}

function inserirVenda(
  banco: Banco,
  registros: RegistrosRestaurados,
  { registro, itens, pagamentos, nota }: VendaDoHistorico,
  terminal_id: string,
  agora: string,
): boolean {
  const marcas = { historico_restaurado: 1, sincronizada_em: agora };
  const venda_id = registro.id;
  const nova = registros.inserir('venda', { ...registro, ...marcas });
  if (nota && (nova || descartarNotaDaCopia(banco, venda_id, nota))) {
    const daVenda = { ...nota, ...marcas, venda_id, terminal_id, danfe_impresso_em: agora };
    if (emAberto(nota)) retomarNota(registros, daVenda, agora);
    else registros.inserir('nota_fiscal_consumidor', daVenda);
  }
  if (!nova) return false;
  for (const item of itens) registros.inserir('venda_item', { ...item, venda_id });
  for (const pagamento of pagamentos) registros.inserir('venda_pagamento', { ...pagamento, venda_id });
  if (gavetaAberta(banco, registro.sessao_id)) devolverDinheiro(registros, registro, pagamentos);
  return true;
}

function gavetaAberta(banco: Banco, sessaoId: unknown): boolean {
  const aberta = preparar(banco, `SELECT 1 FROM sessao_caixa WHERE id = ? AND status = 'ABERTA'`);
  return aberta.get(sessaoId) !== undefined;
}

/** A drawer that stands open in a copy holds the money of what was sold after it, too. */
function devolverDinheiro(
  registros: RegistrosRestaurados,
  { id: venda_id, numero_local, sessao_id, operador_id, criada_em: criado_em }: Registro,
  pagamentos: Registro[],
): void {
  for (const { finalizadora_id, tipo, valor_centavos, troco_centavos } of pagamentos) {
    const movimentos = movimentosDoPagamento(Number(numero_local), {
      finalizadoraId: String(finalizadora_id),
      tipo: String(tipo),
      valorCentavos: Number(valor_centavos),
      trocoCentavos: Number(troco_centavos ?? 0),
    });
    for (const { valorCentavos, ...movimento } of movimentos) {
      registros.inserir('movimento_caixa', {
        id: uuidV7(),
        ...movimento,
        valor_centavos: valorCentavos,
        sessao_id,
        operador_id,
        venda_id,
        finalizadora_id,
        criado_em,
      });
    }
  }
}

/**
 * Not settled when the back office last heard of it: SEFAZ may have this very key, and the customer its paper. One that
 * was refused only waits for a person.
 */
function emAberto({ status, chave_acesso, xml_assinado }: Registro): boolean {
  if (status === 'REJEITADA') return true;
  const pendente =
    status === 'EM_FILA' || status === 'ENVIADA_SEM_RESPOSTA' || status === 'CONTINGENCIA_PENDENTE';
  return pendente && Boolean(chave_acesso && xml_assinado);
}

/**
 * A terminal that came back from an old copy may still have to issue what is long issued, and the sale would get a
 * second note; or it takes for valid what was cancelled since.
 */
function descartarNotaDaCopia(banco: Banco, vendaId: unknown, nota: Registro): boolean {
  const { changes } = preparar(
    banco,
    `DELETE FROM nota_fiscal_consumidor WHERE venda_id = @vendaId AND CASE
       WHEN status IN ('CANCELADA', 'DENEGADA') THEN false
       WHEN status = 'AUTORIZADA' THEN @status = 'CANCELADA' AND chave_acesso = @chave
       WHEN @status IN ('AUTORIZADA', 'CANCELADA') THEN true
       WHEN @status = 'REJEITADA' THEN false
       ELSE @emAberto AND (chave_acesso IS NULL OR (status = 'REJEITADA' AND chave_acesso <> @chave)) END`,
  ).run({
    vendaId,
    status: nota.status ?? null,
    chave: nota.chave_acesso ?? null,
    emAberto: Number(emAberto(nota)),
  });
  return changes > 0;
}

/**
 * The terminal goes on with it, and takes into account what the other computer may have sent: whatever waits is asked
 * about first, and its number is never given up.
 */
function retomarNota(registros: RegistrosRestaurados, nota: Registro, criado_em: string): void {
  registros.inserir('nota_fiscal_consumidor', {
    ...nota,
    historico_restaurado: 0,
    tentativas: 0,
    proxima_tentativa_em: null,
  });
  registros.inserir('evento_nfce', {
    id: uuidV7(),
    nota_id: nota.id,
    tipo: 'TENTATIVA_ENVIO',
    codigo_sefaz: nota.status === 'REJEITADA' ? INEXISTENTE : null,
    mensagem_sefaz: 'Pode ter sido enviada pelo computador anterior deste caixa.',
    criado_em,
  });
}

function inserirTurno(
  banco: Banco,
  registros: RegistrosRestaurados,
  { registro, conferencia, itens }: TurnoDoHistorico,
): boolean {
  const inserir = () => registros.inserir('sessao_caixa', registro);
  if (!inserir() && !(descartarTurnoReaberto(banco, registro) && inserir())) return false;
  if (conferencia && registros.inserir('conferencia_caixa', { ...conferencia, sessao_id: registro.id })) {
    const conferencia_id = conferencia.id;
    for (const item of itens) registros.inserir('conferencia_item', { ...item, conferencia_id });
  }
  return true;
}

/** An old copy opens a drawer again whose money is counted and gone. Not one in which somebody sells by now. */
function descartarTurnoReaberto(banco: Banco, { id, fechado_em }: Registro): boolean {
  const { changes } = preparar(
    banco,
    `DELETE FROM sessao_caixa WHERE id = @id AND status = 'ABERTA'
       AND NOT EXISTS (SELECT 1 FROM venda WHERE sessao_id = @id AND criada_em > @fechadaEm)
       AND NOT EXISTS (SELECT 1 FROM movimento_caixa WHERE sessao_id = @id AND criado_em > @fechadaEm)`,
  ).run({ id, fechadaEm: fechado_em ?? '' });
  return changes > 0;
}
