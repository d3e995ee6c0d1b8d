/*
 * Draws the DAV and sales coupon sections of the store network form. Neither section keeps state:
 * values come from `rede.formulario`, and an edit goes to `rede.mudar` as an object holding just
 * the changed field. The chosen format decides what else is on screen. Anything but TERMICA brings
 * up a Windows printer row for that paper, and MATRICIAL_FX890 in either choice brings up the
 * FX-890 options, which both papers share and which sit in the DAV section.
 */
import type { FormatoImpressao, LetraFx890, PerguntaFaturar } from '../../compartilhado/api';
import { Campo, Marcar, Selecao } from '../kit';
import { comAEmUso } from './dispositivos';
import { FORMATOS, LETRAS, PERGUNTAS_FATURAR } from './formulario-rede';
import type { RedeLoja } from './use-rede-loja';

/**
 * Keeps the result as text: "3x0" becomes "30", and a text without digits becomes "", so the box
 * can stand empty while somebody retypes the number.
 */
const soDigitos = (texto: string) => texto.replace(/\D/g, '');

/**
 * `balcaoFixo` trades one option for another: a fixed counter gets the choice about the copy shown
 * after saving, other computers get the validity in days. The first tick follows `f.papel`, the
 * role in the form, so it comes and goes as the role is changed there, before saving.
 */
export function GrupoDav({ rede, balcaoFixo }: { rede: RedeLoja; balcaoFixo: boolean }) {
  const { formulario: f, mudar } = rede;
  return (
    <section className="config-grupo">
      <h3>DAV</h3>
      {f.papel !== 'BALCAO' && (
        <Marcar marcado={f.mostrarNaVenda} aoMudar={mostrarNaVenda => mudar({ mostrarNaVenda })}>
          Mostrar os DAVs esperando na tela de venda do caixa (clique para puxar)
        </Marcar>
      )}
      <div className="config-linha rede-dav">
        {!balcaoFixo && (
          <Campo
            rotulo="Validade do DAV (dias, 0 = sem validade)"
            medida="denso"
            inputMode="numeric"
            valor={f.validade}
            aoMudar={texto => mudar({ validade: soDigitos(texto) })}
          />
        )}
        <Selecao
          rotulo="O DAV sai na"
          medida="denso"
          opcoes={FORMATOS}
          valor={f.impressao}
          aoMudar={impressao => mudar({ impressao: impressao as FormatoImpressao })}
        />
      </div>
      {balcaoFixo && (
        <Marcar marcado={f.mostrarCopiaDav} aoMudar={mostrarCopiaDav => mudar({ mostrarCopiaDav })}>
          Mostrar a cópia do DAV depois de gravar (desligado: grava, manda imprimir e já abre um orçamento
          novo)
        </Marcar>
      )}
      {[f.impressao, f.cupomImpressao].includes('MATRICIAL_FX890') && <FormularioFx890 rede={rede} />}
      {f.impressao !== 'TERMICA' && (
        <ImpressoraDoWindows
          de=""
          valor={f.impressora}
          instaladas={rede.impressoras}
          aoMudar={impressora => mudar({ impressora })}
        />
      )}
    </section>
  );
}

/**
 * The margin loses its non-digits before the cut to two characters, so "1a25" becomes "125" and
 * then "12"; cutting first would leave just "1". Unticking the native letter hides the letter and
 * bold choices but sends only `letraNativaFx890`, so this component does not reset the other two.
 */
function FormularioFx890({ rede: { formulario: f, mudar } }: { rede: RedeLoja }) {
  return (
    <>
      <div className="config-linha rede-margem">
        <Campo
          rotulo="Margem de cima do formulário FX-890 (mm, de 0 a 12)"
          medida="denso"
          inputMode="numeric"
          valor={f.margem}
          aoMudar={texto => mudar({ margem: soDigitos(texto).slice(0, 2) })}
        />
        <p className="ajuda">
          Se o cabeçalho sai colado no picote de cima, aumente. Se a última linha passa para outra folha,
          diminua.
        </p>
      </div>
      <div className="rede-letra">
        <Marcar marcado={f.letraNativaFx890} aoMudar={letraNativaFx890 => mudar({ letraNativaFx890 })}>
          Letra nativa da impressora (texto direto, sem acentos). Se não sair, volta sozinho ao modo comum.
        </Marcar>
        {f.letraNativaFx890 && (
          <>
            <Selecao
              rotulo="Letra"
              medida="denso"
              opcoes={LETRAS}
              valor={f.letraFx890}
              aoMudar={letra => mudar({ letraFx890: letra as LetraFx890 })}
            />
            <Marcar marcado={f.negritoFx890} aoMudar={negritoFx890 => mudar({ negritoFx890 })}>
              Negrito
            </Marcar>
          </>
        )}
      </div>
    </>
  );
}

/**
 * The coupon has its own format and printer, apart from the DAV's, so the two papers can go to
 * different places. Choosing TERMICA here hides the printer row and sends only the format; the
 * name in `cupomImpressora` is not cleared by this handler.
 */
export function GrupoCupom({ rede }: { rede: RedeLoja }) {
  const { formulario: f, mudar } = rede;
  return (
    <section className="config-grupo">
      <h3>Cupom da venda</h3>
      <div className="config-linha">
        <Selecao
          rotulo={'Ao finalizar a venda, perguntar "faturar?"'}
          medida="denso"
          opcoes={PERGUNTAS_FATURAR}
          valor={f.perguntarFaturar}
          aoMudar={pergunta => mudar({ perguntarFaturar: pergunta as PerguntaFaturar })}
        />
      </div>
      <div className="config-linha">
        <Selecao
          rotulo="Cupom da venda sai em"
          medida="denso"
          opcoes={FORMATOS}
          valor={f.cupomImpressao}
          aoMudar={formato => mudar({ cupomImpressao: formato as FormatoImpressao })}
        />
      </div>
      {f.cupomImpressao !== 'TERMICA' && (
        <ImpressoraDoWindows
          de=" do cupom"
          valor={f.cupomImpressora}
          instaladas={rede.impressoras}
          aoMudar={cupomImpressora => mudar({ cupomImpressora })}
        />
      )}
    </section>
  );
}

interface PropsImpressoraDoWindows {
  /**
   * Glued straight onto the labels, hence the leading space: "Impressora do Windows" or
   * "Impressora do Windows do cupom".
   */
  de: '' | ' do cupom';
  valor: string;
  instaladas: string[];
  aoMudar: (impressora: string) => void;
}

/** A shared printer that Windows doesn't list can be typed. */
function ImpressoraDoWindows({ de, valor, instaladas, aoMudar }: PropsImpressoraDoWindows) {
  // The list and the text box show the same `valor` and report to the same `aoMudar`, so the last
  // one used wins. The current value also goes into building the options, because a select can
  // only show a value that is among them. The box has an empty visible label, so its `aria-label`
  // is what names it.
  return (
    <div className="config-linha rede-impressora">
      <Selecao
        rotulo={`Impressora do Windows${de}`}
        medida="denso"
        opcoes={comAEmUso(valor, instaladas, 'Escolha a impressora')}
        valor={valor}
        aoMudar={aoMudar}
      />
      <Campo
        rotulo=""
        aria-label={`Nome ou caminho da impressora do Windows${de}`}
        medida="denso"
        placeholder="Nome ou caminho compartilhado: \\COMPUTADOR\IMPRESSORA"
        valor={valor}
        aoMudar={aoMudar}
      />
    </div>
  );
}
