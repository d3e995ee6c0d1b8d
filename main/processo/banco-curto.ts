import { abrirBanco, type Banco } from '../dados/conexao';
import type { Ambiente } from './ambiente';
import type { Processo } from './estado';

/** Before the terminal has an identity nothing keeps a connection open: it closes when the work is done. */
export function comBancoCurto<T>({ caminhoBanco }: Ambiente, acao: (banco: Banco) => T): T {
  const banco = abrirBanco(caminhoBanco);
  let resultado: T | undefined;
  try {
    resultado = acao(banco);
  } finally {
    if (!(resultado instanceof Promise)) banco.close();
  }
  return resultado instanceof Promise ? (resultado.finally(() => banco.close()) as T) : resultado;
}

/** Two connections are never kept open together: a working terminal lends its own. */
export function comBanco<T>({ ctx, ambiente }: Processo, acao: (banco: Banco) => T): T {
  return ctx ? acao(ctx.banco) : comBancoCurto(ambiente, acao);
}
