import type { Produto } from '../../compartilhado/api';
import { ListaDeProdutos } from '../venda/lista-de-produtos';
import '../venda/consulta.css';

interface PropsListaPesquisaBalcao {
  produtos: Produto[];
  indice: number;
  termo: string;
  carregando: boolean;
  /** The search that the rows answer. */
  resposta: string | null;
  onIndice: (posicao: number) => void;
  onLancar: (produto: Produto) => void;
  onMais: () => void;
}

/** The search of the counter shows in the place of the quote's items, under the field that it answers. */
export function ListaPesquisaBalcao(props: PropsListaPesquisaBalcao) {
  const { produtos, termo, carregando } = props;
  if (produtos.length === 0) {
    return (
      <p id="lista-pesquisa-balcao" className="consulta-vazia">
        {!carregando && (termo === '' ? 'Nenhum produto ativo no caixa.' : `Nenhum produto para "${termo}".`)}
      </p>
    );
  }
  return (
    <ListaDeProdutos
      id="lista-pesquisa-balcao"
      comMarca
      barrasAntes
      produtos={produtos}
      destaque={props.indice}
      antiga={carregando}
      resposta={props.resposta}
      aoDestacar={props.onIndice}
      aoAbrir={posicao => props.onLancar(produtos[posicao]!)}
      aoChegarAoFim={props.onMais}
    />
  );
}
