import { type ReactNode, useEffect, useLayoutEffect, useRef } from 'react';
import { Campo, Icone, useTeclas } from '../kit';
import { useCodigoNaQuantidade } from '../programa/codigo-lido';
import { quantidadeValida, semBrancos, trazQuantidade } from './operacoes/quantidade-da-entrada';

const VIGIA_DO_FOCO_MS = 800;
const VOLTA_DA_QUANTIDADE_MS = 8000;
/** A double press of Enter: its second one comes when the panel has closed, or right after the first. */
const DEPOIS_DO_PAINEL_MS = 500;
const DEPOIS_DO_ENTER_MS = 150;

interface PropsCamposDaEntrada {
  entrada: string;
  /** An accent that still waits for its letter makes the text incomplete. */
  onEntrada: (texto: string, incompleto?: boolean) => void;
  onConfirmarEntrada: () => void;
  quantidade: string;
  onQuantidade: (texto: string) => void;
  bloqueada: boolean;
  children: ReactNode;
}

/** Code and quantity. The focus always comes back to the code, so that scanning needs no look. */
export function CamposDaEntrada(props: PropsCamposDaEntrada) {
  const { bloqueada, entrada, onEntrada, onQuantidade } = props;
  const campoEntrada = useRef<HTMLInputElement>(null);
  const campoQuantidade = useRef<HTMLInputElement>(null);
  const naQuantidade = useRef(false);
  const volta = useRef<ReturnType<typeof setTimeout>>(undefined);
  const separarCodigo = useCodigoNaQuantidade();
  const compondo = useRef(false);
  const enterRepetido = useRef<ReturnType<typeof setTimeout>>(undefined);
  const estaBloqueada = useRef(bloqueada);
  estaBloqueada.current = bloqueada;

  const ignorarEnter = (ms: number) => {
    clearTimeout(enterRepetido.current);
    enterRepetido.current = setTimeout(() => {
      enterRepetido.current = undefined;
    }, ms);
  };
  const aceitarEnter = () => {
    clearTimeout(enterRepetido.current);
    enterRepetido.current = undefined;
  };

  // In the redraw that opens a panel, so that no turn of the watch takes the focus out of it.
  useLayoutEffect(() => {
    if (bloqueada) return;
    const focar = () => (naQuantidade.current ? campoQuantidade : campoEntrada).current?.focus();
    focar();
    ignorarEnter(DEPOIS_DO_PAINEL_MS);
    const vigia = setInterval(focar, VIGIA_DO_FOCO_MS);
    return () => clearInterval(vigia);
  }, [bloqueada]);
  useEffect(
    () => () => {
      clearTimeout(volta.current);
      clearTimeout(enterRepetido.current);
    },
    [],
  );

  // After a click beside the fields, half a code in the entry would be some other product's.
  useTeclas(evento => {
    const { key, target } = evento;
    const semCampo = !(target instanceof HTMLInputElement);
    if (semCampo && /^[0-9a-z]$/i.test(key) && !evento.ctrlKey && !evento.altKey) {
      campoEntrada.current?.focus();
    }
    if (key === 'Escape' && target === campoQuantidade.current) voltarAEntrada();
    return false;
  }, !bloqueada);

  const voltarAEntrada = () => {
    clearTimeout(volta.current);
    naQuantidade.current = false;
    if (!estaBloqueada.current) campoEntrada.current?.focus();
  };
  const voltarDepois = () => {
    clearTimeout(volta.current);
    volta.current = setTimeout(voltarAEntrada, VOLTA_DA_QUANTIDADE_MS);
  };

  const confirmarEntrada = () => {
    const repetido = enterRepetido.current !== undefined;
    if (entrada.trim() === '' && repetido) return;
    ignorarEnter(DEPOIS_DO_ENTER_MS);
    if (entrada.trim() !== '') {
      props.onConfirmarEntrada();
      // What is wrong there would refuse every product that follows.
      if (quantidadeValida(semBrancos(props.quantidade)) || trazQuantidade(entrada)) return;
    }
    naQuantidade.current = true;
    campoQuantidade.current?.select();
    campoQuantidade.current?.focus();
    voltarDepois();
  };
  const confirmarQuantidade = () => {
    if (enterRepetido.current !== undefined) return;
    ignorarEnter(DEPOIS_DO_ENTER_MS);
    voltarAEntrada();
  };
  const mudarQuantidade = (texto: string) => {
    aceitarEnter();
    // Scanned right after the quantity, without the Enter between them.
    const lido = separarCodigo(texto);
    if (lido) {
      onQuantidade(lido.quantidade);
      onEntrada(lido.codigo);
      return voltarAEntrada();
    }
    // "4*" is a habit from the code's field, which takes the quantity too.
    const semSinal = texto.replace(/[*x]$/i, '');
    if (semSinal !== texto && quantidadeValida(semBrancos(semSinal))) {
      onQuantidade(semSinal);
      return voltarAEntrada();
    }
    onQuantidade(texto);
    voltarDepois();
  };

  return (
    <>
      <Campo
        ref={campoEntrada}
        id="entrada-venda"
        className="venda-entrada"
        rotulo="Código de barras"
        aria-label="Entrada de produto"
        prefixo={<Icone nome="barras" />}
        valor={entrada}
        aoMudar={texto => onEntrada(texto, compondo.current)}
        aoEnter={confirmarEntrada}
        onCompositionStart={() => {
          compondo.current = true;
        }}
        onCompositionEnd={({ currentTarget }) => {
          compondo.current = false;
          onEntrada(currentTarget.value);
        }}
        onFocus={() => {
          clearTimeout(volta.current);
          naQuantidade.current = false;
        }}
      />
      <div className="venda-quantidade">
        <Campo
          ref={campoQuantidade}
          id="quantidade-venda"
          rotulo="Quantidade"
          aria-label="Quantidade"
          placeholder="1"
          inputMode="decimal"
          title="Enter no campo de código vazio traz o cursor para cá. A quantidade vale para o próximo produto."
          valor={props.quantidade}
          aoMudar={mudarQuantidade}
          aoEnter={confirmarQuantidade}
          onFocus={() => {
            naQuantidade.current = true;
          }}
        />
        {props.children}
      </div>
    </>
  );
}
