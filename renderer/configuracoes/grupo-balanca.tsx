/*
 * Draws the scale's part of the settings form, showing the fields that the chosen connection
 * needs. It keeps no state: the values come from the hardware object, and a change goes back
 * through mudarBalanca with just the field that changed. Saving and the test reading are calls on
 * that same object.
 */
import type { ConexaoDispositivo } from '../../compartilhado/api';
import { Botao, Campo, Selecao } from '../kit';
import { CONEXOES_BALANCA, comAEmUso, PROTOCOLOS_BALANCA, VELOCIDADES_SERIAL } from './dispositivos';
import type { Hardware } from './use-hardware';

export function GrupoBalanca({ hardware, comFoco }: { hardware: Hardware; comFoco: boolean }) {
  // Hiding a field does not empty it: registroDaBalanca writes address, serial and protocol
  // whatever the connection is. The protocol shows for both serial and network, and SIMULADO shows
  // the connection alone. comAEmUso keeps the port in use selectable, even when it is unplugged.
  // podeSalvar holds back the save button, not the test reading. data-grupo must stay 'balanca',
  // since the focus handler of the settings screen compares with that name.
  const { balanca: f, mudarBalanca: mudar } = hardware;
  return (
    <section className="config-grupo" data-grupo="balanca">
      <h3>Balança de checkout</h3>
      <div className="config-linha config-balanca">
        <Selecao
          rotulo="Como está ligada"
          medida="denso"
          opcoes={CONEXOES_BALANCA}
          valor={f.conexao}
          aoMudar={conexao => mudar({ conexao: conexao as ConexaoDispositivo })}
        />
        {f.conexao === 'SERIAL' && (
          <>
            <Selecao
              rotulo="Porta COM"
              medida="denso"
              opcoes={comAEmUso(f.portaSerial, hardware.portas)}
              valor={f.portaSerial}
              aoMudar={portaSerial => mudar({ portaSerial })}
            />
            <Selecao
              rotulo="Velocidade"
              medida="denso"
              opcoes={VELOCIDADES_SERIAL}
              valor={f.velocidade}
              aoMudar={velocidade => mudar({ velocidade })}
            />
          </>
        )}
        {f.conexao === 'REDE' && (
          <>
            <Campo
              rotulo="Endereço IP"
              medida="denso"
              placeholder="192.168.0.60"
              valor={f.host}
              aoMudar={host => mudar({ host })}
            />
            <Campo
              rotulo="Porta"
              medida="denso"
              inputMode="numeric"
              valor={f.porta}
              aoMudar={porta => mudar({ porta })}
            />
          </>
        )}
        {f.conexao !== 'SIMULADO' && (
          <Selecao
            rotulo="Protocolo"
            medida="denso"
            opcoes={PROTOCOLOS_BALANCA}
            valor={f.protocolo}
            aoMudar={protocolo => mudar({ protocolo })}
          />
        )}
      </div>
      <div className="config-botoes">
        <Botao
          tipo={comFoco ? 'primario' : undefined}
          disabled={!hardware.podeSalvar}
          onClick={() => hardware.salvar('balanca')}
        >
          Salvar balança
        </Botao>
        <Botao onClick={hardware.testarLeitura}>Testar leitura</Botao>
      </div>
    </section>
  );
}
