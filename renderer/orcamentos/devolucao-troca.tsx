import { type KeyboardEvent, useLayoutEffect, useRef } from 'react';
import type { DetalheOrcamento, Finalizadora } from '../../compartilhado/api';
import { formatarReais } from '../../compartilhado/dinheiro';
import { dataHoraCurta } from '../../compartilhado/tempo';
import { AreaDeTexto, Botao, Campo, classes, Dinheiro, Faixa, Overlay, Selecao } from '../kit';
import { ConsultaProdutos } from '../venda/consulta-produtos';
import { Linha } from './detalhe';
import {
  escreverQuantidade,
  FORMA_ESTORNO_CREDIARIO,
  type LinhaDeTroca,
  type LinhaDevolvida,
  quantidadeProposta,
  TIPOS_OPERACAO_DEVOLUCAO,
  type TipoOperacao,
  valorDaTroca,
} from './devolucao';
import { numeroDoOrcamento, rotuloClienteOrcamento } from './textos';
import { type UsoDaDevolucao, useDevolucao, useProdutoNovo } from './use-devolucao';
import './devolucao-troca.css';

const MAIOR_OBSERVACAO = 240;

interface PropsDevolucaoTroca {
  orcamento: DetalheOrcamento;
  finalizadoras: Finalizadora[];
  onFechar: () => void;
  onConcluido: (mensagem: string) => void;
}

export function DevolucaoTroca({ onFechar, ...props }: PropsDevolucaoTroca) {
  const { orcamento, finalizadoras } = props;
  const devolucao = useDevolucao(props);
  const { lendo, enviando, pendente, recado, operacao } = devolucao;
  const novo = useProdutoNovo(devolucao);
  const painel = useRef<HTMLDivElement>(null);
  const campoDoProduto = useRef<HTMLInputElement>(null);
  const parado = lendo || enviando;

  // While it reads, no field can have the keyboard, and the list below must not get it either.
  useLayoutEffect(() => painel.current?.focus(), []);
  useLayoutEffect(() => {
    if (!lendo) painel.current?.querySelector<HTMLElement>('.devolucao-quantidade:enabled')?.focus();
  }, [lendo]);
  useLayoutEffect(() => {
    if (operacao === 'Troca') campoDoProduto.current?.focus();
  }, [operacao]);

  const aoProximo = (evento: KeyboardEvent<HTMLInputElement>) => {
    if (evento.key !== 'Enter') return;
    evento.preventDefault();
    if (evento.repeat) return;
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
            <Itens devolucao={devolucao} aoTeclar={aoProximo} />
          </fieldset>
          <Operacao devolucao={devolucao} finalizadoras={finalizadoras} parado={parado} />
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
            campoDoProduto.current?.focus();
            novo.fecharConsulta();
          }}
          onSelecionar={produto => {
            campoDoProduto.current?.focus();
            novo.fecharConsulta();
            novo.incluir(produto);
          }}
        />
      )}
    </>
  );
}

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

interface PropsLinha {
  devolucao: UsoDaDevolucao;
  aoTeclar: (evento: KeyboardEvent<HTMLInputElement>) => void;
}

function Itens(props: PropsLinha) {
  const { linhas, trocas, operacao } = props.devolucao;
  return (
    <div className="devolucao-lista">
      <table className="tabela">
        <thead>
          <tr>
            <th aria-label="Devolver" />
            <th>Item</th>
            <th>Código</th>
            <th>Descrição</th>
            <th>Un.</th>
            <th className="direita">Qtd. venda</th>
            <th className="direita">Já dev.</th>
            <th className="direita">Qtd. dev.</th>
            <th className="direita">Vlr. unit.</th>
            <th className="direita">Total dev.</th>
          </tr>
        </thead>
        <tbody>
          {linhas.map(linha => (
            <LinhaDoItem key={linha.item.sequencia} linha={linha} {...props} />
          ))}
          {operacao === 'Troca' &&
            trocas.map((linha, i) => (
              <LinhaDaTroca key={linha.produto.id} linha={linha} posicao={i + 1} {...props} />
            ))}
        </tbody>
      </table>
    </div>
  );
}

const comZeros = (numero: number, casas: number) => String(numero).padStart(casas, '0');

const CAMPO_DE_QUANTIDADE = {
  className: 'devolucao-quantidade',
  inputMode: 'decimal',
  autoComplete: 'off',
  placeholder: '0',
  onFocus: (evento: { target: HTMLInputElement }) => evento.target.select(),
} as const;

function LinhaDoItem({ linha, devolucao, aoTeclar }: PropsLinha & { linha: LinhaDevolvida }) {
  const { item, resta, devolver, jaVoltou } = linha;
  const nadaResta = resta === 0;
  return (
    <tr className={classes(devolver > 0 && 'marcada', nadaResta && 'esgotada')}>
      <td>
        <input
          type="checkbox"
          aria-label={`Devolver ${item.descricao}`}
          checked={devolver > 0}
          disabled={nadaResta}
          onChange={evento =>
            devolucao.mudarQuantidade(linha, evento.target.checked ? quantidadeProposta(linha) : '')
          }
        />
      </td>
      <td className="quieto">{comZeros(item.sequencia, 3)}</td>
      <td className="quieto">{item.codigo ?? '-'}</td>
      <td>{item.descricao}</td>
      <td className="quieto">{item.unidade}</td>
      <td className="direita">{escreverQuantidade(item.quantidadeMilesimos)}</td>
      <td className="direita">{jaVoltou > 0 ? escreverQuantidade(jaVoltou) : '-'}</td>
      <td>
        <input
          {...CAMPO_DE_QUANTIDADE}
          aria-label={`Quantidade devolvida de ${item.descricao}`}
          disabled={nadaResta}
          value={linha.texto}
          onChange={evento => devolucao.mudarQuantidade(linha, evento.target.value)}
          onKeyDown={aoTeclar}
        />
      </td>
      <td className="direita quieto">{formatarReais(linha.precoCentavos)}</td>
      <td className={classes('direita', devolver > 0 ? 'forte' : 'quieto')}>
        {formatarReais(linha.valorCentavos)}
      </td>
    </tr>
  );
}

function LinhaDaTroca(props: PropsLinha & { linha: LinhaDeTroca; posicao: number }) {
  const { linha, posicao, devolucao, aoTeclar } = props;
  const { id, codigo, descricao, unidadeSigla, precoVendaCentavos } = linha.produto;
  return (
    <tr className="troca">
      <td>
        <button
          type="button"
          className="focavel"
          title="Remover da troca"
          aria-label={`Remover ${descricao} da troca`}
          onClick={() => devolucao.remover(id)}
        >
          ×
        </button>
      </td>
      <td className="quieto">T{comZeros(posicao, 2)}</td>
      <td className="quieto">{codigo}</td>
      <td>{descricao}</td>
      <td className="quieto">{unidadeSigla}</td>
      <td className="direita forte">Troca</td>
      <td className="direita">-</td>
      <td>
        <input
          {...CAMPO_DE_QUANTIDADE}
          aria-label={`Quantidade de ${descricao}`}
          value={linha.texto}
          onChange={evento => devolucao.mudarTroca(id, evento.target.value)}
          onKeyDown={aoTeclar}
        />
      </td>
      <td className="direita quieto">{formatarReais(precoVendaCentavos)}</td>
      <td className="direita forte">{formatarReais(valorDaTroca(linha))}</td>
    </tr>
  );
}

interface PropsOperacao {
  devolucao: UsoDaDevolucao;
  finalizadoras: Finalizadora[];
  parado: boolean;
}

function Operacao({ devolucao, finalizadoras, parado }: PropsOperacao) {
  const { orcamento, operacao, forma, observacao, totais } = devolucao;
  const { devolvido, jaDevolvido, saldo, troca, diferenca } = totais;
  const aPagar = diferenca > 0;
  const formas = finalizadoras
    .filter(({ tipo }) => tipo !== 'PRAZO')
    .map(({ id, nome }) => ({ valor: id, texto: nome }));
  if (orcamento.clienteId) formas.push({ valor: FORMA_ESTORNO_CREDIARIO, texto: 'Estorno no crediário' });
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
