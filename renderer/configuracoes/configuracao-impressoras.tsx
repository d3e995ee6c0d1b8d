/*
 * Lets the user choose a format and a printer for each document, test a row and save them all. The
 * hook holds the destinations and the action under way; this screen draws one row for each
 * destination and passes changes back as partial updates. When a test or a save is refused, the
 * hook is given a function that takes the error text back to the row it belongs to.
 */
import { useRef } from 'react';
import type { DestinoImpressao, FormatoImpressao } from '../../compartilhado/api';
import {
  FORMATOS_IMPRESSAO,
  rotuloDoDocumento,
  validarDestino,
} from '../../compartilhado/impressao-documentos';
import { Acoes, Botao, Campo, estaInerte, Faixa, Overlay, Selecao, useTeclas } from '../kit';
import { comAEmUso } from './dispositivos';
import { RespostaNoTitulo } from './resposta';
import { useImpressoras } from './use-impressoras';
import './configuracoes.css';
import './impressoras.css';

interface PropsConfiguracaoImpressoras {
  /** Leads to where the thermal printer itself is set up. */
  aoAbrirTermica: () => void;
  aoFechar: () => void;
}

/** Format and printer of each document on this computer. */
export function ConfiguracaoImpressoras({ aoAbrirTermica, aoFechar }: PropsConfiguracaoImpressoras) {
  const { destinos, instaladas, emCurso, resposta, mudar, gravar, testar } = useImpressoras();
  const lista = useRef<HTMLDivElement>(null);
  // Finds the row by validating each destination again and comparing the texts. The index also
  // serves for the list's children, because the list holds exactly one row element per
  // destination, in the same order. An error that validation didn't produce gives -1, finds no
  // child and leaves the focus alone.
  const irParaRecusado = (erro: string) => {
    const recusado = destinos.findIndex(destino => validarDestino(destino) === erro);
    lista.current?.children[recusado]?.querySelector<HTMLElement>('.impressoras-escolha select')?.focus();
  };
  useTeclas(({ key, ctrlKey, repeat }) => {
    // Returning false leaves the key to other handlers, also while this list is inert.
    if (!ctrlKey || key.toLowerCase() !== 'h' || estaInerte(lista)) return false;
    // A held key is still consumed but opens the thermal settings only once.
    if (!repeat) aoAbrirTermica();
    return true;
  });
  return (
    <Overlay
      titulo="Impressoras"
      subtitulo="Escolha, para cada documento, o formato e a impressora do Windows. Sai direto, sem janela de escolha e sem visualização."
      aoFechar={aoFechar}
      largura={1334}
      className="impressoras"
      acaoCabecalho={<RespostaNoTitulo resposta={resposta} />}
    >
      <div ref={lista} className="impressoras-lista" data-sem-codigo>
        {destinos.map((destino, i) => (
          <Linha
            key={destino.documento}
            destino={destino}
            instaladas={instaladas ?? []}
            primeira={i === 0}
            testando={emCurso === destino.documento}
            ocupada={emCurso !== null}
            aoMudar={parte => mudar(destino.documento, parte)}
            aoTestar={() => testar(destino, irParaRecusado)}
          />
        ))}
      </div>
      {destinos.some(({ formato }) => formato === 'TERMICA') && (
        <Faixa tom="informacao">
          O formato Térmica usa a impressora térmica configurada em{' '}
          <strong>Configurar a térmica (Ctrl+H)</strong>: lá você escolhe a conexão (USB instalada no Windows,
          rede ou serial) e a impressora. Para escolher outra impressora do Windows aqui, mude o formato do
          documento.
        </Faixa>
      )}
      {instaladas?.length === 0 && (
        <Faixa tom="alerta">Nenhuma impressora do Windows foi encontrada neste computador.</Faixa>
      )}
      <Acoes>
        <Botao
          tipo="primario"
          largo
          disabled={emCurso !== null || destinos.length === 0}
          onClick={() => gravar(irParaRecusado)}
        >
          Gravar
        </Botao>
        <Botao tecla="Ctrl+H" onClick={aoAbrirTermica}>
          Configurar a térmica
        </Botao>
        <Botao tecla="Esc" onClick={aoFechar}>
          Fechar
        </Botao>
      </Acoes>
    </Overlay>
  );
}

interface PropsLinha {
  destino: DestinoImpressao;
  instaladas: string[];
  primeira: boolean;
  /**
   * True only for the row whose own test is being sent; it changes the button's text.
   */
  testando: boolean;
  /**
   * True during any action, a save included, so that no second test starts meanwhile.
   */
  ocupada: boolean;
  /**
   * Receives only the field that changed, so a new format keeps the printer name.
   */
  aoMudar: (parte: Partial<DestinoImpressao>) => void;
  aoTestar: () => void;
}

/**
 * Renames the label to the property that the select expects; built once, as the formats don't
 * depend on the row.
 */
const FORMATOS = FORMATOS_IMPRESSAO.map(({ valor, rotulo }) => ({ valor, texto: rotulo }));

/**
 * The printer select and the free text field edit the same value, so a choice made in one shows in
 * the other. The text field serves for printers not in the installed list, such as a shared path.
 */
function Linha({ destino, instaladas, primeira, testando, ocupada, aoMudar, aoTestar }: PropsLinha) {
  const { documento, formato, impressora } = destino;
  const rotulo = rotuloDoDocumento(documento);
  // The thermal format takes its printer from the thermal settings, so the select is disabled, the
  // text field is left out and the placeholder says where to go.
  const naTermica = formato === 'TERMICA';
  return (
    <div className="impressoras-linha">
      <Selecao
        rotulo={rotulo}
        medida="denso"
        className="impressoras-formato"
        autoFocus={primeira}
        opcoes={FORMATOS}
        valor={formato}
        aoMudar={valor => aoMudar({ formato: valor as FormatoImpressao })}
      />
      <Selecao
        rotulo="Impressora do Windows"
        medida="denso"
        className="impressoras-escolha"
        disabled={naTermica}
        opcoes={comAEmUso(
          impressora,
          instaladas,
          naTermica ? 'Térmica do caixa (configurar no Ctrl+H)' : 'Escolha a impressora',
        )}
        valor={impressora}
        aoMudar={nome => aoMudar({ impressora: nome })}
      />
      {!naTermica && (
        <Campo
          rotulo=""
          aria-label={`Nome ou caminho da impressora de ${rotulo}`}
          medida="denso"
          className="impressoras-nome"
          placeholder="Nome ou caminho compartilhado: \\PC2\EPSON"
          valor={impressora}
          aoMudar={nome => aoMudar({ impressora: nome })}
        />
      )}
      <Botao className="impressoras-teste" disabled={ocupada} onClick={aoTestar}>
        {testando ? 'Enviando...' : 'Imprimir teste'}
      </Botao>
    </div>
  );
}
