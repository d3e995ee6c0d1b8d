/*
 * Draws the registers found on the network as a listbox and reports the chosen address to its
 * parent, which keeps the choice. Clicks and arrow keys both end in the same callback, and the new
 * choice comes back as a prop that marks the option and scrolls it into view.
 */
import { type KeyboardEvent, useLayoutEffect, useRef } from 'react';
import type { CaixaAchado } from '../../compartilhado/api';
import { Faixa, Icone, manterFoco, Selo } from '../kit';

interface PropsCaixasDoBalcao {
  /** None while the network is searched. */
  caixas: CaixaAchado[] | null;
  /** Its address. */
  escolhido: string;
  /**
   * Takes the list out of the Tab order and stops both arrows and clicks.
   */
  parada: boolean;
  aoEscolher: (endereco: string) => void;
}

/** One stop of the Tab key; the arrows pass over the register in use. */
export function CaixasDoBalcao({ caixas, escolhido, parada, aoEscolher }: PropsCaixasDoBalcao) {
  const lista = useRef<HTMLDivElement>(null);
  useLayoutEffect(() => {
    if (escolhido)
      lista.current?.querySelector('[aria-selected="true"]')?.scrollIntoView({ block: 'nearest' });
  }, [escolhido]);

  const mover = (evento: KeyboardEvent) => {
    const passo = { ArrowDown: 1, ArrowUp: -1 }[evento.key];
    // Other keys have no step, so they keep their usual effect.
    if (!passo || parada) return;
    evento.preventDefault();
    const outros = (caixas ?? []).filter(({ ligado }) => !ligado).map(({ endereco }) => endereco);
    // With no choice indexOf gives -1, so down leads to 0 and up, at -2, is raised to 0. Past the
    // end the index finds nothing and the last address is taken again; with no other register
    // there is no destination.
    const destino = outros[Math.max(0, outros.indexOf(escolhido) + passo)] ?? outros.at(-1);
    if (destino) aoEscolher(destino);
  };
  return (
    <div
      ref={lista}
      className="conexao-caixas focavel"
      role="listbox"
      aria-label="Caixas do balcão na rede da loja"
      tabIndex={parada ? -1 : 0}
      onKeyDown={mover}
    >
      {!caixas && <p>Procurando na rede da loja...</p>}
      {caixas?.length === 0 && (
        <Faixa tom="alerta">
          Nenhum caixa respondeu na rede. Confira se o caixa do balcão está ligado e com o programa aberto, ou
          informe o nome do computador dele abaixo.
        </Faixa>
      )}
      {caixas?.map(({ endereco, servidor, caixaDoBalcao, ligado }) => (
        <button
          key={endereco}
          type="button"
          role="option"
          tabIndex={-1}
          aria-selected={endereco === escolhido}
          disabled={ligado || parada}
          onMouseDown={manterFoco}
          onClick={() => aoEscolher(endereco)}
        >
          <strong>{servidor || 'Sem nome'}</strong>
          <span>
            {endereco}
            {!caixaDoBalcao && ' (caixa servidor)'}
          </span>
          {ligado && (
            <Selo tom="sucesso" icone="sucesso">
              Ligado
            </Selo>
          )}
          {endereco === escolhido && <Icone nome="certo" />}
        </button>
      ))}
    </div>
  );
}
