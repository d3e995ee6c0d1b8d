import { memo } from 'react';
import { type AcaoAtalho, atalhosDaRegua } from '../../compartilhado/atalhos';
import { classes, Icone, manterFoco, type NomeIcone } from '../kit';
import desenhos from '../kit/icones.json';

/** The actions of the sale's ruler have an outline under their own name. */
function IconeReguaVenda({ acao }: { acao: AcaoAtalho }) {
  return acao in desenhos ? <Icone nome={acao as NomeIcone} /> : null;
}

/** Set apart as on the keyboard. */
const INICIO_DE_GRUPO = ['F5', 'F9'];

interface PropsReguaDaVenda {
  temItens: boolean;
  onAcao: (acao: AcaoAtalho) => void;
}

export const ReguaDaVenda = memo(function ReguaDaVenda({ temItens, onAcao }: PropsReguaDaVenda) {
  return (
    <nav className="regua">
      {atalhosDaRegua('venda').map(({ acao, tecla, descricao }) => (
        <button
          key={acao}
          type="button"
          tabIndex={-1}
          className={classes(
            'regua-tecla',
            INICIO_DE_GRUPO.includes(tecla) && 'grupo',
            acao === 'finalizar' && temItens && 'pronta',
          )}
          onMouseDown={manterFoco}
          onClick={() => onAcao(acao)}
        >
          <kbd>{tecla}</kbd>
          <IconeReguaVenda acao={acao} />
          <span>{descricao}</span>
        </button>
      ))}
    </nav>
  );
});
