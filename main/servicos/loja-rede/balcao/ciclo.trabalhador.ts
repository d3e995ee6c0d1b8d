import { workerData } from 'node:worker_threads';
import { abrirConexao } from '../../../dados/conexao';
import { atenderPedidos } from '../../../util/trabalhador-vigiado';
import { type EntradaCicloCatalogo, executarCicloDoCatalogo } from './ciclo';

const banco = abrirConexao(workerData as string);
// Whoever types on the counter goes first; what fails for it comes again with the next cycle.
banco.pragma('busy_timeout = 250');
banco.pragma('synchronous = NORMAL');

atenderPedidos((entrada: EntradaCicloCatalogo) => executarCicloDoCatalogo(banco, entrada, true));
