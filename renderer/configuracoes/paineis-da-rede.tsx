/*
 * Guards the store network settings with the password of the logged-in operator. Once the PIN is
 * accepted, the network and DAV settings are read together and travel inside the next overlay,
 * from which the second component hands them to the form. The check returns null when it passed
 * and the text to show when it did not.
 */
import type { OverlayDoTipo } from '../programa/overlays';
import { useEstado, usePrograma } from '../programa/programa';
import { tentar } from '../programa/tentar';
import { ConfiguracaoRedeLoja } from './configuracao-rede-loja';
import { SenhaRedeLoja } from './senha-rede-loja';

export function SenhaDaRede({ overlay }: { overlay: OverlayDoTipo<'senha-rede-loja'> }) {
  const p = usePrograma();
  const { sessaoDoOperador } = useEstado('sessaoDoOperador');
  const conferirSenhaRedeLoja = async (senha: string) => {
    const conferida = await p.pdv.sessao.conferirPin(senha);
    if (!conferida.ok) {
      // Matched by its exact text, to say "senha" as this screen does; other errors are shown as
      // they come.
      return conferida.erro === 'PIN incorreto.'
        ? 'Senha incorreta. A rede da loja não abre.'
        : conferida.erro;
    }
    const [config, dav] = await Promise.all([p.pdv.redeLoja.ler(), p.pdv.dav.ler()]);
    // Whoever left meanwhile doesn't want it any more.
    if (p.ler().overlayAberto === overlay) p.abrirOverlay({ tipo: 'rede-loja', config, dav });
    return null;
  };
  return (
    <SenhaRedeLoja
      operadorNome={sessaoDoOperador?.operador.nome ?? 'operador'}
      onConfirmar={senha => tentar(() => conferirSenhaRedeLoja(senha))}
      onFechar={p.fecharOverlay}
    />
  );
}

export function RedeDaLoja({ overlay: { config, dav } }: { overlay: OverlayDoTipo<'rede-loja'> }) {
  return <ConfiguracaoRedeLoja config={config} dav={dav} aoFechar={usePrograma().fecharOverlay} />;
}
