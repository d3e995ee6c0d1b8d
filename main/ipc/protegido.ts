import type { Resposta } from '../../compartilhado/api';
import { mensagemDe } from '../util/erros';

interface Motivo {
  /** How the code of the database's or the system's error begins. */
  codigo: RegExp;
  causa: string;
  oQueFazer: string;
}

const MOTIVOS: Motivo[] = [
  {
    codigo: /^SQLITE_BUSY/,
    causa: 'O banco de dados está em uso por outro programa.',
    oQueFazer: 'Espere um instante e tente de novo.',
  },
  {
    codigo: /^(SQLITE_FULL|ENOSPC)/,
    causa: 'O disco está cheio.',
    oQueFazer: 'Apague arquivos que não servem mais e tente de novo.',
  },
  {
    // What a full disk also answers, where the database maps its files.
    codigo: /^(SQLITE_IOERR|EIO)/,
    causa: 'O disco está cheio ou com defeito.',
    oQueFazer: 'Apague arquivos que não servem mais e tente de novo. Se continuar, chame o suporte.',
  },
  {
    codigo: /^SQLITE_(NOTADB|CORRUPT)/,
    causa: 'O arquivo do banco de dados está danificado.',
    oQueFazer: 'Chame o suporte.',
  },
  {
    codigo: /^(SQLITE_(READONLY|CANTOPEN)|EROFS|EACCES|EPERM)/,
    causa: 'O programa não consegue ler ou gravar na pasta dos seus dados.',
    oQueFazer: 'Reinicie o computador. Se continuar, chame o suporte.',
  },
];

function motivoDe(erro: unknown): Motivo | undefined {
  const codigo = String((Object(erro) as { code?: unknown }).code);
  return MOTIVOS.find(motivo => motivo.codigo.test(codigo));
}

/** For a caller that says by itself what to do. */
export function causaDoErro(erro: unknown): string {
  return motivoDe(erro)?.causa ?? mensagemDe(erro);
}

/** What the operator reads of an exception. */
export function mensagemDoErro(erro: unknown): string {
  const motivo = motivoDe(erro);
  return motivo ? `${motivo.causa} ${motivo.oQueFazer}` : mensagemDe(erro);
}

/** For work that can fail unexpectedly: the exception's message becomes a refusal. */
export async function protegido<T>(acao: () => T | Promise<T>): Promise<Resposta<T>> {
  try {
    return { ok: true, dados: await acao() };
  } catch (erro) {
    return { ok: false, erro: mensagemDoErro(erro) };
  }
}
