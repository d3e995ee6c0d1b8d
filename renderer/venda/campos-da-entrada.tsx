import { type ReactNode, useEffect, useLayoutEffect, useRef } from 'react';
import { Campo, Icone, useTeclas } from '../kit';
import { pareceCodigo, useCodigoLido } from './codigo-lido';

const VIGIA_DO_FOCO_MS = 800;
const VOLTA_DA_QUANTIDADE_MS = 8000;

interface PropsCamposDaEntrada {
  entrada: string;
  onEntrada: (texto: string) => void;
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
  const codigoLido = useCodigoLido();
  const leitura = useRef('');
  const estaBloqueada = useRef(bloqueada);
  estaBloqueada.current = bloqueada;

  // In the redraw that opens a panel, so that no turn of the watch takes the focus out of it.
  useLayoutEffect(() => {
    if (bloqueada) return;
    const focar = () => (naQuantidade.current ? campoQuantidade : campoEntrada).current?.focus();
    focar();
    const vigia = setInterval(focar, VIGIA_DO_FOCO_MS);
    return () => clearInterval(vigia);
  }, [bloqueada]);
  useEffect(() => () => clearTimeout(volta.current), []);

  // After a click beside the fields, half a code in the entry would be some other product's.
  useTeclas(evento => {
    const { key, target } = evento;
    const antes = codigoLido(evento);
    leitura.current = /^[0-9]$/.test(key) ? antes + key : '';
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
    if (entrada.trim() !== '') return props.onConfirmarEntrada();
    naQuantidade.current = true;
    campoQuantidade.current?.select();
    campoQuantidade.current?.focus();
    voltarDepois();
  };
  const mudarQuantidade = (texto: string) => {
    // Scanned right after the quantity, without the Enter between them.
    const lido = texto.endsWith(leitura.current) ? leitura.current : '';
    const quantidade = lido.length > 1 ? texto.slice(0, -lido.length) : '';
    const codigo = texto.slice(quantidade.length);
    if (pareceCodigo(codigo)) {
      onQuantidade(quantidade);
      onEntrada(codigo);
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
        aoMudar={onEntrada}
        aoEnter={confirmarEntrada}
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
          aoEnter={voltarAEntrada}
          onFocus={() => {
            naQuantidade.current = true;
          }}
        />
        {props.children}
      </div>
    </>
  );
}
