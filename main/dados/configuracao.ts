import { agoraIso } from '../util/identificadores';
import { type Banco, preparar } from './conexao';

const PISO_NUMERO_DAV = 'pisoNumeroDav';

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

/**
 * Inside a transaction that is undone, the number taken here is given back. Read with `all`, which goes on to
 * the commit: `get` would hand out the same number again and again on a full disk.
 */
export function proximoContador(banco: Banco, chave: string): number {
  return preparar<{ valor: number }>(
    banco,
    `INSERT INTO contador_local (chave, valor) VALUES (?, 1)
     ON CONFLICT (chave) DO UPDATE SET valor = valor + 1 RETURNING valor`,
  ).all(chave)[0]!.valor;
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

/** No number up to this one is handed out, so that gaps in older history never come back into use. */
export function pisoNumeroDav(banco: Banco): number {
  const texto = lerConfiguracao(banco, PISO_NUMERO_DAV, '');
  const piso = Number(texto);
  if (texto !== '' && Number.isSafeInteger(piso) && piso >= 0) return piso;
  const { maior } = preparar<{ maior: number }>(
    banco,
    'SELECT coalesce(max(numero), 0) AS maior FROM pedido_salvo',
  ).get()!;
  gravarConfiguracao(banco, PISO_NUMERO_DAV, String(maior));
  return maior;
}

export function elevarPisoNumeroDav(banco: Banco, valor: number): void {
  if (valor > pisoNumeroDav(banco)) gravarConfiguracao(banco, PISO_NUMERO_DAV, String(valor));
}

export function elevarNumeracaoPedido(banco: Banco, valor: number): void {
  elevarContador(banco, 'numero_pedido', valor);
  elevarPisoNumeroDav(banco, valor);
}
