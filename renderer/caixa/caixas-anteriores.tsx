/*
 * Finds closed cash sessions by date range and operator and hands the id of the picked one to the
 * caller. Each filter change makes a new filter object, which starts a new query; its reply fills
 * both the table and the operator choices. Arrow keys move a highlighted index through the rows,
 * and Enter or a click picks one. While the caller holds carregandoResumo true, the filters and
 * the picking are locked, but the button that closes the search still works.
 */
import { type KeyboardEvent, useEffect, useRef, useState } from 'react';
import type { ConsultaFechamentos } from '../../compartilhado/api';
import { formatarReais } from '../../compartilhado/dinheiro';
import { dataHoraCurta } from '../../compartilhado/tempo';
import { Botao, CampoData, classes, FaixaDeErro, Selecao } from '../kit';
import { usePrograma } from '../programa/programa';
import './caixas-anteriores.css';

interface PropsPesquisaCaixasAnteriores {
  carregandoResumo: boolean;
  onEscolher: (sessaoId: string) => void;
  onFechar: () => void;
}

/**
 * Held until the first reply, so the table and the operator choice can map over empty lists with
 * no null case.
 */
const NADA: ConsultaFechamentos = { fechamentos: [], operadores: [] };

/** A local calendar day as the date field writes it. */
function dia(diasAtras: number): string {
  // setDate accepts days below 1 and rolls back into the month before: on 3 March after a 28-day
  // February, dia(6) sets day -3, which is 25 February. The local getters matter, because
  // toISOString would give the UTC day, which can already be tomorrow in the evening.
  const data = new Date();
  data.setDate(data.getDate() - diasAtras);
  return [data.getFullYear(), data.getMonth() + 1, data.getDate()]
    .map(parte => String(parte).padStart(2, '0'))
    .join('-');
}

export function PesquisaCaixasAnteriores(props: PropsPesquisaCaixasAnteriores) {
  const { carregandoResumo, onEscolher, onFechar } = props;
  const { pdv } = usePrograma();
  // From dia(6) to dia(0) is seven days, today included.
  const [filtro, setFiltro] = useState(() => ({ dataDe: dia(6), dataAte: dia(0), operadorId: '' }));
  const [{ fechamentos, operadores }, setResposta] = useState(NADA);
  const [buscando, setBuscando] = useState(true);
  const [erro, setErro] = useState<string | null>(null);
  const [escolhido, setEscolhido] = useState(0);
  const lista = useRef<HTMLDivElement>(null);
  const linha = useRef<HTMLTableRowElement>(null);

  useEffect(() => {
    let atual = true;
    setBuscando(true);
    setErro(null);
    setEscolhido(0);
    // The catch comes before the then, so a rejected call arrives in the same shape as a refusal
    // and one branch handles both.
    pdv.caixa
      .consultarFechamentos(filtro)
      .catch(() => ({ ok: false, erro: 'Não foi possível consultar os caixas anteriores.' }) as const)
      .then(resposta => {
        // The cleanup has cleared this flag if the filter changed or the search was closed, so a
        // slow old reply can't overwrite a newer one.
        if (!atual) return;
        setBuscando(false);
        if (resposta.ok) return setResposta(resposta.dados);
        // Only the closings are emptied on failure. The operators stay, or the choice would lose
        // its options just when the user wants to try another filter.
        setResposta(anterior => ({ ...anterior, fechamentos: [] }));
        setErro(resposta.erro);
      });
    return () => {
      atual = false;
    };
  }, [pdv, filtro]);

  useEffect(() => {
    linha.current?.scrollIntoView?.({ block: 'nearest' });
  }, [escolhido]);

  const teclas = (evento: KeyboardEvent) => {
    if (!['ArrowUp', 'ArrowDown', 'Enter'].includes(evento.key)) return;
    evento.preventDefault();
    // This check follows preventDefault, so the arrows don't scroll the page even when there is
    // nothing to move through.
    if (buscando || carregandoResumo || fechamentos.length === 0) return;
    if (evento.key === 'Enter') {
      // A held Enter picks once. The index is valid here because the list isn't empty and the
      // index returns to 0 with each new query.
      if (!evento.repeat) onEscolher(fechamentos[escolhido]!.id);
      return;
    }
    const passo = evento.key === 'ArrowDown' ? 1 : -1;
    // Clamped, not wrapped: with 3 rows and index 2, ArrowDown gives min(2, 3) = 2, and ArrowUp
    // from 0 stays at 0.
    setEscolhido(Math.min(fechamentos.length - 1, Math.max(0, escolhido + passo)));
  };

  const irParaALista = () => lista.current?.focus();
  const mudar = (parte: Partial<typeof filtro>) => setFiltro({ ...filtro, ...parte });
  const vazia = buscando ? 'Buscando caixas...' : 'Nenhum fechamento encontrado no período.';
  return (
    <section className="anteriores">
      <div className="anteriores-filtros">
        <CampoData
          rotulo="Data de"
          medida="denso"
          autoFocus
          disabled={carregandoResumo}
          valor={filtro.dataDe}
          aoMudar={dataDe => mudar({ dataDe })}
          aoEnter={irParaALista}
        />
        <CampoData
          rotulo="Data até"
          medida="denso"
          disabled={carregandoResumo}
          valor={filtro.dataAte}
          aoMudar={dataAte => mudar({ dataAte })}
          aoEnter={irParaALista}
        />
        <Selecao
          rotulo="Operador"
          medida="denso"
          disabled={carregandoResumo}
          valor={filtro.operadorId}
          aoMudar={operadorId => mudar({ operadorId })}
          opcoes={[
            { valor: '', texto: 'Todos' },
            ...operadores.map(({ id, nome }) => ({ valor: id, texto: nome })),
          ]}
        />
        <Botao disabled={carregandoResumo} onClick={irParaALista}>
          Ir para a lista
        </Botao>
        <Botao tecla="Esc" onClick={onFechar}>
          Fechar busca
        </Botao>
      </div>
      <FaixaDeErro>{erro}</FaixaDeErro>
      {/* biome-ignore lint/a11y/useSemanticElements: one stop for the keyboard, whose rows follow the arrows */}
      <div
        ref={lista}
        role="grid"
        aria-label="Caixas anteriores"
        tabIndex={0}
        className="anteriores-lista"
        onKeyDown={teclas}
      >
        <table className="tabela">
          <thead>
            <tr>
              <th>Abertura</th>
              <th>Fechamento</th>
              <th>Operador</th>
              <th className="direita">Total de vendas</th>
            </tr>
          </thead>
          <tbody>
            {(buscando || fechamentos.length === 0) && (
              <tr>
                <td colSpan={4} className="quieto">
                  {vazia}
                </td>
              </tr>
            )}
            {!buscando &&
              fechamentos.map((fechamento, indice) => (
                <tr
                  key={fechamento.id}
                  ref={indice === escolhido ? linha : undefined}
                  className={classes(indice === escolhido && 'escolhida')}
                  aria-selected={indice === escolhido}
                  onClick={() => {
                    // Rows can't be disabled as the buttons are, so the click has to check for a
                    // summary still loading.
                    if (carregandoResumo) return;
                    setEscolhido(indice);
                    onEscolher(fechamento.id);
                  }}
                >
                  <td>{dataHoraCurta(fechamento.abertoEm)}</td>
                  <td>{dataHoraCurta(fechamento.fechadoEm)}</td>
                  <td className="destaque">{fechamento.operadorNome}</td>
                  <td className="direita forte">{formatarReais(fechamento.totalVendasCentavos)}</td>
                </tr>
              ))}
          </tbody>
        </table>
      </div>
      <p className="anteriores-conta">
        {carregandoResumo
          ? 'Carregando resumo...'
          : `${fechamentos.length} fechamento(s), limite de 200. Na lista, use setas e Enter para visualizar.`}
      </p>
    </section>
  );
}
