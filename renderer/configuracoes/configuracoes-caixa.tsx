/*
 * Draws the settings of one till: connection, backup and device states in the aside, and printer,
 * scale, closing, updates and colours in the form. One useHardware result feeds both device groups
 * and the answer in the title, while the device list comes from the program state. Focus moving
 * through the fieldset decides which device group shows its save button solid. The component
 * stores nothing itself and leaves that to the groups.
 */
import { type FocusEvent, useState } from 'react';
import type { DispositivoNaTela, EstadoDispositivo } from '../../compartilhado/api';
import { Botao, Faixa, type NomeIcone, Overlay, Selo, Tecla, type Tom } from '../kit';
import { useEstado } from '../programa/programa';
import { Cores } from './cores';
import { GrupoBalanca } from './grupo-balanca';
import { GrupoImpressora } from './grupo-impressora';
import { PainelBackup } from './painel-backup';
import { Atualizacoes, FechamentoDeCaixa } from './preferencias';
import { RespostaNoTitulo } from './resposta';
import { useHardware } from './use-hardware';
import './configuracoes.css';

interface PropsConfiguracoesCaixa {
  aoAbrirConexao: () => void;
  aoFechar: () => void;
}

/** What belongs to this computer, and not to the company. */
export function ConfiguracoesCaixa({ aoAbrirConexao, aoFechar }: PropsConfiguracoesCaixa) {
  const { dispositivos } = useEstado('dispositivos');
  // The printer warning compares impressoraReal strictly with false, so it stays hidden while
  // guardada is still empty; a plain negation would show it then as well.
  const hardware = useHardware();
  const { responder } = hardware;
  // Starts at the printer to match the autoFocus on the first select of that group.
  const [grupo, setGrupo] = useState<string | undefined>('impressora');
  // React's onFocus bubbles, so one handler on the fieldset sees focus land in any field inside
  // it. From the scale's fields, closest finds 'balanca'; from a colour button it finds no
  // data-grupo, grupo becomes undefined and neither save button is solid.
  const seguirFoco = ({ target }: FocusEvent) =>
    setGrupo(target.closest<HTMLElement>('[data-grupo]')?.dataset.grupo);
  return (
    <Overlay
      titulo="Configurações deste caixa"
      aoFechar={aoFechar}
      className="config"
      inteiro
      acaoCabecalho={
        <>
          <RespostaNoTitulo resposta={hardware.resposta} />
          <Tecla>Esc</Tecla>
        </>
      }
    >
      <fieldset className="config-lados" data-sem-codigo onFocus={seguirFoco}>
        <aside>
          <section className="config-grupo">
            <h3>Conexão com a loja</h3>
            <p className="ajuda">
              Empresa a que este programa está ligado, status e troca de loja (pede a senha do fiscal).
            </p>
            <Botao baixo onClick={aoAbrirConexao}>
              Conexão com a loja
            </Botao>
          </section>
          <PainelBackup />
          <section className="config-grupo">
            {dispositivos.map(dispositivo => (
              <Dispositivo key={dispositivo.id} {...dispositivo} />
            ))}
            {hardware.guardada?.impressoraReal === false && (
              <Faixa tom="alerta">
                Nenhuma impressora de verdade configurada: o cupom não sai no papel, só fica na fila.
              </Faixa>
            )}
          </section>
        </aside>
        <div className="config-formulario">
          <GrupoImpressora hardware={hardware} comFoco={grupo === 'impressora'} />
          <GrupoBalanca hardware={hardware} comFoco={grupo === 'balanca'} />
          <div className="config-grupo config-linha">
            <FechamentoDeCaixa responder={responder} />
            <Atualizacoes responder={responder} />
          </div>
          <Cores responder={responder} />
          <p className="config-grupo ajuda">
            A configuração vale só para este caixa: porta COM e IP de impressora são da máquina, não da
            empresa.
          </p>
        </div>
      </fieldset>
    </Overlay>
  );
}

/**
 * The Record type makes a new EstadoDispositivo fail to compile until it has an entry here.
 * FECHADO has no icon, so its badge is text only.
 */
const ESTADOS: Record<EstadoDispositivo, { tom: Tom; icone?: NomeIcone; texto: string }> = {
  PRONTO: { tom: 'sucesso', icone: 'sucesso', texto: 'Pronto' },
  SEM_PAPEL: { tom: 'alerta', icone: 'alerta', texto: 'Sem papel' },
  ERRO: { tom: 'erro', icone: 'erro', texto: 'Erro' },
  FECHADO: { tom: 'neutro', texto: 'Fechado' },
};

function Dispositivo({ nome, estado, detalhe }: DispositivoNaTela) {
  // Takes the text out so that the rest can be spread as the badge's props: SEM_PAPEL leaves tom
  // and icone 'alerta', with 'Sem papel' as the content.
  const { texto, ...selo } = ESTADOS[estado];
  return (
    <div className="config-dispositivo">
      <strong>{nome}</strong>
      <p>
        <Selo {...selo}>{texto}</Selo>
        <span>{detalhe}</span>
      </p>
    </div>
  );
}
