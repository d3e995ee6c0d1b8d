/*
 * A button that sums up the chosen situations and opens a floating panel to tick others. The ticks
 * live in the panel and reach the caller only when applied, sorted by the order of
 * OPCOES_SITUACAO; closing it in another way drops them, because the panel is unmounted. Its place
 * is computed from the button's rectangle, again on resize and scroll. The parent is told of
 * opening and closing through onAberto.
 */
import { type KeyboardEvent, useEffect, useId, useLayoutEffect, useRef, useState } from 'react';
import type { ContagensOrcamentos } from '../../compartilhado/api';
import { OPCOES_SITUACAO } from '../../compartilhado/orcamentos';
import { semAcento } from '../../compartilhado/texto';
import { Botao, classes, Icone } from '../kit';
import { ICONES_FILTRO_ORCAMENTO } from './textos';

type Chaves = readonly string[];

/**
 * Goes through the options and not the keys, so the order of ticking doesn't matter and a key that
 * is no option is dropped.
 */
const naOrdem = (chaves: Chaves): string[] =>
  OPCOES_SITUACAO.map(({ chave }) => chave).filter(chave => chaves.includes(chave));

/**
 * One or two labels are written out, three become "3 situações", and an empty choice reads as all
 * of them.
 */
export function resumoDasSituacoes(chaves: Chaves): string {
  const rotulos = OPCOES_SITUACAO.filter(({ chave }) => chaves.includes(chave)).map(({ rotulo }) => rotulo);
  if (rotulos.length > 2) return `${rotulos.length} situações`;
  return rotulos.join(', ') || 'Todas as situações';
}

const MENOR_LARGURA = 320;
const MAIOR_ALTURA = 450;
const ALTURA_DE_SOBRA = 420;

/** Below the button, unless there is more room above it; never past the window's edges. */
export function lugarDasSituacoes(
  botao: Pick<DOMRect, 'left' | 'top' | 'bottom' | 'width'>,
  janela: { innerWidth: number; innerHeight: number },
) {
  // The 16 leaves 8 pixels on both sides: a button 200 wide gives 320, but a window 300 wide holds
  // it to 284.
  const width = Math.min(Math.max(botao.width, MENOR_LARGURA), janela.innerWidth - 16);
  // The 12 is the gap of 4 to the button plus 8 to the window's edge.
  const abaixo = janela.innerHeight - botao.bottom - 12;
  const acima = botao.top - 12;
  // In a window 700 high, a button from 400 to 440 has 248 below and 388 above: it opens above, at
  // most 388 high, with its top at 8.
  const abreAbaixo = abaixo >= ALTURA_DE_SOBRA || abaixo >= acima;
  const maxHeight = Math.min(MAIOR_ALTURA, abreAbaixo ? abaixo : acima);
  return {
    width,
    maxHeight,
    top: abreAbaixo ? botao.bottom + 4 : botao.top - maxHeight - 4,
    left: Math.max(8, Math.min(botao.left, janela.innerWidth - width - 8)),
  };
}

interface PropsFiltroSituacao {
  situacoes: Chaves;
  contagens: ContagensOrcamentos | undefined;
  onAplicar: (situacoes: string[]) => void;
  onAberto: (aberto: boolean) => void;
}

export function FiltroSituacao({ situacoes, contagens, onAplicar, onAberto }: PropsFiltroSituacao) {
  const [aberto, setAberto] = useState(false);
  const filtro = useRef<HTMLDivElement>(null);
  const botao = useRef<HTMLButtonElement>(null);
  const id = useId();
  const mudar = (abrir: boolean) => {
    setAberto(abrir);
    onAberto(abrir);
  };
  // The focused element goes away with the panel, so the focus is given back to the button.
  const fechar = () => {
    mudar(false);
    botao.current?.focus();
  };

  useEffect(() => {
    if (!aberto) return;
    const fecharDeFora = ({ target }: Event) => {
      // The button is inside this element too. Were it not spared, the press would close the panel
      // and the click that follows would open it again.
      if (target instanceof Node && filtro.current?.contains(target)) return;
      // The focus is not given back here, as the user has just moved elsewhere.
      setAberto(false);
      onAberto(false);
    };
    // The capture phase hears the press even when a handler further down stops it. The focusin
    // listener covers leaving by the Tab key.
    document.addEventListener('pointerdown', fecharDeFora, true);
    document.addEventListener('focusin', fecharDeFora);
    return () => {
      document.removeEventListener('pointerdown', fecharDeFora, true);
      document.removeEventListener('focusin', fecharDeFora);
    };
  }, [aberto, onAberto]);

  return (
    <div ref={filtro} className="campo denso orcamentos-situacao" data-filtro-situacao>
      <span className="rotulo" id={`${id}-rotulo`}>
        Situação
      </span>
      <button
        ref={botao}
        type="button"
        id={id}
        className="controle"
        aria-labelledby={`${id}-rotulo ${id}`}
        aria-haspopup="dialog"
        aria-expanded={aberto}
        onClick={() => (aberto ? fechar() : mudar(true))}
        onKeyDown={evento => {
          if (evento.key === 'ArrowDown' && !aberto) {
            evento.preventDefault();
            mudar(true);
          }
        }}
      >
        <span>{resumoDasSituacoes(situacoes)}</span>
      </button>
      {aberto && (
        <SituacoesDisponiveis
          botao={botao.current!}
          situacoes={situacoes}
          contagens={contagens}
          onFechar={fechar}
          onAplicar={chaves => {
            // Closing comes first, so the focus is back on the button before the caller reacts to
            // the new filter.
            fechar();
            onAplicar(naOrdem(chaves));
          }}
        />
      )}
    </div>
  );
}

interface PropsSituacoesDisponiveis extends Omit<PropsFiltroSituacao, 'onAberto'> {
  botao: HTMLElement;
  onFechar: () => void;
}

/**
 * The first measure is taken during the first render, so the panel never shows up out of place.
 */
function useLugar(botao: HTMLElement) {
  const medir = () => lugarDasSituacoes(botao.getBoundingClientRect(), window);
  const [lugar, setLugar] = useState(medir);
  useEffect(() => {
    const mover = () => setLugar(lugarDasSituacoes(botao.getBoundingClientRect(), window));
    window.addEventListener('resize', mover);
    // Scroll events of inner elements don't bubble; only the capture phase brings them to the
    // window.
    window.addEventListener('scroll', mover, true);
    return () => {
      window.removeEventListener('resize', mover);
      window.removeEventListener('scroll', mover, true);
    };
  }, [botao]);
  return lugar;
}

/** What is ticked here counts once it is applied. */
function SituacoesDisponiveis(props: PropsSituacoesDisponiveis) {
  const { botao, contagens, onAplicar, onFechar } = props;
  // Copied once when the panel opens; later changes of the prop don't touch the ticks.
  const [escolhidas, setEscolhidas] = useState(() => new Set(props.situacoes));
  const [busca, setBusca] = useState('');
  const lugar = useLugar(botao);
  const campo = useRef<HTMLInputElement>(null);
  const lista = useRef<HTMLFieldSetElement>(null);
  useLayoutEffect(() => campo.current?.focus(), []);

  // Accents are ignored on both sides, and an empty search matches all options. Ticks on options
  // that the search hides are kept and applied too.
  const opcoes = OPCOES_SITUACAO.filter(({ rotulo }) => semAcento(rotulo).includes(semAcento(busca)));
  const alternar = (chave: string) =>
    setEscolhidas(antes => {
      const novas = new Set(antes);
      // delete answers false when the key was not there, and only then is it added. The copy gives
      // React a new object to notice.
      if (!novas.delete(chave)) novas.add(chave);
      return novas;
    });
  const andar = (passo: number) => {
    const botoes = [...lista.current!.querySelectorAll('button')];
    const atual = botoes.indexOf(document.activeElement as HTMLButtonElement);
    const primeira = passo > 0 ? 0 : botoes.length - 1;
    // Wraps around: with five options, down from the last goes to 0 and up from the first to 4.
    // From the search field nothing is found, so down starts at the first and up at the last.
    botoes[atual < 0 ? primeira : (atual + passo + botoes.length) % botoes.length]?.focus();
  };
  const tecla = (evento: KeyboardEvent) => {
    const { key, target } = evento;
    const passo = { ArrowDown: 1, ArrowUp: -1 }[key];
    // Enter on a button returns early and is left to the browser's own click, unless the key is
    // held. In the search field it ticks the option when just one matches, and never unticks it.
    if (key === 'Escape') onFechar();
    else if (passo) andar(passo);
    else if (key !== 'Enter' || (target !== campo.current && !evento.repeat)) return;
    else if (opcoes.length === 1) setEscolhidas(antes => new Set(antes).add(opcoes[0]!.chave));
    evento.preventDefault();
  };
  return (
    <div
      className="flutuante orcamentos-situacoes"
      role="dialog"
      aria-label="Selecionar situações"
      style={lugar}
      onKeyDown={tecla}
    >
      <input
        ref={campo}
        aria-label="Buscar situação"
        placeholder="Buscar situação..."
        autoComplete="off"
        spellCheck={false}
        value={busca}
        onChange={evento => setBusca(evento.target.value)}
      />
      <fieldset ref={lista} aria-label="Situações disponíveis">
        <small>Situações disponíveis</small>
        {opcoes.map(({ chave, rotulo, grupo }, i) => (
          // biome-ignore lint/a11y/useSemanticElements: a button that the arrows reach, not a stop of the Tab key.
          <button
            key={chave}
            type="button"
            role="checkbox"
            aria-checked={escolhidas.has(chave)}
            tabIndex={-1}
            className={classes(i > 0 && opcoes[i - 1]!.grupo !== grupo && 'grupo')}
            onClick={() => alternar(chave)}
          >
            <i className="caixinha">{escolhidas.has(chave) && <Icone nome="certo" tamanho={16} />}</i>
            <Icone nome={ICONES_FILTRO_ORCAMENTO[chave]} tamanho={20} />
            <span>{rotulo}</span>
            <strong>{contagens?.[chave] ?? 0}</strong>
          </button>
        ))}
        {opcoes.length === 0 && <p>Nenhuma situação encontrada.</p>}
      </fieldset>
      <footer>
        <Botao baixo largo onClick={() => onAplicar([])}>
          Limpar
        </Botao>
        <Botao baixo largo tipo="primario" onClick={() => onAplicar([...escolhidas])}>
          Aplicar
        </Botao>
      </footer>
    </div>
  );
}
