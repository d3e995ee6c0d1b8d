/*
 * Chooses the update banner for the sale screen from the update state: download progress, ready to
 * apply, or nothing.
 */
import type { EstadoAtualizacao } from '../../compartilhado/api';
import { teclaDa } from '../../compartilhado/atalhos';
import { Faixa } from '../kit';
import './atualizacao.css';

export function FaixaAtualizacao({ estado }: { estado: EstadoAtualizacao | null }) {
  if (!estado) return null;
  // Without a known number the text reads "Versão nova".
  const versao = estado.versaoDisponivel ?? 'nova';
  // Tested before the ready flag, so a running download shows its progress even if that flag is
  // set.
  if (estado.situacao === 'BAIXANDO') {
    const { progressoPct } = estado;
    return (
      <Faixa estado tom="informacao">
        <div className="atualizacao-faixa">
          Baixando a atualização
          <small>Versão {versao} chegando. Você pode continuar vendendo normalmente.</small>
          <progress max={100} value={progressoPct} aria-label={`Progresso do download: ${progressoPct}%`} />
          {progressoPct}%
        </div>
      </Faixa>
    );
  }
  // While the update is being applied the banner disappears, as its advice on when to apply no
  // longer holds.
  if (!estado.prontaParaAplicar || estado.situacao === 'APLICANDO') return null;
  return (
    <Faixa estado tom="sucesso">
      <div className="atualizacao-faixa">
        <span>
          Atualização pronta: versão {versao} baixada (você está na {estado.versaoInstalada})
        </span>
        <small>
          Ela é aplicada sozinha quando este caixa for fechado. Para aplicar agora, aperte{' '}
          {teclaDa('aplicar-atualizacao')} sem venda em andamento.
        </small>
      </div>
    </Faixa>
  );
}
