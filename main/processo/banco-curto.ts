import { abrirBanco, type Banco } from '../dados/conexao';
import type { Ambiente } from './ambiente';

/** Before the terminal has an identity nothing keeps a connection open. */
export function comBancoCurto<T>({ caminhoBanco }: Ambiente, acao: (banco: Banco) => T): T {
  const banco = abrirBanco(caminhoBanco);
  try {
    return acao(banco);
  } finally {
    banco.close();
  }
}
