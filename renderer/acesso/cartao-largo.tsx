import type { ReactNode } from 'react';
import './cartao-largo.css';

interface PropsCartaoLargo {
  titulo: string;
  /** What to do, read once, beside the fields. */
  orientacao?: ReactNode;
  rodape: [esquerda: string, direita: string];
  children: ReactNode;
}

/** The card of the screens that stand before anybody can log in. */
export function CartaoLargo({ titulo, orientacao, rodape, children }: PropsCartaoLargo) {
  return (
    <div className="cartao-largo">
      <h2>{titulo}</h2>
      {orientacao && <section className="cartao-largo-orientacao">{orientacao}</section>}
      <section className="cartao-largo-corpo">{children}</section>
      <footer>
        <span>{rodape[0]}</span>
        <span>{rodape[1]}</span>
      </footer>
    </div>
  );
}

export function Passos({ children }: { children: ReactNode }) {
  return <ol className="cartao-largo-passos">{children}</ol>;
}
