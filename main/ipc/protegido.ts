import type { Resposta } from '../../compartilhado/api';
import { mensagemDe } from '../util/erros';

/** By how the code of the database's or the system's error begins. */
const MOTIVOS: [RegExp, string][] = [
  [/^SQLITE_BUSY/, 'O banco de dados está em uso por outro programa.'],
  [/^(SQLITE_FULL|ENOSPC)/, 'O disco está cheio.'],
  // What a full disk also answers, where the database maps its files.
  [/^(SQLITE_IOERR|EIO)/, 'O disco está cheio ou com defeito.'],
  [/^SQLITE_(NOTADB|CORRUPT)/, 'O arquivo do banco de dados está danificado.'],
  [
    /^(SQLITE_(READONLY|CANTOPEN)|EROFS|EACCES|EPERM)/,
    'O programa não consegue ler ou gravar na pasta dos seus dados.',
  ],
];

/** What the operator reads of an exception. */
export function mensagemDoErro(erro: unknown): string {
  const codigo = String((Object(erro) as { code?: unknown }).code);
  const motivo = MOTIVOS.find(([comeco]) => comeco.test(codigo))?.[1];
  return motivo ?? mensagemDe(erro);
}

/** For work that can fail unexpectedly: the exception's message becomes a refusal. */
export async function protegido<T>(acao: () => T | Promise<T>): Promise<Resposta<T>> {
  try {
    return { ok: true, dados: await acao() };
  } catch (erro) {
    return { ok: false, erro: mensagemDoErro(erro) };
  }
}
