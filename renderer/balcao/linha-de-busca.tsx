/*
 * Draws the entry row of the counter: product search, quantity, discount and unit price. It keeps
 * no state of its own, as texts, search results and focus are held by the caller and passed in.
 * Typing and keys go out through callbacks, and focus moves between the two fields through the
 * shared foco object.
 */
import type { EstadoVenda } from '../../compartilhado/api';
import type { AcaoAtalho } from '../../compartilhado/atalhos';
import { formatarReais } from '../../compartilhado/dinheiro';
import { Campo, Dado, Icone, Tecla } from '../kit';
import { Apertavel } from './apertavel';
import type { useFocoDoBalcao } from './use-foco-balcao';
import type { usePesquisaDoBalcao } from './use-pesquisa-balcao';

interface PropsLinhaDeBusca {
  estado: EstadoVenda;
  entrada: string;
  onEntrada: (texto: string) => void;
  onEnter: () => void;
  quantidade: string;
  onQuantidade: (texto: string) => void;
  onConfirmarEntrada: () => void;
  onAcao: (acao: AcaoAtalho) => void;
  itemSelecionadoId: string | null;
  /**
   * In cents, and supplied by the caller: it is not taken from the item that the discount refers
   * to.
   */
  valorUnitarioCentavos: number;
  naoEncontrado: boolean;
  /**
   * Both types are derived from the hooks, so a change in what a hook returns is checked here by
   * the compiler.
   */
  pesquisa: ReturnType<typeof usePesquisaDoBalcao>;
  foco: ReturnType<typeof useFocoDoBalcao>;
}

export function LinhaDeBusca(props: PropsLinhaDeBusca) {
  const { estado, entrada, pesquisa, foco } = props;
  const { itens, ultimoItemId } = estado;
  // The selected item comes first, then the last one added, also when the selected id is no longer
  // in the list. With no match the discount shows as zero.
  const item =
    itens.find(({ id }) => id === props.itemSelecionadoId) ?? itens.find(({ id }) => id === ultimoItemId);
  const confirmarQuantidade = () => {
    // With a blank search there is nothing to confirm, and Enter only brings the focus back. The
    // focus moves right after the call, without waiting for its outcome.
    if (entrada.trim() !== '') props.onConfirmarEntrada();
    foco.irPara('busca');
  };
  // aria-controls must equal the id that ListaPesquisaBalcao puts on its list and on its empty
  // message. The spread of foco.campo stands last in each field, so its props win over equal ones
  // before it. The discount button is left out of the Tab order, which keeps Tab on the fields.
  return (
    <div className="balcao-busca">
      <div data-lista-produtos={pesquisa.aberta ? 'aberta' : 'fechada'}>
        <Campo
          id="entrada-venda"
          rotulo="Busca de produto"
          aria-label="Busca de produto: código de barras, código ou descrição"
          role="combobox"
          aria-haspopup="grid"
          aria-expanded={pesquisa.aberta}
          aria-controls="lista-pesquisa-balcao"
          placeholder="Código de barras, código ou descrição"
          valor={entrada}
          aoMudar={props.onEntrada}
          aoEnter={props.onEnter}
          onKeyDown={pesquisa.aoTeclar}
          prefixo={<Icone nome="barras" />}
          fim={
            <>
              {pesquisa.aberta && <Tecla>↑↓</Tecla>}
              <Tecla>Enter</Tecla>
            </>
          }
          {...foco.campo('busca')}
        />
        <p className="balcao-nao-encontrado" aria-live="polite">
          {props.naoEncontrado && (
            <>
              <Icone nome="erro" tamanho={16} /> Produto não encontrado
            </>
          )}
        </p>
      </div>
      <Campo
        id="quantidade-balcao"
        rotulo="Quantidade"
        placeholder="1"
        inputMode="decimal"
        valor={props.quantidade}
        aoMudar={props.onQuantidade}
        aoEnter={confirmarQuantidade}
        substituir
        fim={<Tecla>Enter</Tecla>}
        {...foco.campo('quantidade')}
      />
      <Apertavel
        className="balcao-desconto"
        rotulo="Desconto"
        tecla="F7"
        tabIndex={-1}
        disabled={itens.length === 0}
        title="Desconto no item ou na venda inteira, em valor ou percentual (F7)"
        onClick={() => props.onAcao('desconto-item')}
      >
        {formatarReais(item?.descontoCentavos ?? 0)}
      </Apertavel>
      <Dado rotulo="Valor unitário" direita>
        {formatarReais(props.valorUnitarioCentavos)}
      </Dado>
    </div>
  );
}
