/** Past it the process ends: what is pending is in the database and goes on at the next start. */
export const LIMITE_ENCERRAMENTO_MS = 10_000;
/** Counted from the start of an update's installer, which can't replace the files of a running program. */
export const TETO_SAIDA_ATUALIZACAO_MS = 5000;
/** An update waits this long for the documents in line. */
export const ESPERA_FILA_IMPRESSAO_MS = 3000;

export interface SituacaoAoFechar {
  saindo: boolean;
  saindoParaAtualizar: boolean;
  caixaServidor: boolean;
  temBandeja: boolean;
}

/** A store-server cash register goes on serving the counters from its tray icon. */
export function decidirFechamento(situacao: SituacaoAoFechar): 'FECHAR' | 'ESCONDER' {
  if (situacao.saindo || situacao.saindoParaAtualizar) return 'FECHAR';
  return situacao.caixaServidor && situacao.temBandeja ? 'ESCONDER' : 'FECHAR';
}
