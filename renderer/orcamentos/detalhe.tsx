/*
 * Draws the side panel of the selected quote. The header and the total come from the list row at
 * once; items, payment form and notes appear when the detail arrives. The amount already returned
 * comes in separately and is taken off at the foot. `Linha`, the label and value pair used
 * throughout, also serves the return panel. Money is in whole cents and quantities are in
 * thousandths.
 */
import type { ReactNode } from 'react';
import type { DetalheOrcamento, Orcamento } from '../../compartilhado/api';
import { formatarQuantidade, formatarReais } from '../../compartilhado/dinheiro';
import { chaveFormatada } from '../../compartilhado/fiscal/chave-acesso';
import { separarObservacaoPedido } from '../../compartilhado/observacao-pedido';
import { dataHoraCurta } from '../../compartilhado/tempo';
import { Dinheiro } from '../kit';
import { SeloEntrega, SeloOrcamento } from './selos';
import { numeroDoOrcamento, numeroSerieDaChave, rotuloClienteOrcamento } from './textos';

/**
 * The row and the detail are merged without comparing their ids, so the caller must pass both for
 * the same quote.
 */
interface PropsDetalhe {
  /** Its row is known at once; items and notes follow. */
  linha: Orcamento | undefined;
  /** Undefined until it was read, null when it is gone. */
  detalhe: DetalheOrcamento | null | undefined;
  /**
   * In cents; zero leaves out the lines about returns.
   */
  devolvidoCentavos: number;
}

/**
 * A detail still undefined shows the header and total of the row alone. A null detail shows the
 * same hint as no selection, even if the row is still there.
 */
export function DetalheDoOrcamento({ linha, detalhe, devolvidoCentavos }: PropsDetalhe) {
  // The detail is spread last, so its values win over those of the row; while it is undefined the
  // spread adds nothing. The receipt key is passed apart, always from the row. The totals stand
  // outside the keyed block, so they are updated and not mounted anew when the quote changes.
  return (
    <aside className="orcamentos-detalhe">
      <h3>DETALHES DO ORÇAMENTO</h3>
      {linha && detalhe !== null ? (
        <>
          {/* The next quote is read from its top. */}
          <div key={linha.id}>
            <Cabecalho orcamento={{ ...linha, ...detalhe }} cupomChave={linha.cupomChave} />
            {detalhe && <ItensEObservacoes orcamento={detalhe} />}
          </div>
          <Totais total={(detalhe ?? linha).totalCentavos} devolvido={devolvidoCentavos} />
        </>
      ) : (
        <p>Selecione um orçamento para ver os detalhes.</p>
      )}
    </aside>
  );
}

/**
 * Gives a `dt` and a `dd` in a `div`, so it has to be placed inside a `dl`. Pass `title` for texts
 * that may be cut off, to keep them readable in full.
 */
export function Linha({ rotulo, title, children }: { rotulo: string; title?: string; children: ReactNode }) {
  return (
    <div>
      <dt>{rotulo}</dt>
      <dd title={title}>{children}</dd>
    </div>
  );
}

function Cabecalho({ orcamento, cupomChave }: { orcamento: Orcamento; cupomChave?: string | null }) {
  const { situacao, faturadoEm, entrega } = orcamento;
  const cliente = rotuloClienteOrcamento(orcamento);
  // A key on a quote in any other situation is ignored, and both receipt rows disappear with it.
  const chave = situacao === 'FATURADO' ? cupomChave : null;
  // The receipt number uses `||` because an empty text must become a dash too; the document and
  // the counter use `??` and replace only null or undefined.
  return (
    <dl className="orcamentos-dados">
      <Linha rotulo="Nº Orçamento">{numeroDoOrcamento(orcamento.numero)}</Linha>
      <Linha rotulo="Data">{dataHoraCurta(orcamento.criadoEm)}</Linha>
      {situacao === 'FATURADO' && faturadoEm && (
        <Linha rotulo="Faturado em">{dataHoraCurta(faturadoEm)}</Linha>
      )}
      <Linha rotulo="Cliente" title={cliente}>
        {cliente}
      </Linha>
      <Linha rotulo="CPF/CNPJ">{orcamento.clienteDocumento ?? '-'}</Linha>
      <Linha rotulo="Balcão">{orcamento.balcaoNome ?? '-'}</Linha>
      <Linha rotulo="Vendedor">{orcamento.vendedorNome}</Linha>
      {chave && (
        <>
          <Linha rotulo="Cupom fiscal (NFC-e)">{numeroSerieDaChave(chave) || '-'}</Linha>
          <Linha rotulo="Chave de acesso" title={chaveFormatada(chave)}>
            {chaveFormatada(chave)}
          </Linha>
        </>
      )}
      <Linha rotulo="Status">
        <SeloOrcamento orcamento={orcamento} comDevolucao />
      </Linha>
      <Linha rotulo="Entrega">
        <SeloEntrega entrega={entrega} />
      </Linha>
      {entrega.endereco && (
        <Linha rotulo="Endereço" title={entrega.endereco}>
          {entrega.endereco}
        </Linha>
      )}
      {entrega.entregador && <Linha rotulo="Entregador">{entrega.entregador}</Linha>}
      {entrega.observacao && (
        <Linha rotulo="Obs." title={entrega.observacao}>
          {entrega.observacao}
        </Linha>
      )}
    </dl>
  );
}

/**
 * Mounted only once the detail was read, so it has no loading state of its own.
 */
function ItensEObservacoes({ orcamento }: { orcamento: DetalheOrcamento }) {
  const { itens, totalItensCentavos, totalCentavos, formaPagamento } = orcamento;
  // The discount is not read from a field but is the items total less the quote total: 10000 and
  // 9500 cents give R$ 5,00. When both are equal the two rows are left out. `sequencia` is the row
  // key and must be unique within the quote.
  return (
    <>
      <h3>ITENS DO ORÇAMENTO</h3>
      <table className="orcamentos-itens">
        <thead>
          <tr>
            <th>Produto</th>
            <th>Qtd.</th>
            <th>Vlr. unit.</th>
            <th>Total</th>
          </tr>
        </thead>
        <tbody>
          {itens.map(item => (
            <tr key={item.sequencia}>
              <td title={item.descricao}>{item.descricao}</td>
              <td>{formatarQuantidade(item.quantidadeMilesimos)}</td>
              <td>{formatarReais(item.precoUnitarioCentavos)}</td>
              <td>{formatarReais(item.totalCentavos)}</td>
            </tr>
          ))}
        </tbody>
      </table>
      <dl className="orcamentos-dados largos">
        {totalItensCentavos !== totalCentavos && (
          <>
            <Linha rotulo="Soma dos itens">{formatarReais(totalItensCentavos)}</Linha>
            <Linha rotulo="Desconto no total">{formatarReais(totalItensCentavos - totalCentavos)}</Linha>
          </>
        )}
        <Linha rotulo="Forma de pagamento">{formaPagamento?.nome ?? 'Não informada'}</Linha>
        {formaPagamento?.limiteLiberadoPor && (
          <Linha rotulo="Limite liberado por">{formaPagamento.limiteLiberadoPor}</Linha>
        )}
      </dl>
      <h3>OBSERVAÇÕES</h3>
      <Observacoes texto={orcamento.observacao} />
    </>
  );
}

/** Older notes carry the address of the delivery. */
export function Observacoes({ texto }: { texto: string | null }) {
  const { observacao, endereco } = separarObservacaoPedido(texto);
  // With only an address, the address stands alone; the "Sem observações." text appears only when
  // there is neither a note nor an address.
  return (
    <>
      {(observacao || !endereco) && <p>{observacao || 'Sem observações.'}</p>}
      {endereco && <p>Entrega em: {endereco}</p>}
    </>
  );
}

/**
 * With 10000 cents sold and 3000 returned it lists both and shows R$ 70,00 as "Líquido"; with
 * nothing returned it shows just the "Total".
 */
function Totais({ total, devolvido }: { total: number; devolvido: number }) {
  // The net amount stops at zero, so returns above the quote's total don't show as a negative sum.
  return (
    <footer>
      {devolvido > 0 && (
        <dl>
          <Linha rotulo="Total">{formatarReais(total)}</Linha>
          <Linha rotulo="Devolvido">- {formatarReais(devolvido)}</Linha>
        </dl>
      )}
      <p>
        {devolvido > 0 ? 'Líquido' : 'Total'} <Dinheiro centavos={Math.max(0, total - devolvido)} />
      </p>
    </footer>
  );
}
