import { useState } from 'react';
import type { EstadoVenda, Finalizadora } from '../../compartilhado/api';
import { BANDEIRAS } from '../../compartilhado/cartoes';
import { paraCampoDecimal } from '../../compartilhado/dinheiro';
import { type Digitacao, temPrazoFixo } from './formas';

/** What is to be paid, and the form that came with its order. */
export interface VendaAPagar {
  estado: EstadoVenda;
  finalizadoras: Finalizadora[];
  formaSugeridaId: string | null;
  parcelasSugeridas: number | null;
}

interface Recado {
  tipo: 'erro' | 'sucesso';
  texto: string;
}

const NADA_DIGITADO: Omit<Digitacao, 'numero'> = {
  numeroDigitado: false,
  forma: null,
  valor: '',
  parcelas: '1',
  bandeira: BANDEIRAS[0],
  nsu: '',
  autorizacao: '',
  mostrarDetalhes: true,
  cobrancaCentavos: null,
};

/** The number offered when the screen opens on a sale that nobody has paid for yet. */
export function numeroInicial({ estado, finalizadoras, formaSugeridaId }: VendaAPagar): string {
  if (estado.pagamentos.length > 0 || estado.restanteCentavos <= 0) return '';
  const sugerida = finalizadoras.findIndex(({ id }) => id === formaSugeridaId);
  const dinheiro = finalizadoras.findIndex(({ tipo }) => tipo === 'DINHEIRO');
  return String(Math.max(sugerida >= 0 ? sugerida : dinheiro, 0) + 1);
}

/** The chosen form with what is typed for it, and the one message about it. */
export function useDigitacao(props: VendaAPagar) {
  const { finalizadoras } = props;
  const [digitacao, setDigitacao] = useState<Digitacao>(() => ({
    ...NADA_DIGITADO,
    numero: numeroInicial(props),
  }));
  const [recado, setRecado] = useState<Recado | null>(null);
  /** Each new value puts the focus where the next key belongs. */
  const [focar, setFocar] = useState(0);
  const mudar = (parte: Partial<Digitacao>) => setDigitacao(anterior => ({ ...anterior, ...parte }));
  return {
    digitacao,
    recado,
    focar,
    mudar,
    setRecado,
    recusar: (texto: string) => setRecado({ tipo: 'erro', texto }),
    largar() {
      mudar(NADA_DIGITADO);
      setRecado(null);
      setFocar(n => n + 1);
    },
    escolher(forma: Finalizadora, valorCentavos: number, parcelas?: number | null) {
      const sugeridas = forma.id === props.formaSugeridaId ? props.parcelasSugeridas : null;
      const daForma = temPrazoFixo(forma) ? forma.parcelas : null;
      setDigitacao({
        ...NADA_DIGITADO,
        numero: String(finalizadoras.indexOf(forma) + 1),
        forma,
        valor: paraCampoDecimal(Math.max(0, valorCentavos)),
        parcelas: String(parcelas ?? sugeridas ?? daForma ?? 1),
      });
      setRecado(null);
      setFocar(n => n + 1);
    },
    digitarNumero(numero: string) {
      mudar({ ...NADA_DIGITADO, numero, numeroDigitado: numero !== '' });
      setRecado(null);
    },
  };
}
