/*
 * Shows the foot of the sale with amounts taken ready from the state in cents; nothing is added up
 * here.
 */
import type { EstadoVenda } from '../../compartilhado/api';
import { formatarReais } from '../../compartilhado/dinheiro';
import { Dinheiro } from '../kit';

/**
 * Itens counts lines, not units: one line with quantity 3 counts as 1.
 */
export function TotaisDaVenda({ estado }: { estado: EstadoVenda }) {
  return (
    <footer className="venda-totais">
      <p>
        <span>Itens</span>
        <strong>{estado.itens.length}</strong>
      </p>
      <p>
        <span>Desconto</span>
        <strong>{formatarReais(estado.descontoTotalCentavos)}</strong>
      </p>
      <p className="venda-total">
        <span>Total da venda</span>
        <Dinheiro centavos={estado.totalCentavos} />
      </p>
    </footer>
  );
}
