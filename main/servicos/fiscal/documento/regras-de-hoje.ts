import { traduzirRejeicao } from '../../../../compartilhado/fiscal/rejeicoes';
import { type Banco, emTransacao, preparar } from '../../../dados/conexao';
import type { NotaNfce } from '../repositorio-notas';
import { guardarRegra, regraValida } from './regra-do-item';
import type { PacoteDoDocumento } from './venda-local';

/**
 * Refused for what the back office registers, a note would be refused for ever with the rules of its day: its items
 * take those that their products have by now. Every other note keeps its own.
 */
export function tomarRegrasDeHoje(banco: Banco, { emitente }: PacoteDoDocumento, nota: NotaNfce): void {
  // Kept until the note is authorised, also while one that was sent again has no answer.
  if (nota.codigoRejeicao === null) return;
  if (traduzirRejeicao(nota.codigoRejeicao).grupo !== 'CORRIGIVEL_RETAGUARDA') return;
  const itens = preparar<{ id: string; regra: string | null }>(
    banco,
    `SELECT i.id, p.fiscal_snapshot_json AS regra FROM venda_item i JOIN produto p ON p.id = i.produto_id
     WHERE i.venda_id = ?`,
  ).all(nota.vendaId);
  emTransacao(banco, () => {
    for (const { id, regra } of itens)
      if (regraValida(regra, emitente.codigoRegime)) guardarRegra(banco, id, regra);
  });
}
