/*
 * Draws a PIX code from the account registered on the payment form, with no bank involved, and
 * lets the cashier copy it. The code is worked out from account and amount during rendering, and a
 * warning takes its place when none can be made. As no payment is ever reported back, the panel
 * asks the cashier to look at the customer's receipt.
 */
import { useEffect, useMemo, useState } from 'react';
import type { Finalizadora } from '../../compartilhado/api';
import { montarBrCode } from '../../compartilhado/fiscal/pix';
import { Botao, Faixa } from '../kit';
import { CodigoQr, copiarTexto } from './codigo-qr';
import './painel-pix.css';

const DURACAO_DO_COPIADO_MS = 2000;

interface PropsPainelPixEstatico {
  conta: NonNullable<Finalizadora['pix']>;
  valorCentavos: number;
}

/**
 * Null stands for no code, either because the amount isn't above zero or because montarBrCode
 * threw.
 */
function codigoDaConta(conta: PropsPainelPixEstatico['conta'], valorCentavos: number): string | null {
  if (valorCentavos <= 0) return null;
  try {
    // montarBrCode gets the amount in reais, so 18_743 cents go in as 187.43.
    return montarBrCode({ ...conta, nome: conta.recebedor, valor: valorCentavos / 100 });
  } catch {
    return null;
  }
}

/** A code that the terminal draws by itself: nobody tells it when the money arrived. */
export function PainelPixEstatico({ conta, valorCentavos }: PropsPainelPixEstatico) {
  const codigo = useMemo(() => codigoDaConta(conta, valorCentavos), [conta, valorCentavos]);
  const [copiado, setCopiado] = useState(false);
  // Takes the copied label back after two seconds. The cleanup stops the timer if the panel closes
  // earlier.
  useEffect(() => {
    if (!copiado) return;
    const espera = setTimeout(() => setCopiado(false), DURACAO_DO_COPIADO_MS);
    return () => clearTimeout(espera);
  }, [copiado]);

  if (!codigo) {
    return (
      <Faixa tom="alerta">
        A chave PIX desta forma de pagamento está incompleta ou inválida. Confira o cadastro na retaguarda, em
        Configurações, Formas de pagamento. Enquanto isso, receba por outra forma.
      </Faixa>
    );
  }
  return (
    <div className="pix">
      <CodigoQr texto={codigo} />
      <div className="pix-texto">
        <h3>{conta.recebedor}</h3>
        <p>O cliente aponta a câmera do banco para o código. O valor já vai junto: ele não digita nada.</p>
        <div className="pix-botoes">
          <Botao baixo onClick={async () => setCopiado(await copiarTexto(codigo))}>
            {copiado ? 'Código copiado' : 'Copiar o código (copia e cola)'}
          </Botao>
        </div>
        <Faixa tom="alerta">
          Confirme só depois de ver o comprovante no celular do cliente. O caixa não recebe aviso do banco.
        </Faixa>
      </div>
    </div>
  );
}
