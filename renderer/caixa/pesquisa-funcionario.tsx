/*
 * Lets the operator find an employee by text and hands the chosen record to the caller. Typing
 * restarts a short timer, and when it runs out a search fills the rows. Each result is stored with
 * the text it answers, and choosing compares that text with the field, so rows of an older search
 * are not picked by Enter. Arrows move the highlight, Enter takes the highlighted row and a click
 * takes the clicked one.
 */
import { type KeyboardEvent, useEffect, useRef, useState } from 'react';
import type { Cliente } from '../../compartilhado/api';
import { Acoes, Botao, Campo, classes, FaixaDeErro, type OuvinteDeTeclas, Overlay, useTeclas } from '../kit';
import { usePrograma } from '../programa/programa';
import { textoDaFalha } from '../programa/tentar';
import { nomeDoFuncionario } from './textos';

/**
 * Keys typed less than 200 ms apart lead to one search, made for the last text.
 */
const PAUSA_MS = 200;

interface PropsPesquisaFuncionario {
  textoInicial: string;
  /** The keys of the panel below go on working here. */
  teclasDoMovimento: OuvinteDeTeclas;
  aoEscolher: (funcionario: Cliente) => void;
  aoFechar: () => void;
}

/** Employees are customers: the advance becomes a debt in the same register. */
export function PesquisaFuncionario(props: PropsPesquisaFuncionario) {
  const { textoInicial, teclasDoMovimento, aoEscolher, aoFechar } = props;
  const { catalogo } = usePrograma().pdv;
  const [texto, setTexto] = useState(textoInicial);
  // Null until a first search has answered, which keeps the "nothing found" line from showing too
  // early.
  const [achados, setAchados] = useState<{ texto: string; clientes: Cliente[] } | null>(null);
  const [destacado, setDestacado] = useState(0);
  const [erro, setErro] = useState<string | null>(null);
  // A running search holds the text of the render that started it. The ref gives it the latest one
  // to compare with.
  const textoAtual = useRef(texto);
  const linha = useRef<HTMLTableRowElement>(null);
  const clientes = achados?.clientes ?? [];
  useTeclas(teclasDoMovimento);

  // Gives the list only when it still answers the current text. Null means a late answer or a
  // failure, and the rows then stay as they were.
  const procurar = async (procurado: string): Promise<Cliente[] | null> => {
    try {
      // The limit applies to the trimmed text: " a " has one character and loads the plain list,
      // while "an" searches.
      const termo = procurado.trim();
      const lista =
        termo.length >= 2
          ? await catalogo.buscarClientes(termo)
          : (await catalogo.listarClientes(1, 100)).clientes;
      if (textoAtual.current !== procurado) return null;
      setAchados({ texto: procurado, clientes: lista });
      setDestacado(0);
      setErro(null);
      return lista;
    } catch (falha) {
      setErro(textoDaFalha(falha));
      return null;
    }
  };

  useEffect(() => {
    textoAtual.current = texto;
    // The cleanup stops only a timer that is still waiting. A search already under way is dropped
    // by the textoAtual check instead.
    const espera = setTimeout(procurar, PAUSA_MS, texto);
    return () => clearTimeout(espera);
  }, [texto]);

  useEffect(() => {
    linha.current?.scrollIntoView?.({ block: 'nearest' });
  }, [destacado, achados]);

  const escolher = async () => {
    // The rows may still answer an older text, and a debt must not go to whoever happens to be first.
    if (achados?.texto !== texto) {
      // A fresh search chooses by itself only with exactly one result. With several, the rows are
      // shown and another Enter takes the highlighted one.
      const lista = await procurar(texto);
      if (lista?.length === 1) aoEscolher(lista[0]!);
      return;
    }
    const funcionario = clientes[destacado];
    if (funcionario) aoEscolher(funcionario);
  };

  const teclas = (evento: KeyboardEvent) => {
    const passo = { ArrowDown: 1, ArrowUp: -1 }[evento.key];
    if (!passo) return;
    evento.preventDefault();
    // Keeps the highlight inside the list: with 3 rows, ArrowDown on index 2 stays at 2. With no
    // rows the upper limit is -1 and the outer max brings it back to 0.
    setDestacado(Math.max(0, Math.min(clientes.length - 1, destacado + passo)));
  };

  return (
    <Overlay
      titulo="Pesquisar funcionário"
      largura={640}
      classeFundo="por-cima"
      className="funcionario"
      aoFechar={aoFechar}
    >
      <Campo
        rotulo="Nome, código ou CPF (setas e Enter escolhem, Esc volta)"
        autoFocus
        valor={texto}
        aoMudar={setTexto}
        onKeyDown={teclas}
        aoEnter={escolher}
      />
      <FaixaDeErro>{erro}</FaixaDeErro>
      <div className="funcionario-lista">
        <table className="tabela">
          <tbody>
            {clientes.map((cliente, indice) => (
              <tr
                key={cliente.id}
                ref={indice === destacado ? linha : undefined}
                className={classes(indice === destacado && 'escolhida')}
                onClick={() => aoEscolher(cliente)}
              >
                <td className="destaque">{nomeDoFuncionario(cliente)}</td>
                <td className="direita quieto">{cliente.cpfCnpj}</td>
              </tr>
            ))}
          </tbody>
        </table>
        {achados && clientes.length === 0 && <p className="movimento-nada">Nenhum cadastro encontrado.</p>}
      </div>
      <Acoes>
        <Botao tipo="primario" largo tecla="Enter" onClick={escolher}>
          Escolher
        </Botao>
        <Botao tecla="Esc" onClick={aoFechar}>
          Voltar
        </Botao>
      </Acoes>
    </Overlay>
  );
}
