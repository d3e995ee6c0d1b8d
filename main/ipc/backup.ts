import { mkdir } from 'node:fs/promises';
import type { ServicoBackupLocal } from '../servicos/manutencao/backup-local';
import { type Ponte, registrarFamilia } from './contrato';
import { protegido } from './protegido';

export function registrarIpcBackup(
  ponte: Ponte,
  backup: ServicoBackupLocal,
  abrirPasta: (pasta: string) => Promise<void>,
): void {
  registrarFamilia(ponte, 'backup', {
    estado: () => backup.estado(),
    fazerAgora: () => backup.fazerAgora(),
    abrirPasta: () =>
      protegido(async () => {
        await mkdir(backup.pasta, { recursive: true });
        await abrirPasta(backup.pasta);
        return undefined;
      }),
  });
}
