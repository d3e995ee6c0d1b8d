/*
 * Times the product search over several kinds of typed text, each beside a LIKE scan of
 * produto_busca. The terms are built from the catalogue's own names and prices before any clock
 * starts, so drawing them costs the figures nothing. Each kind becomes one line of the result.
 */
import { semAcento } from '../../compartilhado/texto';
import { pesquisarProdutos } from '../../main/dados/consultas';
import { cronometrar, type Linha, type Medida } from '../medir-linha';

const TECLAS = 300;

/** Each page of the product search, beside the plain scan with LIKE that would answer the same. */
const medir: Medida = ({ banco, sortear }) => {
  const nomes = banco.prepare('SELECT descricao, preco_venda_centavos FROM produto').raw().all() as [
    string,
    number,
  ][];
  const sortearProduto = () => nomes[sortear(nomes.length)]!;
  // Positions up to 3 are asked for, so a description needs at least four words.
  const palavra = (posicao: number) => sortearProduto()[0].split(' ')[posicao]!;
  const repetir = (termo: (vez: number) => string) => Array.from({ length: TECLAS }, (_, vez) => termo(vez));

  // "arroz" becomes "a", "ar", "arr", "arro" and "arroz": one search per key.
  const cadaTecla = (nome: string) => Array.from(nome, (_, fim) => nome.slice(0, fim + 1));

  // A price of 1999 cents is typed as "%19,99".
  const casos: Record<string, string[]> = {
    'uma letra': repetir(vez => 'abcdefghijklmnopqrstuvwxyz0123456789'[vez % 36]!),
    'uma palavra': repetir(vez => palavra(vez % 3)),
    'duas palavras': repetir(() => sortearProduto()[0].split(' ').slice(0, 2).reverse().join(' ')),
    'um preço': repetir(() => `%${(sortearProduto()[1] / 100).toFixed(2).replace('.', ',')}`),
    'nada encontrado': repetir(vez => `${palavra(0)}zq${vez}`),
    'cada tecla de um nome': repetir(() => palavra(0)).flatMap(cadaTecla),
    'cada tecla de palavras comuns': repetir(() => `${palavra(1)} ${palavra(3)}`).flatMap(cadaTecla),
  };

  const varrer = (termo: string) => {
    const padroes = semAcento(termo)
      .split(/[%\s]+/)
      .filter(pedaco => pedaco !== '')
      .map(pedaco => `%${pedaco}%`);
    // A term with % also looks in extra, where a plain one looks in texto alone.
    const coluna = termo.includes('%') ? `texto || ' ' || extra` : 'texto';
    const onde = padroes.map(() => `${coluna} LIKE ?`).join(' AND ');
    banco
      .prepare(`SELECT produto_id FROM produto_busca WHERE ${onde} ORDER BY ord, produto_id LIMIT 30`)
      .all(padroes);
    // The total is asked for apart, because the page above stops at 30 rows.
    banco.prepare(`SELECT count(*) FROM produto_busca WHERE ${onde}`).get(padroes);
  };

  return Object.entries(casos).map(
    ([nome, termos]): Linha => ({
      nome: `busca: ${nome}`,
      tempos: cronometrar(termos, termo => pesquisarProdutos(banco, termo, 0, 30)),
      referencia: { nome: 'varredura com LIKE', tempos: cronometrar(termos.slice(0, 40), varrer) },
      limite: { ms: 10 },
    }),
  );
};
export default medir;
