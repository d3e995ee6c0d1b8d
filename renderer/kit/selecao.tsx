import { useEffect, useLayoutEffect, useRef, useState } from 'react';
import { classes } from './botao';
import type { Comum, Nativo } from './campo';
import { useTeclas } from './teclas';

interface PropsSelecao extends Comum, Nativo<'select'> {
  opcoes: readonly { valor: string; texto: string }[];
}

const LINHAS_ABERTAS = 8;
const FOLGA_PX = 8;
const DA_LISTA = /^(Arrow(Up|Down)|Page(Up|Down)|Home|End|.)$/;

interface ListaAberta {
  /** Counts once it is taken. */
  marcado: string;
  lugar: { left: number; top: number; width: number };
  /** The room that the field keeps meanwhile. */
  campo: { width: number; height: number };
}

/** In lengths of the element's own style: some screens are enlarged as a whole. */
function medir(elemento: Element) {
  const { left, top, width, height } = elemento.getBoundingClientRect();
  const zoom = elemento.currentCSSZoom || 1;
  return { left: left / zoom, top: top / zoom, width: width / zoom, height: height / zoom };
}

/**
 * The browser's own list would take every key while it is open, and do with F5 or Ctrl+W what browsers do. With a
 * `size` the same element draws its list in the page.
 */
export function Selecao({ rotulo, valor, aoMudar, medida, className, opcoes, ...resto }: PropsSelecao) {
  const [aberta, setAberta] = useState<ListaAberta | null>(null);
  const campo = useRef<HTMLLabelElement>(null);
  const abrir = (lista: HTMLSelectElement) => {
    lista.focus();
    const { left, top, width } = medir(lista);
    const { width: largura, height } = medir(campo.current!);
    setAberta({ marcado: valor, lugar: { left, top, width }, campo: { width: largura, height } });
  };
  const fechar = () => setAberta(null);
  const tomar = (escolhido: string) => {
    fechar();
    if (escolhido !== valor) aoMudar?.(escolhido);
  };

  useTeclas(({ key, ctrlKey, altKey }) => {
    if (!ctrlKey && !altKey && DA_LISTA.test(key)) return 'campo';
    if (key === 'Enter' || key === 'Tab') tomar(aberta!.marcado);
    // A function key does something on the screen, which must be seen.
    else if (key === 'Escape' || /^F\d/.test(key)) fechar();
    return key === 'Enter' || key === 'Escape';
  }, aberta !== null);

  const estaAberta = aberta !== null;
  useEffect(() => {
    if (!estaAberta) return;
    const fora = ({ target }: Event) => {
      if (!campo.current?.contains(target as Node)) setAberta(null);
    };
    for (const evento of ['mousedown', 'wheel']) window.addEventListener(evento, fora, true);
    return () => {
      for (const evento of ['mousedown', 'wheel']) window.removeEventListener(evento, fora, true);
    };
  }, [estaAberta]);
  useLayoutEffect(() => {
    const lista = campo.current?.querySelector('select');
    if (!estaAberta || !lista) return;
    const sobra = lista.getBoundingClientRect().bottom + FOLGA_PX - window.innerHeight;
    if (sobra <= 0) return;
    // Where the window ends it goes up, over the name of its field.
    lista.style.top = `${medir(lista).top - sobra / (lista.currentCSSZoom || 1)}px`;
    lista.style.zIndex = '5';
  }, [estaAberta]);

  return (
    <label ref={campo} className={classes('campo', medida, className)} style={aberta?.campo}>
      <span className="rotulo">{rotulo}</span>
      <select
        className="controle"
        {...resto}
        value={aberta?.marcado ?? valor}
        size={aberta ? Math.max(2, Math.min(opcoes.length, LINHAS_ABERTAS)) : undefined}
        style={aberta?.lugar}
        onChange={({ target: { value } }) =>
          aberta ? setAberta({ ...aberta, marcado: value }) : aoMudar?.(value)
        }
        onMouseDown={evento => !aberta && evento.preventDefault()}
        onClick={({ target, currentTarget }) => {
          if (!aberta) abrir(currentTarget);
          else if (target instanceof HTMLOptionElement) tomar(target.value);
        }}
        onBlur={evento => {
          resto.onBlur?.(evento);
          fechar();
        }}
      >
        {opcoes.map(opcao => (
          <option key={opcao.valor} value={opcao.valor}>
            {opcao.texto}
          </option>
        ))}
      </select>
    </label>
  );
}
