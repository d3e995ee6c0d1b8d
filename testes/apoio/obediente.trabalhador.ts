/*
 * Exits, throws or answers, as `fazer` says: "x" gives "feito: x".
 */
import { atenderPedidos } from '../../main/util/trabalhador-vigiado';

atenderPedidos(({ fazer }: { fazer: string }) => {
  if (fazer === 'sair') process.exit();
  if (fazer === 'falhar') throw new Error('falhou');
  return `feito: ${fazer}`;
});
