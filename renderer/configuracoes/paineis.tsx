/*
 * Connects three settings panels to the program: closing them closes the current overlay, the cash
 * register panel can open the connection overlay, and the printers panel reaches the thermal
 * settings through the 'perifericos' action.
 */
import { usePrograma } from '../programa/programa';
import { ConexaoLoja } from './conexao-loja';
import { ConfiguracaoImpressoras } from './configuracao-impressoras';
import { ConfiguracoesCaixa } from './configuracoes-caixa';

export function Hardware() {
  const p = usePrograma();
  return (
    <ConfiguracoesCaixa
      aoAbrirConexao={() => p.abrirOverlay({ tipo: 'conexao' })}
      aoFechar={p.fecharOverlay}
    />
  );
}

export function Impressoras() {
  const p = usePrograma();
  return (
    <ConfiguracaoImpressoras
      aoAbrirTermica={() => p.executar(() => p.executarAcao('perifericos'))}
      aoFechar={p.fecharOverlay}
    />
  );
}

export function Conexao() {
  return <ConexaoLoja onFechar={usePrograma().fecharOverlay} />;
}
