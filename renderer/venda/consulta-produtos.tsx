/*
 * Finds a product by text or in the full list and hands it, with the quantity as text, to the
 * parent. The term, the listaCompleta flag and the page make up the key of the request;
 * useConsulta answers with the rows, the highlight and the total drawn here. Enter and F5 choose
 * through consulta.escolher, which first waits for the answer to the latest text, so no choice
 * falls on rows of an older one. At the counter (balcao) there is no quantity field or page bar:
 * the list grows downwards and one Enter selects.
 */
import { useRef, useState } from 'react';
import type { PaginaProdutos, Produto } from '../../compartilhado/api';
import { formatarReais, lerQuantidadeEmMilesimos, valorBruto } from '../../compartilhado/dinheiro';
import { Botao, Campo, FaixaDeErro, Overlay, Tecla, useTeclas } from '../kit';
import { useCodigoNaQuantidade } from '../programa/codigo-lido';
import { usePrograma } from '../programa/programa';
import { type Pagina, useConsulta } from './consulta';
import { ListaDeProdutos } from './lista-de-produtos';
import { QUANTIDADE_INVALIDA, quantidadeValida } from './operacoes/quantidade-da-entrada';
import { BarraDePaginas, usePaginas } from './paginas';
import './consulta.css';

const POR_BUSCA = 30;
const POR_PAGINA_NO_BALCAO = 100;
const PAUSA_DA_DIGITACAO_MS = 250;
const SALTO_NO_BALCAO = 12;

interface PropsConsultaProdutos {
  termoInicial: string;
  /** Typed on the sale before the search, for the next product. */
  quantidadeInicial?: string;
  balcao: boolean;
  onFechar: () => void;
  onSelecionar: (produto: Produto, quantidade: string) => void;
}

/**
 * A % alone counts as blank too, so Enter on " % " opens the full list.
 */
const emBranco = (termo: string) => termo.replaceAll('%', '').trim() === '';
const curto = (termo: string) => termo.trim().length < 2;
/**
 * One character is enough when it is a digit or a %: "7" is searched, "a" is not.
 */
const pesquisavel = (termo: string) => !curto(termo) || termo.includes('%') || /^[0-9]+$/.test(termo.trim());
const paginaDe = ({ produtos, total }: PaginaProdutos): Pagina<Produto> => ({ linhas: produtos, total });

/** Left blank it means one unit; 0 is no quantity. */
function lerQuantidade(texto: string): number {
  const quantidade = texto.trim();
  // Text that fails the check gives false, which ends as 0 just like a typed zero, so confirmar
  // refuses both with one comparison and the total still gets a number.
  return (quantidadeValida(quantidade) && lerQuantidadeEmMilesimos(quantidade || '1')) || 0;
}

export function ConsultaProdutos(props: PropsConsultaProdutos) {
  const { termoInicial, balcao, onFechar, onSelecionar } = props;
  const { catalogo } = usePrograma().pdv;
  const [termo, setTermo] = useState(termoInicial);
  // Only the counter opens on the full list, and only without a term; elsewhere it takes an Enter
  // on a blank field.
  const [listaCompleta, setListaCompleta] = useState(balcao && termoInicial.trim() === '');
  const [quantidade, setQuantidade] = useState(props.quantidadeInicial ?? '');
  const [erro, setErro] = useState<string | null>(null);
  const paginas = usePaginas();
  const campoTermo = useRef<HTMLInputElement>(null);
  const campoQuantidade = useRef<HTMLInputElement>(null);

  // At the counter this also finds the next page: 100 rows listed ask for page 100 / 100 + 1 = 2,
  // while 101 rows ask for nothing.
  const porPagina = balcao ? POR_PAGINA_NO_BALCAO : paginas.porPagina;
  const buscar = async (offset: number) =>
    paginaDe(await catalogo.pesquisarProdutos(termo, offset, POR_BUSCA));
  const listar = async (pagina: number) => paginaDe(await catalogo.listarProdutos(pagina, porPagina));
  // The request is renewed only when the key changes, so the key must name all that buscar reads.
  // The words "lista" and "busca" keep a typed term such as "1 20" from matching the key of a list
  // page.
  const consulta = useConsulta<Produto>(
    listaCompleta
      ? {
          chave: `lista ${paginas.pagina} ${porPagina}`,
          pausaMs: 0,
          buscar: () => listar(paginas.pagina),
          // Only the counter goes on down the list; a last page that isn't full has nothing after it.
          buscarMais: ja => (balcao && ja % porPagina === 0 ? listar(ja / porPagina + 1) : null),
        }
      : {
          chave: `busca ${termo}`,
          pausaMs: PAUSA_DA_DIGITACAO_MS,
          // A term too short to search gets an empty answer without a call to the catalogue. It
          // still counts as an answer, so old rows go away and the hint replaces "Procurando...".
          buscar: async () => (pesquisavel(termo) ? buscar(0) : { linhas: [], total: 0 }),
          buscarMais: buscar,
        },
  );

  // Any text leaves the full list for the search. Clearing the field brings the list back only at
  // the counter.
  const mudarTermo = (texto: string) => {
    setErro(null);
    setTermo(texto);
    if (texto.trim() !== '') setListaCompleta(false);
    else if (balcao) setListaCompleta(true);
  };
  const separarCodigo = useCodigoNaQuantidade();
  const mudarQuantidade = (texto: string) => {
    const lido = separarCodigo(texto);
    if (!lido) return setQuantidade(texto);
    setQuantidade(lido.quantidade);
    mudarTermo(lido.codigo);
    // Focused without select(), since a selected code would be replaced by the next digit to
    // arrive.
    campoTermo.current?.focus();
  };
  const focar = (campo: HTMLInputElement | null) => {
    campo?.focus();
    campo?.select();
  };
  const irParaQuantidade = () => focar(campoQuantidade.current);
  // Selects the text of the field at fault, so that typing again replaces it.
  const recusar = (motivo: string, campo: HTMLInputElement | null) => {
    setErro(motivo);
    focar(campo);
  };
  // The product is checked before the quantity, so with no row found the message is about the
  // product. If the search fails, the callback doesn't run and nothing is selected.
  const confirmar = () =>
    consulta.escolher(produto => {
      if (!produto) return recusar('Escolha um produto na lista.', campoTermo.current);
      if (lerQuantidade(quantidade) === 0) return recusar(QUANTIDADE_INVALIDA, campoQuantidade.current);
      onSelecionar(produto, quantidade.trim());
    });
  // A blank Enter opens the list at page 1, whatever page was left before. Otherwise the counter
  // confirms at once, and elsewhere the first Enter only moves to the quantity, where a second one
  // confirms.
  const enterNoTermo = () => {
    if (emBranco(termo) && !listaCompleta) {
      paginas.irPara(1);
      setListaCompleta(true);
    } else if (balcao) {
      void confirmar();
    } else {
      void consulta.escolher(produto => produto && irParaQuantidade());
    }
  };

  // destacar keeps the position within the rows. While an answer is pending it takes the
  // difference as a step from the top of the new rows, so the step must be added to the current
  // highlight.
  const descer = (linhas: number) => consulta.destacar(consulta.destaque + linhas);
  const virar = (sentido: number) => {
    if (balcao) descer(sentido * SALTO_NO_BALCAO);
    else if (listaCompleta) paginas.virar(sentido, consulta.total);
  };
  // A select keeps its own arrow keys, and combinations with Ctrl are left alone. A held F5
  // confirms once: its repeats do nothing but still return true.
  useTeclas(({ key, target, repeat, ctrlKey }) => {
    if (target instanceof HTMLSelectElement || ctrlKey) return false;
    if (key === 'ArrowDown') descer(1);
    else if (key === 'ArrowUp') descer(-1);
    else if (key === 'PageDown') virar(1);
    else if (key === 'PageUp') virar(-1);
    else if (key !== 'F5') return false;
    else if (!repeat) void confirmar();
    return true;
  });

  // Undefined while there are no rows; the footer then shows dashes.
  const { destacada } = consulta;
  return (
    <Overlay titulo="Consulta de produtos" aoFechar={onFechar} largura={1100} className="consulta">
      <Campo
        ref={campoTermo}
        className="consulta-termo"
        rotulo={balcao ? '' : 'Código de barras ou descrição'}
        placeholder={balcao ? 'Código de barras, código ou descrição' : undefined}
        aria-label="Código de barras, código ou descrição"
        autoFocus
        valor={termo}
        aoMudar={mudarTermo}
        aoEnter={enterNoTermo}
      />
      {consulta.linhas.length > 0 ? (
        <ListaDeProdutos
          produtos={consulta.linhas}
          destaque={consulta.destaque}
          resposta={consulta.de}
          comMarca={balcao}
          aoDestacar={consulta.destacar}
          aoAbrir={posicao => {
            // The clicked row must become the highlighted one, because the footer and confirmar
            // work on the highlight and not on the click.
            consulta.destacar(posicao);
            if (balcao) onSelecionar(consulta.linhas[posicao]!, '');
            else irParaQuantidade();
          }}
          aoChegarAoFim={consulta.carregarMais}
        />
      ) : (
        <p className="consulta-vazia">
          {!consulta.emDia ? (
            <span className="consulta-procurando">Procurando...</span>
          ) : listaCompleta ? (
            'Nenhum produto ativo no caixa.'
          ) : curto(termo) ? (
            'Digite ao menos 2 caracteres para buscar, ou dê Enter para listar todos.'
          ) : (
            `Nenhum produto para "${termo}".`
          )}
        </p>
      )}
      {listaCompleta && !balcao && (
        <BarraDePaginas
          paginas={paginas}
          total={consulta.total}
          nome="produtos"
          aoMudarTamanho={() => campoTermo.current?.focus()}
        />
      )}
      {!balcao && (
        <footer className="consulta-pe">
          <Campo
            ref={campoQuantidade}
            id="quantidade-consulta"
            className="consulta-quantidade"
            rotulo="Quantidade"
            placeholder="1"
            inputMode="decimal"
            medida="denso"
            valor={quantidade}
            aoMudar={mudarQuantidade}
            aoEnter={confirmar}
          />
          <p>
            Valor unitário
            <span>{destacada ? formatarReais(destacada.precoVendaCentavos) : '-'}</span>
          </p>
          <p>
            Total
            <strong>
              {destacada
                ? formatarReais(valorBruto(lerQuantidade(quantidade), destacada.precoVendaCentavos))
                : '-'}
            </strong>
          </p>
          <Botao semFoco onClick={onFechar}>
            Sair <Tecla>Esc</Tecla>
          </Botao>
          <Botao tipo="primario" semFoco onClick={confirmar}>
            Confirmar <Tecla>F5</Tecla>
          </Botao>
        </footer>
      )}
      <FaixaDeErro>{erro ?? consulta.erro}</FaixaDeErro>
    </Overlay>
  );
}
