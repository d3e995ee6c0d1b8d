/*
 * Draws two tabs, one with the manual cash movements of the drawer and one with a free note, and
 * mounts only the open one. Movements and note belong to the parent: edits and reprint requests go
 * up through its callbacks. The open tab and the filter text live in the component that holds both
 * tabs, so the filter survives a look at the note. Rows are sieved twice on their way to the
 * table, first by type and then by the filter text.
 */
import { useState } from 'react';
import type { LancamentoCaixa } from '../../compartilhado/api';
import { formatarReais } from '../../compartilhado/dinheiro';
import { MOTIVO_VALE } from '../../compartilhado/movimento-caixa';
import { horaCurta } from '../../compartilhado/tempo';
import { AreaDeTexto, Botao, Campo, classes } from '../kit';
import { formatarNumeroMovimento, funcionarioDaObservacao, movimentoContem } from './textos';

/**
 * Feeds both the field's maxLength and the counter under it, so the two show the same limit.
 */
const LIMITE_OBSERVACAO = 250;

interface PropsAbasDoMovimento {
  /**
   * Null leaves the list tab blank, while an empty array brings up the message that there is
   * nothing.
   */
  movimentos: LancamentoCaixa[] | null;
  observacao: string;
  aoMudarObservacao: (texto: string) => void;
  aoReimprimir: (id: string) => void;
}

export function AbasDoMovimento(props: PropsAbasDoMovimento) {
  const { movimentos, observacao, aoMudarObservacao, aoReimprimir } = props;
  const [aba, setAba] = useState<'movimentos' | 'observacao'>('movimentos');
  const [filtro, setFiltro] = useState('');
  const naLista = aba === 'movimentos';
  // Other types are dropped here, before the filter. A drawer that holds nothing but other types
  // therefore gets the same message as an empty one.
  const manuais = movimentos?.filter(({ tipo }) => tipo === 'SANGRIA' || tipo === 'SUPRIMENTO');
  return (
    <>
      <div className="movimento-abas" role="tablist">
        <Aba aberta={naLista} aoAbrir={() => setAba('movimentos')}>
          Movimentação do caixa
        </Aba>
        <Aba aberta={!naLista} aoAbrir={() => setAba('observacao')}>
          Observação{observacao.trim() && ' •'}
        </Aba>
        {naLista && (
          <Campo
            rotulo="Filtro"
            medida="denso"
            placeholder="Procurar nº do documento, motivo, funcionário ou valor"
            valor={filtro}
            aoMudar={setFiltro}
          />
        )}
      </div>
      <div className="movimento-aba" role="tabpanel">
        {naLista ? (
          manuais && <Movimentos movimentos={manuais} filtro={filtro} aoReimprimir={aoReimprimir} />
        ) : (
          <div className="movimento-observacao">
            <AreaDeTexto
              rotulo="Observação"
              placeholder="Informe uma observação (opcional)"
              rows={4}
              maxLength={LIMITE_OBSERVACAO}
              autoFocus
              valor={observacao}
              aoMudar={aoMudarObservacao}
            />
            <p>
              {observacao.length} / {LIMITE_OBSERVACAO}
            </p>
          </div>
        )}
      </div>
    </>
  );
}

function Aba({
  aberta,
  aoAbrir,
  children,
}: {
  aberta: boolean;
  aoAbrir: () => void;
  children: React.ReactNode;
}) {
  // Inside a form, a button without this type would submit it on a click.
  return (
    <button type="button" role="tab" aria-selected={aberta} className="focavel" onClick={aoAbrir}>
      {children}
    </button>
  );
}

interface PropsMovimentos {
  movimentos: LancamentoCaixa[];
  filtro: string;
  aoReimprimir: (id: string) => void;
}

function Movimentos({ movimentos, filtro, aoReimprimir }: PropsMovimentos) {
  const mostrados = movimentos.filter(movimento => movimentoContem(movimento, filtro));
  // The unfiltered list tells the two cases apart: no movements at all, or say three of them and a
  // filter that matches none.
  if (mostrados.length === 0) {
    return (
      <p className="movimento-nada">
        {movimentos.length === 0 ? 'Nenhuma retirada ou suprimento neste caixa.' : 'Nada encontrado.'}
      </p>
    );
  }
  return (
    <table className="tabela movimento-tabela">
      <thead>
        <tr>
          <th>Nº documento</th>
          <th>Hora</th>
          <th>Tipo</th>
          <th>Motivo</th>
          <th>Conta</th>
          <th>Funcionário</th>
          <th className="direita">Valor</th>
          <th />
        </tr>
      </thead>
      <tbody>
        {mostrados.map(movimento => {
          const { id, tipo, motivo, observacao, contaDestino } = movimento;
          // What isn't a SANGRIA counts as money coming in. That holds because the parent
          // component lets just SANGRIA and SUPRIMENTO through; a third type would be shown as
          // "Suprimento".
          const saida = tipo === 'SANGRIA';
          // The reason matters for a SANGRIA alone: with MOTIVO_VALE it reads "Vale", with another
          // reason "Retirada".
          const nome = saida ? (motivo === MOTIVO_VALE ? 'Vale' : 'Retirada') : 'Suprimento';
          return (
            <tr key={id}>
              <td className="quieto">{formatarNumeroMovimento(movimento.numeroDocumento)}</td>
              <td className="quieto">{horaCurta(movimento.criadoEm)}</td>
              <td>
                <span className={classes('movimento-tipo', !saida && 'entrada')}>{nome}</span>
              </td>
              <td className="texto" title={observacao || motivo || undefined}>
                {motivo || '-'}
              </td>
              <td className="texto">{contaDestino || '-'}</td>
              <td className="texto">{funcionarioDaObservacao(observacao)}</td>
              <td className={classes('direita forte', saida && 'negativo')}>
                {formatarReais(movimento.valorCentavos)}
              </td>
              <td className="direita">
                <Botao baixo onClick={() => aoReimprimir(id)}>
                  Reimprimir
                </Botao>
              </td>
            </tr>
          );
        })}
      </tbody>
    </table>
  );
}
