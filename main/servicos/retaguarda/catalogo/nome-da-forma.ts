import type { Valores } from './modelo';
import type { Preparados } from './preparados';

/**
 * Two payment forms can't share a name, and one that was created anew in the back office comes under the old one's.
 * The old row gives the name up but stays: the open drawer counts its cash by it. It can't be chosen any more,
 * unless the same batch brings it too.
 */
export function cederNomeDaForma(
  preparados: Preparados,
  id: string,
  { nome }: Valores,
  vemJunto: (id: string) => boolean,
): void {
  const dono = preparados.obter('SELECT id FROM finalizadora WHERE nome = ? AND id <> ?').get(nome, id) as
    | { id: string }
    | undefined;
  if (!dono) return;
  const existe = preparados.obter('SELECT 1 FROM finalizadora WHERE nome = ?');
  let livre = `${nome} (antiga)`;
  for (let vez = 2; existe.get(livre); vez++) livre = `${nome} (antiga ${vez})`;
  preparados
    .obter('UPDATE finalizadora SET nome = ?, ativa = CASE WHEN ? THEN ativa ELSE 0 END WHERE id = ?')
    .run(livre, vemJunto(dono.id) ? 1 : 0, dono.id);
}
