import { formatarCentavos } from '../../compartilhado/dinheiro';
import { ratearPrecoPelosIngredientes } from '../../compartilhado/ingredientes-venda';
import { cronometrar, type Medida } from '../medir-linha';

/** Rules that run for every product of the search index, or while the customer waits for the next item. */
const medir: Medida = ({ banco, sortear }) => {
  const precos = banco.prepare('SELECT preco_venda_centavos FROM produto').pluck().all() as number[];
  const catalogos = Array<number[]>(30).fill(precos);

  // No price of a hundred thousand grams ends in one centavo: the search tries all it may, in vain.
  const produtos = Array.from({ length: 3000 }, () => ({
    totalCentavos: 100_001 + 100 * sortear(1000),
    itens: Array.from({ length: 5 }, () => ({
      quantidadeMilesimos: 100_000,
      custoDecimilesimos: 1 + sortear(90_000),
    })),
  }));

  return [
    {
      nome: 'regras: preço em texto de 130 mil produtos',
      tempos: cronometrar(catalogos, lista => lista.forEach(formatarCentavos)),
      referencia: {
        nome: 'os mesmos com toFixed',
        tempos: cronometrar(catalogos, lista => {
          for (const centavos of lista) (centavos / 100).toFixed(2);
        }),
      },
      limite: { ms: 50 },
    },
    {
      nome: 'regras: preço dividido entre cinco ingredientes',
      tempos: cronometrar(produtos, ({ totalCentavos, itens }) =>
        ratearPrecoPelosIngredientes(totalCentavos, itens),
      ),
      referencia: {
        nome: 'a mesma divisão sem acertar centavos',
        tempos: cronometrar(produtos, ({ totalCentavos, itens }) => {
          const custo = itens.reduce((soma, item) => soma + item.custoDecimilesimos, 0);
          itens.map(item => Math.round((totalCentavos * item.custoDecimilesimos) / custo));
        }),
      },
      limite: { ms: 1 },
    },
  ];
};
export default medir;
