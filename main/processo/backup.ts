import path from 'node:path';
import type { Contexto } from '../contexto';
import { registrarIpcBackup } from '../ipc/backup';
import { ServicoBackupLocal } from '../servicos/manutencao/backup-local';
import type { Processo } from './estado';

/**
 * Windows takes its time to tell where the documents are. The first who needs the copies asks for it, and whoever
 * comes meanwhile waits.
 */
export function prepararBackup(processo: Processo, { banco, terminalId }: Contexto): void {
  const { sistema } = processo.plataforma;
  const nome = `${path.basename(processo.ambiente.pastaDeDados)}-${terminalId}`;
  let backup: ServicoBackupLocal | undefined;
  let parado = false;
  const criar = async () => {
    backup = new ServicoBackupLocal(banco, await sistema.documentos(), nome);
    if (parado) await backup.parar();
    else backup.iniciar();
    return backup;
  };
  let criado: Promise<ServicoBackupLocal> | undefined;
  processo.backupLocal = () => {
    criado ??= criar();
    return criado;
  };
  processo.paradas.definir('backup', () => {
    parado = true;
    return backup?.parar();
  });
  registrarIpcBackup(processo.ponte, processo.backupLocal, pasta => sistema.abrirPasta(pasta));
}
