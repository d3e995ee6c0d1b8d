import path from 'node:path';
import type { Contexto } from '../contexto';
import { registrarIpcBackup } from '../ipc/backup';
import { ServicoBackupLocal } from '../servicos/manutencao/backup-local';
import type { Processo } from './estado';

/** Behind the window: Windows takes its time to tell where the documents are. */
export async function iniciarBackup(processo: Processo, { banco, terminalId }: Contexto): Promise<void> {
  const { sistema } = processo.plataforma;
  const documentos = await sistema.documentos();
  const nome = `${path.basename(processo.ambiente.pastaDeDados)}-${terminalId}`;
  const backup = new ServicoBackupLocal(banco, documentos, nome);
  processo.backupLocal = backup;
  processo.paradas.definir('backup', () => backup.parar());
  registrarIpcBackup(processo.ponte, backup, pasta => sistema.abrirPasta(pasta));
  backup.iniciar();
}
