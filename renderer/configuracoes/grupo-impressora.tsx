/*
 * Draws the printer's part of the settings form in three steps: how it is connected, how to reach
 * it, and how it writes. The chosen connection decides which fields appear in the second step and
 * whether the third appears at all. The parts share the one hardware object, read the form from it
 * and send back only the field that changed. Saving, the test page and the drawer are calls on
 * that object as well.
 */
import type { ConexaoDispositivo } from '../../compartilhado/api';
import { Botao, Campo, Marcar, Selecao } from '../kit';
import {
  AVANCOS,
  COLUNAS,
  COLUNAS_CONDENSADA,
  CONEXOES_IMPRESSORA,
  comAEmUso,
  PAGINAS_DE_CODIGO,
} from './dispositivos';
import type { Hardware } from './use-hardware';

interface PropsGrupo {
  /**
   * Passed down whole to the two parts below, so that they change the same form which the save
   * button stores.
   */
  hardware: Hardware;
  /** The group that has the keyboard has the solid button. */
  comFoco: boolean;
}

export function GrupoImpressora({ hardware, comFoco }: PropsGrupo) {
  // podeSalvar holds back only the save button; the test page and the drawer stay available. The
  // section's data-grupo must stay 'impressora', as the settings screen compares it with the
  // focused group.
  const { impressora: f, mudarImpressora: mudar } = hardware;
  return (
    <section className="config-grupo" data-grupo="impressora">
      <h3>Impressora térmica</h3>
      <div className="config-linha">
        <Selecao
          rotulo="Como está ligada"
          medida="denso"
          autoFocus
          opcoes={CONEXOES_IMPRESSORA}
          valor={f.conexao}
          aoMudar={conexao => mudar({ conexao: conexao as ConexaoDispositivo })}
        />
        <ComoChegarNela hardware={hardware} />
      </div>
      {f.conexao !== 'SIMULADO' && <ComoEscreve hardware={hardware} />}
      <div className="config-botoes">
        <Botao
          tipo={comFoco ? 'primario' : undefined}
          disabled={!hardware.podeSalvar}
          onClick={() => hardware.salvar('impressora')}
        >
          Salvar impressora
        </Botao>
        <Botao onClick={hardware.imprimirTeste}>Imprimir teste</Botao>
        <Botao onClick={hardware.abrirGaveta}>Abrir gaveta</Botao>
      </div>
    </section>
  );
}

/**
 * Picks the address fields by connection. Changing the connection sends only conexao, so what was
 * filled in for another kind is not cleared from here.
 */
function ComoChegarNela({ hardware }: { hardware: Hardware }) {
  const { impressora: f, mudarImpressora: mudar } = hardware;
  switch (f.conexao) {
    // The port is a free text; an empty or unreadable one is stored as 9100 by
    // registroDaImpressora.
    case 'REDE':
      return (
        <div className="config-endereco">
          <Campo
            rotulo="Endereço IP"
            medida="denso"
            placeholder="192.168.0.50"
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
        </div>
      );
    // Only the port is asked for: the record always gets a speed of 9600, unlike the scale, which
    // has a field for it. The port in use is offered even when the computer does not list it.
    case 'SERIAL':
      return (
        <Selecao
          rotulo="Porta COM"
          medida="denso"
          opcoes={comAEmUso(f.portaSerial, hardware.portas)}
          valor={f.portaSerial}
          aoMudar={portaSerial => mudar({ portaSerial })}
        />
      );
    // An empty fila selects 'Escolha a impressora'. A stored printer that is no longer installed
    // is put at the front of the list, so the select does not lose its value.
    case 'WINDOWS':
      return (
        <Selecao
          rotulo="Impressora"
          medida="denso"
          opcoes={comAEmUso(f.fila, hardware.impressoras, 'Escolha a impressora')}
          valor={f.fila}
          aoMudar={fila => mudar({ fila })}
        />
      );
    // Typed by hand instead of chosen from a list. It fills the same fila as WINDOWS, so the two
    // kinds share one stored name.
    case 'SPOOLER':
      return (
        <Campo
          rotulo="Nome do compartilhamento"
          medida="denso"
          placeholder="EPSON-CAIXA01"
          valor={f.fila}
          aoMudar={fila => mudar({ fila })}
        />
      );
    // SIMULADO and ARQUIVO have no address to fill in. ARQUIVO still gets the layout fields of
    // ComoEscreve, as only SIMULADO hides them.
    default:
      return null;
  }
}

/**
 * Asks for what shapes the printout, whatever the connection. Both column counts and the cut
 * advance are texts here and become numbers when the record is built.
 */
function ComoEscreve({ hardware }: { hardware: Hardware }) {
  // The cut advance shows only with a cutter, but is stored either way: with '9' chosen and the
  // cutter then switched off, the record still gets linhasAntesDoCorte 9, and the choice is there
  // when the cutter is switched on again.
  const { impressora: f, mudarImpressora: mudar } = hardware;
  return (
    <>
      <div className="config-linha">
        <Selecao
          rotulo="Colunas"
          medida="denso"
          opcoes={COLUNAS}
          valor={f.colunas}
          aoMudar={colunas => mudar({ colunas })}
        />
        <Selecao
          rotulo="Colunas do cupom em letra pequena"
          medida="denso"
          opcoes={COLUNAS_CONDENSADA}
          valor={f.colunasCondensada}
          aoMudar={colunasCondensada => mudar({ colunasCondensada })}
        />
        <Selecao
          rotulo="Acentos (página de código)"
          medida="denso"
          opcoes={PAGINAS_DE_CODIGO}
          valor={f.paginaDeCodigo}
          aoMudar={paginaDeCodigo => mudar({ paginaDeCodigo })}
        />
      </div>
      <div className="config-linha">
        <Marcar marcado={f.semAcentos} aoMudar={semAcentos => mudar({ semAcentos })}>
          Imprimir sem acentos (padrão: evita letra trocada em impressora de página de código diferente)
        </Marcar>
        <Marcar marcado={f.alturaDobrada} aoMudar={alturaDobrada => mudar({ alturaDobrada })}>
          Letra mais alta (para impressora de letra pequena, como a Control iD)
        </Marcar>
      </div>
      <div className="ajuda">
        <p>
          Se a linha quebrar no meio do valor, diminua as colunas. Se a letra sair pequena, ligue a letra mais
          alta. Salve e use Imprimir teste. Cada computador guarda a sua configuração.
        </p>
        <p>Se ç, ã ou é saírem em branco no papel, troque a página, salve e use Imprimir teste.</p>
      </div>
      <div className="config-corte">
        <Marcar marcado={f.possuiGuilhotina} aoMudar={possuiGuilhotina => mudar({ possuiGuilhotina })}>
          Corta o papel sozinha
        </Marcar>
        {f.possuiGuilhotina && (
          <>
            <Selecao
              rotulo="Avanço do papel antes do corte"
              medida="denso"
              opcoes={AVANCOS}
              valor={f.linhasAntesDoCorte}
              aoMudar={linhasAntesDoCorte => mudar({ linhasAntesDoCorte })}
            />
            <p className="ajuda">Aumente se o corte pegar as últimas linhas do cupom.</p>
          </>
        )}
        <Marcar marcado={f.possuiGaveta} aoMudar={possuiGaveta => mudar({ possuiGaveta })}>
          Tem gaveta de dinheiro ligada nela
        </Marcar>
      </div>
    </>
  );
}
