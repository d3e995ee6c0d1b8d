/*
 * Draws the monitor of fiscal notes: warnings, filters, the list with its buttons, and the chosen
 * note. Data and actions come from useNotas, called once at the top, and the parts below only show
 * its values and call its functions. A dialog doesn't lie over the monitor but replaces it, so
 * what must outlast a dialog, such as filters and marks, has to live in that hook. The fiscal
 * state comes from outside and feeds the warnings alone.
 */
import type { EstadoFiscal } from '../../compartilhado/api';
import { formatarNumeroNfce } from '../../compartilhado/fiscal/apresentacao';
import { Botao, Campo, CampoData, Faixa, Overlay, Selecao, useTeclas } from '../kit';
import { CancelarNota, ConfirmarTransmissao, DetalheEHistorico } from './dialogos';
import { type FiltrosDeNotas, OPCOES_SITUACAO, OPCOES_TIPO } from './filtro';
import { ListaDeNotas } from './lista-de-notas';
import { NotaEscolhida } from './nota-escolhida';
import { PrazoContingencia } from './prazo';
import { type Notas, type PropsNotas, useNotas } from './use-notas';
import './notas.css';

/**
 * At or below this count the numbering warning shows, so 50 still warns and 51 doesn't.
 */
const POUCOS_NUMEROS = 50;

interface PropsTelaNotasFiscais extends PropsNotas {
  estado: EstadoFiscal;
  aoFechar: () => void;
}

/**
 * The hook runs before the switch, so opening and closing a dialog keeps the notes, the choice and
 * the marks. State kept inside Monitor would be lost, since Monitor is unmounted meanwhile.
 */
export function TelaNotasFiscais({ estado, aoFechar, ...avisos }: PropsTelaNotasFiscais) {
  const notas = useNotas(avisos);
  const { dialogo, fecharDialogo, ocupado } = notas;
  switch (dialogo?.tipo) {
    case 'detalhe':
      return <DetalheEHistorico detalhe={dialogo.detalhe} aoFechar={fecharDialogo} />;
    // The dialog holds the note it was opened for, so a later change of the chosen note can't
    // redirect the cancellation.
    case 'cancelar':
      return (
        <CancelarNota
          nota={dialogo.nota}
          ocupado={ocupado}
          aoCancelar={motivo => notas.cancelar(dialogo.nota, motivo)}
          aoFechar={fecharDialogo}
        />
      );
    // The same dialog object fills the confirmation and is handed to `transmitir`, so what is sent
    // is what the user was shown.
    case 'transmitir':
      return (
        <ConfirmarTransmissao
          {...dialogo}
          ocupado={ocupado}
          aoConfirmar={() => notas.transmitir(dialogo)}
          aoFechar={fecharDialogo}
        />
      );
  }
  // Reached when `dialogo` is null, as the cases above return for the three kinds of dialog.
  return <Monitor notas={notas} estado={estado} aoFechar={aoFechar} />;
}

function Monitor({ notas, estado, aoFechar }: { notas: Notas; estado: EstadoFiscal; aoFechar: () => void }) {
  const { escolhida, marcadas, ocupado } = notas;
  // Arrows move the choice and Space ticks the chosen note. The handler returns false for a key it
  // leaves alone and true for one it has dealt with.
  useTeclas(({ key, target }) => {
    // An event's target need not be an element, and only elements have `matches`; the body stands
    // in for the others.
    const alvo = target instanceof Element ? target : document.body;
    // Any other key gives undefined, which fails the test below just as a step of 0 would.
    const passo = { ArrowDown: 1, ArrowUp: -1 }[key];
    // Inside a field the arrows keep their own work, moving the cursor or changing an option.
    // Space counts only when the list itself has the focus, so on a button it still presses the
    // button. With an empty list it is taken but ticks nothing.
    if (passo && !alvo.matches('input, select, textarea')) notas.andar(passo);
    else if (key !== ' ' || !alvo.matches('.notas-lista')) return false;
    else if (escolhida) notas.marcar([escolhida.id], !marcadas.has(escolhida.id));
    return true;
  });
  // `ocupado` covers transmissions and cancellations, not plain reads, and locks the buttons that
  // would start another or read the notes meanwhile. "Transmitir Todas" ignores the marks and
  // stays open without any. "Visualizar DANFE" shares the reprint action with the panel of the
  // chosen note, so it prints.
  return (
    <Overlay
      titulo="Consulta e Validação de NFC-e"
      subtitulo="Gerencie e transmita notas fiscais emitidas em contingência ou pendentes de validação na SEFAZ"
      icone="documento"
      aoFechar={aoFechar}
      className="notas"
      inteiro
      acaoCabecalho={
        <div className="notas-acoes-do-titulo">
          <Botao baixo disabled={ocupado} onClick={notas.atualizar}>
            Atualizar
          </Botao>
          <Botao
            baixo
            disabled
            title="Consulta direta de status do serviço na SEFAZ não disponível neste terminal"
          >
            Consulta SEFAZ
          </Botao>
          <Botao
            baixo
            disabled
            title="A contingência deste terminal é automática (RN06) e configurada pela retaguarda"
          >
            Configurar Contingência
          </Botao>
          <Botao baixo disabled title="Central de ajuda não disponível no modo caixa">
            Ajuda
          </Botao>
          <Botao baixo tecla="Esc" title="Fechar tela (Esc)" onClick={aoFechar}>
            Fechar
          </Botao>
        </div>
      }
    >
      <Alertas estado={estado} />
      <div className="notas-corpo">
        <section className="notas-lado-da-lista">
          <Filtros
            filtros={notas.filtros}
            ocupado={ocupado}
            aoMudar={notas.filtrar}
            aoPesquisar={notas.atualizar}
          />
          <ListaDeNotas
            notas={notas.filtradas}
            escolhida={escolhida}
            marcadas={marcadas}
            aoEscolher={notas.escolher}
            aoMarcar={notas.marcar}
          />
          <div className="notas-botoes">
            <Botao
              tipo="primario"
              largo
              disabled={ocupado || !notas.podeTransmitir}
              onClick={notas.pedirSelecionadas}
            >
              Transmitir Selecionadas
            </Botao>
            <Botao disabled={ocupado} onClick={notas.pedirTodas}>
              Transmitir Todas
            </Botao>
            <Botao disabled={ocupado || !escolhida} onClick={() => escolhida && notas.reimprimir(escolhida)}>
              Visualizar DANFE
            </Botao>
          </div>
        </section>
        <NotaEscolhida
          nota={escolhida}
          ultimoEventoEm={notas.ultimoEventoEm}
          aoAbrirDetalhe={notas.abrirDetalhe}
          aoReimprimir={notas.reimprimir}
          aoCancelar={notas.pedirCancelamento}
        />
      </div>
    </Overlay>
  );
}

/**
 * The warnings are independent of each other, so up to three bands can stand together.
 */
function Alertas({ estado }: { estado: EstadoFiscal }) {
  const { motivoIndisponivel, emContingencia, contingenciaMaisAntiga, serie } = estado;
  // An unknown count is taken as 0 and therefore warns, instead of passing for a good supply.
  const numeros = estado.numerosDisponiveis ?? 0;
  return (
    <>
      {motivoIndisponivel && (
        <Faixa estado tom="alerta">
          {motivoIndisponivel}
        </Faixa>
      )}
      {emContingencia && (
        <Faixa estado tom="alerta">
          O terminal está em CONTINGÊNCIA: as notas saem impressas e são transmitidas sozinhas assim que a
          SEFAZ voltar.
          {contingenciaMaisAntiga && <PrazoContingencia desde={contingenciaMaisAntiga} />}
        </Faixa>
      )}
      {numeros <= POUCOS_NUMEROS && (
        <Faixa estado tom="alerta">
          Numeração disponível em mão: {numeros} número(s) na série {serie ?? '-'}.
        </Faixa>
      )}
    </>
  );
}

interface PropsFiltros {
  filtros: FiltrosDeNotas;
  ocupado: boolean;
  /**
   * Takes only the fields that changed; the hook merges them into the rest, so one filter doesn't
   * reset another.
   */
  aoMudar: (parte: Partial<FiltrosDeNotas>) => void;
  aoPesquisar: () => void;
}

/** They work at once on the notes that were read; the button and Enter read them again. */
function Filtros({ filtros, ocupado, aoMudar, aoPesquisar }: PropsFiltros) {
  // Enter in a field gets here even while the button is disabled, so the busy state is checked
  // again.
  const pesquisar = () => {
    if (!ocupado) aoPesquisar();
  };
  // The selects hand back plain strings. The casts hold as long as OPCOES_SITUACAO and OPCOES_TIPO
  // offer only values that the filters know.
  return (
    <fieldset className="notas-filtros" aria-label="Filtros de Pesquisa">
      <div className="notas-periodo">
        <CampoData
          rotulo="Período"
          medida="denso"
          opcional
          valor={filtros.de}
          aoMudar={de => aoMudar({ de })}
          aoEnter={pesquisar}
        />
        a
        <CampoData
          rotulo=""
          aria-label="Fim do período"
          medida="denso"
          opcional
          valor={filtros.ate}
          aoMudar={ate => aoMudar({ ate })}
          aoEnter={pesquisar}
        />
      </div>
      <Selecao
        rotulo="Situação"
        medida="denso"
        opcoes={OPCOES_SITUACAO}
        valor={filtros.situacao}
        aoMudar={situacao => aoMudar({ situacao: situacao as FiltrosDeNotas['situacao'] })}
      />
      <Selecao
        rotulo="Tipo de Contingência"
        medida="denso"
        opcoes={OPCOES_TIPO}
        valor={filtros.tipo}
        aoMudar={tipo => aoMudar({ tipo: tipo as FiltrosDeNotas['tipo'] })}
      />
      <Campo
        rotulo="Número da NFC-e"
        medida="denso"
        placeholder={`Ex: ${formatarNumeroNfce(987)}`}
        valor={filtros.numero}
        aoMudar={numero => aoMudar({ numero })}
        aoEnter={pesquisar}
      />
      <Campo
        rotulo="Cliente (Opcional)"
        medida="denso"
        placeholder="Nome ou CPF/CNPJ"
        valor={filtros.cliente}
        aoMudar={cliente => aoMudar({ cliente })}
        aoEnter={pesquisar}
      />
      <Botao disabled={ocupado} onClick={pesquisar}>
        Pesquisar
      </Botao>
    </fieldset>
  );
}
