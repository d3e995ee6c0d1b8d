/*
 * Draws the store network dialog, with the role in the aside and the DAV and receipt groups and
 * the buttons in the form beside it. One useRedeLoja result, started from the settings as they
 * were at opening, is handed to the groups, so they edit the same form and share one answer in the
 * title. Saving goes through that result too: when pedeOperador is set, a second dialog appears,
 * and its confirmation calls the same gravar again.
 */
import type { ConfigRedeComPendencias, ConfiguracaoDav } from '../../compartilhado/api';
import { Acoes, Botao, Overlay } from '../kit';
import { useEstado } from '../programa/programa';
import { GrupoCupom, GrupoDav } from './impressao-do-dav';
import { PapelNaRede } from './papel-na-rede';
import { QuemMudaARede } from './quem-muda-a-rede';
import { RespostaNoTitulo } from './resposta';
import { useRedeLoja } from './use-rede-loja';
import './configuracoes.css';
import './rede-loja.css';

interface PropsConfiguracaoRedeLoja {
  /** As they were when the screen was opened. */
  config: ConfigRedeComPendencias;
  dav: ConfiguracaoDav;
  aoFechar: () => void;
}

export function ConfiguracaoRedeLoja({ config, dav, aoFechar }: PropsConfiguracaoRedeLoja) {
  // The SERVIDOR role gets no connection test: entradaDaRede sends an empty server address for it.
  // With balcaoFixo the receipt group is left out.
  const rede = useRedeLoja(config, dav);
  const { parado } = rede;
  // While this is set, Esc and the Fechar button are both held back, so the dialog stays open.
  // Saving and testing depend on parado instead.
  const { trocandoDeLoja } = useEstado('trocandoDeLoja');
  return (
    <>
      <Overlay
        titulo="Rede da loja"
        aoFechar={aoFechar}
        escFecha={!trocandoDeLoja}
        className="config rede"
        inteiro
        acaoCabecalho={<RespostaNoTitulo resposta={rede.resposta} />}
      >
        <div className="config-lados" data-sem-codigo>
          <aside>
            <PapelNaRede rede={rede} config={config} />
          </aside>
          <div className="config-formulario">
            <GrupoDav rede={rede} balcaoFixo={config.balcaoFixo} />
            {!config.balcaoFixo && <GrupoCupom rede={rede} />}
            <Acoes>
              <Botao tipo="primario" largo disabled={parado} onClick={() => rede.gravar()}>
                Gravar
              </Botao>
              {rede.formulario.papel !== 'SERVIDOR' && (
                <Botao disabled={parado} onClick={rede.testar}>
                  Testar conexão
                </Botao>
              )}
              <Botao tecla="Esc" disabled={trocandoDeLoja} onClick={aoFechar}>
                Fechar
              </Botao>
            </Acoes>
          </div>
        </div>
      </Overlay>
      {rede.pedeOperador && (
        <QuemMudaARede
          erro={rede.resposta?.texto ?? null}
          conferindo={rede.gravando}
          onConfirmar={rede.gravar}
          onFechar={rede.desistir}
        />
      )}
    </>
  );
}
