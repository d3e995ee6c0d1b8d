/*
 * Button that asks for a sync and tells in a few words how the queue stands. situacao turns the
 * status into text, class and icon, and BotaoSincronizar draws them without deciding anything more
 * than the tooltip and the width class.
 */
import type { StatusSincronizacao } from '../../compartilhado/api';
import { desdeQuando } from '../../compartilhado/tempo';
import { classes, Icone, manterFoco } from '../kit';

/**
 * In characters. "1234 a enviar" has exactly 13 and stays as it is; one more digit brings the
 * 'longo' class.
 */
const LETRAS_NUMA_LINHA = 13;

function situacao(sync: StatusSincronizacao | null) {
  // With no status yet, the defaults read as offline and nothing pending, so the button says "Sem
  // conexão".
  const {
    online = false,
    atrasoPreocupante = false,
    totalPendentes = 0,
    ultimoSucessoEm = null,
  } = sync ?? {};
  // The worst news wins: a worrying delay hides the lost connection, which hides the queue.
  // Offline with 3 pending says "Sem conexão", not "3 a enviar".
  const texto = atrasoPreocupante
    ? `Sem enviar ${desdeQuando(ultimoSucessoEm) ?? 'desde que o caixa abriu'}`
    : !online
      ? 'Sem conexão'
      : totalPendentes > 0
        ? `${totalPendentes} a enviar`
        : 'Em dia';
  if (!online || atrasoPreocupante) return { texto, online, classe: 'problema', icone: 'alerta' } as const;
  if (totalPendentes > 0) return { texto, online, classe: 'atencao', icone: 'subir' } as const;
  return { texto, online, classe: null, icone: 'sincronizar' } as const;
}

interface PropsBotaoSincronizar {
  sync: StatusSincronizacao | null;
  onClick: () => void;
}

export function BotaoSincronizar({ sync, onClick }: PropsBotaoSincronizar) {
  const { texto, online, classe, icone } = situacao(sync);
  return (
    <button
      type="button"
      className={classes('venda-sync', classe, texto.length > LETRAS_NUMA_LINHA && 'longo')}
      title={
        online
          ? 'Enviar agora o que está na fila. O caixa também envia sozinho.'
          : 'Sem conexão com o escritório. O caixa continua vendendo e a fila sobe sozinha quando a rede voltar.'
      }
      onMouseDown={manterFoco}
      onClick={onClick}
    >
      <Icone nome={icone} />
      <span>
        <strong>Sincronizar</strong>
        <small>{texto}</small>
      </span>
    </button>
  );
}
