// What the files of this folder share. Each operation is a function over this record; `ServicoCaixa` owns it.

import type { SessaoOperador } from '../../../compartilhado/api';
import type { Banco } from '../../dados/conexao';
import type { ImpressaoWindows } from '../documentos/saida';
import type { ServicoLiberacao } from '../liberacao';
import type { AcessoRetaguarda } from '../ligacao-retaguarda/acesso';
import type { ServicoFilaEnvio } from '../ligacao-retaguarda/fila-envio';

export interface DependenciasCaixa {
  banco: Banco;
  terminalId: string;
  terminalNome: string;
  sessao: { atual(): SessaoOperador | null; encerrar(): void };
  /** Writes the event on the caller's transaction. */
  fila: Pick<ServicoFilaEnvio, 'enfileirar'>;
  /** Keeps the job until it printed, so it never fails because of the printer. */
  impressao: { imprimir(documento: string, texto: string): Promise<unknown> };
  /** Without it every document comes out on the thermal printer. */
  impressaoWindows?: ImpressaoWindows | null;
  /** Without it no ceiling holds a withdrawal back. */
  liberacao?: Pick<ServicoLiberacao, 'usarAprovacao'>;
  /** Without it no print tells of money moved after a closing. */
  retaguarda?: AcessoRetaguarda;
  gaveta?: { abrirGaveta(motivo: string, operadorId: string | null): Promise<unknown> };
  agora?: () => Date;
}

export interface NucleoCaixa extends DependenciasCaixa {
  agora: () => Date;
}
