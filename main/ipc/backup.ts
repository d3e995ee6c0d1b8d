/*
 * Offers the backup service to the screen, asking for it on each request and not at registration,
 * and opens its folder on demand.
 */
import type { ServicoBackupLocal } from '../servicos/manutencao/backup-local';
import { criarPasta } from '../util/pasta';
import { type Ponte, registrarFamilia } from './contrato';
import { protegido } from './protegido';

export function registrarIpcBackup(
  ponte: Ponte,
  backup: () => Promise<ServicoBackupLocal>,
  abrirPasta: (pasta: string) => Promise<void>,
): void {
  registrarFamilia(ponte, 'backup', {
    estado: async () => (await backup()).estado(),
    fazerAgora: async () => (await backup()).fazerAgora(),
    abrirPasta: () =>
      protegido(async () => {
        const { pasta } = await backup();
        // Comes before the opening, since the folder may not exist yet.
        await criarPasta(pasta);
        await abrirPasta(pasta);
        return undefined;
      }),
  });
}
