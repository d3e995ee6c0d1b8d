/*
 * Asks for a discount on the selected item or on the whole sale, in reais or as a percentage.
 * Target, type and text live in one state; amount, calculation, error and validity are worked out
 * from them on each render. Keys and buttons both change the choice through `escolher`, which
 * refills the field with the discount already in force. A discount above the operator's limit is
 * not blocked here: it brings a warning, and `onConfirmar` gets it like any other.
 */
import { type KeyboardEvent, useLayoutEffect, useRef, useState } from 'react';
import type { ItemVenda } from '../../compartilhado/api';
import { contaDesconto, percentualEquivalente, type TipoDesconto } from '../../compartilhado/desconto';
import {
  formatarPercentual,
  formatarReais,
  lerPercentualMil,
  lerValorEmCentavos,
  paraCampoDecimal,
} from '../../compartilhado/dinheiro';
import { Acoes, Botao, Campo, classes, Faixa, Icone, manterFoco, Overlay, Tecla } from '../kit';
import './overlays-balcao.css';

type Alvo = 'ITEM' | 'VENDA';

/**
 * What the dialog hands over. `valor` can't be read without `tipo`, which decides its unit.
 */
export interface DescontoPedido {
  alvo: Alvo;
  tipo: TipoDesconto;
  /** Centavos, or hundredths of a percentage point. */
  valor: number;
}

interface PropsDescontoBalcao {
  /**
   * Null when no item is selected; the dialog then works on the whole sale only.
   */
  item: ItemVenda | null;
  subtotalCentavos: number;
  descontoTotalCentavos: number;
  limitePctMil: number;
  alvoInicial: Alvo;
  onFechar: () => void;
  onConfirmar: (desconto: DescontoPedido) => void;
}

/** Letters that choose instead of being typed. */
const ESCOLHAS: Record<string, { alvo: Alvo } | { tipo: TipoDesconto } | undefined> = {
  i: { alvo: 'ITEM' },
  v: { alvo: 'VENDA' },
  r: { tipo: 'VALOR' },
  $: { tipo: 'VALOR' },
  p: { tipo: 'PERCENTUAL' },
  '%': { tipo: 'PERCENTUAL' },
};

export function DescontoBalcao(props: PropsDescontoBalcao) {
  const { item, subtotalCentavos, descontoTotalCentavos, limitePctMil, onConfirmar, onFechar } = props;
  const campo = useRef<HTMLInputElement>(null);

  // Gives the field the discount now in force for a target and a type, so the operator starts from
  // the present figure.
  const atual = (alvo: Alvo, tipo: TipoDesconto): string => {
    const doItem = alvo === 'ITEM' && item;
    const desconto = doItem ? item.descontoCentavos : descontoTotalCentavos;
    if (tipo === 'VALOR') return paraCampoDecimal(desconto);
    // An item's total is already net, so its discount is added back to get the gross. With a total
    // of 900 and a discount of 100 the base is 1000, and the 100 is expressed as a share of that.
    const base = doItem ? item.totalCentavos + item.descontoCentavos : subtotalCentavos;
    // A percentage stored with the item is used as it is. When it is 0, or for the whole sale, the
    // percentage is worked out from the centavos.
    return paraCampoDecimal((doItem && item.descontoPctMil) || percentualEquivalente(desconto, base));
  };
  // `atual` runs only on the first render here. Later changes of the item's discount don't touch
  // what is in the field.
  const [{ alvo, tipo, texto }, setPedido] = useState(() => {
    const alvo: Alvo = item ? props.alvoInicial : 'VENDA';
    // An item discounted in centavos, with no percentage stored, opens in reais, so the figure
    // shown is the one that was given. Everything else opens as a percentage.
    const soEmValor = alvo === 'ITEM' && item && item.descontoCentavos > 0 && item.descontoPctMil === 0;
    const tipo: TipoDesconto = soEmValor ? 'VALOR' : 'PERCENTUAL';
    return { alvo, tipo, texto: atual(alvo, tipo) };
  });
  // Changes the target, the type or both; the part not given stays as it is.
  const escolher = (parte: { alvo?: Alvo; tipo?: TipoDesconto }) => {
    const novo = { alvo, tipo, ...parte };
    // Without an item the target is forced back to the sale. The up and down arrows then end in
    // the early return below and leave the text alone.
    if (!item) novo.alvo = 'VENDA';
    // "10%" is a percentage already: what was typed before the sign stays.
    if (novo.alvo === alvo && novo.tipo === tipo) return;
    // On a real change the typed text is dropped: a number meant as reais must not be taken for a
    // percentage, nor an item's discount for the sale's.
    setPedido({ ...novo, texto: atual(novo.alvo, novo.tipo) });
  };
  // Selects the refilled text before the browser paints, so the next digit replaces it instead of
  // being added to its end.
  useLayoutEffect(() => campo.current?.select(), [alvo, tipo]);

  const noItem = alvo === 'ITEM' && item;
  const base = noItem ? item.totalCentavos + item.descontoCentavos : subtotalCentavos;
  const valor = tipo === 'VALOR' ? lerValorEmCentavos(texto) : lerPercentualMil(texto);
  // Null means that the text couldn't be read as a number. A number that was read but can't be
  // applied comes back with its own `erro`, so the message below has two sources.
  const conta = valor === null ? null : contaDesconto(tipo, valor, base, limitePctMil);
  // An empty field is not reported as an error, since the operator may be about to type.
  const erro =
    texto.trim() === ''
      ? null
      : conta
        ? conta.erro
        : tipo === 'VALOR'
          ? 'Valor inválido.'
          : 'Percentual inválido.';
  const valido = conta !== null && !conta.erro;
  const confirmar = () => {
    // Checked again here because Enter in the field calls this directly, whatever the state of the
    // button.
    if (valor !== null && valido) onConfirmar({ alvo, tipo, valor });
  };

  // Handles the keys that choose while the focus is in the number field. Upper and lower case work
  // alike: "V" and "v" both take the whole sale.
  const tecla = (evento: KeyboardEvent) => {
    const { key, ctrlKey, altKey } = evento;
    // Combinations with Ctrl or Alt are left alone, so that they keep their usual effect in the
    // field.
    if (ctrlKey || altKey) return;
    if (key === 'ArrowLeft' || key === 'ArrowRight')
      escolher({ tipo: tipo === 'VALOR' ? 'PERCENTUAL' : 'VALOR' });
    else if (key === 'ArrowUp' || key === 'ArrowDown') escolher({ alvo: alvo === 'ITEM' ? 'VENDA' : 'ITEM' });
    else if (ESCOLHAS[key.toLowerCase()]) escolher(ESCOLHAS[key.toLowerCase()]!);
    else return;
    // Reached only when a key made a choice. It keeps the letter or sign out of the number and the
    // caret from moving with the arrows; digits and the comma have returned before this.
    evento.preventDefault();
  };
  const limite = formatarPercentual(limitePctMil);
  // Builds an option whose click goes through the same `escolher` as its letter. The item option
  // is disabled while there is no item.
  const opcao = (nome: string, letra: string, parte: Parameters<typeof escolher>[0], ativa: boolean) => (
    <Opcao
      nome={nome}
      tecla={letra}
      ativa={ativa}
      disabled={parte.alvo === 'ITEM' && !item}
      onClick={() => escolher(parte)}
    />
  );

  return (
    <Overlay titulo="Desconto" aoFechar={onFechar} largura={540} className="desconto">
      <div className="desconto-escolhas">
        <fieldset className="empilhada">
          <legend>Aplicar em</legend>
          {opcao('Item selecionado', 'I', { alvo: 'ITEM' }, alvo === 'ITEM')}
          {opcao('Venda inteira', 'V', { alvo: 'VENDA' }, alvo === 'VENDA')}
        </fieldset>
        <fieldset>
          <legend>Tipo</legend>
          {opcao('Valor (R$)', 'R', { tipo: 'VALOR' }, tipo === 'VALOR')}
          {opcao('Percentual (%)', 'P', { tipo: 'PERCENTUAL' }, tipo === 'PERCENTUAL')}
        </fieldset>
      </div>
      <p className={classes('desconto-alvo', !noItem && 'todos')} title={noItem ? item.descricao : undefined}>
        {noItem ? item.descricao : 'Todos os itens do orçamento (o desconto é dividido entre eles)'}
      </p>
      <Campo
        ref={campo}
        rotulo={tipo === 'VALOR' ? 'Desconto em reais (R$)' : 'Percentual de desconto (%)'}
        medida="grande"
        direita
        inputMode="decimal"
        autoFocus
        valor={texto}
        aoMudar={texto => setPedido({ alvo, tipo, texto })}
        aoEnter={confirmar}
        onKeyDown={tecla}
      />
      <div className="desconto-conta">
        <p>
          <span>{noItem ? 'Bruto do item' : 'Total bruto'}</span>
          <strong>{formatarReais(base)}</strong>
        </p>
        <p>
          <span>Desconto</span>
          <strong>{formatarReais(conta?.descontoCentavos ?? 0)}</strong>
          {valido && <small> ({formatarPercentual(conta.percentualMil)})</small>}
        </p>
        <p>
          <span>{noItem ? 'Líquido do item' : 'Líquido'}</span>
          <strong>{formatarReais(conta?.liquidoCentavos ?? base)}</strong>
        </p>
      </div>
      <Faixa tom={erro ? 'erro' : conta?.acimaDoLimite ? 'alerta' : 'neutro'} role="status">
        {erro ??
          (conta?.acimaDoLimite
            ? `Acima do seu limite de ${limite}: ao confirmar, o pedido vai para o fiscal liberar.`
            : `Limite de desconto deste operador: ${limite}. Setas trocam Item e Venda (para cima e para baixo) e Valor e Percentual (para os lados).`)}
      </Faixa>
      <Acoes>
        <Botao tipo="primario" tecla="Enter" largo disabled={!valido} onClick={confirmar}>
          Confirmar
        </Botao>
        <Botao tecla="Esc" onClick={onFechar}>
          Cancelar
        </Botao>
      </Acoes>
    </Overlay>
  );
}

interface PropsOpcao {
  nome: string;
  tecla: string;
  ativa: boolean;
  disabled: boolean;
  onClick: () => void;
}

/**
 * A choice that never takes the focus: it is out of the Tab order, and `manterFoco` handles the
 * mouse press. The focus has to stay in the number field, because that is where the letters and
 * arrows are handled.
 */
function Opcao({ nome, tecla, ativa, ...resto }: PropsOpcao) {
  return (
    <button
      type="button"
      className={classes('desconto-opcao', ativa && 'ativa')}
      aria-pressed={ativa}
      tabIndex={-1}
      onMouseDown={manterFoco}
      {...resto}
    >
      <Tecla>{tecla}</Tecla>
      <strong>{nome}</strong>
      {ativa && <Icone nome="certo" />}
    </button>
  );
}
