/*
 * Draws a shift's summary from one object: identification, blocks of totals, a table by payment
 * form and, when there are any, the movements made after the closing. Most figures come ready in
 * the object, and only the table's footer and the total of the later movements are added up here.
 * It keeps no state and calls no service, so whoever renders it decides which shift is shown.
 * Amounts stay in cents until they are formatted.
 */
import type { MovimentoAposFechamento, ResumoComMovimentos } from '../../compartilhado/api';
import { formatarReais } from '../../compartilhado/dinheiro';
import { dataHoraCurta } from '../../compartilhado/tempo';
import { Blocos } from './blocos';
import { contar, formatarPorcentagem } from './textos';

/** A shift's summary, open or closed. */
export function QuadroDoResumo({ resumo }: { resumo: ResumoComMovimentos }) {
  const { porForma, totalDevolucoesCentavos, crediarioCentavos, totalRecebidoCentavos } = resumo;
  // The list may be absent from the summary. An empty one stands in for it, and the section is
  // then left out.
  const movimentos = resumo.movimentosAposFechamento ?? [];
  // The sum starts at minus the returns, so the footer is net of them. Forms of 10000 and 5000
  // cents with 2000 cents returned give -2000 + 10000 + 5000 = 13000. With no forms and no returns
  // the total is zero.
  const total = porForma.reduce((soma, forma) => soma + forma.valorCentavos, -totalDevolucoesCentavos);
  // Counts only the payment forms. The returns row shows its own quantity, which is neither added
  // nor subtracted here, although its value does lower the total.
  const quantidade = porForma.reduce((soma, forma) => soma + forma.quantidade, 0);
  // The table has to read well in its edge cases. The returns row appears only above zero and
  // shows the amount with its sign turned, matching the way it enters the total. The footer
  // percentage is a fixed text, not the sum of the column: sales of 5000 and returns of 5000 give
  // a total of 0 and show 0,0%. In the crediário line the two parts come from the summary and the
  // result is the total computed above, so a change to that sum must keep the equation true.
  return (
    <>
      <dl className="resumo-caixa-dados">
        <Dado rotulo="Caixa" valor={resumo.terminalNome} />
        <Dado rotulo="Operador" valor={resumo.operadorNome} />
        <Dado rotulo="Abertura" valor={dataHoraCurta(resumo.abertoEm)} />
        <Dado rotulo="Fechamento" valor={dataHoraCurta(resumo.fechamentoEm)} />
      </dl>
      <Blocos
        blocos={[
          {
            rotulo: 'Total de vendas',
            centavos: resumo.totalVendasCentavos,
            detalhe: contar(resumo.quantidadeVendas, 'venda'),
          },
          { rotulo: 'Total recebido', centavos: totalRecebidoCentavos, detalhe: '' },
          {
            rotulo: 'Total de sangrias',
            centavos: resumo.totalSangriasCentavos,
            detalhe: contar(resumo.quantidadeSangrias, 'retirada'),
          },
          {
            rotulo: 'Total de suprimentos',
            centavos: resumo.totalSuprimentosCentavos,
            detalhe: contar(resumo.quantidadeSuprimentos, 'entrada'),
          },
          {
            rotulo: 'Saldo em caixa',
            centavos: resumo.saldoEmCaixaCentavos,
            detalhe: 'dinheiro na gaveta',
            destaque: true,
          },
        ]}
      />
      <section>
        <h3>Resumo por forma de pagamento</h3>
        <table className="tabela resumo-caixa-tabela">
          <thead>
            <tr>
              <th>Forma</th>
              <th className="direita">Qtd.</th>
              <th className="direita">Valor</th>
              <th className="direita">%</th>
            </tr>
          </thead>
          <tbody>
            {porForma.map(forma => (
              // A form that was renamed during the shift has a line for each name.
              <tr key={`${forma.finalizadoraId} ${forma.nome}`}>
                <td>{forma.nome}</td>
                <td className="direita">{forma.quantidade}</td>
                <td className="direita forte">{formatarReais(forma.valorCentavos)}</td>
                <td className="direita quieto">{formatarPorcentagem(forma.percentual)}</td>
              </tr>
            ))}
            {porForma.length === 0 && (
              <tr>
                <td colSpan={4} className="quieto">
                  Nenhuma venda nesta sessão.
                </td>
              </tr>
            )}
            {totalDevolucoesCentavos > 0 && (
              <tr>
                <td>Devoluções</td>
                <td className="direita">{resumo.quantidadeDevolucoes}</td>
                <td className="direita negativo">{formatarReais(-totalDevolucoesCentavos)}</td>
                <td />
              </tr>
            )}
          </tbody>
          <tfoot>
            <tr>
              <td>TOTAL</td>
              <td className="direita">{quantidade}</td>
              <td className="direita">{formatarReais(total)}</td>
              <td className="direita">{total === 0 ? '0,0%' : '100,0%'}</td>
            </tr>
          </tfoot>
        </table>
        {crediarioCentavos > 0 && (
          <p className="resumo-caixa-conta">
            Recebido {formatarReais(totalRecebidoCentavos)} + crediário {formatarReais(crediarioCentavos)} ={' '}
            {formatarReais(total)} (total de vendas)
          </p>
        )}
      </section>
      {movimentos.length > 0 && <MovimentosDepois movimentos={movimentos} />}
    </>
  );
}

/**
 * Renders a dt and dd pair, so it belongs directly inside a dl.
 */
function Dado({ rotulo, valor }: { rotulo: string; valor: string }) {
  return (
    <div>
      <dt>{rotulo}</dt>
      <dd>{valor}</dd>
    </div>
  );
}

/**
 * Called only with at least one movement, which is why the table has no row for an empty list.
 */
function MovimentosDepois({ movimentos }: { movimentos: MovimentoAposFechamento[] }) {
  // The direction and situation texts are two-way choices. Whatever is not ENTRADA reads as money
  // that left, and whatever is not PENDENTE reads as confirmed, so a new value in either field
  // would need its own text here.
  return (
    <section>
      <h3>Movimentos depois do fechamento</h3>
      <p className="resumo-caixa-conta">Informativo. Não altera os valores contados.</p>
      <table className="tabela resumo-caixa-tabela">
        <thead>
          <tr>
            <th>Data/hora e descrição</th>
            <th>Origem / destino</th>
            <th>Sentido / situação</th>
            <th className="direita">Valor</th>
          </tr>
        </thead>
        <tbody>
          {movimentos.map(movimento => (
            <tr key={movimento.id}>
              <td>
                {dataHoraCurta(movimento.dataHora)} {movimento.descricao}
              </td>
              <td>
                {movimento.contaOrigem} / {movimento.contaDestino}
              </td>
              <td>
                {movimento.sentido === 'ENTRADA' ? 'Entrou no caixa' : 'Saiu do caixa'} /{' '}
                {movimento.situacao === 'PENDENTE' ? 'Pendente' : 'Confirmada'}
              </td>
              <td className="direita forte">{formatarReais(movimento.valorCentavos)}</td>
            </tr>
          ))}
        </tbody>
        <tfoot>
          <tr>
            <td colSpan={3}>Total dos movimentos</td>
            <td className="direita">
              {formatarReais(movimentos.reduce((soma, { valorCentavos }) => soma + valorCentavos, 0))}
            </td>
          </tr>
        </tfoot>
      </table>
    </section>
  );
}
