/*
 * Panel for returning or exchanging products of a sale. `useDevolucao` holds the state and does
 * the reading, sending and printing; `useProdutoNovo` builds on it to find the new products of an
 * exchange. This component lays out the fields and steers the keyboard: it waits for the read,
 * goes through the quantities with Enter and ends at the payment form. While something is read or
 * sent the fields are disabled, and a finished return is reported through `onConcluido`.
 */
import { type KeyboardEvent, useLayoutEffect, useRef } from 'react';
import type { DetalheOrcamento, Finalizadora } from '../../compartilhado/api';
import { formatarReais } from '../../compartilhado/dinheiro';
import { dataHoraCurta } from '../../compartilhado/tempo';
import { AreaDeTexto, Botao, Campo, classes, Dinheiro, Faixa, Overlay, Selecao } from '../kit';
import { ConsultaProdutos } from '../venda/consulta-produtos';
import { Linha } from './detalhe';
import { FORMA_ESTORNO_CREDIARIO, TIPOS_OPERACAO_DEVOLUCAO, type TipoOperacao } from './devolucao';
import { ItensDaDevolucao } from './itens-da-devolucao';
import { numeroDoOrcamento, rotuloClienteOrcamento } from './textos';
import { type UsoDaDevolucao, useDevolucao, useProdutoNovo } from './use-devolucao';
import './devolucao-troca.css';

/**
 * Limits only what is typed. The operation type is put in front of the note when it is sent, so
 * the final text can be longer.
 */
const MAIOR_OBSERVACAO = 240;

interface PropsDevolucaoTroca {
  orcamento: DetalheOrcamento;
  finalizadoras: Finalizadora[];
  onFechar: () => void;
  onConcluido: (mensagem: string) => void;
}

/**
 * `onFechar` is kept out of what the hook gets: closing is decided here, and the hook can only
 * report success through `onConcluido`.
 */
export function DevolucaoTroca({ onFechar, ...props }: PropsDevolucaoTroca) {
  const { orcamento } = props;
  const devolucao = useDevolucao(props);
  const { lendo, enviando, pendente, recado, operacao } = devolucao;
  const novo = useProdutoNovo(devolucao);
  const painel = useRef<HTMLDivElement>(null);
  const campoDoProduto = useRef<HTMLInputElement>(null);
  // Blocks the fields and buttons in both phases. Escape is treated apart: it still works during
  // the read and is held back only while sending.
  const parado = lendo || enviando;

  // While it reads, no field can have the keyboard, and the list below must not get it either.
  useLayoutEffect(() => painel.current?.focus(), []);
  // Runs after the fieldset is enabled again; before that no field matches `:enabled`. Items whose
  // field stays disabled are skipped. It stands after the effect that focuses the panel, so that a
  // quantity field wins if both run together.
  useLayoutEffect(() => {
    if (!lendo) painel.current?.querySelector<HTMLElement>('.devolucao-quantidade:enabled')?.focus();
  }, [lendo]);
  // The product field is disabled until the exchange is chosen, so it can take the focus only
  // after that change is drawn.
  useLayoutEffect(() => {
    if (operacao === 'Troca') campoDoProduto.current?.focus();
  }, [operacao]);

  // Enter leads from one quantity to the next, and from the last to the payment form. With enabled
  // fields A and B, A gives index 0 and goes to B; B gives index 1, finds nothing at 2 and goes to
  // the select.
  const aoProximo = (evento: KeyboardEvent<HTMLInputElement>) => {
    if (evento.key !== 'Enter') return;
    evento.preventDefault();
    // A key held down is swallowed but doesn't move on, or it would run through all the fields at
    // once.
    if (evento.repeat) return;
    // Looked up at each press, because which fields are enabled can change while the panel is
    // open.
    const campos = [...painel.current!.querySelectorAll<HTMLInputElement>('.devolucao-quantidade:enabled')];
    const forma = painel.current!.querySelector<HTMLElement>('.devolucao-forma select');
    (campos[campos.indexOf(evento.currentTarget) + 1] ?? forma)?.focus();
  };
  return (
    <>
      <Overlay
        titulo="Devolução / Troca de Produtos"
        subtitulo="Vinculada ao Orçamento / Venda"
        complemento={`Nº ${numeroDoOrcamento(orcamento.numero)}`}
        largura={1280}
        inteiro
        className="devolucao"
        escFecha={novo.consulta === null && !enviando}
        aoFechar={() => {
          // `pendente` is read at the moment of closing, so it also holds in the short time before
          // `enviando` is drawn. Leaving while a return is on its way would lose its outcome.
          if (!pendente.current) onFechar();
        }}
      >
        <div ref={painel} tabIndex={-1}>
          <DadosDaVenda orcamento={orcamento} />
          <fieldset className="devolucao-itens" disabled={parado}>
            <div className="devolucao-produto">
              <Campo
                ref={campoDoProduto}
                rotulo=""
                aria-label="Produto novo da troca"
                medida="denso"
                disabled={operacao !== 'Troca'}
                placeholder={
                  operacao === 'Troca'
                    ? 'Produto novo da troca: código de barras, código ou descrição'
                    : 'Para trocar, escolha Troca em "Tipo da operação"'
                }
                valor={novo.termo}
                aoMudar={novo.setTermo}
                aoEnter={() => void novo.procurar()}
              />
              <Botao disabled={operacao !== 'Troca'} onClick={() => void novo.procurar()}>
                Adicionar
              </Botao>
            </div>
            <ItensDaDevolucao devolucao={devolucao} aoTeclar={aoProximo} />
          </fieldset>
          <Operacao devolucao={devolucao} parado={parado} />
        </div>
        <footer className="devolucao-acoes">
          <div>
            {recado && (
              <Faixa tom={recado.tom} role={recado.tom === 'erro' ? 'alert' : 'status'}>
                {recado.texto}
              </Faixa>
            )}
          </div>
          <Botao tipo="primario" disabled={parado} onClick={() => void devolucao.confirmar()}>
            {enviando ? 'Registrando...' : 'Confirmar devolução / troca'}
          </Botao>
          <Botao disabled={parado} onClick={() => void devolucao.imprimir()}>
            Imprimir
          </Botao>
          <Botao tecla="Esc" disabled={parado} onClick={onFechar}>
            Fechar
          </Botao>
        </footer>
      </Overlay>
      {novo.consulta !== null && (
        <ConsultaProdutos
          balcao
          termoInicial={novo.consulta}
          onFechar={() => {
            // The field gets the focus while the search is still open; otherwise the focused
            // element would vanish with the search and the keyboard would be left without a place.
            campoDoProduto.current?.focus();
            novo.fecharConsulta();
          }}
          onSelecionar={produto => {
            // Same order as when closing, with the product added last, so the operator can type
            // the next one right away.
            campoDoProduto.current?.focus();
            novo.fecharConsulta();
            novo.incluir(produto);
          }}
        />
      )}
    </>
  );
}

/**
 * The date is that of the billing; the creation date stands in when there is none.
 */
function DadosDaVenda({ orcamento }: { orcamento: DetalheOrcamento }) {
  return (
    <dl className="devolucao-venda">
      <Linha rotulo="Cliente">{rotuloClienteOrcamento(orcamento)}</Linha>
      <Linha rotulo="CPF/CNPJ">{orcamento.clienteDocumento ?? '-'}</Linha>
      <Linha rotulo="Data da venda">{dataHoraCurta(orcamento.faturadoEm ?? orcamento.criadoEm)}</Linha>
      <Linha rotulo="Vendedor">{orcamento.vendedorNome}</Linha>
      <Linha rotulo="Balcão">{orcamento.balcaoNome ?? '-'}</Linha>
      <Linha rotulo="Itens">{orcamento.quantidadeItens}</Linha>
      <Linha rotulo="Valor da venda">{formatarReais(orcamento.totalCentavos)}</Linha>
    </dl>
  );
}

/**
 * `parado` comes from the panel, so this block is locked and released together with the items.
 */
interface PropsOperacao {
  devolucao: UsoDaDevolucao;
  parado: boolean;
}

/**
 * Chooses the kind of operation and how the money moves, and sums it up. It keeps no state:
 * changes go to the setters of the hook, and the totals come back calculated.
 */
function Operacao({ devolucao, parado }: PropsOperacao) {
  const { orcamento, operacao, forma, observacao, totais } = devolucao;
  const { devolvido, jaDevolvido, saldo, troca, diferenca } = totais;
  // Positive means the customer pays. Returning R$ 51,60 and taking R$ 16,77 gives -3483 cents,
  // shown without its sign as R$ 34,83 to give back. Zero also counts as giving back, with R$
  // 0,00.
  const aPagar = diferenca > 0;
  const formas = devolucao.formas.map(({ id, nome }) => ({ valor: id, texto: nome }));
  // `map` made a new array, so adding to it leaves the list of the hook unchanged. The store
  // credit needs a customer to be booked on, so it is offered only when the sale has one.
  if (orcamento.clienteId) formas.push({ valor: FORMA_ESTORNO_CREDIARIO, texto: 'Estorno no crediário' });
  // The cast of the operation type holds because the options come from `TIPOS_OPERACAO_DEVOLUCAO`
  // itself.
  return (
    <fieldset className="devolucao-operacao" disabled={parado}>
      <div>
        <Selecao
          rotulo="Tipo da operação"
          medida="denso"
          opcoes={TIPOS_OPERACAO_DEVOLUCAO.map(valor => ({ valor, texto: valor }))}
          valor={operacao}
          aoMudar={tipo => devolucao.setOperacao(tipo as TipoOperacao)}
        />
        <Selecao
          rotulo={aPagar ? 'Forma da diferença' : 'Forma do estorno'}
          className="devolucao-forma"
          medida="denso"
          opcoes={formas}
          valor={forma}
          aoMudar={devolucao.setForma}
        />
        <AreaDeTexto
          rotulo="Observações"
          rows={2}
          maxLength={MAIOR_OBSERVACAO}
          valor={observacao}
          aoMudar={devolucao.setObservacao}
        />
        <h3>Resumo da operação</h3>
        <dl>
          <Linha rotulo="Total da venda">{formatarReais(orcamento.totalCentavos)}</Linha>
          {jaDevolvido > 0 && (
            <>
              <Linha rotulo="Já devolvido / trocado">- {formatarReais(jaDevolvido)}</Linha>
              <Linha rotulo="Saldo da venda">{formatarReais(saldo)}</Linha>
            </>
          )}
          <Linha rotulo="Total dos itens devolvidos">{formatarReais(devolvido)}</Linha>
          {operacao === 'Troca' && <Linha rotulo="Total da troca">{formatarReais(troca)}</Linha>}
        </dl>
      </div>
      <p className={classes('devolucao-diferenca', aPagar && 'a-pagar')}>
        {aPagar ? 'Diferença a pagar' : 'A devolver ao cliente'}
        <Dinheiro centavos={Math.abs(diferenca)} />
      </p>
    </fieldset>
  );
}
