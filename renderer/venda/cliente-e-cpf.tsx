/*
 * Shows the customer linked to the sale with the credit still available, and the CPF meant for the
 * note, drawing each block only when its value is there.
 */
import type { EstadoVenda } from '../../compartilhado/api';
import { formatarReais } from '../../compartilhado/dinheiro';
import { Icone } from '../kit';

export function ClienteECpf({ estado }: { estado: EstadoVenda }) {
  const { clienteNome, cpfNaNota } = estado;
  // A missing limit counts as 0, and zero and negative limits alike get the text that there is
  // none.
  const limite = estado.clienteLimiteDisponivelCentavos ?? 0;
  return (
    <>
      {clienteNome && (
        <p className="venda-cliente">
          <Icone nome="pessoa" />
          <span>
            <strong title={clienteNome}>{clienteNome}</strong>
            {limite > 0 ? (
              <small>Limite disponível {formatarReais(limite)}</small>
            ) : (
              <small className="sem-limite">Sem limite disponível para venda a prazo</small>
            )}
          </span>
        </p>
      )}
      {cpfNaNota && (
        <p className="venda-cliente venda-cpf">
          <Icone nome="documento" />
          <span>
            <strong>{cpfNaNota}</strong>
            <small>CPF na nota</small>
          </span>
        </p>
      )}
    </>
  );
}
