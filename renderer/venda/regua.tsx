/*
 * Draws the row of shortcut keys under the sale as buttons that a mouse can press. The shared list
 * of shortcuts decides which keys appear and in what order, and a click reports the action of its
 * key to the parent.
 */
import { type ComponentProps, memo } from 'react';
import { type AcaoAtalho, atalhosDaRegua } from '../../compartilhado/atalhos';
import { classes, Icone, manterFoco, type NomeIcone } from '../kit';
import desenhos from '../kit/icones.json';

/** The actions of the sale's ruler have an outline under their own name. */
const iconeDaAcao = (acao: AcaoAtalho) => (acao in desenhos ? (acao as NomeIcone) : null);

/**
 * The type attribute is left out because the button sets it itself.
 */
interface PropsTeclaDaRegua extends Omit<ComponentProps<'button'>, 'type'> {
  tecla: string;
  descricao: string;
  icone: NomeIcone | null;
  /** Set apart as on the keyboard. */
  grupo: boolean;
  /** What comes next. */
  pronta: boolean;
}

/**
 * The remaining props are spread last, so a className or onMouseDown from the caller replaces the
 * one set here.
 */
export function TeclaDaRegua({ tecla, descricao, icone, grupo, pronta, ...resto }: PropsTeclaDaRegua) {
  return (
    <button
      type="button"
      tabIndex={-1}
      className={classes('regua-tecla', grupo && 'grupo', pronta && 'pronta')}
      onMouseDown={manterFoco}
      {...resto}
    >
      <kbd>{tecla}</kbd>
      {icone && <Icone nome={icone} />}
      <span>{descricao}</span>
    </button>
  );
}

/**
 * Compared with the text of the key, not with the action.
 */
const INICIO_DE_GRUPO = ['F5', 'F9'];

interface PropsReguaDaVenda {
  temItens: boolean;
  onAcao: (acao: AcaoAtalho) => void;
}

/**
 * The memo skips a redraw only while the parent passes the same onAcao function.
 */
export const ReguaDaVenda = memo(function ReguaDaVenda({ temItens, onAcao }: PropsReguaDaVenda) {
  return (
    <nav className="regua">
      {atalhosDaRegua('venda').map(({ acao, tecla, descricao }) => (
        <TeclaDaRegua
          key={acao}
          tecla={tecla}
          descricao={descricao}
          icone={iconeDaAcao(acao)}
          grupo={INICIO_DE_GRUPO.includes(tecla)}
          pronta={acao === 'finalizar' && temItens}
          onClick={() => onAcao(acao)}
        />
      ))}
    </nav>
  );
});
