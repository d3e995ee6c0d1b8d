/*
 * Draws the counter's bar of shortcut buttons from REGUA_BALCAO and passes the action of a clicked
 * one to onAcao. It keeps no state: the three flags about the quote decide which button is marked
 * as the next step and which are disabled.
 */
import { memo } from 'react';
import { type AcaoAtalho, REGUA_BALCAO } from '../../compartilhado/atalhos';
import type { NomeIcone } from '../kit';
import { TeclaDaRegua } from '../venda/regua';

const ICONES: Partial<Record<AcaoAtalho, NomeIcone>> = {
  'novo-dav': 'documento',
  'salvar-pedido': 'salvar-pedido',
  'cancelar-item': 'cancelar-item',
  'cancelar-dav': 'cancelar-venda',
  quantidade: 'quantidade',
  sincronizar: 'sincronizar',
  'desconto-item': 'desconto',
  cliente: 'pessoa',
  'alterar-preco': 'valor',
};
/**
 * Compared with the key cut from the label, so the spelling must match exactly.
 */
const INICIO_DE_GRUPO = ['F5', 'F9'];

interface PropsReguaDoBalcao {
  nova: boolean;
  temItens: boolean;
  davAberto: boolean;
  onAcao: (acao: AcaoAtalho) => void;
}

export const ReguaDoBalcao = memo(function ReguaDoBalcao(props: PropsReguaDoBalcao) {
  const { nova, temItens, davAberto, onAcao } = props;
  // With an open quote that has no items this is false, which equals no action, so no button is
  // marked.
  const proxima = nova ? 'novo-dav' : temItens && 'salvar-pedido';
  return (
    <nav className="regua">
      {REGUA_BALCAO.map(({ acao, texto, precisaItem }) => {
        const [tecla, descricao] = texto.split(' - ') as [string, string];
        // A key that needs an item is off while there is none, except 'cancelar-dav', which an
        // open but empty quote still allows.
        return (
          <TeclaDaRegua
            key={acao}
            aria-label={texto}
            tecla={tecla}
            descricao={descricao}
            icone={ICONES[acao] ?? null}
            grupo={INICIO_DE_GRUPO.includes(tecla)}
            pronta={acao === proxima}
            disabled={precisaItem && !temItens && !(acao === 'cancelar-dav' && davAberto)}
            onClick={() => onAcao(acao)}
          />
        );
      })}
    </nav>
  );
});
