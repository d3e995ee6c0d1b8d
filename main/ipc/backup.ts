import type { ServicoBackupLocal } from '../servicos/manutencao/backup-local';
import { criarPasta } from '../util/pasta';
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
        await criarPasta(backup.pasta);
        await abrirPasta(backup.pasta);
        return undefined;
      }),
  });
}
