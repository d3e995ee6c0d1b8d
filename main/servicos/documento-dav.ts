import { semAcento } from '../../compartilhado/texto';

export interface IdentificacaoCliente {
  nome: string | null | undefined;
  codigo?: number | null;
  apelido?: string | null;
}

/** The customer's line of every printed document; a nickname that only repeats the name is left out. */
export function formatarIdentificacaoCliente({ nome, codigo, apelido }: IdentificacaoCliente): string {
  const limpo = nome?.trim();
  if (!limpo) return '';
  const base = Number.isFinite(codigo) ? `${codigo} - ${limpo}` : limpo;
  const extra = apelido?.trim();
  return extra && semAcento(extra) !== semAcento(limpo) ? `${base} (${extra})` : base;
}
