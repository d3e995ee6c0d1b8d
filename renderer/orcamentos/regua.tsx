/*
 * Draws the bar of shortcut keys under which the quotes are worked on. The entries come from
 * atalhosDaRegua, and a click passes the entry's action to onAcao without deciding what it does.
 */
import { type AcaoAtalho, atalhosDaRegua } from '../../compartilhado/atalhos';
import { classes, Icone, manterFoco, type NomeIcone } from '../kit';
import { ACOES_TELA_ORCAMENTOS } from './acoes-caixa-balcao';

/**
 * Partial on purpose of the type: an action without an entry here is drawn with key and text only.
 */
const ICONES: Partial<Record<AcaoAtalho, NomeIcone>> = {
  'novo-orcamento': 'pagina-nova',
  'imprimir-orcamento': 'imprimir',
  'converter-orcamento': 'finalizar',
  'editar-orcamento': 'editar',
  'cancelar-orcamento': 'pagina-cancelada',
  sangria: 'retirada',
  'fechar-caixa': 'trancar',
  'abrir-gaveta': 'gaveta',
};

function IconeReguaBalcao({ acao }: { acao: AcaoAtalho }) {
  const nome = ICONES[acao];
  return nome ? <Icone nome={nome} /> : null;
}

/**
 * Keys that open a new group and get an extra class. They are compared by key name, so moving a
 * shortcut to another key moves the division too.
 */
const INICIO_DE_GRUPO = ['F5', 'F9'];

interface PropsReguaDosOrcamentos {
  /** The key that comes next; solid. */
  pronta: AcaoAtalho | null;
  /** A panel has the list's keys. */
  parada: boolean;
  onAcao: (acao: AcaoAtalho) => void;
}

/**
 * While a panel is open only the actions in ACOES_TELA_ORCAMENTOS are disabled; the rest stay
 * clickable. The buttons are left out of the tab order.
 */
export function ReguaDosOrcamentos({ pronta, parada, onAcao }: PropsReguaDosOrcamentos) {
  return (
    <nav className="regua">
      {atalhosDaRegua('orcamentos').map(({ acao, tecla, descricao }) => (
        <button
          key={acao}
          type="button"
          tabIndex={-1}
          className={classes(
            'regua-tecla',
            INICIO_DE_GRUPO.includes(tecla) && 'grupo',
            acao === pronta && 'pronta',
          )}
          aria-label={`${tecla} - ${descricao}`}
          disabled={parada && ACOES_TELA_ORCAMENTOS.has(acao)}
          onMouseDown={manterFoco}
          onClick={() => onAcao(acao)}
        >
          <kbd>{tecla}</kbd>
          <IconeReguaBalcao acao={acao} />
          <span>{descricao}</span>
        </button>
      ))}
    </nav>
  );
}
