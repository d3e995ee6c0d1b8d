import type { FormaPagamentoOrcamento } from '../../../compartilhado/api';
import type { StatusPedido } from '../../../compartilhado/orcamentos';
import { type Banco, preparar } from '../../dados/conexao';
import { comoRegistro, texto } from '../../util/leitura';
import type { ItemLancado } from '../venda';
import { totalDoItem } from '../venda/modelo';

/** An order is locked for this long by the terminal that opened it; a lock that ran out reads as free. */
const LOCK_MINUTOS = 30;

/** What `itens_json` holds. Orders of years and other computers keep these keys: don't rename them. */
export interface ConteudoPedido {
  itens: ItemLancado[];
  descontoVendaPctMil: number;
  cpfNaNota: string | null;
  proximaSequencia: number;
  formaPagamento: FormaPagamentoOrcamento | null;
}

export interface DavGravado {
  numero: number;
  enviado: true;
  /** Empty when nothing came out: the quote is saved all the same. */
  impressao: string;
}

export interface LinhaPedido {
  id: string;
  numero: number;
  status: StatusPedido;
  origem: 'BALCAO' | 'CAIXA';
  servidorRemoto: 0 | 1;
  clienteId: string | null;
  itensJson: string;
  emUsoPorTerminalId: string | null;
  lockExpiraEm: string | null;
  criadoEm: string;
}

export function lerPedido(banco: Banco, id: string | null): LinhaPedido | undefined {
  return preparar<LinhaPedido>(
    banco,
    `SELECT id, numero, status, CASE origem WHEN 'BALCAO' THEN origem ELSE 'CAIXA' END AS origem,
       servidor_remoto AS servidorRemoto, cliente_id AS clienteId, itens_json AS itensJson,
       em_uso_por_terminal_id AS emUsoPorTerminalId, lock_expira_em AS lockExpiraEm, criado_em AS criadoEm
     FROM pedido_salvo WHERE id = ?`,
  ).get(id);
}

/**
 * One that ends later than any lock taken now is of a time when the clock was ahead: it would keep the quote from
 * everybody until that day.
 */
export function lockVivo({ lockExpiraEm }: Pick<LinhaPedido, 'lockExpiraEm'>, agora: Date): boolean {
  if (lockExpiraEm === null) return false;
  return lockExpiraEm > agora.toISOString() && lockExpiraEm <= fimDoLock(agora);
}

export function fimDoLock(agora: Date): string {
  return new Date(agora.getTime() + LOCK_MINUTOS * 60_000).toISOString();
}

export function ehFinal(status: StatusPedido): boolean {
  return status === 'FINALIZADO' || status === 'DESCARTADO';
}

/** Null when the stored text can't be read. */
export function lerConteudo(itensJson: string): ConteudoPedido | null {
  try {
    const lido = comoRegistro(JSON.parse(itensJson)) as Partial<ConteudoPedido>;
    if (!Array.isArray(lido.itens)) return null;
    const conteudo: ConteudoPedido = {
      itens: lido.itens,
      descontoVendaPctMil: lido.descontoVendaPctMil ?? 0,
      cpfNaNota: lido.cpfNaNota ?? null,
      proximaSequencia: lido.proximaSequencia ?? lido.itens.length + 1,
      formaPagamento: lido.formaPagamento ?? null,
    };
    return podeSomar(conteudo) ? conteudo : null;
  } catch {
    return null;
  }
}

/** What other computers wrote is tested as if it were rung up here: nothing free, nothing unnamed. */
export function podeVender({ itens, descontoVendaPctMil }: ConteudoPedido): boolean {
  const percentual = (valor: number) => valor >= 0 && valor <= 10_000;
  return (
    percentual(descontoVendaPctMil) &&
    itens.every(
      item =>
        texto(item.id) !== '' &&
        texto(item.produtoId) !== '' &&
        texto(item.descricao).trim() !== '' &&
        item.quantidadeMilesimos > 0 &&
        item.precoUnitarioCentavos > 0 &&
        percentual(item.descontoPctMil ?? 0) &&
        (item.descontoValorFixo ?? 0) >= 0,
    )
  );
}

/** A sale whose amounts can't be added up would stay on the screen: even cancelling it reads its total. */
function podeSomar({ itens, descontoVendaPctMil, formaPagamento }: ConteudoPedido): boolean {
  const numeros = [
    descontoVendaPctMil,
    ...itens.flatMap(item => [item.quantidadeMilesimos, item.precoUnitarioCentavos, totalDoItem(item)]),
    ...(formaPagamento?.pagamentos ?? []).map(linha => linha.valorCentavos),
  ];
  return numeros.every(numero => Number.isSafeInteger(numero) && numero >= 0);
}
