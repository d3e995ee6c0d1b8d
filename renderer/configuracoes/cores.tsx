/*
 * Draws two rows of colour buttons, one for the window theme and one for the total band, out of
 * the shared palettes. A pick goes first into the program state, from which the pressed button is
 * worked out, and then to storage through guardar. The two colours are saved separately, and the
 * screen's shared answer tells of a failure.
 */
import type { CSSProperties, ReactNode } from 'react';
import { PALETAS_FAIXA } from '../../compartilhado/cores-faixa';
import { TEMAS } from '../../compartilhado/cores-tema';
import { Faixa, Icone } from '../kit';
import { useEstado, usePrograma } from '../programa/programa';
import { textoDaFalha } from '../programa/tentar';
import type { RespostaDaAcao } from './resposta';

/** A colour shows in the window at once; storing it comes after. */
export function Cores({ responder }: { responder: (resposta: RespostaDaAcao | null) => void }) {
  const p = usePrograma();
  // corRetaguarda decides only whether the notice appears; the buttons below it stay clickable.
  const { corTema, corFaixaTotal, corRetaguarda } = useEstado('corTema', 'corFaixaTotal', 'corRetaguarda');
  // The band colour comes first and the theme second, with null for the one that was not picked.
  // The old answer is cleared first, so that an earlier failure does not stand beside a new pick.
  // Both a refusal and a rejected promise end as a failure text, which lets the callers drop the
  // promise with void. A failed save does not put the former colour back in the window, and
  // success adds no message.
  const guardar = async (cor: string | null, tema: string | null) => {
    responder(null);
    try {
      const resposta = await p.pdv.aparencia.salvar(cor, tema);
      if (!resposta.ok) responder({ ok: false, texto: resposta.erro });
    } catch (erro) {
      responder({ ok: false, texto: textoDaFalha(erro) });
    }
  };
  return (
    <>
      <section className="config-grupo">
        <h3>Cor da tela</h3>
        {corRetaguarda && (
          <Faixa tom="informacao">
            A cor deste caixa vem da Personalização da retaguarda. Para usar uma das cores abaixo, desligue a
            personalização lá.
          </Faixa>
        )}
        <div className="config-cores">
          {TEMAS.map(({ nome, rotulo, forte, escuro, tinta, borda }) => (
            <Cor
              key={nome}
              rotulo={rotulo}
              escolhida={nome === corTema}
              aoEscolher={() => {
                p.mudar({ corTema: nome });
                void guardar(null, nome);
              }}
            >
              <span className="config-tema" style={{ background: tinta, borderColor: borda }}>
                <span style={{ background: forte, borderColor: escuro }} />
              </span>
            </Cor>
          ))}
        </div>
        <p className="ajuda">
          Pinta a barra de cima, a régua de atalhos do rodapé e as divisões entre os painéis. A lista de
          produtos continua branca: é ela que o operador lê o dia inteiro.
        </p>
      </section>
      <section className="config-grupo">
        <h3>Cor da faixa do total</h3>
        <div className="config-cores">
          {PALETAS_FAIXA.map(({ nome, rotulo, fundo, borda, valor }) => (
            <Cor
              key={nome}
              rotulo={rotulo}
              escolhida={nome === corFaixaTotal}
              aoEscolher={() => {
                // The name goes in the first place here and in the second for a theme; swapped, a
                // band palette would be stored as the theme.
                p.mudar({ corFaixaTotal: nome });
                void guardar(nome, null);
              }}
            >
              <span
                className="config-total"
                style={{ background: fundo, borderColor: borda, color: valor } satisfies CSSProperties}
              >
                R$ 0,00
              </span>
            </Cor>
          ))}
        </div>
        <p className="ajuda">
          Vale para a faixa do total desta máquina, e pode ser diferente da cor da tela.
        </p>
      </section>
    </>
  );
}

interface PropsCor {
  rotulo: string;
  escolhida: boolean;
  aoEscolher: () => void;
  children: ReactNode;
}

/**
 * The choice is told twice: aria-pressed for screen readers and the tick for the eye. The children
 * are the colour sample, which differs between the two rows.
 */
function Cor({ rotulo, escolhida, aoEscolher, children }: PropsCor) {
  return (
    <button type="button" className="config-cor focavel" aria-pressed={escolhida} onClick={aoEscolher}>
      {children}
      <span className="nome">
        {rotulo}
        {escolhida && <Icone nome="certo" tamanho={20} />}
      </span>
    </button>
  );
}
