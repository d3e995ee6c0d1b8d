/*
 * Shows the last product entered with its photo, description, quantity and unit price, or an empty
 * frame before the first one.
 */
import type { ItemVenda } from '../../compartilhado/api';
import { formatarQuantidade, formatarReais } from '../../compartilhado/dinheiro';
import { classes, Icone } from '../kit';

/**
 * A description of 36 characters keeps the normal letters and one of 37 gets the class longo.
 */
const LETRAS_EM_DUAS_LINHAS = 36;

/** What the operator checks against the product in the hand. */
export function UltimoProduto({ item, foto }: { item: ItemVenda | undefined; foto: string | null }) {
  // The key joins id and total, so React builds the block anew when another product comes or the
  // same line changes its total.
  return (
    <div className="venda-produto" key={`${item?.id} ${item?.totalCentavos}`}>
      {foto ? (
        <img src={foto} alt={item?.descricao ?? 'Produto'} />
      ) : (
        <p className="venda-sem-foto">
          <Icone nome="imagem" tamanho={40} />
          {item ? 'Produto sem foto no cadastro' : 'Imagem do produto'}
        </p>
      )}
      {item ? (
        <>
          <h2 className={classes(item.descricao.length > LETRAS_EM_DUAS_LINHAS && 'longo')}>
            {item.descricao}
          </h2>
          <p>
            {formatarQuantidade(item.quantidadeMilesimos)} {item.unidadeSigla} x{' '}
            {formatarReais(item.precoUnitarioCentavos)}
          </p>
        </>
      ) : (
        <p className="venda-nenhum">Nenhum produto lançado</p>
      )}
    </div>
  );
}
