import type { ReactNode } from 'react';
import { Icone } from '../kit';
import './cartao-login.css';

interface PropsCartaoLogin {
  subtitulo: string;
  lado?: ReactNode;
  children: ReactNode;
}

/** Brand at the left, fields at the right: the same card at login and over an idle till. */
export function CartaoLogin({ subtitulo, lado, children }: PropsCartaoLogin) {
  return (
    <div className="cartao-login">
      <section className="cartao-marca">
        <h1>
          <Icone nome="carrinho" tamanho={44} /> PDV
        </h1>
        <p>Sistema de Gestão Comercial</p>
        <div className="cartao-lado">
          <h2>{subtitulo}</h2>
          {lado}
        </div>
      </section>
      <section className="cartao-campos">{children}</section>
    </div>
  );
}

/** The till's or operator's number, readable from the other side of the shop. */
export function NumeroGrande({ rotulo, numero }: { rotulo: string; numero: number }) {
  return (
    <p className="cartao-numero">
      {rotulo} <strong>{String(numero).padStart(2, '0')}</strong>
    </p>
  );
}
