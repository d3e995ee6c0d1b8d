// A register whose database was put back from a copy: what it did since, only the back office's history knows.

import { type Banco, preparar } from '../../dados/conexao';
import { gravarConfiguracao, lerConfiguracao, lerNumero } from '../../dados/configuracao';

const NOTAS_DA_COPIA_ATE = 'notasDaCopiaAte';
const CAIXA_DA_COPIA = 'caixaDaCopia';
const HISTORICO_EM_VAO = 'historicoPedidoEmVao';
/** A page of the history may fail for ever, and what was sold on the copy waits for it too. */
const ESPERA_MAXIMA_MS = 24 * 60 * 60_000;
/** Fewer questions without a page say only that the link was down for the day. */
const PEDIDOS_EM_VAO = 20;

/** Call it inside the transaction of the pairing that such a register needs. */
export function marcarCopiaRestaurada(banco: Banco, pareadoEm: string): void {
  const { ultimaNota, caixa } = preparar<{ ultimaNota: string; caixa: string }>(
    banco,
    `SELECT coalesce((SELECT max(criada_em) FROM nota_fiscal_consumidor WHERE historico_restaurado = 0), '') AS ultimaNota,
       coalesce((SELECT id FROM sessao_caixa WHERE status = 'ABERTA' LIMIT 1), '') AS caixa`,
  ).get()!;
  // The clock of this computer may be behind that of the other.
  gravarConfiguracao(banco, NOTAS_DA_COPIA_ATE, ultimaNota > pareadoEm ? ultimaNota : pareadoEm);
  gravarConfiguracao(banco, CAIXA_DA_COPIA, caixa);
  contarPedidoDoHistorico(banco, 0);
}

/** What the register did with such a note since, this database may never hear. */
export function notaVeioDeCopia(banco: Banco, criadaEm: string): boolean {
  return criadaEm <= lerConfiguracao(banco, NOTAS_DA_COPIA_ATE, '');
}

/** Whether the history may still tell that a note of that time was issued under another key. */
export function esperaHistorico(banco: Banco, notaCriadaEm: string, agora: Date): boolean {
  if (!notaVeioDeCopia(banco, notaCriadaEm) || lerConfiguracao(banco, 'historicoRestauradoEm', ''))
    return false;
  const ate = Date.parse(lerConfiguracao(banco, NOTAS_DA_COPIA_ATE, ''));
  const noPrazo = Math.abs(agora.getTime() - ate) < ESPERA_MAXIMA_MS;
  return noPrazo || lerNumero(banco, HISTORICO_EM_VAO, 0) < PEDIDOS_EM_VAO;
}

/** Call it whenever the back office is asked for a page, and with nought once one came. */
export function contarPedidoDoHistorico(
  banco: Banco,
  vezes = lerNumero(banco, HISTORICO_EM_VAO, 0) + 1,
): void {
  gravarConfiguracao(banco, HISTORICO_EM_VAO, String(vezes));
}

export function caixaVeioDeCopia(banco: Banco, sessaoId: string): boolean {
  return lerConfiguracao(banco, CAIXA_DA_COPIA, '') === sessaoId;
}
