/*
 * Stores how this station drives its devices, logs what happens to them, and lists the serial
 * ports to choose from. A device is one row of dispositivo_local: connection and active flag have
 * columns of their own, and the rest is kept as JSON. Reading is lenient, so a damaged row yields
 * a usable configuration instead of an error. Port listing likewise ends in an empty list when the
 * system cannot be asked.
 */
import { readdir } from 'node:fs/promises';
import type { ConexaoDispositivo, ConfiguracaoDispositivo, TipoDispositivo } from '../../compartilhado/api';
import { type Banco, preparar } from '../dados/conexao';
import { agoraIso, uuidV7 } from '../util/identificadores';
import { ID_IMPRESSORA } from './dispositivos';
import { limitarLinhasAntesDoCorte } from './escpos';
import { executar } from './executar';

/**
 * Typed as plain strings so that includes accepts whatever text the database holds. SIMULADO is
 * not listed, since anything outside the list becomes SIMULADO anyway.
 */
const CONEXOES: readonly string[] = ['REDE', 'SERIAL', 'SPOOLER', 'WINDOWS', 'ARQUIVO'];

function lerObjeto(json: string): Record<string, unknown> {
  try {
    const valor: unknown = JSON.parse(json);
    // typeof also says "object" for null and arrays, hence the two extra checks; a list spread
    // into an object would give keys such as "0" and "1".
    return typeof valor === 'object' && valor !== null && !Array.isArray(valor) ? { ...valor } : {};
  } catch {
    // A damaged row must not keep the terminal from starting: the device is set up again on the screen.
    return {};
  }
}

/** How this station drives the device; null when it was never set up. */
export function lerConfiguracao(banco: Banco, id: string): ConfiguracaoDispositivo | null {
  const linha = preparar<{ ativo: number; conexao: string; config: string }>(
    banco,
    'SELECT ativo, conexao, config_json AS config FROM dispositivo_local WHERE id = ?',
  ).get(id);
  if (!linha) return null;
  const conexao = CONEXOES.includes(linha.conexao) ? (linha.conexao as ConexaoDispositivo) : 'SIMULADO';
  // The columns come after the spread, so they win over keys of the same name inside the JSON.
  return { ...lerObjeto(linha.config), conexao, ativo: linha.ativo === 1 };
}

export function gravarConfiguracao(
  banco: Banco,
  id: string,
  tipo: TipoDispositivo,
  conexao: ConexaoDispositivo,
  configuracao: Record<string, unknown>,
  ativo: boolean,
): void {
  // Only the printer has lines to feed before the cut, and they are brought into range before
  // storing, so that reading them back needs no check.
  const guardada =
    id === ID_IMPRESSORA
      ? {
          ...configuracao,
          linhasAntesDoCorte: limitarLinhasAntesDoCorte(configuracao.linhasAntesDoCorte),
        }
      : configuracao;
  // One row per device id: the first save inserts it, and later ones overwrite every other column,
  // the whole JSON included. Settings are not merged, so the caller must pass all of them.
  preparar(
    banco,
    `INSERT INTO dispositivo_local (id, tipo, ativo, conexao, config_json, atualizado_em)
     VALUES (?, ?, ?, ?, ?, ?)
     ON CONFLICT (id) DO UPDATE SET tipo = excluded.tipo, ativo = excluded.ativo, conexao = excluded.conexao,
       config_json = excluded.config_json, atualizado_em = excluded.atualizado_em`,
  ).run(id, tipo, ativo ? 1 : 0, conexao, JSON.stringify(guardada), agoraIso());
}

export interface EventoHardware {
  id?: string;
  dispositivo: string;
  evento: string;
  operadorId?: string | null;
  motivo?: string | null;
  detalhe?: string | null;
}

export function registrarEventoHardware(banco: Banco, evento: EventoHardware): void {
  // A caller may bring its own id; otherwise a new one is made. The defaults replace undefined, so
  // optional fields reach the database as null.
  const { id = uuidV7(), dispositivo, operadorId = null, motivo = null, detalhe = null } = evento;
  preparar(
    banco,
    `INSERT INTO evento_hardware (id, dispositivo, evento, operador_id, motivo, detalhe, criado_em)
     VALUES (?, ?, ?, ?, ?, ?, ?)`,
  ).run(id, dispositivo, evento.evento, operadorId, motivo, detalhe, agoraIso());
}

/** The port names in what Windows' registry query prints. */
export function portasDoRegistro(saida: string): string[] {
  // The port is the last word of its line, and the trailing \s* also takes the carriage return
  // that split leaves behind. "… REG_SZ COM12\r" gives COM12; lines without a match give an empty
  // list, which flatMap drops.
  return saida.split('\n').flatMap(linha => /\s(COM\d+)\s*$/.exec(linha)?.[1] ?? []);
}

/** Serial ports present on this computer; empty when they cannot be told. */
export async function listarPortasSeriais(): Promise<string[]> {
  try {
    if (process.platform === 'win32') {
      const argumentos = ['query', 'HKLM\\HARDWARE\\DEVICEMAP\\SERIALCOMM'];
      return portasDoRegistro(await executar('reg', argumentos, {}, 5000));
    }
    const nomes = await readdir('/dev');
    // Takes ttyUSB0, ttyS0 or ttyACM0, but not consoles such as tty1, and puts the folder in front
    // again.
    return nomes.filter(nome => /^tty(USB|S|ACM)/.test(nome)).map(nome => `/dev/${nome}`);
  } catch {
    return [];
  }
}
