/*
 * Matches a typed identifier and PIN to a supervisor, and tells whether too many failures have
 * closed the PIN path. identificarFiscal does not check the lock itself: callers ask
 * bloqueioPinAte first, and call esquecerTentativas once they accept the PIN. Failures count for
 * the whole database, so wrong tries under different names add up.
 */
import type { FiscalLiberacao } from '../../../compartilhado/api';
import { type Banco, preparar } from '../../dados/conexao';
import { agoraIso } from '../../util/identificadores';
import { conferirPin } from '../../util/senha';
import { daquiA } from './modelo';

const FALHAS_PARA_BLOQUEAR = 3;
const BLOQUEIO_PIN_MS = 300_000;

/**
 * A null alcada_centavos means no ceiling. pin_hash is never null here because fiscaisComPin
 * filters on it.
 */
interface LinhaFiscal {
  id: string;
  nome: string;
  email: string | null;
  codigo_operador: number | null;
  pin_hash: string;
  alcada_centavos: number | null;
}

/**
 * The fixed order settles duplicates: of two supervisors with the same name, identificarFiscal
 * tries only the first one's PIN.
 */
function fiscaisComPin(banco: Banco): LinhaFiscal[] {
  return preparar<LinhaFiscal>(
    banco,
    "select * from fiscal_liberador where ativo = 1 and coalesce(pin_hash, '') <> '' order by rowid",
  ).all();
}

/**
 * Picks the fields one by one so that pin_hash stays out of the answer.
 */
export function listarFiscais(banco: Banco): FiscalLiberacao[] {
  return fiscaisComPin(banco)
    .map(fiscal => ({
      id: fiscal.id,
      nome: fiscal.nome,
      codigoOperador: fiscal.codigo_operador,
      alcadaCentavos: fiscal.alcada_centavos,
    }))
    .toSorted((a, b) => a.nome.localeCompare(b.nome, 'pt-BR'));
}

/** Until when the PIN path is closed. It stands in the database: a restart gives no new tries. */
export function bloqueioPinAte(banco: Banco): string | null {
  // An attempt from the future comes from a clock since put right; it would lock for as long as that.
  const falhas = preparar<{ ocorrido_em: string }>(
    banco,
    `select ocorrido_em from liberacao_tentativa_pin where ocorrido_em between ? and ?
     order by ocorrido_em desc limit ?`,
  ).all(daquiA(-BLOQUEIO_PIN_MS), agoraIso(), FALHAS_PARA_BLOQUEAR);
  if (falhas.length < FALHAS_PARA_BLOQUEAR) return null;
  return new Date(Date.parse(falhas[0]!.ocorrido_em) + BLOQUEIO_PIN_MS).toISOString();
}

/**
 * Rounds up and stays at 1 or more: 4.5 minutes give 5, ten seconds give 1.
 */
export function minutosAte(instante: string): number {
  return Math.max(1, Math.ceil((Date.parse(instante) - Date.now()) / 60_000));
}

/** The supervisor whose PIN this is; null is a failed attempt, and counted. */
export function identificarFiscal(banco: Banco, identificador: string, pin: string): LinhaFiscal | null {
  const procurado = identificador.trim().toLowerCase();
  // Empty fields are skipped first, as String would turn a null e-mail into the word "null", which
  // somebody could type.
  const fiscal = fiscaisComPin(banco).find(({ email, codigo_operador, nome }) =>
    [email, codigo_operador, nome].some(campo => campo && String(campo).trim().toLowerCase() === procurado),
  );
  // An unknown identifier and a wrong PIN both fall through to the insert, so each costs a try.
  if (fiscal && conferirPin(pin, fiscal.pin_hash)) return fiscal;
  preparar(banco, 'insert into liberacao_tentativa_pin (usuario_informado, ocorrido_em) values (?, ?)').run(
    identificador.slice(0, 60),
    agoraIso(),
  );
  return null;
}

export function esquecerTentativas(banco: Banco): void {
  preparar(banco, 'delete from liberacao_tentativa_pin').run();
}

/**
 * Asks for no PIN, so it also finds active supervisors whom listarFiscais leaves out.
 */
export function fiscalAtivo(banco: Banco, id: unknown): { id: string; nome: string } | undefined {
  if (typeof id !== 'string') return undefined;
  return preparar<{ id: string; nome: string }>(
    banco,
    'select id, nome from fiscal_liberador where id = ? and ativo = 1',
  ).get(id);
}
