/*
 * Times thirty opens and closes through abrirBanco against thirty of the bare file.
 */
import Database from 'better-sqlite3';
import { abrirBanco } from '../../main/dados/conexao';
import { cronometrar, type Medida } from '../medir-linha';

const vezes = Array.from({ length: 30 }, (_, vez) => vez);

/** Opening the terminal's database with nothing pending, beside opening the bare file. */
const medir: Medida = ({ caminho }) => [
  {
    nome: 'abertura do banco',
    tempos: cronometrar(vezes, () => abrirBanco(caminho).close()),
    referencia: {
      nome: 'arquivo sem preparo',
      tempos: cronometrar(vezes, () => {
        const banco = new Database(caminho);
        // SQLite reads the file at its first query, not when it opens; without one the reference
        // would be little more than a file handle.
        banco.prepare('SELECT count(*) FROM migracao').get();
        banco.close();
      }),
    },
    limite: { ms: 50 },
  },
];
export default medir;
