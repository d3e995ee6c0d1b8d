import { agoraIso } from '../util/identificadores';
import { type Banco, preparar } from './conexao';

/** The stored text, which may be empty; the default only when the key was never written. */
export function lerConfiguracao<Padrao extends string | null>(
  banco: Banco,
  chave: string,
  padrao: Padrao,
): string | Padrao {
  const linha = preparar<{ valor: string }>(banco, 'SELECT valor FROM configuracao WHERE chave = ?').get(
    chave,
  );
  return linha ? linha.valor : padrao;
}

/** A setting that doesn't read as a number counts as never written. */
export function lerNumero(banco: Banco, chave: string, padrao: number): number {
  const texto = lerConfiguracao(banco, chave, '').trim();
  const numero = Number(texto);
  return texto !== '' && Number.isFinite(numero) ? numero : padrao;
}

export function gravarConfiguracao(banco: Banco, chave: string, valor: string): void {
  preparar(
    banco,
    `INSERT INTO configuracao (chave, valor, atualizado_em) VALUES (?, ?, ?)
     ON CONFLICT (chave) DO UPDATE SET valor = excluded.valor, atualizado_em = excluded.atualizado_em`,
  ).run(chave, valor, agoraIso());
}

/** Inside a transaction that is undone, the number taken here is given back. */
export function proximoContador(banco: Banco, chave: string): number {
  return preparar<{ valor: number }>(
    banco,
    `INSERT INTO contador_local (chave, valor) VALUES (?, 1)
     ON CONFLICT (chave) DO UPDATE SET valor = valor + 1 RETURNING valor`,
  ).get(chave)!.valor;
}

/** Never lowers the counter, so that a late or repeated message cannot make a number come out twice. */
export function elevarContador(banco: Banco, chave: string, valor: number): void {
  if (!Number.isSafeInteger(valor) || valor < 0) throw new Error('Número do histórico inválido.');
  preparar(
    banco,
    `INSERT INTO contador_local (chave, valor) VALUES (?, ?)
     ON CONFLICT (chave) DO UPDATE SET valor = max(valor, excluded.valor)`,
  ).run(chave, valor);
}

export function elevarNumeracaoPedido(banco: Banco, valor: number): void {
  elevarContador(banco, 'numero_pedido', valor);
  const piso = Number(lerConfiguracao(banco, 'pisoNumeroDav', '0'));
  const pisoValido = Number.isSafeInteger(piso) && piso > 0 ? piso : 0;
  gravarConfiguracao(banco, 'pisoNumeroDav', String(Math.max(pisoValido, valor)));
}
