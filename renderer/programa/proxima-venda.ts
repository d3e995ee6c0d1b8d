import { assinaturaTecla, CONTEXTOS_DA_TELA, resolverAcao } from '../../compartilhado/atalhos';
import type { EscolhaDeTeclas } from '../kit';

/** They belong to the payment before, pressed twice too, or need goods. */
const DO_PAGAMENTO = ['F3', 'F4', 'F5', 'F6', 'F8', 'F9', 'F10', 'Ctrl+D', 'Ctrl+Shift+D', 'Ctrl+P'];
const DE_QUALQUER_TELA = ['Enter', 'Escape', 'Delete', 'ArrowUp', 'ArrowDown'];

/** A text, or a key of the sale. */
export function comecaVenda(tecla: KeyboardEvent): boolean {
  const { key, ctrlKey, altKey } = tecla;
  if (key.length === 1 && !ctrlKey && !altKey) return true;
  const assinatura = assinaturaTecla(tecla);
  return (
    ![...DO_PAGAMENTO, ...DE_QUALQUER_TELA].includes(assinatura) &&
    resolverAcao(assinatura, CONTEXTOS_DA_TELA.venda) !== null
  );
}

/** The next customer's number, or product, is typed while the last one's sale still closes. */
export const daProximaVenda: EscolhaDeTeclas = teclas => {
  const primeira = teclas.findIndex(comecaVenda);
  return primeira < 0 ? [] : teclas.slice(primeira);
};
