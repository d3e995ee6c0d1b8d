/*
 * Draws the bar along the top of the window for three modes: the plain till, the quote counter
 * (balcao) and the counter cash register (caixaBalcao). Everything comes from props, and the clock
 * alone keeps its own time. The mode decides the name on the left, where the operator appears and
 * whether the till block is drawn.
 */
import { Icone, manterFoco } from '../kit';
import { Relogio } from './relogio';
import './barra-janela.css';

interface PropsBarraJanela {
  versao: string;
  balcao: boolean;
  caixaBalcao: boolean;
  nomeLoja: string | null;
  /** The quotes list shows number, operator and clock in a line of its own. */
  identificacaoNaFaixa: boolean;
  /**
   * Null draws no network sign. The titulo doubles as tooltip and accessible label, as the sign
   * itself is an icon without text.
   */
  conexaoCaixaBalcao: { conectado: boolean; titulo: string } | null;
  /**
   * Null drops the whole pill, opening time included. Numbers are padded to two digits, so 7 reads
   * "Caixa 07" and 123 stays "123".
   */
  numeroCaixa: number | null;
  caixaAbertoEm: string | null;
  operador: string | null;
  /**
   * Leaving it out removes the exit button.
   */
  onSair?: () => void;
}

export function BarraJanela(props: PropsBarraJanela) {
  const { balcao, caixaBalcao, operador, numeroCaixa, caixaAbertoEm, conexaoCaixaBalcao: conexao } = props;
  // Both flags are needed. The till block, the clock and the exit button then go away, while the
  // network sign stays.
  const escondida = caixaBalcao && props.identificacaoNaFaixa;
  // caixaBalcao wins over balcao. A null or blank shop name becomes an empty string there, which
  // drops the icon and the name together instead of falling back to "PDV".
  const nome = caixaBalcao ? (props.nomeLoja ?? '').trim() : balcao ? 'ORÇAMENTO BALCÃO' : 'PDV';
  return (
    <header className="barra">
      <div className="barra-nome">
        {nome && (
          <>
            <Icone nome="carrinho" tamanho={20} />
            <strong title={nome}>{nome}</strong>
            <i />
          </>
        )}
        <div className="barra-detalhes">
          <span>Sistema de Gestão Comercial</span>
          {props.versao && <span>{props.versao}</span>}
          {balcao && operador && <span>Operador: {operador}</span>}
        </div>
      </div>
      {!balcao && !escondida && (
        <div className="barra-caixa">
          {numeroCaixa !== null && (
            <span className="barra-pilula" title="Número deste caixa, definido no pareamento">
              <Icone nome="gaveta" tamanho={20} />
              <strong>Caixa {String(numeroCaixa).padStart(2, '0')}</strong>
              {caixaAbertoEm && <span>aberto às {horaEMinuto(caixaAbertoEm)}</span>}
            </span>
          )}
          {operador && (
            <span>
              Operador <strong>{operador}</strong>
            </span>
          )}
        </div>
      )}
      <div className="barra-fim">
        {conexao && (
          <span
            role="status"
            className={`barra-rede ${conexao.conectado ? 'ligada' : 'caida'}`}
            title={conexao.titulo}
            aria-label={conexao.titulo}
          >
            <Icone nome="rede" tamanho={20} />
          </span>
        )}
        {!escondida && <Relogio className="barra-relogio" />}
        {props.onSair && !escondida && (
          <button
            type="button"
            tabIndex={-1}
            className="barra-sair"
            title="Encerrar a sessão (Ctrl+L)"
            onMouseDown={manterFoco}
            onClick={props.onSair}
          >
            <Icone nome="sair" tamanho={20} /> Sair
          </button>
        )}
      </div>
    </header>
  );
}

/**
 * Uses the computer's own time zone. The caller checks for null first.
 */
function horaEMinuto(instante: string): string {
  return new Date(instante).toLocaleTimeString('pt-BR', { hour: '2-digit', minute: '2-digit' });
}
