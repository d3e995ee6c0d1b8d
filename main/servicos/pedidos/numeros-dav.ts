// The numbers of saved orders and quotes. They come from the computer whose table this is: a store's counters
// share the one of their store server.

import { type Banco, emTransacao, preparar } from '../../dados/conexao';
import { elevarContador, elevarPisoNumeroDav, pisoNumeroDav } from '../../dados/configuracao';

export { pisoNumeroDav };

export const LIMITE_NUMERO_DAV = 9_999_999_999;
export const ERRO_NUMERO_DAV =
  'Sem conexão com o caixa do balcão para abrir o orçamento. Confira a rede e tente de novo.';
export const ERRO_GRAVAR_DAV = 'Sem conexão com o caixa do balcão. Grave de novo quando a rede voltar.';

const VIDA_DA_RESERVA_MS = 10 * 60_000;

export class NumeroDavIndisponivel extends Error {
  override readonly name = 'NumeroDavIndisponivel';
  constructor() {
    super('Número do orçamento indisponível: já gravado ou reservado por outro terminal.');
  }
}

/** The number that a terminal without a reservation would get now. */
export function espiarNumeroDav(banco: Banco, agora = new Date()): number {
  return emTransacao(banco, () => menorNumeroLivre(banco, agora));
}

/** Asking again keeps the number, for as long as it can still be saved. */
export function reservarNumeroDav(banco: Banco, terminalId: string, agora = new Date()): number {
  if (!terminalId.trim()) throw new Error('Terminal sem identificação.');
  return emTransacao(banco, () => {
    apagarReservasMortas(banco, agora);
    const reservado = preparar<{ numero: number }>(
      banco,
      'SELECT numero FROM reserva_numero_dav WHERE terminal_id = ?',
    ).get(terminalId)?.numero;
    if (reservado !== undefined) {
      if (reservado > pisoNumeroDav(banco) && !numeroSalvo(banco, reservado)) {
        renovarNumeroDav(banco, terminalId, agora);
        return reservado;
      }
      // History that came down meanwhile took the number: with it, every save would fail.
      liberarNumeroDav(banco, terminalId);
    }
    const numero = menorNumeroLivre(banco, agora);
    preparar(banco, 'INSERT INTO reserva_numero_dav (numero, terminal_id, renovado_em) VALUES (?, ?, ?)').run(
      numero,
      terminalId,
      agora.toISOString(),
    );
    return numero;
  });
}

export function liberarNumeroDav(banco: Banco, terminalId: string): void {
  preparar(banco, 'DELETE FROM reserva_numero_dav WHERE terminal_id = ?').run(terminalId);
}

/** A dead reservation stays dead: its number may already be somebody else's. */
export function renovarNumeroDav(banco: Banco, terminalId: string, agora = new Date()): void {
  preparar(
    banco,
    'UPDATE reserva_numero_dav SET renovado_em = ? WHERE terminal_id = ? AND renovado_em > ?',
  ).run(agora.toISOString(), terminalId, limiteDaReserva(agora));
}

/** Inside the transaction that saves the order. What nobody holds passes, a dead reservation's number too. */
export function validarNumeroDav(
  banco: Banco,
  numero: number,
  terminalId: string,
  agora = new Date(),
  piso = pisoNumeroDav(banco),
): void {
  apagarReservasMortas(banco, agora);
  const dono = preparar<{ terminalId: string }>(
    banco,
    'SELECT terminal_id AS terminalId FROM reserva_numero_dav WHERE numero = ?',
  );
  if (
    !Number.isSafeInteger(numero) ||
    numero <= piso ||
    numero > LIMITE_NUMERO_DAV ||
    numeroSalvo(banco, numero) ||
    (dono.get(numero)?.terminalId ?? terminalId) !== terminalId
  ) {
    throw new NumeroDavIndisponivel();
  }
}

/** In the same transaction, once the order is written. */
export function consumirNumeroDav(banco: Banco, numero: number, terminalId: string): void {
  preparar(banco, 'DELETE FROM reserva_numero_dav WHERE numero = ? AND terminal_id = ?').run(
    numero,
    terminalId,
  );
  let piso = pisoNumeroDav(banco);
  while (numeroSalvo(banco, piso + 1)) piso += 1;
  elevarPisoNumeroDav(banco, piso);
  elevarContador(banco, 'numero_pedido', numero);
}

function menorNumeroLivre(banco: Banco, agora: Date): number {
  let candidato = pisoNumeroDav(banco) + 1;
  const ocupados = banco
    .prepare<unknown[], number>(
      `SELECT numero FROM pedido_salvo WHERE numero >= @candidato
       UNION SELECT numero FROM reserva_numero_dav WHERE numero >= @candidato AND renovado_em > @limite
       ORDER BY numero`,
    )
    .pluck()
    .iterate({ candidato, limite: limiteDaReserva(agora) });
  for (const numero of ocupados) {
    if (numero > candidato) break;
    candidato += 1;
  }
  if (candidato > LIMITE_NUMERO_DAV) {
    throw new Error('A numeração dos orçamentos atingiu o limite de 10 dígitos.');
  }
  return candidato;
}

function numeroSalvo(banco: Banco, numero: number): boolean {
  return preparar(banco, 'SELECT 1 FROM pedido_salvo WHERE numero = ? LIMIT 1').get(numero) !== undefined;
}

function apagarReservasMortas(banco: Banco, agora: Date): void {
  preparar(banco, 'DELETE FROM reserva_numero_dav WHERE renovado_em <= ?').run(limiteDaReserva(agora));
}

function limiteDaReserva(agora: Date): string {
  return new Date(agora.getTime() - VIDA_DA_RESERVA_MS).toISOString();
}
