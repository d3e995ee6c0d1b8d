/*
 * Shows a quote as an A4 sheet in an overlay, with its details, items, notes and totals, and
 * buttons to close, print and zoom. The quote arrives complete in the props and is not changed
 * here; printing and closing are left to the caller. `useZoomDaFolha` supplies the scale of the
 * sheet and the width of the overlay around it, while `Totais` works the discounts out from the
 * amounts in cents.
 */
import { useRef } from 'react';
import type { DetalheOrcamento } from '../../compartilhado/api';
import { formatarReais } from '../../compartilhado/dinheiro';
import { dataHoraCurta } from '../../compartilhado/tempo';
import { Botao, Dinheiro, Overlay, useRolagem } from '../kit';
import { Linha } from './detalhe';
import { CampoDaFolha, TabelaItensA4 } from './folha';
import { rotuloDaSituacao } from './selos';
import { numeroDoOrcamento, rotuloClienteOrcamento } from './textos';
import { useZoomDaFolha } from './zoom-folha';

/**
 * `orcamento` is the detailed quote, since the sheet needs its items and notes. Both callbacks are
 * called without arguments, so the caller must know which quote it is showing.
 */
interface PropsOrcamentoA4 {
  orcamento: DetalheOrcamento;
  onFechar: () => void;
  onImprimir: () => void;
}

export function OrcamentoA4({ orcamento, onFechar, onImprimir }: PropsOrcamentoA4) {
  // `diminuir` and `aumentar` may be missing, and their button is then disabled, hence the `?.` in
  // the clicks. `zoom` is a factor where 1 is 100%. The label rounds it because 1.1 * 100 gives
  // 110.00000000000001 in floating point.
  const { zoom, largura, ...mudarZoom } = useZoomDaFolha();
  // Handed to the item table and to `useRolagem`, so both refer to the same element.
  const itens = useRef<HTMLDivElement>(null);
  useRolagem(itens);
  const numero = numeroDoOrcamento(orcamento.numero);
  return (
    <Overlay titulo={`Orçamento ${numero}`} aoFechar={onFechar} largura={largura} inteiro className="folhas">
      <article className="folha" style={{ zoom }}>
        <header>
          <hgroup>
            <h3>ORÇAMENTO</h3>
            <p>Documento sem valor fiscal</p>
          </hgroup>
          <strong>Nº {numero}</strong>
        </header>
        <dl className="folha-dados">
          <CampoDaFolha rotulo="Cliente" largo>
            {rotuloClienteOrcamento(orcamento)}
          </CampoDaFolha>
          <CampoDaFolha rotulo="CPF/CNPJ">{orcamento.clienteDocumento ?? '-'}</CampoDaFolha>
          <CampoDaFolha rotulo="Data">{dataHoraCurta(orcamento.criadoEm)}</CampoDaFolha>
          <CampoDaFolha rotulo="Vendedor">{orcamento.vendedorNome || '-'}</CampoDaFolha>
          <CampoDaFolha rotulo="Balcão">{orcamento.balcaoNome ?? '-'}</CampoDaFolha>
          <CampoDaFolha rotulo="Situação">{rotuloDaSituacao(orcamento)}</CampoDaFolha>
          <CampoDaFolha rotulo="Itens">{orcamento.itens.length}</CampoDaFolha>
          {orcamento.formaPagamento && (
            <CampoDaFolha rotulo="Pagamento">{orcamento.formaPagamento.nome}</CampoDaFolha>
          )}
        </dl>
        <TabelaItensA4 ref={itens} itens={orcamento.itens} />
        <footer>
          <div>
            <small>Observações</small>
            <p>{orcamento.observacao ?? 'Sem observações.'}</p>
          </div>
          <Totais orcamento={orcamento} />
        </footer>
      </article>
      <footer className="folhas-acoes">
        <Botao tipo="primario" tecla="Esc" autoFocus onClick={onFechar}>
          Fechar
        </Botao>
        <Botao onClick={onImprimir}>Imprimir</Botao>
        <fieldset className="folhas-zoom" title="Zoom: Ctrl + / Ctrl - / Ctrl 0 ou Ctrl com a roda do mouse">
          <Botao
            aria-label="Diminuir o zoom"
            disabled={!mudarZoom.diminuir}
            onClick={() => mudarZoom.diminuir?.()}
          >
            -
          </Botao>
          <Botao aria-label="Voltar ao zoom normal" onClick={mudarZoom.voltarAoNormal}>
            {Math.round(zoom * 100)}%
          </Botao>
          <Botao
            aria-label="Aumentar o zoom"
            disabled={!mudarZoom.aumentar}
            onClick={() => mudarZoom.aumentar?.()}
          >
            +
          </Botao>
        </fieldset>
      </footer>
    </Overlay>
  );
}

/**
 * The stored item total already has the item discounts taken off, so they are added back for the
 * first line. With items totalling 9500, item discounts of 300 and 200, and a final total of 9000,
 * it shows 100,00, then 5,00 off the items, 5,00 off the total, and 90,00. Each discount line is
 * left out when its amount is zero.
 */
function Totais({ orcamento }: { orcamento: DetalheOrcamento }) {
  const { itens, totalItensCentavos, totalCentavos } = orcamento;
  // Starts from 0, so a quote without items gives 0 instead of making `reduce` throw.
  const nosItens = itens.reduce((soma, item) => soma + item.descontoCentavos, 0);
  // What was taken off the quote as a whole, after the items: 9500 - 9000 = 500 cents. It is
  // derived and not read from a field, so the lines shown add up to the total.
  const noTotal = totalItensCentavos - totalCentavos;
  return (
    <dl>
      <Linha rotulo="Soma dos itens">{formatarReais(totalItensCentavos + nosItens)}</Linha>
      {nosItens > 0 && <Linha rotulo="Desconto nos itens">- {formatarReais(nosItens)}</Linha>}
      {noTotal !== 0 && <Linha rotulo="Desconto no total">- {formatarReais(noTotal)}</Linha>}
      <Linha rotulo="TOTAL">
        <Dinheiro centavos={totalCentavos} />
      </Linha>
    </dl>
  );
}
