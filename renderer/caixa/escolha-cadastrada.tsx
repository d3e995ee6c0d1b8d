import { useRef, useState } from 'react';
import { Botao, Campo, Selecao } from '../kit';

export function Ajuda({ texto }: { texto: string }) {
  return (
    <span className="movimento-ajuda" role="img" title={texto} aria-label={texto}>
      ?
    </span>
  );
}

interface PropsEscolhaCadastrada {
  rotulo: string;
  /** Null while it is being read: what is added or removed then would replace it. */
  lista: string[] | null;
  escolhido: string;
  aoEscolher: (texto: string) => void;
  /** Stores the whole list; the second text is chosen when the stored list has it, else the first. */
  aoGravar: (lista: string[], preferido: string) => unknown;
  /** An entry that can't be removed. */
  fixo?: string;
  /** The list belongs to somebody else: it is chosen from, not changed. */
  ajuda?: string;
  textos: { vazia: string; cadastrar: string; excluir: string; novo: string };
}

/** A choice from a short list that the shop keeps itself. */
export function EscolhaCadastrada(props: PropsEscolhaCadastrada) {
  const { rotulo, escolhido, aoEscolher, aoGravar, fixo, ajuda, textos } = props;
  const lista = props.lista ?? [];
  const [novo, setNovo] = useState<string | null>(null);
  const escolha = useRef<HTMLSelectElement>(null);
  /** The choice takes the keyboard back from what was typed in its place. */
  const cadastrou = useRef(false);

  if (novo !== null) {
    const incluir = () => {
      const texto = novo.trim();
      setNovo(null);
      if (texto) aoGravar([...lista, texto], texto);
    };
    return (
      <div className="movimento-linha">
        <Campo
          rotulo={rotulo}
          medida="denso"
          placeholder={textos.novo}
          maxLength={60}
          autoFocus
          valor={novo}
          aoMudar={setNovo}
          aoEnter={incluir}
        />
        <Botao onClick={incluir}>Incluir</Botao>
        <Botao onClick={() => setNovo(null)}>Voltar</Botao>
      </div>
    );
  }
  return (
    <div className="movimento-linha">
      <Selecao
        ref={escolha}
        autoFocus={cadastrou.current}
        rotulo={rotulo}
        medida="denso"
        valor={escolhido}
        aoMudar={aoEscolher}
        opcoes={
          lista.length > 0
            ? lista.map(texto => ({ valor: texto, texto }))
            : [{ valor: '', texto: textos.vazia }]
        }
      />
      {ajuda ? (
        <Ajuda texto={ajuda} />
      ) : (
        <>
          <Botao
            className="movimento-sinal"
            title={textos.cadastrar}
            aria-label={textos.cadastrar}
            disabled={props.lista === null}
            onClick={() => {
              cadastrou.current = true;
              setNovo('');
            }}
          >
            +
          </Botao>
          <Botao
            className="movimento-sinal"
            title={textos.excluir}
            aria-label={textos.excluir}
            disabled={!escolhido || escolhido === fixo}
            onClick={() => {
              escolha.current?.focus();
              aoGravar(
                lista.filter(texto => texto !== escolhido),
                '',
              );
            }}
          >
            −
          </Botao>
        </>
      )}
    </div>
  );
}
