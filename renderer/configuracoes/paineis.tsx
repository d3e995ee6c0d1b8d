import { usePrograma } from '../aplicacao/programa';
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
